// Clears and resolves: both are copy draws of the GPU, out of its own memory into a texture, or into nowhere.
#include <algorithm>
#include <bit>

#include "platform/title/direct3d/commands.h"

using namespace title;
using namespace title::d3d;

namespace {

constexpr uint32_t kRectangles = 8;
constexpr uint32_t kCopyMode = 6;
constexpr uint32_t kClearColour = 0x100, kClearDepth = 0x200, kConverting = 1u << 20, kCopyNothing = 3u << 20;
constexpr uint32_t kDepthSource = 4;

struct Point {
  I32 x, y;
};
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
  int32_t moved_x = 0, moved_y = 0;  // where a pixel of the surface goes in the texture
};

uint32_t SourceOf(const Device& device, uint32_t flags) {  // a surface
  return (flags & 7) < kDepthSource ? device.render_targets[flags & 3] : device.depth_stencil;
}
uint32_t TargetRegister(uint32_t control) {
  const uint32_t source = control & 7;
  return source == kDepthSource ? kDepthInfo : source == 0 ? kColourInfo : kDepthInfo + source;
}

void CopyRectangle(Frame& frame, uint32_t device_address, uint32_t surface_address, uint32_t rectangle,
                   const Copy& copy) {
  if (!surface_address) return;
  Device& device = At<Device>(frame.base, device_address);
  const Surface& surface = At<Surface>(frame.base, surface_address);
  int32_t left = 0, top = 0, right = static_cast<int32_t>(surface.width()),
          bottom = static_cast<int32_t>(surface.height());
  if (rectangle) {
    const Rectangle& given = At<Rectangle>(frame.base, rectangle);
    left = given.left, top = given.top, right = given.right, bottom = given.bottom;
  }
  Commands commands(frame, device_address, 64);
  commands.Registers(kSurfaceInfo, surface.info);
  commands.Registers(TargetRegister(copy.control), surface.target_info);
  commands.Registers(kMode, kCopyMode);
  // The corners are those in the texture: the window's offset leads from there to the surface.
  commands.Registers(kWindowOffset, WindowOffset(-copy.moved_x, -copy.moved_y));
  commands.Registers(kCopyControl, copy.control, copy.destination, copy.pitch, copy.info, 0, copy.depth_clear,
                     copy.colour_clear, copy.colour_clear);
  // They stand in the command buffer.
  constexpr uint32_t kUserStreamFetch = 190, kCornerWords = 6;
  const uint32_t data = device.write + 4 * 6;
  commands.Packet(kSetConstants, kFetchConstants << 16 | kUserStreamFetch, Physical(data) | 3, 4 * kCornerWords | 2);
  commands.Word(PacketHeader(kNothing, kCornerWords));
  left += copy.moved_x, right += copy.moved_x, top += copy.moved_y, bottom += copy.moved_y;
  for (const int32_t place : {left, top, right, top, right, bottom}) {
    const float value = static_cast<float>(place);
    uint32_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    commands.Word(bits);
  }
  commands.Packet(kDrawDirect, kRectangles | 2u << 6 | 3u << 16);
  commands.Registers(kWindowOffset, 0);
  // The next draw sets its own state again.
  device.register_blocks_dirty |= 1u | 8u;
  device.fetch_constants_dirty |= 1;
}

// Which samples of a pixel are read: one that the flags name, or the average of all.
uint32_t SampleSelection(const Surface& surface, uint32_t flags) {
  constexpr uint32_t kAverages[] = {0, 4, 6, 6};
  const uint32_t named = flags >> 4 & 15;
  return named ? static_cast<uint32_t>(std::countr_zero(named)) : kAverages[surface.info >> 16 & 3];
}

struct ResolveRequest {
  uint32_t flags, rectangle, texture, point, slice, colour;
  double z;
  uint32_t stencil;
};

void ResolveTo(Frame& frame, uint32_t device, const ResolveRequest& request) {
  const uint32_t surface = SourceOf(At<Device>(frame.base, device), request.flags);
  if (!surface) return;
  Texture& texture = At<Texture>(frame.base, request.texture);
  const FetchConstant& fetch = texture.fetch;
  const uint32_t height = (fetch.words[2] >> 13 & 0x1FFF) + 1, format = fetch.words[1] & 0x3F;
  const uint32_t byte_order = fetch.words[1] >> 6 & 3, exponent = request.flags >> 26;
  const bool blue_first = (fetch.words[3] >> 1 & 7) == 2;
  Copy copy;
  copy.control = (request.flags & (7 | kClearColour | kClearDepth)) | kConverting |
                 SampleSelection(At<Surface>(frame.base, surface), request.flags) << 4;
  copy.destination = fetch.words[1] & 0x1FFFF000;
  copy.pitch = (fetch.words[0] >> 22 & 0x1FF) * 32 | height << 16;
  copy.info = byte_order | request.slice << 4 | format << 7 | exponent << 16 | (blue_first ? 1u << 24 : 0);
  copy.depth_clear = PackDepth(request.z, request.stencil);
  copy.colour_clear = PackColour(frame.base, request.colour);
  if (request.point) {
    const Point& point = At<Point>(frame.base, request.point);
    const Rectangle* const source = request.rectangle ? &At<Rectangle>(frame.base, request.rectangle) : nullptr;
    copy.moved_x = point.x - (source ? source->left : I32());
    copy.moved_y = point.y - (source ? source->top : I32());
  }
  CopyRectangle(frame, device, surface, request.rectangle, copy);
  texture.resource.fence = At<Device>(frame.base, device).next_fence;
}

}  // namespace

DIRECT3D_FUNCTION(ClearF) {
  const uint32_t address = context.r3.u32, flags = context.r4.u32, rectangle = context.r5.u32;
  const Device& device = At<Device>(base, address);
  Copy copy;
  copy.colour_clear = PackColour(base, context.r6.u32);
  copy.depth_clear = PackDepth(context.f[1], context.r8.u32);
  Frame frame(context, base);
  for (uint32_t target = 0; target < 4; ++target) {
    if (!(flags >> target & 1)) continue;
    copy.control = target | kClearColour | kCopyNothing;
    CopyRectangle(frame, address, device.render_targets[target], rectangle, copy);
  }
  if (!(flags & 0x30)) return;
  copy.control = kDepthSource | kClearDepth | kCopyNothing;
  CopyRectangle(frame, address, device.depth_stencil, rectangle, copy);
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
  const uint32_t device = context.r3.u32;
  const ResolveRequest request = {context.r4.u32,  context.r5.u32, context.r6.u32, context.r7.u32, context.r9.u32,
                                  context.r10.u32, context.f[1],   0};
  Frame frame(context, base);
  ResolveTo(frame, device, request);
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
  if (texture) ResolveTo(frame, device, {flags, rectangle, texture, 0, 0, colour, z, stencil});
  Commands(frame, device, 2).Packet(kNothing, 0);
}
