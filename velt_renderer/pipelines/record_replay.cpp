/*
 * Turns stored records into work for the shader and pipeline caches. Prepare first puts the stored
 * microcode into the shader cache, then resolves the hashes in translations and pipelines to those
 * shaders, dropping what has none. Create is called again and again for one pipeline until both
 * its translations are settled, and then asks the pipeline cache for the entry.
 */
#include "velt_renderer/pipelines/record_replay.h"

#include <set>

#include "velt_renderer/device/render_targets.h"

namespace velt_renderer {

using namespace Diligent;
using rex::graphics::ShaderType;

RecordReplay::Work RecordReplay::Prepare(const StoredRecords& records) {
  Work work;
  std::set<Translation> seen;
  const auto add = [&](Shader* shader, uint64_t modification) {
    if (shader && seen.insert({shader, modification}).second) work.translations.push_back({shader, modification});
  };
  for (const StoredShader& shader : records.shaders) {
    // The result isn't needed: a shader that fails its analysis stays in the cache as null, so
    // Find gives null below and whatever depends on it is dropped.
    shaders_.GetByMicrocode(ShaderType(shader.kind), shader.ucode.data(), static_cast<uint32_t>(shader.ucode.size()));
  }
  for (const StoredTranslation& translation : records.translations) {
    if (!IsPossible(translation)) continue;
    add(shaders_.Find(ShaderType(translation.kind), translation.shader_hash), translation.modification);
  }
  const bool has_d24s8 = HasD24S8DepthTargets(device_);
  for (const StoredPipeline& record : records.pipelines) {
    Pipeline pipeline = {shaders_.Find(ShaderType::kVertex, record.vertex_hash),
                         record.pixel_hash ? shaders_.Find(ShaderType::kPixel, record.pixel_hash) : nullptr, record};
    // Checked before the translations are added, so a dropped pipeline causes no work. A pixel
    // hash of 0 means that there is no pixel shader, which is no reason to drop it.
    if (!IsPossible(record) || !pipeline.vertex_shader || (record.pixel_hash && !pipeline.pixel_shader)) continue;
    add(pipeline.vertex_shader, record.vertex_modification);
    add(pipeline.pixel_shader, record.pixel_modification);
    // From another graphics card, perhaps.
    if (!has_d24s8 && record.key.dsv_format == TEX_FORMAT_D24_UNORM_S8_UINT) {
      pipeline.record.key.dsv_format = TEX_FORMAT_D32_FLOAT_S8X24_UINT;
    }
    work.pipelines.push_back(pipeline);
  }
  return work;
}

bool RecordReplay::Create(const Pipeline& pipeline, PipelineCache::Entry*& entry) {
  const StoredPipeline& record = pipeline.record;
  PipelineKey key = record.key;
  bool vertex_pending, pixel_pending = false;
  // Both translations are requested before either result is looked at, so the first call queues
  // both and they can be made side by side.
  key.vertex_shader = shaders_.RequestTranslation(*pipeline.vertex_shader, record.vertex_modification, vertex_pending);
  if (pipeline.pixel_shader) {
    key.pixel_shader = shaders_.RequestTranslation(*pipeline.pixel_shader, record.pixel_modification, pixel_pending);
  }
  if (vertex_pending || pixel_pending) return false;
  const bool is_translated = key.vertex_shader && (key.pixel_shader || !pipeline.pixel_shader);
  // Null with a return of true is final: a translation has failed, or the pipeline cache gave
  // none.
  entry = is_translated ? pipelines_.Get(key, pipeline.vertex_shader, pipeline.pixel_shader) : nullptr;
  return true;
}

}  // namespace velt_renderer
