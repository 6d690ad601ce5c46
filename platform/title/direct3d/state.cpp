// Setters: they store into the device's copies and mark what has changed; the next draw writes the packets. Registers
// that the device has no copy of are written at once.
#include <algorithm>

#include "platform/title/direct3d/commands.h"

using namespace title;
using namespace title::d3d;

namespace {

constexpr uint32_t kCacheFlush = 0x16;  // event: what was drawn leaves the GPU's caches

// Vertex streams use the fetch constants from the last one down, three to a constant.
void SetVertexFetch(Device& device, uint32_t stream, uint32_t first_word, uint32_t second_word) {
  // A constant has six words, two to a stream. Stream 0 gets slot 95, the last pair of constant
  // 31; stream 15 gets slot 80, in constant 26. Textures use constants 0 to 25, so the two never
  // meet.
  const uint32_t slot = 95 - stream;
  FetchConstant& constant = device.fetch[slot / 3];
  constant.words[2 * (slot % 3)] = first_word;
  constant.words[2 * (slot % 3) + 1] = second_word;
  // Dirty bits count from the top: constant 0 is bit 31, constant 31 is bit 0.
  device.fetch_constants_dirty |= 1ull << (31 - slot / 3);
}

// Serves vertex and pixel constants alike; the member pointers choose the array and the dirty mask
// that belongs to it.
void SetShaderConstants(PPCContext& context, uint8_t* base, F32 (Device::*constants)[256][4], U64 Device::*dirty) {
  Device& device = At<Device>(base, context.r3.u32);
  // What lies past the last of the 256 constants is dropped: 10 from number 250 on become 6, and a
  // start of 256 or more leaves none.
  const uint32_t first = context.r4.u32, count = std::min(context.r6.u32, 256 - std::min(first, 256u));
  // Needed for the loop below too: with first and count both 0, the last index would wrap round to
  // 0xFFFFFFFF.
  if (count == 0) return;
  // The bytes are copied as they stand, 16 to a constant, with no conversion on the way.
  std::memmove((device.*constants)[first], guest::At(base, context.r5.u32), 16 * count);
  // One bit covers four constants, from the top down: constants 3 and 4 lie in groups 0 and 1 and
  // mark bits 63 and 62.
  for (uint32_t group = first / 4; group <= (first + count - 1) / 4; ++group) device.*dirty |= 1ull << (63 - group);
}

// Registers take floats as their bit pattern: 1.0f becomes 0x3F800000, not 1.
uint32_t AsBits(float value) {
  uint32_t bits;
  std::memcpy(&bits, &value, sizeof bits);
  return bits;
}

}  // namespace

DIRECT3D_FUNCTION(SetRenderTarget) {
  const uint32_t address = context.r3.u32, number = context.r4.u32 & 3, surface_address = context.r5.u32;
  Frame frame(context, base);
  // The event goes into the command buffer now, behind the draws to the old target, while the new
  // registers wait for the next draw.
  Commands(frame, address, 2).Packet(kEvent, kCacheFlush);
  Device& device = At<Device>(base, address);
  device.render_targets[number] = surface_address;
  // Taking a target away leaves its registers as they were; only the device's pointer becomes
  // null, which clears and resolves test.
  if (!surface_address) return;
  const Surface& surface = At<Surface>(base, surface_address);
  // All targets share this register, so the surface set last decides pitch and samples.
  SetRegister(device, kSurfaceInfo, surface.info);
  SetRegister(device, number == 0 ? kColourInfo : kDepthInfo + number, surface.target_info);
}

DIRECT3D_FUNCTION(SetDepthStencilSurface) {
  Device& device = At<Device>(base, context.r3.u32);
  device.depth_stencil = context.r4.u32;
  if (!device.depth_stencil) return;
  const Surface& surface = At<Surface>(base, device.depth_stencil);
  // Colour target 0 has the say over the shared surface register; the depth surface fills it only
  // when there is no such target.
  if (!device.render_targets[0]) SetRegister(device, kSurfaceInfo, surface.info);
  SetRegister(device, kDepthInfo, surface.target_info);
}

DIRECT3D_FUNCTION(SetViewport) {
  struct Viewport {
    U32 x, y, width, height;
    F32 near_z, far_z;
  };
  Device& device = At<Device>(base, context.r3.u32);
  const Viewport& viewport = At<Viewport>(base, context.r4.u32);
  const float half_width = 0.5f * static_cast<float>(viewport.width),
              half_height = 0.5f * static_cast<float>(viewport.height);
  // Pairs of scale and offset for x, y and z. The y scale is negative because rows count
  // downwards: 1280 by 720 at the origin with depths 0 to 1 gives 640, 640, -360, 360, 1, 0.
  const float values[] = {half_width,
                          static_cast<float>(viewport.x) + half_width,
                          -half_height,
                          static_cast<float>(viewport.y) + half_height,
                          viewport.far_z - viewport.near_z,
                          viewport.near_z};
  for (uint32_t i = 0; i < 6; ++i) SetRegister(device, kViewport + i, AsBits(values[i]));
}

