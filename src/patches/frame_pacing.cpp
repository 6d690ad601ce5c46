// Parts of the game move on by one step with every picture. Above 60 Hz they are called less often than a picture is
// shown, or take smaller steps.
#include "src/patches/frame_pacing.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <unordered_map>
#include <vector>

#include "rex/flag.h"
#include "src/display_refresh_rate.h"
#include "src/guest_functions.h"
#include "src/patches/guest_access.h"
#include "src/patches/screen_fx.h"
#include "src/steady_clock.h"
#include "velt_renderer/velt_renderer.h"

DECLARE_GUEST_FUNCTION(8221EC60);  // (object) once a picture
DECLARE_GUEST_FUNCTION(8221BFC0);  // (object - 8) prepares the drawing of an object's positions

using namespace quor;

namespace {

std::atomic<int32_t> frame_rate{60};
const rex::cvar::FlagRegistrar frame_rate_flag(rex::cvar::Describe(
    "quor_frame_rate", "QUOR",
    "Frame rate: 60 as on the console, or 120, 144, 160, 165 or 240: the emulated vertical blank runs at that rate "
    "(video_mode_refresh_rate, set at startup) and the game presents on every one; its clocks are real time, so it "
    "keeps its speed",
    frame_rate));

constexpr int64_t kSecond = 1'000'000'000;

// State for each object of the game, by its address. Objects that went away are forgotten when there are many.
template <typename Record>
class ObjectRecords {
 public:
  Record& Get(uint32_t object, int64_t now) {
    if (records_.size() > kMany)
      std::erase_if(records_, [now](const auto& item) { return now - item.second.last_call > 10 * kSecond; });
    return records_[object];
  }

