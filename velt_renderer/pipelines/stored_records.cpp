/*
 * Checks, hashes, writes and reads the records of translations and pipelines. AppendRecord and
 * ReadRecord have to agree byte for byte: a letter tells the kind, and the values follow as they
 * lie in memory. Reading only checks the length; whether the values make sense is for IsPossible
 * to say.
 */
#include "velt_renderer/pipelines/stored_records.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include "graphics/spirv/modification.h"

namespace velt_renderer {

using rex::graphics::HostVertexShaderKind;
using rex::graphics::PixelModification;
using rex::graphics::VertexModification;

bool IsPossible(const StoredTranslation& translation) {
  // A pixel translation (1) passes whatever its modification is, and 2 or more fails. Only vertex
  // translations are looked into further.
  if (translation.kind != 0) return translation.kind == 1;
  const HostVertexShaderKind form = VertexModification::From(translation.modification).host_vertex_shader_type;
  return form == HostVertexShaderKind::kPlainVertex || form == HostVertexShaderKind::kPointExpansion ||
         form == HostVertexShaderKind::kRectangleExpansion;
}

bool IsPossible(const StoredPipeline& pipeline) {
  const VertexModification vertex = VertexModification::From(pipeline.vertex_modification);
  // With a pixel shader, both sides must name the same interpolators; without one there is nothing
  // to match.
  const bool fit = pipeline.pixel_hash == 0 || PixelModification::From(pipeline.pixel_modification).interpolator_mask ==
                                                   uint64_t{vertex.interpolator_mask};
  const bool has_size = pipeline.key.topology != Diligent::PRIMITIVE_TOPOLOGY_POINT_LIST || vertex.output_point_size;
  return fit && has_size && IsPossible(StoredTranslation{0, pipeline.vertex_hash, pipeline.vertex_modification}) &&
         IsPossible(pipeline.key);
}

// Adding 1 keeps kind 0 from multiplying the constant away. A vertex and a pixel shader with the
// same hash so get different keys.
uint64_t KeyOf(uint8_t kind, uint64_t shader_hash) { return (kind + 1) * 0x9E3779B97F4A7C15 ^ shader_hash; }

uint64_t KeyOf(const StoredTranslation& translation) {
  // Widened to three whole words, as the struct has padding after kind that would get into the
  // hash.
  const uint64_t words[] = {translation.kind, translation.shader_hash, translation.modification};
  return XXH3_64bits(words, sizeof words);
}

// Hashes the bytes of the key's shader pointers too, so records only match when these are the
// same; ReadRecord sets them to null.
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

bool ReadRecord(RecordReader& reader, StoredRecords& records) {
  // The letter counts: 1 + 1 + 8 + 8 = 18 for a translation, 1 + 128 = 129 for a pipeline.
  constexpr size_t kTranslationSize = 18, kPipelineSize = 1 + sizeof(StoredPipeline);
  // Peek doesn't check for the end, so the caller must have at least one byte left. Where this
  // function gives false, the reader hasn't moved.
  switch (reader.Peek()) {
    case 'P': {
      if (!reader.Has(kPipelineSize)) return false;
      reader.Skip(1);
      PipelineKey& key = records.pipelines.emplace_back(reader.Take<StoredPipeline>()).key;
      key.vertex_shader = key.pixel_shader = nullptr;  // whatever a damaged file says
      return true;
    }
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
