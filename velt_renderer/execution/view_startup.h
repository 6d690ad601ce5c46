// Decides, at start, what becomes of the main 3D view and of the finished frame: smooth edges, scaling, and the rest of
// what a player can ask for.
#pragma once

#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

void StartPictureFeatures(RendererObjects& renderer);  // with the device and the render scale there

}  // namespace velt_renderer::renderer
