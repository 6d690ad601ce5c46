/*
 * Opens the Vulkan device, makes its objects and decides when they are destroyed. Retire tags an
 * object with a fence value and pushes it on a list open to any thread; DestroyRetired later moves
 * that list to m_Retired and destroys what the queue is done with. This delay applies only while a
 * context is attached; without one, Retire destroys at once. Pipelines and their parts are made
 * here too, and the parts stay cached by kind and key until the device goes.
 */
#include "device.h"

#include <algorithm>

#include "buffer.h"
#include "dynamic_heap.h"
#include "fence.h"
#include "formats.h"
#include "initial_uploads.h"
#include "pipeline_state.h"
#include "query.h"
#include "render_pass_cache.h"
#include "sampler.h"
#include "texture.h"

namespace Diligent {

RefPtr<RenderDeviceVkImpl> RenderDeviceVkImpl::Create(const EngineVkCreateInfo& info) {
  std::unique_ptr<VulkanDevice> vulkan = VulkanDevice::Create(info);
  if (!vulkan) return nullptr;
  RefPtr<RenderDeviceVkImpl> device = new RenderDeviceVkImpl(std::move(vulkan), info);
  // A failed Initialize lets the device go here, so the destructor has to work on one that is only
  // partly set up.
  return device->Initialize(info) ? device : nullptr;
}

RenderDeviceVkImpl::RenderDeviceVkImpl(std::unique_ptr<VulkanDevice> vulkan, const EngineVkCreateInfo& info)
    : m_Vulkan(std::move(vulkan)), m_Memory(*m_Vulkan), m_Queue(*m_Vulkan) {
  const uint32_t version = m_Vulkan->Properties.apiVersion;
  m_Info.APIVersion = {VK_API_VERSION_MAJOR(version), VK_API_VERSION_MINOR(version)};
  m_Info.Features = m_Vulkan->Features;
  m_Adapter = DescribeAdapter(*m_Vulkan->Instance, m_Vulkan->Physical);
  if (m_Info.Features.AsyncShaderCompilation == DEVICE_FEATURE_STATE_ENABLED) {
    m_CompilationThreads = new ThreadPool(info.NumAsyncShaderCompilationThreads);
    m_Memory.SetThreads(m_CompilationThreads);
  }
  if (m_Vulkan->FeaturesVk.DynamicRendering != DEVICE_FEATURE_STATE_ENABLED) {
    m_RenderPasses = std::make_unique<RenderPassCache>(*this);
  }
  // These get the device while it is still being built. Their constructors must not ask for one
  // that is made further down: Uploads(), Queries() and Heap() dereference pointers that are null
  // until then.
  m_Uploads = std::make_unique<InitialUploads>(*this);
  m_Queries = std::make_unique<QueryPools>(*this);
  m_Heap = std::make_unique<DynamicHeap>(*this);
}

bool RenderDeviceVkImpl::Initialize(const EngineVkCreateInfo& info) {
  const bool has_occlusion = m_Info.Features.OcclusionQueries == DEVICE_FEATURE_STATE_ENABLED;
  const bool has_timestamps = m_Info.Features.TimestampQueries == DEVICE_FEATURE_STATE_ENABLED ||
                              m_Info.Features.DurationQueries == DEVICE_FEATURE_STATE_ENABLED;
  // Each step runs only if the one before it succeeded. A kind of query that the device lacks gets
  // a pool size of 0; timestamp and duration queries share one size, so either feature is enough
  // for it.
  return m_Queue.Initialize() && m_Heap->Initialize(info.DynamicHeapSize, info.DynamicHeapPageSize) &&
         m_Queries->Initialize(has_occlusion ? info.OcclusionQueryPoolSize : 0,
                               has_timestamps ? info.TimestampQueryPoolSize : 0);
}

RenderDeviceVkImpl::~RenderDeviceVkImpl() {
  // DestroyRetired(true) asks for no fence, so submitted work has to be over first.
  if (m_Vulkan->Handle) m_Queue.WaitForSubmitted();
  DestroyRetired(true);
  m_CompilationThreads = nullptr;
  DestroyRetired(true);  // what a last task let go of
  for (auto& parts : m_PipelineParts) parts.clear();
}

// The placeholders keep the device, so they go with the context.
void RenderDeviceVkImpl::AttachContext() {
  // Raised first: what is let go of while the placeholders are made is then queued, not destroyed
  // at once.
  m_HasContext = true;
  CreatePlaceholders();
}

// The order matters. When submitted work is over, uploads and placeholders are dropped with
// m_HasContext still true, so what they retire lands in the list and the first pass destroys it.
// The second pass takes what other threads pushed between that pass and the change of the flag.
void RenderDeviceVkImpl::DetachContext() {
  m_Queue.WaitForSubmitted();
  m_Uploads->Clear();
  m_Placeholders = {};
  DestroyRetired(true);
  m_HasContext = false;
  DestroyRetired(true);
}

void RenderDeviceVkImpl::CreatePlaceholders() {
  RefPtr<SamplerVkImpl> sampler = SamplerVkImpl::Create(*this, {.Name = "default sampler"});
  if (!sampler) return;
  // The placeholders are bare handles, valid only as long as Owners holds the objects behind them.
  m_Placeholders.Sampler = sampler->Handle();
  m_Placeholders.Owners.push_back(sampler);
  if (m_Vulkan->HasNullDescriptor) return;
  BufferDesc buffer_desc;
  buffer_desc.Name = "nothing bound";
  buffer_desc.Size = 256;
  buffer_desc.BindFlags = BIND_UNIFORM_BUFFER | BIND_SHADER_RESOURCE;
  // One block of zeros serves both: 256 bytes fill the buffer, and the first 4 are the single
  // RGBA8 texel.
  const std::array<uint8_t, 256> zeros{};
  const BufferData buffer_data{zeros.data(), zeros.size()};
  RefPtr<BufferVkImpl> buffer = BufferVkImpl::Create(*this, buffer_desc, &buffer_data);
  TextureDesc texture_desc;
  texture_desc.Name = "nothing bound";
  texture_desc.Width = texture_desc.Height = 1;
  texture_desc.Format = TEX_FORMAT_RGBA8_UNORM;
  texture_desc.BindFlags = BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS;
  const TextureSubResData texel{.pData = zeros.data(), .Stride = 4};
  const TextureData texture_data{&texel, 1};
  RefPtr<TextureVkImpl> texture = TextureVkImpl::Create(*this, texture_desc, &texture_data);
  // Both or neither: if one could not be made, the other is let go of and their handles stay null.
  if (!buffer || !texture) return;
  m_Placeholders.Buffer = buffer->Handle();
  m_Placeholders.SampledView = As<TextureViewVkImpl>(texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE))->Handle();
  m_Placeholders.StorageView = As<TextureViewVkImpl>(texture->GetDefaultView(TEXTURE_VIEW_UNORDERED_ACCESS))->Handle();
  m_Placeholders.Owners.push_back(buffer);
  m_Placeholders.Owners.push_back(texture);
}

