// Blending and writing colours, for pixel shaders that write the console's render targets themselves.
#include "graphics/registers/pixel_registers.h"
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// Emits the code that puts a pixel's colours into its covered samples. WriteEdramColors walks the
// outputs, skips those not written or fully masked, and hands the others to WriteEdramTarget,
// which finds the address and picks one of three paths: blend, merge with kept bits, or plain
// store. Blending reads and decodes each sample, combines it with the source and encodes the
// result; the other two paths encode the colour once. The sample mask and the addresses for 32 and
// 64 bits a sample are shared members and have to be computed before.
constexpr uint32_t kIs64Bpp = 0x10;  // flags of a format word
constexpr uint32_t kClampsColor = 0x20;
constexpr uint32_t kClampsAlpha = 0x40;

constexpr uint32_t kNoBlending = 0x00010001;  // source times one plus destination times zero

}  // namespace

// What is blended: the three colour components, or alpha, for which the colours are alphas too.
struct SpirvShaderTranslator::BlendInputs {
  // For the colours, `source`, `destination` and `constant` have three components while their
  // alphas are single floats. For alpha both of a pair are the same single float, so colour
  // factors work there unchanged.
  Id source, source_alpha;
  Id destination, destination_alpha;
  Id constant, constant_alpha;
  Id is_clamped, minimum, maximum;  // to the target's range
};

struct SpirvShaderTranslator::EdramTarget {
  uint32_t index;
  Id color;  // the shader's
  Id format;
  Id is_64bpp;
  Id address;
  // A set bit preserves what memory holds, a clear one takes the new value.
  std::array<Id, 2> kept_bits;  // of the sample's words
};

void SpirvShaderTranslator::WriteEdramColors() {
  SpirvBuilder& b = *builder;
  const Id written = b.Load(var_fsi_color_written);
  std::array<Id, 4> is_covered;
  // Tested ahead of the branches below, so that the results can be used inside the regions of
  // every target.
  for (uint32_t i = 0; i < 4; ++i) is_covered[i] = b.TestBits(main_fsi_sample_mask, 1u << i);
  for (uint32_t i = 0; i < output_fragment_data.size(); ++i) {
    // Decided while translating: without an output variable there is nothing to emit. Whether this
    // pixel really wrote the target is tested in the emitted code.
    if (!output_fragment_data[i]) continue;
    SpirvBuilder::IfRegion is_written(b.TestBits(written, 1u << i), spv::SelectionControlDontFlattenMask, b, 2, 1);
    EdramTarget target = {};
    target.index = i;
    for (uint32_t word = 0; word < 2; ++word) {
      // Each vector of the array holds the masks of two targets, two words apiece: target 3, word
      // 1 is vector 1, component 3.
      target.kept_bits[word] =
          b.LoadElement(uniform_system_constants, {SystemConstantIndex(SystemConstant::kEdramRtKeepMask),
                                                   b.makeIntConstant(static_cast<int>(i >> 1)),
                                                   b.makeIntConstant(static_cast<int>(2 * (i & 1) + word))});
    }
    const auto keeps_all = [&](Id bits) { return b.Compare(spv::OpIEqual, bits, b.makeUintConstant(0xFFFFFFFF)); };
    // With all bits of both words kept, no store could change anything, so encoding, blending and
    // memory access are skipped together.
    SpirvBuilder::IfRegion changes(
        b.LogicalNot(b.LogicalAnd(keeps_all(target.kept_bits[0]), keeps_all(target.kept_bits[1]))),
        spv::SelectionControlDontFlattenMask, b);
    WriteEdramTarget(target, is_covered);
    changes.end();
    is_written.end();
  }
}

