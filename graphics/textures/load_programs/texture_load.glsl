// Reads blocks of one level of a guest texture, puts their bytes in order and writes what the host can copy from.
//
// In front of this text stand tiled_address.glsl and a row of programs.inc: SOURCE_BYTES, BLOCKS_PER_THREAD,
// TARGET_BYTES, ROWS, and the name of the conversion.

layout(local_size_x = 4, local_size_y = 32) in;

layout(push_constant) uniform XeTextureLoadConstants {
  uint flags;          // 1: tiled, 2: in three dimensions; from bit 2 on the byte order
  uint source_offset;  // bytes, within the view
  uint source_pitch;   // bytes of a linear row, blocks of a tiled one
  uint source_rows;    // of blocks, from one slice to the next
  uint width;          // blocks
  uint height;         // blocks
  uint depth;
  uint target_offset;  // bytes
  uint target_pitch;   // bytes
  uint texel_rows;
};

layout(std430, set = 0, binding = 0) writeonly buffer XeTextureLoadDest { uvec4 target[]; };
layout(std430, set = 1, binding = 0) readonly buffer XeTextureLoadSource { uvec2 source[]; };

const uint kSourceWords = SOURCE_BYTES * BLOCKS_PER_THREAD / 4;
const uint kTargetWords = TARGET_BYTES * BLOCKS_PER_THREAD / 4;
const uint kWordsPerBlock = (SOURCE_BYTES + 3) / 4;
uint words[kSourceWords];   // of the blocks, in the host's byte order
uint result[kTargetWords];  // a row of what they become

// Within two or four bytes, also across texels that are smaller.
uint SwapBytes(uint word) {
  const uint order = (flags >> 2) & 3u;
  if (order == 1u) return ((word & 0x00FF00FFu) << 8) | ((word >> 8) & 0x00FF00FFu);
  if (order == 2u) return (word << 24) | ((word & 0xFF00u) << 8) | ((word >> 8) & 0xFF00u) | (word >> 24);
  if (order == 3u) return (word << 16) | (word >> 16);
  return word;
}

uint BlockAddress(uint x, uint y, uint z) {
  const uint log2_bytes = uint(findMSB(SOURCE_BYTES));
  if ((flags & 1u) == 0u) return (z * source_rows + y) * source_pitch + x * SOURCE_BYTES;
  if ((flags & 2u) == 0u) return TiledOffset2D(x, y, source_pitch, log2_bytes);
  return TiledOffset3D(x, y, z, source_pitch, source_rows, log2_bytes);
}

// Eight bytes at a time: so many lie together in every order of blocks.
void ReadBlocks(uint x, uint y, uint z) {
  for (uint word = 0u; word < kSourceWords; word += 2u) {
    const uint byte_offset = word * 4u;
    const uint address = BlockAddress(x + byte_offset / SOURCE_BYTES, y, z) + byte_offset % SOURCE_BYTES;
    const uvec2 pair = source[(source_offset + address) >> 3];
    words[word] = SwapBytes(pair.x);
    words[word + 1u] = SwapBytes(pair.y);
  }
}

uint Texel16(uint index) { return (words[index >> 1] >> ((index & 1u) * 16u)) & 0xFFFFu; }
uint Pack(uvec4 rgba) { return rgba.r | (rgba.g << 8) | (rgba.b << 16) | (rgba.a << 24); }

// Components of n bits in 8 or 16, by repeating their upper bits.
uint Widen5(uint value) { return (value << 3) | (value >> 2); }
uint Widen6(uint value) { return (value << 2) | (value >> 4); }
uint Widen10(uint value) { return (value << 6) | (value >> 4); }
uint Widen11(uint value) { return (value << 5) | (value >> 6); }

// Compressed blocks. The nearest whole number is taken between two values.

// Two bits for each texel of a row.
uint Selector(uint word, uint row, uint column) { return (word >> (row * 8u + column * 2u)) & 3u; }

