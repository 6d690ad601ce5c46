/*
 * Keeps shaders, translations and pipelines in one append-only binary file: a 16-byte header, then
 * tagged records back to back. Open reads it and cuts off a torn tail. It also fills one set of
 * keys per record kind, so that the Append methods queue only what neither the file nor the queue
 * holds. Flush writes the queue out at once. The flag storing_ links them: it is set by a
 * successful Open and cleared by a failed Flush, and while it is false nothing is queued.
 */
#include "velt_renderer/pipelines/pipeline_storage.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <cstring>
#include <fstream>
#include <system_error>

#include "files/files.h"
#include "rex/filesystem.h"
#include "rex/logging.h"

namespace velt_renderer {
namespace {

namespace fs = std::filesystem;

// The size of PipelineKey is part of the header, so a build whose key has another size starts the
// file again instead of misreading its records. A change of layout that keeps the size needs a new
// version number.
struct Header {
  char magic[4] = {'V', 'R', 'P', 'S'};
  uint32_t version = 2;
  uint32_t key_size = sizeof(PipelineKey);
  uint32_t reserved = 0;
};

// The fixed part of a shader record: tag 1, kind 1, word count 4 and hash 8 bytes. The microcode
// follows, so a shader of 3 words takes 14 + 12 = 26 bytes.
constexpr size_t kShaderHead = 14;

// False: the record is cut short, or is none.
bool ReadAnyRecord(RecordReader& reader, StoredRecords& records) {
  if (reader.Peek() != 'S') return ReadRecord(reader, records);
  if (!reader.Has(kShaderHead)) return false;
  // Reads through a copy: when the microcode turns out to be cut short, the caller's reader still
  // stands at the record's start, and that is where Open cuts the file.
  RecordReader ahead = reader;
  ahead.Skip(1);
  StoredShader shader;
  shader.kind = ahead.Take<uint8_t>();
  const uint32_t word_count = ahead.Take<uint32_t>();
  shader.hash = ahead.Take<uint64_t>();
  if (!ahead.Has(size_t(word_count) * sizeof(uint32_t))) return false;
  shader.ucode = ahead.TakeWords(word_count);
  reader = ahead;
  // A damaged one is passed over, and stored anew when the game uses it.
  const uint64_t hash = XXH3_64bits(shader.ucode.data(), shader.ucode.size() * sizeof(uint32_t));
  if (shader.kind <= 1 && shader.hash == hash) records.shaders.push_back(std::move(shader));
  return true;
}

bool HasHeader(std::string_view bytes) {
  constexpr Header kHeader;
  // Compares the first 12 bytes only; the reserved field may hold anything.
  return bytes.size() >= sizeof kHeader && std::memcmp(bytes.data(), &kHeader, offsetof(Header, reserved)) == 0;
}

// Gives the end of the last whole record.
size_t ReadRecords(std::string_view bytes, StoredRecords& records) {
  RecordReader reader(bytes);
  reader.Skip(sizeof(Header));
  while (reader.Has(1) && ReadAnyRecord(reader, records)) {
  }
  return reader.position();
}

bool StartAgain(const fs::path& path) {
  std::ofstream file(path, std::ios::binary | std::ios::trunc);
  constexpr Header kHeader;
  file.write(reinterpret_cast<const char*>(&kHeader), sizeof kHeader);
  file.close();
  return !file.fail();
}

}  // namespace

bool PipelineStorage::Open(const fs::path& path, StoredRecords& records) {
  path_ = path;
  std::error_code error;
  // An error here is passed over: if the directory is missing after all, writing the file fails
  // and is reported then.
  fs::create_directories(path.parent_path(), error);
  const auto refuse = [&] {
    rex::log::Warn("[velt_renderer] pipeline storage: cannot write {}", rex::path_to_utf8(path));
    return false;
  };
  std::string bytes;
  if (files::ReadWhole(path, bytes) == files::ReadResult::kUnreadable) return refuse();
  if (!HasHeader(bytes)) {
    if (!bytes.empty()) {
      rex::log::Info("[velt_renderer] pipeline storage {}: another version, started again", rex::path_to_utf8(path));
    }
    storing_ = StartAgain(path);
    return storing_ || refuse();
  }
  // Collected apart from the caller's records, which stay untouched if cutting the file fails
  // below.
  StoredRecords found;
  const size_t end = ReadRecords(bytes, found);
  if (end != bytes.size()) {
    rex::log::Info("[velt_renderer] pipeline storage {}: a record cut short at the end, dropped",
                   rex::path_to_utf8(path));
    // The good records stay where they are: whatever ends the program now, they are there.
    fs::resize_file(path, end, error);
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

void PipelineStorage::AppendShader(uint8_t kind, uint64_t hash, const uint32_t* ucode, uint32_t word_count) {
  // The order matters: while nothing is stored, the set isn't touched either. A key enters the set
  // when it is queued, not when it is written.
  if (!storing_ || !shaders_.insert(KeyOf(kind, hash)).second) return;
  pending_ += 'S';
  AppendValue(pending_, kind);
  AppendValue(pending_, word_count);
  AppendValue(pending_, hash);
  pending_.append(reinterpret_cast<const char*>(ucode), word_count * sizeof(uint32_t));
}

void PipelineStorage::AppendTranslation(uint8_t kind, uint64_t shader_hash, uint64_t modification) {
  const StoredTranslation translation{kind, shader_hash, modification};
  if (storing_ && translations_.insert(KeyOf(translation)).second) AppendRecord(pending_, translation);
}

void PipelineStorage::AppendPipeline(StoredPipeline pipeline) {
  // Addresses mean nothing in another run. They are cleared before the key is computed and the
  // record queued; RecordReplay finds the shaders by their hashes.
  pipeline.key.vertex_shader = pipeline.key.pixel_shader = nullptr;
  if (storing_ && pipelines_.insert(KeyOf(pipeline)).second) AppendRecord(pending_, pipeline);
}

bool PipelineStorage::Flush() {
  if (pending_.empty()) return storing_;
  std::ofstream file(path_, std::ios::binary | std::ios::app);
  file.write(pending_.data(), std::streamsize(pending_.size()));
  // Closing writes out what the stream still buffers, so only after it does fail() tell the whole
  // result.
  file.close();
  pending_.clear();
  if (!file.fail()) return true;
  rex::log::Warn("[velt_renderer] pipeline storage: cannot append to {}; not stored any more",
                 rex::path_to_utf8(path_));
  // A failed append may have left part of a record at the end. Anything appended after it would be
  // unreadable, so storing ends here and the next Open cuts the tail.
  storing_ = false;
  return false;
}

bool ReadPipelineStorage(const fs::path& path, StoredRecords& records) {
  std::string bytes;
  if (files::ReadWhole(path, bytes) != files::ReadResult::kRead || !HasHeader(bytes)) return false;
  // The end is ignored: a torn last record is left out, but stays in the file.
  ReadRecords(bytes, records);
  return true;
}

}  // namespace velt_renderer
