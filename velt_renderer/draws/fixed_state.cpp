#include "velt_renderer/draws/fixed_state.h"

#include <algorithm>
#include <cmath>

#include "graphics/rasterizer/draw_util.h"

namespace velt_renderer {
namespace {

using namespace Diligent;
using namespace rex::graphics;

constexpr Register kBlendControl[] = {RB_BLENDCONTROL0, RB_BLENDCONTROL1, RB_BLENDCONTROL2, RB_BLENDCONTROL3};
// Source times one, plus destination times zero.
constexpr uint32_t kReplaces = 1;
constexpr uint32_t kEquationBits = 0x1FFF;

uint8_t BlendFactor(uint32_t factor, bool for_alpha) {
  switch (factor) {
    case 1:
      return BLEND_FACTOR_ONE;
    case 4:
      return for_alpha ? BLEND_FACTOR_SRC_ALPHA : BLEND_FACTOR_SRC_COLOR;
    case 5:
      return for_alpha ? BLEND_FACTOR_INV_SRC_ALPHA : BLEND_FACTOR_INV_SRC_COLOR;
    case 6:
      return BLEND_FACTOR_SRC_ALPHA;
    case 7:
      return BLEND_FACTOR_INV_SRC_ALPHA;
    case 8:
      return for_alpha ? BLEND_FACTOR_DEST_ALPHA : BLEND_FACTOR_DEST_COLOR;
    case 9:
      return for_alpha ? BLEND_FACTOR_INV_DEST_ALPHA : BLEND_FACTOR_INV_DEST_COLOR;
    case 10:
      return BLEND_FACTOR_DEST_ALPHA;
    case 11:
      return BLEND_FACTOR_INV_DEST_ALPHA;
    case 12:
    case 14:
      return BLEND_FACTOR_BLEND_FACTOR;
    case 13:
    case 15:
      return BLEND_FACTOR_INV_BLEND_FACTOR;
    case 16:
      return BLEND_FACTOR_SRC_ALPHA_SAT;
    default:
      return BLEND_FACTOR_ZERO;
  }
}

uint8_t BlendOperation(uint32_t operation) {
  static constexpr uint8_t kOperations[8] = {BLEND_OPERATION_ADD, BLEND_OPERATION_SUBTRACT,     BLEND_OPERATION_MIN,
                                             BLEND_OPERATION_MAX, BLEND_OPERATION_REV_SUBTRACT, BLEND_OPERATION_ADD,
                                             BLEND_OPERATION_ADD, BLEND_OPERATION_ADD};
  return kOperations[operation];
}

// The console's functions and stencil operations are the kit's, counted from 0.
uint8_t FromZero(uint32_t value) { return static_cast<uint8_t>(value + 1); }

PipelineKey::StencilFace StencilFace(uint32_t bits) {
  return {.fail_op = FromZero(bits >> 3 & 7),
          .depth_fail_op = FromZero(bits >> 9 & 7),
          .pass_op = FromZero(bits >> 6 & 7),
          .func = FromZero(bits & 7)};
}

bool HasBackFaceStencil(uint32_t depth_control, bool polygonal) {
  return polygonal && (depth_control & draw_util::kBackFaceStencil);
}

// Points and lines in place of triangles, for the face that is drawn.
bool DrawsEdgesOnly(uint32_t mode) {
  constexpr uint32_t kTriangles = 2;
  if ((mode >> 3 & 3) != 1) return false;
  const uint32_t shown_as = mode & draw_util::kCullFront ? mode >> 8 & 7 : mode >> 5 & 7;
  return shown_as < kTriangles;
}

int32_t DepthBias(float offset, bool is_float_depth) {
  constexpr double kLargest = 0x40000000;
  const double size = std::abs(double{offset});
  const double steps = is_float_depth ? std::ceil(size * 2097152) * 8 : std::ceil(size * 16777215);
  if (!(steps > 0)) return 0;
  return static_cast<int32_t>(std::copysign(std::min(steps, kLargest), offset));
}

}  // namespace

void SetRasterizerState(PipelineKey& key, const GuestRegisters& registers, bool polygonal,
                        const FixedStateSupport& support) {
  const uint32_t mode = registers[PA_SU_SC_MODE_CNTL];
  key.cull_mode = CULL_MODE_NONE;
  if (polygonal && (mode & draw_util::kCullBack)) {
    key.cull_mode = CULL_MODE_BACK;
  } else if (polygonal && (mode & draw_util::kCullFront)) {
    key.cull_mode = CULL_MODE_FRONT;
  }
  key.front_counter_clockwise = !(mode >> 2 & 1);
  key.wireframe = support.wireframe && DrawsEdgesOnly(mode);
  const bool clips = !(registers[PA_CL_CLIP_CNTL] >> 16 & 1);
  key.depth_clip = clips || !support.depth_clamp;
  key.depth_func = COMPARISON_FUNC_ALWAYS;
}

void SetDepthStencilState(PipelineKey& key, const GuestRegisters& registers, bool polygonal, uint32_t depth_control,
                          Scale scale) {
  const bool tests = depth_control & draw_util::kDepthTest;
  key.depth_enable = tests;
  key.depth_write = tests && (depth_control & draw_util::kDepthWrite);
  if (tests) key.depth_func = FromZero(depth_control >> 4 & 7);
  if (depth_control & draw_util::kStencilTest) {
    const uint32_t masks = StencilReferenceMask(registers, polygonal, depth_control);
    key.stencil_enable = true;
    key.stencil_read_mask = static_cast<uint8_t>(masks >> 8);
    key.stencil_write_mask = static_cast<uint8_t>(masks >> 16);
    key.stencil_front = StencilFace(depth_control >> 8);
    key.stencil_back =
        HasBackFaceStencil(depth_control, polygonal) ? StencilFace(depth_control >> 20) : key.stencil_front;
  }
  const draw_util::PolygonOffset offset = draw_util::PolygonOffsetFor(registers, polygonal);
  key.depth_bias = DepthBias(offset.offset, registers[RB_DEPTH_INFO] >> 16 & 1);
  const float slope = offset.scale * 0.0625f * std::max(scale.x, scale.y);
  key.slope_scaled_depth_bias = std::isfinite(slope) ? slope : 0;
}

uint32_t StencilReferenceMask(const GuestRegisters& registers, bool polygonal, uint32_t depth_control) {
  const bool shows_back_only = registers[PA_SU_SC_MODE_CNTL] & draw_util::kCullFront;
  return registers[HasBackFaceStencil(depth_control, polygonal) && shows_back_only ? RB_STENCILREFMASK_BF
                                                                                   : RB_STENCILREFMASK];
}

void SetBlendState(PipelineKey& key, const GuestRegisters& registers, uint32_t color_mask, bool coverage_blends) {
  for (uint32_t i = 0; i < PipelineKey::kMaxTargets; ++i) {
    PipelineKey::Blend& blend = key.blend[i];
    blend.write_mask = color_mask >> 4 * i & 0xF;
    if (blend.write_mask == 0) continue;
    const uint32_t control = registers[kBlendControl[i]];
    const uint32_t color = control & kEquationBits, alpha = control >> 16 & kEquationBits;
    if (color != kReplaces || alpha != kReplaces) {
      blend.enable = true;
      blend.src = BlendFactor(color & 0x1F, false);
      blend.dest = BlendFactor(color >> 8, false);
      blend.op = BlendOperation(color >> 5 & 7);
      blend.src_alpha = BlendFactor(alpha & 0x1F, true);
      blend.dest_alpha = BlendFactor(alpha >> 8, true);
      blend.op_alpha = BlendOperation(alpha >> 5 & 7);
    } else if (coverage_blends) {
      blend.enable = true;
      blend.src = blend.src_alpha = BLEND_FACTOR_SRC_ALPHA;
      blend.dest = blend.dest_alpha = BLEND_FACTOR_INV_SRC_ALPHA;
      blend.op = blend.op_alpha = BLEND_OPERATION_ADD;
    }
  }
}

bool BlendsColorTarget0(const GuestRegisters& registers) {
  return (registers[RB_COLOR_MASK] & 0xF) != 0 && (registers[RB_BLENDCONTROL0] & kEquationBits) != kReplaces;
}

bool IsTranslucentDraw(const GuestRegisters& registers) {
  const uint32_t control = draw_util::NormalizedDepthControl(registers);
  return BlendsColorTarget0(registers) && (control & draw_util::kDepthTest) && !(control & draw_util::kDepthWrite);
}

bool WritesDepth(const GuestRegisters& registers) {
  constexpr uint32_t kBoth = draw_util::kDepthTest | draw_util::kDepthWrite;
  return (draw_util::NormalizedDepthControl(registers) & kBoth) == kBoth;
}

}  // namespace velt_renderer
