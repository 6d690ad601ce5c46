// Chooses, for a draw, the pipeline whose pixel shader was made for that draw's own values.
#pragma once

#include <cstdint>
#include <utility>

#include "graphics/spirv/system_constants.h"
#include "velt_renderer/pipelines/pipeline_cache.h"
#include "velt_renderer/pipelines/shader_cache.h"

namespace velt_renderer {

class SpecializedPipelines {
 public:
  SpecializedPipelines(ShaderCache& shaders, PipelineCache& pipelines) : shaders_(shaders), pipelines_(pipelines) {}

  struct Draw {
    PipelineCache::Entry& entry;  // with a pixel shader
    const PipelineKey& key;
    uint64_t pixel_modification;
    uint32_t pixel_slots;  // the fetch constants that its pixel shader samples
    const rex::graphics::SystemConstantBlock& constants;
  };
  // Null: the generic pipeline draws, for now or for good.
  PipelineCache::Variant* Find(const Draw& draw);
  void EndFrame() {
    if (std::exchange(is_wanted_, false) && frames_to_wait_ > 0) --frames_to_wait_;
  }

  struct Counts {  // since the last time
    uint32_t requests = 0;
    uint32_t draws = 0;  // of whoever draws them
    uint32_t new_pipelines = 0;
  };
  Counts counts;

 private:
  bool FindWords(const Draw& draw);
  PipelineCache::Variant* Request(const Draw& draw, uint64_t variant_key);

  ShaderCache& shaders_;
  PipelineCache& pipelines_;
  std::vector<uint32_t> values_;  // of the draw
  // New ones are begun one by one: a new screen wants many, and has enough to make in its first frame. Meanwhile some
  // drivers don't draw.
  static constexpr uint32_t kPause = 4;  // frames
  uint32_t frames_to_wait_ = kPause;
  bool is_wanted_ = false;
};

}  // namespace velt_renderer
