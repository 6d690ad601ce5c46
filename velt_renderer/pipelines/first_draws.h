// Has the GPU draw with each pipeline once before the game does: drivers leave part of the work to the first draw.
//
//   first_draws.Add(entry, key);
//   first_draws.DrawSome(context);  // now and then
#pragma once

#include <array>
#include <map>
#include <vector>

#include "velt_renderer/pipelines/pipeline_cache.h"

namespace velt_renderer {

// The renderer's thread, while nothing else is drawn.
class FirstDraws {
 public:
  FirstDraws(Diligent::IRenderDevice* device, PipelineCache& pipelines) : device_(device), pipelines_(pipelines) {}

  void Add(PipelineCache::Entry& entry, const PipelineKey& key) { waiting_.push_back({&entry, key}); }
  // With a few of those that are ready, so that the game's first draws don't wait for long. False when there are none,
  // or the GPU has not done the last ones yet.
  bool DrawSome(Diligent::IDeviceContext* context);

 private:
  struct Waiting {
    PipelineCache::Entry* entry;
    PipelineKey key;
  };
  void Draw(Diligent::IDeviceContext* context, const Waiting& pipeline);
  Diligent::ITextureView* Target(const PipelineKey& key, size_t number);  // null where the pipeline has none

  Diligent::IRenderDevice* const device_;
  PipelineCache& pipelines_;
  std::vector<Waiting> waiting_;
  std::map<std::array<size_t, 3>, Diligent::RefPtr<Diligent::ITexture>> targets_;  // by number, format and samples
  Diligent::RefPtr<Diligent::IFence> fence_;
  uint64_t submissions_ = 0;
};

}  // namespace velt_renderer
