/*
 * Opens a console content package, lists its files and reads from them through the caller's read
 * function. Open checks the header, then walks the file table, which is itself gathered as a chain
 * of blocks and read like a file. Each file's blocks are looked up and checked against the
 * package's size at that time, so that Read only has to index them. The first fault ends the
 * opening with its reason.
 */
#include "files/content_package.h"

#include <algorithm>
#include <map>

#include "files/byte_reader.h"
#include "files/file_name.h"

namespace files {
namespace {

constexpr uint32_t kBlockSize = PackageBlocks::kBlockSize;
constexpr uint32_t kEntrySize = PackageEntry::kSize;
constexpr uint32_t kEntriesPerBlock = PackageEntry::kPerBlock;
constexpr size_t kHeaderSize = 0x971A;
constexpr uint32_t kMaxTableBlocks = 1024;
constexpr size_t kMaxDepth = 16;

// The field is made of slots of 128 bytes, each with up to 64 big-endian UTF-16 units, ended by a
// zero unit or by the slot's end. Empty slots are passed over.
std::u16string FirstDisplayName(std::span<const uint8_t> fields) {
  for (; fields.size() >= 128; fields = fields.subspan(128)) {
    std::u16string name;
    for (ByteReader reader(fields.first(128)); reader.left() > 0;) {
      const auto unit = static_cast<char16_t>(reader.Big(2));
      if (unit == 0) break;
      name += unit;
    }
    if (!name.empty()) return name;
  }
  return {};
}

}  // namespace

// The header must reach to the end of the name slots, 0x411 + 18 * 128. `blocks_` copies `read_`,
// since the parameter is moved from by then, so `read_` has to stay declared before it.
ContentPackage::ContentPackage(ReadBytes read, uint64_t size, std::span<const uint8_t> header)
    : read_(std::move(read)),
      size_(size),
      blocks_(read_, header),
      title_id_(static_cast<uint32_t>(ByteReader(header.subspan(0x360)).Big(4))),
      content_type_(static_cast<uint32_t>(ByteReader(header.subspan(0x344)).Big(4))),
      display_name_(FirstDisplayName(header.subspan(0x411, 18 * 128))) {}

std::optional<ContentPackage> ContentPackage::Open(ReadBytes read, uint64_t package_size, std::string* error) {
  std::vector<uint8_t> header(kHeaderSize);
  if (package_size < kHeaderSize || !read(0, header) || !IsContentPackage(header)) {
    *error = "it is no content package";
    return std::nullopt;
  }
  ContentPackage package(std::move(read), package_size, header);
  const bool holds_files = ByteReader(std::span(header).subspan(0x3A9)).Big(4) == 0;
  const char* fault = holds_files ? package.ReadFileTable() : "its files are not kept in it";
  if (!fault) return package;
  *error = fault;
  return std::nullopt;
}

bool ContentPackage::IsInside(uint32_t block) const { return blocks_.OffsetOf(block) + kBlockSize <= size_; }

// The count is rounded up: 5000 bytes need 2 blocks, an empty file none. It ends the walk even
// where a chain runs in a circle, and comparing it with the package's size first bounds the list.
bool ContentPackage::CollectBlocks(PackageFile& file, uint32_t first_block, bool consecutive) {
  const uint64_t count = (uint64_t{file.size} + kBlockSize - 1) / kBlockSize;
  if (count * kBlockSize > size_) return false;
  uint32_t block = first_block;
  for (uint64_t i = 0; i < count; ++i) {
    if (block == PackageBlocks::kEndOfChain || !IsInside(block)) return false;
    file.blocks.push_back(block);
    if (i + 1 == count) break;
    const std::optional<uint32_t> next = consecutive ? block + 1 : blocks_.Next(block);
    if (!next) return false;
    block = *next;
  }
  return true;
}

const char* ContentPackage::ReadFileTable() {
  const uint32_t block_count = blocks_.table_blocks();
  if (block_count > kMaxTableBlocks) return "its file table is too long";
  PackageFile table;
  table.size = block_count * kBlockSize;
  if (!CollectBlocks(table, blocks_.table_start(), false)) return "its file table is damaged";

  std::map<uint32_t, std::vector<std::string>> folders{{PackageEntry::kRoot, {}}};  // paths by entry number
  uint64_t total_size = 0;
  std::vector<uint8_t> block(kBlockSize);
  for (uint32_t index = 0; index < block_count * kEntriesPerBlock; ++index) {
    const uint32_t place = index % kEntriesPerBlock * kEntrySize;
    if (place == 0 && Read(table, uint64_t{index} * kEntrySize, block) != block.size()) return "it can't be read";
    if (block[place] == 0) {  // nothing follows in this block
      // Goes to the block's last entry, and the loop's step then to the next block: 70 becomes
      // 127, then 128, where a new block is read.
      index += kEntriesPerBlock - 1 - index % kEntriesPerBlock;
      continue;
    }
    const PackageEntry entry{std::span(block).subspan(place, kEntrySize)};
    // A folder is known only once its own entry has been passed, so a parent has to come before
    // what it holds.
    const auto parent = folders.find(entry.parent);
    if (parent == folders.end()) return "a file in it lies in no folder";
    if (parent->second.size() == kMaxDepth) return "its folders lie too deep";
    if (!IsFileName(entry.name)) return "a file in it has an impossible name";
    PackageFile file;
    file.path = parent->second;
    file.path.push_back(entry.name);
    file.is_folder = entry.is_folder;
    if (entry.is_folder) {
      folders[index] = file.path;
    } else {
      file.size = entry.size;
      // Several files may name the same blocks, so the sum of the sizes is bounded as well.
      total_size += entry.size;
      if (total_size > size_ || !CollectBlocks(file, entry.first_block, entry.consecutive))
        return "a file in it is damaged";
    }
    files_.push_back(std::move(file));
  }
  return nullptr;
}

std::optional<size_t> ContentPackage::Read(const PackageFile& file, uint64_t offset, std::span<uint8_t> bytes) const {
  if (offset >= file.size) return 0;
  bytes = bytes.first(static_cast<size_t>(std::min<uint64_t>(bytes.size(), file.size - offset)));
  for (size_t done = 0; done < bytes.size();) {
    // Offset 5000 lies in the file's block 1 at byte 904, so at most 3192 bytes are taken before
    // the next block.
    const uint64_t place = offset + done;
    const size_t in_block = place % kBlockSize;
    const size_t count = std::min(bytes.size() - done, kBlockSize - in_block);
    const uint64_t start = blocks_.OffsetOf(file.blocks[place / kBlockSize]);
    if (!read_(start + in_block, bytes.subspan(done, count))) return std::nullopt;
    done += count;
  }
  return bytes.size();
}

}  // namespace files
