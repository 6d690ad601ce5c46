// What is asked of the device beside drawing: what was lost with it, and what tells it from others.
#include <fmt/format.h>

#include "rex/logging.h"
#include "velt_renderer/device/device.h"
#include "velt_renderer/device/vulkan_loader.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

// The texts stand in the order of Vulkan's values, from 0 to 6: 2 gives "write with an invalid
// pointer". The cast to unsigned sends negative values, like 7 and above, to the unknown kind.
const char* FaultKind(VkDeviceFaultAddressTypeEXT kind) {
  static constexpr const char* kKinds[] = {"none",
                                           "read with an invalid pointer",
                                           "write with an invalid pointer",
                                           "execute with an invalid pointer",
                                           "instruction pointer unknown",
                                           "instruction pointer invalid",
                                           "instruction pointer of the fault"};
  return uint32_t(kind) < std::size(kKinds) ? kKinds[kind] : "an unknown kind of fault";
}

// The function belongs to an extension, so its address is asked of the device itself. Null when
// the device isn't a Vulkan one, when the loader function isn't found or when the driver doesn't
// know the name.
PFN_vkGetDeviceFaultInfoEXT FindFaultInfo(IRenderDeviceVk* device) {
  PFN_vkGetDeviceProcAddr find;
  if (!device || !FindVulkan(find, "vkGetDeviceProcAddr")) return nullptr;
  return reinterpret_cast<PFN_vkGetDeviceFaultInfoEXT>(find(device->GetVkDevice(), "vkGetDeviceFaultInfoEXT"));
}

}  // namespace

// Asks the driver twice, as Vulkan does for lists: first for the number of records, then for the
// records themselves, in vectors made to that size. Each way out before that writes why there is
// no report.
void Device::ReportDeviceFault() {
  if (!device_fault_reports) {
    rex::log::Error(
        "[velt_renderer] the device was created without VK_EXT_device_fault (the GPU or driver lacks it): "
        "no report of what was lost (D190)");
    return;
  }
  const RefPtr<IRenderDeviceVk> device = QueryInterface<IRenderDeviceVk>(render_device);
  const PFN_vkGetDeviceFaultInfoEXT read = FindFaultInfo(device);
  if (!read) {
    rex::log::Error("[velt_renderer] vkGetDeviceFaultInfoEXT not found: no report of what was lost (D190)");
    return;
  }
  VkDeviceFaultCountsEXT counts{};
  counts.sType = VK_STRUCTURE_TYPE_DEVICE_FAULT_COUNTS_EXT;
  if (const VkResult result = read(device->GetVkDevice(), &counts, nullptr);
      result != VK_SUCCESS && result != VK_INCOMPLETE) {
    rex::log::Error("[velt_renderer] device fault: vkGetDeviceFaultInfoEXT returned {} (the device may not be lost)",
                    int32_t(result));
    return;
  }
  std::vector<VkDeviceFaultAddressInfoEXT> addresses(counts.addressInfoCount);
  std::vector<VkDeviceFaultVendorInfoEXT> vendor_records(counts.vendorInfoCount);
  // The vendor's binary dump isn't fetched: its pointer stays null in info, so its size has to be
  // 0 for the second call.
  counts.vendorBinarySize = 0;
  VkDeviceFaultInfoEXT info{};
  info.sType = VK_STRUCTURE_TYPE_DEVICE_FAULT_INFO_EXT;
  info.pAddressInfos = addresses.empty() ? nullptr : addresses.data();
  info.pVendorInfos = vendor_records.empty() ? nullptr : vendor_records.data();
  // This result is only logged, not acted on, so that an incomplete report is still written out.
  const VkResult result = read(device->GetVkDevice(), &counts, &info);
  rex::log::Error("[velt_renderer] device fault (D190): \"{}\" ({} address records, {} vendor records, result {})",
                  info.description, counts.addressInfoCount, counts.vendorInfoCount, int32_t(result));
  // The second call may have found fewer.
  addresses.resize(std::min<size_t>(addresses.size(), counts.addressInfoCount));
  // Only ever shrinks: with room for 3 records and 2 filled in, one empty record is cut off. A
  // larger count can't add records that the driver never wrote.
  vendor_records.resize(std::min<size_t>(vendor_records.size(), counts.vendorInfoCount));
  for (const VkDeviceFaultAddressInfoEXT& record : addresses) {
    rex::log::Error("[velt_renderer] device fault: {} at {:#x} (within {:#x} bytes)", FaultKind(record.addressType),
                    record.reportedAddress, record.addressPrecision);
  }
  for (const VkDeviceFaultVendorInfoEXT& record : vendor_records) {
    rex::log::Error("[velt_renderer] device fault: vendor \"{}\", code {:#x}, data {:#x}", record.description,
                    record.vendorFaultCode, record.vendorFaultData);
  }
}

// Builds one line in hexadecimal from the vendor, the device, the driver version and the driver's
// pipeline cache id. For vendor 10de and device 2684 it begins with "10de 2684 ". A new driver may
// change the version, the cache id or both, and with them the text.
std::string Device::DescribeDriver() const {
  PFN_vkGetPhysicalDeviceProperties describe;
  const VkPhysicalDevice device = PhysicalDevice();
  if (!device || !FindVulkan(describe, "vkGetPhysicalDeviceProperties")) return "";
  VkPhysicalDeviceProperties properties{};
  describe(device, &properties);
  std::string text =
      fmt::format("{:04x} {:04x} {:08x} ", properties.vendorID, properties.deviceID, properties.driverVersion);
  // Two digits for each byte keep leading zeros, so the 16 bytes always give 32 digits and can't
  // run into each other.
  for (const uint8_t byte : properties.pipelineCacheUUID) text += fmt::format("{:02x}", byte);
  return text;
}

// Tells what the graphics card can do, not whether the feature was enabled on the device. It is
// static, so it can be asked with just a render device, and it answers false when the card can't
// be asked.
bool Device::SampleRateShadingSupported(IRenderDevice* device) {
  PFN_vkGetPhysicalDeviceFeatures read;
  const RefPtr<IRenderDeviceVk> vulkan = QueryInterface<IRenderDeviceVk>(device);
  if (!vulkan || !FindVulkan(read, "vkGetPhysicalDeviceFeatures")) return false;
  VkPhysicalDeviceFeatures features{};
  read(vulkan->GetVkPhysicalDevice(), &features);
  return features.sampleRateShading != VK_FALSE;
}

// On a device without the Vulkan interface the statistics are returned just as they were
// constructed.
PipelineLibraryStatistics Device::GetPipelineLibraryStatistics() {
  PipelineLibraryStatistics statistics;
  if (const RefPtr<IRenderDeviceVk> device = QueryInterface<IRenderDeviceVk>(render_device)) {
    device->GetPipelineLibraryStatistics(statistics);
  }
  return statistics;
}

}  // namespace velt_renderer
