// What frets do to held sustains and hammer-ons.
#include <algorithm>
#include <bit>
#include <mutex>
#include <optional>

#include "src/guest_functions.h"
#include "src/patches/controller_layout.h"
#include "src/patches/gameplay.h"
#include "src/patches/guest_access.h"
#include "src/patches/note_matcher.h"
#include "src/steady_clock.h"

DECLARE_GUEST_FUNCTION(829940C0);  // (matcher, note) ends its sustain
DECLARE_GUEST_FUNCTION(82994720);  // (matcher, song time) gives the current note, or a negative number
DECLARE_GUEST_FUNCTION(8299B1B0);  // (matcher, song time, fret, 0) attempts a hammer-on without locking it

using namespace quor;

namespace {

// Sustains whose fret was let go, and which end unless it comes back in time.
class ReleasedSustains {
 public:
  // False: too many wait already.
  bool Release(uint32_t matcher, int32_t note) {
    std::lock_guard lock(mutex_);
    Slot* slot = Find(matcher);
    if (slot && slot->note == note) return true;
    if (!slot) slot = FindFree();
    if (!slot) return false;
    *slot = {matcher, note, std::nullopt, SteadyNanoseconds()};
    return true;
  }

  bool Waits(uint32_t matcher, int32_t note) {
    std::lock_guard lock(mutex_);
    const Slot* const slot = Find(matcher);
    return slot && slot->note == note;
  }

  // Once a frame. Gives the note whose time is over.
  std::optional<int32_t> Update(uint8_t* base, uint32_t matcher, double song_time, int32_t leniency);

 private:
  struct Slot {
    uint32_t matcher = 0;  // 0: free
    int32_t note = -1;
    std::optional<double> deadline;  // song time; none until the first update after the release
    int64_t last_update = 0;
  };

  Slot* Find(uint32_t matcher) {
    auto* const slot = std::ranges::find(slots_, matcher, &Slot::matcher);
    return slot == std::end(slots_) ? nullptr : slot;
  }
  // A player who left a song while a sustain waited is not updated any more: that slot is free as well.
  Slot* FindFree() {
    if (Slot* slot = Find(0)) return slot;
    Slot* const oldest = std::ranges::min_element(slots_, {}, &Slot::last_update);
    return SteadyNanoseconds() - oldest->last_update > kForgottenNanoseconds ? oldest : nullptr;
  }

