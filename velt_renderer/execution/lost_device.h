// A graphics device can be lost while the game runs: nothing is drawn any more, and the game plays on behind a picture
// that stands still.
#pragma once

#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

// At every frame's end. A lost device is told to the log and to the player, and then the game's window closes.
void CheckDevice(RendererObjects& renderer);

}  // namespace velt_renderer::renderer
