// The console's depth and stencil test, for pixel shaders that write its render targets themselves.
//
// A sample's word has the stencil value in its low 8 bits and the depth in the others. The test runs before the shader,
// and then leaves its writes for the end when the shader may still drop samples; or, when the shader writes a depth,
// behind it.
#include "graphics/registers/pixel_registers.h"
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// Places of samples within their pixel, in sixteenths from its centre.
struct SamplePlace {
  int8_t x, y;
};
constexpr SamplePlace kTwoSamples[] = {{-4, -4}, {4, 4}};
// The first and last of the host's four samples, for hosts without a pattern of two.
constexpr SamplePlace kTwoOfFourSamples[] = {{-2, -6}, {2, 6}};
// In the guest's order: its samples 1 and 2 are the host's 2 and 1, as in CoverSamplesByAlpha.
constexpr SamplePlace kFourSamples[] = {{-2, -6}, {-6, 2}, {6, -2}, {2, 6}};

constexpr uint32_t kStencilMask = 0xFF;

}  // namespace

// What all samples of the pixel have in common.
struct SpirvShaderTranslator::DepthStencilTest {
  // 0, 1 or 2, for one, two or four samples.
  Id samples_log2;
  Id depth;             // the shader's, or the rasterizer's at the centre of the pixel, with the polygon offset
  // Both stay 0 when the shader writes the depth: that turns off the polygon offset and the
  // separate depth of each sample.
  Id slope_x, slope_y;  // of the rasterizer's
  // From bit 0, bit 8 and bit 16, 8 bits each.
  Id masks;             // reference, read mask and write mask
  // The comparison is in bits 0 to 2. The operations for a failed stencil test, for a pass of both
  // tests and for a failed depth test follow from bits 3, 6 and 9.
  Id functions;         // what passes, and the three operations
};

// Decides where the interlock begins. Shaders that export memory test late, as an early test can
// leave out their whole body, exports included.
bool SpirvShaderTranslator::TestsDepthEarly() const {
  return !shader().writes_depth && !shader().memexport_written_mask;
}

// Narrows main_fsi_sample_mask: bits 0 to 3 are the samples still covered, bits 4 to 7 those whose
// new word waits for WriteLateDepthStencil. The mask and the addresses must be there before the
// call, and the interlock begun, as words are read, tested and written back here.
void SpirvShaderTranslator::EmitFsiDepthStencil(Id samples_log2, bool guard_by_coverage) {
  SpirvBuilder& b = *builder;
  const Id coverage_before = main_fsi_sample_mask;
  SpirvBuilder::IfRegion enabled(TestSystemFlags(system_flags::kEdramDepthStencil),
                                 spv::SelectionControlDontFlattenMask, b);
  DepthStencilTest test = {};
  test.samples_log2 = samples_log2;
  LoadTestedDepth(test);  // with derivatives, so before any condition that differs between neighbours
  std::array<Id, 4> late_words = {};
  // Only the late test may ask for the guard: the early one fills late_words, and a word made
  // inside this region would need a merge of its own at the end.
  if (guard_by_coverage) {
    SpirvBuilder::IfRegion covered(b.IsNonZero(coverage_before), spv::SelectionControlDontFlattenMask, b);
    TestSamples(test, late_words);
    covered.end();
    main_fsi_sample_mask = covered.createMergePhi(main_fsi_sample_mask, coverage_before);
  } else {
    TestSamples(test, late_words);
  }
  enabled.end();
  main_fsi_sample_mask = enabled.createMergePhi(main_fsi_sample_mask, coverage_before);
  for (uint32_t i = 0; i < late_words.size(); ++i) {
    if (late_words[i]) main_fsi_late_write_depth_stencil[i] = enabled.createMergePhi(late_words[i], const_uint_0);
  }
}

