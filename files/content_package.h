// The files in a console content package.
//
// Packages come from outside: every offset, size, name and chain of blocks is checked while the file table is read, so
// that a reader of the listed files can't run astray.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "files/package_blocks.h"

namespace files {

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
  ContentPackage(ReadBytes read, uint64_t size, std::span<const uint8_t> header);
  const char* ReadFileTable();  // what is wrong, or null
  bool IsInside(uint32_t block) const;
  bool CollectBlocks(PackageFile& file, uint32_t first_block, bool consecutive);

  ReadBytes read_;
  uint64_t size_;
  PackageBlocks blocks_;
  uint32_t title_id_;
  uint32_t content_type_;
  std::u16string display_name_;
  std::vector<PackageFile> files_;
};

}  // namespace files
