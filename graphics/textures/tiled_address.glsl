// The order of blocks in tiled textures, as byte offsets; sizes and positions in blocks.
// Read by two compilers: texture_layout.cpp and the texture load programs share it.

uint TiledOffset2D(uint x, uint y, uint pitch, uint log2_bytes_per_block) {
  const uint tiles_per_row = (pitch + 31u) >> 5;
  const uint tile = ((x >> 5) + (y >> 5) * tiles_per_row) << (log2_bytes_per_block + 7u);
  const uint block = ((x & 7u) + ((y & 14u) << 2)) << log2_bytes_per_block;
  const uint offset = tile + ((block & ~15u) << 1) + (block & 15u) + ((y & 1u) << 4);
  const uint channel = (((y & 8u) >> 2) + (x >> 3)) & 3u;
  return ((offset & ~511u) << 3) + ((y & 16u) << 7) + ((offset & 0x1C0u) << 2) + (channel << 6) + (offset & 63u);
}

// Tiles of 32 by 32 by 4 blocks.
uint TiledOffset3D(uint x, uint y, uint z, uint pitch, uint height, uint log2_bytes_per_block) {
  const uint tiles_per_row = (pitch + 31u) >> 5;
  const uint half_tiles_per_slice = ((height + 31u) >> 5) << 1;
  const uint tile = (x >> 5) + ((y >> 4) + (z >> 2) * half_tiles_per_slice) * tiles_per_row;
  const uint block = ((x & 7u) + ((y & 6u) << 2)) << log2_bytes_per_block;
  const uint offset = (tile << (log2_bytes_per_block + 8u)) + ((block & ~15u) << 1) + (block & 15u) +
                      ((z & 3u) << (log2_bytes_per_block + 6u)) + ((y & 1u) << 4);
  const uint bank = ((y >> 3) + (z >> 2)) & 1u;
  const uint channel = ((x >> 3) + (bank << 1)) & 3u;
  return ((offset & ~511u) << 3) + (bank << 11) + ((offset & 0x1C0u) << 2) + (channel << 6) + (offset & 63u);
}
