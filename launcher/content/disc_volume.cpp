/*
 * Finds the volume by trying a few fixed offsets for a descriptor that carries the magic at both
 * its ends, then walks the folder tables from the root that the descriptor names. Each table holds
 * a binary tree of entries; Walk follows it with a list of pending offsets and calls itself for
 * subfolders, filling one shared listing. One broken entry fails the whole walk, and the listing
 * then keeps what was found before it. XexTitleId stands apart and works on the bytes of an
 * executable already read.
 */
#include "launcher/content/disc_volume.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <unordered_set>

namespace launcher {

namespace {

constexpr uint64_t kVolumeOffsets[] = {0, 0x0FD90000, 0x02080000, 0x18300000};
constexpr uint64_t kSector = 2048;
constexpr uint64_t kDescriptorOffset = 0x10000;
constexpr std::string_view kMagic = "MICROSOFT*XBOX*MEDIA";
// The magic's 20 bytes begin at 2028 here, so they end exactly with the 2048-byte sector.
constexpr size_t kSecondMagic = 0x7EC;

constexpr uint32_t kMostTableBytes = 64 << 20;
constexpr uint64_t kMostTableBytesInAll = 256 << 20;  // honest discs stay far below
constexpr int kMostDepth = 32;
constexpr size_t kMostEntries = 100000;
constexpr size_t kMostPathBytes = 1024;
constexpr size_t kEntryHead = 14;
constexpr uint8_t kDirectoryAttribute = 0x10;

// Lowest byte first: 34 12 gives 0x1234. More than four bytes would not fit the result.
uint32_t Little(const uint8_t* bytes, int count) {
  uint32_t value = 0;
  for (int index = count - 1; index >= 0; --index) value = value << 8 | bytes[index];
  return value;
}

// The names of files that Windows can hold, and that stay inside their folder.
bool IsSafeName(std::string_view name) {
  // Refusing a dot at the end also refuses "." and "..", which would lead out of the folder.
  if (name.empty() || name.back() == ' ' || name.back() == '.') return false;
  return std::ranges::none_of(name, [](char letter) {
    // Without the cast, letters from 0x80 up could be negative and be taken for control
    // characters.
    return static_cast<uint8_t>(letter) < 0x20 ||
           std::string_view("<>:\"/\\|?*").find(letter) != std::string_view::npos;
  });
}

std::string Latin1ToUtf8(std::string_view name) {
  std::string text;
  for (char letter : name) {
    const uint8_t byte = static_cast<uint8_t>(letter);
    if (byte < 0x80) {
      text += letter;
    } else {
      // The upper two bits go into the first byte and the lower six into the second: E9 becomes C3
      // A9.
      text += static_cast<char>(byte >> 6 | 0xC0);
      text += static_cast<char>(0x80 | (byte & 0x3F));
    }
  }
  return text;
}

class Walk {
 public:
  Walk(const DiscSource& source, DiscListing& listing) : source_(source), listing_(listing) {}

  bool ListDiscDirectory(uint32_t sector, uint32_t size, const std::string& prefix, int depth) {
    if (size == 0) return true;
    const uint64_t start = listing_.base + sector * kSector;
    // Summed over the whole walk, so that many folders which name the same large table reach the
    // limit too.
    table_bytes_ += size;
    if (depth > kMostDepth || size > kMostTableBytes || table_bytes_ > kMostTableBytesInAll || !Inside(start, size)) {
      return false;
    }
    std::vector<uint8_t> table(size);
    if (!source_.read(start, table.data(), size)) return false;

    std::vector<size_t> pending = {0};
    std::unordered_set<size_t> visited;
    while (!pending.empty()) {
      const size_t at = pending.back();
      pending.pop_back();
      // An offset met before is skipped, so links that form a ring come to an end.
      if (!visited.insert(at).second) continue;
      if (at + kEntryHead > size) return false;
      const uint8_t* entry = &table[at];
      const size_t left = Little(entry, 2);
      const size_t right = Little(entry + 2, 2);
      if (left == 0xFFFF && right == 0xFFFF) continue;  // padding
      const size_t name_length = entry[13];
      if (at + kEntryHead + name_length > size) return false;
      // Links count in units of four bytes from the table's start: 5 leads to byte 20. Zero means
      // no link, as the tree's root lies there.
      if (left) pending.push_back(left * 4);
      if (right) pending.push_back(right * 4);
      const std::string_view name(reinterpret_cast<const char*>(entry + kEntryHead), name_length);
      if (!IsSafeName(name) || !AddEntry(entry, prefix + Latin1ToUtf8(name), depth)) return false;
    }
    return true;
  }

