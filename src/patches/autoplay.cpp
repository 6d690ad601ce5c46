// Players who play by themselves.
#include <string_view>

#include "rex/flag.h"
#include "rex/logging.h"
#include "src/guest_functions.h"

namespace {

rex::cvar::TextFlag autoplay("none");
const rex::cvar::FlagRegistrar autoplay_flag(rex::cvar::Describe(
    "quor_autoplay", "QUOR",
    "Autoplay: none (as on the console), others (every player but the first one plays by itself), all (every player, "
    "vocals included)",
    autoplay));

enum class Mode { kNone, kOthers, kAll };

constexpr uint32_t kPartPlayer = 0xC4;        // of a part: its player, or 0
constexpr uint32_t kPlaysByItself = 0x128;    // of a player: u8
constexpr uint32_t kPlayerList = 0x82A42284;  // -> {..., +0x28 first, +0x2C end} of players' addresses, or 0
constexpr int32_t kMostPlayers = 16;

// The text is read at the first call and the answer kept, so a later change of the flag has no
// effect and the choice is logged once. An unknown word counts as none.
Mode GetMode() {
  static const Mode mode = [] {
    const std::string text = autoplay.value();
    if (text == "others") {
      rex::log::Info("[autoplay] {}", "every player but the first");
      return Mode::kOthers;
    }
    if (text != "all") return Mode::kNone;
    rex::log::Info("[autoplay] {}", "every player");
    return Mode::kAll;
  }();
  return mode;
}

// Walks an array of four-byte guest addresses up to its end, but over 16 entries at most, which
// bounds the search whatever the end says. With first 0x1000 and end 0x100C there are three
// entries, and the last has index 2.
int32_t IndexOf(uint8_t* base, uint32_t player) {  // -1: not in the list
  const uint32_t list = guest::Load<uint32_t>(base, kPlayerList);
  if (!list) return -1;
  const uint32_t first = guest::Load<uint32_t>(base, list + 0x28), end = guest::Load<uint32_t>(base, list + 0x2C);
  uint32_t entry = first;
  for (int32_t index = 0; index < kMostPlayers && entry < end; ++index, entry += 4) {
    if (guest::Load<uint32_t>(base, entry) == player) return index;
  }
  return -1;
}

void Apply(uint8_t* base, uint32_t part, std::string_view label) {
  const Mode mode = GetMode();
  if (mode == Mode::kNone) return;
  const uint32_t player = guest::Load<uint32_t>(base, part + kPartPlayer);
  // A part without a player has no byte to set.
  if (!player) return;
  const int32_t index = IndexOf(base, player);
  // A player missing from the list has index -1 and is treated like the first one: left to a
  // person under others, played automatically under all.
  const bool plays = index > 0 || mode == Mode::kAll;
  if (guest::Load<uint8_t>(base, player + kPlaysByItself) != plays) {
    rex::log::Info("[autoplay] player {} ({}): {}", index + 1, label, plays ? "plays by itself" : "the player's");
  }
  // Written in both directions, so under others the first player's byte is cleared if it was set.
  // With none, the function has returned before this and the game's own value stands.
  guest::Store<uint8_t>(base, player + kPlaysByItself, plays);
}

}  // namespace

// The game passes the player's byte on to an instrument's part, and to the vocals.
GUEST_OVERRIDE(822939F0) {
  // Must come before the game's function, which reads the byte; set afterwards, it would miss this
  // call.
  Apply(base, context.r3.u32, "an instrument");
  __imp__sub_822939F0(context, base);
}

GUEST_OVERRIDE(8228AFA0) {
  Apply(base, context.r3.u32, "vocals");
  __imp__sub_8228AFA0(context, base);
}
