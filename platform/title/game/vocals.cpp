/*
 * Runs the singer for one frame at a time. UpdateVocals fills the microphone's samples from the
 * console's voice input or, failing that, with a generated tone. The detector then measures the
 * pitch, which is compared with the wanted one for points, and the points drive the meter. The two
 * playback updates come last. The steps share the Vocals record and depend on their order, since
 * the points read the pitch that the detector has just stored.
 */
#include "platform/title/game/vocals.h"

#include <algorithm>
#include <cmath>

#include "platform/title/game/game.h"
#include "platform/title/guest/kernel.h"

using namespace title;

namespace {

constexpr double kSampleRate = 48000, kTurn = 6.283185307179586;
constexpr double kDecayFast = 0.1, kDecaySlow = 0.02;
constexpr double kMostPoints = 6;  // for a frame. At a thousand frames a second, one in 17 brings those of all

// A frame of a voice, with the hiss that a microphone records above it.
void Sing(Vocals& vocals, float milliseconds, float pitch) {
  Microphone& microphone = vocals.microphone;
  const float samples = vocals.next_sample + milliseconds * static_cast<float>(kSampleRate / 1000);
  // Whole samples are made now and the fraction is carried over: 16.7 milliseconds are 801.6
  // samples, so 801 are made and 0.6 is kept. In a frame longer than about 170 milliseconds the
  // samples beyond the buffer are dropped.
  const uint32_t count = std::min(static_cast<uint32_t>(samples), kMostSamples);
  vocals.next_sample = samples - std::floor(samples);
  microphone.sample_count = count;
  constexpr double kHiss = 7000;
  for (uint32_t i = 0; i < count; ++i) {
    // The phases live on between frames so that the wave goes on without a jump, which would
    // disturb the count of sign changes. Taking them within one turn keeps the floats small and
    // precise.
    vocals.phase = static_cast<float>(std::fmod(vocals.phase + kTurn * pitch / kSampleRate, kTurn));
    vocals.hiss_phase = static_cast<float>(std::fmod(vocals.hiss_phase + kTurn * kHiss / kSampleRate, kTurn));
    const double sample = pitch > 0 ? 9000 * std::sin(vocals.phase) + 600 * std::sin(vocals.hiss_phase) : 0;
    microphone.samples[i] = static_cast<int16_t>(sample);
  }
}

struct VoicePacket {
  U32 buffer, size, recorded;
};

void LookForMicrophone(Frame& frame, Vocals& vocals, float milliseconds) {
  vocals.next_look = vocals.next_look - milliseconds;
  if (vocals.next_look > 0) return;
  // Without a microphone, opening is tried once a second rather than on every frame, for user 0
  // and then user 1.
  vocals.next_look = 1000;
  for (uint32_t number : {0, 1}) {
    if (frame.Call(kernel::XamVoiceCreate, number, 0, AddressOf(frame.base, &vocals.voice_handle)) == 0) return;
  }
}

// What the player has sung since the last time. False: there is no microphone.
bool Listen(Frame& frame, Vocals& vocals, float milliseconds) {
  if (!vocals.voice_handle) LookForMicrophone(frame, vocals, milliseconds);
  if (!vocals.voice_handle) return false;
  Frame inner(frame.context, frame.base, sizeof(VoicePacket));
  VoicePacket& packet = inner.LocalAs<VoicePacket>();
  packet.buffer = AddressOf(frame.base, vocals.microphone.samples);
  packet.size = kMostSamples * sizeof(I16);
  // The samples land directly in the microphone's buffer. On failure the handle is kept, so the
  // next frame tries again, and Sing fills the buffer for this one.
  if (inner.Call(kernel::XamVoiceSubmitPacket, vocals.voice_handle, 0, inner.Local()) != 0) return false;
  vocals.microphone.sample_count = packet.recorded / sizeof(I16);
  return true;
}

}  // namespace

GUEST_FUNCTION(82274EC8) {
  const uint32_t address = context.r3.u32;
  Microphone& microphone = At<Microphone>(base, address);
  Frame frame(context, base);
  frame.Call(sub_8299B698, microphone.detector, AddressOf(base, microphone.samples), microphone.sample_count);
  if (frame.context.r3.u32) {
    microphone.decaying = 1;
  } else {
    // A heard voice sets the value to 1. Afterwards it falls in two stages: unless the hook
    // changes the steps, about five frames of 0.1 down to a half, then about 25 of 0.02.
    double f0 = microphone.decaying > 0.5f ? kDecayFast : kDecaySlow;
    DecayPerFrameHook(f0);
    microphone.decaying = static_cast<float>(std::max(0.0, microphone.decaying - f0));
  }
  CountersOf(base).voice_decay = microphone.decaying;
}