void SpirvShaderTranslator::WriteEdramTarget(EdramTarget& target, const std::array<Id, 4>& is_covered) {
  SpirvBuilder& b = *builder;
  const uint32_t i = target.index;
  // The bias is applied before the paths part, so blended and unblended colours are both scaled by
  // it.
  target.color = b.FMul(b.Load(output_fragment_data[i]), LoadSystemConstant(SystemConstant::kColorExpBias, i));
  target.format = LoadSystemConstant(SystemConstant::kEdramRtFormatFlags, i);
  target.is_64bpp = b.TestBits(target.format, kIs64Bpp);
  // The 64-bit offset already counts two words a sample, so the choice must follow the same flag
  // that later governs sample offsets and second words.
  const Id offset = b.Select(target.is_64bpp, main_fsi_address_64bpp, main_fsi_address_32bpp);
  const Id address = b.IAdd(LoadSystemConstant(SystemConstant::kEdramRtBaseDwordsScaled, i), offset);
  // Addresses past the end of the memory wrap to its start. Without resolution scaling it has 80 *
  // 16 * 2048 = 2621440 words, so 2621450 becomes 10.
  target.address = b.Bitcast(type_int, b.UMod(address, b.makeUintConstant(EdramWordCount())));

  const Id blending = LoadSystemConstant(SystemConstant::kEdramRtBlendFactorsOps, i);
  // Colour and alpha equations are compared in one go. If only one of them is trivial, both still
  // go through blending.
  SpirvBuilder::IfRegion blends(b.Compare(spv::OpINotEqual, blending, b.makeUintConstant(kNoBlending)),
                                spv::SelectionControlDontFlattenMask, b);
  BlendEdramSamples(target, blending, is_covered);
  blends.beginElse();
  // Without blending the words are the same for all samples, so they are encoded once, outside the
  // sample loop.
  const std::array<Id, 2> words = EncodeEdramColor(target.color, target.format);
  SpirvBuilder::IfRegion keeps(b.IsNonZero(b.BitwiseOr(target.kept_bits[0], target.kept_bits[1])),
                               spv::SelectionControlDontFlattenMask, b);
  // `reads` is a choice of the translator, not of the shader: the loop is emitted twice, and the
  // second copy has no loads at all.
  const auto write_samples = [&](bool reads) {
    for (uint32_t sample = 0; sample < 4; ++sample) {
      SpirvBuilder::IfRegion covered(is_covered[sample], spv::SelectionControlDontFlattenMask, b);
      WriteEdramSample(target, sample, words, reads ? ReadEdramSample(target, sample) : std::array<Id, 2>{});
      covered.end();
    }
  };
  write_samples(true);
  keeps.beginElse();
  write_samples(false);
  keeps.end();
  blends.end();
}

// At 64 bits the second word directly follows the first. Sample 3 without scaling has its first
// word 80 + 2 = 82 after sample 0 and its second at 83; at 32 bits its only word is at 81.
spv::Id SpirvShaderTranslator::EdramSampleWord(const EdramTarget& target, uint32_t sample, uint32_t word) {
  const Id address = OffsetEdramSampleAddress(target.address, sample, target.is_64bpp);
  return EdramWord(word ? builder->IAdd(address, builder->makeIntConstant(1)) : address);
}

std::array<spv::Id, 2> SpirvShaderTranslator::ReadEdramSample(const EdramTarget& target, uint32_t sample) {
  const Id first = builder->Load(EdramSampleWord(target, sample, 0));
  // At 32 bits a sample the next word belongs to another sample, so it isn't loaded and 0 stands
  // in for it.
  SpirvBuilder::IfRegion has_second(target.is_64bpp, spv::SelectionControlMaskNone, *builder);
  const Id second = builder->Load(EdramSampleWord(target, sample, 1));
  has_second.end();
  return {first, has_second.createMergePhi(second, const_uint_0)};
}

// `old_words` are 0 where nothing is kept of them.
void SpirvShaderTranslator::WriteEdramSample(const EdramTarget& target, uint32_t sample, std::array<Id, 2> words,
                                             const std::array<Id, 2>& old_words) {
  SpirvBuilder& b = *builder;
  // Here 0 means the absence of an Id, not a shader value of zero; the words are then stored as
  // they came. Otherwise old and new bits are merged: keeping 0xFF000000, new 0x11223344 over old
  // 0xAABBCCDD gives 0xAA223344.
  for (uint32_t i = 0; old_words[0] && i < 2; ++i) {
    words[i] = b.BitwiseOr(b.BitwiseAnd(words[i], b.BitwiseNot(target.kept_bits[i])),
                           b.BitwiseAnd(old_words[i], target.kept_bits[i]));
  }
  b.Store(EdramSampleWord(target, sample, 0), words[0]);
  // Storing a second word for a 32-bit format would overwrite a neighbouring sample.
  SpirvBuilder::IfRegion has_second(target.is_64bpp, spv::SelectionControlMaskNone, b);
  b.Store(EdramSampleWord(target, sample, 1), words[1]);
  has_second.end();
}

// Blending.

