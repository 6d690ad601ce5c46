// A pass that computes images from textures and one block of constants.
#pragma once

#include <span>
#include <string_view>

#include "graphics_kit/render_device.h"
#include "velt_renderer/post/full_screen_pass.h"

namespace velt_renderer {

struct ComputePassDesc {
  const char* name;  // of the pipeline and its shader
  std::string_view source;
  std::span<const PassTexture> textures;
  std::span<const char* const> images;
  const char* constants_name;  // of the uniform block
  Diligent::IBuffer* constants;
};

class ComputePass {
 public:
  // False: the shader or the pipeline is refused; the log says why.
  bool Create(Diligent::IRenderDevice* device, const ComputePassDesc& desc);

  void Set(const char* name, Diligent::ITextureView* view);  // a texture or an image, until it is set again
  // Leaves no render targets bound.
  void Dispatch(Diligent::IDeviceContext* context, uint32_t groups_x, uint32_t groups_y);

 private:
  Diligent::RefPtr<Diligent::IPipelineState> pipeline_;
  Diligent::RefPtr<Diligent::IShaderResourceBinding> binding_;
};

}  // namespace velt_renderer
