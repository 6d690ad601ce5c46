// A picture between each two of the game's frames, by AMD FSR 3.1. On the thread that records the renderer's work.
//
// A frame, in the order of its calls:
//
//   if (view) generation.Prepare(context, view, width, height);  // the window's size
//   if (generation.Generate(context, frame, nullptr, rect)) Show(generation.frame());
//   Show(frame);
//   generation.Advance();
#pragma once

#include <cstdint>
#include <utility>

#include "velt_renderer/post/blitter.h"
#include "velt_renderer/post/fidelityfx.h"
#include "velt_renderer/post/full_screen_pass.h"
#include "velt_renderer/post/view_inputs.h"

namespace velt_renderer {

class FrameGeneration {
 public:
  FrameGeneration();
  bool Load(Diligent::IRenderDevice* device);  // false: there is none, and the log says why

  // Tells what of the frame's 3D view has moved. Without it no frame is generated.
  void Prepare(Diligent::IDeviceContext* context, const TemporalView& view, uint32_t display_width,
               uint32_t display_height);
  // Makes the picture between the last frame and this one, which has the display's size. The game's picture lies in the
  // rectangle; without its 2D layer it is known from some frames, else null. False: there is nothing to show.
  bool Generate(Diligent::IDeviceContext* context, Diligent::ITexture* present_color,
                Diligent::ITexture* color_without_2d, const BlitRect& picture);
  Diligent::ITextureView* frame() const;  // for shaders
  void Advance();                         // once in each of the game's frames

  struct Counts {
    uint32_t generated = 0;
    uint32_t skipped = 0;  // the game's frames that have none before them
  };
  Counts TakeCounts() { return std::exchange(counts_, {}); }

 private:
  bool CreateContext(Diligent::IDeviceContext* context, FfxApiDimensions2D display, FfxApiDimensions2D render);
  bool DispatchGeneration(Diligent::IDeviceContext* context, Diligent::ITexture* present_color,
                          Diligent::ITexture* color_without_2d, const BlitRect& picture, bool reset);

  FidelityFx runtime_;
  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  FfxApiDimensions2D display_size_, render_size_;  // of the context that was asked for last
  FrameInterval interval_;
  uint64_t frame_id_ = 0;
  bool prepared_ = false;        // in this frame
  bool prepare_reset_ = false;   // this frame's view says that earlier ones tell nothing
  bool last_succeeded_ = false;  // the generation in the frame before
  PassImage generated_;
  Counts counts_;
};

}  // namespace velt_renderer
