// The fixed part of a pipeline, as the console's registers ask for it.
#pragma once

#include "graphics/registers/guest_registers.h"
#include "velt_renderer/device/render_targets.h"
#include "velt_renderer/pipelines/pipeline_key.h"

namespace velt_renderer {

struct FixedStateSupport {  // of the device
  bool wireframe = false;
  bool depth_clamp = false;
};

void SetRasterizerState(PipelineKey& key, const rex::graphics::GuestRegisters& registers, bool polygonal,
                        const FixedStateSupport& support);

// Only with a depth target. `depth_control` is normalized; the scale is that of the draw's targets.
void SetDepthStencilState(PipelineKey& key, const rex::graphics::GuestRegisters& registers, bool polygonal,
                          rex::graphics::DepthControl depth_control, Scale scale);
// Faces differ in what the stencil is compared with; the host has one value for both.
rex::graphics::StencilValues StencilValuesFor(const rex::graphics::GuestRegisters& registers, bool polygonal,
                                              rex::graphics::DepthControl depth_control);

// `color_mask` is normalized. With `coverage_blends` alpha mixes where the console would leave samples out.
void SetBlendState(PipelineKey& key, const rex::graphics::GuestRegisters& registers, uint32_t color_mask,
                   bool coverage_blends);

// Whether the draw mixes its colours with those of target 0.
bool BlendsColorTarget0(const rex::graphics::GuestRegisters& registers);
bool IsTranslucentDraw(const rex::graphics::GuestRegisters& registers);  // and leaves the depth as it is
bool WritesDepth(const rex::graphics::GuestRegisters& registers);

}  // namespace velt_renderer
