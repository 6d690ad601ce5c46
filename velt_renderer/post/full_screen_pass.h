// A pass that computes every pixel of a picture, or of a rectangle in it, from textures and one block of constants.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "graphics_kit/render_device.h"
#include "velt_renderer/post/blitter.h"
#include "velt_renderer/post/pass_constants.h"

namespace velt_renderer {

struct PassTexture {
  const char* name;
  Diligent::FILTER_TYPE filter = Diligent::FILTER_TYPE_LINEAR;  // clamped at its borders
};

Diligent::SamplerDesc ClampedSampler(Diligent::FILTER_TYPE filter);

struct FullScreenPassDesc {
  const char* name;  // of the pipeline; the shaders' names add " VS" and " PS"
  std::string_view vertex_source;
  std::string_view pixel_source;
  std::span<const PassTexture> textures;
  Diligent::TEXTURE_FORMAT target_format;
  const char* constants_name = nullptr;  // of the uniform block in the shaders; null: none
  Diligent::IBuffer* constants = nullptr;
  bool multiplies = false;  // the target's colours by what the shader gives, and keeps their alpha
};

class FullScreenPass {
 public:
  // False: a shader or the pipeline is refused; the log says why.
  bool Create(Diligent::IRenderDevice* device, const FullScreenPassDesc& desc);
  explicit operator bool() const { return binding_ != nullptr; }

  void SetTexture(const char* name, Diligent::ITextureView* view);
  void Draw(Diligent::IDeviceContext* context, Diligent::ITextureView* target, const BlitRect& rect);

 private:
  Diligent::RefPtr<Diligent::IPipelineState> pipeline_;
  Diligent::RefPtr<Diligent::IShaderResourceBinding> binding_;
};

// A picture between two passes. The texture is made anew when another size or format is asked for; null when it can't
// be.
class PassImage {
 public:
  Diligent::ITexture* Get(Diligent::IRenderDevice* device, const char* name, uint32_t width, uint32_t height,
                          Diligent::TEXTURE_FORMAT format, Diligent::BIND_FLAGS bind_flags);
  Diligent::ITexture* texture() const { return texture_; }

 private:
  Diligent::RefPtr<Diligent::ITexture> texture_;
};

}  // namespace velt_renderer
