// How a console content package (magic "CON ", "LIVE" or "PIRS") keeps its data: in blocks of 4 KiB behind a header.
// Tables of hashes lie between them, and name the block that follows each.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace files {

// Fills the whole of `bytes` from an offset of the package; false when they can't be read.
using ReadBytes = std::function<bool(uint64_t offset, std::span<uint8_t> bytes)>;

bool IsContentPackage(std::span<const uint8_t> header);

class PackageBlocks {
 public:
  static constexpr uint32_t kBlockSize = 4096;
  static constexpr uint32_t kEndOfChain = 0xFFFFFF;
  static constexpr size_t kHeaderSize = 0x381;  // as much of the package's header as this needs

  PackageBlocks(ReadBytes read, std::span<const uint8_t> header);

  // Of the file table: a chain of blocks too.
  uint32_t table_start() const { return table_start_; }
  uint32_t table_blocks() const { return table_blocks_; }

  uint64_t OffsetOf(uint32_t block) const;
  uint64_t HashTableOf(uint32_t block) const;
  std::optional<uint32_t> Next(uint32_t block);  // none: its hash table can't be read

 private:
  ReadBytes read_;
  uint64_t data_start_;
  uint32_t table_start_;
  uint32_t table_blocks_;
  uint32_t shift_;  // 1: each hash table lies there twice
  uint64_t hash_table_offset_ = 0;
  std::vector<uint8_t> hash_table_;  // read last
};

// A file or folder in the file table.
struct PackageEntry {
  static constexpr uint32_t kSize = 64;
  static constexpr uint32_t kPerBlock = PackageBlocks::kBlockSize / kSize;
  static constexpr uint32_t kRoot = 0xFFFF;

  explicit PackageEntry(std::span<const uint8_t> bytes);

  std::string name;  // as it stands there
  bool is_folder;
  bool consecutive;  // its blocks simply follow each other
  uint32_t first_block;
  uint32_t parent;  // number of the folder's entry in the whole table
  uint32_t size;
};

}  // namespace files
