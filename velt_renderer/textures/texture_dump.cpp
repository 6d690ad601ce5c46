/*
 * Logs textures and writes them out as DDS files, once for each content hash. NoteTextureContent
 * checks the flags and the set of hashes seen, then has DescribeAsDds build the file in memory and
 * WriteDds store it. On the way ReadBlocks brings the guest's blocks into plain row order and
 * SwapBlock undoes their byte order. The set is shared by all calls and guarded by a mutex.
 */
#include "velt_renderer/textures/texture_dump.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <fstream>
#include <mutex>
#include <string>
#include <unordered_set>

#include "graphics/textures/texture_format.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {

using namespace rex::graphics;
using texture_layout::GuestLayout;

namespace {

// With this many hashes in the set nothing counts as first seen any more, which bounds both the
// memory and the number of files.
constexpr size_t kMostContents = 100000;

constexpr struct DumpedFormat {
  TextureFormat guest_format;
  char code[5];  // empty: plain texels
} kDumpedFormats[] = {{TextureFormat::k_8_8_8_8, ""},
                      {TextureFormat::k_DXT1, "DXT1"},
                      {TextureFormat::k_DXT2_3, "DXT3"},
                      {TextureFormat::k_DXT4_5, "DXT5"}};

bool IsFirstSeen(uint64_t hash) {
  static std::mutex mutex;  // guards the set
  static std::unordered_set<uint64_t> seen;
  std::lock_guard lock(mutex);
  return seen.size() < kMostContents && seen.insert(hash).second;
}

// The console's byte order, within a block.
void SwapBlock(uint8_t* block, uint32_t size, uint32_t endianness) {
  // Bytes 0 1 2 3 become 1 0 3 2 for kSwapsIn16, 2 3 0 1 for kSwapsHalves and 3 2 1 0 for what
  // remains. The size has to be a multiple of the unit, or the last step would run past the block.
  const uint32_t unit = endianness == kNotSwapped ? 0 : endianness == kSwapsIn16 ? 2 : 4;
  if (unit == 0 || size < unit) return;
  for (uint32_t start = 0; start < size; start += unit) {
    if (endianness == kSwapsHalves) {
      std::rotate(block + start, block + start + 2, block + start + 4);
    } else {
      std::reverse(block + start, block + start + unit);
    }
  }
}

// Gathers the level without the padding of its rows. Sizes round up to whole blocks: a width of 10
// with blocks 4 wide gives (10 + 3) / 4 = 3 columns.
std::vector<uint8_t> ReadBlocks(const TextureKey& key, const GuestLayout& layout, const uint8_t* memory) {
  const TextureFormatInfo& format = *LookupTextureFormat(key.format);
  const uint32_t size = format.bytes_per_block();
  const uint32_t columns = (key.width() + format.block_width - 1) / format.block_width;
  const uint32_t rows = (key.height() + format.block_height - 1) / format.block_height;
  std::vector<uint8_t> blocks(size_t{rows} * columns * size);
  uint8_t* block = blocks.data();
  for (uint32_t y = 0; y < rows; ++y) {
    for (uint32_t x = 0; x < columns; ++x, block += size) {
      // The tiled offset takes the pitch in blocks and the block's size as a power of two, so 8
      // bytes go in as 3; a linear level is addressed in bytes.
      const uint32_t place = key.tiled ? texture_layout::TiledOffset2D(x, y, layout.base.row_pitch / size,
                                                                       static_cast<uint32_t>(std::countr_zero(size)))
                                       : y * layout.base.row_pitch + x * size;
      // A block beyond the level's end stays zero, and the loop still steps over its place, so the
      // others don't shift. The sum is made in 64 bits so that it can't wrap.
      if (uint64_t{place} + size > layout.base.size) continue;
      std::memcpy(block, memory + place, size);
      SwapBlock(block, size, key.endianness);
    }
  }
  return blocks;
}

// The name starts with the hash as 16 digits and a space, the form HashInName looks for. A folder
// or file that can't be made throws nothing; the write then does nothing.
void WriteDds(uint64_t hash, const TextureKey& key, const std::vector<uint8_t>& content) {
  const std::filesystem::path folder = rex::filesystem::GetExecutableFolder() / "texture_dump";
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  const std::string name =
      fmt::format("{:016X} {}x{} {}.dds", hash, key.width(), key.height(), LookupTextureFormat(key.format)->name);
  std::ofstream(folder / name, std::ios::binary).write(reinterpret_cast<const char*>(content.data()), content.size());
}

}  // namespace

