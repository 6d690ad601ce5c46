/*
 * Answers questions about the installed GPUs through a Vulkan instance that lives only as long as
 * one probing function. Such a function builds a Probe, gives up if Problem names a failure, and
 * then goes through the candidate cards. ProbePipelineLinking looks for a card with Vulkan 1.3 and
 * fast-linking pipeline libraries and otherwise returns a reason; ProbeDeviceFaultReports returns
 * only yes or no.
 */
#include "velt_renderer/device/adapter_probe.h"

#include <cstdio>
#include <cstring>
#include <vector>

#include "velt_renderer/device/vulkan_loader.h"

namespace velt_renderer {
namespace {

constexpr uint32_t kNvidia = 0x10DE;

// A Vulkan instance of the probe's own, for as long as it asks.
class Probe {
 public:
  // Stops at the first entry point it can't find, leaving instance_ null. The destructor then has
  // nothing to destroy, and Problem tells from the members how far it got.
  Probe() {
    if (!FindVulkan(create_, "vkCreateInstance")) return;
    complete_ = FindVulkan(destroy_, "vkDestroyInstance") && FindVulkan(enumerate_, "vkEnumeratePhysicalDevices") &&
                FindVulkan(properties_, "vkGetPhysicalDeviceProperties") &&
                FindVulkan(properties2_, "vkGetPhysicalDeviceProperties2") &&
                FindVulkan(features2_, "vkGetPhysicalDeviceFeatures2") &&
                FindVulkan(extensions_, "vkEnumerateDeviceExtensionProperties");
    if (!complete_) return;
    VkApplicationInfo application{};
    application.sType = VK_STRUCTURE_TYPE_APPLICATION_INFO;
    application.apiVersion = VK_API_VERSION_1_3;
    VkInstanceCreateInfo info{};
    info.sType = VK_STRUCTURE_TYPE_INSTANCE_CREATE_INFO;
    info.pApplicationInfo = &application;
    if (create_(&info, nullptr, &instance_) != VK_SUCCESS) instance_ = nullptr;
  }
  ~Probe() {
    if (instance_) destroy_(instance_, nullptr);
  }
  Probe(const Probe&) = delete;
  Probe& operator=(const Probe&) = delete;

  // Empty when devices can be asked.
  const char* Problem() const {
    // The checks follow the constructor's order, so the earliest failure is named. The other
    // methods call through these pointers and need an empty answer here first.
    if (!create_) return "no Vulkan loader";
    if (!complete_) return "an old Vulkan loader";
    return instance_ ? "" : "no Vulkan 1.3 instance";
  }

  // The chosen card; without a choice every separate one, and the only one.
  std::vector<VkPhysicalDevice> Candidates(AdapterIds chosen) const {
    // The first call gives the count, the second fills the list. Only negative results are errors:
    // VK_INCOMPLETE is positive and leaves a usable, shorter list.
    uint32_t count = 0;
    enumerate_(instance_, &count, nullptr);
    std::vector<VkPhysicalDevice> devices(count);
    if (count == 0 || enumerate_(instance_, &count, devices.data()) < 0) return {};
    devices.resize(count);
    std::erase_if(devices, [&](VkPhysicalDevice device) {
      const VkPhysicalDeviceProperties found = Describe(device);
      if (chosen.vendor != 0) return found.vendorID != chosen.vendor || found.deviceID != chosen.device;
      // With an integrated and a discrete GPU only the discrete one stays; an integrated GPU alone
      // stays too.
      return count != 1 && found.deviceType != VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU;
    });
    return devices;
  }

  VkPhysicalDeviceProperties Describe(VkPhysicalDevice device) const {
    VkPhysicalDeviceProperties found{};
    properties_(device, &found);
    return found;
  }

  bool Lists(VkPhysicalDevice device, const char* extension) const {
    uint32_t count = 0;
    extensions_(device, nullptr, &count, nullptr);
    std::vector<VkExtensionProperties> listed(count);
    if (count == 0 || extensions_(device, nullptr, &count, listed.data()) < 0) return false;
    listed.resize(count);
    for (const VkExtensionProperties& each : listed) {
      if (std::strcmp(each.extensionName, extension) == 0) return true;
    }
    return false;
  }

  // The caller sets sType, by which the driver knows the structure chained behind the query.
  template <typename Features>
  void ReadFeatures(VkPhysicalDevice device, Features& features) const {
    VkPhysicalDeviceFeatures2 all{};
    all.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_FEATURES_2;
    all.pNext = &features;
    features2_(device, &all);
  }

