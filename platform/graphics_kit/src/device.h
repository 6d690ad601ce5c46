// The render device over Vulkan.
#pragma once

#include <array>
#include <functional>
#include <unordered_map>

#include "command_queue.h"
#include "gpu_memory.h"
#include "thread_pool.h"

namespace Diligent {

class InitialUploads;
class QueryPools;
class RenderPassCache;
class DynamicHeap;

// An object whose last reference is gone, but which the GPU may still use.
struct RetiredObject {
  RetiredObject* NextRetired = nullptr;
  std::atomic<uint64_t> AfterFence = 0;
  virtual void Destroy() noexcept = 0;
  // Any thread. Whoever names the latest value is heard.
  void KeepUntil(uint64_t fence_value) noexcept {
    uint64_t known = AfterFence.load(std::memory_order_relaxed);
    while (known < fence_value && !AfterFence.compare_exchange_weak(known, fence_value)) {
    }
  }

 protected:
  ~RetiredObject() = default;
};

// The four parts that a pipeline is linked from, in the order of the device's caches.
enum PIPELINE_PART : uint32_t {
  PIPELINE_PART_VERTEX_INPUT,
  PIPELINE_PART_PRE_RASTERIZATION,
  PIPELINE_PART_FRAGMENT_SHADER,
  PIPELINE_PART_FRAGMENT_OUTPUT,
  PIPELINE_PART_COUNT
};

using PipelineWrapper = VulkanUtilities::ObjectWrapper<VkPipeline>;

class RenderDeviceVkImpl final : public IRenderDeviceVk {
 public:
  // Null, with a message, when the device can't be opened.
  static RefPtr<RenderDeviceVkImpl> Create(const EngineVkCreateInfo& info);
  ~RenderDeviceVkImpl() override;

  bool HasInterface(const INTERFACE_ID& id) const noexcept override { return id == IRenderDeviceVk::Id; }

  RefPtr<IBuffer> CreateBuffer(const BufferDesc& desc, const BufferData* data) override;
  RefPtr<ITexture> CreateTexture(const TextureDesc& desc, const TextureData* data) override;
  RefPtr<ISampler> CreateSampler(const SamplerDesc& desc) override;
  RefPtr<IShader> CreateShader(const ShaderCreateInfo& info) override;
  RefPtr<IPipelineResourceSignature> CreatePipelineResourceSignature(
      const PipelineResourceSignatureDesc& desc) override;
  RefPtr<IPipelineState> CreateGraphicsPipelineState(const GraphicsPipelineStateCreateInfo& info) override;
  RefPtr<IPipelineState> CreateComputePipelineState(const ComputePipelineStateCreateInfo& info) override;
  RefPtr<IPipelineStateCache> CreatePipelineStateCache(const PipelineStateCacheCreateInfo& info) override;
  RefPtr<IFence> CreateFence(const FenceDesc& desc) override;
  RefPtr<IQuery> CreateQuery(const QueryDesc& desc) override;

  const RenderDeviceInfo& GetDeviceInfo() const override { return m_Info; }
  const GraphicsAdapterInfo& GetAdapterInfo() const override { return m_Adapter; }
  TextureFormatInfoExt GetTextureFormatInfoExt(TEXTURE_FORMAT format) override;
  IThreadPool* GetShaderCompilationThreadPool() override { return m_CompilationThreads; }
  void ReleaseStaleResources(bool force) override;
  void IdleGPU() override;

  VkDevice GetVkDevice() override { return m_Vulkan->Handle; }
  VkPhysicalDevice GetVkPhysicalDevice() override { return m_Vulkan->Physical; }
  const DeviceFeaturesVk& GetEnabledFeaturesVk() const override { return m_Vulkan->FeaturesVk; }
  void GetMemoryStatistics(uint64_t* used, uint64_t* pages, uint64_t* host_visible_used, uint64_t* host_visible_pages,
                           uint32_t* page_count) override;
  void GetPipelineLibraryStatistics(PipelineLibraryStatistics& statistics) override;

