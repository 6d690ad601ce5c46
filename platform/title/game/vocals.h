// The singer: the microphone's samples, their pitch, the points for it, and the voice played back.
#pragma once

#include <cstddef>

#include "platform/title/guest/frame.h"
#include "src/guest_functions.h"

namespace title {

constexpr uint32_t kMostSamples = 8192;

struct Playback {
  U8 reserved[0x20];
  F32 level;
};

struct Voice {
  U8 reserved_0000[0x14];
  U32 playback;
  U8 reserved_0018[0x3C48 - 0x18];
  U8 muted;
  U8 reserved_3C49[3];
  U32 updates;
};
static_assert(offsetof(Voice, muted) == 0x3C48);

struct Microphone {
  U8 reserved_0000[0x14];
  U32 detector;
  U8 reserved_0018[0x7E - 0x18];
  I16 samples[kMostSamples];
  U8 reserved_407E[2];
  U32 sample_count;
  F32 decaying;
};
static_assert(offsetof(Microphone, samples) == 0x7E && offsetof(Microphone, sample_count) == 0x4080);

// Hears this much at a time, however often it is asked.
constexpr uint32_t kHeardSamples = 800;
struct Detector {
  U32 blocks;
  F32 pitch;
  I16 heard[kHeardSamples];
};

struct Meter {
  U8 reserved[0x328];
  F32 retention;
  F32 value, peak;
};

struct Vocals {
  Microphone microphone;
  Detector detector;
  Voice voice;
  Playback playback;
  Meter meter;
  F32 phase, hiss_phase;
  F32 next_sample;  // how much of it is sung
  F32 next_point;   // how much of it is earned
  F32 next_look;    // milliseconds until a microphone is looked for
  U32 voice_handle;
};

void CreateVocals(Frame& frame, Vocals& vocals);
// A frame of singing the pitch, in hertz (0: silence): by the player, or by the game where there is no microphone.
void UpdateVocals(Frame& frame, Vocals& vocals, float milliseconds, float pitch);

}  // namespace title

DECLARE_GUEST_FUNCTION(82274EC8);  // (microphone) once a frame
DECLARE_GUEST_FUNCTION(8299B698);  // (detector, samples, count) finds the pitch
DECLARE_GUEST_FUNCTION(8299CB60);  // (detector, wanted pitch) gives the frame's points
DECLARE_GUEST_FUNCTION(82611118);  // (meter, value) once a frame
DECLARE_GUEST_FUNCTION(824CCEA8);  // (voice) one update of the playback...
DECLARE_GUEST_FUNCTION(824CB388);  // (voice) ...and the other
DECLARE_GUEST_FUNCTION(824CCC20);  // (voice, muted)
DECLARE_GUEST_FUNCTION(824D2400);  // (playback, level)
