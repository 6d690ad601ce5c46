// The mixer: two threads mix half of the voices each and meet at a barrier once for every block of 256 samples.
#pragma once

#include <cstddef>

#include "platform/title/guest/frame.h"
#include "platform/title/guest/memory_map.h"
#include "src/guest_functions.h"

namespace title {

constexpr uint32_t kBlock = 256;

enum class Music : uint32_t { kNone, kTitle, kSong };

struct Mixer {
  U8 reserved_000[0x130];
  U32 in_use;
  U32 takes_part[6];  // by hardware thread
  U8 reserved_14C[0x18];
  U8 arrivals[2][8];  // of the barrier, used by turns
  U32 client;
  U32 running;
  U32 passes;
  U32 work_event;  // set for the second thread's next half
  U32 music;       // Music
  F32 music_time;  // as the game has it, in milliseconds
  F32 heard_time;  // as the mixer has it
  F32 click_time;  // since the last click
  U32 clicks;      // asked for
  U32 clicks_heard;
  U32 heard_music;
  F32 halves[2][kBlock];
  F32 output[6][kBlock];
};
static_assert(offsetof(Mixer, takes_part) == 0x134 && offsetof(Mixer, arrivals) == 0x164);

void StartSound(Frame& frame);
void StopSound(Frame& frame);
void PlayMusic(uint8_t* base, Music music, float milliseconds);
void PlayClick(uint8_t* base);

}  // namespace title

DECLARE_GUEST_FUNCTION(82646F68);  // (mixer, arrivals) the barrier
DECLARE_GUEST_FUNCTION(82647100);  // (mixer) a block is wanted
DECLARE_GUEST_FUNCTION(82647200);  // (mixer) the second thread
