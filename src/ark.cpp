/*
 * Looks up one file in the table of the game's archives and reads its bytes from the part that
 * holds it. ReadArkFile loads and descrambles the header, ReadDirectory cuts it into tables with
 * Fields, FindEntry searches them, and the entry's offset over all parts becomes a part and an
 * offset within it. The names and tables are views into the header's text, which must therefore
 * outlive the Directory. Nothing is kept between calls: each one reads the header anew.
 */
#include "src/ark.h"

#include <cstdio>
#include <cstring>
#include <memory>
#include <optional>
#include <string>

#include "rex/filesystem.h"
#include "rex/logging.h"

namespace quor {
namespace {

constexpr uint32_t kVersion = 5;
constexpr uint32_t kMostParts = 64;
constexpr uint32_t kLongestPartName = 260;

// unique_ptr does not call this for a null pointer, so a file that failed to open needs no special
// case.
struct CloseFile {
  void operator()(FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<FILE, CloseFile>;

struct FileEntry {
  int64_t offset;  // in all parts, one behind the other
  int32_t name;    // string indices
  int32_t folder;
  uint32_t size;
  uint32_t inflated_size;  // 0: stored uncompressed
};
// Entries are copied byte for byte out of the header, so the struct must have its exact layout: 8
// + 4 * 4 bytes, without padding.
static_assert(sizeof(FileEntry) == 24);

// Takes little-endian fields off the front of the header's body. Once one runs past the end, all that follow fail.
class Fields {
 public:
  explicit Fields(std::string_view body) : rest_(body) {}
  template <typename T>
  bool Read(T& value) {
    std::string_view bytes;
    if (!Read(sizeof value, bytes)) return false;
    // Copied, since a field may start at an address that is not aligned for its type.
    std::memcpy(&value, bytes.data(), sizeof value);
    return true;
  }
  bool Read(uint64_t size, std::string_view& bytes) {
    if (size > rest_.size()) return rest_ = {}, false;
    bytes = rest_.substr(0, size);
    rest_.remove_prefix(size);
    return true;
  }
  // A table of records behind its count, which is above 0.
  bool ReadTable(size_t record_size, std::string_view& table) {
    int32_t count = 0;
    // The count is checked before it is multiplied, since a negative one would turn into a huge
    // size. In 64 bits the product can't overflow: 24 times the largest count is about 51 billion.
    return Read(count) && count > 0 && Read(uint64_t{record_size} * count, table);
  }

 private:
  std::string_view rest_;
};

struct Part {
  uint32_t size;
  std::string_view name;  // relative to the game data folder
};

struct Directory {
  std::vector<Part> parts;
  std::string_view strings;
  std::string_view string_offsets;
  std::string_view entries;

  // Goes from index to offset to text. With the offsets 0 and 4 and the strings "gen", "song",
  // each ended by a null, index 1 gives "song". A bad index or offset gives an empty text.
  std::string_view String(int32_t index) const {
    if (index < 0 || static_cast<size_t>(index) >= string_offsets.size() / sizeof(int32_t)) return {};
    int32_t offset = 0;
    std::memcpy(&offset, string_offsets.data() + index * sizeof offset, sizeof offset);
    if (offset < 0 || static_cast<size_t>(offset) >= strings.size()) return {};
    const std::string_view text = strings.substr(offset);
    // Without a null, find returns npos and the text runs to the end of the table.
    return text.substr(0, text.find('\0'));
  }
};

// The minimal-standard generator, stepped once for each byte.
void Descramble(int32_t seed, std::string& body) {
  constexpr int64_t kMultiplier = 16807;
  constexpr int64_t kModulus = 0x7FFFFFFF;
  // 2147483647 / 16807 = 127773, rounded down: the number of states after which one modulus has to
  // be taken off.
  constexpr int64_t kQuotient = kModulus / kMultiplier;
  int64_t state = seed;
  for (char& byte : body) {
    // Gives 16807 * state modulo 2147483647 without a division by the modulus. For state 127773
    // the product is 2147480811; less one modulus that is -2836, and the next line brings it back
    // to 2147480811.
    state = kMultiplier * state - state / kQuotient * kModulus;
    if (state <= 0) state += kModulus;
    // Only the lowest 8 bits of the state are used. XOR undoes itself, so the same steps would
    // scramble the text again.
    byte = static_cast<char>(byte ^ static_cast<char>(state));
  }
}

std::optional<std::string> ReadHeaderBody(const std::filesystem::path& game_data) {
  std::optional<std::string> bytes = rex::ReadWholeFile(game_data / "gen" / "main_xbox.hdr");
  // Four bytes for the seed and four for the first field are the least that can be of use.
  if (!bytes || bytes->size() < 8) return std::nullopt;
  int32_t seed = 0;
  std::memcpy(&seed, bytes->data(), sizeof seed);
  // The seed itself is not scrambled: the generator's first step belongs to the byte behind it.
  bytes->erase(0, sizeof seed);
  Descramble(seed, *bytes);
  return bytes;
}

// The sizes of all parts come first, then the count once more, then the names with their lengths.
// ReadDirectory has limited `count` before it sets the size of the list here.
bool ReadParts(Fields& fields, uint32_t count, std::vector<Part>& parts) {
  parts.resize(count);
  for (Part& part : parts) {
    if (!fields.Read(part.size)) return false;
  }
  uint32_t repeated_count = 0;
  // A second count that differs means that the fields are not where they are expected.
  if (!fields.Read(repeated_count) || repeated_count != count) return false;
  for (Part& part : parts) {
    uint32_t length = 0;
    if (!fields.Read(length) || length < 1 || length > kLongestPartName || !fields.Read(length, part.name))
      return false;
  }
  return true;
}

bool ReadDirectory(std::string_view body, Directory& directory) {
  Fields fields(body);
  uint32_t version = 0, unknown = 0, part_count = 0;
  if (!fields.Read(version) || !fields.Read(unknown) || !fields.Read(part_count) || version != kVersion ||
      part_count < 1 || part_count > kMostParts) {
    rex::log::Warn("[ark] main_xbox.hdr: not a version 5 header");
    return false;
  }
  // The order is that of the header, since each read starts where the one before it ended.
  return ReadParts(fields, part_count, directory.parts) && fields.ReadTable(1, directory.strings) &&
         fields.ReadTable(sizeof(int32_t), directory.string_offsets) &&
         fields.ReadTable(sizeof(FileEntry), directory.entries);
}

std::optional<FileEntry> FindEntry(const Directory& directory, std::string_view path) {
  const size_t slash = path.rfind('/');
  // Files at the top are listed under the folder ".", so "xbox_shaders" and "./xbox_shaders" find
  // the same entry.
  const std::string_view folder = slash == path.npos ? "." : path.substr(0, slash);
  const std::string_view name = slash == path.npos ? path : path.substr(slash + 1);
  // ReadTable took a whole number of records, so the last step ends exactly at the table's end.
  for (size_t at = 0; at < directory.entries.size(); at += sizeof(FileEntry)) {
    FileEntry entry;
    std::memcpy(&entry, directory.entries.data() + at, sizeof entry);
    // Compared byte for byte, so case matters; the first match wins.
    if (directory.String(entry.name) == name && directory.String(entry.folder) == folder) return entry;
  }
  return std::nullopt;
}

// The header comes from a disc image: a part's name must not lead out of the game data folder.
bool StaysInside(const std::filesystem::path& name) {
  // With a drive or a leading slash, the name would replace part or all of game_data when the two
  // are joined.
  if (name.has_root_path()) return false;
  return std::find(name.begin(), name.end(), "..") == name.end();
}

bool ReadFromPart(const std::filesystem::path& game_data, const Part& part, uint64_t offset, uint32_t size,
                  std::vector<uint8_t>& bytes) {
  const std::filesystem::path name = rex::to_path(part.name);
  const File file(StaysInside(name) ? rex::filesystem::OpenFile(game_data / name, "rb") : nullptr);
  if (!file) {
    rex::log::Warn("[ark] {} not opened", part.name);
    return false;
  }
  // The sizes in the header may be wrong: the file tells what there is to read.
  if (_fseeki64(file.get(), 0, SEEK_END) != 0) return false;
  const int64_t file_size = _ftelli64(file.get());
  // Comes before the resize, so that a wrong size in the header does not allocate memory for
  // nothing. Both numbers come from 32-bit sizes, so the sum can't wrap.
  if (file_size < 0 || offset + size > static_cast<uint64_t>(file_size)) return false;
  // When the read below fails, `bytes` has already changed, so its content counts only after true.
  bytes.resize(size);
  return _fseeki64(file.get(), static_cast<int64_t>(offset), SEEK_SET) == 0 &&
         std::fread(bytes.data(), 1, size, file.get()) == size;
}

}  // namespace

bool ReadArkFile(const std::filesystem::path& game_data, std::string_view path, std::vector<uint8_t>& bytes) {
  const std::optional<std::string> body = ReadHeaderBody(game_data);
  if (!body) {
    rex::log::Warn("[ark] gen/main_xbox.hdr not read");
    return false;
  }
  Directory directory;
  if (!ReadDirectory(*body, directory)) return false;
  const std::optional<FileEntry> entry = FindEntry(directory, path);
  if (!entry) {
    rex::log::Warn("[ark] {}: not in the archives' table", path);
    return false;
  }
  // A negative offset has to stop here, because the cast below would make it a huge one.
  if (entry->inflated_size != 0 || entry->offset < 0) {
    rex::log::Warn("[ark] {}: compressed in the archive, not read", path);
    return false;
  }
  uint64_t offset = static_cast<uint64_t>(entry->offset);
  // Takes off the size of each part that lies in front: with parts of 100 and 200 bytes, offset
  // 130 is byte 30 of the second.
  for (const Part& part : directory.parts) {
    if (offset < part.size) {
      // A file has to lie within one part; one that runs over the end is not put together from
      // two.
      return offset + entry->size <= part.size && ReadFromPart(game_data, part, offset, entry->size, bytes);
    }
    offset -= part.size;
  }
  return false;
}

}  // namespace quor
