// A file of all shaders, translations and pipelines that the game has used, so that the next start makes them before
// they are needed. It only grows.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <unordered_set>

#include "velt_renderer/pipelines/stored_records.h"

namespace velt_renderer {

// One thread at a time.
class PipelineStorage {
 public:
  // Adds what the file holds to the records. False: the file can't be read whole or written; nothing will be stored,
  // and the file stays as it is.
  bool Open(const std::filesystem::path& path, StoredRecords& records);

  // Queued until Flush, unless the file has them. The shader's hash is that of its microcode.
  void AppendShader(uint8_t kind, uint64_t hash, const uint32_t* ucode, uint32_t word_count);
  void AppendTranslation(uint8_t kind, uint64_t shader_hash, uint64_t modification);
  void AppendPipeline(StoredPipeline pipeline);
  bool Flush();  // false: it can't be written, and nothing is stored any more

 private:
  std::filesystem::path path_;
  bool storing_ = false;
  std::string pending_;
  std::unordered_set<uint64_t> shaders_;
  std::unordered_set<uint64_t> translations_;
  std::unordered_set<uint64_t> pipelines_;
};

// All of a file that is whole, without changing it. False: it is no such file.
bool ReadPipelineStorage(const std::filesystem::path& path, StoredRecords& records);

}  // namespace velt_renderer
