/*
 * Gives new buffers and textures their first contents through staging memory. Each public Add
 * copies the caller's bytes into a staging buffer before it returns and sets the state that the
 * resource will have once filled, then queues an Upload under the mutex. Record takes the whole
 * list at once and writes barriers, copies and barriers again into one command buffer, after which
 * the staging buffers are retired. The box and row helpers work out where texels lie and how much
 * room they take, in whole blocks for compressed formats.
 */
#include "initial_uploads.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "formats.h"
#include "resource_state.h"

namespace Diligent {

std::unique_ptr<StagingBuffer> StagingBuffer::Create(RenderDeviceVkImpl& device, uint64_t size, const char* name) {
  std::unique_ptr<StagingBuffer> buffer(new StagingBuffer(device));
  buffer->m_Buffer = device.Memory().CreateBuffer(size, VK_BUFFER_USAGE_TRANSFER_SRC_BIT, MemoryUse::kUpload, name);
  return buffer->m_Buffer.Handle ? std::move(buffer) : nullptr;
}

StagingBuffer::~StagingBuffer() { m_Device.Memory().Destroy(m_Buffer); }

// The device reference is read before release() gives up the pointer. From then on the object
// belongs to nobody but the device and ends in its own Destroy().
void StagingBuffer::Retire(std::unique_ptr<StagingBuffer> buffer) {
  RenderDeviceVkImpl& device = buffer->m_Device;
  device.Retire(*buffer.release());
}

// Strides count in the source only; the target is filled without gaps. With a RowBytes of 40 and a
// Stride of 256, row 2 is read at 512 and written at 80.
void TexelRows::Pack(const TextureSubResData& source, uint8_t* target) const {
  const auto* data = static_cast<const uint8_t*>(source.pData);
  for (uint32_t slice = 0; slice < SliceCount; ++slice) {
    for (uint32_t row = 0; row < RowCount; ++row, target += RowBytes) {
      std::memcpy(target, data + slice * source.DepthStride + row * source.Stride, RowBytes);
    }
  }
}

// Rounds width and height up to whole blocks, while slices are counted singly. A box 10 texels
// wide in blocks of 4 has (10 + 3) / 4 = 3 blocks in a row, which is 24 bytes at 8 bytes a block.
TexelRows GetTexelRows(TEXTURE_FORMAT format, const Box& box) {
  const TextureFormatAttribs& attribs = GetTextureFormatAttribs(format);
  const auto blocks = [&](uint32_t texels) { return (texels + attribs.BlockSize - 1) / attribs.BlockSize; };
  return {uint64_t(blocks(box.MaxX - box.MinX)) * attribs.BlockBytes, blocks(box.MaxY - box.MinY), box.MaxZ - box.MinZ};
}

bool TakesTexels(const TextureVkImpl& texture) {
  return texture.GetDesc().SampleCount == 1 && std::has_single_bit(texture.Aspects());
}

// The box may already be partly cut when this returns false, so it is of no use then.
bool ClipBox(const TextureDesc& desc, uint32_t mip_level, Box& box) {
  if (mip_level >= desc.MipLevels) return false;
  // For other types ArraySizeOrDepth counts layers, which don't shrink with the mip level and are
  // no part of the box.
  const uint32_t depth = desc.Type == RESOURCE_DIM_TEX_3D ? desc.ArraySizeOrDepth : 1;
  const uint32_t block = GetTextureFormatAttribs(desc.Format).BlockSize;
  const auto clip = [&](uint32_t first, uint32_t& end, uint32_t size) {
    // An end inside the level must lie on a block border; one at or past the edge is cut to the
    // size, even in the middle of a block. With a size of 5 and blocks of 4, an end of 8 becomes
    // 5, 4 stays and 3 fails.
    if (end < size && end % block != 0) return false;
    end = std::min(end, size);
    return first % block == 0;
  };
  if (!clip(box.MinX, box.MaxX, std::max(desc.Width >> mip_level, 1u)) ||
      !clip(box.MinY, box.MaxY, std::max(desc.Height >> mip_level, 1u))) {
    return false;
  }
  box.MaxZ = std::min(box.MaxZ, std::max(depth >> mip_level, 1u));
  return box.MinX < box.MaxX && box.MinY < box.MaxY && box.MinZ < box.MaxZ;
}

// Covers one layer. bufferOffset is left for the caller, and the zero row length and image height
// tell Vulkan that rows lie without gaps, just as Pack writes them.
VkBufferImageCopy GetCopyRegion(const TextureVkImpl& texture, uint32_t mip_level, uint32_t slice, const Box& box) {
  VkBufferImageCopy region{};
  region.imageSubresource = {texture.Aspects(), mip_level, slice, 1};
  region.imageOffset = {int32_t(box.MinX), int32_t(box.MinY), int32_t(box.MinZ)};
  region.imageExtent = {box.MaxX - box.MinX, box.MaxY - box.MinY, box.MaxZ - box.MinZ};
  return region;
}

bool InitialUploads::Add(BufferVkImpl& buffer, const BufferData& data) {
  Upload upload;
  upload.Staging = StagingBuffer::Create(m_Device, data.DataSize, buffer.GetName());
  if (!upload.Staging) return false;
  std::memcpy(upload.Staging->Data(), data.pData, data.DataSize);
  upload.Buffer = &buffer;
  upload.Size = data.DataSize;
  // Only reading states are joined, so that they can hold together. The memory barrier that ends
  // Record makes the copied bytes visible to all of them.
  RESOURCE_STATE state = RESOURCE_STATE_COPY_SOURCE;
  const BIND_FLAGS bind = buffer.GetDesc().BindFlags;
  if (bind & BIND_VERTEX_BUFFER) state = state | RESOURCE_STATE_VERTEX_BUFFER;
  if (bind & BIND_INDEX_BUFFER) state = state | RESOURCE_STATE_INDEX_BUFFER;
  if (bind & BIND_UNIFORM_BUFFER) state = state | RESOURCE_STATE_CONSTANT_BUFFER;
  if (bind & BIND_SHADER_RESOURCE) state = state | RESOURCE_STATE_SHADER_RESOURCE;
  buffer.State = state;
  Add(std::move(upload));
  return true;
}

bool InitialUploads::Add(TextureVkImpl& texture, const TextureData& data) {
  const TextureDesc& desc = texture.GetDesc();
  const uint32_t expected = desc.MipLevels * texture.ArraySize();
  if (!TakesTexels(texture)) {
    KIT_ERROR("texture \"%s\" takes no texels from memory", texture.GetName());
    return false;
  }
  if (data.NumSubresources != expected) {
    KIT_ERROR("texture \"%s\": %u subresources of data in place of %u", texture.GetName(), data.NumSubresources,
              expected);
    return false;
  }
  Upload upload;
  upload.Texture = &texture;
  uint64_t size = 0;
  std::vector<TexelRows> rows;
  for (uint32_t i = 0; i < expected; ++i) {
    // Subresources come layer by layer, each with its mip levels in order. With 3 levels and 2
    // layers, index 4 is level 1 of layer 1.
    const uint32_t mip_level = i % desc.MipLevels;
    Box box{0, ~0u, 0, ~0u, 0, ~0u};
    // The result can be ignored: the level exists, the box starts at 0 and its ends are cut to the
    // level, so something is left.
    ClipBox(desc, mip_level, box);
    rows.push_back(GetTexelRows(desc.Format, box));
    const TextureSubResData& source = data.pSubResources[i];
    // A lone row is read at offset 0 whatever its Stride, so the stride matters only from the
    // second row on.
    if (!source.pData || (source.Stride < rows.back().RowBytes && rows.back().RowCount > 1)) {
      KIT_ERROR("texture \"%s\": no data for subresource %u, or too short a row", texture.GetName(), i);
      return false;
    }
    VkBufferImageCopy& region = upload.Regions.emplace_back(GetCopyRegion(texture, mip_level, i / desc.MipLevels, box));
    region.bufferOffset = size;
    // Rounds up to 16, so 40 bytes take 48. Each region then starts at a multiple of any block
    // size of 1, 2, 4, 8 or 16 bytes, as Vulkan asks of bufferOffset.
    size += (rows.back().Size() + 15) & ~15ull;
  }
  upload.Staging = StagingBuffer::Create(m_Device, size, texture.GetName());
  if (!upload.Staging) return false;
  // A second pass, since the staging buffer can be made only when the sizes of all subresources
  // are summed.
  for (uint32_t i = 0; i < expected; ++i) {
    rows[i].Pack(data.pSubResources[i], upload.Staging->Data() + upload.Regions[i].bufferOffset);
  }
  // Record goes by FinalState, because texture.State may have moved on by the time it runs.
  texture.State = upload.FinalState =
      desc.BindFlags & BIND_SHADER_RESOURCE ? texture.SampledState() : RESOURCE_STATE_COPY_DEST;
  Add(std::move(upload));
  return true;
}

void InitialUploads::Add(Upload upload) {
  std::lock_guard lock(m_Mutex);
  m_Uploads.push_back(std::move(upload));
  // Pairs with the acquire in IsEmpty, which looks at the flag without taking the lock.
  m_HasAny.store(true, std::memory_order_release);
}

// Leaves the list empty and clears the flag under one lock, so an Add that follows sets it again.
// The caller works on its own list, and other threads can go on adding meanwhile.
std::vector<InitialUploads::Upload> InitialUploads::Take() {
  std::lock_guard lock(m_Mutex);
  m_HasAny = false;
  return std::exchange(m_Uploads, {});
}

// Dropping the list frees its staging buffers at once, without Retire: no command buffer has used
// what is still queued.
void InitialUploads::Clear() { Take(); }

void InitialUploads::Record(VkCommandBuffer commands) {
  const VolkDeviceTable& api = m_Device.Api();
  std::vector<Upload> uploads = Take();
  std::vector<VkImageMemoryBarrier2> barriers;
  const auto submit_barriers = [&](const VkMemoryBarrier2* memory) {
    VkDependencyInfo dependency{VK_STRUCTURE_TYPE_DEPENDENCY_INFO};
    dependency.memoryBarrierCount = memory ? 1 : 0;
    dependency.pMemoryBarriers = memory;
    dependency.imageMemoryBarrierCount = uint32_t(barriers.size());
    dependency.pImageMemoryBarriers = barriers.data();
    api.vkCmdPipelineBarrier2(commands, &dependency);
  };
  for (const Upload& upload : uploads) {
    if (!upload.Texture) continue;
    // The old layout stays UNDEFINED and the source stage NONE: there is nothing to keep or to
    // wait for, as the copies fill every level and layer.
    VkImageMemoryBarrier2& barrier = barriers.emplace_back();
    barrier = {VK_STRUCTURE_TYPE_IMAGE_MEMORY_BARRIER_2};
    barrier.dstStageMask = VK_PIPELINE_STAGE_2_COPY_BIT;
    barrier.dstAccessMask = VK_ACCESS_2_TRANSFER_WRITE_BIT;
    barrier.newLayout = VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL;
    barrier.image = upload.Texture->GetVkImage();
    barrier.subresourceRange = {upload.Texture->Aspects(), 0, VK_REMAINING_MIP_LEVELS, 0, VK_REMAINING_ARRAY_LAYERS};
  }
  submit_barriers(nullptr);

  for (const Upload& upload : uploads) {
    if (upload.Texture) {
      api.vkCmdCopyBufferToImage(commands, upload.Staging->Handle(), upload.Texture->GetVkImage(),
                                 VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, uint32_t(upload.Regions.size()),
                                 upload.Regions.data());
    } else {
      const VkBufferCopy region{0, 0, upload.Size};
      api.vkCmdCopyBuffer(commands, upload.Staging->Handle(), upload.Buffer->Handle(), 1, &region);
    }
  }

  // The same barriers serve again: what they led to before the copies is now what they start from.
  for (VkImageMemoryBarrier2& barrier : barriers) {
    barrier.srcStageMask = barrier.dstStageMask;
    barrier.srcAccessMask = barrier.dstAccessMask;
    barrier.oldLayout = barrier.newLayout;
    barrier.dstStageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
    barrier.dstAccessMask = VK_ACCESS_2_MEMORY_READ_BIT | VK_ACCESS_2_MEMORY_WRITE_BIT;
  }
  // Only textures have a barrier, so these are counted apart from the uploads. For a buffer, a
  // texture and another texture, barriers 0 and 1 belong to uploads 1 and 2.
  size_t next = 0;
  for (const Upload& upload : uploads) {
    if (!upload.Texture) continue;
    barriers[next++].newLayout = GetStateAccess(upload.FinalState).Layout;
  }
  // One global barrier covers all the buffer copies, which need no change of layout.
  VkMemoryBarrier2 memory{VK_STRUCTURE_TYPE_MEMORY_BARRIER_2};
  memory.srcStageMask = VK_PIPELINE_STAGE_2_COPY_BIT;
  memory.srcAccessMask = VK_ACCESS_2_TRANSFER_WRITE_BIT;
  memory.dstStageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
  memory.dstAccessMask = VK_ACCESS_2_MEMORY_READ_BIT | VK_ACCESS_2_MEMORY_WRITE_BIT;
  submit_barriers(&memory);
  // Has to follow the copies, since the GPU reads the staging buffers only when it runs these
  // commands.
  for (Upload& upload : uploads) StagingBuffer::Retire(std::move(upload.Staging));
}

}  // namespace Diligent
