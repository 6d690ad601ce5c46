#include "src/patches/controller_layout.h"

#include <algorithm>
#include <atomic>
#include <cmath>

#include "rex/input/input_system.h"
#include "rex/logging.h"
#include "src/guest_functions.h"
#include "src/patches/guest_access.h"
#include "src/steady_clock.h"

DECLARE_GUEST_FUNCTION(82512998);  // (where the symbol goes, text) makes the symbol of a text

using namespace quor;

namespace {

constexpr uint32_t kPorts = 4;
constexpr uint32_t kJoypadGuitarText = 0x8214DE90;
constexpr int64_t kGateNanoseconds = 250'000'000;
constexpr double kDeadZone = 0.16;

thread_local int32_t port_found = -1;  // by the game's search for the controller that runs on this thread
std::atomic<int32_t> last_layouts[kPorts] = {-1, -1, -1, -1};
std::atomic<uint32_t> joypad_guitar_symbol{0};

std::atomic<double> last_song_time{0.0};
std::atomic<int64_t> song_time_changed{0};  // by the steady clock; 0: never

bool IsGuitar(uint8_t* base, uint32_t type) {
  return TextEquals(base, type, "guitar") || TextEquals(base, type, "wii_guitar") ||
         TextEquals(base, type, "wii_roguitar") || TextEquals(base, type, "qx_guitar_ps3") ||
         TextEquals(base, type, "ro_guitar_ps3") || TextEquals(base, type, "ro_guitar_xbox");
}

// Made by the game, once. 0 when it makes something else.
uint32_t JoypadGuitarSymbol(PPCContext& context, uint8_t* base) {
  if (const uint32_t symbol = joypad_guitar_symbol) return symbol;
  const uint64_t stack = context.r1.u64;
  const uint32_t slot = context.r1.u32 - 16;
  context.r1.u64 = stack - 256;
  guest::Store<uint32_t>(base, slot, 0);
  context.r3.u64 = slot;
  context.r4.u64 = kJoypadGuitarText;
  sub_82512998(context, base);
  context.r1.u64 = stack;
  const uint32_t symbol = guest::Load<uint32_t>(base, slot);
  if (!symbol || !TextEquals(base, symbol, "joypad_guitar")) return 0;
  joypad_guitar_symbol = symbol;
  return symbol;
}

double StickLength(uint8_t* base, uint32_t stick) {
  const double x = guest::Load<float>(base, stick), y = guest::Load<float>(base, stick + 4);
  return std::isfinite(x) && std::isfinite(y) ? std::sqrt(x * x + y * y) : 0;
}

}  // namespace

void ControllerPortHook(PPCRegister& r4) { port_found = r4.s32; }

// The type of a player's controller. A guitar whose fret presses strum is to the game its own joypad guitar, for which
// it has the right rules.
GUEST_OVERRIDE(8225C6B8) {
  const uint32_t slot = context.r3.u32;
  port_found = -1;
  __imp__sub_8225C6B8(context, base);
  const uint32_t port = static_cast<uint32_t>(std::exchange(port_found, -1));
  if (port >= kPorts) return;
  const uint32_t type = guest::Load<uint32_t>(base, slot);
  if (!type || !IsGuitar(base, type)) return;

  const bool frets_strum = rex::input::PlaysZn3Layout(port);
  if (last_layouts[port].exchange(frets_strum) != frets_strum) {
    rex::log::Info("[controller layout] port {}: {}", port,
                   frets_strum
                       ? "Zarnith III's layout, played by the game's joypad guitar controller (a fret pressed strums)"
                       : "played as a guitar");
  }
  if (!frets_strum) return;
  if (const uint32_t symbol = JoypadGuitarSymbol(context, base)) {
    guest::Store<uint32_t>(base, slot, symbol);
  } else {
    rex::log::Warn("[controller layout] the game's symbol of joypad_guitar is not that: the guitar's controller kept");
  }
  context.r3.u64 = slot;
}

// The whammy is how far the more distant of the two sticks is from its centre.
void WhammyFromStickHook(PPCRegister& r3, double& f13) {
  uint8_t* const base = GuestBase();
  if (!base || !r3.u32) return;
  const double length = std::max(StickLength(base, r3.u32 + 0x0C), StickLength(base, r3.u32 + 0x14));
  f13 = std::clamp((std::min(length, 1.0) - kDeadZone) / (1 - kDeadZone), 0.0, 1.0);
}

void quor::InstallTapGate() { rex::input::SetTapGateFunction(TapGate); }

void quor::RecordGameplayTime(double song_time) {
  if (last_song_time.exchange(song_time) != song_time) song_time_changed = SteadyNanoseconds();
}

bool quor::TapGate() {
  const int64_t changed = song_time_changed;
  return changed && SteadyNanoseconds() - changed < kGateNanoseconds;
}
