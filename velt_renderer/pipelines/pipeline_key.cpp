/*
 * Tests a pipeline key field by field and gives a plain yes or no, without changing the key. The
 * public check starts with the targets, their blending and the depth format, then goes on to the
 * fixed state. State that is switched off is held to looser rules, since a zeroed key leaves zeros
 * there that the enabled state would not accept.
 */
#include "velt_renderer/pipelines/pipeline_key.h"

#include <cmath>

#include "velt_renderer/device/render_targets.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

constexpr bool IsIn(uint32_t value, uint32_t first, uint32_t last) { return value >= first && value <= last; }
constexpr bool IsFlag(uint8_t value) { return value <= 1; }

// An all-zero face fails, because zero is the undefined operation and lies below KEEP. So the
// caller tests faces only while stencil is enabled.
bool IsPossible(const PipelineKey::StencilFace& face) {
  return IsIn(face.fail_op, STENCIL_OP_KEEP, STENCIL_OP_DECR_WRAP) &&
         IsIn(face.depth_fail_op, STENCIL_OP_KEEP, STENCIL_OP_DECR_WRAP) &&
         IsIn(face.pass_op, STENCIL_OP_KEEP, STENCIL_OP_DECR_WRAP) &&
         IsIn(face.func, COMPARISON_FUNC_NEVER, COMPARISON_FUNC_ALWAYS);
}

bool IsPossible(const PipelineKey::Blend& blend) {
  // The range ends before the factors that read a second colour output of the pixel shader.
  constexpr uint32_t kFirst = BLEND_FACTOR_ZERO, kLast = BLEND_FACTOR_INV_BLEND_FACTOR;
  if (!IsFlag(blend.enable) || blend.write_mask > COLOR_MASK_ALL) return false;
  return !blend.enable ||
         (IsIn(blend.src, kFirst, kLast) && IsIn(blend.dest, kFirst, kLast) && IsIn(blend.src_alpha, kFirst, kLast) &&
          IsIn(blend.dest_alpha, kFirst, kLast) && IsIn(blend.op, BLEND_OPERATION_ADD, BLEND_OPERATION_MAX) &&
          IsIn(blend.op_alpha, BLEND_OPERATION_ADD, BLEND_OPERATION_MAX));
}

bool IsColorFormat(uint16_t format) {
  constexpr uint32_t kGuestFormats = 16;
  for (uint32_t guest_format = 0; guest_format < kGuestFormats; ++guest_format) {
    // Searches the guest formats backwards from their host format, so what passes here follows
    // HostColorFormat when that changes.
    if (HostColorFormat(guest_format) == format) return format != TEX_FORMAT_UNKNOWN;
  }
  return false;
}

bool HasPossibleTargets(const PipelineKey& key) {
  if (key.render_target_count > PipelineKey::kMaxTargets) return false;
  // Runs over all the slots, not just the counted ones: with a count of 2, a format in slot 2
  // fails, while an empty slot 0 passes.
  for (size_t i = 0; i < PipelineKey::kMaxTargets; ++i) {
    // A target may be left out between others.
    if (key.rtv_formats[i] != 0 && (i >= key.render_target_count || !IsColorFormat(key.rtv_formats[i]))) return false;
    if (!IsPossible(key.blend[i])) return false;
  }
  return key.dsv_format == 0 || key.dsv_format == TEX_FORMAT_D24_UNORM_S8_UINT ||
         key.dsv_format == TEX_FORMAT_D32_FLOAT_S8X24_UINT;
}

}  // namespace

bool IsPossible(const PipelineKey& key) {
  const uint8_t samples = key.sample_count;
  const bool has_samples = samples == 1 || samples == 2 || samples == 4 || samples == 8;
  // An unknown depth function passes only with depth off. The slope bias is a float read as raw
  // bytes, so NaN and infinity must be refused explicitly.
  return HasPossibleTargets(key) && has_samples &&
         IsIn(key.topology, PRIMITIVE_TOPOLOGY_TRIANGLE_LIST, PRIMITIVE_TOPOLOGY_LINE_STRIP) &&
         IsIn(key.cull_mode, CULL_MODE_NONE, CULL_MODE_BACK) && IsFlag(key.front_counter_clockwise) &&
         IsFlag(key.wireframe) && IsFlag(key.depth_clip) && IsFlag(key.depth_enable) && IsFlag(key.depth_write) &&
         IsFlag(key.stencil_enable) && IsIn(key.depth_func, COMPARISON_FUNC_UNKNOWN, COMPARISON_FUNC_ALWAYS) &&
         (!key.depth_enable || key.depth_func != COMPARISON_FUNC_UNKNOWN) &&
         (!key.stencil_enable || (IsPossible(key.stencil_front) && IsPossible(key.stencil_back))) &&
         std::isfinite(key.slope_scaled_depth_bias);
}

}  // namespace velt_renderer