 private:
  bool Inside(uint64_t start, uint64_t size) const { return start <= source_.size && size <= source_.size - start; }

  bool AddEntry(const uint8_t* entry, std::string path, int depth) {
    if (listing_.folders.size() + listing_.files.size() > kMostEntries || path.size() > kMostPathBytes) return false;
    const uint32_t sector = Little(entry + 4, 4);
    const uint32_t size = Little(entry + 8, 4);
    if (entry[12] & kDirectoryAttribute) {
      // Added before the descent, which is what puts a folder ahead of its contents in the
      // listing.
      listing_.folders.push_back(path);
      return ListDiscDirectory(sector, size, path + "/", depth + 1);
    }
    const uint64_t offset = listing_.base + sector * kSector;
    // An empty file must also start within the image, or at its very end.
    if (!Inside(offset, size)) return false;
    listing_.files.push_back({std::move(path), offset, size});
    listing_.total_bytes += size;
    return true;
  }

  const DiscSource& source_;
  DiscListing& listing_;
  uint64_t table_bytes_ = 0;
};

}  // namespace

DiscResult ListDiscVolume(const DiscSource& source, DiscListing& listing) {
  listing = {};
  std::array<uint8_t, kSector> descriptor;
  const auto has_magic = [&](size_t at) { return std::equal(kMagic.begin(), kMagic.end(), descriptor.begin() + at); };
  for (const uint64_t base : kVolumeOffsets) {
    if (source.size < base + kDescriptorOffset + kSector) continue;
    if (!source.read(base + kDescriptorOffset, descriptor.data(), kSector)) continue;
    // The first place with both magics decides: when its listing is bad, the remaining offsets are
    // not tried.
    if (!has_magic(0) || !has_magic(kSecondMagic)) continue;
    // Must be set before the walk, which adds it to the position of every sector.
    listing.base = base;
    const bool listed =
        Walk(source, listing).ListDiscDirectory(Little(&descriptor[0x14], 4), Little(&descriptor[0x18], 4), "", 0);
    return listed && !listing.files.empty() ? kDiscListed : kDiscBadListing;
  }
  return kDiscNoVolume;
}

uint32_t XexTitleId(const std::vector<uint8_t>& executable) {
  constexpr uint32_t kExecutionInformation = 0x00040006;
  const auto big = [&](uint64_t at) {
    return static_cast<uint32_t>(executable[at]) << 24 | executable[at + 1] << 16 | executable[at + 2] << 8 |
           executable[at + 3];
  };
  if (executable.size() < 24 || !std::equal(executable.begin(), executable.begin() + 4, "XEX2")) return 0;
  const uint32_t count = big(0x14);
  for (uint64_t index = 0; index < count; ++index) {
    // Entries are eight bytes, a key and a value, so entry 2 lies at 0x18 + 16 = 0x28. The 64-bit
    // index keeps a huge count from wrapping the sum.
    const uint64_t header = 0x18 + 8 * index;
    // The count comes from the file itself; this ends the loop at the file's end, however large
    // the count is.
    if (header + 8 > executable.size()) return 0;
    if (big(header) != kExecutionInformation) continue;
    const uint64_t information = big(header + 4);
    // For this key the value is an offset in the file. The id takes bytes 12 to 15 there, hence
    // the 16.
    return information + 16 > executable.size() ? 0 : big(information + 12);
  }
  return 0;
}

}  // namespace launcher
