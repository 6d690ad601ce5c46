// The swap chain shows frames in a window.
#pragma once

#include "graphics_kit/resources.h"

namespace Diligent {

enum SWAP_CHAIN_USAGE_FLAGS : uint8_t { SWAP_CHAIN_USAGE_RENDER_TARGET = 1, SWAP_CHAIN_USAGE_COPY_SOURCE = 4 };
enum SURFACE_TRANSFORM : uint8_t { SURFACE_TRANSFORM_OPTIMAL };

struct SwapChainDesc {
  uint32_t Width = 0;  // 0: the window's
  uint32_t Height = 0;
  TEXTURE_FORMAT ColorBufferFormat = TEX_FORMAT_RGBA8_UNORM;
  TEXTURE_FORMAT DepthBufferFormat = TEX_FORMAT_UNKNOWN;
  SWAP_CHAIN_USAGE_FLAGS Usage = SWAP_CHAIN_USAGE_RENDER_TARGET;
  SURFACE_TRANSFORM PreTransform = SURFACE_TRANSFORM_OPTIMAL;
  uint32_t BufferCount = 3;
  float DefaultDepthValue = 1.0f;
  uint8_t DefaultStencilValue = 0;
  bool IsPrimary = true;  // its present ends the frame
};

class ISwapChain : public IObject {
 public:
  // The sizes and the format are those of the buffers: the format may differ from the one asked for.
  virtual const SwapChainDesc& GetDesc() const = 0;
  // Another view after each present; one that nobody sees while the window is minimised.
  virtual ITextureView* GetCurrentBackBufferRTV() = 0;
  virtual ITextureView* GetDepthBufferDSV() = 0;
  virtual void Present(uint32_t sync_interval = 1) = 0;
  virtual void Resize(uint32_t width, uint32_t height, SURFACE_TRANSFORM transform = SURFACE_TRANSFORM_OPTIMAL) = 0;
};

}  // namespace Diligent