  VulkanDevice& Vulkan() { return *m_Vulkan; }
  const VolkDeviceTable& Api() const { return m_Vulkan->Api; }
  GpuMemory& Memory() { return m_Memory; }
  CommandQueue& Queue() { return m_Queue; }
  RenderPassCache* ImplicitRenderPasses() { return m_RenderPasses.get(); }  // null with dynamic rendering

  // Destroys the object once the GPU has done what is recorded and submitted now. Any thread.
  void Retire(RetiredObject& object) noexcept;
  void RetirePipeline(PipelineWrapper pipeline);

  // While there is an immediate context, what it may have recorded must outlive it.
  void AttachContext();
  void DetachContext();
  void SetRecording(bool is_recording) { m_IsRecording = is_recording; }  // work that is not submitted yet
  InitialUploads& Uploads() { return *m_Uploads; }
  QueryPools& Queries() { return *m_Queries; }
  DynamicHeap& Heap() { return *m_Heap; }

  // Empty when the driver refuses.
  PipelineWrapper CreatePipeline(const VkGraphicsPipelineCreateInfo& info, VkPipelineCache cache, const char* name);
  PipelineWrapper CreatePipeline(const VkComputePipelineCreateInfo& info, VkPipelineCache cache, const char* name);

  // The part of that kind and key, made by the first who asks. Null when it could not be made, then and for good.
  VkPipeline GetOrCreatePipelinePart(PIPELINE_PART kind, const std::string& key,
                                     const std::function<PipelineWrapper()>& create);
  enum PipelineCounter { kPartsMade, kPartsReused, kPipelinesLinked, kPipelinesReplaced, kPipelinesMadeWhole };
  void Count(PipelineCounter counter) { m_PipelineLibraryStats[counter].fetch_add(1, std::memory_order_relaxed); }

  // What a descriptor holds when nothing is set: the sampler always, the others where the device has no null ones.
  struct Placeholders {
    VkSampler Sampler = VK_NULL_HANDLE;
    VkImageView SampledView = VK_NULL_HANDLE;
    VkImageView StorageView = VK_NULL_HANDLE;
    VkBuffer Buffer = VK_NULL_HANDLE;
    std::vector<RefPtr<IDeviceObject>> Owners;
  };
  const Placeholders& GetPlaceholders() const { return m_Placeholders; }

 private:
  struct PipelinePart {
    std::mutex Mutex;  // guards its creation
    bool attempted = false;
    PipelineWrapper Pipeline;
  };

  RenderDeviceVkImpl(std::unique_ptr<VulkanDevice> vulkan, const EngineVkCreateInfo& info);
  bool Initialize(const EngineVkCreateInfo& info);
  void CreatePlaceholders();
  void DestroyRetired(bool all) noexcept;
  PipelineWrapper WrapPipeline(VkResult result, VkPipeline pipeline, const char* name);  // empty when it failed

  const std::unique_ptr<VulkanDevice> m_Vulkan;
  GpuMemory m_Memory;
  CommandQueue m_Queue;
  RenderDeviceInfo m_Info;
  GraphicsAdapterInfo m_Adapter;

  std::atomic<RetiredObject*> m_NewlyRetired = nullptr;  // pushed by any thread
  RetiredObject* m_Retired = nullptr;                    // waiting; of whoever holds m_IsDestroying
  std::atomic_flag m_IsDestroying = ATOMIC_FLAG_INIT;
  std::atomic<bool> m_HasContext = false;
  std::atomic<bool> m_IsRecording = false;

  std::unique_ptr<RenderPassCache> m_RenderPasses;
  std::unique_ptr<InitialUploads> m_Uploads;
  std::unique_ptr<QueryPools> m_Queries;
  std::unique_ptr<DynamicHeap> m_Heap;
  Placeholders m_Placeholders;

  std::array<std::mutex, PIPELINE_PART_COUNT> m_PipelinePartMutexes;  // each guards its map
  std::array<std::unordered_map<std::string, std::unique_ptr<PipelinePart>>, PIPELINE_PART_COUNT> m_PipelineParts;
  std::array<std::atomic<uint32_t>, 5> m_PipelineLibraryStats = {};

  RefPtr<ThreadPool> m_CompilationThreads;
};

}  // namespace Diligent
