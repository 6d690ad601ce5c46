/*
 * Keeps an append-only file: a header, then records that each begin with a tag byte, 'S', 'T' or
 * 'P'. Open reads it whole, cuts off a broken end and remembers a 64-bit key for each record. The
 * Append methods use these keys to queue what is new in pending_, and Flush writes the queue out.
 * Before a successful Open, or after a failed Flush, they queue nothing.
 */
#include "velt_renderer/draws/pipeline_storage.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <cstring>
#include <fstream>
#include <optional>
#include <system_error>

#include "rex/logging.h"

namespace velt_renderer {
namespace {

namespace fs = std::filesystem;

// HasHeader compares all but the reserved field. The key's size is part of it, so a PipelineKey
// that grows or shrinks makes Open start the file again.
struct Header {
  char magic[4] = {'V', 'R', 'P', 'S'};
  uint32_t version = 2;
  uint32_t key_size = sizeof(PipelineKey);
  uint32_t reserved = 0;
};

// Sizes with the tag byte. A shader's head is 1 + 1 + 4 + 8 bytes for tag, kind, word count and
// hash, a translation 1 + 1 + 8 + 8, a pipeline 1 + 128.
constexpr size_t kShaderHead = 14, kTranslationSize = 18, kPipelineSize = 1 + sizeof(StoredPipeline);

std::string NameOf(const fs::path& path) {
  const std::u8string text = path.u8string();
  return std::string(text.begin(), text.end());
}

// The kind changes the key, so a vertex and a pixel shader with the same hash count as two.
uint64_t KeyOf(uint8_t kind, uint64_t shader_hash) { return (kind + 1) * 0x9E3779B97F4A7C15 ^ shader_hash; }

// Widened to three 64-bit words first, so that no padding of the struct gets into the hash.
uint64_t KeyOf(const StoredTranslation& translation) {
  const uint64_t words[] = {translation.kind, translation.shader_hash, translation.modification};
  return XXH3_64bits(words, sizeof words);
}

// Hashes the raw bytes, so the shader pointers in the key must be null, as AppendPipeline makes
// them.
uint64_t KeyOf(const StoredPipeline& pipeline) { return XXH3_64bits(&pipeline, sizeof pipeline); }

// Takes values off the front of a text, and stops at its end.
class Reader {
 public:
  explicit Reader(std::string_view bytes) : bytes_(bytes) {}
  // Subtracts rather than adds, so that a huge size can't overflow. This needs a position within
  // the text: callers ask Has before they take or skip.
  bool Has(size_t size) const { return bytes_.size() - position_ >= size; }
  size_t position() const { return position_; }
  char Peek() const { return bytes_[position_]; }
  // Copied byte by byte, because values lie unaligned: behind the 16 bytes of the header and a
  // tag, a first pipeline begins at byte 17.
  template <typename Value>
  Value Take() {
    Value value;
    std::memcpy(&value, bytes_.data() + position_, sizeof value);
    position_ += sizeof value;
    return value;
  }
  std::vector<uint32_t> TakeWords(size_t count) {
    std::vector<uint32_t> words(count);
    std::memcpy(words.data(), bytes_.data() + position_, count * sizeof(uint32_t));
    position_ += count * sizeof(uint32_t);
    return words;
  }
  void Skip(size_t size) { position_ += size; }

