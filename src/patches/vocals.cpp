// The singer: what the pitch detector hears, what comes back through the speakers, and what the game does for the voice
// with every picture.
#include <algorithm>
#include <cmath>
#include <cstring>
#include <unordered_map>

#include "rex/flag.h"
#include "src/guest_functions.h"
#include "src/patches/frame_pacing.h"

DECLARE_GUEST_FUNCTION(824D2400);  // (playback, level)

using quor::kConsoleRateLimit;
using quor::PresentationRate;

namespace {

using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;

std::atomic<bool> mic_prefilter{true};
std::atomic<bool> mic_monitor{true};

const FlagRegistrar flags[] = {
    FlagRegistrar(
        Describe("quor_mic_prefilter", "QUOR",
                 "The pitch detector's input low-passed at 2.7 kHz first (false: as the game reads it, with what a PC "
                 "microphone records above 3 kHz folded into the detector's band)",
                 mic_prefilter)),
    FlagRegistrar(
        Describe("quor_mic_monitor", "QUOR",
                 "The singer's voice played back through the game's sound, as on the console (false: silent, so that a "
                 "microphone near speakers does not feed back; singing and scoring unchanged)",
                 mic_monitor)),
};

// A second-order section of a filter.
struct Section {
  double b0, b1, b2, a1, a2;
  double s1 = 0, s2 = 0;

  double Filter(double x) {
    const double y = b0 * x + s1;
    s1 = b1 * x - a1 * y + s2;
    s2 = b2 * x - a2 * y;
    return y;
  }
};

// A fourth-order low-pass: 2.7 kHz at 48,000 samples a second. It keeps its state from block to block.
struct MicFilter {
  Section first = {0.023416485531636853, 0.04683297106327371, 0.023416485531636853, -1.4217517347395718,
                   0.5154176768661192};
  Section second = {0.027289810089979633, 0.054579620179959265, 0.027289810089979633, -1.6569239130151343,
                    0.7660831533750528};

  int16_t Filter(int16_t sample) {
    return static_cast<int16_t>(std::clamp(std::round(second.Filter(first.Filter(sample))), -32768.0, 32767.0));
  }
};

constexpr uint32_t kMostSamples = 8192;

thread_local std::unordered_map<uint32_t, MicFilter> mic_filters;     // by detector
thread_local std::unordered_map<uint32_t, double> routine_fractions;  // by object: of a call, left over

constexpr uint32_t kMuted = 0x3C48;   // of the voice: u8
constexpr uint32_t kPlayback = 0x14;  // -> what plays it back, or 0

}  // namespace

// The pitch detector. Everything else reads the block as the microphone recorded it.
GUEST_OVERRIDE(8299B698) {
  const uint32_t block = context.r4.u32, count = std::min(context.r5.u32, kMostSamples);
  if (!block || !count || !mic_prefilter) return __imp__sub_8299B698(context, base);
  thread_local uint8_t recorded[2 * kMostSamples];
  std::memcpy(recorded, guest::At(base, block), 2 * count);
  MicFilter& filter = mic_filters[context.r3.u32];
  for (uint32_t at = block; at != block + 2 * count; at += 2) {
    guest::Store<int16_t>(base, at, filter.Filter(guest::Load<int16_t>(base, at)));
  }
  __imp__sub_8299B698(context, base);
  std::memcpy(guest::At(base, block), recorded, 2 * count);
}

// Two ways on which the game updates the voice's playback. The first may take the mute back.
GUEST_OVERRIDE(824CCEA8) {
  const uint32_t voice = context.r3.u32;
  __imp__sub_824CCEA8(context, base);
  if (mic_monitor) return;
  guest::Store<uint8_t>(base, voice + kMuted, 1);
  const uint32_t playback = guest::Load<uint32_t>(base, voice + kPlayback);
  if (!playback) return;
  const uint64_t r3 = context.r3.u64;
  const double f1 = context.f[1];
  context.r3.u64 = playback;
  context.f[1] = 0;
  sub_824D2400(context, base);
  context.r3.u64 = r3;
  context.f[1] = f1;
}

GUEST_OVERRIDE(824CB388) {
  if (!mic_monitor) guest::Store<uint8_t>(base, context.r3.u32 + kMuted, 1);
  __imp__sub_824CB388(context, base);
}

// A routine that the game runs once a picture, and whose results it averages. Above 60 Hz a picture without a call
// gives 0, and one with a call as much more as there are more pictures.
GUEST_OVERRIDE(8299CB60) {
  const double rate = PresentationRate();
  if (rate <= kConsoleRateLimit) return __imp__sub_8299CB60(context, base);
  constexpr double kMostPoints = 100;
  const uint32_t object = context.r3.u32;
  const double input = context.f[1];
  double& fraction = routine_fractions[object];
  const double calls_per_picture = 60 / rate, due = calls_per_picture + fraction,
               calls = std::min(4.0, std::floor(due));
  fraction = due - calls;
  double sum = 0;
  for (int i = 0; i < calls; ++i) {
    context.r3.u64 = object;
    context.f[1] = input;
    __imp__sub_8299CB60(context, base);
    sum += std::max(context.r3.s32, 0);
  }
  context.r3.u64 = static_cast<uint64_t>(std::min(kMostPoints, std::round(sum / calls_per_picture)));
}

void DecayPerFrameHook(double& f0) {
  const double rate = PresentationRate();
  if (rate > kConsoleRateLimit) f0 = 1 - std::pow(1 - f0, 60 / rate);
}

void PowerPerFrameHook(double& factor) {
  const double rate = PresentationRate();
  if (rate > kConsoleRateLimit && factor > 0) factor = std::pow(factor, 60 / rate);
}
