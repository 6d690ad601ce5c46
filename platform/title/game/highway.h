// The note highway: its camera and how fast notes come, from a track configuration.
//
// Along the highway the strike line lies at 0 and notes come from farther on. The camera stands at (y, z), turned by
// its pitch, as the configuration says.
#pragma once

#include <cstddef>

#include "platform/title/game/views.h"

namespace title {

struct ConfigurationNode {
  U32 value;  // an integer, a float's bits, or the address of a symbol
  U32 type;   // 0, 1, 5
};
struct ConfigurationArray {
  U32 nodes;
  U32 reserved;
  I16 count;
  I16 reserved_0A;
};
struct TrackConfiguration {
  U32 reserved;
  U32 kind;
  U32 array;
};

struct GemTrack {
  U8 reserved[596];
  F32 speed;   // units a second
  F32 length;  // where notes appear
  F32 scroll;
};
static_assert(offsetof(GemTrack, length) == 600);

struct GemTrackEntry {
  U32 track;
  U32 reserved[2];
};
struct GemTrackOwner {
  U8 reserved[0x264];
  U32 first, end;  // of the entries
  F32 y, z, fov, pitch, fade_start, fade_length, track_speed;
  F32 view_time;  // in seconds, from a note's first sight to the strike line
};
static_assert(offsetof(GemTrackOwner, end) == 0x268);

struct Highway {  // the one that the song screen shows
  GemTrackOwner owner;
  GemTrackEntry entry;
  GemTrack track;
  TrackConfiguration configuration;
  ConfigurationArray array;
  ConfigurationNode nodes[14];
  F32 note_speed;  // units a second that lie between notes: the track's speed once the song has begun
  View view;
};

void SetUpHighway(Frame& frame, Highway& highway);

}  // namespace title

DECLARE_GUEST_FUNCTION(82604810);  // (owner, configuration) sets the tracks up
DECLARE_GUEST_FUNCTION(826048F0);  // (owner) gives the tracks their view time
DECLARE_GUEST_FUNCTION(824DDE48);  // (track, view time)
DECLARE_GUEST_FUNCTION(824DE068);  // (track, speed)
DECLARE_GUEST_FUNCTION(822F6AE0);  // (track) rolls at a speed of its own before the song begins