 private:
  std::string_view bytes_;
  size_t position_ = 0;
};

// False: the record is cut short, or is none.
bool ReadRecord(Reader& reader, StoredRecords& records) {
  switch (reader.Peek()) {
    case 'P':
      if (!reader.Has(kPipelineSize)) return false;
      reader.Skip(1);
      records.pipelines.push_back(reader.Take<StoredPipeline>());
      return true;
    case 'T': {
      if (!reader.Has(kTranslationSize)) return false;
      reader.Skip(1);
      StoredTranslation& translation = records.translations.emplace_back();
      translation.kind = reader.Take<uint8_t>();
      translation.shader_hash = reader.Take<uint64_t>();
      translation.modification = reader.Take<uint64_t>();
      return true;
    }
    case 'S': {
      if (!reader.Has(kShaderHead)) return false;
      // The length is known only after the head is read, so a copy runs ahead, and the reader
      // follows once the whole record is there.
      Reader ahead = reader;
      ahead.Skip(1);
      StoredShader shader;
      shader.kind = ahead.Take<uint8_t>();
      const uint32_t word_count = ahead.Take<uint32_t>();
      shader.hash = ahead.Take<uint64_t>();
      // Tested before TakeWords allocates: a damaged count could ask for nearly 16 GB.
      if (!ahead.Has(size_t(word_count) * sizeof(uint32_t))) return false;
      shader.ucode = ahead.TakeWords(word_count);
      reader = ahead;
      records.shaders.push_back(std::move(shader));
      return true;
    }
    default:
      return false;
  }
}

bool HasHeader(std::string_view bytes) {
  constexpr Header kHeader;
  return bytes.size() >= sizeof kHeader && std::memcmp(bytes.data(), &kHeader, offsetof(Header, reserved)) == 0;
}

// Gives the end of the last whole record.
size_t ReadRecords(std::string_view bytes, StoredRecords& records) {
  Reader reader(bytes);
  reader.Skip(sizeof(Header));
  while (reader.Has(1) && ReadRecord(reader, records)) {
  }
  return reader.position();
}

// Nothing when the file is there and can't be read whole.
std::optional<std::string> ReadWhole(const fs::path& path) {
  std::error_code error;
  // A missing file counts as an empty one, which Open starts without a message. Nothing is given
  // when even its existence can't be told.
  if (!fs::exists(path, error)) return error ? std::nullopt : std::optional<std::string>("");
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  if (!file) return std::nullopt;
  std::string bytes(size_t(file.tellg()), '\0');
  file.seekg(0);
  file.read(bytes.data(), std::streamsize(bytes.size()));
  return file ? std::optional(std::move(bytes)) : std::nullopt;
}

bool StartAgain(const fs::path& path) {
  std::ofstream file(path, std::ios::binary | std::ios::trunc);
  constexpr Header kHeader;
  file.write(reinterpret_cast<const char*>(&kHeader), sizeof kHeader);
  // Closing writes out what is buffered, so a failed write shows in the test below.
  file.close();
  return !file.fail();
}

}  // namespace

bool PipelineStorage::Open(const fs::path& path, StoredRecords& records) {
  path_ = path;
  std::error_code error;
  // An error here is passed over: without the directory, StartAgain fails and Open refuses.
  fs::create_directories(path.parent_path(), error);
  const std::optional<std::string> bytes = ReadWhole(path);
  const auto refuse = [&] {
    rex::log::Warn("[velt_renderer] pipeline storage: cannot write {}", NameOf(path));
    return false;
  };
  if (!bytes) return refuse();
  if (!HasHeader(*bytes)) {
    if (!bytes->empty()) {
      rex::log::Info("[velt_renderer] pipeline storage {}: another version, started again", NameOf(path));
    }
    storing_ = StartAgain(path);
    return storing_ || refuse();
  }
  // Read into a separate set first, so that the caller's records stay untouched if the file can't
  // be cut.
  StoredRecords found;
  const size_t end = ReadRecords(*bytes, found);
  if (end != bytes->size()) {
    rex::log::Info("[velt_renderer] pipeline storage {}: a record cut short at the end, dropped", NameOf(path));
    // The good records stay where they are: whatever ends the program now, they are there.
    fs::resize_file(path, end, error);
    // New records behind a broken one would never be read, so without the cut nothing may be
    // appended.
    if (error) return refuse();
  }
  for (const StoredShader& shader : found.shaders) shaders_.insert(KeyOf(shader.kind, shader.hash));
  for (const StoredTranslation& translation : found.translations) translations_.insert(KeyOf(translation));
  for (const StoredPipeline& pipeline : found.pipelines) pipelines_.insert(KeyOf(pipeline));
  const auto add = [](auto& all, auto& more) {
    all.insert(all.end(), std::make_move_iterator(more.begin()), std::make_move_iterator(more.end()));
  };
  add(records.shaders, found.shaders);
  add(records.translations, found.translations);
  add(records.pipelines, found.pipelines);
  return storing_ = true;
}

void PipelineStorage::AppendBytes(const void* data, size_t size) {
  pending_.append(static_cast<const char*>(data), size);
}

void PipelineStorage::AppendShader(uint8_t kind, uint64_t hash, const uint32_t* ucode, uint32_t word_count) {
  // The insertion is test and mark in one: a shader counts as stored once it is queued. The fields
  // below follow the order in which ReadRecord takes them.
  if (!storing_ || !shaders_.insert(KeyOf(kind, hash)).second) return;
  pending_ += 'S';
  AppendBytes(&kind, sizeof kind);
  AppendBytes(&word_count, sizeof word_count);
  AppendBytes(&hash, sizeof hash);
  AppendBytes(ucode, word_count * sizeof(uint32_t));
}

void PipelineStorage::AppendTranslation(uint8_t kind, uint64_t shader_hash, uint64_t modification) {
  if (!storing_ || !translations_.insert(KeyOf(StoredTranslation{kind, shader_hash, modification})).second) return;
  pending_ += 'T';
  AppendBytes(&kind, sizeof kind);
  AppendBytes(&shader_hash, sizeof shader_hash);
  AppendBytes(&modification, sizeof modification);
}

void PipelineStorage::AppendPipeline(StoredPipeline pipeline) {
  // Pointers differ from run to run. Null in both the key and the file, they let the same pipeline
  // be known again at the next start. The argument is a copy, so the caller's key keeps its
  // shaders.
  pipeline.key.vertex_shader = pipeline.key.pixel_shader = nullptr;
  if (!storing_ || !pipelines_.insert(KeyOf(pipeline)).second) return;
  pending_ += 'P';
  AppendBytes(&pipeline, sizeof pipeline);
}

void PipelineStorage::Flush() {
  if (pending_.empty()) return;
  std::ofstream file(path_, std::ios::binary | std::ios::app);
  file.write(pending_.data(), std::streamsize(pending_.size()));
  file.close();
  // Dropped even when the write fails. As storing ends then, nothing follows a half-written
  // record, and the next Open can cut it off.
  pending_.clear();
  if (!file.fail()) return;
  rex::log::Warn("[velt_renderer] pipeline storage: cannot append to {}; not stored any more", NameOf(path_));
  storing_ = false;
}

bool ReadPipelineStorage(const fs::path& path, StoredRecords& records) {
  const std::optional<std::string> bytes = ReadWhole(path);
  if (!bytes || !HasHeader(*bytes)) return false;
  // The end of the last whole record is ignored here: a file with a broken end still gives true
  // and the records before it.
  ReadRecords(*bytes, records);
  return true;
}

}  // namespace velt_renderer