void SpirvShaderTranslator::BlendEdramSamples(const EdramTarget& target, Id blending,
                                              const std::array<Id, 4>& is_covered) {
  SpirvBuilder& b = *builder;
  const Id range = LoadSystemConstant(SystemConstant::kEdramRtClamp, target.index);
  const Id constant = LoadSystemConstant(SystemConstant::kEdramBlendConstant);
  const auto rgb_of = [&b](Id color) { return b.VectorShuffle(color, color, {0, 1, 2}); };
  // The range holds the minimum for colour, the minimum for alpha, then the two maxima in the same
  // order. The colour bounds are spread to three components to match the values they clamp.
  const auto bound = [&](uint32_t component) {
    return b.SmearIfNeeded(b.CompositeExtract(range, component), type_float3);
  };
  BlendInputs rgb = {};
  rgb.is_clamped = b.TestBits(target.format, kClampsColor);
  rgb.minimum = bound(0);
  rgb.maximum = bound(2);
  // Source and constant don't vary by sample, so they are clamped once before the loop. The colour
  // and alpha flags are separate because a format may have float colours with a fixed-point alpha.
  rgb.constant = ClampIfFlagged(rgb_of(constant), rgb.is_clamped, rgb.minimum, rgb.maximum);
  rgb.source = ClampIfFlagged(rgb_of(target.color), rgb.is_clamped, rgb.minimum, rgb.maximum);
  BlendInputs alpha = {};
  alpha.is_clamped = b.TestBits(target.format, kClampsAlpha);
  alpha.minimum = b.CompositeExtract(range, 1);
  alpha.maximum = b.CompositeExtract(range, 3);
  alpha.constant = alpha.constant_alpha = rgb.constant_alpha =
      ClampIfFlagged(b.CompositeExtract(constant, 3), alpha.is_clamped, alpha.minimum, alpha.maximum);
  alpha.source = alpha.source_alpha = rgb.source_alpha =
      ClampIfFlagged(b.CompositeExtract(target.color, 3), alpha.is_clamped, alpha.minimum, alpha.maximum);

  for (uint32_t sample = 0; sample < 4; ++sample) {
    SpirvBuilder::IfRegion covered(is_covered[sample], spv::SelectionControlDontFlattenMask, b);
    // The destination differs by sample, so reading, decoding, blending and encoding are all
    // repeated. The raw words are held on to, as the final write takes the kept bits from them and
    // not from a re-encoded colour.
    const std::array<Id, 2> old_words = ReadEdramSample(target, sample);
    const std::array<Id, 4> old_color = DecodeEdramColor(old_words[0], old_words[1], target.format);
    rgb.destination = b.CompositeConstruct(type_float3, {old_color[0], old_color[1], old_color[2]});
    alpha.destination = alpha.destination_alpha = rgb.destination_alpha = old_color[3];
    // The low half of the blending word is the colour equation, the high half the alpha equation,
    // both laid out alike.
    const Id blended_rgb = EmitFsiBlend(rgb, b.BitFieldUExtract(blending, 0, 16));
    const Id blended_alpha = EmitFsiBlend(alpha, b.BitFieldUExtract(blending, 16, 16));
    const Id blended = b.CompositeConstruct(type_float4, {blended_rgb, blended_alpha});
    WriteEdramSample(target, sample, EncodeEdramColor(blended, target.format), old_words);
    covered.end();
  }
}

spv::Id SpirvShaderTranslator::ClampIfFlagged(Id value, Id condition, Id minimum, Id maximum) {
  SpirvBuilder& b = *builder;
  const auto width = static_cast<uint32_t>(b.getNumComponents(value));
  SpirvBuilder::IfRegion clamps(condition, spv::SelectionControlDontFlattenMask, b);
  // FClamp has no defined result for a NaN, so a NaN is replaced by 0 first and then brought into
  // the range. Without the flag the value passes untouched, NaN included. Only one or three
  // components are supported, as the choice of the boolean type shows.
  const Id is_nan = b.createUnaryOp(spv::OpIsNan, width == 1 ? type_bool : type_bool3, value);
  const Id clamped = CallGlsl(GLSLstd450FClamp, b.Select(is_nan, FloatZero(width), value), minimum, maximum);
  clamps.end();
  return clamps.createMergePhi(clamped, value);
}

