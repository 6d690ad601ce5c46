// Barriers, and everything that writes or copies buffers and textures outside of draws.
#include <cstring>

#include "device_context.h"
#include "formats.h"

namespace Diligent {
namespace {

// Whether a block of the one is a block of the other.
bool HaveSameBlocks(const TextureVkImpl& source, const TextureVkImpl& target) {
  const TextureFormatAttribs& from = GetTextureFormatAttribs(source.GetDesc().Format);
  const TextureFormatAttribs& to = GetTextureFormatAttribs(target.GetDesc().Format);
  // Sample counts and block sizes must agree before bytes are compared, because a copy neither
  // resolves samples nor regroups texels into other blocks.
  if (source.GetDesc().SampleCount != target.GetDesc().SampleCount || from.BlockSize != to.BlockSize) return false;
  // Into memory goes one plane: the depth of a depth-stencil texture, which has four bytes.
  if (target.StagingBuffer())
    return (from.ComponentType == COMPONENT_TYPE_DEPTH_STENCIL ? 4 : from.BlockBytes) == to.BlockBytes;
  // Vulkan copies depth images only between equal formats. Colour formats may differ as long as a
  // block has the same number of bytes, so RGBA8 goes to R32F, both with 4.
  const bool has_depth = IsDepthFormat(from.Format) || IsDepthFormat(to.Format);
  return has_depth ? from.Format == to.Format : from.BlockBytes == to.BlockBytes;
}

}  // namespace

// All buffer barriers are merged into one global memory barrier whose masks only grow until
// FlushBarriers records it. The result may wait for more than one buffer needs, but not for less.
void DeviceContextVkImpl::AddMemoryBarrier(const StateAccess& before, const StateAccess& after) {
  Commands();
  // The barrier has to stand between the draws recorded so far and the work to come, so the pass
  // cannot stay open across it.
  if (m_IsInPass) EndRenderPass();
  m_MemoryBarrier.srcStageMask |= before.Stages;
  m_MemoryBarrier.srcAccessMask |= before.Access;
  m_MemoryBarrier.dstStageMask |= after.Stages;
  m_MemoryBarrier.dstAccessMask |= after.Access;
}

// A buffer's state is a set of bits, and nothing happens when the wanted ones are already there.
// An ordered state gets its barrier even then, since accesses in it must not overtake one another.
void DeviceContextVkImpl::TransitionBuffer(BufferVkImpl& buffer, RESOURCE_STATE state) {
  const RESOURCE_STATE old_state = buffer.GetState();
  if (buffer.IsDynamic() || ((old_state & state) == state && !IsOrdered(state))) return;
  // Readers of several kinds may follow one another without a barrier between them.
  const bool joins_readers = IsReadOnly(old_state) && IsReadOnly(state);
  // Nothing has used a buffer in the undefined state, so there is nothing to wait for and only the
  // new state is noted.
  if (old_state != RESOURCE_STATE_UNDEFINED) AddMemoryBarrier(GetStateAccess(old_state), GetStateAccess(state));
  // Reading states add up: a vertex buffer that is then used as an index buffer has both bits, and
  // going back to vertices returns early above. A later write finds both bits in old_state and so
  // waits for both kinds of readers. A write replaces the whole set.
  buffer.State.store(joins_readers ? old_state | state : state, std::memory_order_relaxed);
  ++m_StateChanges;
}

// Takes the old state from the caller and leaves the texture's State alone: storing the new one
// and raising m_StateChanges is up to the callers.
void DeviceContextVkImpl::AddTextureBarrier(TextureVkImpl& texture, RESOURCE_STATE old_state,
                                            RESOURCE_STATE new_state) {
  Commands();
  if (m_IsInPass) EndRenderPass();
  // A clear that is still held back belongs before the barrier, while the texture is in its old
  // state. The batch number is compared only after this, because it moves on if barriers are
  // flushed on the way.
  if (m_PendingClears && HasPendingClear(texture)) RecordPendingClears();
  const StateAccess before = GetStateAccess(old_state);
  const StateAccess after = GetStateAccess(new_state);
  if (texture.BarrierBatch == m_BarrierBatch) {  // the texture changes again before anything used it
    VkImageMemoryBarrier2& barrier = m_TextureBarriers[texture.BarrierIndex];
    // Only the destination is replaced. Shader resource to copy target to render target within one
    // batch becomes a single barrier from shader resource to render target. Two entries for one
    // image would have no order between them, and the second would start from a layout the image
    // may not have yet.
    barrier.dstStageMask = after.Stages;
    barrier.dstAccessMask = after.Access;
    barrier.newLayout = after.Layout;
    return;
  }
  // The index holds only while the batch number is equal; FlushBarriers empties the vector and
  // moves the number on.
  texture.BarrierBatch = m_BarrierBatch;
  texture.BarrierIndex = uint32_t(m_TextureBarriers.size());
  VkImageMemoryBarrier2& barrier = m_TextureBarriers.emplace_back();
  barrier = {VK_STRUCTURE_TYPE_IMAGE_MEMORY_BARRIER_2};
  barrier.srcStageMask = before.Stages;
  barrier.srcAccessMask = before.Access;
  barrier.dstStageMask = after.Stages;
  barrier.dstAccessMask = after.Access;
  barrier.oldLayout = before.Layout;
  barrier.newLayout = after.Layout;
  barrier.srcQueueFamilyIndex = barrier.dstQueueFamilyIndex = VK_QUEUE_FAMILY_IGNORED;
  barrier.image = texture.GetVkImage();
  // The texture has one State for all of its mip levels and slices, so the barrier must cover them
  // all.
  barrier.subresourceRange = {texture.Aspects(), 0, VK_REMAINING_MIP_LEVELS, 0, VK_REMAINING_ARRAY_LAYERS};
}

// States are compared for equality here, not by bits as for buffers, because an image is in one
// layout at a time. A staging texture is a buffer without an image and needs no layout.
void DeviceContextVkImpl::TransitionTexture(TextureVkImpl& texture, RESOURCE_STATE state) {
  const RESOURCE_STATE old_state = texture.GetState();
  if ((old_state == state && !IsOrdered(state)) || texture.StagingBuffer()) return;
  AddTextureBarrier(texture, old_state, state);
  texture.State.store(state, std::memory_order_relaxed);
  ++m_StateChanges;
}

void DeviceContextVkImpl::FlushBarriers() {
  // A source stage mask of zero stands for "no memory barrier gathered".
  if (m_TextureBarriers.empty() && m_MemoryBarrier.srcStageMask == 0) return;
  const VkCommandBuffer commands = Commands();
  VkDependencyInfo dependency{VK_STRUCTURE_TYPE_DEPENDENCY_INFO};
  dependency.memoryBarrierCount = m_MemoryBarrier.srcStageMask != 0 ? 1 : 0;
  dependency.pMemoryBarriers = &m_MemoryBarrier;
  dependency.imageMemoryBarrierCount = uint32_t(m_TextureBarriers.size());
  dependency.pImageMemoryBarriers = m_TextureBarriers.data();
  m_Api.vkCmdPipelineBarrier2(commands, &dependency);
  m_TextureBarriers.clear();
  m_MemoryBarrier = {VK_STRUCTURE_TYPE_MEMORY_BARRIER_2};
  // Without this step a texture from the last batch would still match, and AddTextureBarrier would
  // write through an index into the emptied vector.
  ++m_BarrierBatch;
}

void DeviceContextVkImpl::TransitionBoundResources(ShaderResourceBindingVkImpl& binding) {
  BoundResources& resources = binding.Resources;
  // The usual case for a draw: no state has changed anywhere since this binding was last looked
  // at, so its resources are still as it left them. A binding with ordered states is walked each
  // time, because each use needs a barrier against the one before.
  if (binding.StatesSeen == m_StateChanges && !resources.HasNewObject && !resources.IsWritten) return;
  const uint32_t count = binding.Signature().DescriptorCount();
  bool is_written = false;
  for (uint32_t i = 0; i < count; ++i) {
    if (!resources.GetObject(i)) continue;
    const BoundResources::Use use = resources.GetUse(i);
    is_written |= IsOrdered(use.State);
    if (use.Texture) {
      TransitionTexture(*use.Texture, use.State);
    } else if (use.Buffer) {
      TransitionBuffer(*use.Buffer, use.State);
    }
  }
  // Taken after the loop, as the transitions above raise the counter themselves. With the value
  // from before, say 7 when the loop has made it 9, the next call would walk the binding again for
  // its own changes.
  binding.StatesSeen = m_StateChanges;
  resources.HasNewObject = false;
  resources.IsWritten = is_written;
}

void DeviceContextVkImpl::TransitionResourceStates(uint32_t count, const StateTransitionDesc* transitions) {
  if (m_IsInPass) EndRenderPass();
  for (uint32_t i = 0; i < count; ++i) {
    const StateTransitionDesc& transition = transitions[i];
    const RESOURCE_STATE new_state = transition.NewState;
    if (new_state == RESOURCE_STATE_UNKNOWN) continue;
    if (auto* texture = As<TextureVkImpl>(transition.pResource)) {
      // A given OldState wins over the tracked one, which lets callers describe states that are
      // not tracked here.
      const RESOURCE_STATE old_state =
          transition.OldState == RESOURCE_STATE_UNKNOWN ? texture->GetState() : transition.OldState;
      if ((old_state == new_state && !IsOrdered(new_state)) || texture->StagingBuffer()) continue;
      AddTextureBarrier(*texture, old_state, new_state);
      if (transition.UpdateResourceState) texture->State.store(new_state, std::memory_order_relaxed);
    } else if (auto* buffer = As<BufferVkImpl>(transition.pResource)) {
      const RESOURCE_STATE old_state =
          transition.OldState == RESOURCE_STATE_UNKNOWN ? buffer->GetState() : transition.OldState;
      // This is a comparison for equality, unlike TransitionBuffer: a buffer that is both vertex
      // and index buffer gets a barrier when asked for the vertex state alone, and keeps only that
      // bit if the state is updated.
      if ((old_state == new_state && !IsOrdered(new_state)) || buffer->IsDynamic()) continue;
      if (old_state != RESOURCE_STATE_UNDEFINED) AddMemoryBarrier(GetStateAccess(old_state), GetStateAccess(new_state));
      if (transition.UpdateResourceState) buffer->State.store(new_state, std::memory_order_relaxed);
    }
    // Raised even when the tracked state stays as it was, so that bindings check their resources
    // again before the next use.
    ++m_StateChanges;
  }
}

VkCommandBuffer DeviceContextVkImpl::BeginTransfer() {
  // The order matters: clears are recorded outside the pass, and barriers come last so that any
  // gathered on the way are in place before the transfer. Callers make their transitions first and
  // then call this.
  const VkCommandBuffer commands = Commands();
  if (m_IsInPass) EndRenderPass();
  if (m_PendingClears) RecordPendingClears();
  FlushBarriers();
  return commands;
}

// The frame has filled the heap: what is recorded goes ahead, and its pages come free with it.
void DeviceContextVkImpl::MakeRoomInHeap() {
  Flush();
  // After the flush m_Recording belongs to the commands that come next, so one less is the work
  // just handed over: at 13, the heap goes on after 12.
  m_Heap.GoOnAfter(m_Recording - 1);
  // Places in the heap may have moved, so offsets that are already bound count as outdated.
  ++m_Maps;
}

void* DeviceContextVkImpl::MapBuffer(IBuffer* mapped, MAP_TYPE type, MAP_FLAGS flags) {
  auto* buffer = static_cast<BufferVkImpl*>(mapped);
  // The short way for the frequent case, a discarding write whose place can be mapped again.
  // Whatever fails a test here goes to MapNewPlace, which sorts out the reason and reports errors.
  if (!buffer || type != MAP_WRITE || !(flags & MAP_FLAG_DISCARD) || !m_Heap.MapAgain(buffer->HeapPlace)) {
    return MapNewPlace(buffer, type, flags);
  }
  ++m_Maps;
  return m_Heap.Data(buffer->HeapPlace.Offset);
}

void* DeviceContextVkImpl::MapNewPlace(BufferVkImpl* buffer, MAP_TYPE type, MAP_FLAGS flags) {
  if (!buffer || !buffer->IsDynamic() || type != MAP_WRITE) {
    KIT_ERROR("buffer \"%s\": only dynamic buffers can be mapped, for writing", buffer ? buffer->GetName() : "");
    return nullptr;
  }
  DynamicHeap::Place& place = buffer->HeapPlace;
  // Without discard, a place from this frame is handed out again with what was written to it. Its
  // offset stays the same, so m_Maps is not raised and nothing has to be bound anew.
  if (!(flags & MAP_FLAG_DISCARD) && place.Frame == m_Heap.Frame()) return m_Heap.Data(place.Offset);
  if (!m_Heap.Map(place)) {
    // Flushing helps only if the buffer could fit into an empty heap; a larger one goes straight
    // on to the error.
    if (place.Size <= m_Heap.Size()) MakeRoomInHeap();
    if (!m_Heap.Map(place)) {
      KIT_ERROR("buffer \"%s\": the dynamic heap has no %llu bytes", buffer->GetName(), (unsigned long long)place.Size);
      return nullptr;
    }
  }
  ++m_Maps;
  return m_Heap.Data(place.Offset);
}

// The caller fills Data, records a copy from Source at Offset, and then retires Staging if there
// is one. A null Source means failure.
DeviceContextVkImpl::Upload DeviceContextVkImpl::StartUpload(uint64_t size, const char* name) {
  Upload upload;
  // Pages that lie behind one another are hard to come by: what is larger than one gets a buffer of its own.
  if (size <= m_Heap.PageSize()) {
    if (!m_Heap.Allocate(size, upload.Offset)) {
      // This flushes, and so ends the current command buffer. Callers must therefore start the
      // upload before they fetch the command buffer or gather barriers for the copy.
      MakeRoomInHeap();
      if (!m_Heap.Allocate(size, upload.Offset)) return upload;
    }
    upload.Source = m_Heap.Handle();
    upload.Data = m_Heap.Data(upload.Offset);
    return upload;
  }
  upload.Staging = StagingBuffer::Create(*m_Device, size, name);
  if (!upload.Staging) return upload;
  upload.Source = upload.Staging->Handle();
  upload.Data = upload.Staging->Data();
  return upload;
}

void DeviceContextVkImpl::UpdateBuffer(IBuffer* updated, uint64_t offset, uint64_t size, const void* data,
                                       RESOURCE_STATE_TRANSITION_MODE mode) {
  auto* buffer = As<BufferVkImpl>(updated);
  if (!buffer || size == 0) return;
  const BufferDesc& desc = buffer->GetDesc();
  // Written without a sum, which could overflow: for 256 bytes and offset 200, a size of 100 is
  // more than the remaining 56. The offset is tested first, so the subtraction cannot wrap.
  if (desc.Usage != USAGE_DEFAULT || offset > desc.Size || size > desc.Size - offset) {
    KIT_ERROR("buffer \"%s\" of %llu bytes: no update of %llu bytes at %llu", buffer->GetName(),
              (unsigned long long)desc.Size, (unsigned long long)size, (unsigned long long)offset);
    return;
  }
  Upload upload = StartUpload(size, buffer->GetName());
  if (!upload.Source) return;
  // The data is taken over at once, so the caller may reuse its memory on return.
  std::memcpy(upload.Data, data, size);
  // In the other modes the caller must have brought the buffer into a state that allows the copy.
  if (mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) TransitionBuffer(*buffer, RESOURCE_STATE_COPY_DEST);
  const VkBufferCopy region{upload.Offset, offset, size};
  m_Api.vkCmdCopyBuffer(BeginTransfer(), upload.Source, buffer->Handle(), 1, &region);
  // The GPU reads the staging memory only when the commands run, so it is retired instead of being
  // destroyed at the end of this scope.
  if (upload.Staging) StagingBuffer::Retire(std::move(upload.Staging));
}

void DeviceContextVkImpl::CopyBuffer(IBuffer* source_buffer, uint64_t source_offset, IBuffer* target_buffer,
                                     uint64_t target_offset, uint64_t size, RESOURCE_STATE_TRANSITION_MODE mode) {
  auto* source = As<BufferVkImpl>(source_buffer);
  auto* target = As<BufferVkImpl>(target_buffer);
  const auto has = [&](BufferVkImpl* buffer, uint64_t offset) {
    return buffer && offset <= buffer->GetDesc().Size && size <= buffer->GetDesc().Size - offset;
  };
  // Vulkan forbids overlapping regions within one buffer. The ranges are half open: 64 bytes from
  // 0 to 64 only touch and are allowed, while from 0 to 32 they overlap, as 0 < 96 and 32 < 64.
  const bool overlaps =
      source == target && source_offset < target_offset + size && target_offset < source_offset + size;
  if (!has(source, source_offset) || !has(target, target_offset) || target->IsDynamic() || size == 0 || overlaps) {
    KIT_ERROR("no copy of %llu bytes between these buffers", (unsigned long long)size);
    return;
  }
  if (mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) {
    // The two may be one buffer. It then ends as a copy target, and the merged barrier covers both
    // the read and the write.
    TransitionBuffer(*source, RESOURCE_STATE_COPY_SOURCE);
    TransitionBuffer(*target, RESOURCE_STATE_COPY_DEST);
  }
  const VkCommandBuffer commands = BeginTransfer();
  // The bytes of a dynamic source lie in the heap at a place that changes with its maps, so buffer
  // and offset are looked up instead of using its own handle.
  const auto [buffer, offset] = GetBufferPlace(*source, source_offset);
  const VkBufferCopy region{offset, target_offset, size};
  m_Api.vkCmdCopyBuffer(commands, buffer, target->Handle(), 1, &region);
}

void DeviceContextVkImpl::UpdateTexture(ITexture* updated, uint32_t mip_level, uint32_t slice, const Box& wanted_box,
                                        const TextureSubResData& data,
                                        RESOURCE_STATE_TRANSITION_MODE source_buffer_mode,
                                        RESOURCE_STATE_TRANSITION_MODE texture_mode) {
  auto* texture = As<TextureVkImpl>(updated);
  Box box = wanted_box;
  if (!texture || texture->StagingBuffer() || !TakesTexels(*texture) || slice >= texture->ArraySize() ||
      !ClipBox(texture->GetDesc(), mip_level, box)) {
    KIT_ERROR("texture \"%s\" takes no texels, or has no such box in mip level %u of slice %u",
              texture ? texture->GetName() : "", mip_level, slice);
    return;
  }
  const TextureFormatAttribs& format = GetTextureFormatAttribs(texture->GetDesc().Format);
  const TexelRows rows = GetTexelRows(format.Format, box);
  VkBufferImageCopy region = GetCopyRegion(*texture, mip_level, slice, box);
  Upload upload;
  if (auto* buffer = As<BufferVkImpl>(data.pSrcBuffer)) {
    const uint64_t slice_stride = data.DepthStride ? data.DepthStride : data.Stride * rows.RowCount;
    // The last row need not be padded to the full stride. One slice of 4 rows with a stride of 256
    // and 200 bytes per row starts its last row at 768 and needs 968 bytes, not 1024.
    const uint64_t last_row = (rows.SliceCount - 1) * slice_stride + (rows.RowCount - 1) * data.Stride;
    // Vulkan takes strides in texels and rows, not in bytes, so a row must be a whole number of
    // blocks and a slice a whole number of rows.
    const bool is_aligned =
        data.Stride % format.BlockBytes == 0 && (data.Stride == 0 || slice_stride % data.Stride == 0);
    const bool fits = data.SrcOffset + last_row + rows.RowBytes <= buffer->GetDesc().Size;
    if (!is_aligned || !fits || buffer->IsDynamic() || (data.Stride < rows.RowBytes && rows.RowCount > 1)) {
      KIT_ERROR("texture \"%s\": buffer \"%s\" holds no such texels", texture->GetName(), buffer->GetName());
      return;
    }
    if (source_buffer_mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) {
      TransitionBuffer(*buffer, RESOURCE_STATE_COPY_SOURCE);
    }
    upload.Source = buffer->Handle();
    region.bufferOffset = data.SrcOffset;
    // From bytes to texels: with blocks of 4x4 texels in 8 bytes, a stride of 64 is 64 / 8 * 4 =
    // 32 texels, and a slice of 512 bytes is 512 / 64 * 4 = 32 rows. Zero tells Vulkan that the
    // texels are tightly packed.
    region.bufferRowLength = uint32_t(data.Stride / format.BlockBytes * format.BlockSize);
    region.bufferImageHeight = data.Stride ? uint32_t(slice_stride / data.Stride * format.BlockSize) : 0;
  } else if (data.pData) {
    upload = StartUpload(rows.Size(), texture->GetName());
    if (!upload.Source) return;
    rows.Pack(data, upload.Data);
    region.bufferOffset = upload.Offset;
  } else {
    KIT_ERROR("texture \"%s\": an update without data", texture->GetName());
    return;
  }
  // Comes after StartUpload, which may flush. The copy below names the transfer layout outright,
  // so in the other modes the caller must already have put the texture into the copy target state.
  if (texture_mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) TransitionTexture(*texture, RESOURCE_STATE_COPY_DEST);
  m_Api.vkCmdCopyBufferToImage(BeginTransfer(), upload.Source, texture->GetVkImage(),
                               VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, 1, &region);
  if (upload.Staging) StagingBuffer::Retire(std::move(upload.Staging));
}

void DeviceContextVkImpl::CopyTexture(ITexture* source_texture, uint32_t source_mip, uint32_t source_slice,
                                      ITexture* target_texture, uint32_t target_mip, uint32_t target_slice,
                                      RESOURCE_STATE_TRANSITION_MODE mode) {
  auto* source = As<TextureVkImpl>(source_texture);
  auto* target = As<TextureVkImpl>(target_texture);
  // The boxes start as large as can be, and ClipBox cuts them down to their mip levels.
  Box box{0, ~0u, 0, ~0u, 0, ~0u}, target_box = box;
  // The whole source level goes to the corner of the target level, which may be larger: 64x64 fits
  // into 128x128, but not the other way round. The order of the tests matters, as the last ones
  // read boxes that ClipBox has filled.
  const bool fits = source && target && !source->StagingBuffer() && HaveSameBlocks(*source, *target) &&
                    source_slice < source->ArraySize() && target_slice < target->ArraySize() &&
                    ClipBox(source->GetDesc(), source_mip, box) && ClipBox(target->GetDesc(), target_mip, target_box) &&
                    target_box.MaxX >= box.MaxX && target_box.MaxY >= box.MaxY && target_box.MaxZ >= box.MaxZ;
  if (!fits) {
    KIT_ERROR("no copy from texture \"%s\" to \"%s\"", source ? source->GetName() : "",
              target ? target->GetName() : "");
    return;
  }
  if (mode == RESOURCE_STATE_TRANSITION_MODE_TRANSITION) {
    TransitionTexture(*source, RESOURCE_STATE_COPY_SOURCE);
    TransitionTexture(*target, RESOURCE_STATE_COPY_DEST);
  }
  const VkCommandBuffer commands = BeginTransfer();
  if (target->StagingBuffer()) {
    // One plane at a time: the depth of a depth-stencil texture.
    VkBufferImageCopy region = GetCopyRegion(*source, source_mip, source_slice, box);
    // Vulkan allows a single aspect in a copy to a buffer, and HaveSameBlocks has compared sizes
    // for the depth plane.
    if (region.imageSubresource.aspectMask & VK_IMAGE_ASPECT_DEPTH_BIT) {
      region.imageSubresource.aspectMask = VK_IMAGE_ASPECT_DEPTH_BIT;
    }
    region.bufferOffset = target->GetStagingPlace(target_mip, target_slice).Offset;
    m_Api.vkCmdCopyImageToBuffer(commands, source->GetVkImage(), VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL,
                                 target->StagingBuffer(), 1, &region);
    // MapTextureSubresource waits for this fence value before it lets the processor read.
    target->WrittenBy = m_Recording;
    // For the processor, and for the next copy.
    StateAccess next = GetStateAccess(RESOURCE_STATE_COPY_DEST);
    // Waiting for the fence alone does not make the writes visible to the processor, hence the
    // host stage. The copy stage stays in as well, because TransitionTexture skips staging
    // textures and nothing else would put two copies into the same memory in order.
    const StateAccess copied = next;
    next.Stages |= VK_PIPELINE_STAGE_2_HOST_BIT;
    next.Access |= VK_ACCESS_2_HOST_READ_BIT;
    AddMemoryBarrier(copied, next);
    return;
  }
  VkImageCopy region{};
  region.srcSubresource = {source->Aspects(), source_mip, source_slice, 1};
  region.dstSubresource = {target->Aspects(), target_mip, target_slice, 1};
  // Both boxes begin at zero, so the upper bounds are the extent.
  region.extent = {box.MaxX, box.MaxY, box.MaxZ};
  m_Api.vkCmdCopyImage(commands, source->GetVkImage(), VK_IMAGE_LAYOUT_TRANSFER_SRC_OPTIMAL, target->GetVkImage(),
                       VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, 1, &region);
}

bool DeviceContextVkImpl::MapTextureSubresource(ITexture* mapped_texture, uint32_t mip_level, uint32_t slice,
                                                MAP_TYPE type, MappedTextureSubresource& mapped) {
  auto* texture = As<TextureVkImpl>(mapped_texture);
  if (!texture || !texture->StagingBuffer() || type != MAP_READ || mip_level >= texture->GetDesc().MipLevels ||
      slice >= texture->ArraySize()) {
    KIT_ERROR("only staging textures can be mapped, for reading");
    return false;
  }
  // The copy may still be in the open command buffer, whose fence value would never be reached by
  // waiting. With WrittenBy and m_Recording both at 9 it is flushed first; with WrittenBy at 7 it
  // has been handed over already and waiting is enough.
  if (texture->WrittenBy == m_Recording) Flush();
  m_Device->Queue().Wait(texture->WrittenBy);
  // On a lost device the copy may never have finished, so no pointer is given out and mapped stays
  // untouched.
  if (m_Device->Vulkan().IsLost()) return false;
  const TextureVkImpl::Place place = texture->GetStagingPlace(mip_level, slice);
  mapped = {texture->StagingMemory() + place.Offset, place.Stride, place.DepthStride};
  return true;
}

}  // namespace Diligent