RefPtr<IBuffer> RenderDeviceVkImpl::CreateBuffer(const BufferDesc& desc, const BufferData* data) {
  return BufferVkImpl::Create(*this, desc, data);
}
RefPtr<ITexture> RenderDeviceVkImpl::CreateTexture(const TextureDesc& desc, const TextureData* data) {
  return TextureVkImpl::Create(*this, desc, data);
}
RefPtr<ISampler> RenderDeviceVkImpl::CreateSampler(const SamplerDesc& desc) {
  return SamplerVkImpl::Create(*this, desc);
}
RefPtr<IShader> RenderDeviceVkImpl::CreateShader(const ShaderCreateInfo& info) {
  return ShaderVkImpl::Create(*this, info);
}
RefPtr<IPipelineResourceSignature> RenderDeviceVkImpl::CreatePipelineResourceSignature(
    const PipelineResourceSignatureDesc& desc) {
  return PipelineResourceSignatureVkImpl::Create(*this, desc);
}
RefPtr<IPipelineState> RenderDeviceVkImpl::CreateGraphicsPipelineState(const GraphicsPipelineStateCreateInfo& info) {
  return PipelineStateVkImpl::Create(*this, info);
}
RefPtr<IPipelineState> RenderDeviceVkImpl::CreateComputePipelineState(const ComputePipelineStateCreateInfo& info) {
  return PipelineStateVkImpl::Create(*this, info);
}
RefPtr<IPipelineStateCache> RenderDeviceVkImpl::CreatePipelineStateCache(const PipelineStateCacheCreateInfo& info) {
  return PipelineStateCacheVkImpl::Create(*this, info);
}
RefPtr<IFence> RenderDeviceVkImpl::CreateFence(const FenceDesc& desc) { return FenceVkImpl::Create(*this, desc); }
RefPtr<IQuery> RenderDeviceVkImpl::CreateQuery(const QueryDesc& desc) { return QueryVkImpl::Create(*this, desc); }