uvec4 BlockColor(uint colors, uint selector, bool has_transparent) {
  const uvec2 ends = uvec2(colors & 0xFFFFu, colors >> 16);
  const uvec3 a = uvec3(Widen5(ends.x >> 11), Widen6((ends.x >> 5) & 63u), Widen5(ends.x & 31u));
  const uvec3 b = uvec3(Widen5(ends.y >> 11), Widen6((ends.y >> 5) & 63u), Widen5(ends.y & 31u));
  if (selector == 0u) return uvec4(a, 255u);
  if (selector == 1u) return uvec4(b, 255u);
  if (has_transparent && ends.x <= ends.y) return selector == 2u ? uvec4((a + b) / 2u, 255u) : uvec4(0u);
  return uvec4(selector == 2u ? (2u * a + b + 1u) / 3u : (a + 2u * b + 1u) / 3u, 255u);
}

// Two ends of 8 bits, and three bits for each texel.
uint BlockValue(uint low, uint high, uint row, uint column) {
  const uint a = low & 0xFFu, b = (low >> 8) & 0xFFu;
  const uint place = 16u + (row * 4u + column) * 3u;
  uint selector = place < 32u ? low >> place : high >> (place - 32u);
  if (place > 29u && place < 32u) selector |= high << (32u - place);
  selector &= 7u;
  if (selector == 0u) return a;
  if (selector == 1u) return b;
  if (a > b) return ((8u - selector) * a + (selector - 1u) * b + 3u) / 7u;
  if (selector == 6u) return 0u;
  if (selector == 7u) return 255u;
  return ((6u - selector) * a + (selector - 1u) * b + 2u) / 5u;
}

// Four bits for each texel.
uint BlockNibble(uint low, uint high, uint row, uint column) {
  return (((row < 2u ? low : high) >> ((row & 1u) * 16u + column * 4u)) & 15u) * 17u;
}

void Store8(uint index, uint value) { result[index >> 2] |= value << ((index & 3u) * 8u); }

float Depth20e4(uint value) {
  const int exponent = int(value >> 20), mantissa = int(value & 0xFFFFFu);
  return exponent == 0 ? ldexp(float(mantissa), -34) : ldexp(float(mantissa | 0x100000), exponent - 35);
}

