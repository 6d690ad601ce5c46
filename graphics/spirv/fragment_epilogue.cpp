// The end of pixel shaders that draw into the host's render targets: what the console's render backend does and the
// host's pipeline doesn't. Killing, the alpha test, alpha to coverage with its dither, exponent bias, gamma.
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {

void SpirvShaderTranslator::FinishFragmentMain() {
  if (edram_fragment_interlock) return FinishFragmentInterlock();
  if (var_kill_pixel) KillIf(builder->Load(var_kill_pixel));
  const bool tests_early = pixel_modification().depth_stencil_mode == DepthStencilMode::kEarlyTests;
  if ((shader().color_targets_written & 1) && !(tests_early && !HasLateResults())) {
    KillIf(builder->LogicalNot(PassesAlphaTest()));
    if (output_sample_mask) ConvertAlphaToCoverage();
  }
  for (uint32_t i = 0; i < output_fragment_data.size(); ++i) {
    if (output_fragment_data[i]) FinishColor(i);
  }
  if (output_fragment_depth && ConvertsDepthToFloat24()) FinishDepth();
}

void SpirvShaderTranslator::KillIf(Id condition) {
  SpirvBuilder::IfRegion killed(condition, spv::SelectionControlMaskNone, *builder);
  builder->createNoResultOp(spv::OpKill);
  killed.end(false);
}

spv::Id SpirvShaderTranslator::LoadAlpha() {
  return builder->LoadElement(output_fragment_data[0], {builder->makeIntConstant(3)});
}

// The function has a bit each for a smaller alpha, an equal one and a larger one. A NaN is none of them: it passes
// where all but equal values do.
spv::Id SpirvShaderTranslator::PassesAlphaTest() {
  SpirvBuilder& b = *builder;
  const Id function = b.BitFieldUExtract(main_system_constant_flags, system_flags::kAlphaTestShift, 3);
  const Id alpha = LoadAlpha();
  const Id reference = LoadSystemConstant(SystemConstant::kAlphaTestReference);
  const auto passes = [&](uint32_t bits, spv::Op comparison) {
    const Id is_allowed =
        b.Compare(spv::OpIEqual, b.BitwiseAnd(function, b.makeUintConstant(bits)), b.makeUintConstant(bits));
    return b.LogicalAnd(is_allowed, b.Compare(comparison, alpha, reference));
  };
  return b.LogicalOr(b.LogicalOr(passes(0b001, spv::OpFOrdLessThan), passes(0b010, spv::OpFOrdEqual)),
                     b.LogicalOr(passes(0b100, spv::OpFOrdGreaterThan), passes(0b101, spv::OpFUnordNotEqual)));
}

void SpirvShaderTranslator::ConvertAlphaToCoverage() {
  SpirvBuilder& b = *builder;
  const Id offsets = LoadSystemConstant(SystemConstant::kAlphaToMask);
  SpirvBuilder::IfRegion enabled(b.IsNonZero(offsets), spv::SelectionControlDontFlattenMask, b);
  const Id mask = CoverSamplesByAlpha(const_uint_0, offsets);
  KillIf(b.Compare(spv::OpIEqual, mask, const_uint_0));
  StoreSampleMask(b.Bitcast(type_int, mask));
  enabled.end();
}

// The higher alpha is, the more samples it covers. The dither differs within each block of 2 x 2 pixels: there are two
// bits for each pixel in `offsets`.
spv::Id SpirvShaderTranslator::CoverSamplesByAlpha(Id mask, Id offsets) {
  SpirvBuilder& b = *builder;
  const auto odd = [&](uint32_t axis) {
    const Id pixel = b.createUnaryOp(spv::OpConvertFToU, type_uint, LoadFragmentCoord(axis));
    return b.BitwiseAnd(pixel, b.makeUintConstant(1));
  };
  const Id odd_column = odd(0);
  const Id first_bit =
      b.BitwiseOr(b.ShiftLeft(odd_column, b.makeUintConstant(1)), b.ShiftLeft(odd(1), b.makeUintConstant(2)));
  const Id offset = b.createTriOp(spv::OpBitFieldUExtract, type_uint, offsets, first_bit, b.makeUintConstant(2));
  const Id dither = b.createUnaryOp(spv::OpConvertUToF, type_float, offset);
  const Id alpha = LoadAlpha();

  struct Sample {
    uint32_t host_sample;
    float threshold;
  };
  const auto cover = [&](std::initializer_list<Sample> samples, float step) {
    Id covered = mask;
    uint32_t i = 0;
    for (const Sample& sample : samples) {
      covered = AlphaToCoverageSample(covered, i++, sample.host_sample, dither, alpha, sample.threshold, step);
    }
    return covered;
  };
  std::vector<Id> masks = {cover({{0, 1.0f}}, 0.25f), b.getBuildPoint()->getId()};
  SpirvBuilder::SwitchRegion by_samples(ExtractMsaaSamples(), spv::SelectionControlDontFlattenMask, b);
  by_samples.beginCase(1);
  masks.push_back(
      cover({{msaa_2x_native_with_targets ? 1u : 0u, 0.5f}, {msaa_2x_native_with_targets ? 0u : 3u, 1.0f}}, 0.125f));
  masks.push_back(b.getBuildPoint()->getId());
  by_samples.beginCase(2);
  masks.push_back(cover({{0, 0.75f}, {2, 0.25f}, {1, 0.5f}, {3, 1.0f}}, 0.0625f));
  masks.push_back(b.getBuildPoint()->getId());
  by_samples.end();
  return b.createOp(spv::OpPhi, type_uint, masks);
}

// Adds a sample to the host's mask when alpha reaches its threshold. In the console's own mask it is there before, and
// goes, with its depth that waits to be written.
spv::Id SpirvShaderTranslator::AlphaToCoverageSample(Id mask, uint32_t sample, uint32_t host_sample, Id dither,
                                                     Id alpha, float threshold, float step) {
  SpirvBuilder& b = *builder;
  const Id lowered = b.FSub(b.makeFloatConstant(threshold), b.FMul(dither, b.makeFloatConstant(step)));
  const Id is_covered = b.Compare(spv::OpFOrdGreaterThanEqual, alpha, lowered);
  return edram_fragment_interlock
             ? b.Select(is_covered, mask, b.BitwiseAnd(mask, b.makeUintConstant(~(0x11u << sample))))
             : b.Select(is_covered, b.BitwiseOr(mask, b.makeUintConstant(1u << host_sample)), mask);
}

void SpirvShaderTranslator::FinishColor(uint32_t target) {
  SpirvBuilder& b = *builder;
  const Id output = output_fragment_data[target];
  const Id color = b.FMul(b.Load(output), LoadSystemConstant(SystemConstant::kColorExpBias, target));
  const Id linear = b.VectorShuffle(color, color, {0, 1, 2});
  SpirvBuilder::IfRegion convert(TestSystemFlags(system_flags::kConvertColor0ToGamma << target),
                                 spv::SelectionControlDontFlattenMask, b);
  const Id gamma = LinearToPwlGamma(linear, false);
  convert.end();
  b.Store(output, b.VectorShuffle(convert.createMergePhi(gamma, linear), color, {0, 1, 2, 6}));
}

// The guest's 24-bit floating-point depth reaches to 2: the host has half of it, with the same precision.
void SpirvShaderTranslator::FinishDepth() {
  SpirvBuilder& b = *builder;
  Id depth;
  if (shader().writes_depth) {
    depth = b.Load(output_fragment_depth);
  } else {
    b.Load(input_sample_id);  // only a use of it makes the shader run for every sample, each with its own depth
    depth = ClampToUnit(b.FMul(LoadFragmentCoord(2), b.makeFloatConstant(2.0f)));
  }
  const bool rounds = pixel_modification().depth_stencil_mode == DepthStencilMode::kFloat24Rounding;
  const Id code = EncodeClampedFloat20e4(b, depth, rounds, false, ext_inst_glsl_std_450);
  b.Store(output_fragment_depth, DecodeFloat20e4(b, code, 0, true, false, ext_inst_glsl_std_450));
}

}  // namespace rex::graphics
