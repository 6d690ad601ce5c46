/*
 * Looks up Vulkan functions by name in the system's loader library, opened once at the first call;
 * if that fails, every later call gives null too.
 */
#include "velt_renderer/device/vulkan_loader.h"

#ifdef _WIN32
#include <windows.h>
#else
#include <dlfcn.h>
#endif

namespace velt_renderer {

PFN_vkVoidFunction FindVulkanFunction(const char* name) {
#ifdef _WIN32
  static const HMODULE loader = LoadLibraryW(L"vulkan-1.dll");
  return loader ? reinterpret_cast<PFN_vkVoidFunction>(reinterpret_cast<void*>(GetProcAddress(loader, name))) : nullptr;
#else
  static void* const loader = dlopen("libvulkan.so.1", RTLD_NOW);
  return loader ? reinterpret_cast<PFN_vkVoidFunction>(dlsym(loader, name)) : nullptr;
#endif
}

}  // namespace velt_renderer