void SpirvShaderTranslator::LoadTestedDepth(DepthStencilTest& test) {
  SpirvBuilder& b = *builder;
  if (shader().writes_depth) {
    test.depth = b.Load(var_fsi_depth);
    return;
  }
  builder->addCapability(spv::CapabilityDerivativeControl);
  test.depth = LoadFragmentCoord(2);
  test.slope_x = b.createUnaryOp(spv::OpDPdxCoarse, type_float, test.depth);
  test.slope_y = b.createUnaryOp(spv::OpDPdyCoarse, type_float, test.depth);
}

void SpirvShaderTranslator::TestSamples(DepthStencilTest& test, std::array<Id, 4>& late_words) {
  SpirvBuilder& b = *builder;
  const Id is_front = b.Load(input_front_facing);
  const auto by_face = [&](SystemConstant front, SystemConstant back) {
    return b.Select(is_front, LoadSystemConstant(front), LoadSystemConstant(back));
  };
  if (test.slope_x) {
    // Slopes of 0.001 and -0.003 with a scale of 2 and an offset of 0.0001 add 2 * 0.003 + 0.0001
    // = 0.0061. This is done once, before the loop, for all samples.
    const Id slope =
        CallGlsl(GLSLstd450FMax, CallGlsl(GLSLstd450FAbs, test.slope_x), CallGlsl(GLSLstd450FAbs, test.slope_y));
    const Id scale = by_face(SystemConstant::kEdramPolyOffsetFrontScale, SystemConstant::kEdramPolyOffsetBackScale);
    const Id offset = by_face(SystemConstant::kEdramPolyOffsetFrontOffset, SystemConstant::kEdramPolyOffsetBackOffset);
    test.depth = b.FAdd(test.depth, b.FAdd(b.FMul(scale, slope), offset));
  }
  const Id stencil = by_face(SystemConstant::kEdramStencilFront, SystemConstant::kEdramStencilBack);
  test.masks = b.CompositeExtract(stencil, 0);
  test.functions = b.CompositeExtract(stencil, 1);
  for (uint32_t i = 0; i < late_words.size(); ++i) {
    const Id coverage = main_fsi_sample_mask;
    SpirvBuilder::IfRegion covered(b.TestBits(coverage, 1u << i), spv::SelectionControlDontFlattenMask, b);
    const Id word = TestSample(test, i);
    covered.end();
    main_fsi_sample_mask = covered.createMergePhi(main_fsi_sample_mask, coverage);
    if (TestsDepthEarly()) late_words[i] = covered.createMergePhi(word, const_uint_0);
  }
}

