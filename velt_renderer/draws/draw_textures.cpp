/*
 * Finds or makes the binding set for a draw's textures and samplers and remembers it beside the
 * state it was made for. Repeat returns a remembered choice whose generation, filtering settings
 * and fetch constants still match. Choose doesn't look for a match: it takes a place from
 * MakeRoom, gathers the views into views_, asks the pipeline cache for a set and records what the
 * choice depends on. A caller that wants reuse therefore asks Repeat first.
 */
#include "velt_renderer/draws/draw_textures.h"

#include <algorithm>
#include <bit>

#include "velt_renderer/device/words.h"

namespace velt_renderer {

using namespace rex::graphics;

namespace {

constexpr uint32_t kFetchWords = std::tuple_size_v<decltype(TextureFetchConstant::words)>;

}  // namespace

bool DrawTextures::Fits(const Choice& choice, const Draw& draw) const {
  if (choice.generation != textures_.generation() || choice.lod_bias != draw.lod_bias ||
      choice.anisotropy != textures_.AnisotropyOverride()) {
    return false;
  }
  const TextureFetchConstant* fetch = choice.fetches.data();
  // Goes through the set bits from the lowest up, the order in which Choose stored the fetches.
  // With slots 0b1010, fetches[0] is compared with slot 1 and fetches[1] with slot 3. The length
  // isn't compared, so the choices must come from draws with the same slots.
  for (uint32_t left = draw.slots; left != 0; left &= left - 1, ++fetch) {
    const auto slot = static_cast<uint32_t>(std::countr_zero(left));
    if (!EqualWords(fetch, &draw.registers[SHADER_CONSTANT_FETCH_00_0 + kFetchWords * slot], kFetchWords)) return false;
  }
  return true;
}

DrawTextures::Choice* DrawTextures::Repeat(Choices& choices, const Draw& draw) {
  const auto found = std::ranges::find_if(choices, [&](const Choice& choice) { return Fits(choice, draw); });
  if (found == choices.end()) return nullptr;
  textures_.AddDrawCounts(found->counts);
  // GetBinding is skipped here, so the set has to be marked as used in this frame.
  found->set->last_used_frame = draw.frame;
  return &*found;
}

DrawTextures::Choice& DrawTextures::MakeRoom(Choices& choices) {
  constexpr size_t kMost = 16;
  const auto outdated =
      std::ranges::find_if(choices, [&](const Choice& choice) { return choice.generation != textures_.generation(); });
  if (outdated != choices.end()) return *outdated;
  // Growing can move the choices, so earlier pointers into the list end here. At 16 a place is
  // given up in turn: a counter of 17 takes place 1.
  return choices.size() < kMost ? choices.emplace_back() : choices[next_given_up_++ % kMost];
}

void DrawTextures::GatherViews(const PipelineCache::Shader& shader, const GuestRegisters& registers, float lod_bias) {
  for (const uint32_t word : shader.texture_binding_words) {
    const TextureBindingWord binding{word};
    views_.push_back(textures_.TextureFor(binding.slot(), TextureFetchOf(registers, binding.slot()),
                                          TextureDimension{binding.dimension()}, binding.is_signed()));
  }
  for (const uint32_t word : shader.sampler_binding_words) {
    const SamplerBindingWord binding{word};
    views_.push_back(textures_.SamplerFor(TextureFetchOf(registers, binding.slot()), binding, lod_bias));
  }
}

DrawTextures::Choice& DrawTextures::Choose(Choices& choices, const Draw& draw) {
  Choice& choice = MakeRoom(choices);
  // Read before the views are gathered, so that a change during the search shows below.
  const uint64_t generation = textures_.generation();
  textures_.BeginDraw();
  views_.clear();
  for (const PipelineCache::StageBindings& stage : draw.entry.stages) {
    if (stage.shader) GatherViews(*stage.shader, draw.registers, draw.lod_bias);
  }
  choice.constants = TextureConstantsOf(draw.registers, draw.slots, textures_, draw.tells_scale);
  choice.variant = nullptr;
  // Stays 0 on the early return, which marks the choice as good for this draw alone.
  choice.generation = 0;
  choice.set = pipelines_.GetBinding(draw.entry, views_, draw.frame, choice.is_rewritten);
  // Another state may rewrite the binding, and the search itself may have changed what textures there are.
  if (!choice.set || choice.set->is_rewritable || generation != textures_.generation()) return choice;
  choice.generation = generation;
  choice.lod_bias = draw.lod_bias;
  choice.anisotropy = textures_.AnisotropyOverride();
  choice.fetches.clear();
  for (uint32_t left = draw.slots; left != 0; left &= left - 1) {
    choice.fetches.push_back(TextureFetchOf(draw.registers, static_cast<uint32_t>(std::countr_zero(left))));
  }
  choice.counts = textures_.draw_counts();
  return choice;
}

}  // namespace velt_renderer
