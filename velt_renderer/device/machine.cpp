/*
 * Describes the processor, memory and graphics card in text for the log, and counts the processors
 * open to the process. LogMachine joins what CPUID and Windows report; DescribeGpu asks Vulkan
 * through functions looked up at run time. Where a query fails, the helpers give a substitute,
 * such as an empty text, a zero or -1, so that a gap in the description stops nobody.
 */
#include "velt_renderer/device/machine.h"

#include <windows.h>

#include <cpuid.h>
#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <map>
#include <vector>

namespace velt_renderer {
namespace {

// Each of the three leaves yields 16 characters of the name: leaf 0x80000003 fills bytes 16 to 31.
// The 49th byte stays zero and ends the text even when all 48 are used.
std::string ProcessorName() {
  constexpr uint32_t kFirstNameLeaf = 0x80000002, kLastNameLeaf = 0x80000004;
  char name[49] = {};
  if (__get_cpuid_max(0x80000000, nullptr) >= kLastNameLeaf) {
    for (uint32_t leaf = kFirstNameLeaf; leaf <= kLastNameLeaf; ++leaf) {
      uint32_t words[4];
      __cpuid(leaf, words[0], words[1], words[2], words[3]);
      std::memcpy(name + (leaf - kFirstNameLeaf) * sizeof words, words, sizeof words);
    }
  }
  std::string_view text = name;
  // Strips the spaces around the name. A name that is empty or all spaces has no first character
  // to find and gets the substitute.
  if (const size_t first = text.find_first_not_of(' '); first != text.npos) {
    text = text.substr(first, text.find_last_not_of(' ') + 1 - first);
  } else {
    text = "an unknown processor";
  }
  return std::string(text);
}

struct Cores {
  uint32_t cores = 0;
  uint32_t logical_processors = 0;
  void Add(uint32_t processors) { ++cores, logical_processors += processors; }
};

std::map<uint32_t, Cores> CoresByEfficiencyClass() {
  DWORD size = 0;
  // Called without a buffer, it fails but stores the size needed, which the second call then uses.
  GetLogicalProcessorInformationEx(RelationProcessorCore, nullptr, &size);
  std::vector<uint8_t> buffer(size);
  const auto first = reinterpret_cast<SYSTEM_LOGICAL_PROCESSOR_INFORMATION_EX*>(buffer.data());
  if (size == 0 || !GetLogicalProcessorInformationEx(RelationProcessorCore, first, &size)) return {};
  std::map<uint32_t, Cores> classes;
  // Records vary in length, so each one's own size leads to the next; a size of 0 would keep the
  // loop in place forever.
  for (DWORD offset = 0; offset < size;) {
    const auto& record = *reinterpret_cast<const SYSTEM_LOGICAL_PROCESSOR_INFORMATION_EX*>(buffer.data() + offset);
    if (record.Size == 0) break;
    uint32_t processors = 0;
    for (WORD group = 0; group < record.Processor.GroupCount; ++group) {
      // One bit for each logical processor of the core: a mask of 0b11 is a core with two.
      processors += uint32_t(std::popcount(uint64_t(record.Processor.GroupMask[group].Mask)));
    }
    classes[record.Processor.Reserved[0]].Add(processors);  // EfficiencyClass, in newer headers
    offset += record.Size;
  }
  return classes;
}

// With one class, or none known, there is nothing to tell apart and the text stays empty. The map
// lists the classes in ascending order.
std::string DescribeEfficiency(const std::map<uint32_t, Cores>& classes) {
  if (classes.size() <= 1) return "";
  std::string text;
  for (const auto& [number, cores] : classes) {
    text += fmt::format("{}{} of efficiency class {} with {} logical processors", text.empty() ? "" : ", ", cores.cores,
                        number, cores.logical_processors);
  }
  return " (" + text + ")";
}

// The records of GetSystemCpuSetInformation, which this compiler's headers lack.
struct CpuSet {
  // The fields must keep the order and widths that Windows writes, since CountParkedProcessors
  // copies the bytes straight into them. They cover the first 20 bytes of a record; this size,
  // which counts the whole record, leads past the rest.
  DWORD size;
  DWORD type;
  DWORD id;
  WORD group;
  // Counted within its group, not across the machine.
  BYTE logical_processor;
  BYTE core, last_level_cache, numa_node, efficiency_class;
  BYTE flags;
  static constexpr DWORD kType = 0;
  static constexpr BYTE kParked = 1;
};
using GetCpuSets = BOOL(WINAPI*)(void* information, ULONG size, ULONG* returned, HANDLE process, ULONG flags);

// The driver's name and info come from a structure that is core since Vulkan 1.2. For older
// devices only the raw number remains, in hexadecimal because each vendor packs it in its own way.
std::string DescribeDriverVersion(VkPhysicalDevice device, const VkPhysicalDeviceProperties& properties) {
  PFN_vkGetPhysicalDeviceProperties2 describe = nullptr;
  if (properties.apiVersion < VK_API_VERSION_1_2 || !FindVulkan(describe, "vkGetPhysicalDeviceProperties2")) {
    return fmt::format("driver version {:#x}", properties.driverVersion);
  }
  VkPhysicalDeviceDriverProperties driver{};
  driver.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_DRIVER_PROPERTIES;
  VkPhysicalDeviceProperties2 all{};
  all.sType = VK_STRUCTURE_TYPE_PHYSICAL_DEVICE_PROPERTIES_2;
  // Chained, so that the one call fills both structures; Vulkan recognizes each by its sType.
  all.pNext = &driver;
  describe(device, &all);
  return fmt::format("driver {} {} ({:#x})", driver.driverName, driver.driverInfo, properties.driverVersion);
}

std::string DescribeHeaps(const VkPhysicalDeviceMemoryProperties& memory) {
  std::string text;
  for (uint32_t heap = 0; heap < memory.memoryHeapCount; ++heap) {
    const bool local = memory.memoryHeaps[heap].flags & VK_MEMORY_HEAP_DEVICE_LOCAL_BIT;
    // Visibility to the processor is a property of memory types, not of heaps: a heap counts as
    // visible when at least one of its types is.
    bool visible = false;
    for (uint32_t type = 0; type < memory.memoryTypeCount; ++type) {
      visible |= memory.memoryTypes[type].heapIndex == heap &&
                 (memory.memoryTypes[type].propertyFlags & VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT);
    }
    // The shift turns bytes into MB: 8,589,934,592 become 8192. Visibility is mentioned for
    // device-local heaps only.
    text += fmt::format("{}{} MB {}{}", heap == 0 ? "" : ", ", memory.memoryHeaps[heap].size >> 20,
                        local ? "device-local" : "system", local && visible ? " (host-visible)" : "");
  }
  return text;
}

const char* DescribeTarget(const VkFormatProperties& format) {
  if (!(format.optimalTilingFeatures & VK_FORMAT_FEATURE_COLOR_ATTACHMENT_BIT)) return "no";
  return format.optimalTilingFeatures & VK_FORMAT_FEATURE_COLOR_ATTACHMENT_BLEND_BIT ? "yes, blended"
                                                                                     : "yes, not blended";
}

}  // namespace

// Only returns the line; writing it to the log is left to the caller.
std::string LogMachine() {
  const std::map<uint32_t, Cores> classes = CoresByEfficiencyClass();
  Cores all;
  for (const auto& [number, cores] : classes) {
    all.cores += cores.cores;
    all.logical_processors += cores.logical_processors;
  }
  uint64_t mask = 0;
  // Fills the mask that the next call needs, so that parked processors are counted only among
  // those the process may use.
  const uint32_t usable = CountProcessorsInAffinity(mask);
  const int32_t parked = CountParkedProcessors(mask);
  MEMORYSTATUSEX memory{};
  // Windows refuses the call unless the structure states its own size.
  memory.dwLength = sizeof memory;
  GlobalMemoryStatusEx(&memory);
  return fmt::format(
      "{}, {} cores{} and {} logical processors; the process on {} of them (mask {:#x}, {} parked now); {:.1f} GB of "
      "memory",
      ProcessorName(), all.cores, DescribeEfficiency(classes), all.logical_processors, usable, mask,
      parked < 0 ? "unknown how many" : std::to_string(parked), double(memory.ullTotalPhys) / double(1 << 30));
}

std::string DescribeGpu(VkPhysicalDevice device) {
  PFN_vkGetPhysicalDeviceProperties read_properties;
  PFN_vkGetPhysicalDeviceMemoryProperties read_memory;
  PFN_vkGetPhysicalDeviceFeatures read_features;
  PFN_vkGetPhysicalDeviceFormatProperties read_format;
  // All four functions must be found before the first is called; if one is missing, the
  // description is empty.
  if (!FindVulkan(read_properties, "vkGetPhysicalDeviceProperties") ||
      !FindVulkan(read_memory, "vkGetPhysicalDeviceMemoryProperties") ||
      !FindVulkan(read_features, "vkGetPhysicalDeviceFeatures") ||
      !FindVulkan(read_format, "vkGetPhysicalDeviceFormatProperties")) {
    return "";
  }
  VkPhysicalDeviceProperties properties{};
  read_properties(device, &properties);
  VkPhysicalDeviceMemoryProperties memory{};
  read_memory(device, &memory);
  VkPhysicalDeviceFeatures features{};
  read_features(device, &features);
  VkFormatProperties two_channels{}, four_channels{};
  read_format(device, VK_FORMAT_R16G16_SNORM, &two_channels);
  read_format(device, VK_FORMAT_R16G16B16A16_SNORM, &four_channels);
  const VkPhysicalDeviceLimits& limits = properties.limits;
  return fmt::format(
      "{} ({:04X}:{:04X}), Vulkan {}.{}.{}, {}; memory heaps: {}; a storage buffer up to {} MB, {} sampled images a "
      "stage, {} dynamic uniform buffers a set; sparse residency of buffers {}; render targets of R16G16_SNORM {}, of "
      "R16G16B16A16_SNORM {}",
      properties.deviceName, properties.vendorID, properties.deviceID, VK_API_VERSION_MAJOR(properties.apiVersion),
      VK_API_VERSION_MINOR(properties.apiVersion), VK_API_VERSION_PATCH(properties.apiVersion),
      DescribeDriverVersion(device, properties), DescribeHeaps(memory), limits.maxStorageBufferRange >> 20,
      limits.maxPerStageDescriptorSampledImages, limits.maxDescriptorSetUniformBuffersDynamic,
      features.sparseBinding && features.sparseResidencyBuffer ? "yes" : "no", DescribeTarget(two_channels),
      DescribeTarget(four_channels));
}

// When Windows refuses, both the mask and the count are 0. A mask of 0xFF gives 8.
uint32_t CountProcessorsInAffinity(uint64_t& mask) {
  DWORD_PTR process = 0, system = 0;
  mask = GetProcessAffinityMask(GetCurrentProcess(), &process, &system) ? process : 0;
  return uint32_t(std::popcount(mask));
}

int32_t CountParkedProcessors(uint64_t mask) {
  // Looked up at run time, once, as kernel32 may not have it; without it the answer is -1.
  static const auto read = reinterpret_cast<GetCpuSets>(
      reinterpret_cast<void*>(GetProcAddress(GetModuleHandleW(L"kernel32.dll"), "GetSystemCpuSetInformation")));
  ULONG size = 0;
  if (!read) return -1;
  read(nullptr, 0, &size, GetCurrentProcess(), 0);
  std::vector<uint8_t> buffer(size);
  if (size == 0 || !read(buffer.data(), size, &size, GetCurrentProcess(), 0)) return -1;
  int32_t parked = 0;
  // Goes on only while a record's size and type still fit in the buffer.
  for (ULONG offset = 0; offset + 2 * sizeof(DWORD) <= size;) {
    CpuSet record{};
    // Copies no further than the buffer's end; fields beyond it stay zero.
    std::memcpy(&record, buffer.data() + offset, std::min<size_t>(sizeof record, size - offset));
    if (record.size == 0) break;
    // The mask covers 64 processors of one group, taken to be group 0. The check against 64 must
    // come before the shift, which is undefined from there on. With a mask of 0xF, a parked
    // processor 2 counts and a parked 5 doesn't.
    parked += record.type == CpuSet::kType && record.group == 0 && record.logical_processor < 64 &&
              (mask >> record.logical_processor & 1) && (record.flags & CpuSet::kParked);
    offset += record.size;
  }
  return parked;
}

}  // namespace velt_renderer