// Takes the sample out of the coverage when it fails. Gives its new word.
spv::Id SpirvShaderTranslator::TestSample(const DepthStencilTest& test, uint32_t sample) {
  SpirvBuilder& b = *builder;
  const Id pointer = EdramWord(OffsetEdramSampleAddress(main_fsi_address_depth, sample, 0));
  const Id old_word = b.Load(pointer);
  const Id depth = EncodeSampleDepth(test, sample);
  // Compares the 24-bit codes as integers. That works for both formats, as a larger depth never
  // has a smaller code.
  const Id depth_passes = PassesComparison(depth, b.ShiftRight(old_word, b.makeUintConstant(8)),
                                           main_system_constant_flags, system_flags::kEdramDepthPassIfLess);

  SpirvBuilder::IfRegion has_stencil(TestSystemFlags(system_flags::kEdramStencilTest),
                                     spv::SelectionControlDontFlattenMask, b);
  const Id reference = b.BitFieldUExtract(test.masks, 0, 8);
  const Id read_mask = b.BitFieldUExtract(test.masks, 8, 8);
  // The reference is the left side: "less" passes when it is below the stored value.
  const Id stencil_passes =
      PassesComparison(b.BitwiseAnd(reference, read_mask), b.BitwiseAnd(old_word, read_mask), test.functions, 1);
  // With functions of 0x407 the stencil test passes whatever is stored; bits 9 to 11 then give
  // operation 2 if the depth fails, and bits 6 to 8 give 0 if it passes.
  const Id first_bit = b.Select(stencil_passes, b.Select(depth_passes, b.makeUintConstant(6), b.makeUintConstant(9)),
                                b.makeUintConstant(3));
  const Id operation =
      b.createTriOp(spv::OpBitFieldUExtract, type_uint, test.functions, first_bit, b.makeUintConstant(3));
  const Id stencil =
      ApplyStencilOperation(operation, b.BitwiseAnd(old_word, b.makeUintConstant(kStencilMask)), reference);
  const Id write_mask = b.BitFieldUExtract(test.masks, 16, 8);
  // The inverted write mask keeps the depth as well, and surplus bits of the operation's result
  // are cut off. An old word of 0x123456F0, a result of 0x0F and a write mask of 0x3C give
  // 0x123456CC.
  const Id stencil_word =
      b.BitwiseOr(b.BitwiseAnd(old_word, b.BitwiseNot(write_mask)), b.BitwiseAnd(stencil, write_mask));
  has_stencil.end();
  const Id word = has_stencil.createMergePhi(stencil_word, old_word);
  const Id passes = b.LogicalAnd(depth_passes, has_stencil.createMergePhi(stencil_passes, b.makeBoolConstant(true)));

  const Id writes_depth = b.LogicalAnd(passes, TestSystemFlags(system_flags::kEdramDepthWrite));
  const Id new_word = b.Select(writes_depth, b.BitFieldInsert(word, depth, 8, 24), word);
  // Must come before WriteDepthStencil, which adds the waiting bit to this mask. A failed sample
  // can lose its coverage bit here and still get a waiting bit there, for its stencil.
  main_fsi_sample_mask =
      b.Select(passes, main_fsi_sample_mask, b.BitwiseAnd(main_fsi_sample_mask, b.makeUintConstant(~(1u << sample))));
  WriteDepthStencil(pointer, new_word, b.Compare(spv::OpINotEqual, new_word, old_word), sample);
  return new_word;
}

void SpirvShaderTranslator::WriteDepthStencil(Id pointer, Id word, Id is_changed, uint32_t sample) {
  SpirvBuilder& b = *builder;
  Id writes_now = is_changed;
  if (TestsDepthEarly()) {
    // Samples that the shader drops must not leave a trace: their writes wait for its end, where it may drop some.
    Id waits = is_changed;
    // In an early test only kills make results late, as the other causes rule that test out. No
    // immediate store is emitted then.
    if (HasLateResults()) {
      writes_now = 0;
    } else {
      const Id may_write = TestSystemFlags(system_flags::kEdramEarlyWrite);
      writes_now = b.LogicalAnd(is_changed, may_write);
      waits = b.LogicalAnd(is_changed, b.LogicalNot(may_write));
    }
    // Sample 2 has coverage bit 0x04 and waiting bit 0x40. AlphaToCoverageSample clears the two
    // together.
    const Id with_late_write = b.BitwiseOr(main_fsi_sample_mask, b.makeUintConstant(0x10u << sample));
    main_fsi_sample_mask = b.Select(waits, with_late_write, main_fsi_sample_mask);
  }
  if (!writes_now) return;
  SpirvBuilder::IfRegion write(writes_now, spv::SelectionControlDontFlattenMask, b);
  b.Store(pointer, word);
  write.end();
}

// Three bits from `less_bit` on allow a smaller value, an equal one, a larger one.
spv::Id SpirvShaderTranslator::PassesComparison(Id value, Id reference, Id bits, uint32_t less_bit) {
  SpirvBuilder& b = *builder;
  const auto passes = [&](spv::Op comparison, uint32_t bit) {
    return b.LogicalAnd(b.Compare(comparison, value, reference), b.TestBits(bits, bit));
  };
  return b.LogicalOr(b.LogicalOr(passes(spv::OpULessThan, less_bit), passes(spv::OpIEqual, less_bit << 1)),
                     passes(spv::OpUGreaterThan, less_bit << 2));
}

