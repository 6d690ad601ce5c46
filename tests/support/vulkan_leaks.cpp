// Part of every native test that draws. The software driver and the validation layers keep some memory for good: an
// instance that is never destroyed keeps them loaded, so that the leak check knows it for theirs.
#include <dlfcn.h>

#define VK_NO_PROTOTYPES
#include <vulkan/vulkan_core.h>

namespace {

VkInstance KeepDriversLoaded() {
  void* const loader = dlopen("libvulkan.so.1", RTLD_NOW);
  const auto create =
      loader ? reinterpret_cast<PFN_vkCreateInstance>(dlsym(loader, "vkCreateInstance")) : PFN_vkCreateInstance();
  VkApplicationInfo application{};
  application.sType = VK_STRUCTURE_TYPE_APPLICATION_INFO;
  application.apiVersion = VK_API_VERSION_1_3;
  VkInstanceCreateInfo info{};
  info.sType = VK_STRUCTURE_TYPE_INSTANCE_CREATE_INFO;
  info.pApplicationInfo = &application;
  VkInstance instance = VK_NULL_HANDLE;
  if (create) create(&info, nullptr, &instance);
  return instance;
}

[[maybe_unused]] const VkInstance instance = KeepDriversLoaded();

}  // namespace

extern "C" const char* __lsan_default_suppressions() { return "leak:libvulkan\nleak:libVkLayer\nleak:libLLVM\n"; }
