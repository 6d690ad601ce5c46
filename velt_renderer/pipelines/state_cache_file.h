// The driver's own cache of pipelines, in a file.
#pragma once

#include <filesystem>

#include "graphics_kit/render_device.h"

namespace velt_renderer {

// Gives the size in bytes; 0 when it can't be written, and the earlier file is still there.
uint64_t WriteStateCache(Diligent::IPipelineStateCache& cache, const std::filesystem::path& path);

// With what the file holds, if there is one.
Diligent::RefPtr<Diligent::IPipelineStateCache> OpenStateCache(Diligent::IRenderDevice* device,
                                                               const std::filesystem::path& path);

}  // namespace velt_renderer
