// The surface of a window. Only Windows' windows are known: where the kit is built for another system, for tests, it
// draws into textures alone.
#pragma once

#include "vulkan_instance.h"

namespace Diligent {

constexpr char kWindowSurfaceExtension[] = "VK_KHR_win32_surface";

// Null, with a message, when this is no window or the instance can't show pictures in one.
VkSurfaceKHR CreateWindowSurface(const VulkanInstance& instance, void* window);

}  // namespace Diligent
