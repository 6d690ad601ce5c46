// AMD FSR 3.1: makes a larger and smoother picture of the view out of several frames. On the thread that records the
// renderer's work.
#pragma once

#include <cstdint>
#include <utility>

#include "velt_renderer/post/fidelityfx.h"
#include "velt_renderer/post/view_inputs.h"

namespace velt_renderer {

class Fsr {
 public:
  Fsr();
  bool Load(Diligent::IRenderDevice* device);  // false: there is no FSR, and the log says why
  // One frame's view, into the whole output. False: nothing was drawn.
  bool Dispatch(Diligent::IDeviceContext* context, Diligent::ITexture* color, const TemporalView& view,
                Diligent::ITexture* output);

  // The view's size for an output, by quality: from 0, as large as the output, to 4, the smallest.
  static std::pair<uint32_t, uint32_t> RenderSize(uint32_t output_width, uint32_t output_height, int32_t quality);
  // How many places of the jitter a view of this width needs to fill an output.
  static uint32_t JitterPhaseCount(uint32_t render_width, uint32_t output_width);

 private:
  bool CreateContext(Diligent::IDeviceContext* context, const ffxCreateContextDescUpscale& desc);

  FidelityFx runtime_;
  FfxApiDimensions2D render_size_, output_size_;  // the context's
  uint32_t flags_ = 0;
  FrameInterval interval_;
};

}  // namespace velt_renderer