TextureFormatInfoExt RenderDeviceVkImpl::GetTextureFormatInfoExt(TEXTURE_FORMAT format) {
  TextureFormatInfoExt info;
  const VkFormat vk_format = ToVkFormat(format);
  if (vk_format == VK_FORMAT_UNDEFINED) return info;
  VkFormatProperties properties;
  m_Vulkan->Instance->Api.vkGetPhysicalDeviceFormatProperties(m_Vulkan->Physical, vk_format, &properties);
  constexpr std::pair<VkFormatFeatureFlags, BIND_FLAGS> kUses[] = {
      {VK_FORMAT_FEATURE_SAMPLED_IMAGE_BIT, BIND_SHADER_RESOURCE},
      {VK_FORMAT_FEATURE_COLOR_ATTACHMENT_BIT, BIND_RENDER_TARGET},
      {VK_FORMAT_FEATURE_DEPTH_STENCIL_ATTACHMENT_BIT, BIND_DEPTH_STENCIL},
      {VK_FORMAT_FEATURE_STORAGE_IMAGE_BIT, BIND_UNORDERED_ACCESS}};
  for (const auto& [feature, bind] : kUses) {
    if (properties.optimalTilingFeatures & feature) info.BindFlags = info.BindFlags | bind;
  }
  info.Supported = info.BindFlags != BIND_NONE;
  // Sample counts depend on the usage asked about, and attachments come first: a format for both
  // depth and sampling is asked about as a depth attachment. If the query fails, SampleCounts
  // keeps its default.
  const VkImageUsageFlags target = info.BindFlags & BIND_DEPTH_STENCIL   ? VK_IMAGE_USAGE_DEPTH_STENCIL_ATTACHMENT_BIT
                                   : info.BindFlags & BIND_RENDER_TARGET ? VK_IMAGE_USAGE_COLOR_ATTACHMENT_BIT
                                                                         : VK_IMAGE_USAGE_TRANSFER_DST_BIT;
  VkImageFormatProperties limits{};
  if (m_Vulkan->Instance->Api.vkGetPhysicalDeviceImageFormatProperties(
          m_Vulkan->Physical, vk_format, VK_IMAGE_TYPE_2D, VK_IMAGE_TILING_OPTIMAL, target, 0, &limits) == VK_SUCCESS) {
    info.SampleCounts = limits.sampleCounts;
  }
  return info;
}

void RenderDeviceVkImpl::Retire(RetiredObject& object) noexcept {
  if (!m_HasContext.load(std::memory_order_acquire)) {
    object.Destroy();
    return;
  }
  // What is not being recorded now can't use it. Asked first: a submission in between only keeps it longer.
  const bool is_recording = m_IsRecording;
  // If the next submission signals 8, an object let go of during recording waits for 8, otherwise
  // for 7, the last one submitted. KeepUntil only raises the value, so a later one named before
  // stays.
  object.KeepUntil(m_Queue.GetNextFenceValue() - (is_recording ? 0 : 1));
  object.NextRetired = m_NewlyRetired.load(std::memory_order_relaxed);
  // A failed exchange writes the current head into object.NextRetired, so the loop needs no body.
  // The release pairs with the acquire in DestroyRetired, which then sees the object's fields.
  while (!m_NewlyRetired.compare_exchange_weak(object.NextRetired, &object, std::memory_order_release,
                                               std::memory_order_relaxed)) {
  }
}

// Puts a bare pipeline into an object that can wait in the retired list. Destroy deletes that
// object and its wrapper with it.
void RenderDeviceVkImpl::RetirePipeline(PipelineWrapper pipeline) {
  struct Retired final : RetiredObject {
    PipelineWrapper Pipeline;
    void Destroy() noexcept override { delete this; }
  };
  if (!pipeline) return;
  auto* retired = new Retired;
  retired->Pipeline = std::move(pipeline);
  Retire(*retired);
}

void RenderDeviceVkImpl::DestroyRetired(bool all) noexcept {
  // One caller at a time owns m_Retired. A second one, or a Destroy that leads back here, returns
  // at once and leaves its objects to the running pass or a later one.
  if (m_IsDestroying.test_and_set(std::memory_order_acquire)) return;
  // What is destroyed may let go of others, which are retired in their turn.
  for (bool again = true; again;) {
    again = false;
    // Takes the whole pushed list in one step, then moves its objects one by one to the front of
    // m_Retired.
    for (RetiredObject* object = m_NewlyRetired.exchange(nullptr, std::memory_order_acquire); object;) {
      RetiredObject* next = std::exchange(object->NextRetired, m_Retired);
      m_Retired = std::exchange(object, next);
    }
    // place is the link that points to the current object, so taking it out needs no search. The
    // link is mended before Destroy, which may free the object, and place stays where it is
    // because it now points to the next one.
    for (RetiredObject** place = &m_Retired; *place;) {
      RetiredObject* object = *place;
      if (!all && !m_Queue.IsDone(object->AfterFence)) {
        place = &object->NextRetired;
        continue;
      }
      *place = object->NextRetired;
      object->Destroy();
      // Only when all must go is the pushed list read again after a destruction. Otherwise what
      // was retired meanwhile waits for the next call.
      again |= all;
    }
  }
  m_IsDestroying.clear(std::memory_order_release);
}