spv::Id SpirvShaderTranslator::EncodeSampleDepth(const DepthStencilTest& test, uint32_t sample) {
  SpirvBuilder& b = *builder;
  Id depth = test.depth;
  if (test.slope_x) {
    const SamplePlace* const two_samples = msaa_2x_native_without_targets ? kTwoSamples : kTwoOfFourSamples;
    const auto at_least = [&](uint32_t log2) {
      return b.Compare(spv::OpUGreaterThanEqual, test.samples_log2, b.makeUintConstant(log2));
    };
    const auto offset = [&](int8_t SamplePlace::*axis) {
      // With four samples, sample 1 lies at -0.375 and 0.125: a depth of 0.5 with slopes of 0.008
      // and 0.016 becomes 0.5 - 0.003 + 0.002 = 0.499.
      const Id four = b.makeFloatConstant(static_cast<float>(kFourSamples[sample].*axis) / 16);
      if (sample > 1) return four;
      const Id two = b.makeFloatConstant(static_cast<float>(two_samples[sample].*axis) / 16);
      return b.Select(at_least(2), four, b.Select(at_least(1), two, const_float_0));
    };
    depth = b.FAdd(depth, b.FMul(offset(&SamplePlace::x), test.slope_x));
    depth = b.FAdd(depth, b.FMul(offset(&SamplePlace::y), test.slope_y));
  }
  // Comes after the slopes, which can carry a sample beyond 0 or 1 although the centre is within.
  depth = ClampToUnit(depth);
  SpirvBuilder::IfRegion is_float(TestSystemFlags(system_flags::kDepthFloat24), spv::SelectionControlMaskNone, b);
  const Id float24 = EncodeClampedFloat20e4(b, depth, true, false, ext_inst_glsl_std_450);
  is_float.beginElse();
  // Rounds first because the conversion truncates: 0.5 gives 8388607.5, which becomes 0x800000
  // rather than 0x7FFFFF.
  const Id scaled = CallGlsl(GLSLstd450RoundEven, b.FMul(depth, b.makeFloatConstant(0xFFFFFF)));
  const Id unorm24 = b.createUnaryOp(spv::OpConvertFToU, type_uint, scaled);
  is_float.end();
  return is_float.createMergePhi(float24, unorm24);
}

// Results can have bits above the low 8, from inverting or wrapping: the caller must mask them
// off.
spv::Id SpirvShaderTranslator::ApplyStencilOperation(Id operation, Id stencil, Id reference) {
  SpirvBuilder& b = *builder;
  const Id one = b.makeUintConstant(1);
  // Pairs of a value and the block it comes from, for the phi. An operation without a case goes
  // straight from this block to the end of the switch.
  std::vector<Id> results = {stencil, b.getBuildPoint()->getId()};  // "keep" has no case
  SpirvBuilder::SwitchRegion by_operation(operation, spv::SelectionControlDontFlattenMask, b);
  const auto add_case = [&](StencilOperation literal, const auto& compute) {
    by_operation.beginCase(static_cast<uint32_t>(literal));
    results.push_back(compute());
    results.push_back(b.getBuildPoint()->getId());
  };
  using enum StencilOperation;
  add_case(kZero, [&] { return const_uint_0; });
  add_case(kReplace, [&] { return reference; });
  add_case(kIncrementAndClamp,
           [&] { return CallGlsl(GLSLstd450UMin, b.IAdd(stencil, one), b.makeUintConstant(kStencilMask)); });
  // 0 is raised to 1 first, so it ends at 0 and doesn't wrap.
  add_case(kDecrementAndClamp, [&] { return b.ISub(CallGlsl(GLSLstd450UMax, stencil, one), one); });
  add_case(kInvert, [&] { return b.BitwiseNot(stencil); });
  // 255 becomes 0x100, whose low 8 bits are 0. In the next case 0 becomes 0xFFFFFFFF, whose low 8
  // bits are 255.
  add_case(kIncrementAndWrap, [&] { return b.IAdd(stencil, one); });
  add_case(kDecrementAndWrap, [&] { return b.ISub(stencil, one); });
  by_operation.end();
  return b.createOp(spv::OpPhi, type_uint, results);
}

}  // namespace rex::graphics
