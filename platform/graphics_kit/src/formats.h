// Texture formats in Vulkan's terms.
#pragma once

#include "graphics_kit/vulkan.h"

namespace Diligent {

VkFormat ToVkFormat(TEXTURE_FORMAT format);  // undefined for what Vulkan lacks
TEXTURE_FORMAT FromVkFormat(VkFormat format);
// The planes that a view in this format sees.
VkImageAspectFlags GetAspects(TEXTURE_FORMAT format);
// The depth-stencil format that a plane's format looks into; any other format unchanged.
TEXTURE_FORMAT GetWholeFormat(TEXTURE_FORMAT plane_format);
bool IsDepthFormat(TEXTURE_FORMAT format);

}  // namespace Diligent
