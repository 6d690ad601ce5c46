/*
 * Draws one triangle with each waiting pipeline that is ready, into textures of one texel with the
 * formats and sample count the pipeline was made for. DrawSome takes a few pipelines per round,
 * and a fence keeps a round from starting before the GPU is through with the last. Targets are
 * made once for each mix of number, format and sample count and then shared by later draws.
 */
#include "velt_renderer/pipelines/first_draws.h"

namespace velt_renderer {

using namespace Diligent;

namespace {
constexpr size_t kDepth = PipelineKey::kMaxTargets;  // its number, behind the colours
}

bool FirstDraws::DrawSome(IDeviceContext* context) {
  constexpr size_t kMost = 4;
  if (waiting_.empty()) return false;
  if (!fence_) fence_ = device_->CreateFence({.Name = "VeltRenderer first draws"});
  // Both counts start at 0, so the first round goes at once. After the third, submissions_ is 3
  // and the next waits until the fence reaches 3.
  if (!fence_ || fence_->GetCompletedValue() < submissions_) return false;
  size_t drawn = 0;
  std::erase_if(waiting_, [&](const Waiting& pipeline) {
    // Returning false keeps the pipeline waiting for a later round.
    if (drawn == kMost || !pipelines_.Ready(*pipeline.entry)) return false;
    Draw(context, pipeline);
    ++drawn;
    return true;
  });
  if (drawn == 0) return false;
  context->EnqueueSignal(fence_, ++submissions_);
  context->Flush();
  return true;
}

// One triangle into a single texel. Constants and textures are not set, and read as zeros.
void FirstDraws::Draw(IDeviceContext* context, const Waiting& pipeline) {
  const PipelineKey& key = pipeline.key;
  ITextureView* colors[kDepth] = {};
  for (size_t i = 0; i < key.render_target_count; ++i) colors[i] = Target(key, i);
  context->SetRenderTargets(key.render_target_count, colors, Target(key, kDepth),
                            RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  // Ready has made own_binding by now.
  context->SetPipelineState(pipeline.entry->pipeline);
  context->CommitShaderResources(pipeline.entry->own_binding.binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  context->Draw({3});
}

ITextureView* FirstDraws::Target(const PipelineKey& key, size_t number) {
  const TEXTURE_FORMAT format = TEXTURE_FORMAT(number == kDepth ? key.dsv_format : key.rtv_formats[number]);
  if (format == TEX_FORMAT_UNKNOWN) return nullptr;
  RefPtr<ITexture>& texture = targets_[{number, format, key.sample_count}];
  if (!texture) {
    TextureDesc desc;
    desc.Name = "VeltRenderer first draws";
    desc.Width = desc.Height = 1;
    desc.Format = format;
    desc.SampleCount = key.sample_count;
    desc.BindFlags = number == kDepth ? BIND_DEPTH_STENCIL : BIND_RENDER_TARGET;
    texture = device_->CreateTexture(desc);
  }
  if (!texture) return nullptr;
  return texture->GetDefaultView(number == kDepth ? TEXTURE_VIEW_DEPTH_STENCIL : TEXTURE_VIEW_RENDER_TARGET);
}

}  // namespace velt_renderer
