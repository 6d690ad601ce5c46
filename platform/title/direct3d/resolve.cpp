// Clears and resolves: both are copy draws of the GPU, out of its own memory into a texture, or into nowhere.
#include "platform/title/direct3d/resolve.h"

#include <algorithm>
#include <bit>

using namespace title;
using namespace title::d3d;

namespace {

constexpr uint32_t kRectangles = 8;
constexpr uint32_t kCopyMode = 6;
// The two clear bits have the same place in a resolve's flags and in the copy control, so
// WriteResolve passes them on unshifted.
constexpr uint32_t kClearColour = 0x100, kClearDepth = 0x200, kConverting = 1u << 20, kCopyNothing = 3u << 20;
// Sources 0 to 3 are the colour targets; from 4 on the depth surface is meant.
constexpr uint32_t kDepthSource = 4;

// Reads four 32-bit integers in a row, 16 bytes a rectangle. The address must not be null: callers
// test it first, since null means the whole surface to them.
Box BoxAt(uint8_t* base, uint32_t rectangle) {
  const I32* corners = &At<I32>(base, rectangle);
  return {corners[0], corners[1], corners[2], corners[3]};
}
Box AllOf(const Surface& surface) {
  return {0, 0, static_cast<int32_t>(surface.width()), static_cast<int32_t>(surface.height())};
}

// A null address gives 0. Channels are clamped and rounded to the nearest step: {1, 0.5, 0, 1}
// becomes 0xFFFF8000, as 127.5 rounds up to 0x80.
uint32_t PackColour(uint8_t* base, uint32_t address) {  // four floats to ARGB
  if (!address) return 0;
  const F32* colour = &At<F32>(base, address);
  const auto channel = [&](int i) { return static_cast<uint32_t>(std::clamp<float>(colour[i], 0, 1) * 255 + 0.5f); };
  return channel(3) << 24 | channel(0) << 16 | channel(1) << 8 | channel(2);
}

// Depth takes the upper 24 bits and is cut off, not rounded; stencil takes the lower 8. A z of 1
// with stencil 5 gives 0xFFFFFF05.
uint32_t PackDepth(double z, uint32_t stencil) {
  return static_cast<uint32_t>(std::clamp(z, 0.0, 1.0) * 0xFFFFFF) << 8 | (stencil & 0xFF);
}

struct Copy {
  uint32_t control = 0;  // source, samples, clears
  uint32_t destination = 0, pitch = 0, info = 0;
  uint32_t depth_clear = 0, colour_clear = 0;
};

// The depth register stands between the first colour target and the others: source 0 gives 0x2001,
// 1 gives 0x2003, 3 gives 0x2005.
uint32_t TargetRegister(uint32_t control) {
  const uint32_t source = control & 7;
  return source == kDepthSource ? kDepthInfo : source == 0 ? kColourInfo : kDepthInfo + source;
}

// The box is moved by the window's offset before the surface is read or cleared there.
void WriteCopy(Frame& frame, uint32_t device_address, const Surface& surface, const Box& box, const Copy& copy) {
  Device& device = At<Device>(frame.base, device_address);
  Commands commands(frame, device_address, 64);
  commands.Registers(kSurfaceInfo, surface.info);
  commands.Registers(TargetRegister(copy.control), surface.target_info);
  commands.Registers(kMode, kCopyMode);
  // These go into consecutive registers from kCopyControl on, so the order of the values is fixed.
  commands.Registers(kCopyControl, copy.control, copy.destination, copy.pitch, copy.info, 0, copy.depth_clear,
                     copy.colour_clear, copy.colour_clear);
  // The corners stand in the command buffer.
  constexpr uint32_t kUserStreamFetch = 190, kCornerWords = 6;
  // The write pointer stands on the last word written. Four words of the constant packet and one
  // header come first, so the corners begin at the sixth word, 24 bytes on. A packet added or
  // removed before the corners must change this number.
  const uint32_t data = device.write + 4 * 6;
  // Words 190 and 191 are the last pair of constant 31, which is also where SetVertexFetch puts
  // stream 0.
  commands.Packet(kSetConstants, kFetchConstants << 16 | kUserStreamFetch, Physical(data) | 3, 4 * kCornerWords | 2);
  // The corners are wrapped as the body of a packet that does nothing, so the GPU passes over them
  // instead of running them as commands.
  commands.Word(PacketHeader(kNothing, kCornerWords));
  // Three corners are enough for a rectangle; the draw below asks for three vertices of two floats
  // each.
  for (const int32_t place : {box.left, box.top, box.right, box.top, box.right, box.bottom}) {
    commands.Word(std::bit_cast<uint32_t>(static_cast<float>(place)));
  }
  commands.Packet(kDrawDirect, kRectangles | 2u << 6 | 3u << 16);
  // The next draw sets its own state again.
  device.register_blocks_dirty |= 1u | 8u;
  // Bit 0 stands for constant 31: the corners have replaced stream 0 there, and the next draw must
  // write the game's own stream back.
  device.fetch_constants_dirty |= 1;
}

void ClearSurface(Frame& frame, uint32_t device, uint32_t surface, uint32_t rectangle, const Copy& copy) {
  if (!surface) return;
  const Surface& cleared = At<Surface>(frame.base, surface);
  // Between BeginTiling and EndTiling a clear is written once and run for every tile under another
  // window offset. A box of the surface's size would miss later tiles: 512 rows moved up by 512
  // end at row 0. So the box covers the largest picture instead.
  const Box whole = At<Device>(frame.base, device).tile_count ? Box{0, 0, 8192, 8192} : AllOf(cleared);
  WriteCopy(frame, device, cleared, rectangle ? BoxAt(frame.base, rectangle) : whole, copy);
}

// Which samples of a pixel are read: one that the flags name, or the average of all.
uint32_t SampleSelection(const Surface& surface, uint32_t flags) {
  constexpr uint32_t kAverages[] = {0, 4, 6, 6};
  const uint32_t named = flags >> 4 & 15;
  // The lowest bit named wins: flags of 0x40 name 4, which selects sample 2. With none named, the
  // table turns the surface's sample setting into the average of its samples.
  return named ? static_cast<uint32_t>(std::countr_zero(named)) : kAverages[surface.info >> 16 & 3];
}

}  // namespace

