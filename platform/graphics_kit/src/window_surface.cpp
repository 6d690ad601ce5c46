/*
 * Opens a Vulkan surface for a window on Windows; on other systems the same function just reports
 * that it can't and returns null.
 */
#include "window_surface.h"

#ifdef _WIN32
#include <windows.h>

#include <vulkan/vulkan_win32.h>
#endif

namespace Diligent {

#ifdef _WIN32
VkSurfaceKHR CreateWindowSurface(const VulkanInstance& instance, void* window) {
  // Looked up through the instance, so it comes back null when the instance lacks the surface
  // extension; the check below turns that into a message instead of a call through null.
  const auto create =
      reinterpret_cast<PFN_vkCreateWin32SurfaceKHR>(vkGetInstanceProcAddr(instance.Handle, "vkCreateWin32SurfaceKHR"));
  if (!create || !IsWindow(static_cast<HWND>(window))) {
    KIT_ERROR(create ? "a swap chain needs a window" : "Vulkan can't show pictures in windows here");
    return VK_NULL_HANDLE;
  }
  VkWin32SurfaceCreateInfoKHR info{VK_STRUCTURE_TYPE_WIN32_SURFACE_CREATE_INFO_KHR};
  info.hinstance = GetModuleHandleW(nullptr);
  info.hwnd = static_cast<HWND>(window);
  VkSurfaceKHR surface = VK_NULL_HANDLE;
  if (const VkResult result = create(instance.Handle, &info, nullptr, &surface); result != VK_SUCCESS) {
    KIT_ERROR("opening the window's surface failed: %s", GetResultName(result));
  }
  return surface;
}
#else
VkSurfaceKHR CreateWindowSurface(const VulkanInstance&, void*) {
  KIT_ERROR("the kit shows pictures in windows on Windows only");
  return VK_NULL_HANDLE;
}
#endif

}  // namespace Diligent
