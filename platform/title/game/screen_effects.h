// The look of the stage's picture: effects that change with the song.
#pragma once

#include <cstddef>

#include "platform/title/guest/frame.h"
#include "src/guest_functions.h"

namespace title {

struct EffectSettings {  // by offset from the settings, which lie 40 bytes inside a look
  U8 reserved_000[0x10];
  F32 bloom_spread;
  U32 reserved_014;
  F32 bloom;
  U8 reserved_01C[8];
  F32 flicker;  // 0x24
  U32 reserved_028;
  F32 saturation_loss;  // 0x2C
  F32 looks[4];         // 0x30: negative, photocopy, posterize, gradient
  F32 black_in[3];      // 0x40: levels for red, green, blue
  U32 reserved_04C;
  F32 white_in[3];  // 0x50
  U32 reserved_05C;
  F32 black_out[3];  // 0x60
  U32 reserved_06C;
  F32 white_out[3];  // 0x70
  U8 reserved_07C[0x104 - 0x7C];
  F32 grain;
  U8 reserved_108[0x11C - 0x108];
  F32 trail_light;
  U8 reserved_120[0x140 - 0x120];
  F32 trails;
  U8 reserved_144[0x180 - 0x144];
};
static_assert(offsetof(EffectSettings, bloom) == 0x18 && offsetof(EffectSettings, saturation_loss) == 0x2C);
static_assert(offsetof(EffectSettings, white_out) == 0x70 && offsetof(EffectSettings, trails) == 0x140);

struct Look {
  U8 reserved[40];
  EffectSettings settings;
  U8 reserved_1A8[8];
};
constexpr uint32_t kFilmRateOffset = 0x158;  // in a look: how often the stage's picture changes, 0 for always

struct DepthOfField {
  U32 reserved;
  U8 active;
  U8 reserved_05[3];
  F32 near_blur, far_blur;
};

struct ScreenEffects {
  Look look;
  DepthOfField depth_of_field;
  F32 film_time;  // towards the next picture of a film look
};

// Chooses the look for a place in the song, in milliseconds.
void ChooseLook(uint8_t* base, ScreenEffects& effects, float song_time);

}  // namespace title

DECLARE_GUEST_FUNCTION(82444588);  // (effect settings) draws the stage's picture with them
DECLARE_GUEST_FUNCTION(82496E38);  // (depth of field)
DECLARE_GUEST_FUNCTION(82496CE0);  // (depth of field, -, -, -; f3 near blur, f4 far blur)
DECLARE_GUEST_FUNCTION(82496768);  // (1 for a fixed blur) gives the blur in f1
DECLARE_GUEST_FUNCTION(8241BFC0);  // (effects) gives 1 when the stage is to be drawn anew
