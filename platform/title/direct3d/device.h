// The title's Direct3D device and objects in guest memory, as the console's library lays them out.
#pragma once

#include <cstddef>

#include "platform/title/direct3d/registers.h"
#include "platform/title/guest/big_endian.h"

namespace title::d3d {

struct FetchConstant {
  U32 words[6];  // one texture, or three vertex streams of two words
};

struct Resource {  // what textures, surfaces and buffers begin with
  U32 kind;
  U32 references;
  U32 fence;  // the GPU has done with it when this fence has passed
  U8 reserved[0x0C];
};

struct Buffer {  // vertices or indices
  Resource resource;
  U32 address;
  U32 size;
  U32 index_size;  // 2 or 4
};
static_assert(offsetof(Resource, fence) == 8 && offsetof(Buffer, address) == 0x18 && offsetof(Buffer, size) == 0x1C);

struct Texture {
  Resource resource;
  U32 reserved_18;
  FetchConstant fetch;
  U32 size;  // of its memory
};
static_assert(offsetof(Texture, fetch) == 0x1C);

struct Surface {
  Resource resource;
  U32 info;         // pitch, samples
  U32 target_info;  // place in the GPU's own memory, format
  U32 reserved_20;
  U32 size;  // width - 1 from bit 18, height - 1 from bit 3
  uint32_t width() const { return (size >> 18) + 1; }
  uint32_t height() const { return ((size >> 3) & 0x7FFF) + 1; }
};
static_assert(offsetof(Surface, info) == 0x18 && offsetof(Surface, size) == 0x24);

struct VertexElement {
  U32 stream;
  U32 offset;  // in words
  U32 format;  // of the vertex fetch
};
struct VertexDeclaration {
  U32 count;
  VertexElement elements[8];
};

constexpr uint32_t kShaderVariants = 24;
struct Shader {
  U32 is_pixel;
  U32 microcode;  // in physical memory
  U32 size;       // in words
  U32 registers;  // temporary ones
  // A vertex shader's fetches are rewritten for each declaration and stride that it is used with.
  struct Variant {
    U32 declaration;
    U32 strides;  // of streams 0 and 1
    U32 microcode;
  } variants[kShaderVariants];
  U32 next_variant;
};

struct Query {
  U32 device;
  U32 result;  // physical: the count of samples at the end; that of the beginning lies 0x20 bytes behind it
  U32 fence;   // of its end
};

// Blocks of the GPU's registers that the device keeps copies of. A changed block goes into the next draw's packets.
struct RegisterBlock {
  uint16_t offset;  // in the device
  uint16_t first;
  uint16_t count;
};
constexpr RegisterBlock kRegisterBlocks[] = {{0x2880, 0x2000, 16}, {0x28CC, 0x2100, 21}, {0x2920, 0x2180, 5},
                                             {0x2934, 0x2200, 12}, {0x2964, 0x2280, 21}, {0x29B8, 0x2300, 38},
                                             {0x2A50, 0x2380, 8}};

constexpr uint32_t kSegments = 4;
constexpr uint32_t kSegmentSize = 0x80000;
constexpr uint32_t kRingDwords = 0x4000;
constexpr uint32_t kUserDataSize = 0x400000;  // vertices handed over with draw calls
constexpr uint32_t kMostTiles = 4;

// Other ways than the usual ones to hand the state of a draw to the GPU.
enum PacketStyle : uint32_t {
  kShadersInPlace = 1,       // the microcode stands in the packet
  kConstantsFromMemory = 2,  // the GPU loads them
  kRegistersByIndex = 4,
  kStateInBuffer = 8,  // that the command buffer runs
};

struct Device {
  U64 vertex_constants_dirty;  // bit 63 - k: constants 4k to 4k + 3
  U64 pixel_constants_dirty;
  U32 register_blocks_dirty;  // bit k: block k
  U32 other_dirty;            // kBoolConstants..., below
  U64 fetch_constants_dirty;  // bit 31 - k: constant k
  U8 reserved_20[0x10];
  U32 write;        // address of the last word written
  U32 segment_end;  // the last word that may be written
  U32 kicked;       // everything before this address is with the GPU
  U32 segment;      // its number
  U32 segments[kSegments];
  U32 segment_fences[kSegments];  // the GPU has left the segment when it has passed
  U32 ring;
  U32 ring_write;    // index of the next word
  U32 fence_memory;  // {last fence passed, ring's read index}
  U32 next_fence;
  U32 user_data;
  U32 user_data_used;
  U32 user_half;       // the half of it in use
  U32 user_fences[2];  // the GPU has left the half when it has passed
  U32 frame_fences[2];
  U32 frames;       // presented
  U32 blank_event;  // set at every vertical blank
  U32 blanks;
  U32 command_interrupts;
  U32 packet_styles;
  U32 tile_count;  // of the pass that is being drawn; 0: none is
  U32 tiling_start;
  I32 tiles[kMostTiles][4];
  U8 reserved_E8[0x480 - 0xE8];
  FetchConstant fetch[32];
  F32 vertex_constants[256][4];
  F32 pixel_constants[256][4];
  U32 bool_constants[8];
  U32 loop_constants[32];
  U8 registers[0x2ABC - 0x2820];  // see kRegisterBlocks
  U32 flags;
  U8 reserved_2AC0[0x2E30 - 0x2AC0];
  U32 vertex_declaration;
  U8 reserved_2E34[0x309C - 0x2E34];
  U32 indices;
  U32 render_targets[4];
  U32 depth_stencil;
  U32 streams[16];
  U8 reserved_30F4[0x3108 - 0x30F4];
  U32 textures[26];
  U8 reserved_3170[0x319C - 0x3170];
  U32 pixel_shader;
  U32 vertex_shader;
  U8 reserved_31A4[8];
  U32 predication;
  U32 strides[16];  // of the streams, in bytes
  U8 reserved_31F0[0x3484 - 0x31F0];
  U32 inline_end;  // of a draw whose vertices the game is about to write: the write pointer when they are complete
};
static_assert(offsetof(Device, write) == 0x30 && offsetof(Device, fetch) == 0x480);
static_assert(offsetof(Device, vertex_constants) == 0x780 && offsetof(Device, bool_constants) == 0x2780);
static_assert(offsetof(Device, flags) == 0x2ABC && offsetof(Device, vertex_declaration) == 0x2E30);
static_assert(offsetof(Device, indices) == 0x309C && offsetof(Device, depth_stencil) == 0x30B0);
static_assert(offsetof(Device, textures) == 0x3108 && offsetof(Device, pixel_shader) == 0x319C);
static_assert(offsetof(Device, predication) == 0x31AC && offsetof(Device, inline_end) == 0x3484);

enum OtherDirty : uint32_t { kBoolConstantsDirty = 1, kVertexShaderDirty = 2, kPixelShaderDirty = 4 };

// The device's copy of a register. What the game's render states compile to is a store into it.
inline uint32_t GetRegister(const Device& device, uint32_t number) {
  for (const RegisterBlock& block : kRegisterBlocks) {
    if (number < block.first || number >= block.first + block.count) continue;
    return *reinterpret_cast<const U32*>(reinterpret_cast<const uint8_t*>(&device) + block.offset +
                                         4 * (number - block.first));
  }
  return 0;
}
inline void SetRegister(Device& device, uint32_t number, uint32_t value) {
  uint32_t bit = 1;
  for (const RegisterBlock& block : kRegisterBlocks) {
    if (number >= block.first && number < block.first + block.count) {
      U32& copy =
          *reinterpret_cast<U32*>(reinterpret_cast<uint8_t*>(&device) + block.offset + 4 * (number - block.first));
      if (copy == value) return;
      copy = value;
      device.register_blocks_dirty |= bit;
      return;
    }
    bit <<= 1;
  }
}

}  // namespace title::d3d
