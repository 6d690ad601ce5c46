// Graphics pipelines linked from four cached parts, and the whole pipeline that takes their place.
#include <cstring>

#include "pipeline_state.h"

namespace Diligent {
namespace {

// A key of raw bytes.
class PartKey {
 public:
  // Takes the value's memory as it lies, so a type with padding could give different keys for
  // equal values. An array is added whole: T is then the array type, and SampleMask adds both its
  // words.
  template <class T>
  PartKey& Add(const T& value) {
    return AddBytes(&value, sizeof value);
  }
  PartKey& AddBytes(const void* bytes, size_t size) {
    Text.append(static_cast<const char*>(bytes), size);
    return *this;
  }
  std::string Text;
};

// What these three lists name is left to the command buffer and must stay out of GetPartKey, or
// parts that could be shared would be made again. SetLinkedStates sets all of this list but
// viewport and scissor.
constexpr VkDynamicState kPreRasterizationStates[] = {VK_DYNAMIC_STATE_VIEWPORT,          VK_DYNAMIC_STATE_SCISSOR,
                                                      VK_DYNAMIC_STATE_CULL_MODE,         VK_DYNAMIC_STATE_FRONT_FACE,
                                                      VK_DYNAMIC_STATE_DEPTH_BIAS_ENABLE, VK_DYNAMIC_STATE_DEPTH_BIAS};
// SetLinkedStates sets all of these but the stencil reference.
constexpr VkDynamicState kFragmentShaderStates[] = {
    VK_DYNAMIC_STATE_STENCIL_REFERENCE,   VK_DYNAMIC_STATE_STENCIL_COMPARE_MASK,
    VK_DYNAMIC_STATE_STENCIL_WRITE_MASK,  VK_DYNAMIC_STATE_DEPTH_TEST_ENABLE,
    VK_DYNAMIC_STATE_DEPTH_WRITE_ENABLE,  VK_DYNAMIC_STATE_DEPTH_COMPARE_OP,
    VK_DYNAMIC_STATE_STENCIL_TEST_ENABLE, VK_DYNAMIC_STATE_STENCIL_OP};
constexpr VkDynamicState kFragmentOutputStates[] = {VK_DYNAMIC_STATE_BLEND_CONSTANTS};

// In the order of the parts.
struct PartKind {
  VkGraphicsPipelineLibraryFlagBitsEXT Library;
  std::span<const VkDynamicState> DynamicStates;
};
// Looked up by the value of PIPELINE_PART, so an entry out of place would build a part with
// another part's flag and dynamic states.
constexpr PartKind kPartKinds[PIPELINE_PART_COUNT] = {
    {VK_GRAPHICS_PIPELINE_LIBRARY_VERTEX_INPUT_INTERFACE_BIT_EXT, {}},
    {VK_GRAPHICS_PIPELINE_LIBRARY_PRE_RASTERIZATION_SHADERS_BIT_EXT, kPreRasterizationStates},
    {VK_GRAPHICS_PIPELINE_LIBRARY_FRAGMENT_SHADER_BIT_EXT, kFragmentShaderStates},
    {VK_GRAPHICS_PIPELINE_LIBRARY_FRAGMENT_OUTPUT_INTERFACE_BIT_EXT, kFragmentOutputStates}};

}  // namespace

// All that the part depends on: what is dynamic is left out.
std::string PipelineStateVkImpl::GetPartKey(PIPELINE_PART part, const WholePipelineData& data) const {
  PartKey key;
  const auto add_code = [&](size_t stage) {
    // All pipelines of one signature have one layout; its number lasts, unlike its address.
    key.Add(m_Signature->UniqueId());
    // Without a fragment shader the key is the signature's number alone, so all such pipelines of
    // one signature share one part.
    if (stage >= data.Modules.size()) return;
    const std::vector<uint32_t>& words = data.Modules[stage]->Words;
    // The code itself goes in rather than a hash, so two shaders can't be taken for each other. It
    // is the last thing in its key and needs no length ahead of it.
    key.AddBytes(words.data(), words.size() * 4);
  };
  switch (part) {
    case PIPELINE_PART_VERTEX_INPUT:
      // Bindings and attributes are missing because LinkGraphicsPipeline turns away pipelines that
      // have vertex attributes.
      key.Add(m_States.InputAssembly.topology).Add(m_States.InputAssembly.primitiveRestartEnable);
      break;
    case PIPELINE_PART_PRE_RASTERIZATION: {
      const VkPipelineRasterizationStateCreateInfo& raster = m_States.Rasterization;
      key.Add(raster.polygonMode).Add(raster.depthClampEnable).Add(raster.rasterizerDiscardEnable);
      // The viewports themselves are dynamic, but their number is fixed in the part.
      key.Add(raster.lineWidth).Add(m_States.Viewport.viewportCount);
      add_code(0);
      break;
    }
    case PIPELINE_PART_FRAGMENT_SHADER:
      add_code(1);
      break;
    default: {
      const VkPipelineRenderingCreateInfo& targets = m_States.Rendering;
      // The count goes first and tells how many formats follow: two targets add 4 + 8 bytes. Array
      // entries past the count are left out, so they can't tell equal pipelines apart.
      key.Add(targets.colorAttachmentCount).AddBytes(m_States.ColorFormats, targets.colorAttachmentCount * 4);
      key.Add(targets.depthAttachmentFormat).Add(targets.stencilAttachmentFormat);
      key.Add(m_States.Multisample.rasterizationSamples).Add(m_States.SampleMask);
      key.Add(m_States.Blend.logicOpEnable).Add(m_States.Blend.logicOp);
      key.AddBytes(m_States.BlendAttachments, targets.colorAttachmentCount * sizeof m_States.BlendAttachments[0]);
      break;
    }
  }
  // Text is a member of a local, which a plain return would copy.
  return std::move(key.Text);
}

// Fills in only the state that belongs to the part. The structures chained to info are locals, and
// targets is completed in the switch after library already points at it, so the pipeline has to be
// created before this returns.
PipelineWrapper PipelineStateVkImpl::CreatePart(PIPELINE_PART part, const WholePipelineData& data) {
  const PartKind& kind = kPartKinds[part];
  VkPipelineRenderingCreateInfo targets{VK_STRUCTURE_TYPE_PIPELINE_RENDERING_CREATE_INFO};
  VkGraphicsPipelineLibraryCreateInfoEXT library{VK_STRUCTURE_TYPE_GRAPHICS_PIPELINE_LIBRARY_CREATE_INFO_EXT, &targets};
  library.flags = kind.Library;
  VkPipelineDynamicStateCreateInfo dynamic{VK_STRUCTURE_TYPE_PIPELINE_DYNAMIC_STATE_CREATE_INFO};
  dynamic.dynamicStateCount = uint32_t(kind.DynamicStates.size());
  dynamic.pDynamicStates = kind.DynamicStates.data();
  VkGraphicsPipelineCreateInfo info{VK_STRUCTURE_TYPE_GRAPHICS_PIPELINE_CREATE_INFO, &library};
  info.flags = VK_PIPELINE_CREATE_LIBRARY_BIT_KHR;
  info.pDynamicState = kind.DynamicStates.empty() ? nullptr : &dynamic;
  info.basePipelineIndex = -1;
  switch (part) {
    case PIPELINE_PART_VERTEX_INPUT:
      info.pVertexInputState = &m_States.VertexInput;
      info.pInputAssemblyState = &m_States.InputAssembly;
      break;
    case PIPELINE_PART_PRE_RASTERIZATION:
      info.stageCount = 1;
      // The first stage goes here and those behind it to the fragment shader part, so data must
      // hold at least one stage.
      info.pStages = &data.Stages[0];
      info.pViewportState = &m_States.Viewport;
      info.pRasterizationState = &m_States.Rasterization;
      info.layout = m_Signature->PipelineLayout();
      break;
    case PIPELINE_PART_FRAGMENT_SHADER:
      // With a single stage this is 1 - 1 = 0 and the pointer is null. The part is made all the
      // same, for it carries the depth and stencil state and the link takes all four.
      info.stageCount = uint32_t(data.Stages.size() - 1);
      info.pStages = info.stageCount != 0 ? &data.Stages[1] : nullptr;
      info.pDepthStencilState = &m_States.DepthStencil;
      info.layout = m_Signature->PipelineLayout();
      break;
    default:
      targets = m_States.Rendering;  // the other parts share the view mask alone
      info.pMultisampleState = &m_States.Multisample;
      info.pColorBlendState = &m_States.Blend;
      break;
  }
  return m_Device.CreatePipeline(info, data.CacheHandle, GetName());
}

// False means that nothing was linked: the pipeline doesn't fit, or a part or the link itself
// failed. m_IsLinked and the saved states are touched only on success.
bool PipelineStateVkImpl::LinkGraphicsPipeline(const WholePipelineData& data) {
  // Alpha to coverage is in no part's key.
  const bool is_fit = m_States.VertexAttributes.empty() && m_Desc.RasterizerDesc.ScissorEnable &&
                      m_Desc.ShadingRateFlags == SHADING_RATE_FLAG_NONE && !m_Desc.BlendDesc.AlphaToCoverageEnable;
  if (!is_fit) return false;
  VkPipeline parts[PIPELINE_PART_COUNT];
  bool are_made = true;
  for (uint32_t i = 0; i < PIPELINE_PART_COUNT; ++i) {
    const auto part = PIPELINE_PART(i);
    // The part is found by its key and may serve other pipelines. So whatever CreatePart fixes in
    // it from m_States or data has to be in GetPartKey too, unless it is dynamic or is_fit rules
    // it out; otherwise a pipeline could get a part made for different state.
    parts[i] = m_Device.GetOrCreatePipelinePart(part, GetPartKey(part, data), [&] { return CreatePart(part, data); });
    // A failure doesn't end the loop: the remaining parts are still asked for before the link is
    // given up.
    are_made &= parts[i] != VK_NULL_HANDLE;
  }
  if (!are_made) return false;

  VkPipelineLibraryCreateInfoKHR libraries{VK_STRUCTURE_TYPE_PIPELINE_LIBRARY_CREATE_INFO_KHR};
  libraries.libraryCount = PIPELINE_PART_COUNT;
  libraries.pLibraries = parts;
  // Stages and states all come from the libraries. No flag asks for optimization at link time,
  // which keeps the link quick and leaves the faster code to the whole pipeline.
  VkGraphicsPipelineCreateInfo link{VK_STRUCTURE_TYPE_GRAPHICS_PIPELINE_CREATE_INFO, &libraries};
  link.layout = m_Signature->PipelineLayout();
  link.basePipelineIndex = -1;
  m_Pipeline = m_Device.CreatePipeline(link, data.CacheHandle, GetName());
  if (!m_Pipeline) return false;
  m_IsLinked = true;
  // These values are dynamic in the linked pipeline, so they are kept here for SetLinkedStates to
  // record.
  m_LinkedRasterizerState = m_States.Rasterization;
  m_LinkedDepthStencilState = m_States.DepthStencil;
  m_Device.Count(RenderDeviceVkImpl::kPipelinesLinked);
  return true;
}

void PipelineStateVkImpl::StartWholePipeline(std::shared_ptr<WholePipelineData> data) {
  // The task must not own the pipeline state, or it would never be released while the task waits.
  auto compile = [weak = WeakPtr(this), data = std::move(data)](IAsyncTask& task, uint32_t) mutable {
    // Null when the pipeline state is already gone. Otherwise this reference keeps it alive until
    // the compilation is over.
    const RefPtr<PipelineStateVkImpl> pipeline = weak.Lock();
    // Goes ahead of the pipeline, which may be the last to keep the device.
    const std::shared_ptr<WholePipelineData> whole = std::move(data);
    // Cancelling is looked at only here, so a compilation that has begun runs to its end.
    if (!pipeline || task.IsCancelled()) return ASYNC_TASK_STATUS_CANCELLED;
    pipeline->m_WholePipeline = pipeline->CompileWhole(*whole);
    // The pipeline is stored before the flag is released, so whoever sees the flag also sees the
    // pipeline, without a lock. If compiling failed, the flag stays false and the linked pipeline
    // remains in use.
    if (pipeline->m_WholePipeline) pipeline->m_WholePipelineReady.store(true, std::memory_order_release);
    return ASYNC_TASK_STATUS_COMPLETE;
  };
  m_WholePipelineTask = CreateAsyncTask(-1, std::move(compile));
  m_Device.GetShaderCompilationThreadPool()->EnqueueTask(m_WholePipelineTask);
}

PipelineStateVkImpl::~PipelineStateVkImpl() {
  // A task that runs holds the pipeline state: here it has not started, or is over.
  if (m_WholePipelineTask) m_Device.GetShaderCompilationThreadPool()->RemoveTask(m_WholePipelineTask);
}

// Does nothing until the whole pipeline is ready, and swaps once, since m_IsLinked is false
// afterwards. m_Pipeline and m_IsLinked have no lock, so this must not run while another thread
// uses them.
void PipelineStateVkImpl::ReplaceLinkedPipeline() {
  if (!m_IsLinked || !m_WholePipelineReady.load(std::memory_order_acquire)) return;
  // Handed to the device rather than destroyed here, as commands already recorded may still use
  // the linked pipeline.
  m_Device.RetirePipeline(std::move(m_Pipeline));
  m_Pipeline = std::move(m_WholePipeline);
  m_IsLinked = false;
  m_Device.Count(RenderDeviceVkImpl::kPipelinesReplaced);
}

// A linked pipeline takes these values from the command buffer, so they must be recorded before it
// draws. Viewport, scissor, stencil reference and blend constants are dynamic as well but aren't
// set here: the caller has to see to them.
void PipelineStateVkImpl::SetLinkedStates(const VolkDeviceTable& api, VkCommandBuffer commands) const {
  const VkPipelineRasterizationStateCreateInfo& raster = m_LinkedRasterizerState;
  api.vkCmdSetCullMode(commands, raster.cullMode);
  api.vkCmdSetFrontFace(commands, raster.frontFace);
  api.vkCmdSetDepthBiasEnable(commands, raster.depthBiasEnable);
  // Set even when the bias is off, so that every dynamic value has been given and none is left
  // from an earlier pipeline.
  api.vkCmdSetDepthBias(commands, raster.depthBiasConstantFactor, raster.depthBiasClamp, raster.depthBiasSlopeFactor);
  const VkPipelineDepthStencilStateCreateInfo& depth = m_LinkedDepthStencilState;
  api.vkCmdSetDepthTestEnable(commands, depth.depthTestEnable);
  api.vkCmdSetDepthWriteEnable(commands, depth.depthWriteEnable);
  api.vkCmdSetDepthCompareOp(commands, depth.depthCompareOp);
  api.vkCmdSetStencilTestEnable(commands, depth.stencilTestEnable);
  // Front and back may differ in all of these, so each face is set on its own.
  const auto set_face = [&](VkStencilFaceFlags face, const VkStencilOpState& state) {
    api.vkCmdSetStencilOp(commands, face, state.failOp, state.passOp, state.depthFailOp, state.compareOp);
    api.vkCmdSetStencilCompareMask(commands, face, state.compareMask);
    api.vkCmdSetStencilWriteMask(commands, face, state.writeMask);
  };
  set_face(VK_STENCIL_FACE_FRONT_BIT, depth.front);
  set_face(VK_STENCIL_FACE_BACK_BIT, depth.back);
}

}  // namespace Diligent
