// What the draw path counts.
#pragma once

#include <cstdint>

#include "velt_renderer/draws/motion_draws.h"
#include "velt_renderer/memory/guest_memory.h"
#include "velt_renderer/pipelines/pipeline_cache.h"
#include "velt_renderer/pipelines/shader_cache.h"
#include "velt_renderer/textures/texture_bindings.h"

namespace velt_renderer {

struct DrawStatistics {  // since it was last taken, unless said otherwise
  uint32_t draws = 0;
  uint32_t drawn = 0;
  uint32_t without_targets = 0;
  uint32_t refused = 0;
  uint32_t not_translated = 0;  // left out: a shader was still being translated
  uint32_t not_compiled = 0;    // left out: its pipeline was
  uint32_t waits = 0;           // for either
  double wait_ms = 0;
  double longest_wait_ms = 0;
  uint32_t skipped_in_steady_passes = 0;
  TextureBindings::KindCounts texture_kinds{};
  uint32_t index_uploads = 0;
  GuestMemory::DrawStatistics memory;
  uint32_t variable_writes = 0;
  uint32_t commits = 0;  // draws with another binding than the one before
  uint32_t new_binding_sets = 0;
  uint32_t binding_sets = 0;   // that there are now
  uint32_t inline_writes = 0;  // data of draws that guest memory no longer held
  int32_t unwatched_pages = 0;
  uint64_t memory_copy_bytes = 0;  // that there are now
  uint32_t upload_ahead_batches = 0;
  uint32_t upload_ahead_draws = 0;
  uint32_t specialization_requests = 0;
  uint32_t specialized_draws = 0;
  ShaderCache::Stats shaders;
  PipelineCache::CreationTime pipelines;
  MotionDraws::Counts motion;
  uint32_t jittered_after_view = 0;

  // What is counted adds up; what there is now is the other's.
  void Add(const DrawStatistics& later);
};

}  // namespace velt_renderer
