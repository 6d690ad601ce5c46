/*
 * Gives the stage's picture one of four looks, picked by the place in the song, and draws it with
 * that look. ChooseLook fills the look's settings and stores the look's address at kCurrentLook,
 * through which the film rate is reached. 82496E38 works out the depth of field's blur and hands
 * it to 82496CE0, which leaves it in the counters; 82444588 takes it from there, so it draws with
 * whatever blur was stored last. 8241BFC0 answers whether the stage is due for a new picture.
 */
#include "platform/title/game/screen_effects.h"

#include <algorithm>

#include "platform/title/game/canvas.h"
#include "platform/title/game/game.h"

using namespace title;

namespace {

constexpr float kLookTime = 8000;  // a look lasts this long

struct LookRow {
  float film_rate, bloom, grain, trails, saturation_loss;
  float tint[3];
  bool depth_of_field;
};
constexpr LookRow kLooks[] = {
    {0, 0.6f, 0, 0, 0, {1, 1, 1}, false},                 // as it is
    {30, 0.2f, 0.35f, 0, 1, {1.1f, 1.0f, 0.8f}, false},   // an old film
    {0, 0.9f, 0, 0.65f, 0, {0.9f, 0.95f, 1.15f}, false},  // echoes
    {0, 0.5f, 0.10f, 0, 0.25f, {1, 1, 1}, true},          // a close shot
};

// The rate has no named field: 0x158 in the look is 0x130 in its settings, inside reserved_120.
// kCurrentLook must already hold a look's address.
F32& FilmRate(uint8_t* base) { return At<F32>(base, At<U32>(base, kCurrentLook) + kFilmRateOffset); }

}  // namespace

void title::ChooseLook(uint8_t* base, ScreenEffects& effects, float song_time) {
  // Times below 0, as in the lead-in, count as 0, since a negative float must not be cast to
  // size_t. 20000 ms gives row 2, the echoes; 32000 ms gives 4 % 4, row 0 again.
  const LookRow& row = kLooks[static_cast<size_t>(std::max(song_time, 0.0f) / kLookTime) % std::size(kLooks)];
  EffectSettings& settings = effects.look.settings;
  settings.bloom = row.bloom;
  settings.bloom_spread = row.bloom > 0 ? 3 : 0;
  settings.grain = row.grain;
  settings.trails = row.trails;
  settings.saturation_loss = row.saturation_loss;
  for (size_t i = 0; i < 3; ++i) {
    // With black at 0 and white_in at 1, the levels in 82444588 come down to a factor equal to the
    // tint and an offset of 0.
    settings.black_in[i] = settings.black_out[i] = 0;
    settings.white_in[i] = 1;
    settings.white_out[i] = row.tint[i];
  }
  effects.depth_of_field.active = row.depth_of_field;
  // Has to come before FilmRate, which follows this address.
  At<U32>(base, kCurrentLook) = AddressOf(base, &effects.look);
  FilmRate(base) = row.film_rate;
  At<F32>(base, kDepthOfFieldBlur) = 1.0f;
}