  static constexpr int64_t kForgottenNanoseconds = 10'000'000'000;
  std::mutex mutex_;  // guards slots_
  Slot slots_[8];
};

ReleasedSustains released_sustains;

uint32_t NoteAddress(uint8_t* base, uint32_t matcher, int32_t note) {
  const uint32_t track = guest::Load<uint32_t>(base, matcher + note_matcher::kTrack);
  return guest::Load<uint32_t>(base, track + note_matcher::kFirstNote) +
         note_matcher::kNoteSize * static_cast<uint32_t>(note);
}

uint8_t FretsOf(uint8_t* base, uint32_t matcher, int32_t note) {
  return guest::Load<uint8_t>(base, NoteAddress(base, matcher, note) + note_matcher::kNoteFrets);
}

std::optional<int32_t> ReleasedSustains::Update(uint8_t* base, uint32_t matcher, double song_time, int32_t leniency) {
  std::lock_guard lock(mutex_);
  Slot* const slot = Find(matcher);
  if (!slot) return std::nullopt;
  slot->last_update = SteadyNanoseconds();
  const int32_t note = slot->note;
  if (guest::Load<int32_t>(base, matcher + note_matcher::kSustainedNote) != note) {
    *slot = {};
    return std::nullopt;
  }
  const uint8_t frets = FretsOf(base, matcher, note);
  const uint32_t held = guest::Load<uint32_t>(base, matcher + note_matcher::kHeldFrets);
  if ((frets & ~held) == 0) {  // all of them are back
    *slot = {};
    return std::nullopt;
  }
  if (!slot->deadline) {
    slot->deadline = song_time + leniency;
    return std::nullopt;
  }
  if (song_time < *slot->deadline) return std::nullopt;
  *slot = {};
  return note;
}

// The fret with which the current note could be hammered on, when it is a HOPO and the held frets fit it.
std::optional<uint32_t> FretOfHeldHopo(PPCContext& context, uint8_t* base, uint32_t matcher, double song_time) {
  const uint32_t held = guest::Load<uint32_t>(base, matcher + note_matcher::kHeldFrets);
  const bool plays = guest::Load<uint8_t>(base, matcher + note_matcher::kPlaying) &&
                     guest::Load<uint8_t>(base, matcher + note_matcher::kActive) &&
                     !guest::Load<uint8_t>(base, matcher + note_matcher::kBlocked);
  if (held < 1 || held > 255 || !plays) return std::nullopt;

  context.r3.u64 = matcher;
  context.f[1] = song_time;
  sub_82994720(context, base);
  const int32_t index = context.r3.s32;
  const uint32_t track = guest::Load<uint32_t>(base, matcher + note_matcher::kTrack);
  const uint32_t first = guest::Load<uint32_t>(base, track + note_matcher::kFirstNote);
  const uint32_t end = guest::Load<uint32_t>(base, track + note_matcher::kEndOfNotes);
  if (index < 0 || static_cast<uint32_t>(index) >= (end - first) / note_matcher::kNoteSize) return std::nullopt;

  const uint32_t note = NoteAddress(base, matcher, index);
  if (!(guest::Load<uint8_t>(base, note + note_matcher::kNoteFlags) & note_matcher::kMayBeHammered))
    return std::nullopt;
  const uint32_t frets = guest::Load<uint8_t>(base, note + note_matcher::kNoteFrets);
  const uint32_t fitting =
      std::has_single_bit(frets) ? std::bit_floor(held) : held;  // a single note lets lower ones be held
  if (fitting != frets) return std::nullopt;
  return static_cast<uint32_t>(std::bit_width(held) - 1);
}

}  // namespace

bool AntiGhostingHook() { return !GetGameplaySettings().anti_ghosting; }

bool OverstrumSustainHook(PPCRegister& r31) {
  if (!GetGameplaySettings().overstrum_keeps_sustain) return false;
  uint8_t* const base = GuestBase();
  return base && guest::Load<uint32_t>(base, r31.u32 + note_matcher::kClass) == note_matcher::kFretPlayerClass;
}

void ChordHopoHook(PPCRegister& r3) {
  if (GetGameplaySettings().chord_hopos) r3.u64 = 1;
}

bool SustainLeniencyRecordHook(PPCRegister& r31, PPCRegister& r11) {
  return GetGameplaySettings().sustain_leniency_ms > 0 && released_sustains.Release(r31.u32, r11.s32);
}

bool SustainLeniencyCheckHook(PPCRegister& r31, PPCRegister& r30, PPCRegister& r4) {
  if (GetGameplaySettings().sustain_leniency_ms <= 0 || !released_sustains.Waits(r31.u32, r4.s32)) return false;
  uint8_t* const base = GuestBase();
  return base && r30.u32 <= 7 && (FretsOf(base, r31.u32, r4.s32) >> r30.u32 & 1);
}

// A fret player's update.
GUEST_OVERRIDE(8299AB58) {
  const uint32_t matcher = context.r3.u32;
  const double song_time = context.f[1];
  RecordGameplayTime(song_time);
  __imp__sub_8299AB58(context, base);

  const GameplaySettings& settings = GetGameplaySettings();
  if (settings.sustain_leniency_ms > 0) {
    if (const auto note = released_sustains.Update(base, matcher, song_time, settings.sustain_leniency_ms)) {
      context.r3.u64 = matcher;
      context.r4.s64 = *note;
      sub_829940C0(context, base);
    }
  }
  if (!settings.infinite_front_end) return;
  if (const auto fret = FretOfHeldHopo(context, base, matcher, song_time)) {
    context.r3.u64 = matcher;
    context.f[1] = song_time;
    context.r5.u64 = *fret;
    context.r6.u64 = 0;
    sub_8299B1B0(context, base);
  }
}
