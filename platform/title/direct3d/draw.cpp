// Draw calls: the packets of everything that has changed, then the draw itself.
#include <algorithm>
#include <iterator>

#include "platform/title/direct3d/commands.h"

using namespace title;
using namespace title::d3d;

namespace {

constexpr uint32_t kStateWords = 0x1800;  // more than all state takes
constexpr uint32_t kNoIndices = 2u << 6, kIndicesInMemory = 0, kWideIndices = 1u << 11;
// `write` is the last word written, so the stream's packet takes the words at +4 to +16, the
// data's header the one at +20, and the data begins at +24.
constexpr uint32_t kInlineDataOffset =
    4 * 6;                                  // from the write pointer: behind the stream's packet and the data's header
// Streams take two words each and are numbered down from slot 95: 95 * 2 = 190, which is words 4
// and 5 of fetch constant 31. LinkVertexFetches counts the slots the same way.
constexpr uint32_t kUserStreamFetch = 190;  // the word of the fetch constants where stream 0 lies

// The values stand in the command buffer, where the GPU reads them as from any other place.
void WriteLoadedConstants(Device& device, Commands& commands, uint32_t target, const void* values, uint32_t count) {
  // The header makes the GPU step over the values, which the load packet then points back to.
  commands.Word(PacketHeader(kNothing, count));
  // Has to be taken before Copy moves the write pointer: it is the address of the first value.
  const uint32_t data = device.write + 4;
  commands.Copy(values, count);
  commands.Packet(kLoadConstants, Physical(data), target, count);
}

// One packet for each run of changed constants. Bit `top_bit` of the mask is constant group 0.
void WriteDirtyConstants(Device& device, Commands& commands, uint64_t mask, uint32_t top_bit, uint32_t groups,
                         ConstantKind kind, uint32_t first_word, uint32_t group_words, const void* values) {
  // With `top_bit` 63 and bits 63, 62 and 60 set, groups 0 and 1 go out in one packet and group 3
  // in another. At 16 words a group, the first carries 32 words.
  for (uint32_t group = 0; group < groups;) {
    uint32_t end = group;
    while (end < groups && (mask >> (top_bit - end) & 1)) ++end;
    if (end == group) {
      ++group;
      continue;
    }
    const uint32_t count = (end - group) * group_words;
    // The kind stands above bit 16, the offset in words below it. For the pixel constants, which
    // start at 0x400, group 2 gives 0x420.
    const uint32_t target = static_cast<uint32_t>(kind) << 16 | (first_word + group * group_words);
    const void* const changed = static_cast<const uint8_t*>(values) + 4 * group * group_words;
    if (device.packet_styles & kConstantsFromMemory) {
      WriteLoadedConstants(device, commands, target, changed, count);
    } else {
      commands.Word(PacketHeader(kSetConstants, 1 + count));
      commands.Word(target);
      commands.Copy(changed, count);
    }
    group = end;
  }
}

// The instructions that the microcode's execs name as fetches, by the flags of its control flow.
template <typename Visitor>
void VisitVertexFetches(U32* words, uint32_t count, Visitor visit) {
  // An instruction takes three words, and so does a pair of control flow entries. The entries come
  // first, so the lowest address that an exec names is where they end. `limit` shrinks to it as
  // the execs are found, which keeps instructions from being read as control flow.
  uint32_t limit = count / 3;
  for (uint32_t pair = 0; pair < limit; ++pair) {
    const uint32_t w0 = words[3 * pair], w1 = words[3 * pair + 1], w2 = words[3 * pair + 2];
    // Two entries of 48 bits share three words: the first has w0 and the low half of w1, the
    // second the high half of w1 and w2.
    const uint64_t flows[] = {w0 | static_cast<uint64_t>(w1 & 0xFFFF) << 32, w1 >> 16 | static_cast<uint64_t>(w2)
                                                                                            << 16};
    for (const uint64_t flow : flows) {
      // An entry holds the address in bits 0 to 11, the number of instructions in bits 12 to 14,
      // two flag bits for each instruction from bit 16 on, and the opcode in bits 44 to 47.
      const uint32_t opcode = flow >> 44 & 15, address = flow & 0xFFF, instructions = flow >> 12 & 7;
      // Opcodes 1 to 6, 13 and 14 go on as execs; the address bits of the others must not lower
      // `limit`.
      if (opcode == 0 || (opcode > 6 && opcode != 13 && opcode != 14)) continue;
      limit = std::min(limit, address);
      for (uint32_t j = 0; j < instructions; ++j) {
        // The lower flag bit marks a fetch, and zero in the low five bits of its first word a
        // vertex fetch. The bound on the address keeps the read within the microcode.
        if ((flow >> (16 + 2 * j) & 1) && address + j < count / 3 && (words[3 * (address + j)] & 31) == 0) {
          visit(words + 3 * (address + j));
        }
      }
    }
  }
}

// The archive's vertex shaders name elements of the declaration where a finished one has stream, format and offset.
void LinkVertexFetches(U32* words, uint32_t count, const VertexDeclaration& declaration, const U32* strides) {
  VisitVertexFetches(words, count, [&](U32* fetch) {
    // The element's number lies in the bits that the offset and stride overwrite below, so it has
    // to be read first, and the same words can't be linked a second time.
    const uint32_t number = fetch[2] >> 8 & 0x7FFFFF;
    const VertexElement& element = declaration.elements[std::min<uint32_t>(number, declaration.count - 1)];
    // Stream 0 gets slot 95, which is constant 31, third 2; stream 1 gets slot 94, which is
    // constant 31, third 1.
    const uint32_t slot = 95 - element.stream;
    fetch[0] = (fetch[0] & ~0x07F00000u) | slot / 3 << 20 | slot % 3 << 25;
    fetch[1] = (fetch[1] & ~0x003F0000u) | element.format << 16;
    // The top bit stays as it was. The stride goes in as words, so 32 bytes become 8.
    fetch[2] = (fetch[2] & 0x80000000u) | element.offset << 8 | strides[element.stream] / 4;
  });
}

// Gives the address of the vertex shader's microcode, linked for the current declaration and
// strides. A variant made earlier is used again if both match; the declaration is compared by its
// address, not its content. Otherwise a new copy is linked and entered in the table.
uint32_t LinkedMicrocode(Frame& frame, Device& device) {
  Shader& shader = At<Shader>(frame.base, device.vertex_shader);
  const uint32_t declaration = device.vertex_declaration, strides = device.strides[0] | device.strides[1] << 16;
  for (const Shader::Variant& variant : shader.variants) {
    // A microcode address of 0 marks an entry that has not been filled.
    if (variant.microcode && variant.declaration == declaration && variant.strides == strides) return variant.microcode;
  }
  // The variants' memory lies behind the archive's microcode.
  const uint32_t number = shader.next_variant, copy = shader.microcode + 4 * shader.size * (1 + number);
  // The entries are taken in turn, and the 25th variant replaces the first. For microcode of 100
  // words, variant 0 lies 400 bytes behind the original and variant 1 lies 800 bytes behind it.
  shader.next_variant = (number + 1) % kShaderVariants;
  // Linking destroys the element numbers, so each new variant starts from the archive's words,
  // which stay untouched.
  std::memcpy(guest::At(frame.base, copy), guest::At(frame.base, shader.microcode), 4 * shader.size);
  LinkVertexFetches(&At<U32>(frame.base, copy), shader.size, At<VertexDeclaration>(frame.base, declaration),
                    device.strides);
  Shader::Variant& variant = shader.variants[number];
  variant.declaration = declaration;
  variant.strides = strides;
  variant.microcode = copy;
  return copy;
}

void WriteShader(Frame& frame, const Device& device, Commands& commands, uint32_t kind, uint32_t microcode,
                 uint32_t size) {
  // The shader's kind shares a word with the address, which therefore needs its lowest bit clear.
  if (!(device.packet_styles & kShadersInPlace)) return commands.Packet(kLoadShader, Physical(microcode) | kind, size);
  commands.Word(PacketHeader(kShaderInPlace, 2 + size));
  commands.Word(kind);
  commands.Word(size);
  commands.Copy(guest::At(frame.base, microcode), size);
}

// Sends the changed shaders and sets the registers that depend on them. It has to run before
// WriteRegisters, so that these registers go out with the same draw.
void WriteShaders(Frame& frame, Device& device, Commands& commands) {
  constexpr uint32_t kVertex = 0, kPixel = 1;
  if (device.other_dirty & kVertexShaderDirty) {
    WriteShader(frame, device, commands, kVertex, LinkedMicrocode(frame, device),
                At<Shader>(frame.base, device.vertex_shader).size);
  }
  if ((device.other_dirty & kPixelShaderDirty) && device.pixel_shader) {
    const Shader& shader = At<Shader>(frame.base, device.pixel_shader);
    WriteShader(frame, device, commands, kPixel, shader.microcode, shader.size);
  }
  // The registers below depend on both shaders, so a change of either one sets them again.
  if (!(device.other_dirty & (kVertexShaderDirty | kPixelShaderDirty))) return;
  const uint32_t vertex_registers = At<Shader>(frame.base, device.vertex_shader).registers;
  const uint32_t pixel_registers = device.pixel_shader ? At<Shader>(frame.base, device.pixel_shader).registers : U32();
  // The register counts go in less one. With 5 for the vertex shader and 3 for the pixel shader,
  // the value is 0x30204. Without a pixel shader the count is raised to 1, as 0 - 1 would fill the
  // other bits.
  SetRegister(device, kProgramControl,
              (vertex_registers - 1) | (std::max(pixel_registers, 1u) - 1) << 8 | 1u << 16 | 1u << 17);
  constexpr uint32_t kColourAndDepth = 4, kDepthOnly = 5;
  SetRegister(device, kMode, device.pixel_shader ? kColourAndDepth : kDepthOnly);
}

void WriteRegisters(Device& device, Commands& commands) {
  for (size_t i = 0; i < std::size(kRegisterBlocks); ++i) {
    if (!(device.register_blocks_dirty >> i & 1)) continue;
    const RegisterBlock& block = kRegisterBlocks[i];
    if (device.packet_styles & kRegistersByIndex) {
      // The payload is one word longer than the block, for the number of its first register.
      // Blocks with an odd index take one opcode, those with an even index the other.
      commands.Word(PacketHeader(i % 2 ? kSetRegisters : kSetMoreRegisters, 1 + block.count));
      commands.Word(block.first);
    } else {
      // Here the header itself names the registers: block 0, 16 registers from 0x2000, gives
      // 0x000F2000.
      commands.Word(RegisterHeader(block.first, block.count));
    }
    commands.Copy(reinterpret_cast<const uint8_t*>(&device) + block.offset, block.count);
  }
  device.register_blocks_dirty = 0;
}

void WriteChanges(Frame& frame, Device& device, Commands& commands) {
  WriteShaders(frame, device, commands);
  WriteRegisters(device, commands);
  // 64 groups of 16 words cover the 256 constants of four floats. The pixel shader's follow at
  // word 256 * 4 = 0x400.
  WriteDirtyConstants(device, commands, device.vertex_constants_dirty, 63, 64, kFloatConstants, 0, 16,
                      device.vertex_constants);
  WriteDirtyConstants(device, commands, device.pixel_constants_dirty, 63, 64, kFloatConstants, 0x400, 16,
                      device.pixel_constants);
  WriteDirtyConstants(device, commands, device.fetch_constants_dirty, 31, 32, kFetchConstants, 0, 6, device.fetch);
  if (device.other_dirty & kBoolConstantsDirty) {
    // The 32 loop constants lie right behind the 8 words of bool constants in the device, so one
    // copy of 40 words takes both.
    commands.Word(PacketHeader(kSetConstants, 1 + 40));
    commands.Word(kBoolConstants << 16);
    commands.Copy(device.bool_constants, 40);
  }
  // Cleared once everything is written. What is marked after this, as WriteUserStream does, waits
  // for the next draw.
  device.vertex_constants_dirty = 0;
  device.pixel_constants_dirty = 0;
  device.fetch_constants_dirty = 0;
  device.other_dirty = 0;
}

void WriteState(Frame& frame, uint32_t device_address, Commands& commands) {
  Device& device = At<Device>(frame.base, device_address);
  if (!(device.packet_styles & kStateInBuffer)) return WriteChanges(frame, device, commands);
  // The buffer stands in a packet that does nothing.
  commands.Word(0);
  // `write` is now the address of the placeholder just written, which gets its header when the
  // length is known.
  const uint32_t header = device.write;
  WriteChanges(frame, device, commands);
  const uint32_t words = (device.write - header) / 4;
  if (words == 0) return;
  At<U32>(frame.base, header) = PacketHeader(kNothing, words);
  // The buffer begins behind the header, and the GPU runs it from here after stepping over it
  // above.
  commands.Packet(kRunBuffer, Physical(header + 4), words);
}

template <typename... Words>
void WriteDraw(const Device& device, Commands& commands, PacketOpcode opcode, Words... words) {
  // The mask and the predicated header go together: without known tiles the draw gets neither.
  const uint32_t tiles = device.predication;  // that the draw reaches; 0: it is not known
  if (tiles) commands.TwoRegisters(kBinMask, tiles, kBinMask + 1, 0);
  commands.Word(PacketHeader(opcode, sizeof...(words)) | (tiles ? kPredicated : 0));
  (commands.Word(static_cast<uint32_t>(words)), ...);
}

// The stride is part of the linked microcode, so a new one marks the vertex shader as changed.
// Callers do this before WriteState, which picks the matching variant.
void SetUserStride(Device& device, uint32_t stride) {
  if (device.strides[0] == stride) return;
  device.strides[0] = stride;
  device.other_dirty |= kVertexShaderDirty;
}

// Vertices that come with the call take the place of stream 0 for this one draw.
void WriteUserStream(Device& device, Commands& commands, uint32_t address, uint32_t size) {
  // Has to follow WriteState, whose packets may contain the game's own stream 0 in the same words.
  commands.Packet(kSetConstants, kFetchConstants << 16 | kUserStreamFetch, Physical(address) | 3, size | 2);
  // Bit 0 stands for constant 31, by the rule of 31 - k. Plain assignment loses nothing, because
  // WriteState has just cleared the mask.
  device.fetch_constants_dirty = 1;  // the constant of streams 0 to 2 goes out again with the next draw
}

// A place for `size` bytes that the GPU reads later. There are two halves: one is filled while the GPU reads the other.
uint32_t AllocateUserData(Frame& frame, uint32_t device_address, uint32_t size) {
  constexpr uint32_t kHalf = kUserDataSize / 2;
  Device& device = At<Device>(frame.base, device_address);
  // `size` must not exceed a half, 0x200000 bytes, as it is not tested again after the switch.
  if (device.user_data_used + size > kHalf) {
    // The fence marks the last use of the half being left. Kicking it lets the GPU work towards it
    // while the other half is filled.
    device.user_fences[device.user_half] = Commands(frame, device_address, 4).Fence();
    frame.Call(KickSegment, device_address);
    device.user_half = device.user_half ^ 1;
    // The half being entered may still be read by earlier draws, so its own fence has to pass
    // before it is filled anew.
    WaitForFence(frame, device_address, device.user_fences[device.user_half]);
    device.user_data_used = 0;
  }
  const uint32_t address = device.user_data + device.user_half * kHalf + device.user_data_used;
  // Rounds up to 64 bytes, so the next place starts on such a step from the half's beginning: 100
  // bytes take 128.
  device.user_data_used += (size + 63) & ~63u;
  return address;
}

}  // namespace