GUEST_FUNCTION(82444588) {
  const EffectSettings& settings = At<EffectSettings>(base, context.r3.u32);
  Frame frame(context, base);
  Graphics& graphics = GraphicsOf(base);
  Counters& counters = CountersOf(base);
  counters.bloom = settings.bloom;
  counters.grain = settings.grain;
  counters.trails = settings.trails;
  counters.saturation_loss = settings.saturation_loss;

  std::array<float, 4> factor{}, offset{};
  for (size_t i = 0; i < 3; ++i) {
    // A straight line that takes black_in to black_out and white_in to white_out: 0.1 and 0.6
    // spread to 0 and 1 give factor 2 and offset -0.2. The 0.01 prevents a division by zero when
    // both inputs are equal.
    factor[i] =
        (settings.white_out[i] - settings.black_out[i]) / std::max(settings.white_in[i] - settings.black_in[i], 0.01f);
    offset[i] = settings.black_out[i] - settings.black_in[i] * factor[i];
  }
  const float blur = std::max<float>(counters.blur_near, counters.blur_far);
  const float spread = std::max<float>(settings.bloom_spread, 1) + 2 * blur;
  const float across = spread / kScreenWidth, down = spread / kScreenHeight;
  // Shifts the noise from one frame to the next: frame 1 gives 7919 % 128 = 111 and 7919 / 128 =
  // 61, so 111/128 across and 61/128 down.
  const uint32_t grain = counters.frames * 7919;
  const float grain_x = static_cast<float>(grain % 128) / 128, grain_y = static_cast<float>(grain / 128 % 128) / 128;
  {
    Canvas canvas(frame, Blend::kNone);
    canvas.Band(0, kScreenHeight, Colour());
    // The canvas brings the vertices; shader and textures are the effects' own.
    const uint32_t shader = AddressOf(base, &graphics.shaders[static_cast<size_t>(ShaderId::kScenePixel)]);
    frame.Call(d3d::SetPixelShader, kDevice, shader);
    SetTextureOf(frame, 0, graphics.scene);
    SetTextureOf(frame, 1, settings.trails > 0 ? graphics.previous : graphics.scene);
    SetTexture(frame, 2, TextureId::kNoise);
    SetPixelConstant(frame, 0,
                     {{settings.bloom, settings.grain, settings.trails, settings.saturation_loss},
                      {blur, 0, grain_x, grain_y},
                      factor,
                      offset,
                      {0.30f, 0.59f, 0.11f, 0.55f},
                      {across, down, -across, down},
                      {0.25f, 0, 5, 0.5f},
                      {1, 1, 1, 1}});
  }
  // Keeps this picture for the next frame, which binds it as texture 1 while trails are on.
  if (settings.trails > 0) {
    frame.Call(d3d::Resolve, kDevice, 0, 0, AddressOf(base, &graphics.previous), 0, 0, 0, 0, 0.0);
  }
}

GUEST_FUNCTION(82496E38) {
  const uint32_t address = context.r3.u32;
  Frame frame(context, base);
  // Stays 0 when the depth of field is off, so the call at the end also clears an earlier look's
  // blur. With a blur of 1, near becomes 0.4 and far 1.
  double blur = 0;
  if (At<DepthOfField>(base, address).active) {
    frame.Call(sub_82496768, 0);
    blur = frame.FloatResult();
  }
  context.f[3] = blur * 0.4;
  context.f[4] = blur;
  frame.Call(sub_82496CE0, address);
}

GUEST_FUNCTION(82496CE0) {
  DepthOfField& depth_of_field = At<DepthOfField>(base, context.r3.u32);
  depth_of_field.near_blur = static_cast<float>(context.f[3]);
  depth_of_field.far_blur = static_cast<float>(context.f[4]);
  CountersOf(base).blur_near = depth_of_field.near_blur;
  CountersOf(base).blur_far = depth_of_field.far_blur;
}

GUEST_FUNCTION(82496768) { context.f[1] = context.r3.u8 ? 1.0 : static_cast<double>(At<F32>(base, kDepthOfFieldBlur)); }

// A film look's picture changes a number of times in 60 frames; the other looks' in every frame.
GUEST_FUNCTION(8241BFC0) {
  ScreenEffects& effects = At<ScreenEffects>(base, context.r3.u32);
  double f0 = FilmRate(base);
  LowFpsFxHook(f0);
  // Rate 30 adds 0.5 a call, so every second call draws; the 0.999 below allows for sums that
  // rounding leaves just under 1. Rate 0 sets the time to 1 and so draws in every call.
  effects.film_time = static_cast<float>(f0 > 0 ? effects.film_time + f0 / 60 : 1);
  const bool draws = effects.film_time >= 0.999f;
  if (draws) effects.film_time = f0 > 0 ? effects.film_time - 1 : 0;
  context.r3.u64 = draws;
}
