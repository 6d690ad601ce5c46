// An upscaler for tests: it lists a temporal variant named like a graphics card's own, and answers with the colour,
// scaled to the output.
#pragma once

#include "graphics_kit/super_resolution.h"

// To be handed to SetSuperResolutionRuntime.
Diligent::RefPtr<Diligent::ISuperResolutionFactory> CreateCopyingUpscalers(Diligent::IRenderDevice* device, bool log);
