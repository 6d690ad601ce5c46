/*
 * Picks a pipeline variant for a draw by the values of the system constants that its pixel shader
 * reads. FindWords settles once per pipeline entry which words count; Find gathers their masked
 * values in values_ and hands their hash to Request as the key. Request looks up or begins the
 * variant and passes values_ on for its shader, so values_ must be filled first.
 */
#include "velt_renderer/pipelines/specialized_pipelines.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <cstring>

namespace velt_renderer {

using rex::graphics::SystemConstantBlock;
using Specialization = PipelineCache::Entry::Specialization;

namespace {

constexpr size_t kMostVariants = 16;  // of one pipeline
constexpr uint32_t WordAt(size_t offset) { return static_cast<uint32_t>(offset / sizeof(uint32_t)); }
constexpr uint32_t kScaledWord = WordAt(offsetof(SystemConstantBlock, textures_resolution_scaled));
constexpr uint32_t kSignWords = WordAt(offsetof(SystemConstantBlock, texture_swizzled_signs));
constexpr uint32_t kSwizzleWords = WordAt(offsetof(SystemConstantBlock, texture_swizzles));
constexpr uint32_t kSwizzleWordsEnd = kSwizzleWords + 16;

// The bits of a word that the shader's own textures give: other draws may have left any others there.
uint32_t MaskOf(uint32_t word, uint32_t slots) {
  if (word == kScaledWord) return slots;
  uint32_t mask = 0;
  if (word >= kSignWords && word < kSwizzleWords) {
    // Each word holds one byte for each of four slots. Slot 5 is in the second sign word at i = 1,
    // so its bit in `slots` gives the mask 0xFF00.
    for (uint32_t i = 0; i < 4; ++i) mask |= slots >> ((word - kSignWords) * 4 + i) & 1 ? 0xFFu << 8 * i : 0;
  } else if (word >= kSwizzleWords && word < kSwizzleWordsEnd) {
    // Here two fields of 12 bits share a word: slot 5 is in the third one at i = 1, which gives
    // 0xFFF000.
    for (uint32_t i = 0; i < 2; ++i) mask |= slots >> ((word - kSwizzleWords) * 2 + i) & 1 ? 0xFFFu << 12 * i : 0;
  } else {
    mask = 0xFFFFFFFF;
  }
  return mask;
}

}  // namespace

bool SpecializedPipelines::FindWords(const Draw& draw) {
  PipelineCache::Entry& entry = draw.entry;
  if (entry.specialization != Specialization::kUnknown) return entry.specialization == Specialization::kWords;
  PipelineCache::Shader& shader = *entry.stages[PipelineCache::kPixel].shader;
  const std::vector<uint32_t>* words = shaders_.SpecializableWords(shader, draw.pixel_modification);
  if (!words) return false;  // not yet
  entry.specialization = words->empty() ? Specialization::kNone : Specialization::kWords;
  entry.specializable_words = words;
  // The masks come from the slots of the draw that gets here first, and then serve all later draws
  // of this entry.
  for (const uint32_t word : *words) entry.word_masks.push_back(MaskOf(word, draw.pixel_slots));
  return !words->empty();
}

PipelineCache::Variant* SpecializedPipelines::Find(const Draw& draw) {
  PipelineCache::Entry& entry = draw.entry;
  if (!shaders_.specialization_enabled() || !entry.uses_signature || !FindWords(draw)) return nullptr;
  ++counts.requests;
  const auto* block = reinterpret_cast<const uint8_t*>(&draw.constants);
  values_.resize(entry.specializable_words->size());
  for (size_t i = 0; i < values_.size(); ++i) {
    std::memcpy(&values_[i], block + (*entry.specializable_words)[i] * sizeof(uint32_t), sizeof(uint32_t));
    // Draws that differ only in textures the shader doesn't sample thus get the same key.
    values_[i] &= entry.word_masks[i];
  }
  PipelineCache::Variant* variant = Request(draw, XXH3_64bits(values_.data(), values_.size() * sizeof(uint32_t)));
  return variant && pipelines_.VariantReady(*variant) ? variant : nullptr;
}

PipelineCache::Variant* SpecializedPipelines::Request(const Draw& draw, uint64_t variant_key) {
  PipelineCache::Entry& entry = draw.entry;
  auto found = entry.variants.find(variant_key);
  if (found == entry.variants.end()) {
    if (entry.variants.size() >= kMostVariants) return nullptr;
    // Set before the pause is checked, because EndFrame counts down only after frames that wanted
    // a new variant. If one is begun in frame 5 and others are wanted in each frame, the next can
    // begin in frame 9.
    is_wanted_ = true;
    if (frames_to_wait_ > 0) return nullptr;
    frames_to_wait_ = kPause;
    found = entry.variants.try_emplace(variant_key).first;
  }
  PipelineCache::Variant& variant = found->second;
  if (variant.pipeline || variant.failed) return &variant;
  bool pending;
  Diligent::IShader* shader = shaders_.RequestSpecialized(
      *entry.stages[PipelineCache::kPixel].shader, draw.pixel_modification, variant_key, values_.data(), pending);
  // The variant stays in the map without a pipeline, so the next draw with this key asks again and
  // needs no new pause.
  if (pending) return nullptr;
  if (shader) variant.pipeline = pipelines_.CreateSpecializedPipeline(draw.key, shader);
  // A failure is remembered, and later requests with this key don't try again.
  variant.failed = !variant.pipeline;
  counts.new_pipelines += variant.pipeline ? 1 : 0;
  return &variant;
}

}  // namespace velt_renderer
