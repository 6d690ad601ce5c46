/*
 * Turns translations and pipelines into tagged records and back, and gives the keys by which they
 * are told apart. What AppendRecord writes, ReadRecord takes in the same order, so the two must
 * change together.
 */
#include "velt_renderer/draws/stored_records.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

namespace velt_renderer {

uint64_t KeyOf(uint8_t kind, uint64_t shader_hash) { return (kind + 1) * 0x9E3779B97F4A7C15 ^ shader_hash; }

uint64_t KeyOf(const StoredTranslation& translation) {
  const uint64_t words[] = {translation.kind, translation.shader_hash, translation.modification};
  return XXH3_64bits(words, sizeof words);
}

// All bytes count, the key's shader pointers too, so equal pipelines need equal pointers to get
// the same key.
uint64_t KeyOf(const StoredPipeline& pipeline) { return XXH3_64bits(&pipeline, sizeof pipeline); }

void AppendRecord(std::string& bytes, const StoredTranslation& translation) {
  bytes += 'T';
  AppendValue(bytes, translation.kind);
  AppendValue(bytes, translation.shader_hash);
  AppendValue(bytes, translation.modification);
}

void AppendRecord(std::string& bytes, const StoredPipeline& pipeline) {
  bytes += 'P';
  AppendValue(bytes, pipeline);
}

// Needs at least one byte left for Peek. Sizes are tested before anything is taken, so on false
// nothing has been skipped or added. A translation takes 1 + 1 + 8 + 8 bytes, a pipeline 1 + 128.
bool ReadRecord(RecordReader& reader, StoredRecords& records) {
  constexpr size_t kTranslationSize = 18, kPipelineSize = 1 + sizeof(StoredPipeline);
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
    default:
      return false;
  }
}

}  // namespace velt_renderer
