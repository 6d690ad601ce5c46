/*
 * Opens a content package through a caller's read function, lists its files and reads from them.
 * Open checks the header, takes the layout from it and then has ReadFileTable walk the file table,
 * which is itself stored as a chain of blocks. CollectBlocks turns each chain into a list of block
 * numbers once, so that Read can later jump straight to any offset. BlockOffset and NextBlock must
 * agree on where the hash tables lie between the data blocks.
 */
#include "formats/content_package.h"

#include <algorithm>
#include <map>
#include <string_view>

#include "formats/byte_reader.h"
#include "formats/guest_path.h"

namespace rex::formats {
namespace {

constexpr uint32_t kBlockSize = 4096;
constexpr uint32_t kEndOfChain = 0xFFFFFF;
constexpr uint32_t kEntrySize = 64;
constexpr uint32_t kEntriesPerBlock = kBlockSize / kEntrySize;
constexpr uint32_t kRoot = 0xFFFF;
constexpr size_t kHeaderSize = 0x971A;
// Limits the table to 4 MiB, or 65536 entries.
constexpr uint32_t kMaxTableBlocks = 1024;
constexpr size_t kMaxDepth = 16;

uint32_t Little24(std::span<const uint8_t> bytes) { return bytes[0] | bytes[1] << 8 | bytes[2] << 16; }

struct Entry {
  std::string name;
  bool is_folder;
  bool consecutive;
  uint32_t first_block;
  uint32_t parent;
  uint32_t size;
};

Entry ReadEntry(std::span<const uint8_t> bytes) {
  const uint8_t flags = bytes[40];
  ByteReader reader(bytes.subspan(50));
  // The low six bits can say up to 63, but the name field has only 40 bytes. The block number is
  // little-endian, while the parent and size behind it are big-endian.
  Entry entry{std::string(bytes.begin(), bytes.begin() + std::min(flags & 0x3F, 40)),
              (flags & 0x80) != 0,
              (flags & 0x40) != 0,
              Little24(bytes.subspan(47)),
              0,
              0};
  entry.parent = static_cast<uint32_t>(reader.Big(2));
  entry.size = static_cast<uint32_t>(reader.Big(4));
  return entry;
}

// Each name has a slot of 128 bytes, 64 big-endian UTF-16 units, and ends at a zero unit or with
// its slot. Empty slots are skipped.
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

std::optional<ContentPackage> ContentPackage::Open(ReadBytes read, uint64_t package_size, std::string* error) {
  std::vector<uint8_t> header(kHeaderSize);
  const auto number = [&](size_t offset) {
    return static_cast<uint32_t>(ByteReader(std::span(header).subspan(offset)).Big(4));
  };
  constexpr std::string_view kMagics[] = {"CON ", "LIVE", "PIRS"};
  // The size is checked before the read, and the full header is there before any field is taken
  // from it; the offsets used below all lie within kHeaderSize.
  if (package_size < kHeaderSize || !read(0, header) ||
      std::ranges::find(kMagics, std::string_view(reinterpret_cast<char*>(header.data()), 4)) == std::end(kMagics)) {
    *error = "it is no content package";
    return std::nullopt;
  }
  ContentPackage package;
  package.read_ = std::move(read);
  package.size_ = package_size;
  package.data_start_ = (uint64_t{number(0x340)} + kBlockSize - 1) / kBlockSize * kBlockSize;
  package.shift_ = header[0x37B] & 1 ? 0 : 1;
  package.title_id_ = number(0x360);
  package.content_type_ = number(0x344);
  package.display_name_ = FirstDisplayName(std::span(header).subspan(0x411, 18 * 128));
  // ReadFileTable already reads blocks, so the reader, size, data start and shift must be set
  // before this. Its result is null when all went well.
  const char* fault = number(0x3A9) != 0 ? "its files are not kept in it"
                                         : package.ReadFileTable(Little24(std::span(header).subspan(0x37E)),
                                                                 header[0x37C] | header[0x37D] << 8);
  if (!fault) return package;
  *error = fault;
  return std::nullopt;
}

// Behind every 170 data blocks lies their hash table, behind every 170 of those one of the next level, and so on; with
// `shift_` each of them twice.
std::optional<uint64_t> ContentPackage::BlockOffset(uint32_t block) const {
  // Adds the tables that lie before the block. With shift_ 0, block 0 is at place 1, behind one
  // table; block 170 is at 173, behind 170 blocks, two first-level tables and one of the second
  // level.
  uint64_t place = block + (uint64_t{(block + 170) / 170} << shift_);
  if (block >= 170) place += uint64_t{(block + 28900) / 28900} << shift_;
  if (block >= 28900) place += uint64_t{(block + 4913000) / 4913000} << shift_;
  const uint64_t offset = data_start_ + place * kBlockSize;
  // The whole block must lie in the package, not just its start.
  if (offset + kBlockSize > size_) return std::nullopt;
  return offset;
}

std::optional<uint32_t> ContentPackage::NextBlock(uint32_t block) {
  uint64_t table = 0;
  // The place of the table that covers this block, just before the group's first block: with
  // shift_ 0, block 170 has its table at 172 and its data at 173.
  if (block >= 170) table = uint64_t{block / 170} * (171 + shift_) + (uint64_t{block / 28900 + 1} << shift_);
  if (block >= 28900) table += uint64_t{1} << shift_;
  const uint64_t offset = data_start_ + table * kBlockSize;
  // One table is kept, since 170 neighbouring blocks share it and a chain often stays within them.
  if (hash_table_.empty() || hash_table_offset_ != offset) {
    hash_table_.resize(kBlockSize);
    hash_table_offset_ = offset;
    if (offset + kBlockSize > size_ || !read_(offset, hash_table_)) {
      // The offset is already noted, so the table must be emptied, or the next call would take the
      // failed read for a good one.
      hash_table_.clear();
      return std::nullopt;
    }
  }
  const uint8_t* entry = &hash_table_[24 * (block % 170)];  // a digest, a state, the next block
  return entry[21] << 16 | entry[22] << 8 | entry[23];
}

bool ContentPackage::CollectBlocks(PackageFile& file, uint32_t first_block, bool consecutive) {
  const uint64_t count = (uint64_t{file.size} + kBlockSize - 1) / kBlockSize;
  // Limits the work before the loop starts: a chain that runs in a circle also ends after `count`
  // steps, and `count` can't exceed what the package could hold.
  if (count * kBlockSize > size_) return false;
  uint32_t block = first_block;
  for (uint64_t i = 0; i < count; ++i) {
    if (block == kEndOfChain || !BlockOffset(block)) return false;
    file.blocks.push_back(block);
    // The last block's link isn't followed, so it may hold the end mark or anything else. A size
    // of 4097 needs two blocks and one link.
    if (i + 1 == count) break;
    const std::optional<uint32_t> next = consecutive ? block + 1 : NextBlock(block);
    if (!next) return false;
    block = *next;
  }
  return true;
}

const char* ContentPackage::ReadFileTable(uint32_t first_block, uint32_t block_count) {
  if (block_count > kMaxTableBlocks) return "its file table is too long";
  PackageFile table;
  table.size = block_count * kBlockSize;
  if (!CollectBlocks(table, first_block, false)) return "its file table is damaged";

  // Filled as the entries are read, so a folder must stand in the table before what lies in it.
  std::map<uint32_t, std::vector<std::string>> folders{{kRoot, {}}};  // paths by entry number
  uint64_t total_size = 0;
  std::vector<uint8_t> block(kBlockSize);
  for (uint32_t index = 0; index < block_count * kEntriesPerBlock; ++index) {
    const uint32_t place = index % kEntriesPerBlock * kEntrySize;
    if (place == 0 && Read(table, uint64_t{index} * kEntrySize, block) != block.size()) return "it can't be read";
    if (block[place] == 0) {  // nothing follows in this block
      // Moves to the block's last entry, and the loop's own step goes on to the next block: from
      // index 3 to 63, then 64, where a new block is read.
      index += kEntriesPerBlock - 1 - index % kEntriesPerBlock;
      continue;
    }
    const Entry entry = ReadEntry(std::span(block).subspan(place, kEntrySize));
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
      total_size += entry.size;
      // The sum is limited too, so many entries that share the same blocks can't claim more than
      // the package's size.
      if (total_size > size_ || !CollectBlocks(file, entry.first_block, entry.consecutive))
        return "a file in it is damaged";
    }
    files_.push_back(std::move(file));
  }
  return nullptr;
}

std::optional<size_t> ContentPackage::Read(const PackageFile& file, uint64_t offset, std::span<uint8_t> bytes) const {
  if (offset >= file.size) return 0;
  // Cut to what the file still has, so the result can be smaller than the buffer. At or past the
  // end it is 0, which differs from none, a failed read.
  bytes = bytes.first(static_cast<size_t>(std::min<uint64_t>(bytes.size(), file.size - offset)));
  for (size_t done = 0; done < bytes.size();) {
    const uint64_t place = offset + done;
    const size_t in_block = place % kBlockSize;
    // Each step stays in one block, as neighbours in the file may lie apart in the package. For
    // 4000 bytes from offset 5000, 3192 come from the second block and 808 from the third.
    const size_t count = std::min(bytes.size() - done, kBlockSize - in_block);
    const std::optional<uint64_t> start = BlockOffset(file.blocks[place / kBlockSize]);
    if (!start || !read_(*start + in_block, bytes.subspan(done, count))) return std::nullopt;
    done += count;
  }
  return bytes.size();
}

}  // namespace rex::formats