// `equation`: the source's factor in bits 0 to 4, the operation in 5 to 7, the destination's factor in 8 to 12. Minimum
// and maximum have no factors, and operations without a meaning add.
spv::Id SpirvShaderTranslator::EmitFsiBlend(const BlendInputs& inputs, Id equation) {
  SpirvBuilder& b = *builder;
  const Id operation = b.BitFieldUExtract(equation, 5, 3);
  const auto is = [&](BlendOperation which) {
    return b.Compare(spv::OpIEqual, operation, b.makeUintConstant(static_cast<uint32_t>(which)));
  };
  using enum BlendOperation;
  const Id is_minimum = is(kMinimum);
  // The factors are evaluated only in the other branch, so minimum and maximum see the plain
  // inputs.
  SpirvBuilder::IfRegion compares(b.LogicalOr(is_minimum, is(kMaximum)), spv::SelectionControlDontFlattenMask, b);
  const Id extreme = b.Select(is_minimum, CallGlsl(GLSLstd450FMin, inputs.source, inputs.destination),
                              CallGlsl(GLSLstd450FMax, inputs.source, inputs.destination));
  compares.beginElse();
  // An equation of 0x0706 has source factor 6, operation 0 and destination factor 7.
  const Id source = BlendFactorTerm(inputs, inputs.source, b.BitFieldUExtract(equation, 0, 5));
  const Id destination = BlendFactorTerm(inputs, inputs.destination, b.BitFieldUExtract(equation, 8, 5));
  const Id sum = b.Select(is(kSubtract), b.FSub(source, destination),
                          b.Select(is(kSubtractFromTarget), b.FSub(destination, source), b.FAdd(source, destination)));
  compares.end();
  return compares.createMergePhi(extreme, sum);
}

// A value times its factor. Factor 0 is zero, and those without a meaning are one.
spv::Id SpirvShaderTranslator::BlendFactorTerm(const BlendInputs& inputs, Id value, Id factor) {
  SpirvBuilder& b = *builder;
  const auto width = static_cast<uint32_t>(b.getNumComponents(value));
  // A zero factor skips the product altogether: multiplying an infinity or a NaN by 0 would give a
  // NaN instead of 0.
  SpirvBuilder::IfRegion has_factor(b.IsNonZero(factor), spv::SelectionControlDontFlattenMask, b);
  // The first pair serves factors that match no case: the value itself, coming from the block that
  // ends in the switch. That block has to be noted before the switch is opened.
  std::vector<Id> terms = {value, b.getBuildPoint()->getId()};
  SpirvBuilder::SwitchRegion by_factor(factor, spv::SelectionControlDontFlattenMask, b);
  const auto add_case = [&](BlendFactor literal, const auto& compute) {
    by_factor.beginCase(static_cast<uint32_t>(literal));
    // A colour value may meet a single alpha here, so the multiplication has to spread it over
    // three components. The block is noted after the computation, where the case really ends.
    terms.push_back(b.FMul(value, compute()));
    terms.push_back(b.getBuildPoint()->getId());
  };
  using enum BlendFactor;
  const struct {
    BlendFactor plain, one_minus;
    Id other;
  } factors[] = {
      {kSourceColor, kOneMinusSourceColor, inputs.source},
      {kSourceAlpha, kOneMinusSourceAlpha, inputs.source_alpha},
      {kTargetColor, kOneMinusTargetColor, inputs.destination},
      {kTargetAlpha, kOneMinusTargetAlpha, inputs.destination_alpha},
      {kConstantColor, kOneMinusConstantColor, inputs.constant},
      {kConstantAlpha, kOneMinusConstantAlpha, inputs.constant_alpha},
  };
  for (const auto& [plain, one_minus, other] : factors) {
    add_case(plain, [&] { return other; });
    const auto other_width = static_cast<uint32_t>(b.getNumComponents(other));
    add_case(one_minus, [&] { return b.FSub(FloatOne(other_width), other); });
  }
  // The smaller of source alpha and what the destination alpha leaves up to 1: with 0.75 and 0.5
  // the factor is 0.5. NMin prefers the operand that is a number if the other is a NaN.
  add_case(kSaturatedSourceAlpha, [&] {
    return CallGlsl(GLSLstd450NMin, inputs.source_alpha, b.FSub(const_float_1, inputs.destination_alpha));
  });
  by_factor.end();
  // Each term is clamped on its own before the two are added or subtracted, not just the final
  // result.
  const Id term = ClampIfFlagged(b.createOp(spv::OpPhi, b.getTypeId(value), terms), inputs.is_clamped, inputs.minimum,
                                 inputs.maximum);
  has_factor.end();
  return has_factor.createMergePhi(term, FloatZero(width));
}

}  // namespace rex::graphics