// Takes the layout of the destination from the texture's fetch constant. Without a surface bound
// at the chosen source nothing is written, and the texture's fence stays as it was.
void title::d3d::WriteResolve(Frame& frame, uint32_t device_address, const ResolveRequest& request) {
  Device& device = At<Device>(frame.base, device_address);
  const uint32_t flags = request.flags;
  const uint32_t address = (flags & 7) < kDepthSource ? device.render_targets[flags & 3] : device.depth_stencil;
  if (!address) return;
  const Surface& surface = At<Surface>(frame.base, address);
  Texture& texture = At<Texture>(frame.base, request.texture);
  const FetchConstant& fetch = texture.fetch;
  // The height is stored less one: 719 stands for 720 rows.
  const uint32_t height = (fetch.words[2] >> 13 & 0x1FFF) + 1, format = fetch.words[1] & 0x3F;
  const uint32_t byte_order = fetch.words[1] >> 6 & 3, exponent = flags >> 26;
  const bool blue_first = (fetch.words[3] >> 1 & 7) == 2;
  Copy copy;
  // A clear flag in the request makes the same copy clear the surface as well.
  copy.control = (flags & (7 | kClearColour | kClearDepth)) | kConverting | SampleSelection(surface, flags) << 4;
  copy.destination = fetch.words[1] & 0x1FFFF000;
  // The pitch is stored in units of 32 pixels: 40 with a height of 720 gives 1280 | 720 << 16.
  copy.pitch = (fetch.words[0] >> 22 & 0x1FF) * 32 | height << 16;
  copy.info = byte_order | request.slice << 4 | format << 7 | exponent << 16 | (blue_first ? 1u << 24 : 0);
  copy.depth_clear = PackDepth(request.z, request.stencil);
  copy.colour_clear = PackColour(frame.base, request.colour);

  // The corners are those in the texture: the window's offset leads from there to the surface.
  const Box source = request.source.value_or(AllOf(surface));
  // With a source from column 100 and a destination at column 20, x is -80: the corners start at
  // 20, and the window offset of +80 leads back to column 100 of the surface.
  const int32_t x = request.x - source.left, y = request.y - source.top;
  Commands(frame, device_address, 2).Registers(kWindowOffset, WindowOffset(-x, -y));
  WriteCopy(frame, device_address, surface, {source.left + x, source.top + y, source.right + x, source.bottom + y},
            copy);
  // This ends at offset 0, not at the offset found before, so within a tiled picture the next tile
  // has to be selected anew, as EndTiling does.
  Commands(frame, device_address, 2).Registers(kWindowOffset, 0);
  // TextureLock waits for this fence, so the game does not touch the texture before the copy is
  // done.
  texture.resource.fence = device.next_fence;
}

// z comes in f1 but uses up the place of r7, so the stencil is in r8. Bits 0 to 3 of the flags
// choose colour targets, and each one gets a copy draw of its own.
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
    ClearSurface(frame, address, device.render_targets[target], rectangle, copy);
  }
  if (!(flags & 0x30)) return;
  copy.control = kDepthSource | kClearDepth | kCopyNothing;
  ClearSurface(frame, address, device.depth_stencil, rectangle, copy);
}

DIRECT3D_FUNCTION(Clear) {
  const uint32_t device = context.r3.u32, count = context.r4.u32, rectangles = context.r5.u32, flags = context.r6.u32,
                 colour = context.r7.u32, stencil = context.r9.u32;
  const double z = context.f[1];
  Frame frame(context, base, 16);
  F32* const parts = &frame.LocalAs<F32>();
  // Red, green, blue and alpha are taken from bits 16, 8, 0 and 24, the order that PackColour
  // reads: 0xFF800000 becomes about {0.5, 0, 0, 1}.
  for (uint32_t i = 0; i < 4; ++i) parts[i] = static_cast<float>(colour >> (i == 3 ? 24 : 16 - 8 * i) & 0xFF) / 255.0f;
  // A count of 0 still makes one pass, with a null rectangle, which clears the whole surface.
  for (uint32_t i = 0; i < std::max(count, 1u); ++i) {
    frame.Call(ClearF, device, flags, count ? rectangles + 16 * i : 0, frame.Local(), z, stencil);
  }
}

DIRECT3D_FUNCTION(Resolve) {
  const uint32_t device = context.r3.u32, rectangle = context.r5.u32, point = context.r7.u32;
  ResolveRequest request = {.flags = context.r4.u32,
                            .source = {},
                            .texture = context.r6.u32,
                            .slice = context.r9.u32,
                            .colour = context.r10.u32,
                            .z = context.f[1]};
  if (rectangle) request.source = BoxAt(base, rectangle);
  // Without a point the picture goes to the texture's upper left corner.
  if (point) request.x = At<I32>(base, point), request.y = At<I32>(base, point + 4);
  Frame frame(context, base);
  WriteResolve(frame, device, request);
}
