// What the passes that finish the main 3D view get of it. At the view's end, before the game copies it out and draws
// its HUD over it:
//
//   ambient_occlusion.Apply(context, targets, surfaces, ...);  // darkens creases in the view's colours
//   upscaler.Apply(...);                                       // smooths and enlarges them, by Fsr::Dispatch or DLSS
//
// and at the frame's present, with the same TemporalView:
//
//   frame_generation.Prepare(context, view, width, height);
//
// All on the thread that records the renderer's work. Sizes are those of the textures.
#pragma once

#include "graphics_kit/render_device.h"
#include "velt_renderer/motion/view_camera.h"

namespace velt_renderer {

// The view as it was drawn, with one sample a pixel.
struct ViewSurfaces {
  Diligent::RefPtr<Diligent::ITextureView> color_target;
  Diligent::RefPtr<Diligent::ITextureView> color;  // the same texture, for shaders
  Diligent::RefPtr<Diligent::ITextureView> depth;  // for shaders
  ViewCamera camera;
  float depth_min = 0, depth_max = 1;  // of the viewport: what the camera's 0 and 1 became in `depth`
};

// What temporal passes compare from frame to frame. Jitter and motion are in the view's pixels, x to the right and y
// down.
struct TemporalView {
  Diligent::RefPtr<Diligent::ITexture> depth;   // R32_FLOAT, from 0 at the near plane to 1 at the far one
  Diligent::RefPtr<Diligent::ITexture> motion;  // RG16_FLOAT, from where a point is to where it was; without jitter
  float jitter_x = 0, jitter_y = 0;             // by which the view was drawn off its place
  CameraPlanes camera;
  bool reset = false;  // earlier frames say nothing of this one

  explicit operator bool() const { return depth && motion; }
};

}  // namespace velt_renderer