 private:
  static constexpr size_t kMany = 256;
  std::unordered_map<uint32_t, Record> records_;
};

float FilmRateAt(uint8_t* base, uint32_t look) { return look ? guest::Load<float>(base, look + kFilmRateOffset) : 0; }
float FilmRate(uint8_t* base) { return FilmRateAt(base, guest::Load<uint32_t>(base, kCurrentLook)); }

// The game drops pictures to come down to a film's rate: one of so many, in halves. How many a second remain.
double FilmSteps(double film_rate, double rate) {
  const double one_of = film_rate > 60 ? 1 : std::floor(120 / std::max(1.0, film_rate) + 0.5) * 0.5;
  return one_of < 2 ? rate : (1 - 1 / one_of) * rate;
}
double Round(double rate) { return std::floor(rate + 0.5); }
// The same at the presentation's rate, to which the film's is adapted: by how much a step is shorter there.
double FilmStepRatio(double film_rate, double rate) {
  return FilmSteps(Round(film_rate), 60) / FilmSteps(Round(film_rate * 60 / rate), rate);
}

// An object's list of entries, and their lists of positions.
constexpr uint32_t kFirstEntry = 0x28, kEndOfEntries = 0x2C, kEntrySize = 136;
constexpr uint32_t kEntryActive = 0x08, kFirstPosition = 0x10, kEndOfPositions = 0x14, kPositionSize = 128;
constexpr uint32_t kMostEntries = 0x22000, kMostPositions = 0x20000;  // in bytes
constexpr uint32_t kObjectState = 0x38;      // i32: positive when the object begins anew in this picture
constexpr uint32_t kFollowsFilm = 0x3D;      // u8
constexpr uint32_t kObjectOwner = 0x48;      // -> the owner, or 0
constexpr uint32_t kOwnerBegins = 0x24C;     // u8
constexpr uint32_t kGameClock = 0x82A47B88;  // -> {..., +0x10 f32 this picture's time, +0x14 f32 the last one's}

struct PositionSample {
  uint32_t address;
  uint32_t words[3];  // floats x, y, z as the guest's memory holds them, in host order
};

struct PacedStepRecord {
  int64_t last_call = 0;                 // 0: not yet called
  double fraction = 0;                   // of a step, left over
  std::vector<PositionSample> previous;  // before the last step
};

struct FrameCounterRecord {
  int64_t last_call = 0;
  double fraction = 0;
};

thread_local ObjectRecords<PacedStepRecord> paced_steps;
thread_local ObjectRecords<FrameCounterRecord> frame_counters;
thread_local std::vector<PositionSample> current_positions;  // a buffer that keeps its memory

void PrepareDrawing(PPCContext& context, uint8_t* base, uint32_t object) {
  context.r3.u64 = object - 8;
  sub_8221BFC0(context, base);
}

void Step(PPCContext& context, uint8_t* base, uint32_t object) {
  context.r3.u64 = object;
  __imp__sub_8221EC60(context, base);
}

void SnapshotPositions(uint8_t* base, uint32_t object, std::vector<PositionSample>& samples) {
  samples.clear();
  const uint32_t first = guest::Load<uint32_t>(base, object + kFirstEntry);
  const uint32_t end = guest::Load<uint32_t>(base, object + kEndOfEntries);
  if (end < first || end - first > kMostEntries) return;
  for (uint32_t entry = first; end - entry >= kEntrySize; entry += kEntrySize) {
    if (!guest::Load<uint32_t>(base, entry + kEntryActive)) continue;
    const uint32_t first_position = guest::Load<uint32_t>(base, entry + kFirstPosition);
    const uint32_t end_of_positions = guest::Load<uint32_t>(base, entry + kEndOfPositions);
    if (end_of_positions < first_position || end_of_positions - first_position > kMostPositions) continue;
    for (uint32_t at = first_position; end_of_positions - at >= kPositionSize; at += kPositionSize) {
      samples.push_back({at,
                         {guest::Load<uint32_t>(base, at), guest::Load<uint32_t>(base, at + 4),
                          guest::Load<uint32_t>(base, at + 8)}});
    }
  }
}

void WritePosition(uint8_t* base, const PositionSample& sample) {
  for (uint32_t i = 0; i < 3; ++i) guest::Store<uint32_t>(base, sample.address + 4 * i, sample.words[i]);
}

// Draws the positions between the last step and the one before it. The game's own values stay the last step's.
void DrawInterpolated(PPCContext& context, uint8_t* base, uint32_t object, PacedStepRecord& record) {
  std::vector<PositionSample>& current = current_positions;
  SnapshotPositions(base, object, current);
  if (!std::ranges::equal(current, record.previous, {}, &PositionSample::address, &PositionSample::address)) {
    record.previous.clear();
    return PrepareDrawing(context, base, object);
  }
  const float fraction = static_cast<float>(std::clamp(record.fraction, 0.0, 1.0));
  for (size_t i = 0; i < current.size(); ++i) {
    PositionSample between = current[i];
    for (size_t axis = 0; axis < 3; ++axis) {
      const float from = std::bit_cast<float>(record.previous[i].words[axis]),
                  to = std::bit_cast<float>(current[i].words[axis]);
      between.words[axis] = std::bit_cast<uint32_t>(from + (to - from) * fraction);
    }
    WritePosition(base, between);
  }
  PrepareDrawing(context, base, object);
  for (const PositionSample& sample : current) WritePosition(base, sample);
}

bool BeginsAnew(uint8_t* base, uint32_t object) {
  if (guest::Load<int32_t>(base, object + kObjectState) > 0) return true;
  const uint32_t owner = guest::Load<uint32_t>(base, object + kObjectOwner);
  return owner && guest::Load<uint8_t>(base, owner + kOwnerBegins);
}

bool IsPaused(uint8_t* base) {
  const uint32_t clock = guest::Load<uint32_t>(base, kGameClock);
  return guest::Load<float>(base, clock + 0x10) == guest::Load<float>(base, clock + 0x14);
}

// Called once a picture; the game's step runs as many times a second as asked.
void PacedFrameStep(PPCContext& context, uint8_t* base, uint32_t object, double steps_per_second) {
  constexpr double kLongestGap = 0.05;  // seconds
  const int64_t now = SteadyNanoseconds();
  PacedStepRecord& record = paced_steps.Get(object, now);
  const int64_t last_call = std::exchange(record.last_call, now);
  const double elapsed = static_cast<double>(now - last_call) / kSecond;
  if (!last_call || elapsed > kLongestGap || BeginsAnew(base, object)) {
    record.fraction = 0;
    record.previous.clear();
    return Step(context, base, object);
  }
  if (IsPaused(base)) {
    Step(context, base, object);
    if (!record.previous.empty()) DrawInterpolated(context, base, object, record);
    return;
  }

  const double due = elapsed * steps_per_second + record.fraction;
  const double steps = std::min(2.0, std::floor(due));
  record.fraction = std::min(1.0, due - steps);
  if (steps == 0 && record.previous.empty()) return PrepareDrawing(context, base, object);
  if (steps > 0) {
    if (steps > 1) Step(context, base, object);
    SnapshotPositions(base, object, record.previous);
    Step(context, base, object);
  }
  if (!record.previous.empty()) DrawInterpolated(context, base, object, record);
}

}  // namespace

