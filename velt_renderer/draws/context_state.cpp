/*
 * Passes the draw path's settings to the device context through the record queue and leaves out
 * values equal to the last ones. What is remembered is the state that the context will have once
 * the queued calls have run, so it holds only while nobody else uses the context; after that,
 * Forget makes each setting news again. New targets or another pipeline void the remembered
 * binding, so both must be set before the bindings are committed.
 */
#include "velt_renderer/draws/context_state.h"

#include <algorithm>

namespace velt_renderer {

using namespace Diligent;

namespace {

// True when that is news.
template <typename Value>
bool Change(std::optional<Value>& last, const Value& value) {
  // Compares bits, not numbers: 0.0 and -0.0 count as different. An empty optional, as after
  // Forget, is news whatever the value.
  if (last && EqualWords(&*last, &value, sizeof value / sizeof(uint32_t))) return false;
  last = value;
  return true;
}

bool IsUnreadable(const ITexture* texture) {
  const RESOURCE_STATE state = texture->GetState();
  return state != RESOURCE_STATE_SHADER_RESOURCE && state != RESOURCE_STATE_DEPTH_READ;
}

}  // namespace

void ContextState::Forget() {
  targets_.reset();
  viewport_.reset();
  scissor_.reset();
  stencil_reference_.reset();
  blend_factors_.reset();
  pipeline_ = nullptr;
  binding_ = nullptr;
}

void ContextState::SetTargets(const Targets& targets) {
  if (!Change(targets_, targets)) return;
  // A texture that was drawn into may be read next.
  binding_ = nullptr;
  queue_.Call([=](IDeviceContext* context) {
    context->SetRenderTargets(uint32_t(targets.color_count), targets.colors.data(), targets.depth,
                              RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  });
}

void ContextState::SetPipeline(IPipelineState* pipeline) {
  // The pipeline itself is queued even when it is the same; only the binding depends on the
  // comparison.
  if (pipeline_ != pipeline) binding_ = nullptr;
  pipeline_ = pipeline;
  queue_.Call([=](IDeviceContext* context) { context->SetPipelineState(pipeline); });
}

bool ContextState::CommitBindings(PipelineCache::BindingSet& set, bool rewritten) {
  const bool is_other = binding_ != &set || rewritten;
  binding_ = &set;
  // The texture states are looked at when the queue gets here, since calls recorded earlier may
  // change them. A rewritable set, or a texture in another state, is committed with transitions
  // even if it is the last set again. The set is held by reference and must live until then.
  queue_.Call([&set, is_other, is_rewritable = set.is_rewritable](IDeviceContext* context) {
    if (is_rewritable || std::ranges::any_of(set.textures, IsUnreadable)) {
      context->CommitShaderResources(set.binding, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    } else if (is_other) {
      context->CommitShaderResources(set.binding, RESOURCE_STATE_TRANSITION_MODE_NONE);
    }
  });
  return is_other;
}

void ContextState::SetViewport(const Viewport& viewport) {
  if (!Change(viewport_, viewport)) return;
  queue_.Call([=](IDeviceContext* context) { context->SetViewports(1, &viewport); });
}

void ContextState::SetScissor(const Rect& scissor) {
  if (!Change(scissor_, scissor)) return;
  queue_.Call([=](IDeviceContext* context) { context->SetScissorRects(1, &scissor); });
}

void ContextState::SetStencilReference(uint8_t reference) {
  if (stencil_reference_ == reference) return;
  stencil_reference_ = reference;
  queue_.Call([=](IDeviceContext* context) { context->SetStencilRef(reference); });
}

void ContextState::SetBlendFactors(const std::array<float, 4>& factors) {
  if (!Change(blend_factors_, factors)) return;
  queue_.Call([=](IDeviceContext* context) { context->SetBlendFactors(factors.data()); });
}

void ContextState::Draw(const Primitives& primitives) {
  if (!primitives.indices) {
    queue_.Call([count = primitives.count](IDeviceContext* context) { context->Draw({count}); });
    return;
  }
  queue_.Call([=](IDeviceContext* context) {
    context->SetIndexBuffer(primitives.indices, primitives.offset, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    context->DrawIndexed({primitives.count, primitives.index_type});
  });
}

}  // namespace velt_renderer