DIRECT3D_FUNCTION(DrawIndexedVertices) {
  const uint32_t address = context.r3.u32, type = context.r4.u32, base_vertex = context.r5.u32, first = context.r6.u32,
                 count = context.r7.u32;
  Device& device = At<Device>(base, address);
  Frame frame(context, base);
  // Room for the state and the draw is made at once, so the packets stay together in one segment.
  Commands commands(frame, address, kStateWords);
  // Set before WriteState, so that it goes out with this draw's registers.
  SetRegister(device, kFirstVertex, base_vertex);
  WriteState(frame, address, commands);
  const Buffer& indices = At<Buffer>(base, device.indices);
  const bool wide = indices.index_size == 4;
  constexpr uint32_t kReverseHalves = 1u << 30, kReverseWords = 2u << 30;
  // `first` counts indices and the address counts bytes: index 6 lies at +12 with two-byte
  // indices, at +24 with four-byte ones. The count shifted by 16 has room for at most 65535.
  WriteDraw(device, commands, kDraw, 0, type | kIndicesInMemory | (wide ? kWideIndices : 0) | count << 16,
            Physical(indices.address) + first * indices.index_size, count | (wide ? kReverseWords : kReverseHalves));
}

DIRECT3D_FUNCTION(DrawVertices) {
  const uint32_t address = context.r3.u32, type = context.r4.u32, first = context.r5.u32, count = context.r6.u32;
  Frame frame(context, base);
  Commands commands(frame, address, kStateWords);
  Device& device = At<Device>(base, address);
  SetRegister(device, kFirstVertex, first);
  WriteState(frame, address, commands);
  // Without indices the draw needs no address, and its start is given by kFirstVertex alone.
  WriteDraw(device, commands, kDrawDirect, type | kNoIndices | count << 16);
}

