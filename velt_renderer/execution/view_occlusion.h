// Ambient occlusion of the main 3D view.
#pragma once

#include "velt_renderer/draws/guest_draw.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

// Before each draw of the view: translucent ones add light to surfaces, which are kept as they are until then.
void KeepSurfaces(RendererObjects& renderer, const GuestDraw& draw);

bool ApplyAmbientOcclusion(RendererObjects& renderer);  // at the view's end; gives whether it did

}  // namespace velt_renderer::renderer
