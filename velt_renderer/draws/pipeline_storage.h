// A file of all shaders, translations and pipelines that the game has used, so that the next start makes them before
// they are needed. It only grows.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <unordered_set>
#include <vector>

#include "velt_renderer/draws/pipeline_key.h"

namespace velt_renderer {

struct StoredShader {
  uint8_t kind = 0;             // 0: vertex, 1: pixel
  uint64_t hash = 0;            // XXH3 of the microcode
  std::vector<uint32_t> ucode;  // as it stands in guest memory
};

struct StoredTranslation {
  uint8_t kind = 0;
  uint64_t shader_hash = 0;
  uint64_t modification = 0;
};

struct StoredPipeline {  // as it stands in the file
  uint64_t vertex_hash;
  uint64_t vertex_modification;
  uint64_t pixel_hash;  // 0: no pixel shader
  uint64_t pixel_modification;
  PipelineKey key;
};
static_assert(sizeof(StoredPipeline) == 128);

struct StoredRecords {
  std::vector<StoredShader> shaders;
  std::vector<StoredTranslation> translations;
  std::vector<StoredPipeline> pipelines;
};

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
  void Flush();

 private:
  void AppendBytes(const void* data, size_t size);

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