void ConvertRow(uint row) {
#if defined(COPY)
  for (uint i = 0u; i < kTargetWords; ++i) result[i] = words[i];
#elif defined(R5G5B5A1)
  for (uint i = 0u; i < kTargetWords; ++i) {
    const uint pair = words[i];
    result[i] = (pair & 0x83E083E0u) | ((pair & 0x001F001Fu) << 10) | ((pair >> 10) & 0x001F001Fu);
  }
#elif defined(R5G5B6)
  for (uint i = 0u; i < kTargetWords; ++i) {
    const uint pair = words[i];
    result[i] = (pair & 0x001F001Fu) | (((pair >> 10) & 0x003F003Fu) << 5) | (((pair >> 5) & 0x001F001Fu) << 11);
  }
#elif defined(R5G6B5)
  for (uint i = 0u; i < kTargetWords; ++i) {
    const uint texel = Texel16(i), blue = Widen5(texel >> 11);
    result[i] = Pack(uvec4(Widen5(texel & 31u), Widen6((texel >> 5) & 63u), blue, blue));
  }
#elif defined(R4G4B4A4)
  for (uint i = 0u; i < kTargetWords; ++i) {
    const uint texel = Texel16(i);
    result[i] = ((texel & 15u) | ((texel & 0xF0u) << 4) | ((texel & 0xF00u) << 8) | ((texel & 0xF000u) << 12)) * 17u;
  }
#elif defined(GBGR8) || defined(BGRG8)
  for (uint i = 0u; i < kSourceWords; ++i) {
    const uvec4 bytes = (uvec4(words[i]) >> uvec4(0u, 8u, 16u, 24u)) & 0xFFu;
#ifdef GBGR8
    const uvec4 both = bytes.wxzy;  // red, the two greens, blue
#else
    const uvec4 both = bytes.zywx;
#endif
    result[2u * i] = Pack(both.xyww);
    result[2u * i + 1u] = Pack(both.xzww);
  }
#elif defined(R10G11B11) || defined(R11G11B10)
  for (uint i = 0u; i < kSourceWords; ++i) {
    const uint texel = words[i];
#ifdef R10G11B11
    const uvec3 color = uvec3(Widen10(texel & 1023u), Widen11((texel >> 10) & 2047u), Widen11(texel >> 21));
#else
    const uvec3 color = uvec3(Widen11(texel & 2047u), Widen11((texel >> 11) & 2047u), Widen10(texel >> 22));
#endif
    result[2u * i] = color.r | (color.g << 16);
    result[2u * i + 1u] = color.b | (color.b << 16);
  }
#elif defined(DEPTH_UNORM)
  for (uint i = 0u; i < kTargetWords; ++i) {
    const uint depth24 = words[i] >> 8;
    result[i] = floatBitsToUint(float(depth24 + (depth24 >> 23)) / 16777216.0);
  }
#elif defined(DEPTH_FLOAT)
  for (uint i = 0u; i < kTargetWords; ++i) result[i] = floatBitsToUint(Depth20e4(words[i] >> 8));
#else
  for (uint i = 0u; i < kTargetWords; ++i) result[i] = 0u;
  for (uint texel = 0u; texel < BLOCKS_PER_THREAD * 4u; ++texel) {
    const uint block = texel / 4u * kWordsPerBlock, column = texel & 3u;
#if defined(DXT1)
    result[texel] = Pack(BlockColor(words[block], Selector(words[block + 1u], row, column), true));
#elif defined(DXT3) || defined(DXT5)
    uvec4 color = BlockColor(words[block + 2u], Selector(words[block + 3u], row, column), false);
#ifdef DXT3
    color.a = BlockNibble(words[block], words[block + 1u], row, column);
#else
    color.a = BlockValue(words[block], words[block + 1u], row, column);
#endif
    result[texel] = Pack(color);
#elif defined(DXN)
    Store8(2u * texel, BlockValue(words[block], words[block + 1u], row, column));
    Store8(2u * texel + 1u, BlockValue(words[block + 2u], words[block + 3u], row, column));
#elif defined(DXT3A)
    Store8(texel, BlockNibble(words[block], words[block + 1u], row, column));
#elif defined(DXT5A)
    Store8(texel, BlockValue(words[block], words[block + 1u], row, column));
#elif defined(CTX1)
    // Two pairs of 8 bits, and the colours' selectors.
    const uint selector = Selector(words[block + 1u], row, column);
    const uvec2 a = uvec2(words[block] & 0xFFu, (words[block] >> 8) & 0xFFu);
    const uvec2 b = uvec2((words[block] >> 16) & 0xFFu, words[block] >> 24);
    const uvec2 weights = uvec2[](uvec2(3u, 0u), uvec2(0u, 3u), uvec2(2u, 1u), uvec2(1u, 2u))[selector];
    const uvec2 value = (a * weights.x + b * weights.y + 1u) / 3u;
    Store8(2u * texel, value.x);
    Store8(2u * texel + 1u, value.y);
#else
#error this conversion has no branch
#endif
  }
#endif
}

void main() {
  const uint x = gl_GlobalInvocationID.x * BLOCKS_PER_THREAD, y = gl_GlobalInvocationID.y, z = gl_GlobalInvocationID.z;
  if (x >= width || y >= height) return;
  ReadBlocks(x, y, z);
  const uint rows = ROWS == 1 ? height : texel_rows;
  for (uint row = 0u; row < ROWS && y * ROWS + row < rows; ++row) {
    ConvertRow(row);
    const uint place = (target_offset + (z * rows + y * ROWS + row) * target_pitch + x * TARGET_BYTES) >> 4;
    for (uint i = 0u; i < kTargetWords / 4u; ++i) {
      target[place + i] = uvec4(result[4u * i], result[4u * i + 1u], result[4u * i + 2u], result[4u * i + 3u]);
    }
  }
}
