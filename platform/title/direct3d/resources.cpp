// Access to the memory of buffers and textures, and occlusion queries.
#include "platform/title/direct3d/commands.h"

using namespace title;
using namespace title::d3d;

namespace {

// The game writes a buffer only when the GPU has done with it.
void Lock(PPCContext& context, uint8_t* base) {
  const uint32_t address = context.r3.u32, offset = context.r4.u32, result = context.r6.u32;
  const Buffer& buffer = At<Buffer>(base, address);
  context.r3.u64 = buffer.address + offset;
  if (result) At<U32>(base, result) = context.r3.u32;
}

void Unlock(PPCContext& context, uint8_t* base) {
  const Buffer& buffer = At<Buffer>(base, context.r3.u32);
  Frame frame(context, base);
  frame.Call(FlushCpuRange, buffer.address, buffer.address + buffer.size);
}

constexpr uint32_t kSampleCountAddress = 0x2325, kBeginOffset = 0x20;

}  // namespace

// VertexBufferLock, VertexBufferUnlock, IndexBufferLock, IndexBufferUnlock
GUEST_FUNCTION(826749B8) { Lock(context, base); }
GUEST_FUNCTION(826739C8) { Unlock(context, base); }
GUEST_FUNCTION(82674A08) { Lock(context, base); }
GUEST_FUNCTION(82673A88) { Unlock(context, base); }

// TextureLock
GUEST_FUNCTION(82675D78) {
  context.r3.u64 = 0xA0000000 | (At<Texture>(base, context.r3.u32).fetch.words[1] & 0x1FFFF000);
}

// TextureUnlock
GUEST_FUNCTION(82674B88) {
  const Texture& texture = At<Texture>(base, context.r3.u32);
  const uint32_t start = 0xA0000000 | (texture.fetch.words[1] & 0x1FFFF000);
  Frame frame(context, base);
  frame.Call(FlushCpuRange, start, start + texture.size);
}

// FlushCpuRange: host processors keep their caches coherent.
GUEST_FUNCTION(8267BB58) {}

// QueryIssue
GUEST_FUNCTION(826646A0) {
  Query& query = At<Query>(base, context.r3.u32);
  const bool begins = context.r4.u32 & 2;
  Frame frame(context, base);
  Commands commands(frame, query.device, 8);
  commands.Registers(kSampleCountAddress, query.result + (begins ? kBeginOffset : 0));
  commands.Packet(kWriteSampleCount, 0x15);
  if (!begins) query.fence = commands.Fence();
}

// QueryGetData
GUEST_FUNCTION(82664928) {
  const Query& query = At<Query>(base, context.r3.u32);
  const uint32_t data = context.r4.u32, size = context.r5.u32;
  Frame frame(context, base);
  if (static_cast<int32_t>(frame.Call(PollGpu, query.device) - query.fence) < 0) {
    context.r3.u64 = 1;
    return;
  }
  const uint32_t samples = At<U32>(base, 0xA0000000 | query.result);
  if (data && size >= 8) {
    At<U64>(base, data) = samples;
  } else if (data && size >= 4) {
    At<U32>(base, data) = samples;
  }
  context.r3.u64 = 0;
}