DIRECT3D_FUNCTION(DrawVerticesUP) {
  const uint32_t address = context.r3.u32, type = context.r4.u32, count = context.r5.u32, data = context.r6.u32,
                 stride = context.r7.u32;
  Device& device = At<Device>(base, address);
  Frame frame(context, base);
  // Comes before Commands makes its room, since it may write a fence of its own and even move on
  // to another segment.
  const uint32_t copy = AllocateUserData(frame, address, count * stride);
  // The draw reads the copy, so the game may change its vertices once the call returns.
  std::memcpy(guest::At(base, copy), guest::At(base, data), count * stride);
  Commands commands(frame, address, kStateWords);
  SetRegister(device, kFirstVertex, 0);
  SetUserStride(device, stride);
  WriteState(frame, address, commands);
  WriteUserStream(device, commands, copy, count * stride);
  WriteDraw(device, commands, kDrawDirect, type | kNoIndices | count << 16);
}

// The vertices' place lies in the command buffer itself. The game writes them, then moves the write
// pointer to the draw's end.
DIRECT3D_FUNCTION(BeginVertices) {
  const uint32_t address = context.r3.u32, type = context.r4.u32, count = context.r5.u32, stride = context.r6.u32;
  // Rounds up to whole words: 3 vertices of 6 bytes are 18 bytes and take 5 words.
  const uint32_t data_words = (count * stride + 3) / 4;
  Device& device = At<Device>(base, address);
  Frame frame(context, base);
  // The data's words are counted in, because the game fills them later and they have to lie in the
  // same segment as the draw.
  Commands commands(frame, address, kStateWords + data_words);
  SetRegister(device, kFirstVertex, 0);
  SetUserStride(device, stride);
  WriteState(frame, address, commands);
  // Worked out ahead, since the stream's packet has to name the place of data that follows it.
  const uint32_t data = device.write + kInlineDataOffset;
  WriteUserStream(device, commands, data, 4 * data_words);
  const uint32_t begin = device.write;
  commands.Word(PacketHeader(kNothing, data_words));
  // Leaves the gap for the vertices without writing to it, so that the draw's packet lands behind
  // it.
  device.write += 4 * data_words;
  WriteDraw(device, commands, kDrawDirect, type | kNoIndices | count << 16);
  device.inline_end = device.write;
  // Going back to the stream's packet keeps a kick at this point from handing over vertices that
  // are not written yet. Moving the pointer to `inline_end` completes the draw.
  device.write = begin;
  context.r3.u64 = data;
}

