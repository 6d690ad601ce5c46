// The console's content packages (magic "CON ", "LIVE" or "PIRS"): a header, and a small file system in blocks of 4 KiB
// whose order is kept in tables of hashes.
//
// Packages come from outside: every offset, size, name and chain of blocks is checked while the file table is read, so
// that a reader of the listed files can't run astray.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace rex::formats {

// Fills the whole of `bytes` from an offset of the package; false when they can't be read.
using ReadBytes = std::function<bool(uint64_t offset, std::span<uint8_t> bytes)>;

struct PackageFile {
  std::vector<std::string> path;  // folders, then the name; all of them may be file names
  bool is_folder = false;
  uint32_t size = 0;
  std::vector<uint32_t> blocks;  // as they follow each other in the file
};

class ContentPackage {
 public:
  // None, with the reason, for what is no such package or is damaged.
  static std::optional<ContentPackage> Open(ReadBytes read, uint64_t package_size, std::string* error);

  uint32_t title_id() const { return title_id_; }
  uint32_t content_type() const { return content_type_; }
  const std::u16string& display_name() const { return display_name_; }
  const std::vector<PackageFile>& files() const { return files_; }  // a folder comes before what it holds
  // Reads from a file of this package. Gives the bytes read: fewer at the file's end; none when reading fails.
  std::optional<size_t> Read(const PackageFile& file, uint64_t offset, std::span<uint8_t> bytes) const;

 private:
  ContentPackage() = default;
  const char* ReadFileTable(uint32_t first_block, uint32_t block_count);  // what is wrong, or null
  std::optional<uint64_t> BlockOffset(uint32_t block) const;
  std::optional<uint32_t> NextBlock(uint32_t block);
  bool CollectBlocks(PackageFile& file, uint32_t first_block, bool consecutive);

  ReadBytes read_;
  uint64_t size_ = 0;
  uint64_t data_start_ = 0;
  uint32_t shift_ = 0;  // 1: two hash tables per level
  uint32_t title_id_ = 0;
  uint32_t content_type_ = 0;
  std::u16string display_name_;
  std::vector<PackageFile> files_;
  uint64_t hash_table_offset_ = 0;  // of the table read last
  std::vector<uint8_t> hash_table_;
};

}  // namespace rex::formats
