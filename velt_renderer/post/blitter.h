// Copies one texture into a rectangle of another, and fills rectangles with a value: one draw each, on the thread that
// records the renderer's work.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <tuple>

#include "graphics_kit/render_device.h"
#include "velt_renderer/device/made_ahead.h"
#include "velt_renderer/post/pass_constants.h"

namespace velt_renderer {

// The numbers are in the pipelines' names.
enum class BlitKind : uint8_t {
  kColor = 0,
  kColorMsaa = 1,
  kDepth = 2,
  kDepthMsaa = 3,
  kScaled = 4,
  kGamma = 5,  // through a ramp
  kDepthScaled = 6,
  kDepthToDepth = 7,
  kDepthStencilPacked = 8,  // as the guest sees its depth and stencil in an 8_8_8_8 texture
  kPackedToDepth = 9,       // and back, from a colour target over the same EDRAM
  kFillColor = 10,
  kFillDepthStencil = 11,
  kBox = 12,  // scaled down without skipping texels
};

struct BlitRect {  // in host pixels
  int32_t x = 0;
  int32_t y = 0;
  uint32_t width = 0;
  uint32_t height = 0;
};

constexpr int32_t kIdentitySwizzle = 0x688;  // three bits for each of x, y, z, w; 4: 0.0, 5: 1.0

struct BlitOptions {
  int32_t samples = 1;
  int32_t sample = -1;  // the one to read; -1: the mean of all
  bool swap_red_blue = false;
  float color_factor = 1.0f;
  bool guest_range = false;  // of the guest's 2_10_10_10_FLOAT
  bool alpha_2bit = true;    // with the guest's range: as many bits of alpha as the guest has
  int32_t swizzle = kIdentitySwizzle;
  Diligent::ITextureView* ramp = nullptr;
  uint8_t ramp_kind = 0;       // 0: the 256-entry table, 1: piecewise linear
  bool round_to_half = false;  // the result, as if it went through a half-precision texture
  Diligent::ITextureView* stencil = nullptr;
  bool float24_depth = false;  // the guest's depth is 20e4
  float tile_scale = 1.0f;     // host pixels per guest pixel, for kPackedToDepth
};

class Blitter {
 public:
  bool Initialize(Diligent::IRenderDevice* device);

  // The scaled kinds (kScaled, kDepthScaled, kDepthToDepth, kPackedToDepth, kBox) read the whole source rectangle, the
  // others as many texels from its corner as the target has. Does nothing when something that the kind needs is missing
  // or empty.
  void Blit(Diligent::IDeviceContext* context, Diligent::ITextureView* source, BlitKind kind, const BlitRect& from,
            Diligent::ITextureView* target, const BlitRect& to, const BlitOptions& options = {});
  void FillColor(Diligent::IDeviceContext* context, Diligent::ITextureView* target, const BlitRect& rect,
                 const std::array<float, 4>& color);
  void FillDepthStencil(Diligent::IDeviceContext* context, Diligent::ITextureView* target, const BlitRect& rect,
                        bool write_depth, float depth, bool write_stencil, uint8_t stencil);

  struct Pipeline {
    Diligent::RefPtr<Diligent::IPipelineState> state;
    Diligent::RefPtr<Diligent::IShaderResourceBinding> binding;
  };
  // Made on first use; null when that failed. Options 1 and 2 write depth and stencil, for kFillDepthStencil.
  const Pipeline* GetPipeline(BlitKind kind, Diligent::TEXTURE_FORMAT target_format, uint8_t option);
  // Has it made in the background: before the first blit.
  void Prepare(BlitKind kind, Diligent::TEXTURE_FORMAT target_format);

 private:
  struct Constants;
  struct Wanted;  // a pipeline, and what it is made of
  static Pipeline CreatePipeline(const Wanted& wanted);
  MadeAhead<Pipeline>& FindPipeline(BlitKind kind, Diligent::TEXTURE_FORMAT target_format, uint8_t option);
  void Draw(Diligent::IDeviceContext* context, const Pipeline& pipeline, const Constants& constants,
            Diligent::ITextureView* target, bool target_is_depth, const BlitRect& rect);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  Diligent::RefPtr<Diligent::IShader> vertex_shader_;
  std::array<Diligent::RefPtr<Diligent::IShader>, 13> pixel_shaders_;  // by kind
  PassConstants constants_;
  std::map<std::tuple<BlitKind, Diligent::TEXTURE_FORMAT, uint8_t>, MadeAhead<Pipeline>> pipelines_;
};

}  // namespace velt_renderer
