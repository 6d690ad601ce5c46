// Things that move on by one step of a 60th of a second with every call: sparks over the stage, clapping hands, and the
// spotlight that follows the song.
#pragma once

#include <cstddef>

#include "platform/title/guest/frame.h"
#include "src/guest_functions.h"

namespace title {

struct SparkRecord {
  F32 x, y, z, reserved_0C;
  F32 speed_x, speed_y, speed_z;
  U8 reserved_1C[128 - 28];
};
static_assert(sizeof(SparkRecord) == 128);

struct SparkEntry {
  U8 reserved_00[8];
  U32 active;
  U32 reserved_0C;
  U32 first, end;  // of the records
  U8 reserved_18[136 - 24];
};
static_assert(sizeof(SparkEntry) == 136);

struct SparkOwner {
  U8 reserved_000[0x23C];
  U32 restarts;  // 1: the sparks begin anew
  U8 reserved_240[0x0C];
  U8 emits;
};
static_assert(offsetof(SparkOwner, emits) == 0x24C);

struct SparkObject {
  U8 reserved_00[0x28];
  U32 first, end;  // of the entries
  U8 reserved_30[8];
  I32 state;  // positive: emits anew in this frame
  U8 reserved_3C;
  U8 follows_film;
  U8 reserved_3E[0x0A];
  U32 owner;
};
static_assert(offsetof(SparkObject, state) == 0x38 && offsetof(SparkObject, owner) == 0x48);

constexpr uint32_t kSparks = 64;
struct SparkSystem {
  U32 head[2];
  SparkObject object;  // some functions take the system, some the object 8 bytes inside it
  SparkOwner owner;
  SparkEntry entries[2];
  SparkRecord records[kSparks];
  F32 drawn[kSparks][3];  // where the prepared picture shows them
};

struct Clap {
  U32 steps;
};
struct ClapNode {
  U32 next;
  U32 reserved;
  U32 clap;
};
struct Crowd {
  U8 reserved[0x4C];
  U32 first;
  ClapNode nodes[3];
  Clap claps[3];
};

struct Follower {
  U8 reserved_000[0x14C];
  U32 moves;
  F32 place[3], speed[3];
  F32 light, wanted_light;
};

struct Motion {
  SparkSystem sparks;
  Crowd crowd;
  Follower follower;
};

void CreateMotion(Frame& frame, Motion& motion);
void UpdateMotion(Frame& frame, Motion& motion);

}  // namespace title

DECLARE_GUEST_FUNCTION(8221EC60);  // (spark object) once a frame
DECLARE_GUEST_FUNCTION(8221E718);  // (spark object) begins anew
DECLARE_GUEST_FUNCTION(8221C9F0);  // (spark system) emits
DECLARE_GUEST_FUNCTION(8221AB88);  // (spark system) moves on a step
DECLARE_GUEST_FUNCTION(8221B640);  // (spark system) ends the step and prepares the drawing
DECLARE_GUEST_FUNCTION(8221BFC0);  // (spark system) prepares the drawing
DECLARE_GUEST_FUNCTION(823B2758);  // (game clock) gives the frame's time step
DECLARE_GUEST_FUNCTION(82304238);  // (clap) once a frame
DECLARE_GUEST_FUNCTION(8255ABC0);  // (follower, blend factor, -, place) once a frame
DECLARE_GUEST_FUNCTION(8255AB40);  // (follower) gives how far its light is from the wanted one