// Even when forced, what the current recording may use stays: with 8 as the next value the wait
// ends at 7, and an object tagged 8 is kept.
void RenderDeviceVkImpl::ReleaseStaleResources(bool force) {
  if (force) m_Queue.WaitForSubmitted();
  m_Queue.GetCompletedFenceValue();
  DestroyRetired(false);
}

void RenderDeviceVkImpl::IdleGPU() { m_Queue.WaitForSubmitted(); }

void RenderDeviceVkImpl::GetMemoryStatistics(uint64_t* used, uint64_t* pages, uint64_t* host_visible_used,
                                             uint64_t* host_visible_pages, uint32_t* page_count) {
  const GpuMemory::Statistics statistics = m_Memory.GetStatistics();
  // A caller passes null for the numbers it doesn't want.
  if (used) *used = statistics.Used;
  if (pages) *pages = statistics.Pages;
  if (host_visible_used) *host_visible_used = statistics.HostVisibleUsed;
  if (host_visible_pages) *host_visible_pages = statistics.HostVisiblePages;
  if (page_count) *page_count = statistics.PageCount;
}

void RenderDeviceVkImpl::GetPipelineLibraryStatistics(PipelineLibraryStatistics& statistics) {
  // The counters are read one by one while other threads may raise them, so together they need not
  // show a single moment.
  statistics.PartsMade = m_PipelineLibraryStats[kPartsMade];
  statistics.PartsReused = m_PipelineLibraryStats[kPartsReused];
  statistics.PipelinesLinked = m_PipelineLibraryStats[kPipelinesLinked];
  statistics.PipelinesReplaced = m_PipelineLibraryStats[kPipelinesReplaced];
  statistics.PipelinesMadeWhole = m_PipelineLibraryStats[kPipelinesMadeWhole];
}

PipelineWrapper RenderDeviceVkImpl::WrapPipeline(VkResult result, VkPipeline pipeline, const char* name) {
  if (!m_Vulkan->Check(result, "compiling pipeline \"%s\"", name)) return {};
  m_Vulkan->Name(VK_OBJECT_TYPE_PIPELINE, pipeline, name);
  // The wrapper gets the device handle and the destroy function along with the pipeline, which it
  // owns from here on.
  return {m_Vulkan->Handle, pipeline, Api().vkDestroyPipeline};
}

PipelineWrapper RenderDeviceVkImpl::CreatePipeline(const VkGraphicsPipelineCreateInfo& info, VkPipelineCache cache,
                                                   const char* name) {
  VkPipeline pipeline = VK_NULL_HANDLE;
  const VkResult result = Api().vkCreateGraphicsPipelines(m_Vulkan->Handle, cache, 1, &info, nullptr, &pipeline);
  return WrapPipeline(result, pipeline, name);
}

PipelineWrapper RenderDeviceVkImpl::CreatePipeline(const VkComputePipelineCreateInfo& info, VkPipelineCache cache,
                                                   const char* name) {
  VkPipeline pipeline = VK_NULL_HANDLE;
  const VkResult result = Api().vkCreateComputePipelines(m_Vulkan->Handle, cache, 1, &info, nullptr, &pipeline);
  return WrapPipeline(result, pipeline, name);
}

// Two locks: the mutex of the kind is held only to find or insert the entry, that of the part for
// the whole of create. The entry sits behind a unique_ptr, so its address holds when the map
// grows. create must not ask for the same kind and key, or it would wait for itself.
VkPipeline RenderDeviceVkImpl::GetOrCreatePipelinePart(PIPELINE_PART kind, const std::string& key,
                                                       const std::function<PipelineWrapper()>& create) {
  PipelinePart* part = nullptr;
  {
    std::lock_guard lock(m_PipelinePartMutexes[kind]);
    std::unique_ptr<PipelinePart>& place = m_PipelineParts[kind][key];
    if (!place) place = std::make_unique<PipelinePart>();
    part = place.get();
  }
  // Others who want this part wait for it; different parts are made side by side.
  std::lock_guard lock(part->Mutex);
  if (part->attempted) {
    if (part->Pipeline) Count(kPartsReused);
    return part->Pipeline;
  }
  // Set before create and never reset: a part that failed stays null, and later calls return that
  // without another try or a count.
  part->attempted = true;
  part->Pipeline = create();
  if (part->Pipeline) Count(kPartsMade);
  // The map keeps the ownership; a caller must not destroy this handle.
  return part->Pipeline;
}

}  // namespace Diligent
