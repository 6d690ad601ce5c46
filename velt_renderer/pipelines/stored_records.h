// The records of shaders, translations and pipelines, as files hold them: a letter, then the fields without gaps.
#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

#include "velt_renderer/pipelines/pipeline_key.h"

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

// Whether a record from a file is one that a draw could have left there. The graphics kit and the driver trust it.
bool IsPossible(const StoredTranslation& translation);
bool IsPossible(const StoredPipeline& pipeline);

// Equal for equal records.
uint64_t KeyOf(uint8_t kind, uint64_t shader_hash);
uint64_t KeyOf(const StoredTranslation& translation);
uint64_t KeyOf(const StoredPipeline& pipeline);

// Takes values off the front of a text, and stops at its end.
class RecordReader {
 public:
  explicit RecordReader(std::string_view bytes) : bytes_(bytes) {}
  bool Has(size_t size) const { return bytes_.size() - position_ >= size; }
  size_t position() const { return position_; }
  char Peek() const { return bytes_[position_]; }
  void Skip(size_t size) { position_ += size; }
  template <typename Value>
  Value Take() {
    Value value;
    std::memcpy(&value, bytes_.data() + position_, sizeof value);
    position_ += sizeof value;
    return value;
  }
  std::vector<uint32_t> TakeWords(size_t count) {
    std::vector<uint32_t> words(count);
    bytes_.copy(reinterpret_cast<char*>(words.data()), count * sizeof(uint32_t), position_);  // also none
    position_ += count * sizeof(uint32_t);
    return words;
  }

 private:
  std::string_view bytes_;
  size_t position_ = 0;
};

template <typename Value>
void AppendValue(std::string& bytes, const Value& value) {
  bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}
void AppendRecord(std::string& bytes, const StoredTranslation& translation);
void AppendRecord(std::string& bytes, const StoredPipeline& pipeline);
// A translation or a pipeline. False: the record is cut short, or another one.
bool ReadRecord(RecordReader& reader, StoredRecords& records);

}  // namespace velt_renderer
