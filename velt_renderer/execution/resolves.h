// The game's resolves: copies of a surface in EDRAM into a texture.
#pragma once

#include "velt_renderer/capture/command.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

// Copies, and then clears what the call asks to be cleared, also where there is nothing to copy.
void ExecuteResolve(RendererObjects& renderer, const Command& resolve);

}  // namespace velt_renderer::renderer
