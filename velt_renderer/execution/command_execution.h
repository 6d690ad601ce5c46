// Does what the game's commands say, in their order: on the renderer's thread, or on the game's where it has none.
#pragma once

#include "velt_renderer/capture/command.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

void ExecuteCommand(RendererObjects& renderer, Command& command);

}  // namespace velt_renderer::renderer
