/*
 * Turns guest registers and a draw's inputs into the constants that translated shaders read, in
 * three parts that can be refreshed on their own. WriteStateConstants covers the draw's state,
 * WriteVertexConstants its processed primitives, and TextureConstantsOf returns the texture words
 * as an array instead of writing them to the block. The first two share block.flags: the state
 * function assigns the whole word, the vertex function replaces three index bits and keeps the
 * rest. So the vertex constants have to be written after the state constants, or those three bits
 * are lost.
 */
#include "velt_renderer/draws/system_constants.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

#include "graphics/registers/primitive_registers.h"
#include "graphics/registers/rasterizer_registers.h"

namespace velt_renderer {

using namespace rex::graphics;

namespace {

// A line patch counts as a line just when it is tessellated; the other line types count either
// way.
bool IsLine(uint32_t primitive_type, bool tessellated) {
  switch (primitive_type) {
    case kLineList:
    case kLineStrip:
    case kLineLoop:
    case kLineType21:
      return true;
    case kLinePatch:
      return tessellated;
    default:
      return false;
  }
}

bool ReadsIndices(IndexSource source) {
  return source == IndexSource::kGuestDma || source == IndexSource::kHostConverted ||
         source == IndexSource::kHostBuiltinForDma;
}

struct AlphaTest {
  Comparison function;
  float reference;
};
// With kBlend and depth both tested and written, the test is tightened so that pixels with alpha
// under one half leave no depth behind. Comparisons other than the three handled here keep the
// function and reference from the registers.
AlphaTest AlphaTestOf(const SystemConstantInputs& inputs) {
  using enum Comparison;
  AlphaTest test = {inputs.registers.Get<AlphaControl>().function(), inputs.registers.Float(RB_ALPHA_REF)};
  if (inputs.alpha_to_coverage != AlphaToCoverage::kBlend || !inputs.depth_control.tests_and_writes_depth()) {
    return test;
  }
  // kAlways ignores its reference, so the function has to change too for the 0.5 to have an
  // effect.
  if (test.function == kAlways) return {kGreaterOrEqual, 0.5f};
  // The stricter reference wins: 0.25 becomes 0.5, while 0.75 stays.
  if (test.function == kGreater || test.function == kGreaterOrEqual) test.reference = std::max(test.reference, 0.5f);
  return test;
}

void WritePoints(SystemConstantBlock& block, const SystemConstantInputs& inputs) {
  const auto limits = inputs.registers.Get<PointSizeLimits>();
  const auto size = inputs.registers.Get<PointSize>();
  block.point_vertex_diameter_min = limits.smallest();
  block.point_vertex_diameter_max = limits.largest();
  block.point_constant_diameter[0] = size.width();
  block.point_constant_diameter[1] = size.height();
  // NDC is 2 wide, so a diameter of d pixels is 2d / width across and its radius d / width: 64
  // pixels in a viewport of 1280 give 0.05. The lower bound of 1 keeps an empty viewport from
  // dividing by zero.
  block.point_screen_diameter_to_ndc_radius[0] = 1.0f / static_cast<float>(std::max(inputs.viewport.width, 1u));
  block.point_screen_diameter_to_ndc_radius[1] = 1.0f / static_cast<float>(std::max(inputs.viewport.height, 1u));
}

}  // namespace

void WriteStateConstants(SystemConstantBlock& block, const SystemConstantInputs& inputs) {
  const GuestRegisters& registers = inputs.registers;
  const AlphaTest alpha_test = AlphaTestOf(inputs);

  uint32_t flags = 0;
  const auto set = [&](uint32_t flag, bool on) { flags |= on ? flag : 0; };
  const auto positions = registers.Get<ViewportControl>();
  set(system_flags::kPositionXYTimesW, positions.has_xy_times_w());
  set(system_flags::kPositionZTimesW, positions.has_z_times_w());
  set(system_flags::kPositionHasW, positions.has_w());
  set(system_flags::kPrimitivePolygonal, inputs.polygonal);
  set(system_flags::kPrimitiveLine, IsLine(inputs.primitive_type, inputs.tessellated));
  set(system_flags::kDepthFloat24, registers.Get<DepthInfo>().is_float());
  // The comparison is a field of several bits, so it is shifted in whole instead of going through
  // `set`.
  flags |= static_cast<uint32_t>(alpha_test.function) << system_flags::kAlphaTestShift;
  for (uint32_t target = 0; target < kColorTargets; ++target) {
    const ColorInfo info = registers.ColorInfoOf(target);
    set(system_flags::kConvertColor0ToGamma << target, info.format() == ColorFormat::k_8_8_8_8_GAMMA);
    // The bias is a power of two: -2 gives 0.25 and 3 gives 8.
    block.color_exp_bias[target] = std::ldexp(1.0f, info.exponent_bias());
  }
  block.flags = flags;

  std::ranges::copy(inputs.viewport.ndc_scale, block.ndc_scale);
  std::ranges::copy(inputs.viewport.ndc_offset, block.ndc_offset);
  // For other primitives the point constants keep what an earlier draw wrote.
  if (inputs.primitive_type == kPointList) WritePoints(block, inputs);
  block.alpha_test_reference = alpha_test.reference;
  constexpr uint32_t kDithers = 0x100;
  const uint32_t sample_offsets = registers.Get<AlphaControl>().sample_offsets();
  // The added bit keeps dithering with sample offsets of zero distinct from no dithering, which is
  // written as 0.
  block.alpha_to_mask = inputs.alpha_to_coverage == AlphaToCoverage::kDither ? sample_offsets | kDithers : 0;
  block.tessellation_level_max = registers.Float(VGT_HOS_MAX_TESS_LEVEL) + 1;
  block.tessellation_level_min = registers.Float(VGT_HOS_MIN_TESS_LEVEL) + 1;

  const Scale render = inputs.render_scale, target = inputs.target_scale;
  // The reciprocals follow the scales, so a scale of 2 by 2 is stored as 2, 2, 0.5, 0.5. Neither
  // scale may be zero.
  std::ranges::copy(std::array{render.x, render.y, 1 / render.x, 1 / render.y}, block.texture_resolution_scale);
  std::ranges::copy(std::array{1 / target.x, 1 / target.y}, block.pixel_position_scale_reciprocal);
}

// The result speaks for the flags alone: a changed base index, endianness or bound is written
// without being reported.
bool WriteVertexConstants(SystemConstantBlock& block, const GuestRegisters& registers,
                          const PrimitiveProcessor::ProcessOutput& primitives) {
  const bool expands = primitives.vertex_shader_kind == HostVertexShaderKind::kPointExpansion ||
                       primitives.vertex_shader_kind == HostVertexShaderKind::kRectangleExpansion;
  // Point and rectangle expansion get neither a reset index nor the flag for it, even when the
  // primitives use restart.
  const bool resets = primitives.restart && !expands;
  const bool reads_indices = ReadsIndices(primitives.index_source);
  // Otherwise the old address stays in the block, with kGuestIndexLoad cleared below.
  if (reads_indices) block.vertex_index_load_address = primitives.guest_index_base;
  block.vertex_index_endian = primitives.index_endian;
  block.line_loop_closing_index = primitives.loop_closing_index;
  block.vertex_base_index = static_cast<int32_t>(registers[VGT_INDX_OFFSET]);
  block.vertex_index_reset = resets ? registers.Get<ResetIndex>().index() : 0;
  block.vertex_index_min = registers[VGT_MIN_VTX_INDX];
  block.vertex_index_max = registers[VGT_MAX_VTX_INDX];

  using namespace system_flags;
  // The three bits are cleared first, since or-ing alone would keep those of the previous draw.
  const uint32_t flags = (block.flags & ~(kGuestIndexLoad | kGuestIndex32Bit | kComputeIndexReset)) |
                         (reads_indices ? kGuestIndexLoad : 0) |
                         (registers.Get<DrawInitiator>().has_32bit_indices() ? kGuestIndex32Bit : 0) |
                         (resets ? kComputeIndexReset : 0);
  return std::exchange(block.flags, flags) != flags;
}

TextureFetchConstant TextureFetchOf(const GuestRegisters& registers, uint32_t slot) {
  TextureFetchConstant fetch;
  constexpr uint32_t kWords = 6;
  // A texture fetch constant takes six registers, so slot 2 starts 12 registers after the first.
  std::copy_n(&registers[SHADER_CONSTANT_FETCH_00_0 + kWords * slot], kWords, fetch.words.begin());
  return fetch;
}

// Word 0 has one bit for each slot, words 1 to 8 hold a byte of signs for each, and words 9 to 24
// hold 12 bits of swizzle for each, two slots to a word.
std::array<uint32_t, kTextureConstantWords> TextureConstantsOf(const GuestRegisters& registers, uint32_t slots,
                                                               TextureBindings& textures, bool tells_scale) {
  constexpr size_t kSigns = 1, kSwizzles = 9;
  // The words are laid over the block as they are, so this stops the build if the swizzles move
  // away from word 9.
  static_assert(offsetof(SystemConstantBlock, texture_swizzles) ==
                offsetof(SystemConstantBlock, textures_resolution_scaled) + 4 * kSwizzles);
  std::array<uint32_t, kTextureConstantWords> words{};
  // Clearing the lowest set bit each time visits just the slots in the mask, in rising order.
  for (uint32_t left = slots; left != 0; left &= left - 1) {
    const auto slot = static_cast<uint32_t>(std::countr_zero(left));
    const TextureFetchConstant fetch = TextureFetchOf(registers, slot);
    const TextureBindings::Swizzle swizzle = textures.SwizzleFor(slot, fetch);
    // Slot 7 puts its signs into word 2 at bit 24 and its swizzle into word 12 at bit 12.
    words[kSigns + slot / 4] |= uint32_t{swizzle.signs} << slot % 4 * 8;
    words[kSwizzles + slot / 2] |= swizzle.components << slot % 2 * 12;
    if (tells_scale && textures.ResolvedKeyFlag(slot, fetch)) words[0] |= 1u << slot;
  }
  return words;
}

}  // namespace velt_renderer