// The device keeps no copy of these registers.
DIRECT3D_FUNCTION(SetScissorRect) {
  struct Rectangle {
    I32 left, top, right, bottom;
  };
  const uint32_t device = context.r3.u32;
  const Rectangle& rect = At<Rectangle>(base, context.r4.u32);
  // x goes into the lower half and y into the upper. Without the clamp a negative x would spill
  // over into y.
  const auto corner = [](int32_t x, int32_t y) {
    return static_cast<uint32_t>(std::clamp(x, 0, 8192)) | static_cast<uint32_t>(std::clamp(y, 0, 8192)) << 16;
  };
  Frame frame(context, base);
  Commands(frame, device, 4).Registers(kWindowScissor, corner(rect.left, rect.top), corner(rect.right, rect.bottom));
}

DIRECT3D_FUNCTION(SetVertexShader) {
  Device& device = At<Device>(base, context.r3.u32);
  // Setting the same shader again marks nothing, which spares the next draw the work.
  if (device.vertex_shader == context.r4.u32) return;
  device.vertex_shader = context.r4.u32;
  device.other_dirty |= kVertexShaderDirty;
}

DIRECT3D_FUNCTION(SetPixelShader) {
  Device& device = At<Device>(base, context.r3.u32);
  if (device.pixel_shader == context.r4.u32) return;
  device.pixel_shader = context.r4.u32;
  device.other_dirty |= kPixelShaderDirty;
}

DIRECT3D_FUNCTION(SetVertexDeclaration) {
  Device& device = At<Device>(base, context.r3.u32);
  if (device.vertex_declaration == context.r4.u32) return;
  device.vertex_declaration = context.r4.u32;
  // The declaration has no mark of its own: it shares that of the vertex shader, as a changed
  // stride does in SetStreamSource.
  device.other_dirty |= kVertexShaderDirty;
}

// A buffer that leaves the device gets the fence after which the game may write it.
DIRECT3D_FUNCTION(SetStreamSource) {
  const Frame frame(context, base);
  Device& device = At<Device>(base, context.r3.u32);
  const uint32_t stream = context.r4.u32 & 15, buffer_address = context.r5.u32, offset = context.r6.u32,
                 stride = context.r7.u32;
  const uint32_t previous = device.streams[stream];
  // Setting the same buffer again, perhaps at another offset, does not stamp it, since it stays in
  // use.
  if (previous && previous != buffer_address) {
    context.r28.u64 = previous;
    context.r11.u64 = device.next_fence;
    // The hook gets the fence in r11 and the buffer in r28. If it returns true, the store is
    // skipped; otherwise both values are read back from those registers.
    if (!VertexBufferFenceStampHook(context.r11, context.r28)) {
      At<Buffer>(base, context.r28.u32).resource.fence = context.r11.u32;
    }
  }
  device.streams[stream] = buffer_address;
  if (device.strides[stream] != stride) {
    device.strides[stream] = stride;
    device.other_dirty |= kVertexShaderDirty;
  }
  // Zeros replace the old address, so the constant no longer points to a buffer that has left.
  if (!buffer_address) return SetVertexFetch(device, stream, 0, 0);
  const Buffer& buffer = At<Buffer>(base, buffer_address);
  constexpr uint32_t kVertexData = 3, kReverseWords = 2;
  // The size is what remains behind the offset: 4096 bytes from 256 on leave 3840. Flags take the
  // lowest two bits of both words, so address and size should be multiples of 4.
  SetVertexFetch(device, stream, (Physical(buffer.address) + offset) | kVertexData,
                 (buffer.size - offset) | kReverseWords);
}

DIRECT3D_FUNCTION(SetIndices) {
  const Frame frame(context, base);
  Device& device = At<Device>(base, context.r3.u32);
  const uint32_t buffer = context.r4.u32, previous = device.indices;
  if (previous && previous != buffer) {
    context.r30.u64 = previous;
    context.r11.u64 = device.next_fence;
    if (!IndexBufferFenceStampHook(context.r11, context.r30)) {
      At<Buffer>(base, context.r30.u32).resource.fence = context.r11.u32;
    }
  }
  // Nothing is marked dirty here, unlike for streams: only the device's pointer changes.
  device.indices = buffer;
}

DIRECT3D_FUNCTION(SetTexture) {
  Device& device = At<Device>(base, context.r3.u32);
  // The remainder keeps samplers within constants 0 to 25, clear of the vertex streams behind
  // them.
  const uint32_t sampler = context.r4.u32 % 26, texture = context.r5.u32;
  device.textures[sampler] = texture;
  if (texture) {
    // This is a copy: a later change to the texture's own fetch constant has no effect here until
    // the texture is set again.
    device.fetch[sampler] = At<Texture>(base, texture).fetch;
  } else {
    device.fetch[sampler] = {};
  }
  device.fetch_constants_dirty |= 1ull << (31 - sampler);
}

DIRECT3D_FUNCTION(SetVertexShaderConstantF) {
  SetShaderConstants(context, base, &Device::vertex_constants, &Device::vertex_constants_dirty);
}

DIRECT3D_FUNCTION(SetPixelShaderConstantF) {
  SetShaderConstants(context, base, &Device::pixel_constants, &Device::pixel_constants_dirty);
}

DIRECT3D_FUNCTION(SetShaderGPRAllocation) {
  const uint32_t device = context.r3.u32, vertex_registers = context.r5.u32, pixel_registers = context.r6.u32;
  constexpr uint32_t kRegisterManagement = 0x0D00;
  Frame frame(context, base);
  // Vertex registers start at bit 4 and pixel registers at bit 12: 64 of each give 0x40400. The
  // packet is written at once, so it holds from this place in the commands on.
  Commands(frame, device, 2).Registers(kRegisterManagement, vertex_registers << 4 | pixel_registers << 12);
}