// The pitch from the places where the samples change their sign; the hiss above a voice leads it astray.
GUEST_FUNCTION(8299B698) {
  Detector& detector = At<Detector>(base, context.r3.u32);
  // Only the newest 800 samples matter. Of 1000, the first 200 are skipped; with 160, the older
  // 640 move to the front and the new ones follow, so short frames still leave a full window to
  // measure.
  const uint32_t count = context.r5.u32, fresh = std::min(count, kHeardSamples);
  const I16* const samples = &At<I16>(base, context.r4.u32) + (count - fresh);
  std::copy(detector.heard + fresh, std::end(detector.heard), detector.heard);
  std::copy(samples, samples + fresh, std::end(detector.heard) - fresh);
  uint32_t crossings = 0;
  double energy = 0, high_energy = 0;
  for (uint32_t i = 1; i < kHeardSamples; ++i) {
    const double sample = detector.heard[i], previous = detector.heard[i - 1];
    // Zero counts as positive, so silence has no crossings and gives a pitch of 0.
    crossings += (sample < 0) != (previous < 0);
    energy += sample * sample;
    high_energy += (sample - previous) * (sample - previous);
  }
  detector.blocks += 1;
  // A wave crosses twice, hence the 2. One crossing is worth about 30 hertz: 15 of them give
  // 450.6, so a sung 440 is met only roughly.
  detector.pitch = static_cast<float>(crossings * kSampleRate / 2 / (kHeardSamples - 1));
  Counters& counters = CountersOf(base);
  counters.voice_energy = static_cast<uint32_t>(std::sqrt(energy / kHeardSamples));
  counters.voice_high_energy = static_cast<uint32_t>(std::sqrt(high_energy / kHeardSamples));
  context.r3.u64 = counters.voice_energy > 500;
}

GUEST_FUNCTION(8299CB60) {
  const double wanted = context.f[1], pitch = At<Detector>(base, context.r3.u32).pitch;
  // Silence on either side counts as two octaves off, which gives no points: 6 - 10 is held at 0.
  // Half an octave off gives 3.5, rounded to 4.
  const double octaves = wanted > 0 && pitch > 0 ? std::abs(std::log2(pitch / wanted)) : 2;
  context.r3.s64 = std::lround(std::max(0.0, kMostPoints - 5 * octaves));
}

GUEST_FUNCTION(82611118) {
  Meter& meter = At<Meter>(base, context.r3.u32);
  const double target = context.f[1];
  // The hook works on the variable in place, so the peak below starts from a fresh copy of the
  // retention.
  double f12 = meter.retention;
  PowerPerFrameHook(f12);
  // Keeps a share of the distance to the target: from 0 towards 1 with 0.9 kept, the value becomes
  // 0.1.
  meter.value = static_cast<float>(std::fma(meter.value - target, f12, target));
  double f13 = meter.retention;
  PowerPerFrameHook(f13);
  meter.peak = static_cast<float>(std::max<double>(meter.value, meter.peak * f13));
  CountersOf(base).voice_meter = meter.value;
}

GUEST_FUNCTION(824CCEA8) {
  const uint32_t address = context.r3.u32;
  Voice& voice = At<Voice>(base, address);
  voice.updates += 1;
  Frame frame(context, base);
  // Clears the mute on updates 1, 65, 129 and so on, before the level is chosen, so the voice is
  // heard from that same update.
  if (voice.updates % 64 == 1) frame.Call(sub_824CCC20, address, 0);
  if (voice.playback) frame.Call(sub_824D2400, voice.playback, voice.muted ? 0.0 : 1.0);
  CountersOf(base).voice_muted = voice.muted;
}

GUEST_FUNCTION(824CB388) {
  const Voice& voice = At<Voice>(base, context.r3.u32);
  Frame frame(context, base);
  if (voice.playback && voice.muted) frame.Call(sub_824D2400, voice.playback, 0.0);
}

GUEST_FUNCTION(824CCC20) { At<Voice>(base, context.r3.u32).muted = context.r4.u8; }

GUEST_FUNCTION(824D2400) {
  At<Playback>(base, context.r3.u32).level = static_cast<float>(context.f[1]);
  CountersOf(base).voice_level = static_cast<float>(context.f[1]);
}

void title::CreateVocals(Frame& frame, Vocals& vocals) {
  // The links are guest addresses, as guest functions take them from these fields; they have to be
  // set before the first UpdateVocals.
  vocals.microphone.detector = AddressOf(frame.base, &vocals.detector);
  vocals.voice.playback = AddressOf(frame.base, &vocals.playback);
  vocals.meter.retention = 0.9f;
}

void title::UpdateVocals(Frame& frame, Vocals& vocals, float milliseconds, float pitch) {
  uint8_t* const base = frame.base;
  if (!Listen(frame, vocals, milliseconds)) Sing(vocals, milliseconds, pitch);
  frame.Call(sub_82274EC8, AddressOf(base, &vocals.microphone));
  const uint32_t points = frame.Call(sub_8299CB60, AddressOf(base, &vocals.detector), static_cast<double>(pitch));
  // Scaling by the frame's length makes the sum independent of the frame rate: 6 points earn 0.6
  // in a frame of 1 millisecond and 600 in a second. The fraction waits in next_point, or short
  // frames would earn nothing.
  const float earned = vocals.next_point + static_cast<float>(points) * milliseconds * 0.1f;  // by their mean in time
  CountersOf(base).voice_points += static_cast<uint32_t>(earned);
  vocals.next_point = earned - std::floor(earned);
  frame.Call(sub_82611118, AddressOf(base, &vocals.meter), points / kMostPoints);
  frame.Call(sub_824CCEA8, AddressOf(base, &vocals.voice));
  frame.Call(sub_824CB388, AddressOf(base, &vocals.voice));
}