  template <typename Properties>
  void ReadProperties(VkPhysicalDevice device, Properties& properties) const {
    VkPhysicalDeviceProperties2 all{};
    all.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_PROPERTIES_2;
    all.pNext = &properties;
    properties2_(device, &all);
  }

 private:
  PFN_vkCreateInstance create_ = nullptr;
  PFN_vkDestroyInstance destroy_ = nullptr;
  PFN_vkEnumeratePhysicalDevices enumerate_ = nullptr;
  PFN_vkGetPhysicalDeviceProperties properties_ = nullptr;
  PFN_vkGetPhysicalDeviceProperties2 properties2_ = nullptr;
  PFN_vkGetPhysicalDeviceFeatures2 features2_ = nullptr;
  PFN_vkEnumerateDeviceExtensionProperties extensions_ = nullptr;
  bool complete_ = false;
  VkInstance instance_ = nullptr;
};

// Empty when the device links at once.
const char* WhyNotLinking(const Probe& probe, VkPhysicalDevice device) {
  if (probe.Describe(device).apiVersion < VK_API_VERSION_1_3) return "Vulkan 1.3 missing";
  // Checked before the queries below, whose structures belong to the first of these extensions.
  if (!probe.Lists(device, VK_EXT_GRAPHICS_PIPELINE_LIBRARY_EXTENSION_NAME) ||
      !probe.Lists(device, VK_KHR_PIPELINE_LIBRARY_EXTENSION_NAME)) {
    return "the driver has no graphics pipeline libraries";
  }
  VkPhysicalDeviceGraphicsPipelineLibraryFeaturesEXT features{};
  features.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_GRAPHICS_PIPELINE_LIBRARY_FEATURES_EXT;
  probe.ReadFeatures(device, features);
  VkPhysicalDeviceGraphicsPipelineLibraryPropertiesEXT properties{};
  properties.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_GRAPHICS_PIPELINE_LIBRARY_PROPERTIES_EXT;
  probe.ReadProperties(device, properties);
  // Both are needed: the feature allows the libraries, the property tells that linking them is
  // fast.
  if (features.graphicsPipelineLibrary && properties.graphicsPipelineLibraryFastLinking) return "";
  return "the driver's graphics pipeline libraries have no fast linking";
}

}  // namespace

AdapterIds ParseAdapter(std::string_view text) {
  AdapterIds ids;
  char rest = 0;
  // The %c catches anything left over: "10de:1" matches 2 items, while "10de:1x" matches 3 and is
  // turned down. The copy supplies the terminating null that a string_view may lack.
  if (std::sscanf(std::string(text).c_str(), "%x:%x%c", &ids.vendor, &ids.device, &rest) != 2) return {};
  // Vendor 0 means no choice to Candidates, so it can't name a card.
  return ids.vendor != 0 ? ids : AdapterIds{};
}

LinkingProbe ProbePipelineLinking(AdapterIds chosen, bool nvidia_only) {
  const Probe probe;
  if (*probe.Problem()) return {false, probe.Problem()};
  // Stays the reason if no candidate gets as far as WhyNotLinking.
  LinkingProbe result{false, nvidia_only ? "no NVIDIA GPU" : "no GPU"};
  for (const VkPhysicalDevice device : probe.Candidates(chosen)) {
    if (nvidia_only && probe.Describe(device).vendorID != kNvidia) continue;
    // The first card that links ends the search; if several fail, the last one's reason is
    // returned.
    result.reason = WhyNotLinking(probe, device);
    if (result.reason.empty()) return {true, ""};
  }
  return result;
}

bool ProbeDeviceFaultReports(AdapterIds chosen) {
  const Probe probe;
  if (*probe.Problem()) return false;
  for (const VkPhysicalDevice device : probe.Candidates(chosen)) {
    if (!probe.Lists(device, VK_EXT_DEVICE_FAULT_EXTENSION_NAME)) continue;
    VkPhysicalDeviceFaultFeaturesEXT features{};
    features.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_FAULT_FEATURES_EXT;
    probe.ReadFeatures(device, features);
    // The first candidate that lists the extension decides, even if its feature is off and another
    // card follows.
    return features.deviceFault != VK_FALSE;
  }
  return false;
}

}  // namespace velt_renderer
