/*
 * Answers which host sampler fits a fetch constant and a shader's binding. Find looks in a small
 * table of recent answers and calls Make when the question differs; Make works out the filters,
 * anisotropy and levels, packs them into a key, and creates a sampler only for a key not met
 * before. Different questions can thus end at the same sampler.
 */
#include "velt_renderer/textures/samplers.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "graphics/microcode/instructions.h"
#include "graphics/textures/texture_layout.h"

namespace velt_renderer {

using namespace Diligent;
using namespace rex::graphics;

namespace {

using enum TextureFetchInfo::Filter;
// Stands for a ratio of 1 << 4, which is 16.
constexpr uint32_t kMostAnisotropic = 5;

// Indexed by the guest's clamp mode, which takes three bits in the sampler's key.
constexpr TEXTURE_ADDRESS_MODE kAddressModes[8] = {
    TEXTURE_ADDRESS_WRAP,  TEXTURE_ADDRESS_MIRROR, TEXTURE_ADDRESS_CLAMP,  TEXTURE_ADDRESS_MIRROR,
    TEXTURE_ADDRESS_CLAMP, TEXTURE_ADDRESS_MIRROR, TEXTURE_ADDRESS_BORDER, TEXTURE_ADDRESS_MIRROR,
};

struct Filters {
  uint32_t magnification = 0, minification = 0, mip = 0, anisotropic = 0;
};

// The shader's own filter wins unless it says to keep the fetch constant's. Anisotropy has its own
// value for that.
Filters FiltersOf(const TextureFetchConstant& fetch, SamplerBindingWord binding) {
  const auto choose = [](uint32_t shader, uint32_t fetch_filter, uint32_t unset) {
    return shader == unset ? fetch_filter : shader;
  };
  return {choose(binding.magnification_filter(), fetch.magnification_filter(), kKeepFilter),
          choose(binding.minification_filter(), fetch.minification_filter(), kKeepFilter),
          choose(binding.mip_filter(), fetch.mip_filter(), kKeepFilter),
          choose(binding.anisotropic_filter(), fetch.anisotropic_filter(), TextureFetchInfo::kKeepAniso)};
}

// The largest ratio of 1 << (result - 1); 0 for none. The player's wish counts where a texture is filtered smoothly and
// has smaller levels to choose from.
uint32_t Anisotropy(const Filters& filters, int32_t wish, bool has_levels, uint32_t device_limit) {
  const bool is_smooth = filters.magnification == kLinear && filters.minification == kLinear && has_levels &&
                         filters.mip != kBaseMap && filters.mip != kKeepFilter;
  // A wish outside 0 to 5 leaves the choice to the game; 0 turns anisotropy off for smoothly
  // filtered textures.
  const bool has_wish = wish >= 0 && wish <= int32_t{kMostAnisotropic};
  const uint32_t wanted = has_wish && is_smooth ? static_cast<uint32_t>(wish) : filters.anisotropic;
  // Steps down to what the device can do: a wish of 5 with a limit of 8 becomes 4, as 1 << 3 is 8.
  // Any wanted level but 0 ends as at least 1.
  uint32_t level = std::min(wanted, kMostAnisotropic);
  while (level >= 2 && 1u << (level - 1) > std::max(device_limit, 1u)) --level;
  return level >= 2 ? level : wanted != 0;
}

}  // namespace

ISampler* Samplers::Find(const TextureFetchConstant& fetch, SamplerBindingWord binding, float lod_bias,
                         int32_t anisotropy_override, bool reads_words) {
  // Only the low 14 bits of the binding count, which leaves bit 14 free for reads_words in the
  // index below.
  const Question question{fetch, binding.word & 0x3FFF, lod_bias, anisotropy_override, reads_words};
  // The shift keeps the top seven bits, an index of 0 to 127. Questions that share a place replace
  // each other, so the whole question is compared.
  Answer& recent = recent_[((uint32_t{reads_words} << 14 | question.binding) * 0x9E3779B1u) >> 25];
  if (!recent.sampler || !(recent.question == question)) recent = {question, Make(question)};
  return recent.sampler;
}

ISampler* Samplers::Make(const Question& question) {
  const TextureFetchConstant& fetch = question.fetch;
  const texture_layout::ClampModes clamp = texture_layout::FetchClampModes(fetch);
  const texture_layout::FetchExtent extent = texture_layout::DecodeFetchExtent(fetch);
  const Filters filters = question.reads_words ? Filters() : FiltersOf(fetch, {question.binding});
  const uint32_t anisotropy =
      Anisotropy(filters, question.anisotropy_override, extent.first_level < extent.last_level, max_anisotropy_);
  // Counted in steps of 1/256 and cut to 16 bits, so that a negative bias doesn't run into higher
  // bits of the key: -0.5 becomes -128, or 0xFF80.
  const auto bias = static_cast<uint16_t>(static_cast<int16_t>(std::lround(question.lod_bias * 256)));
  // Whatever shapes the description below must be in the key, each value in bits of its own;
  // otherwise textures would get a sampler made for others.
  const uint64_t key = clamp.x | clamp.y << 3 | clamp.z << 6 | filters.magnification << 9 | filters.minification << 11 |
                       filters.mip << 13 | anisotropy << 15 | fetch.border_color() << 18 | extent.first_level << 20 |
                       uint64_t{bias} << 24;
  const auto [place, is_new] = samplers_.try_emplace(key);
  if (!is_new) return place->second;

  const auto filter = [&](uint32_t value) {
    // Anisotropic filtering is set for all three filters together, as the host's interfaces
    // expect.
    return anisotropy > 0 ? FILTER_TYPE_ANISOTROPIC : value == kLinear ? FILTER_TYPE_LINEAR : FILTER_TYPE_POINT;
  };
  SamplerDesc desc;
  desc.Name = "VeltRenderer sampler";
  desc.MinFilter = filter(filters.minification);
  desc.MagFilter = filter(filters.magnification);
  desc.MipFilter = filter(filters.mip);
  if (anisotropy > 0) desc.MaxAnisotropy = 1u << (anisotropy - 1);
  desc.AddressU = kAddressModes[clamp.x];
  desc.AddressV = kAddressModes[clamp.y];
  desc.AddressW = kAddressModes[clamp.z];
  if (fetch.border_color() == 1) std::ranges::fill(desc.BorderColor, 1.0f);
  desc.MipLODBias = question.lod_bias;
  desc.MinLOD = static_cast<float>(extent.first_level);
  // Without mips, the range stays so narrow that the nearest level is still the first.
  desc.MaxLOD = filters.mip == kBaseMap ? desc.MinLOD + 0.25f : 1000.0f;
  return place->second = device_->CreateSampler(desc);
}

}  // namespace velt_renderer
