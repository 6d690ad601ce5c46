/*
 * Lays the files end to end into parts and describes them in one header. A single pass over the
 * files fills the parts, the string table and the entries together; the header's body is then put
 * in order, scrambled as a whole and written behind its plain seed. Entries refer to strings by
 * index and to contents by one offset that runs on across all parts.
 */
#include "tools/archive/archive_writer.h"

#include <fstream>
#include <map>

namespace archive {
namespace {

constexpr uint32_t kVersion = 5;

class ByteWriter {  // little-endian
 public:
  // The argument's type sets how many bytes are written, so callers cast to the width the field
  // has.
  template <typename Integer>
  void Put(Integer value) {
    for (size_t i = 0; i < sizeof value; ++i)
      bytes_.push_back(static_cast<uint8_t>(static_cast<uint64_t>(value) >> (8 * i)));
  }
  void Put(const std::string& text) { bytes_.insert(bytes_.end(), text.begin(), text.end()); }
  std::vector<uint8_t>& bytes() { return bytes_; }

 private:
  std::vector<uint8_t> bytes_;
};

// Every string once; a file names its strings by their places in the index.
class StringTable {
 public:
  int32_t IndexOf(const std::string& text) {
    // The next free index is the number of strings so far; a string seen before keeps its old one.
    // "a" and then "bc" get the offsets 0 and 2.
    const auto [entry, added] = indices_.try_emplace(text, static_cast<int32_t>(offsets_.size()));
    if (added) {
      offsets_.push_back(static_cast<int32_t>(text_.size()));
      text_ += text + '\0';
    }
    return entry->second;
  }
  void WriteTo(ByteWriter& writer) const {
    writer.Put(static_cast<int32_t>(text_.size()));
    writer.Put(text_);
    writer.Put(static_cast<int32_t>(offsets_.size()));
    for (const int32_t offset : offsets_) writer.Put(offset);
  }

 private:
  std::string text_;
  std::vector<int32_t> offsets_;
  std::map<std::string, int32_t> indices_;
};

// The bytes are mixed with a stream of the minimal standard generator (16807, 2^31 - 1).
void Scramble(int32_t seed, std::vector<uint8_t>& bytes) {
  int64_t state = seed;
  for (uint8_t& byte : bytes) {
    // This is 16807 * state modulo 2^31 - 1, except that it may fall below zero, which the next
    // line mends: 127773 gives -2836 and then 2147480811.
    state = 16807 * state - (state / 127773) * 2147483647;
    if (state <= 0) state += 2147483647;
    byte ^= static_cast<uint8_t>(state);
  }
}

bool WriteFile(const std::filesystem::path& path, const std::vector<uint8_t>& bytes) {
  std::ofstream file(path, std::ios::binary);
  file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
  return file.good();
}

}  // namespace

bool Write(const Archive& archive, const std::filesystem::path& game_folder) {
  // Starts with one part, so even an archive without files has one.
  std::vector<std::vector<uint8_t>> parts(1);
  StringTable strings;
  ByteWriter entries;
  int64_t offset = 0;
  for (const File& file : archive.files) {
    // Checked before a file is added, so a part may grow past the limit: with a limit of 10, files
    // of 6, 6 and 6 bytes make parts of 12 and 6.
    if (parts.back().size() >= archive.part_size) parts.emplace_back();
    entries.Put(offset);
    entries.Put(strings.IndexOf(file.name));
    entries.Put(strings.IndexOf(file.folder));
    entries.Put(static_cast<uint32_t>(file.bytes.size()));
    entries.Put(uint32_t{0});  // not compressed
    parts.back().insert(parts.back().end(), file.bytes.begin(), file.bytes.end());
    offset += static_cast<int64_t>(file.bytes.size());
  }

  ByteWriter body;
  body.Put(kVersion);
  body.Put(uint32_t{0});
  body.Put(static_cast<uint32_t>(parts.size()));
  for (const auto& part : parts) body.Put(static_cast<uint32_t>(part.size()));
  body.Put(static_cast<uint32_t>(parts.size()));
  // The error isn't looked at: without the folder the writes below fail and report it.
  std::error_code error;
  std::filesystem::create_directories(game_folder / "gen", error);
  bool written = true;
  for (size_t i = 0; i < parts.size(); ++i) {
    const std::string name = "gen/main_xbox_" + std::to_string(i) + ".ark";
    body.Put(static_cast<uint32_t>(name.size()));
    body.Put(name);
    // The call stands first so that later parts are still written after a failure.
    written = WriteFile(game_folder / name, parts[i]) && written;
  }
  strings.WriteTo(body);
  body.Put(static_cast<int32_t>(archive.files.size()));
  body.Put(std::string(entries.bytes().begin(), entries.bytes().end()));
  // Must come after the last field of the body, as the stream runs over all its bytes in one go.
  Scramble(archive.seed, body.bytes());

  ByteWriter header;
  header.Put(archive.seed);
  header.bytes().insert(header.bytes().end(), body.bytes().begin(), body.bytes().end());
  return WriteFile(game_folder / "gen/main_xbox.hdr", header.bytes()) && written;
}

}  // namespace archive
