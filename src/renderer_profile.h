// What the renderer must know of this game.
#pragma once

#include "velt_renderer/velt_renderer.h"

namespace quor {

const velt_renderer::Profile& GetRendererProfile();

}  // namespace quor
