/*
 * Translates the console's face, depth, stencil and blend registers into the fields of a pipeline
 * key. SetRasterizerState must run before SetDepthStencilState, because it resets the depth
 * function that the latter sets for draws with a depth test. Stencil and blend details are written
 * only where they are in use, so the other fields keep what the key came with. The functions at
 * the end only answer questions about a draw and change no key.
 */
#include "velt_renderer/draws/fixed_state.h"

#include <algorithm>
#include <cmath>

#include "graphics/rasterizer/draw_util.h"
#include "graphics/registers/rasterizer_registers.h"

namespace velt_renderer {
namespace {

using namespace Diligent;
using namespace rex::graphics;

// In the alpha equation a colour factor stands for the alpha of the same source, and Direct3D
// refuses colour factors there, so for_alpha swaps them. Source colour thus gives SRC_COLOR for
// the colours and SRC_ALPHA for alpha. Values without a case become zero.
uint8_t HostFactor(BlendFactor factor, bool for_alpha) {
  using enum BlendFactor;
  switch (factor) {
    case kOne:
      return BLEND_FACTOR_ONE;
    case kSourceColor:
      return for_alpha ? BLEND_FACTOR_SRC_ALPHA : BLEND_FACTOR_SRC_COLOR;
    case kOneMinusSourceColor:
      return for_alpha ? BLEND_FACTOR_INV_SRC_ALPHA : BLEND_FACTOR_INV_SRC_COLOR;
    case kSourceAlpha:
      return BLEND_FACTOR_SRC_ALPHA;
    case kOneMinusSourceAlpha:
      return BLEND_FACTOR_INV_SRC_ALPHA;
    case kTargetColor:
      return for_alpha ? BLEND_FACTOR_DEST_ALPHA : BLEND_FACTOR_DEST_COLOR;
    case kOneMinusTargetColor:
      return for_alpha ? BLEND_FACTOR_INV_DEST_ALPHA : BLEND_FACTOR_INV_DEST_COLOR;
    case kTargetAlpha:
      return BLEND_FACTOR_DEST_ALPHA;
    case kOneMinusTargetAlpha:
      return BLEND_FACTOR_INV_DEST_ALPHA;
    case kConstantColor:
    case kConstantAlpha:
      return BLEND_FACTOR_BLEND_FACTOR;
    case kOneMinusConstantColor:
    case kOneMinusConstantAlpha:
      return BLEND_FACTOR_INV_BLEND_FACTOR;
    case kSaturatedSourceAlpha:
      return BLEND_FACTOR_SRC_ALPHA_SAT;
    default:
      return BLEND_FACTOR_ZERO;
  }
}

uint8_t HostOperation(BlendOperation operation) {
  using enum BlendOperation;
  switch (operation) {
    case kSubtract:
      return BLEND_OPERATION_SUBTRACT;
    case kMinimum:
      return BLEND_OPERATION_MIN;
    case kMaximum:
      return BLEND_OPERATION_MAX;
    case kSubtractFromTarget:
      return BLEND_OPERATION_REV_SUBTRACT;
    default:
      return BLEND_OPERATION_ADD;
  }
}

// The kit counts both in the console's order, but from 1.
uint8_t HostFunction(Comparison function) { return static_cast<uint8_t>(static_cast<uint32_t>(function) + 1); }
// Adding 1 works only while both enums run in the same order. The build stops if either end of the
// range moves.
static_assert(COMPARISON_FUNC_NEVER == 1 && COMPARISON_FUNC_ALWAYS == uint32_t(Comparison::kAlways) + 1);
uint8_t HostOperation(StencilOperation operation) { return static_cast<uint8_t>(static_cast<uint32_t>(operation) + 1); }
static_assert(STENCIL_OP_KEEP == 1 && STENCIL_OP_DECR_WRAP == uint32_t(StencilOperation::kDecrementAndWrap) + 1);

PipelineKey::StencilFace HostFace(const StencilFace& face) {
  return {.fail_op = HostOperation(face.on_fail()),
          .depth_fail_op = HostOperation(face.on_depth_fail()),
          .pass_op = HostOperation(face.on_pass()),
          .func = HostFunction(face.function())};
}

// Points and lines have no back face, so they go by the front's stencil even when the back has its
// own.
bool HasBackFaceStencil(DepthControl control, bool polygonal) { return polygonal && control.has_back_stencil(); }

// Points and lines in place of triangles, for the face that is drawn.
bool DrawsEdgesOnly(FaceControl faces) {
  // The key has one wireframe flag for both faces. The back's fill decides when the front is
  // culled, otherwise the front's, also when both are drawn.
  return faces.has_fills() && (faces.culls_front() ? faces.back_fill() : faces.front_fill()) < kFillsTriangles;
}

// Turns an offset into whole steps of the host's integer bias. The size is rounded up before the
// sign is put back, so that a tiny offset still gives a step and opposite offsets stay symmetric.
// For 0.0001 that is 1677.7, so 1678 steps, or with float depth 209.7, so 210 * 8 = 1680.
int32_t DepthBias(float offset, bool is_float_depth) {
  constexpr double kLargest = 0x40000000;
  const double size = std::abs(double{offset});
  const double steps = is_float_depth ? std::ceil(size * 2097152) * 8 : std::ceil(size * 16777215);
  // Written as a negation so that NaN, which fails any comparison, gives 0 as well.
  if (!(steps > 0)) return 0;
  // The limit comes before the cast, since converting a double beyond the range of int32_t is
  // undefined. An infinite offset ends at the limit too.
  return static_cast<int32_t>(std::copysign(std::min(steps, kLargest), offset));
}

}  // namespace

void SetRasterizerState(PipelineKey& key, const GuestRegisters& registers, bool polygonal,
                        const FixedStateSupport& support) {
  const auto faces = registers.Get<FaceControl>();
  key.cull_mode = CULL_MODE_NONE;
  // Culling applies to polygons alone; other primitives keep CULL_MODE_NONE whatever the register
  // says.
  if (polygonal && faces.culls_back()) {
    key.cull_mode = CULL_MODE_BACK;
  } else if (polygonal && faces.culls_front()) {
    key.cull_mode = CULL_MODE_FRONT;
  }
  key.front_counter_clockwise = !faces.front_is_clockwise();
  key.wireframe = support.wireframe && DrawsEdgesOnly(faces);
  // Clipping is turned off only if the device can clamp depth instead; without that it stays on
  // even where the registers switch it off.
  key.depth_clip = !registers.Get<ClipControl>().clipping_off() || !support.depth_clamp;
  key.depth_func = COMPARISON_FUNC_ALWAYS;
}

void SetDepthStencilState(PipelineKey& key, const GuestRegisters& registers, bool polygonal, DepthControl control,
                          Scale scale) {
  key.depth_enable = control.tests_depth();
  key.depth_write = control.tests_and_writes_depth();
  if (control.tests_depth()) key.depth_func = HostFunction(control.function());
  if (control.tests_stencil()) {
    const StencilValues values = StencilValuesFor(registers, polygonal, control);
    key.stencil_enable = true;
    key.stencil_read_mask = values.read_mask();
    key.stencil_write_mask = values.write_mask();
    key.stencil_front = HostFace(control.front_stencil());
    // The host takes operations for both faces, so without a separate back stencil the back
    // repeats the front.
    key.stencil_back = HasBackFaceStencil(control, polygonal) ? HostFace(control.back_stencil()) : key.stencil_front;
  }
  const draw_util::PolygonOffset offset = draw_util::PolygonOffsetFor(registers, polygonal);
  key.depth_bias = DepthBias(offset.offset, registers.Get<DepthInfo>().is_float());
  // A larger target has more pixels along the same slope, so depth changes less from one to the
  // next, and the factor grows to make up for it. With a scale of 16 and targets of 2x3 the result
  // is 16 * 0.0625 * 3 = 3.
  const float slope = offset.scale * 0.0625f * std::max(scale.x, scale.y);
  key.slope_scaled_depth_bias = std::isfinite(slope) ? slope : 0;
}

StencilValues StencilValuesFor(const GuestRegisters& registers, bool polygonal, DepthControl control) {
  // The back's reference and masks count only if the back has its own stencil and the front is
  // culled. When both faces are drawn, the front's values serve for both.
  const bool shows_back_only = registers.Get<FaceControl>().culls_front();
  return registers[HasBackFaceStencil(control, polygonal) && shows_back_only ? RB_STENCILREFMASK_BF
                                                                             : RB_STENCILREFMASK];
}

void SetBlendState(PipelineKey& key, const GuestRegisters& registers, uint32_t color_mask, bool coverage_blends) {
  for (uint32_t i = 0; i < PipelineKey::kMaxTargets; ++i) {
    PipelineKey::Blend& blend = key.blend[i];
    // Each target has four bits of the mask. With 0xF0F, targets 0 and 2 get 0xF, while target 1
    // gets 0 and is skipped with its other blend fields untouched.
    blend.write_mask = color_mask >> 4 * i & 0xF;
    if (blend.write_mask == 0) continue;
    const BlendControl control = registers.BlendControlOf(i);
    const BlendEquation color = control.color(), alpha = control.alpha();
    // One enable flag covers both equations, so if either does more than replace, both are written
    // out.
    if (!color.replaces() || !alpha.replaces()) {
      blend.enable = true;
      blend.src = HostFactor(color.source(), false);
      blend.dest = HostFactor(color.target(), false);
      blend.op = HostOperation(color.operation());
      blend.src_alpha = HostFactor(alpha.source(), true);
      blend.dest_alpha = HostFactor(alpha.target(), true);
      blend.op_alpha = HostOperation(alpha.operation());
    } else if (coverage_blends) {
      // Reached only when the game itself doesn't blend, so its own equations take precedence. A
      // source alpha of 0.25 gives a quarter of the new colour and three quarters of the old.
      blend.enable = true;
      blend.src = blend.src_alpha = BLEND_FACTOR_SRC_ALPHA;
      blend.dest = blend.dest_alpha = BLEND_FACTOR_INV_SRC_ALPHA;
      blend.op = blend.op_alpha = BLEND_OPERATION_ADD;
    }
  }
}

bool BlendsColorTarget0(const GuestRegisters& registers) {
  // A target whose channels are all masked can't be mixed with, whatever its equation. Alpha's
  // equation isn't considered.
  return registers.Get<ColorMask>().channels(0) != 0 && !registers.BlendControlOf(0).color().replaces();
}

bool IsTranslucentDraw(const GuestRegisters& registers) {
  const DepthControl control = draw_util::NormalizedDepthControl(registers);
  return BlendsColorTarget0(registers) && control.tests_depth() && !control.writes_depth();
}

bool WritesDepth(const GuestRegisters& registers) {
  // The write bit alone isn't enough: the depth test must be on too, the same condition that sets
  // depth_write in the key.
  return draw_util::NormalizedDepthControl(registers).tests_and_writes_depth();
}

}  // namespace velt_renderer
