// A Vulkan instance with windows' surfaces, objects' names and, when asked for, the messages of the validation layers.
#pragma once

#include <memory>

#include "messages.h"
#include "vulkan_api.h"

namespace Diligent {

class VulkanInstance {
 public:
  // Null, with a message, without a loader or an instance of Vulkan 1.3.
  static std::shared_ptr<VulkanInstance> Create(bool validation);
  ~VulkanInstance();

  const InstanceApi Api;
  const VkInstance Handle;

  std::vector<VkPhysicalDevice> EnumerateDevices() const;

 private:
  VulkanInstance(const InstanceApi& api, VkInstance handle) : Api(api), Handle(handle) {}
  VkDebugUtilsMessengerEXT m_Messenger = VK_NULL_HANDLE;
};

GraphicsAdapterInfo DescribeAdapter(const VulkanInstance& instance, VkPhysicalDevice device);

}  // namespace Diligent
