// Command buffers, submissions and queries of the immediate context.
#include "device_context.h"

namespace Diligent {

DeviceContextVkImpl::DeviceContextVkImpl(RenderDeviceVkImpl& device)
    : m_Device(&device), m_Api(device.Api()), m_Heap(device.Heap()) {
  device.AttachContext();
}

DeviceContextVkImpl::~DeviceContextVkImpl() {
  // Recorded work is submitted first and then waited for, because a command pool may not be
  // destroyed while the GPU still executes its buffers. A flush that submits leaves
  // m_CommandMemory empty, and destroy skips such an entry.
  Flush();
  m_Device->Queue().WaitForSubmitted();
  const auto destroy = [&](const CommandMemory& memory) {
    if (memory.Pool) m_Api.vkDestroyCommandPool(m_Device->GetVkDevice(), memory.Pool, nullptr);
  };
  destroy(m_CommandMemory);
  for (; !m_UsedCommandMemory.IsEmpty(); m_UsedCommandMemory.Pop()) destroy(m_UsedCommandMemory.Front());
  // Everything that is bound, ahead of the objects that wait for this context.
  m_Targets = {};
  m_DepthTarget = nullptr;
  m_VertexBuffers = {};
  m_IndexBuffer = {};
  m_OcclusionQuery = nullptr;
  m_Heap.FinishFrame(m_Recording - 1);  // which lets go of what is mapped: any thread may release it from now on
  m_Device->DetachContext();
}

VkSemaphoreSubmitInfo DeviceContextVkImpl::MakeSemaphoreInfo(VkSemaphore semaphore, uint64_t value) {
  VkSemaphoreSubmitInfo info{VK_STRUCTURE_TYPE_SEMAPHORE_SUBMIT_INFO};
  info.semaphore = semaphore;
  info.value = value;
  info.stageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
  return info;
}

std::optional<DeviceContextVkImpl::CommandMemory> DeviceContextVkImpl::MakeCommandMemory() {
  VulkanDevice& vulkan = m_Device->Vulkan();
  CommandMemory memory;
  VkCommandPoolCreateInfo info{VK_STRUCTURE_TYPE_COMMAND_POOL_CREATE_INFO};
  info.queueFamilyIndex = vulkan.QueueFamily;
  if (!vulkan.Check(m_Api.vkCreateCommandPool(vulkan.Handle, &info, nullptr, &memory.Pool), "making command buffers")) {
    return std::nullopt;
  }
  VkCommandBufferAllocateInfo allocate{VK_STRUCTURE_TYPE_COMMAND_BUFFER_ALLOCATE_INFO};
  allocate.commandPool = memory.Pool;
  // Both buffers come from one pool, so a single reset recycles them together once their shared
  // submission is done.
  allocate.commandBufferCount = 2;
  VkCommandBuffer buffers[2];
  if (!vulkan.Check(m_Api.vkAllocateCommandBuffers(vulkan.Handle, &allocate, buffers), "making command buffers")) {
    return std::nullopt;
  }
  memory.Uploads = buffers[0];
  memory.Buffer = buffers[1];
  vulkan.Name(VK_OBJECT_TYPE_COMMAND_BUFFER, memory.Uploads, "first contents");
  vulkan.Name(VK_OBJECT_TYPE_COMMAND_BUFFER, memory.Buffer, "immediate context");
  return memory;
}

void DeviceContextVkImpl::OpenCommands() {
  CommandQueue& queue = m_Device->Queue();
  m_Recording = queue.GetNextFenceValue();
  // Used memory is queued in submission order, so when the front is not done nothing behind it is
  // either. Its pool may be reset only after the GPU has finished with both buffers.
  if (!m_UsedCommandMemory.IsEmpty() && queue.IsDone(m_UsedCommandMemory.Front().FenceValue)) {
    m_CommandMemory = m_UsedCommandMemory.Front();
    m_UsedCommandMemory.Pop();
    m_Api.vkResetCommandPool(m_Device->GetVkDevice(), m_CommandMemory.Pool, 0);
  } else if (const std::optional<CommandMemory> memory = MakeCommandMemory()) {
    m_CommandMemory = *memory;
  } else if (!m_UsedCommandMemory.IsEmpty()) {  // no memory for more: wait for the oldest
    queue.Wait(m_UsedCommandMemory.Front().FenceValue);
    return OpenCommands();
  }
  VkCommandBufferBeginInfo begin{VK_STRUCTURE_TYPE_COMMAND_BUFFER_BEGIN_INFO};
  begin.flags = VK_COMMAND_BUFFER_USAGE_ONE_TIME_SUBMIT_BIT;
  m_Api.vkBeginCommandBuffer(m_CommandMemory.Buffer, &begin);
  m_Commands = m_CommandMemory.Buffer;
  m_Device->SetRecording(true);
  // A new Vulkan command buffer inherits no state, so whatever was set in the last one has to be
  // set again. A running occlusion query likewise needs a new piece here, since Flush ended the
  // previous one.
  InvalidateState();
  if (m_OcclusionQuery) BeginOcclusionPiece();
}

// First contents of new resources, in a command buffer of their own ahead of the work that uses them.
void DeviceContextVkImpl::RecordInitialUploads() {
  VkCommandBufferBeginInfo begin{VK_STRUCTURE_TYPE_COMMAND_BUFFER_BEGIN_INFO};
  begin.flags = VK_COMMAND_BUFFER_USAGE_ONE_TIME_SUBMIT_BIT;
  m_Api.vkBeginCommandBuffer(m_CommandMemory.Uploads, &begin);
  m_Device->Uploads().Record(m_CommandMemory.Uploads);
  m_Api.vkEndCommandBuffer(m_CommandMemory.Uploads);
}

// Ends the open command buffer, submits it and files its memory under the fence value of that
// submission. Waits, signals, pending clears, barriers or uploads are reason enough to submit even
// when no command was recorded, so BeginTransfer has to leave a buffer open in that case too.
void DeviceContextVkImpl::Flush() {
  const bool has_uploads = !m_Device->Uploads().IsEmpty();
  if (!m_Commands && !has_uploads && m_Waits.empty() && m_Signals.empty() && m_PendingClears == 0 &&
      m_TextureBarriers.empty() && m_MemoryBarrier.srcStageMask == 0) {
    return;
  }
  BeginTransfer();
  if (m_OcclusionQuery) EndOcclusionPiece();
  m_Api.vkEndCommandBuffer(m_Commands);
  if (has_uploads) RecordInitialUploads();
  // Uploads run first. With has_uploads false the span starts at index 1, so only m_Commands is
  // submitted and the unrecorded Uploads buffer stays out.
  const VkCommandBuffer buffers[] = {m_CommandMemory.Uploads, m_Commands};
  m_Device->Queue().Submit(std::span(buffers).subspan(has_uploads ? 0 : 1), m_Waits, m_Signals);
  m_Waits.clear();
  m_Signals.clear();
  m_CommandMemory.FenceValue = m_Recording;
  m_UsedCommandMemory.Push(std::exchange(m_CommandMemory, {}));
  m_Commands = VK_NULL_HANDLE;
  // From here m_Recording names the next submission. KeepBoundObjects has to follow, as it marks
  // with this value, and has to precede the release of stale resources.
  m_Recording = m_Device->Queue().GetNextFenceValue();
  KeepBoundObjects();
  m_Device->SetRecording(false);
  m_Device->ReleaseStaleResources(false);
}

// Bindings outlast a flush while the fence value moves on, so what is still bound is marked again
// for the coming submission. That covers pipelines, resource bindings and the buffers behind
// dynamic descriptors, null ones skipped.
void DeviceContextVkImpl::KeepBoundObjects() {
  const auto keep = [&](RetiredObject* object) {
    if (object) object->KeepUntil(m_Recording);
  };
  keep(m_Pipeline);
  keep(m_ComputePipeline);
  for (const Committed* committed : {&m_GraphicsResources, &m_ComputeResources}) {
    if (!committed->Binding) continue;
    keep(committed->Binding);
    for (size_t i = 0; i < committed->Signature->DynamicDescriptors().size(); ++i) {
      keep(committed->ConstantPlaces[i]->Buffer);
    }
  }
}

void DeviceContextVkImpl::FinishFrame() {
  // With an open buffer the frame's pages may be used by the submission to come, otherwise by the
  // last one at most. If m_Recording is 8, they wait for 8 in the first case and for 7 in the
  // second.
  m_Heap.FinishFrame(m_Commands ? m_Recording : m_Recording - 1);
  m_Device->ReleaseStaleResources(false);
}

void DeviceContextVkImpl::WaitForIdle() {
  Flush();
  m_Device->ReleaseStaleResources(true);
}

void DeviceContextVkImpl::EnqueueSignal(IFence* fence, uint64_t value) {
  if (auto* signalled = As<FenceVkImpl>(fence)) m_Signals.push_back(MakeSemaphoreInfo(signalled->Handle(), value));
}

VkCommandBuffer DeviceContextVkImpl::GetVkCommandBuffer() { return BeginTransfer(); }

void DeviceContextVkImpl::InvalidateState() {
  m_Changed = kAllChanged;
  m_IsComputeBound = false;
  m_GraphicsResources.IsChanged = m_ComputeResources.IsChanged = true;
  m_IndexType = VT_UNDEFINED;
}

void DeviceContextVkImpl::BeginQuery(IQuery* begun) {
  auto* query = As<QueryVkImpl>(begun);
  if (!query) return;
  query->Invalidate();
  if (query->GetDesc().Type == QUERY_TYPE_DURATION) WriteTimestamp(*query);
  if (query->GetDesc().Type != QUERY_TYPE_OCCLUSION) return;
  if (m_OcclusionQuery) {
    KIT_ERROR("occlusion query \"%s\" is begun while \"%s\" is", query->GetName(), m_OcclusionQuery->GetName());
    return;
  }
  m_OcclusionQuery = query;
  // If this opens a command buffer, OpenCommands already sees m_OcclusionQuery and begins a piece.
  // The check that follows keeps a second one from starting on top.
  Commands();
  if (!m_OcclusionPlace) BeginOcclusionPiece();
}

void DeviceContextVkImpl::EndQuery(IQuery* ended) {
  auto* query = As<QueryVkImpl>(ended);
  if (!query) return;
  switch (query->GetDesc().Type) {
    case QUERY_TYPE_OCCLUSION:
      if (m_OcclusionQuery != query) {
        KIT_ERROR("occlusion query \"%s\" is ended without having been begun", query->GetName());
        break;  // and has counted nothing
      }
      // A piece that began outside the pass must end outside it, so the pass goes first. One that
      // began inside is ended within.
      if (m_IsInPass && !m_IsOcclusionInPass) EndRenderPass();
      Commands();
      EndOcclusionPiece();
      m_OcclusionQuery = nullptr;
      break;
    case QUERY_TYPE_TIMESTAMP:
      // Timestamps have no begin, so their old places are dropped here. A duration must not pass
      // this way: it would lose the timestamp from BeginQuery.
      query->Invalidate();
      [[fallthrough]];
    default:
      WriteTimestamp(*query);
      break;
  }
  query->SetEnded();
}

// A count that begins in a render pass must end in it, and none outlives its command buffer: it goes on in pieces.
void DeviceContextVkImpl::BeginOcclusionPiece() {
  m_OcclusionPlace = m_OcclusionQuery->AddPlace();
  m_IsOcclusionInPass = m_IsInPass;
  // Without a place nothing is counted, and the empty m_OcclusionPlace makes EndOcclusionPiece do
  // nothing. The precise flag is allowed only where the device feature is enabled.
  if (!m_OcclusionPlace) return;
  const VkQueryControlFlags flags =
      m_Device->Vulkan().CoreFeatures.occlusionQueryPrecise ? VK_QUERY_CONTROL_PRECISE_BIT : 0;
  m_Api.vkCmdBeginQuery(m_Commands, m_Device->Queries().Handle(QueryPools::kOcclusion), *m_OcclusionPlace, flags);
}

void DeviceContextVkImpl::EndOcclusionPiece() {
  if (!m_OcclusionPlace) return;
  m_Api.vkCmdEndQuery(m_Commands, m_Device->Queries().Handle(QueryPools::kOcclusion), *m_OcclusionPlace);
  m_OcclusionPlace.reset();
}

void DeviceContextVkImpl::WriteTimestamp(QueryVkImpl& query) {
  const VkCommandBuffer commands = Commands();
  if (const std::optional<uint32_t> place = query.AddPlace()) {
    m_Api.vkCmdWriteTimestamp2(commands, VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT,
                               m_Device->Queries().Handle(QueryPools::kTimestamp), *place);
  }
}

}  // namespace Diligent
