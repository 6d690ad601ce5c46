// Makes again what earlier runs have recorded. Records of damaged files and those without their shaders are left out.
//
//   RecordReplay replay(device, shaders, pipelines);
//   RecordReplay::Work work = replay.Prepare(records);
//   ...                                       // ask `shaders` for the translations
//   replay.Create(work.pipelines[i], entry);  // until it gives true
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "velt_renderer/pipelines/pipeline_cache.h"
#include "velt_renderer/pipelines/shader_cache.h"
#include "velt_renderer/pipelines/stored_records.h"

namespace velt_renderer {

// The renderer's thread.
class RecordReplay {
 public:
  using Shader = PipelineCache::Shader;
  using Translation = std::pair<Shader*, uint64_t>;  // with its modification
  struct Pipeline {
    Shader* vertex_shader;
    Shader* pixel_shader;  // null: none
    StoredPipeline record;
  };
  struct Work {
    std::vector<Translation> translations;  // each once, with those that the pipelines need
    std::vector<Pipeline> pipelines;
  };

  RecordReplay(Diligent::IRenderDevice* device, ShaderCache& shaders, PipelineCache& pipelines)
      : device_(device), shaders_(shaders), pipelines_(pipelines) {}

  Work Prepare(const StoredRecords& records);  // its shaders are in the cache from then on
  // False while its translations aren't there. The entry is null when it can't be made.
  bool Create(const Pipeline& pipeline, PipelineCache::Entry*& entry);

 private:
  Diligent::IRenderDevice* const device_;
  ShaderCache& shaders_;
  PipelineCache& pipelines_;
};

}  // namespace velt_renderer
