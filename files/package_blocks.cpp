/*
 * Works out where a package's data blocks and hash tables lie, follows chains of blocks through
 * those tables, and decodes entries of the file table. Block numbers count data blocks only, so
 * the tables in between have to be added to get a place in the package.
 */
#include "files/package_blocks.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "files/byte_reader.h"

namespace files {
namespace {

uint32_t Little24(std::span<const uint8_t> bytes) { return bytes[0] | bytes[1] << 8 | bytes[2] << 16; }

}  // namespace

bool IsContentPackage(std::span<const uint8_t> header) {
  constexpr std::string_view kMagics[] = {"CON ", "LIVE", "PIRS"};
  return std::ranges::any_of(kMagics, [&](std::string_view magic) {
    return header.size() >= magic.size() && std::ranges::equal(header.first(magic.size()), magic);
  });
}

// Needs kHeaderSize bytes of header. The data begins at the next full block behind the header: a
// size of 0x971A gives 0xA000.
PackageBlocks::PackageBlocks(ReadBytes read, std::span<const uint8_t> header)
    : read_(std::move(read)),
      data_start_((ByteReader(header.subspan(0x340)).Big(4) + kBlockSize - 1) / kBlockSize * kBlockSize),
      table_start_(Little24(header.subspan(0x37E))),
      table_blocks_(header[0x37C] | header[0x37D] << 8),
      shift_(header[0x37B] & 1 ? 0 : 1) {}

// Behind every 170 data blocks lies their hash table, behind every 170 of those one of the next level, and so on; with
// `shift_` each of them twice.
uint64_t PackageBlocks::OffsetOf(uint32_t block) const {
  // With single tables, block 0 lies at place 1 behind its table, and block 170 at 173, as a
  // second-level table and its own table come before it.
  uint64_t place = block + (uint64_t{(block + 170) / 170} << shift_);
  if (block >= 170) place += uint64_t{(block + 28900) / 28900} << shift_;
  if (block >= 28900) place += uint64_t{(block + 4913000) / 4913000} << shift_;
  return data_start_ + place * kBlockSize;
}

uint64_t PackageBlocks::HashTableOf(uint32_t block) const {
  uint64_t place = 0;
  if (block >= 170) place = uint64_t{block / 170} * (171 + shift_) + (uint64_t{block / 28900 + 1} << shift_);
  if (block >= 28900) place += uint64_t{1} << shift_;
  return data_start_ + place * kBlockSize;
}

// Neighbouring blocks share a table, so the last one read is kept. After a failed read it is
// emptied, or its half-filled bytes would pass for a table next time.
std::optional<uint32_t> PackageBlocks::Next(uint32_t block) {
  const uint64_t offset = HashTableOf(block);
  if (hash_table_.empty() || hash_table_offset_ != offset) {
    hash_table_.resize(kBlockSize);
    hash_table_offset_ = offset;
    if (!read_(offset, hash_table_)) {
      hash_table_.clear();
      return std::nullopt;
    }
  }
  const uint8_t* entry = &hash_table_[24 * (block % 170)];  // a digest, a state, the next block
  return entry[21] << 16 | entry[22] << 8 | entry[23];
}

// Byte 40 holds the flags and the name's length: 0x85 is a folder with a name of 5 bytes. The
// length is capped at the 40 bytes before it. The first block is little-endian, parent and size
// are big-endian.
PackageEntry::PackageEntry(std::span<const uint8_t> bytes)
    : name(bytes.begin(), bytes.begin() + std::min(bytes[40] & 0x3F, 40)),
      is_folder((bytes[40] & 0x80) != 0),
      consecutive((bytes[40] & 0x40) != 0),
      first_block(Little24(bytes.subspan(47))),
      parent(static_cast<uint32_t>(ByteReader(bytes.subspan(50)).Big(2))),
      size(static_cast<uint32_t>(ByteReader(bytes.subspan(52)).Big(4))) {}

}  // namespace files