double quor::PresentationRate() {
  thread_local double rate = 60;
  thread_local int64_t asked = 0;  // 0: never
  const int64_t now = SteadyNanoseconds();
  if (asked && now - asked <= kSecond) return rate;
  asked = now;
  constexpr double kWithoutVSync = 1000;
  if (!rex::cvar::Query<bool>("vsync")) return rate = kWithoutVSync;
  rate = std::clamp(rex::cvar::Query<double>("video_mode_refresh_rate"), 24.0, 240.0);
  // The renderer's pictures wait for the display, which may show fewer.
  if (velt_renderer::IsRendererOn() && rex::cvar::Query<bool>("vblank_follows_display")) {
    static const double display = DisplayRefreshRate(rex::cvar::Query<int32_t>("monitor"));
    if (display > 0) rate = std::min(rate, display);
  }
  return rate;
}

// An object whose positions move on by a step with every picture. Where the looks' film rates are not kept, the game
// must not see them here either.
GUEST_OVERRIDE(8221EC60) {
  const uint32_t object = context.r3.u32;
  const uint32_t look = guest::Load<uint32_t>(base, kCurrentLook);
  const bool films = FilmRateAt(base, look) > 0 && guest::Load<uint8_t>(base, object + kFollowsFilm);
  const double steps = films && KeepsFilmRate() ? FilmSteps(Round(FilmRateAt(base, look)), 60) : 60;
  TemporaryValues<1> values(base);
  if (films && !KeepsFilmRate()) values.Set<float>(look + kFilmRateOffset, 0);
  if (PresentationRate() <= kConsoleRateLimit) return __imp__sub_8221EC60(context, base);
  PacedFrameStep(context, base, object, steps);
}

// An object that counts pictures.
GUEST_OVERRIDE(82304238) {
  const double rate = PresentationRate();
  if (rate <= kConsoleRateLimit) return __imp__sub_82304238(context, base);
  const uint32_t object = context.r3.u32;
  const int64_t now = SteadyNanoseconds();
  FrameCounterRecord& record = frame_counters.Get(object, now);
  record.last_call = now;
  const double due = 60 / rate + record.fraction;
  const double calls = std::min(4.0, std::floor(due));
  record.fraction = std::min(1.0, due - calls);
  for (int i = 0; i < calls; ++i) {
    context.r3.u64 = object;
    __imp__sub_82304238(context, base);
  }
}

void FrameBlendFactorHook(double& f29) {
  uint8_t* const base = GuestBase();
  if (!base) return;
  const double rate = PresentationRate(), film_rate = FilmRate(base);
  const bool films = film_rate > 0;
  double exponent;
  if (films && KeepsFilmRate()) {
    if (rate <= kConsoleRateLimit) return;
    exponent = FilmStepRatio(film_rate, rate);
  } else {
    const double meant_for = films ? film_rate : 60;
    if (std::abs(rate - meant_for) < 0.5) return;
    exponent = meant_for / rate;
  }
  f29 = 1 - std::pow(1 - std::clamp(f29, 0.0, 1.0), exponent);
}

void FrameTimeStepHook(double& f30) {
  uint8_t* const base = GuestBase();
  if (!base) return;
  const double rate = PresentationRate(), film_rate = FilmRate(base);
  if (film_rate <= 0 || !KeepsFilmRate()) {
    f30 = 60 / rate;
  } else if (rate > kConsoleRateLimit) {
    f30 *= FilmStepRatio(film_rate, rate);
  }
}