std::vector<uint8_t> DescribeAsDds(const TextureKey& key, const GuestLayout& layout, const uint8_t* memory,
                                   bool is_blue_first) {
  const auto* format = std::ranges::find(kDumpedFormats, key.format, &DumpedFormat::guest_format);
  if (format == std::end(kDumpedFormats) || key.dimension() != TextureDimension::k2D || key.layers() != 1) return {};
  std::vector<uint8_t> blocks = ReadBlocks(key, layout, memory);
  const bool is_compressed = format->code[0] != 0;
  if (!is_compressed && !is_blue_first) {  // some programs take every file for one with blue first
    // Exchanges bytes 0 and 2 of each texel to fit the masks set below. The step of 4 holds
    // because the one plain format in the table has 4-byte texels.
    for (size_t texel = 0; texel < blocks.size(); texel += 4) std::swap(blocks[texel], blocks[texel + 2]);
  }

  uint32_t header[32] = {};  // with the file's mark in front
  // Offsets count from behind the four-byte mark, so offset 76 is header[20]. The field at 16 is
  // the whole size for compressed blocks but one row's for plain texels: 64x64 gives 2048 for DXT1
  // and 256 for plain.
  const auto set = [&](uint32_t offset, uint32_t value) { header[1 + offset / 4] = value; };
  std::memcpy(header, "DDS ", 4);
  set(0, 124);
  set(4, is_compressed ? 0x81007 : 0x100F);
  set(8, key.height());
  set(12, key.width());
  set(16, is_compressed ? static_cast<uint32_t>(blocks.size()) : key.width() * 4);
  set(24, 1);
  set(72, 32);
  set(76, is_compressed ? 0x4 : 0x41);
  if (is_compressed) {
    std::memcpy(&header[1 + 80 / 4], format->code, 4);
  } else {
    set(84, 32);
    set(88, 0x00FF0000);  // red
    set(92, 0x0000FF00);
    set(96, 0x000000FF);
    set(100, 0xFF000000);
  }
  set(104, 0x1000);

  std::vector<uint8_t> content(sizeof header + blocks.size());
  std::memcpy(content.data(), header, sizeof header);
  std::ranges::copy(blocks, content.begin() + sizeof header);
  return content;
}

void NoteTextureContent(uint64_t hash, const TextureKey& key, const GuestLayout& layout, const uint8_t* memory,
                        bool is_blue_first) {
  const bool is_logged = flags::texture_log, is_dumped = flags::texture_dump;
  // The flags are asked first, so that hashes met while both are off don't count as seen.
  if (!(is_logged || is_dumped) || !IsFirstSeen(hash)) return;
  if (is_dumped) {
    const std::vector<uint8_t> content = DescribeAsDds(key, layout, memory, is_blue_first);
    // Empty for a texture that can't be described; its line in the log still follows.
    if (!content.empty()) WriteDds(hash, key, content);
  }
  if (!is_logged) return;
  const std::string depth = key.depth_minus_1 ? fmt::format("x{}", key.depth_minus_1 + 1) : "";
  const char* const kind = key.is_3d() ? ", 3D" : key.dimension() == TextureDimension::kCube ? ", cube" : "";
  rex::log::Info("[velt_renderer] texture {:016X}: {} {}x{}{}, {} levels{}", hash,
                 LookupTextureFormat(key.format)->name, key.width(), key.height(), depth, key.last_level + 1, kind);
}

}  // namespace velt_renderer
