#include "velt_renderer/draws/draw_textures.h"

#include <bit>

#include "velt_renderer/draws/system_constants.h"

namespace velt_renderer {

using namespace rex::graphics;

namespace {

template <typename Function>
void ForEachSlot(uint32_t slots, Function function) {
  for (; slots != 0; slots &= slots - 1) function(static_cast<uint32_t>(std::countr_zero(slots)));
}

TextureDimension DimensionOf(uint32_t binding_word) { return static_cast<TextureDimension>(binding_word >> 5 & 3); }

}  // namespace

bool DrawTextures::IsLast(const PipelineCache::Entry& entry, const GuestRegisters& registers, uint32_t slots,
                          float lod_bias) const {
  if (!last_.set || last_.entry != &entry || last_.generation != textures_.generation() || last_.slots != slots ||
      last_.lod_bias != lod_bias || last_.anisotropy != textures_.AnisotropyOverride()) {
    return false;
  }
  bool same = true;
  ForEachSlot(slots, [&](uint32_t slot) { same = same && last_.fetches[slot] == TextureFetchOf(registers, slot); });
  return same;
}

void DrawTextures::GatherViews(const PipelineCache::Shader& shader, const GuestRegisters& registers, float lod_bias) {
  for (const uint32_t word : shader.texture_binding_words) {
    const uint32_t slot = word & 31;
    views_.push_back(textures_.TextureFor(slot, TextureFetchOf(registers, slot), DimensionOf(word), word >> 7 & 1));
  }
  for (const uint32_t word : shader.sampler_binding_words) {
    const SamplerBinding binding{word};
    views_.push_back(textures_.SamplerFor(TextureFetchOf(registers, binding.slot()), binding, lod_bias));
  }
}

DrawTextures::Binding DrawTextures::Find(PipelineCache::Entry& entry, const GuestRegisters& registers, uint32_t slots,
                                         float lod_bias, uint64_t frame) {
  if (IsLast(entry, registers, slots, lod_bias)) {
    textures_.AddDrawCounts(last_.counts);
    last_.set->last_used_frame = frame;
    return {last_.set, false};
  }
  const uint64_t generation = textures_.generation();
  textures_.BeginDraw();
  views_.clear();
  for (const PipelineCache::StageBindings& stage : entry.stages) {
    if (stage.shader) GatherViews(*stage.shader, registers, lod_bias);
  }
  Binding binding;
  binding.set = pipelines_.GetBinding(entry, views_, frame, binding.rewritten);
  last_.set = nullptr;
  // Unless the search itself has changed what textures there are.
  if (binding.set && generation == textures_.generation()) {
    last_.entry = &entry;
    last_.set = binding.set;
    last_.generation = generation;
    last_.slots = slots;
    last_.lod_bias = lod_bias;
    last_.anisotropy = textures_.AnisotropyOverride();
    ForEachSlot(slots, [&](uint32_t slot) { last_.fetches[slot] = TextureFetchOf(registers, slot); });
    last_.counts = textures_.draw_counts();
  }
  return binding;
}

}  // namespace velt_renderer
