// The bookkeeping behind each frame: switches that may change while the game runs, what is released unused, and the
// report of figures in the log.
#pragma once

#include "velt_renderer/capture/command.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

void ExecuteFrameEnd(RendererObjects& renderer, const Command& frame_end);

}  // namespace velt_renderer::renderer
