// Vulkan's own entry points, for the few things that the renderer asks of Vulkan itself and not of the graphics kit.
#pragma once

#ifndef VK_NO_PROTOTYPES
#define VK_NO_PROTOTYPES
#endif
#include <vulkan/vulkan_core.h>

namespace velt_renderer {

// An entry point of the machine's Vulkan loader, which stays loaded; null when there is none.
PFN_vkVoidFunction FindVulkanFunction(const char* name);

template <typename Function>
bool FindVulkan(Function& function, const char* name) {
  function = reinterpret_cast<Function>(FindVulkanFunction(name));
  return function != nullptr;
}

}  // namespace velt_renderer
