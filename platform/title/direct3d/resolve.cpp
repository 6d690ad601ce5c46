// Clears and resolves: both are copy draws of the GPU, out of its own memory into a texture, or into nowhere.
#include <algorithm>

#include "platform/title/direct3d/commands.h"

using namespace title;
using namespace title::d3d;

namespace {

constexpr uint32_t kRectangles = 8;
constexpr uint32_t kCopyMode = 6;
constexpr uint32_t kClearColour = 0x100, kClearDepth = 0x200, kCopyNothing = 3u << 20;
constexpr uint32_t kDepthSource = 4;

struct Rectangle {
  I32 left, top, right, bottom;
};

uint32_t PackColour(uint8_t* base, uint32_t address) {  // four floats to ARGB
  if (!address) return 0;
  const F32* colour = &At<F32>(base, address);
  const auto channel = [&](int i) { return static_cast<uint32_t>(std::clamp<float>(colour[i], 0, 1) * 255 + 0.5f); };
  return channel(3) << 24 | channel(0) << 16 | channel(1) << 8 | channel(2);
}

uint32_t PackDepth(double z, uint32_t stencil) {
  return static_cast<uint32_t>(std::clamp(z, 0.0, 1.0) * 0xFFFFFF) << 8 | (stencil & 0xFF);
}

struct Copy {
  uint32_t control = 0;  // source, samples, clears
  uint32_t destination = 0, pitch = 0, info = 0;
  uint32_t depth_clear = 0, colour_clear = 0;
};

void CopyRectangle(Frame& frame, uint32_t device_address, uint32_t rectangle, const Copy& copy) {
  Device& device = At<Device>(frame.base, device_address);
  const uint32_t surface = device.render_targets[0] ? device.render_targets[0] : device.depth_stencil;
  if (!surface) return;
  float right = static_cast<float>(At<Surface>(frame.base, surface).width());
  float bottom = static_cast<float>(At<Surface>(frame.base, surface).height()), left = 0, top = 0;
  if (rectangle) {
    const Rectangle& given = At<Rectangle>(frame.base, rectangle);
    left = static_cast<float>(given.left), top = static_cast<float>(given.top);
    right = static_cast<float>(given.right), bottom = static_cast<float>(given.bottom);
  }
  Commands commands(frame, device_address, 64);
  commands.Registers(0x2000,
                     device.render_targets[0] || device.depth_stencil ? At<Surface>(frame.base, surface).info : U32());
  commands.Registers(0x2208, kCopyMode);
  commands.Registers(0x2318, copy.control, copy.destination, copy.pitch, copy.info, 0, copy.depth_clear,
                     copy.colour_clear, copy.colour_clear);
  // The rectangle's corners stand in the command buffer.
  constexpr uint32_t kUserStreamFetch = 190, kCornerWords = 6;
  const uint32_t data = device.write + 4 * 6;
  commands.Packet(kSetConstants, kFetchConstants << 16 | kUserStreamFetch, Physical(data) | 3, 4 * kCornerWords | 2);
  commands.Word(PacketHeader(kNothing, kCornerWords));
  for (const float value : {left, top, right, top, right, bottom}) {
    uint32_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    commands.Word(bits);
  }
  commands.Packet(kDrawDirect, kRectangles | 2u << 6 | 3u << 16);
  // The next draw sets its own state again.
  device.register_blocks_dirty |= 1u | 8u;
  device.fetch_constants_dirty |= 1;
}

void ResolveTo(Frame& frame, uint32_t device, uint32_t flags, uint32_t rectangle, uint32_t texture, uint32_t slice,
               uint32_t colour, double z, uint32_t stencil) {
  const FetchConstant& fetch = At<Texture>(frame.base, texture).fetch;
  const uint32_t height = (fetch.words[2] >> 13 & 0x1FFF) + 1, format = fetch.words[1] & 0x3F;
  Copy copy;
  copy.control = (flags & 0x3F7) | 1u << 20;  // converting
  copy.destination = fetch.words[1] & 0x1FFFF000;
  copy.pitch = (fetch.words[0] >> 22 & 0x1FF) * 32 | height << 16;
  const bool blue_first = (fetch.words[3] >> 1 & 7) == 2;
  copy.info = 2 | slice << 4 | format << 7 | (blue_first ? 1u << 24 : 0);
  copy.depth_clear = PackDepth(z, stencil);
  copy.colour_clear = PackColour(frame.base, colour);
  CopyRectangle(frame, device, rectangle, copy);
  At<Texture>(frame.base, texture).resource.fence = At<Device>(frame.base, device).next_fence;
}

}  // namespace

DIRECT3D_FUNCTION(ClearF) {
  const uint32_t device = context.r3.u32, flags = context.r4.u32, rectangle = context.r5.u32;
  Copy copy;
  copy.colour_clear = PackColour(base, context.r6.u32);
  copy.depth_clear = PackDepth(context.f[1], context.r8.u32);
  Frame frame(context, base);
  for (uint32_t target = 0; target < 4; ++target) {
    if (!(flags >> target & 1)) continue;
    copy.control = target | kClearColour | kCopyNothing;
    CopyRectangle(frame, device, rectangle, copy);
  }
  if (!(flags & 0x30)) return;
  copy.control = kDepthSource | kClearDepth | kCopyNothing;
  CopyRectangle(frame, device, rectangle, copy);
}

DIRECT3D_FUNCTION(Clear) {
  const uint32_t device = context.r3.u32, count = context.r4.u32, rectangles = context.r5.u32, flags = context.r6.u32,
                 colour = context.r7.u32, stencil = context.r9.u32;
  const double z = context.f[1];
  Frame frame(context, base, 16);
  F32* const parts = &frame.LocalAs<F32>();
  for (uint32_t i = 0; i < 4; ++i) parts[i] = static_cast<float>(colour >> (i == 3 ? 24 : 16 - 8 * i) & 0xFF) / 255.0f;
  for (uint32_t i = 0; i < std::max(count, 1u); ++i) {
    frame.Call(ClearF, device, flags, count ? rectangles + 16 * i : 0, frame.Local(), z, stencil);
  }
}

DIRECT3D_FUNCTION(Resolve) {
  const uint32_t device = context.r3.u32, flags = context.r4.u32, rectangle = context.r5.u32, texture = context.r6.u32,
                 slice = context.r9.u32, colour = context.r10.u32;
  const double z = context.f[1];
  Frame frame(context, base);
  ResolveTo(frame, device, flags, rectangle, texture, slice, colour, z, 0);
}

// The title's tiled pictures fit into one tile, so there is nothing to repeat.
DIRECT3D_FUNCTION(BeginTiling) {
  const uint32_t device = context.r3.u32, flags = context.r4.u32, colour = context.r7.u32, stencil = context.r9.u32;
  const double z = context.f[1];
  Frame frame(context, base);
  if (flags & 0x3F) frame.Call(ClearF, device, flags & 0x3F, 0, colour, z, stencil);
  Commands(frame, device, 2).Packet(kNothing, 0);
}

DIRECT3D_FUNCTION(EndTiling) {
  const uint32_t device = context.r3.u32, flags = context.r4.u32, rectangle = context.r5.u32, texture = context.r6.u32,
                 colour = context.r7.u32, stencil = context.r9.u32;
  const double z = context.f[1];
  Frame frame(context, base);
  if (texture) ResolveTo(frame, device, flags, rectangle, texture, 0, colour, z, stencil);
  Commands(frame, device, 2).Packet(kNothing, 0);
}
