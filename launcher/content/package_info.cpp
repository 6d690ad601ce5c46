/*
 * Takes the title, ids, content size and song list out of a content package through the caller's
 * read function. ReadPackageInfo checks the fixed head first and goes on to the blocks only when
 * the package itself holds files. Then FindSongList walks the file table and ReadFile follows the
 * blocks of the entry it found. A read that fails there ends the walk, and what was gathered up to
 * then is kept.
 */
#include "launcher/content/package_info.h"

#include <algorithm>
#include <vector>

#include "files/byte_reader.h"
#include "files/texts.h"

namespace launcher {
namespace {

using files::ByteReader;
using files::PackageBlocks;
using files::PackageEntry;
using files::ReadBytes;

constexpr uint64_t kDownloadableContent = 2;
constexpr size_t kTextField = 128;  // bytes
constexpr size_t kLanguages = 18;
constexpr uint32_t kMostTableBlocks = 1024;
constexpr uint32_t kMostListBytes = 16 << 20;

// Tries the fields in order and stops at the first with text, so a title that is missing in the
// first language can come from a later one. The span must be a whole number of fields, since
// subspan doesn't clip.
std::string FirstText(std::span<const uint8_t> fields) {
  std::string text;
  for (size_t at = 0; text.empty() && at < fields.size(); at += kTextField) {
    text = ConsoleText(fields.subspan(at, kTextField));
  }
  return text;
}

// "songs.dta" in the folder "songs" at the root.
std::optional<PackageEntry> FindSongList(const ReadBytes& read, PackageBlocks& blocks) {
  // The table may name a file before its folder, so candidates are kept and their parent is
  // compared after the walk.
  std::vector<PackageEntry> found;
  uint32_t songs_folder = PackageEntry::kRoot;
  std::vector<uint8_t> bytes(PackageBlocks::kBlockSize);
  std::optional<uint32_t> block = blocks.table_start();
  // The limit also ends a damaged chain that leads back to itself.
  const uint32_t count = std::min(blocks.table_blocks(), kMostTableBlocks);
  for (uint32_t index = 0; index < count && block && *block != PackageBlocks::kEndOfChain; ++index) {
    if (!read(blocks.OffsetOf(*block), bytes)) break;
    // A zero first byte ends the entries of this block, not the walk.
    for (uint32_t place = 0; place < PackageEntry::kPerBlock && bytes[place * PackageEntry::kSize] != 0; ++place) {
      PackageEntry entry{std::span(bytes).subspan(place * PackageEntry::kSize, PackageEntry::kSize)};
      const std::string name = files::ToLower(entry.name);
      const bool at_root = entry.parent == PackageEntry::kRoot;
      // Entries name their parent by its place in the whole table: place 3 of the block with index
      // 2 is 2 * kPerBlock + 3.
      if (at_root && entry.is_folder && name == "songs") songs_folder = index * PackageEntry::kPerBlock + place;
      if (!at_root && !entry.is_folder && name == "songs.dta") found.push_back(std::move(entry));
    }
    if (index + 1 < count) block = blocks.Next(*block);
  }
  // Without such a folder songs_folder is still kRoot, which no candidate has as its parent, so
  // nothing matches.
  const auto list = std::ranges::find(found, songs_folder, &PackageEntry::parent);
  return list != found.end() ? std::optional(*list) : std::nullopt;
}

std::string ReadFile(const ReadBytes& read, PackageBlocks& blocks, const PackageEntry& file) {
  std::string text;
  const size_t size = std::min(file.size, kMostListBytes);
  std::optional<uint32_t> block = file.first_block;
  // Every round adds at least one byte, so a chain that runs in a circle ends at `size` too.
  while (text.size() < size && block && *block != PackageBlocks::kEndOfChain) {
    uint8_t bytes[PackageBlocks::kBlockSize];
    const auto part = std::span(bytes).first(std::min(size - text.size(), sizeof bytes));
    if (!read(blocks.OffsetOf(*block), part)) break;
    text.append(part.begin(), part.end());
    // A consecutive file needs no look at the chain.
    block = file.consecutive ? *block + 1 : blocks.Next(*block);
  }
  return text;
}

}  // namespace

std::string ConsoleText(std::span<const uint8_t> field) {
  std::wstring text;
  // An odd byte at the end is left out.
  for (ByteReader reader(field); reader.left() >= 2;) {
    const auto unit = static_cast<wchar_t>(reader.Big(2));
    if (unit == 0) break;
    text += unit < L' ' ? L' ' : unit;  // a name is one line
  }
  // For a text of blanks alone the search gives npos, and npos + 1 is 0, so all of it goes.
  text.erase(text.find_last_not_of(L' ') + 1);
  return files::ToUtf8(text);
}

std::optional<PackageInfo> ReadPackageInfo(const ReadBytes& read) {
  // The last field read below ends at 0x1691 + 128 = 5905, the size of the head, so no offset here
  // can leave it.
  std::vector<uint8_t> head(kPackageHeadSize);
  if (!read(0, head) || !files::IsContentPackage(head)) return std::nullopt;
  const auto number = [&head](size_t at, int bytes) { return ByteReader(std::span(head).subspan(at)).Big(bytes); };
  if (number(0x344, 4) != kDownloadableContent) return std::nullopt;

  PackageInfo info;
  info.title = FirstText(std::span(head).subspan(0x411, kLanguages * kTextField));
  info.title_id = static_cast<uint32_t>(number(0x360, 4));
  info.title_name = ConsoleText(std::span(head).subspan(0x1691, kTextField));
  info.content_size = number(0x34C, 8);
  const bool holds_files = number(0x3A9, 4) == 0;  // else they lie beside it
  if (!holds_files) return info;
  PackageBlocks blocks(read, head);
  if (const auto list = FindSongList(read, blocks)) info.song_list = ReadFile(read, blocks, *list);
  return info;
}

}  // namespace launcher
