// The console's display gamma: the game's ramp, applied to the picture that is shown. On the thread that presents.
#pragma once

#include <cstdint>

#include "graphics_kit/render_device.h"
#include "rex/system/graphics_system.h"
#include "velt_renderer/post/blitter.h"

namespace velt_renderer {

// The guest's front buffer as the renderer holds it, with the guest's texture format and fetch swizzle.
struct FrontBuffer {
  Diligent::ITextureView* view = nullptr;
  uint32_t width = 0;
  uint32_t height = 0;
  uint32_t format = 0;
  int32_t swizzle = kIdentitySwizzle;
  explicit operator bool() const { return view && width != 0 && height != 0; }
};

class DisplayGamma {
 public:
  bool Initialize(Diligent::IRenderDevice* device, rex::system::IGraphicsSystem* graphics_system);

  // The picture after the ramp, in a texture of its own; null when it must be shown as it is.
  Diligent::ITextureView* Apply(Diligent::IDeviceContext* context, Blitter& blitter, const FrontBuffer& picture);
  // The same in one pass, into the corner of a target; false when nothing was drawn.
  bool ApplyToWindow(Diligent::IDeviceContext* context, Blitter& blitter, const FrontBuffer& picture,
                     Diligent::ITextureView* target);

  void Update(Diligent::IDeviceContext* context);  // takes in the ramp that the game has now

 private:
  bool CanDraw(Blitter& blitter, const FrontBuffer& picture, Diligent::TEXTURE_FORMAT target_format) const;
  BlitOptions RampOptions(const FrontBuffer& picture);
  void Upload(Diligent::IDeviceContext* context);
  void LogRamp() const;
  bool PrepareOutput(uint32_t width, uint32_t height);

  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  rex::system::IGraphicsSystem* graphics_system_ = nullptr;  // null: there is no ramp
  rex::system::DisplayGammaRamp ramp_{};
  bool has_ramp_ = false;  // the texture holds it
  uint32_t logged_format_ = 0;
  bool has_logged_format_ = false;
  Diligent::RefPtr<Diligent::ITexture> ramp_texture_;  // row 0 the table, rows 1 to 3 the segments of each colour
  Diligent::RefPtr<Diligent::ITexture> output_;
};

}  // namespace velt_renderer
