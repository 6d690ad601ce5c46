// The Vulkan side of the kit: the factory, and what lies behind the objects of a Vulkan device.
#pragma once

#ifndef VK_NO_PROTOTYPES
#define VK_NO_PROTOTYPES
#endif
#include <vulkan/vulkan_core.h>

#include <string>
#include <vector>

#include "graphics_kit/render_device.h"
#include "graphics_kit/swap_chain.h"

namespace Diligent {

enum DEBUG_MESSAGE_SEVERITY : int32_t {
  DEBUG_MESSAGE_SEVERITY_INFO,
  DEBUG_MESSAGE_SEVERITY_WARNING,
  DEBUG_MESSAGE_SEVERITY_ERROR,
  DEBUG_MESSAGE_SEVERITY_FATAL_ERROR
};

// Called on any thread. Each text may be null.
using DebugMessageCallback = void (*)(DEBUG_MESSAGE_SEVERITY severity, const char* message, const char* function,
                                      const char* file, int line);

struct DeviceFeaturesVk {
  DEVICE_FEATURE_STATE DynamicRendering = DEVICE_FEATURE_STATE_DISABLED;  // else render pass objects
  DEVICE_FEATURE_STATE HostImageCopy = DEVICE_FEATURE_STATE_DISABLED;
};

constexpr uint32_t DEFAULT_ADAPTER_ID = 0xFFFFFFFF;

struct EngineVkCreateInfo {
  uint32_t AdapterId = DEFAULT_ADAPTER_ID;  // an index into EnumerateAdapters
  DeviceFeatures Features;
  DeviceFeaturesVk FeaturesVk;
  uint32_t OcclusionQueryPoolSize = 128;
  uint32_t TimestampQueryPoolSize = 512;
  uint32_t NumAsyncShaderCompilationThreads = 4;
  uint64_t DynamicHeapSize = 8 << 20;  // memory for discarded maps and uploads
  uint32_t DynamicHeapPageSize = 256 << 10;
  std::vector<const char*> DeviceExtensionNames;
  void* DeviceExtensionFeatures = nullptr;  // a chain of Vulkan feature structures
  bool EnableValidation = false;            // report what Vulkan's validation layers say, where they are loaded
};

class IEngineFactoryVk {
 public:
  virtual void SetMessageCallback(DebugMessageCallback callback) = 0;
  virtual std::vector<GraphicsAdapterInfo> EnumerateAdapters(Version min_version = {}) = 0;
  virtual void CreateDeviceAndContextsVk(const EngineVkCreateInfo& info, RefPtr<IRenderDevice>* device,
                                         RefPtr<IDeviceContext>* immediate_context) = 0;
  virtual RefPtr<ISwapChain> CreateSwapChainVk(IRenderDevice* device, IDeviceContext* immediate_context,
                                               const SwapChainDesc& desc, void* window) = 0;

 protected:
  ~IEngineFactoryVk() = default;
};

IEngineFactoryVk* GetEngineFactoryVk();

// Pipelines linked from cached parts, counted since the device was made.
struct PipelineLibraryStatistics {
  uint32_t PartsMade = 0;
  uint32_t PartsReused = 0;
  uint32_t PipelinesLinked = 0;
  uint32_t PipelinesReplaced = 0;
  uint32_t PipelinesMadeWhole = 0;
};

class IRenderDeviceVk : public IRenderDevice {
 public:
  static constexpr INTERFACE_ID Id{0xAB8CF3A6, 0xD959, 0x41C1, {0xAE, 0x00, 0xA5, 0x8A, 0xE9, 0x82, 0x0E, 0x6A}};
  virtual VkDevice GetVkDevice() = 0;
  virtual VkPhysicalDevice GetVkPhysicalDevice() = 0;
  virtual const DeviceFeaturesVk& GetEnabledFeaturesVk() const = 0;
  // Bytes in use, bytes of the pages that hold them, both again for memory the processor sees, and the number of
  // pages. Each may be null.
  virtual void GetMemoryStatistics(uint64_t* used, uint64_t* pages, uint64_t* host_visible_used,
                                   uint64_t* host_visible_pages, uint32_t* page_count) = 0;
  virtual void GetPipelineLibraryStatistics(PipelineLibraryStatistics& statistics) = 0;
};

class IDeviceContextVk : public IDeviceContext {
 public:
  static constexpr INTERFACE_ID Id{0x5B1E9E4C, 0x7D0A, 0x4E8B, {0x93, 0x52, 0x1F, 0x6C, 0x0B, 0xD7, 0x48, 0xA1}};
  // Open and outside a render pass. Call InvalidateState after recording into it.
  virtual VkCommandBuffer GetVkCommandBuffer() = 0;
};

class ITextureVk : public ITexture {
 public:
  static constexpr INTERFACE_ID Id{0x2C8F61D7, 0x0B43, 0x4A6E, {0x8A, 0x17, 0xE4, 0x90, 0x3D, 0x5A, 0xC2, 0x0F}};
  virtual VkImage GetVkImage() = 0;
};

class ISwapChainVk : public ISwapChain {
 public:
  static constexpr INTERFACE_ID Id{0x22A39881, 0x5EC5, 0x4A9C, {0x83, 0x95, 0x90, 0x21, 0x5F, 0x04, 0xA5, 0xCC}};
  // The first of these modes that the surface offers is used, else FIFO; none: the kit's own order. A changed list
  // re-creates the swap chain at the next present.
  virtual void SetPresentModePreference(const VkPresentModeKHR* modes, uint32_t count) = 0;
};

}  // namespace Diligent
