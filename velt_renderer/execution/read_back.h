// Gives the game the pixels of a texture that a resolve wrote, when it locks it: the console's memory holds them.
#pragma once

#include "velt_renderer/capture/command.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

void ExecuteReadBack(RendererObjects& renderer, const Command& read_back);

}  // namespace velt_renderer::renderer
