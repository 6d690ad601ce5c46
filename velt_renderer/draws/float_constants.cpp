/*
 * Copies the float constants that a shader uses, and adapts those that describe a texture whose
 * host size differs from the game's. Without listed constants Write copies straight to the
 * destination. Otherwise it fills values_, lets FollowTextureSize replace sizes and FollowTexels
 * shrink sample offsets there, and copies the result on. The copy is packed, four floats for each
 * used register, so Find may be called only for registers that Uses has confirmed. Each of the two
 * steps changes the constants of at most one entry per call.
 */
#include "velt_renderer/draws/float_constants.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <optional>

#include "rex/logging.h"
#include "velt_renderer/device/words.h"
#include "velt_renderer/draws/system_constants.h"
#include "velt_renderer/flags.h"
#include "velt_renderer/motion/vertex_constants.h"

namespace velt_renderer {

using namespace rex::graphics;

namespace {

constexpr uint32_t kStageConstants = 256;
constexpr uint32_t kTextureSlots = 32;

uint8_t StageOf(const Shader& shader) { return shader.type == ShaderType::kPixel; }
const char* StageName(const Shader& shader) { return shader.type == ShaderType::kPixel ? "pixel" : "vertex"; }

// The tolerance is relative, so that sizes and their reciprocals are held to the same precision:
// 0.0128 around 1280, but about 0.0000000078 around 1/1280.
bool IsNear(float value, float expected) { return std::abs(value - expected) <= 1e-5f * std::abs(expected); }

struct TextureSize {
  float width, height;
};

bool IsTexelOffset(float texels) {
  constexpr float kFarthest = 8.5f;
  const float distance = std::abs(texels);
  // The tolerance is 0.001 texels up to a distance of one and grows with it beyond, to 0.008 at
  // eight texels. Eight is the largest whole offset within the limit. NaN fails the comparisons
  // and is refused.
  return distance <= kFarthest && std::abs(texels - std::round(texels)) <= 0.001f * std::max(distance, 1.0f);
}

// How many texels an offset means: of the width, or else of the height. None when neither gives whole ones.
std::optional<float> TexelsOf(float offset, const TextureSize& size) {
  // The width comes first, so an offset that is whole in both counts as one of the width. For
  // 1280x720, 1/720 gives 1.78 texels of the width and is passed over, then exactly one of the
  // height.
  for (const float side : {size.width, size.height}) {
    if (IsTexelOffset(offset * side)) return offset * side;
  }
  return std::nullopt;
}

// Whether all values are offsets by whole texels, and not all zero.
bool AreTexelOffsets(std::span<const float> values, const TextureSize& size) {
  // Zero is a whole offset for any size, so a run of zeros would pass without telling anything; at
  // least one value must differ from it.
  return std::ranges::all_of(values, [&](float value) { return TexelsOf(value, size).has_value(); }) &&
         std::ranges::any_of(values, [](float value) { return value != 0; });
}

}  // namespace

// True only if the whole run is used, which also means that it has no gaps in the packed copy.
bool FloatConstants::Uses(const Shader& shader, uint32_t constant, uint32_t count) const {
  // The count is checked first so that the subtraction can't wrap. Four registers from c254 are
  // refused, as 254 is above 252.
  if (count > kStageConstants || constant > kStageConstants - count) return false;
  for (uint32_t i = constant; i < constant + count; ++i) {
    if (!(shader.float_constants_used[i / 64] >> i % 64 & 1)) return false;
  }
  return true;
}

// A register's place is the number of used registers before it. With c0, c2 and c70 in use, c70
// has two before it in word 0 and none in word 1, so its values start at float 8. The pointer
// lasts until values_ is resized.
float* FloatConstants::Find(const Shader& shader, uint32_t constant) {
  uint32_t place = 0;
  for (uint32_t word = 0; word < constant / 64; ++word) {
    place += static_cast<uint32_t>(std::popcount(shader.float_constants_used[word]));
  }
  const uint64_t before = (uint64_t{1} << constant % 64) - 1;
  place += static_cast<uint32_t>(std::popcount(shader.float_constants_used[constant / 64] & before));
  return &values_[place * 4];
}

void FloatConstants::Write(float* values, const Shader& shader, const GuestRegisters& registers,
                           TextureBindings& textures) {
  // The steps below have to read the constants back, which they do in values_ rather than in the
  // destination.
  if (texture_sizes.empty() && sample_offsets.empty()) return CopyFloatConstants(shader, registers, values);
  values_.resize(shader.float_constant_count * 4);
  CopyFloatConstants(shader, registers, values_.data());
  const Draw draw = {shader, registers, textures};
  FollowTextureSize(draw);
  FollowTexels(draw);
  CopyWords(values, values_.data(), values_.size());
}

void FloatConstants::FollowTextureSize(const Draw& draw) {
  for (const Profile::TextureSizeConstant& entry : texture_sizes) {
    if (entry.stage != StageOf(draw.shader) || entry.fetch_constant >= kTextureSlots ||
        !Uses(draw.shader, entry.constant_register, 1)) {
      continue;
    }
    const ResolvedTexture* resolved =
        draw.textures.ResolvedTextureFor(TextureFetchOf(draw.registers, entry.fetch_constant));
    // At the game's own size the constant is already right.
    if (!resolved || (resolved->host_width == resolved->key.width && resolved->host_height == resolved->key.height)) {
      continue;
    }
    const auto constant_for = [](uint32_t width, uint32_t height) {
      const TextureSize size = {static_cast<float>(width), static_cast<float>(height)};
      return std::array{size.width, size.height, 1 / size.width, 1 / size.height};
    };
    const std::span<float> values(Find(draw.shader, entry.constant_register), 4);
    // The entry only says where a size may be. The register must hold the game's width, height and
    // their reciprocals now, or it is left alone. For 1280x720 shown at 2560x1440, {1280, 720,
    // 1/1280, 1/720} becomes {2560, 1440, 1/2560, 1/1440}.
    if (!std::ranges::equal(values, constant_for(resolved->key.width, resolved->key.height), IsNear)) continue;
    std::ranges::copy(constant_for(resolved->host_width, resolved->host_height), values.begin());
    static bool logged = false;
    // The flag is shared by all shaders and entries, so only the first replacement is logged.
    if (!std::exchange(logged, true)) {
      rex::log::Info(
          "[velt_renderer] the {} shader's c{} holds the size of the texture at fetch constant {}: its host size {}x{} "
          "instead of the game's {}x{} (D93)",
          StageName(draw.shader), entry.constant_register, entry.fetch_constant, resolved->host_width,
          resolved->host_height, resolved->key.width, resolved->key.height);
    }
    return;
  }
}

void FloatConstants::FollowTexels(const Draw& draw) {
  // Read once, at the first call; a later change of the flag has no effect.
  static const bool is_on = flags::texel_offset_constants;
  if (!is_on) return;
  for (const Profile::SampleOffsetConstants& entry : sample_offsets) {
    const uint32_t count = entry.register_count;
    if (entry.stage != StageOf(draw.shader) || entry.fetch_constant >= kTextureSlots || count < 1 || count > 8 ||
        !Uses(draw.shader, entry.first_register, count)) {
      continue;
    }
    const ResolvedTexture* resolved =
        draw.textures.ResolvedTextureFor(TextureFetchOf(draw.registers, entry.fetch_constant));
    // Unlike sizes, offsets are adapted only if the host texture is larger in at least one
    // direction. A width or height of 0 is refused because the ratio divides by them.
    if (!resolved || resolved->key.width == 0 || resolved->key.height == 0 ||
        (resolved->host_width <= resolved->key.width && resolved->host_height <= resolved->key.height)) {
      continue;
    }
    const TextureSize guest = {static_cast<float>(resolved->key.width), static_cast<float>(resolved->key.height)};
    const uint32_t last_register = entry.first_register + count - 1;
    // Registers that follow each other do so in the copy as well.
    const std::span<float> values(Find(draw.shader, entry.first_register), size_t{count} * 4);
    if (!AreTexelOffsets(values, guest)) {
      static bool logged = false;
      if (!std::exchange(logged, true)) {
        rex::log::Warn(
            "[velt_renderer] the {} shader's c{}-c{} (texture at fetch constant {}, {}x{}) are not offsets in its "
            "texels: {} {} {} {}... left as they are (D143)",
            StageName(draw.shader), entry.first_register, last_register, entry.fetch_constant, resolved->key.width,
            resolved->key.height, values[0], values[1], values[2], values[3]);
      }
      continue;
    }
    // One divisor serves all values, and the smaller ratio is taken when the directions differ: 3
    // and 2 give 2.
    const float ratio = std::min(static_cast<float>(resolved->host_width) / guest.width,
                                 static_cast<float>(resolved->host_height) / guest.height);
    static bool logged = false;
    // Logged before the division, so that the message shows the game's own offset.
    if (!std::exchange(logged, true)) {
      const float largest = *std::ranges::max_element(values, {}, [](float value) { return std::abs(value); });
      rex::log::Info(
          "[velt_renderer] the {} shader's c{}-c{} hold sample offsets in texels of the texture at fetch constant {} "
          "({} = {:.2f} texels of its {}x{}): divided by {:.4f}, its host size {}x{} (D143)",
          StageName(draw.shader), entry.first_register, last_register, entry.fetch_constant, largest,
          TexelsOf(largest, guest).value_or(0), resolved->key.width, resolved->key.height, ratio, resolved->host_width,
          resolved->host_height);
    }
    // An offset of one texel stays one texel, now of the host's texture: from 640x360 to 1920x1080
    // the ratio is 3, and 1/640 becomes 1/1920.
    for (float& value : values) value /= ratio;
    return;
  }
}

}  // namespace velt_renderer
