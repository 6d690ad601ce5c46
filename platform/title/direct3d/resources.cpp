// Access to the memory of buffers and textures, and occlusion queries.
#include <algorithm>

#include "platform/title/direct3d/commands.h"
#include "platform/title/guest/memory_map.h"

using namespace title;
using namespace title::d3d;

namespace {

// A buffer that is still set has no fence yet for the draws that use it: the setters stamp it only
// when it is replaced.
bool IsSet(const Device& device, uint32_t buffer) {
  return device.indices == buffer ||
         std::ranges::any_of(device.streams, [=](uint32_t stream) { return stream == buffer; });
}

// The GPU may still read what the game is about to write: waits until it has done with it.
void WaitForResource(Frame& frame, uint32_t fence) {
  // The signed difference holds when the counter wraps: with 0xFFFFFFFF passed and a fence of 2 it
  // is -3, still behind.
  const auto is_behind = [&](uint32_t passed) { return static_cast<int32_t>(passed - fence) < 0; };
  // A fence of 0 means there is nothing to wait for, and the GPU is not even asked.
  if (fence == 0 || !is_behind(frame.Call(PollGpu, kDevice))) return;
  const Device& device = At<Device>(frame.base, kDevice);
  // The last fence written is next_fence - 1. A resource stamped with next_fence would otherwise
  // wait for a number that no command delivers.
  if (is_behind(device.next_fence - 1)) Commands(frame, kDevice, 4).Fence();  // it is not written yet
  // Commands have to be handed over before the wait, or the fence among them could not pass.
  frame.Call(KickSegment, kDevice);
  WaitForFence(frame, kDevice, fence);
}

void Lock(PPCContext& context, uint8_t* base) {
  const uint32_t address = context.r3.u32, offset = context.r4.u32, result = context.r6.u32;
  const Buffer& buffer = At<Buffer>(base, address);
  const Device& device = At<Device>(base, kDevice);
  Frame frame(context, base);
  // For a buffer in use the stamp is out of date, so the wait is for everything written so far.
  WaitForResource(frame, IsSet(device, address) ? device.next_fence : buffer.resource.fence);
  context.r3.u64 = buffer.address + offset;
  // The address is returned in r3 in any case; the place for a second copy may be null.
  if (result) At<U32>(base, result) = context.r3.u32;
}

void Unlock(PPCContext& context, uint8_t* base) {
  const Buffer& buffer = At<Buffer>(base, context.r3.u32);
  Frame frame(context, base);
  // The whole buffer is named, whatever part was locked.
  frame.Call(FlushCpuRange, buffer.address, buffer.address + buffer.size);
}

constexpr uint32_t kBeginOffset = 0x20;

}  // namespace

DIRECT3D_FUNCTION(VertexBufferLock) { Lock(context, base); }
DIRECT3D_FUNCTION(VertexBufferUnlock) { Unlock(context, base); }
DIRECT3D_FUNCTION(IndexBufferLock) { Lock(context, base); }
DIRECT3D_FUNCTION(IndexBufferUnlock) { Unlock(context, base); }

DIRECT3D_FUNCTION(TextureLock) {
  const Texture& texture = At<Texture>(base, context.r3.u32);
  Frame frame(context, base);
  WaitForResource(frame, texture.resource.fence);
  // The lower 12 bits of this word hold other fields, format and byte order among them, and are
  // masked off to leave the page address.
  context.r3.u64 = 0xA0000000 | (texture.fetch.words[1] & 0x1FFFF000);
}

DIRECT3D_FUNCTION(TextureUnlock) {
  const Texture& texture = At<Texture>(base, context.r3.u32);
  const uint32_t start = 0xA0000000 | (texture.fetch.words[1] & 0x1FFFF000);
  Frame frame(context, base);
  frame.Call(FlushCpuRange, start, start + texture.size);
}

// Host processors keep their caches coherent.
DIRECT3D_FUNCTION(FlushCpuRange) {}

DIRECT3D_FUNCTION(QueryIssue) {
  Query& query = At<Query>(base, context.r3.u32);
  const bool begins = context.r4.u32 & 2;
  Frame frame(context, base);
  Commands commands(frame, query.device, 8);
  commands.Registers(kSampleCountAddress, query.result + (begins ? kBeginOffset : 0));
  commands.Packet(kWriteSampleCount, 0x15);
  // Only the end of a query gets a fence, since that is what QueryGetData has to wait for.
  if (!begins) query.fence = commands.Fence();
}

DIRECT3D_FUNCTION(QueryGetData) {
  const Query& query = At<Query>(base, context.r3.u32);
  const uint32_t data = context.r4.u32, size = context.r5.u32;
  Frame frame(context, base);
  // Answers 1 at once while the GPU is behind, without waiting or touching the data. The count is
  // read only after the fence has passed.
  if (static_cast<int32_t>(frame.Call(PollGpu, query.device) - query.fence) < 0) {
    context.r3.u64 = 1;
    return;
  }
  const uint32_t samples = At<U32>(base, 0xA0000000 | query.result);
  // The size decides the width: 8 bytes or more get 64 bits, 4 to 7 get 32, fewer get nothing, and
  // the answer is still 0.
  if (data && size >= 8) {
    At<U64>(base, data) = samples;
  } else if (data && size >= 4) {
    At<U32>(base, data) = samples;
  }
  context.r3.u64 = 0;
}
