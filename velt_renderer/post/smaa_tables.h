// The two textures that SMAA looks its areas and lengths up in.
#pragma once

#include "graphics_kit/render_device.h"

namespace velt_renderer {

Diligent::RefPtr<Diligent::ITexture> CreateSmaaAreaTexture(Diligent::IRenderDevice* device);
Diligent::RefPtr<Diligent::ITexture> CreateSmaaSearchTexture(Diligent::IRenderDevice* device);

}  // namespace velt_renderer
