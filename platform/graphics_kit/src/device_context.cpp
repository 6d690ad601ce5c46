// Draws and dispatches, and the state that they take.
#include "device_context.h"

#include <algorithm>
#include <cstring>

#include "formats.h"

namespace Diligent {

void DeviceContextVkImpl::SetPipelineState(IPipelineState* set) {
  auto* pipeline = static_cast<PipelineStateVkImpl*>(set);
  // What is bound lasts: no other has its address.
  if (pipeline == m_Pipeline || pipeline == m_ComputePipeline || !pipeline) return;
  PipelineStateVkImpl*& bound = pipeline->IsGraphics() ? m_Pipeline : m_ComputePipeline;
  // A refused pipeline changes nothing: the one bound before stays in use.
  if (pipeline->GetStatus(false) != PIPELINE_STATE_STATUS_READY) {
    KIT_ERROR("pipeline \"%s\" is not ready", pipeline->GetName());
    return;
  }
  Commands();
  pipeline->ReplaceLinkedPipeline();
  // Asked before bound is overwritten. Pipelines of one signature share its layout, so what is
  // bound for it stays valid and need not be bound again.
  const bool has_other_layout = !bound || &bound->Signature() != &pipeline->Signature();
  bound = pipeline;
  if (pipeline->IsGraphics()) {
    // The targets too: the new pipeline may draw to others or write depth, so ApplyChanges has to
    // check whether the running pass still fits.
    m_Changed |= kPipelineChanged | kTargetsChanged;
    m_GraphicsResources.IsChanged |= has_other_layout;
  } else {
    m_IsComputeBound = false;
    m_ComputeResources.IsChanged |= has_other_layout;
  }
}

void DeviceContextVkImpl::CommitShaderResources(IShaderResourceBinding* set, RESOURCE_STATE_TRANSITION_MODE mode) {
  auto* binding = static_cast<ShaderResourceBindingVkImpl*>(set);
  if (!binding) return;
  Commands();
  if (mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) TransitionBoundResources(*binding);
  // Nothing is bound yet. ApplyResources compares the signature with the pipeline's at the next
  // draw or dispatch, so this may come before or after SetPipelineState.
  Committed& committed = binding->IsForCompute() ? m_ComputeResources : m_GraphicsResources;
  committed.Binding = binding;
  committed.Signature = &binding->Signature();
  committed.Set = binding->GetSet(m_Recording);
  committed.IsChanged = true;
  // The inline words are copied, so a later change to them in the binding needs another commit.
  // ConstantPlaces holds pointers instead, whose offsets are read at the draw.
  binding->Resources.CopyConstants(committed.ConstantPlaces.data(), committed.InlineConstants.data());
}

void DeviceContextVkImpl::SetViewports(uint32_t count, const Viewport* viewports) {
  count = std::min(count, kMaxViewports);
  // A count of 0 is valid and makes ApplyViewports take the whole target.
  if (count == m_ViewportCount && std::equal(viewports, viewports + count, m_Viewports.begin())) return;
  m_ViewportCount = count;
  std::copy_n(viewports, count, m_Viewports.begin());
  m_Changed |= kViewportsChanged;
}

void DeviceContextVkImpl::SetScissorRects(uint32_t count, const Rect* rects) {
  count = std::min(count, kMaxViewports);
  if (count == m_ScissorCount && std::equal(rects, rects + count, m_Scissors.begin())) return;
  m_ScissorCount = count;
  std::copy_n(rects, count, m_Scissors.begin());
  m_Changed |= kScissorsChanged;
}

void DeviceContextVkImpl::SetStencilRef(uint32_t reference) {
  // std::exchange stores the new value and returns the old one, so setting the same reference
  // again raises no flag.
  if (std::exchange(m_StencilRef, reference) != reference) m_Changed |= kStencilRefChanged;
}

void DeviceContextVkImpl::SetBlendFactors(const float factors[4]) {
  if (std::equal(factors, factors + 4, m_BlendFactors.begin())) return;
  std::copy_n(factors, 4, m_BlendFactors.begin());
  m_Changed |= kBlendFactorsChanged;
}

void DeviceContextVkImpl::SetVertexBuffers(uint32_t count, IBuffer* const* buffers, const uint64_t* offsets,
                                           RESOURCE_STATE_TRANSITION_MODE mode) {
  count = std::min(count, kMaxVertexBuffers);
  // Runs over the old count too, so that slots left over are emptied: going from 3 buffers to 1
  // sets slots 1 and 2 to null. Without offsets, each buffer starts at 0.
  for (uint32_t i = 0; i < std::max(count, m_VertexBufferCount); ++i) {
    auto* buffer = i < count ? As<BufferVkImpl>(buffers[i]) : nullptr;
    if (m_VertexBuffers[i].Buffer != buffer) m_VertexBuffers[i].Buffer = buffer;
    m_VertexBuffers[i].Offset = buffer && offsets ? offsets[i] : 0;
    if (buffer && mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) {
      TransitionBuffer(*buffer, RESOURCE_STATE_VERTEX_BUFFER);
    }
  }
  m_VertexBufferCount = count;
  m_Changed |= kVertexBuffersChanged;
}

void DeviceContextVkImpl::SetIndexBuffer(IBuffer* set, uint64_t byte_offset, RESOURCE_STATE_TRANSITION_MODE mode) {
  auto* buffer = As<BufferVkImpl>(set);
  // Comes before the early return, because the same buffer may have changed its state since it was
  // last set.
  if (buffer && mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) {
    TransitionBuffer(*buffer, RESOURCE_STATE_INDEX_BUFFER);
  }
  if (m_IndexBuffer.Buffer == buffer && m_IndexBuffer.Offset == byte_offset) return;
  if (m_IndexBuffer.Buffer != buffer) m_IndexBuffer.Buffer = buffer;
  m_IndexBuffer.Offset = byte_offset;
  m_Changed |= kIndexBufferChanged;
}

void DeviceContextVkImpl::ApplyViewports() {
  // The pipeline fixes the count, not the caller: if it has 3 viewports and 2 are set, the third
  // repeats the second.
  const uint32_t count = std::min(m_Pipeline->GetGraphicsPipelineDesc()->NumViewports + 0u, kMaxViewports);
  VkViewport viewports[kMaxViewports];
  for (uint32_t i = 0; i < count; ++i) {
    const Viewport whole{0, 0, float(m_TargetSize.width), float(m_TargetSize.height), 0, 1};
    // A whole target 600 high ends up as y = 600 with a height of -600.
    const Viewport& viewport = m_ViewportCount != 0 ? m_Viewports[std::min(i, m_ViewportCount - 1)] : whole;
    // Upside down, so that clip space y = +1 is its top edge.
    viewports[i] = {viewport.TopLeftX, viewport.TopLeftY + viewport.Height,
                    viewport.Width,    -viewport.Height,
                    viewport.MinDepth, viewport.MaxDepth};
  }
  m_Api.vkCmdSetViewport(m_Commands, 0, count, viewports);
}

void DeviceContextVkImpl::ApplyScissors() {
  const GraphicsPipelineDesc& desc = *m_Pipeline->GetGraphicsPipelineDesc();
  const uint32_t count = std::min(desc.NumViewports + 0u, kMaxViewports);
  VkRect2D rects[kMaxViewports];
  for (uint32_t i = 0; i < count; ++i) {
    // Vulkan has no switch for the scissor test, so a rect of the whole target stands for none:
    // when the pipeline doesn't enable it or no rects are set.
    rects[i] = {{0, 0}, m_TargetSize};
    if (!desc.RasterizerDesc.ScissorEnable || m_ScissorCount == 0) continue;
    const Rect& rect = m_Scissors[std::min(i, m_ScissorCount - 1)];
    // Vulkan takes no negative offsets. The size counts from the clamped corner: left -10 and
    // right 50 give offset 0 and width 50. A reversed rect becomes empty.
    const int32_t left = std::max(rect.left, 0), top = std::max(rect.top, 0);
    rects[i] = {{left, top}, {uint32_t(std::max(rect.right - left, 0)), uint32_t(std::max(rect.bottom - top, 0))}};
  }
  m_Api.vkCmdSetScissor(m_Commands, 0, count, rects);
}

std::pair<VkBuffer, uint64_t> DeviceContextVkImpl::GetBufferPlace(BufferVkImpl& buffer, uint64_t offset) {
  if (!buffer.IsDynamic()) return {buffer.Handle(), offset};
  // The bytes of a dynamic buffer lie in the shared heap, where a new map may move them. The flag
  // makes PrepareDraw bind again after a map.
  m_HasDynamicBuffers = true;
  return {m_Heap.Handle(), GetHeapOffset(buffer) + offset};
}

void DeviceContextVkImpl::ApplyVertexBuffers() {
  if (m_VertexBufferCount == 0) return;
  VkBuffer buffers[kMaxVertexBuffers];
  VkDeviceSize offsets[kMaxVertexBuffers];
  uint32_t count = 0;
  // One call binds an unbroken row of slots, so this ends at the first empty one: with 0 and 1 set
  // and 2 empty, two are bound.
  for (; count < m_VertexBufferCount && m_VertexBuffers[count].Buffer; ++count) {
    std::tie(buffers[count], offsets[count]) =
        GetBufferPlace(*m_VertexBuffers[count].Buffer, m_VertexBuffers[count].Offset);
  }
  if (count != 0) m_Api.vkCmdBindVertexBuffers(m_Commands, 0, count, buffers, offsets);
}

// Left to DrawIndexed, since Vulkan takes the index type together with the buffer and only the
// draw knows it. On failure m_IndexType stays as it was, so the next such draw asks again.
bool DeviceContextVkImpl::ApplyIndexBuffer(VALUE_TYPE type) {
  if (!m_IndexBuffer.Buffer) {
    KIT_ERROR("an indexed draw without an index buffer");
    return false;
  }
  const auto [buffer, offset] = GetBufferPlace(*m_IndexBuffer.Buffer, m_IndexBuffer.Offset);
  m_Api.vkCmdBindIndexBuffer(m_Commands, buffer, offset,
                             type == VT_UINT16 ? VK_INDEX_TYPE_UINT16 : VK_INDEX_TYPE_UINT32);
  m_IndexType = type;
  return true;
}

void DeviceContextVkImpl::BindPipeline() {
  m_Api.vkCmdBindPipeline(m_Commands, VK_PIPELINE_BIND_POINT_GRAPHICS, m_Pipeline->Handle());
  if (m_Pipeline->IsLinked()) m_Pipeline->SetLinkedStates(m_Api, m_Commands);
}

// A pipeline that needs nothing fits with whatever is committed. Otherwise the signature must be
// the very same object, and the set may be missing only when the signature has inline constants
// alone.
bool DeviceContextVkImpl::IsFit(PipelineStateVkImpl& pipeline, const Committed& committed) {
  const PipelineResourceSignatureVkImpl& signature = pipeline.Signature();
  const bool has_none = signature.DescriptorCount() == 0 && signature.InlineWordCount() == 0;
  if (has_none || (committed.Signature == &signature && (committed.Set || signature.DescriptorCount() == 0)))
    return true;
  KIT_ERROR("pipeline \"%s\" is used without a binding of its own or of its signature", pipeline.GetName());
  return false;
}

// Binds the set with the current offsets of its dynamic buffers and pushes the inline constants.
// It runs after a commit or a change of signature, and also after a map, which may have moved
// those buffers.
bool DeviceContextVkImpl::ApplyResources(PipelineStateVkImpl& pipeline, Committed& committed,
                                         VkPipelineBindPoint bind_point) {
  const PipelineResourceSignatureVkImpl& signature = pipeline.Signature();
  const size_t constant_count = signature.DynamicDescriptors().size();
  const bool is_changed = std::exchange(committed.IsChanged, false);
  committed.MapsSeen = m_Maps;
  // Only a map happened, and without dynamic descriptors there are no offsets to renew.
  if (!is_changed && constant_count == 0) return true;
  if (committed.Signature != &signature || !committed.Set) [[unlikely]] {
    if (!IsFit(pipeline, committed)) {
      // Raised again, as it was cleared above: the next draw or dispatch then checks once more
      // instead of going on without resources.
      committed.IsChanged = true;
      return false;
    }
  }
  if (committed.Signature == &signature && committed.Set) {
    uint32_t offsets[kMaxDynamicOffsets];
    const uint64_t frame = m_Heap.Frame();
    for (size_t i = 0; i < constant_count; ++i) {
      DynamicHeap::Place& place = *committed.ConstantPlaces[i];
      // A place that is not of this heap frame goes through MapZeros before its offset is read.
      if (place.Frame != frame) [[unlikely]]
        m_Heap.MapZeros(place);
      offsets[i] = uint32_t(place.Offset);
    }
    // After a map alone, the same set is bound again with new offsets and is already kept.
    if (is_changed) committed.Binding->KeepSet(m_Recording);
    m_Api.vkCmdBindDescriptorSets(m_Commands, bind_point, signature.PipelineLayout(), 0, 1, &committed.Set,
                                  uint32_t(constant_count), offsets);
  }
  // Maps don't touch inline constants, so they are pushed only after a change. A word is 4 bytes:
  // 6 words make 24.
  if (is_changed && signature.InlineWordCount() != 0) {
    m_Api.vkCmdPushConstants(m_Commands, signature.PipelineLayout(), signature.InlineStages(), 0,
                             signature.InlineWordCount() * 4, committed.InlineConstants.data());
  }
  return true;
}

// Everything that changed since the last draw, outermost first.
bool DeviceContextVkImpl::ApplyChanges() {
  if (!m_Pipeline) {
    KIT_ERROR("a draw without a pipeline");
    return false;
  }
  if (m_Changed & kTargetsChanged || !m_IsInPass) {
    const uint32_t bound = m_TargetMask, wanted = m_Pipeline->TargetMask();
    if (!HasTargets(*m_Pipeline)) {
      KIT_ERROR("pipeline \"%s\" draws to targets that are not bound, or of other formats or samples (%#x of %#x)",
                m_Pipeline->GetName(), bound, wanted);
      return false;
    }
    // A pass may have more targets than a pipeline draws to only where the device allows it.
    const uint32_t color_count = m_Pipeline->GetGraphicsPipelineDesc()->NumRenderTargets;
    const bool is_free = m_Device->Vulkan().HasUnusedAttachments;
    // Say the pass has targets 0b11 and the pipeline wants 0b01. With unused attachments allowed,
    // the pass goes on; otherwise masks and colour counts must be equal, and a new pass begins. A
    // pass with read-only depth can't take a pipeline that writes depth either.
    const bool has_targets =
        is_free ? (m_PassMask & wanted) == wanted : m_PassMask == wanted && m_PassColorCount == color_count;
    const bool fits = m_IsInPass && has_targets && !(m_IsDepthReadOnly && m_Pipeline->WritesDepth());
    if (!fits) {
      if (m_IsInPass) EndRenderPass();
      // Clears that still wait for targets outside the new pass are recorded now, after the old
      // pass has ended: with 0b11 pending and 0b01 in the pass, 0b10 is left out. A stencil clear
      // alone doesn't count here.
      const uint32_t left_out = m_PendingClears & ~(is_free ? bound : wanted) & ~kStencilBit;
      if (left_out != 0) RecordPendingClears();
      m_PassColorCount = is_free ? m_TargetCount : color_count;
      if (!BeginRenderPass(is_free ? bound : wanted, m_Pipeline->WritesDepth())) return false;
    }
  }
  // Taken only now: the returns above leave the flags up, so the next draw tries again, and a flag
  // raised while the pass began is handled below.
  const uint32_t changed = std::exchange(m_Changed, 0);
  if (changed & kPipelineChanged) BindPipeline();
  // The pipeline decides the number of viewports and whether scissors count, so a new one needs
  // both set again.
  if (changed & (kPipelineChanged | kViewportsChanged)) ApplyViewports();
  if (changed & (kPipelineChanged | kScissorsChanged)) ApplyScissors();
  if (changed & kStencilRefChanged) {
    m_Api.vkCmdSetStencilReference(m_Commands, VK_STENCIL_FACE_FRONT_AND_BACK, m_StencilRef);
  }
  if (changed & kBlendFactorsChanged) m_Api.vkCmdSetBlendConstants(m_Commands, m_BlendFactors.data());
  if (changed & kVertexBuffersChanged) ApplyVertexBuffers();
  // Only forgets the type: the next DrawIndexed finds a different one and binds the buffer, while
  // a plain Draw is spared that.
  if (changed & kIndexBufferChanged) m_IndexType = VT_UNDEFINED;
  return true;
}

bool DeviceContextVkImpl::PrepareDraw() {
  // Offsets bound before the last map may be out of date. The flag is cleared here, and
  // GetBufferPlace raises it again if a dynamic buffer is still among those bound.
  if (m_HasDynamicBuffers && m_BufferMapsSeen != m_Maps) {
    m_HasDynamicBuffers = false;
    m_Changed |= kVertexBuffersChanged | kIndexBufferChanged;
  }
  m_BufferMapsSeen = m_Maps;
  // Pass and pipeline come first, then resources. If nothing changed within a pass, a draw costs
  // just these comparisons.
  if ((m_Changed != 0 || !m_IsInPass) && !ApplyChanges()) return false;
  if (m_GraphicsResources.IsChanged || m_GraphicsResources.MapsSeen != m_Maps) {
    return ApplyResources(*m_Pipeline, m_GraphicsResources, VK_PIPELINE_BIND_POINT_GRAPHICS);
  }
  return true;
}

void DeviceContextVkImpl::Draw(const DrawAttribs& draw) {
  if (!PrepareDraw()) return;
  m_Api.vkCmdDraw(m_Commands, draw.NumVertices, draw.NumInstances, draw.StartVertexLocation,
                  draw.FirstInstanceLocation);
}

void DeviceContextVkImpl::DrawIndexed(const DrawIndexedAttribs& draw) {
  if (!PrepareDraw()) return;
  // Besides a changed buffer, a change of type binds again: 32-bit indices after 16-bit ones, for
  // example.
  if (m_IndexType != draw.IndexType && !ApplyIndexBuffer(draw.IndexType)) return;
  m_Api.vkCmdDrawIndexed(m_Commands, draw.NumIndices, draw.NumInstances, draw.FirstIndexLocation, draw.BaseVertex,
                         draw.FirstInstanceLocation);
}

void DeviceContextVkImpl::DispatchCompute(uint32_t groups_x, uint32_t groups_y, uint32_t groups_z) {
  if (!m_ComputePipeline) {
    KIT_ERROR("a dispatch without a pipeline");
    return;
  }
  if (m_HasShaderWrites) {
    // The last dispatch may have written what this one reads.
    const StateAccess shaders = GetStateAccess(RESOURCE_STATE_UNORDERED_ACCESS);
    AddMemoryBarrier(shaders, shaders);
  }
  const VkCommandBuffer commands = BeginTransfer();
  // Vulkan keeps graphics and compute pipelines apart, so draws in between don't undo this bind.
  // SetPipelineState clears the flag when another compute pipeline is set.
  if (!m_IsComputeBound) {
    m_Api.vkCmdBindPipeline(commands, VK_PIPELINE_BIND_POINT_COMPUTE, m_ComputePipeline->Handle());
    m_IsComputeBound = true;
  }
  if (m_ComputeResources.IsChanged || m_ComputeResources.MapsSeen != m_Maps) {
    // Nothing was dispatched then, so m_HasShaderWrites stays as it was.
    if (!ApplyResources(*m_ComputePipeline, m_ComputeResources, VK_PIPELINE_BIND_POINT_COMPUTE)) return;
  }
  m_Api.vkCmdDispatch(commands, groups_x, groups_y, groups_z);
  // Makes the next dispatch add the barrier above, unless the flag is cleared before.
  m_HasShaderWrites = true;
}

}  // namespace Diligent
