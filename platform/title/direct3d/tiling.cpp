// A picture that is larger than its surface. The commands between BeginTiling and EndTiling are written once; the GPU
// runs them again for every further tile, with the window moved on.
#include <algorithm>
#include <iterator>

#include "platform/title/direct3d/resolve.h"

using namespace title;
using namespace title::d3d;

namespace {

// Every run must find the same state: the first draw in it sets all.
void ForgetState(Device& device) {
  device.vertex_constants_dirty = device.pixel_constants_dirty = ~0ull;
  device.fetch_constants_dirty = 0xFFFFFFFF;
  // One bit for each block, all of them set: with 5 blocks this would be 0x1F.
  device.register_blocks_dirty = (1u << std::size(kRegisterBlocks)) - 1;
  device.other_dirty = kBoolConstantsDirty | kVertexShaderDirty | kPixelShaderDirty;
}

// The mask has one bit for each tile whose predicated packets are to run. The negative offset
// brings the tile's corner to the corner of the surface.
void SelectTiles(Frame& frame, uint32_t device, uint32_t mask, int32_t x, int32_t y) {
  Commands commands(frame, device, 8);
  commands.TwoRegisters(kBinSelect, mask, kBinSelect + 1, 0);
  commands.Registers(kWindowOffset, WindowOffset(-x, -y));
}
void SelectTile(Frame& frame, uint32_t device_address, uint32_t number) {
  const auto& tile = At<Device>(frame.base, device_address).tiles[number];
  SelectTiles(frame, device_address, 1u << number, tile[0], tile[1]);
}

}  // namespace

DIRECT3D_FUNCTION(BeginTiling) {
  const uint32_t address = context.r3.u32, flags = context.r4.u32, count = context.r5.u32, rectangles = context.r6.u32,
                 colour = context.r7.u32, stencil = context.r9.u32;
  const double z = context.f[1];
  Device& device = At<Device>(base, address);
  Frame frame(context, base);
  // A pass lies in one segment.
  if (device.segment_end - device.write < kSegmentSize / 2) frame.Call(NewSegment, address, 0);
  // A count of 0 is treated as one tile. The limit has to come before the copy below, which would
  // otherwise run past the device's array.
  device.tile_count = std::clamp(count, 1u, kMostTiles);
  std::memcpy(device.tiles, guest::At(base, rectangles), device.tile_count * sizeof device.tiles[0]);
  SelectTile(frame, address, 0);
  // The recorded part starts behind the selection of tile 0. If that were inside, every further
  // run would select tile 0 again.
  device.tiling_start = device.write + 4;
  ForgetState(device);
  // This clear is part of what is recorded, so it is repeated for each tile.
  if (flags & 0x3F) frame.Call(ClearF, address, flags & 0x3F, 0, colour, z, stencil);
}

DIRECT3D_FUNCTION(EndTiling) {
  const uint32_t address = context.r3.u32, flags = context.r4.u32, texture = context.r6.u32, colour = context.r7.u32,
                 stencil = context.r9.u32;
  const double z = context.f[1];
  Device& device = At<Device>(base, address);
  // The end is fixed before anything else is written; the commands below must not become part of
  // what is run again.
  const uint32_t start = device.tiling_start, end = device.write + 4, count = device.tile_count;
  device.tile_count = 0;
  Frame frame(context, base);
  for (uint32_t number = 0; number < count; ++number) {
    // The GPU has run tile 0 already when it gets here, as the commands stand in its way once.
    if (number > 0) {
      SelectTile(frame, address, number);
      Commands(frame, address, 4).Packet(kRunBuffer, Physical(start), (end - start) / 4);
    }
    const auto& tile = device.tiles[number];
    // On the surface each tile lies at the origin; its place in the picture is only where the
    // resolve puts it.
    const Box part = {0, 0, tile[2] - tile[0], tile[3] - tile[1]};
    if (texture) WriteResolve(frame, address, {flags, part, texture, tile[0], tile[1], 0, colour, z, stencil});
  }
  // All bits are set again, so predicated packets run whatever tile they belong to, and the window
  // is back at the origin.
  SelectTiles(frame, address, ~0u, 0, 0);
  ForgetState(device);
}

DIRECT3D_FUNCTION(SetPredication) { At<Device>(base, context.r3.u32).predication = context.r4.u32; }