// Vertices, then indices.
DIRECT3D_FUNCTION(BeginIndexedVertices) {
  const uint32_t address = context.r3.u32, type = context.r4.u32, vertices = context.r6.u32, count = context.r7.u32,
                 stride = context.r9.u32;
  // Indices take two bytes each, so 5 of them are 10 bytes and fill 3 words.
  const uint32_t vertex_words = (vertices * stride + 3) / 4, index_words = (2 * count + 3) / 4;
  Device& device = At<Device>(base, address);
  Frame frame(context, base);
  Commands commands(frame, address, kStateWords + vertex_words + index_words);
  SetRegister(device, kFirstVertex, context.r5.u32);
  SetUserStride(device, stride);
  WriteState(frame, address, commands);
  const uint32_t data = device.write + kInlineDataOffset;
  WriteUserStream(device, commands, data, 4 * vertex_words);
  const uint32_t begin = device.write;
  // One packet spans both blocks, and the GPU steps over them together.
  commands.Word(PacketHeader(kNothing, vertex_words + index_words));
  device.write += 4 * (vertex_words + index_words);
  // The indices start behind the vertices' last whole word, so the game has to leave the same
  // padding when it writes them. Bit 30 is what DrawIndexedVertices sets for two-byte indices too.
  WriteDraw(device, commands, kDraw, 0, type | kIndicesInMemory | count << 16, Physical(data + 4 * vertex_words),
            count | 1u << 30);
  device.inline_end = device.write;
  device.write = begin;
  context.r3.u64 = data;
}
