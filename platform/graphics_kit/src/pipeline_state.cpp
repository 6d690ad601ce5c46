/*
 * Turns a pipeline description into a Vulkan pipeline, on the caller's thread or in a compile
 * task. Both Create functions check the shaders, fill in the object, choose its signature and then
 * call Start, after which a worker may already be reading it. InitializePipeline binds the shaders
 * to the signature, links parts or compiles the whole, and publishes the outcome through m_Status.
 * After an asynchronous start, m_Pipeline may be read once GetStatus has returned READY.
 */
#include "pipeline_state.h"

#include <algorithm>

#include "render_pass_cache.h"

namespace Diligent {
namespace {
std::atomic<uint64_t> next_unique_id = 1;
}

PipelineStateVkImpl::PipelineStateVkImpl(RenderDeviceVkImpl& device, const PipelineStateCreateInfo& info,
                                         bool is_graphics)
    : DeviceObject(device, info.Name),
      m_UniqueId(next_unique_id++),
      m_IsGraphics(is_graphics),
      m_Flags(info.Flags),
      m_Cache(As<PipelineStateCacheVkImpl>(info.pPSOCache)) {}

RefPtr<PipelineStateVkImpl> PipelineStateVkImpl::Create(RenderDeviceVkImpl& device,
                                                        const GraphicsPipelineStateCreateInfo& info) {
  RefPtr<PipelineStateVkImpl> pipeline = new PipelineStateVkImpl(device, info, true);
  auto* vertex_shader = As<ShaderVkImpl>(info.pVS);
  auto* pixel_shader = As<ShaderVkImpl>(info.pPS);
  if (!vertex_shader || vertex_shader->GetDesc().ShaderType != SHADER_TYPE_VERTEX ||
      (pixel_shader && pixel_shader->GetDesc().ShaderType != SHADER_TYPE_PIXEL)) {
    KIT_ERROR("pipeline \"%s\": its shaders are missing or of other stages", pipeline->GetName());
    return nullptr;
  }
  pipeline->m_Shaders.push_back(vertex_shader);
  if (pixel_shader) pipeline->m_Shaders.push_back(pixel_shader);
  if (!pipeline->m_States.Convert(device.Vulkan(), info.GraphicsPipeline, pipeline->GetName())) return nullptr;
  pipeline->m_Desc = info.GraphicsPipeline;
  pipeline->m_Desc.InputLayout.LayoutElements = nullptr;  // the caller's; the converted ones are kept
  // Targets of unknown format leave a gap in the mask: formats at 0 and 2 alone give 1 | 4 = 5, to
  // which a depth format adds kDepthBit.
  for (uint32_t i = 0; i < info.GraphicsPipeline.NumRenderTargets; ++i) {
    if (info.GraphicsPipeline.RTVFormats[i] != TEX_FORMAT_UNKNOWN) pipeline->m_TargetMask |= 1u << i;
  }
  if (info.GraphicsPipeline.DSVFormat != TEX_FORMAT_UNKNOWN) pipeline->m_TargetMask |= kDepthBit;
  // Start comes last because a worker may run InitializePipeline at once, and that reads the
  // shaders, states and signature. For an asynchronous pipeline it returns true once the task is
  // queued, so a non-null result doesn't mean that the compile succeeded.
  return pipeline->ChooseSignature(info) && pipeline->Start() ? pipeline : nullptr;
}

RefPtr<PipelineStateVkImpl> PipelineStateVkImpl::Create(RenderDeviceVkImpl& device,
                                                        const ComputePipelineStateCreateInfo& info) {
  RefPtr<PipelineStateVkImpl> pipeline = new PipelineStateVkImpl(device, info, false);
  auto* shader = As<ShaderVkImpl>(info.pCS);
  if (!shader || shader->GetDesc().ShaderType != SHADER_TYPE_COMPUTE) {
    KIT_ERROR("pipeline \"%s\": its compute shader is missing or of another stage", pipeline->GetName());
    return nullptr;
  }
  pipeline->m_Shaders.push_back(shader);
  return pipeline->ChooseSignature(info) && pipeline->Start() ? pipeline : nullptr;
}

// Leaves m_Signature set or returns false; PrepareStages and CompileWhole dereference it
// unchecked.
bool PipelineStateVkImpl::ChooseSignature(const PipelineStateCreateInfo& info) {
  if (info.ResourceSignaturesCount > 1) {
    KIT_ERROR("pipeline \"%s\": %u signatures in place of one", GetName(), info.ResourceSignaturesCount);
    return false;
  }
  if (info.ResourceSignaturesCount == 1) {
    m_Signature = As<PipelineResourceSignatureVkImpl>(info.ppResourceSignatures[0]);
  } else {
    std::vector<ShaderVkImpl*> shaders(m_Shaders.begin(), m_Shaders.end());
    m_Signature = PipelineResourceSignatureVkImpl::CreateForShaders(m_Device, info, shaders);
  }
  return m_Signature != nullptr;
}

bool PipelineStateVkImpl::Start() {
  IThreadPool* threads = m_Device.GetShaderCompilationThreadPool();
  // Set ahead of the queueing: set afterwards, it could overwrite the READY or FAILED of a worker
  // that had already finished.
  m_Status = PIPELINE_STATE_STATUS_COMPILING;
  if (!(m_Flags & PSO_CREATE_FLAG_ASYNCHRONOUS) || !threads) return InitializePipeline();
  // A pipeline that is dropped before its turn isn't compiled.
  m_CompileTask = CreateAsyncTask(0, [weak = WeakPtr(this)](IAsyncTask&, uint32_t) {
    // The pipeline owns the task, so a strong reference in the lambda would keep both alive in a
    // circle. Locking holds the pipeline while it compiles; if this turns out to be the last
    // reference, the pipeline is destroyed on the worker.
    const RefPtr<PipelineStateVkImpl> pipeline = weak.Lock();
    if (!pipeline) return ASYNC_TASK_STATUS_CANCELLED;
    pipeline->InitializePipeline();
    return ASYNC_TASK_STATUS_COMPLETE;
  });
  threads->EnqueueTask(m_CompileTask);
  return true;
}

PIPELINE_STATE_STATUS PipelineStateVkImpl::GetStatus(bool wait_for_completion) {
  if (wait_for_completion && m_CompileTask) m_CompileTask->WaitForCompletion();
  // Pairs with the release store in InitializePipeline: a thread that reads READY here also sees
  // the m_Pipeline written before it.
  return m_Status.load(std::memory_order_acquire);
}

bool PipelineStateVkImpl::InitializePipeline() {
  const bool is_link_wanted = m_IsGraphics && (m_Flags & PSO_CREATE_FLAG_LINK_FROM_PARTS);
  auto data = std::make_shared<WholePipelineData>();
  if (PrepareStages(*data)) {
    // Linking is tried where there are threads to compile the whole pipeline afterwards, no render
    // pass objects are in use and the device has pipeline libraries. Otherwise, or when the link
    // fails, the whole is compiled here before the status is set.
    const bool can_link = is_link_wanted && m_Device.GetShaderCompilationThreadPool() &&
                          !m_Device.ImplicitRenderPasses() && m_Device.Vulkan().HasPipelineLibrary;
    if (can_link && LinkGraphicsPipeline(*data)) {
      StartWholePipeline(std::move(data));
    } else {
      if (is_link_wanted) m_Device.Count(RenderDeviceVkImpl::kPipelinesMadeWhole);
      m_Pipeline = CompileWhole(*data);
    }
  }
  const bool is_ready = m_Pipeline != VK_NULL_HANDLE;
  if (!is_ready) KIT_ERROR("pipeline \"%s\" could not be compiled", GetName());
  m_Status.store(is_ready ? PIPELINE_STATE_STATUS_READY : PIPELINE_STATE_STATUS_FAILED, std::memory_order_release);
  return is_ready;
}

bool PipelineStateVkImpl::PrepareStages(WholePipelineData& data) {
  data.Cache = m_Cache;
  data.CacheHandle = m_Cache ? m_Cache->Handle() : VK_NULL_HANDLE;
  for (const RefPtr<ShaderVkImpl>& shader : m_Shaders) {
    std::shared_ptr<const BoundModule> module = shader->Bind(*m_Signature);
    if (!module) return false;
    data.Modules.push_back(std::move(module));
    data.EntryPoints.push_back(shader->EntryPoint());
  }
  // A second loop, as pName points into EntryPoints: growing that vector could move its strings
  // and leave earlier pointers dangling. For the same reason its strings must stay where they are
  // as long as Stages is in use.
  for (size_t i = 0; i < m_Shaders.size(); ++i) {
    VkPipelineShaderStageCreateInfo& stage = data.Stages.emplace_back();
    stage = {VK_STRUCTURE_TYPE_PIPELINE_SHADER_STAGE_CREATE_INFO};
    stage.stage = VkShaderStageFlagBits(ToVkStages(m_Shaders[i]->GetDesc().ShaderType));
    stage.module = data.Modules[i]->Module;
    stage.pName = data.EntryPoints[i].c_str();
  }
  return true;
}

PipelineWrapper PipelineStateVkImpl::CompileWhole(const WholePipelineData& data) {
  if (!m_IsGraphics) {
    VkComputePipelineCreateInfo info{VK_STRUCTURE_TYPE_COMPUTE_PIPELINE_CREATE_INFO};
    info.stage = data.Stages.front();
    info.layout = m_Signature->PipelineLayout();
    info.basePipelineIndex = -1;
    return m_Device.CreatePipeline(info, data.CacheHandle, GetName());
  }
  constexpr VkDynamicState kDynamicStates[] = {VK_DYNAMIC_STATE_VIEWPORT, VK_DYNAMIC_STATE_SCISSOR,
                                               VK_DYNAMIC_STATE_STENCIL_REFERENCE, VK_DYNAMIC_STATE_BLEND_CONSTANTS};
  VkPipelineDynamicStateCreateInfo dynamic{VK_STRUCTURE_TYPE_PIPELINE_DYNAMIC_STATE_CREATE_INFO};
  dynamic.dynamicStateCount = uint32_t(std::size(kDynamicStates));
  dynamic.pDynamicStates = kDynamicStates;
  VkGraphicsPipelineCreateInfo info{VK_STRUCTURE_TYPE_GRAPHICS_PIPELINE_CREATE_INFO};
  info.stageCount = uint32_t(data.Stages.size());
  info.pStages = data.Stages.data();
  info.pVertexInputState = &m_States.VertexInput;
  info.pInputAssemblyState = &m_States.InputAssembly;
  info.pViewportState = &m_States.Viewport;
  info.pRasterizationState = &m_States.Rasterization;
  info.pMultisampleState = &m_States.Multisample;
  info.pDepthStencilState = &m_States.DepthStencil;
  info.pColorBlendState = &m_States.Blend;
  info.pDynamicState = &dynamic;
  info.layout = m_Signature->PipelineLayout();
  info.basePipelineIndex = -1;
  // With render pass objects, the pipeline is compiled against a pass of the same formats and
  // samples. ClearMask and IsDepthReadOnly keep their defaults, since Vulkan's compatibility rules
  // ignore load and store operations and layouts; one pipeline thus fits passes that clear and
  // passes that load.
  if (RenderPassCache* passes = m_Device.ImplicitRenderPasses()) {
    RenderPassKey key;
    std::copy_n(m_States.ColorFormats, MAX_RENDER_TARGETS, key.ColorFormats);
    key.ColorCount = m_States.Rendering.colorAttachmentCount;
    // One of the two may be undefined, which is 0, so the larger is the format in use: for
    // VK_FORMAT_D32_SFLOAT without stencil, max(126, 0) gives 126. If both are set, Vulkan wants
    // them equal.
    key.DepthFormat = std::max(m_States.Rendering.depthAttachmentFormat, m_States.Rendering.stencilAttachmentFormat);
    key.Samples = m_States.Multisample.rasterizationSamples;
    info.renderPass = passes->GetRenderPass(key);
    if (!info.renderPass) return {};
  } else {
    info.pNext = &m_States.Rendering;
  }
  return m_Device.CreatePipeline(info, data.CacheHandle, GetName());
}

}  // namespace Diligent
