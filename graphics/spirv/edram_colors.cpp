// The console's colour formats, for pixel shaders that write its render targets themselves. Draws give the format, so
// that one shader serves them all.
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// Format words: the format in the low 4 bits, then 64 bits a sample, and whether colour and alpha are clamped for
// blending. 32-bit floats with one component are what any other word means.
enum FormatWord : uint32_t {
  // The switches compare whole words, so the flags are part of each literal: 0x60 is format 0 with
  // colour and alpha clamped, and 0x75 is format 5 with 64 bits besides.
  k_8_8_8_8 = 0x60,
  k_8_8_8_8_GAMMA = 0x61,
  k_2_10_10_10 = 0x62,
  k_2_10_10_10_AS_10_10_10_10 = 0x6A,
  // Only alpha is clamped for blending, since it is a 2-bit fraction while the colours are floats.
  k_2_10_10_10_FLOAT = 0x43,
  k_2_10_10_10_FLOAT_AS_16_16_16_16 = 0x4C,
  k_16_16 = 0x64,
  k_16_16_16_16 = 0x75,
  k_16_16_FLOAT = 0x06,
  k_16_16_16_16_FLOAT = 0x17,
  k_32_32_FLOAT = 0x1F,
};

}  // namespace

// A switch by the format. Every case gives the same number of values.
template <size_t kCount>
class SpirvShaderTranslator::FormatSwitch {
 public:
  using Values = std::array<Id, kCount>;

  FormatSwitch(SpirvBuilder& builder, Id format, const Values& otherwise)
      : builder_(builder), region_(format, spv::SelectionControlDontFlattenMask, builder) {
    // Formats without a case jump from the header straight to the merge, so the fallback values
    // must exist before the switch is opened.
    Add(otherwise, region_.header());
  }
  template <typename Compute>
  void Case(std::initializer_list<uint32_t> formats, const Compute& compute) {
    region_.beginCase(*formats.begin());
    // The remaining formats become further literals of the same block, which lets layouts with
    // equal bits share one copy of the code.
    for (const uint32_t* format = formats.begin() + 1; format != formats.end(); ++format) {
      region_.addCaseLiteral(*format);
    }
    const Values values = compute();
    // The block is asked for after `compute`, which may have opened blocks of its own; a phi must
    // name the one that leads to the merge.
    Add(values, builder_.getBuildPoint()->getId());
  }
  Values End() {
    region_.end();
    Values results;
    // Phis have to stand first in their block, so all are created together right after the region
    // ends. Call this once, after the last case.
    for (size_t i = 0; i < kCount; ++i) {
      results[i] = builder_.createOp(spv::OpPhi, builder_.getTypeId(sources_[i][0]), sources_[i]);
    }
    return results;
  }

 private:
  void Add(const Values& values, Id block) {
    for (size_t i = 0; i < kCount; ++i) sources_[i].insert(sources_[i].end(), {values[i], block});
  }

  SpirvBuilder& builder_;
  SpirvBuilder::SwitchRegion region_;
  // For each result, the phi's operands: value, block, value, block and so on.
  std::array<std::vector<Id>, kCount> sources_;
};

std::array<spv::Id, 4> SpirvShaderTranslator::DecodeEdramColor(Id first_word, Id second_word, Id format) {
  using Color = std::array<Id, 4>;
  SpirvBuilder& b = *builder;
  const auto as_float = [&](Id word) { return b.Bitcast(type_float, word); };
  // Takes fields of the first word only. The largest code maps to 1: with 2 bits the factor is
  // 1/3, so code 2 gives about 0.667.
  const auto unorm = [&](uint32_t offset, uint32_t width) {
    const Id number = b.createUnaryOp(spv::OpConvertUToF, type_float, b.BitFieldUExtract(first_word, offset, width));
    return b.FMul(number, b.makeFloatConstant(1.0f / static_cast<float>((1u << width) - 1)));
  };
  const auto signed_16 = [&](Id word, uint32_t offset) {  // -32 to 32
    const Id number =
        b.createUnaryOp(spv::OpConvertSToF, type_float, b.BitFieldSExtract(b.Bitcast(type_int, word), offset, 16));
    // Code -32768 would come out slightly below -32, hence the lower limit; -32768 and -32767 both
    // decode to -32.
    return CallGlsl(GLSLstd450FMax, b.makeFloatConstant(-32.0f), b.FMul(number, b.makeFloatConstant(32.0f / 32767)));
  };
  const auto half = [&](Id word, uint32_t component) {
    return b.CompositeExtract(b.createExtInstCall1(type_float2, ext_inst_glsl_std_450, GLSLstd450UnpackHalf2x16, word),
                              component);
  };

  // The fallback reads one float into red. As in the cases below, missing green and blue are 0 and
  // a missing alpha is 1.
  FormatSwitch<4> formats(b, format, {as_float(first_word), const_float_0, const_float_0, const_float_1});
  formats.Case({k_8_8_8_8}, [&] { return Color{unorm(0, 8), unorm(8, 8), unorm(16, 8), unorm(24, 8)}; });
  formats.Case({k_8_8_8_8_GAMMA}, [&] {
    // Only the colours are on the gamma curve; alpha is stored linearly. Blending therefore works
    // on linear values, and encoding applies the curve again.
    return Color{PwlGammaToLinear(unorm(0, 8), true), PwlGammaToLinear(unorm(8, 8), true),
                 PwlGammaToLinear(unorm(16, 8), true), unorm(24, 8)};
  });
  formats.Case({k_2_10_10_10, k_2_10_10_10_AS_10_10_10_10}, [&] {
    return Color{unorm(0, 10), unorm(10, 10), unorm(20, 10), unorm(30, 2)};
  });
  formats.Case({k_2_10_10_10_FLOAT, k_2_10_10_10_FLOAT_AS_16_16_16_16}, [&] {
    const auto small_float = [&](uint32_t offset) {
      return DecodeFloat7e3(b, first_word, offset, false, ext_inst_glsl_std_450);
    };
    return Color{small_float(0), small_float(10), small_float(20), unorm(30, 2)};
  });
  formats.Case({k_16_16}, [&] {
    return Color{signed_16(first_word, 0), signed_16(first_word, 16), const_float_0, const_float_1};
  });
  formats.Case({k_16_16_16_16}, [&] {
    return Color{signed_16(first_word, 0), signed_16(first_word, 16), signed_16(second_word, 0),
                 signed_16(second_word, 16)};
  });
  formats.Case({k_16_16_FLOAT}, [&] {
    return Color{half(first_word, 0), half(first_word, 1), const_float_0, const_float_1};
  });
  formats.Case({k_16_16_16_16_FLOAT}, [&] {
    return Color{half(first_word, 0), half(first_word, 1), half(second_word, 0), half(second_word, 1)};
  });
  formats.Case({k_32_32_FLOAT}, [&] {
    return Color{as_float(first_word), as_float(second_word), const_float_0, const_float_1};
  });
  return formats.End();
}

// Both words of a sample. The second one counts only where the format has 64 bits.
std::array<spv::Id, 2> SpirvShaderTranslator::EncodeEdramColor(Id color, Id format) {
  using Words = std::array<Id, 2>;
  SpirvBuilder& b = *builder;
  const auto component = [&](Id vector, uint32_t i) { return b.CompositeExtract(vector, i); };
  // The last code gets whatever is left of the 32 bits: 8 at a width of 8, but 2 at a width of 10,
  // starting at bit 30. Excess high bits of the first code are overwritten by the later ones.
  const auto pack = [&](std::array<Id, 4> codes, uint32_t width) {
    Id word = codes[0];
    for (uint32_t i = 1; i < 4; ++i)
      word = b.BitFieldInsert(word, codes[i], i * width, i == 3 ? 32 - 3 * width : width);
    return word;
  };
  // Adding a half before the conversion cuts off the fraction rounds to nearest: 0.5 * 255 + 0.5 =
  // 128. Input must lie in 0 to 1, as converting a negative float to unsigned is undefined.
  const auto unorm = [&](Id clamped, const std::array<float, 4>& largest) {  // rounded, as integers
    std::vector<Id> factors;
    for (const float factor : largest) factors.push_back(b.makeFloatConstant(factor));
    const Id half = b.SmearIfNeeded(b.makeFloatConstant(0.5f), type_float4);
    const Id scaled = b.FAdd(b.FMul(clamped, b.makeCompositeConstant(type_float4, factors)), half);
    const Id codes = b.createUnaryOp(spv::OpConvertFToU, type_uint4, scaled);
    return std::array{component(codes, 0), component(codes, 1), component(codes, 2), component(codes, 3)};
  };
  const auto limit = [&](float largest) {  // a NaN becomes 0
    // The NaN is replaced before clamping because FClamp leaves its result undefined.
    const Id is_nan = b.createUnaryOp(spv::OpIsNan, type_bool4, color);
    return CallGlsl(GLSLstd450FClamp, b.Select(is_nan, const_float4_0, color),
                    b.SmearIfNeeded(b.makeFloatConstant(-largest), type_float4),
                    b.SmearIfNeeded(b.makeFloatConstant(largest), type_float4));
  };

  // Both float formats with 32-bit components rely on this fallback: the bits are stored as they
  // are, without clamping, so NaNs and infinities survive.
  FormatSwitch<2> formats(b, format,
                          {b.Bitcast(type_uint, component(color, 0)), b.Bitcast(type_uint, component(color, 1))});
  formats.Case({k_8_8_8_8}, [&] {
    return Words{pack(unorm(ClampToUnit(color), {255, 255, 255, 255}), 8), const_uint_0};
  });
  formats.Case({k_8_8_8_8_GAMMA}, [&] {
    // The curve is applied before rounding to 8 bits, and alpha bypasses it.
    const Id rgb = LinearToPwlGamma(b.VectorShuffle(color, color, {0, 1, 2}), false);
    const Id converted = b.CompositeConstruct(type_float4, {rgb, ClampToUnit(component(color, 3))});
    return Words{pack(unorm(converted, {255, 255, 255, 255}), 8), const_uint_0};
  });
  formats.Case({k_2_10_10_10, k_2_10_10_10_AS_10_10_10_10}, [&] {
    return Words{pack(unorm(ClampToUnit(color), {1023, 1023, 1023, 3}), 10), const_uint_0};
  });
  formats.Case({k_2_10_10_10_FLOAT, k_2_10_10_10_FLOAT_AS_16_16_16_16}, [&] {
    // Only the alpha code of this is used. The three colour codes are replaced below, made from
    // the unclamped colour because these floats reach beyond 1.
    std::array<Id, 4> codes = unorm(ClampToUnit(color), {0, 0, 0, 3});
    for (uint32_t i = 0; i < 3; ++i) codes[i] = EncodeFloat7e3(b, component(color, i), ext_inst_glsl_std_450);
    return Words{pack(codes, 10), const_uint_0};
  });
  formats.Case({k_16_16, k_16_16_16_16}, [&] {
    // The reverse of decoding: -32 to 32 becomes -32767 to 32767, so code -32768 is never
    // produced.
    const Id scaled = b.FMul(limit(32), b.makeFloatConstant(32767 / 32.0f));
    const Id half = b.SmearIfNeeded(b.makeFloatConstant(0.5f), type_float4);
    const Id is_negative = b.Compare(spv::OpFOrdLessThan, scaled, const_float4_0);
    // Conversion to integer truncates towards zero, so the half takes the sign of the value: 1.0
    // scales to about 1023.97 and gives 1024, and -1.0 gives -1024.
    const Id rounded =
        b.FAdd(scaled, b.Select(is_negative, b.SmearIfNeeded(b.makeFloatConstant(-0.5f), type_float4), half));
    const Id codes = b.Bitcast(type_uint4, b.createUnaryOp(spv::OpConvertFToS, type_int4, rounded));
    // Inserting 16 bits drops the sign extension of the upper component and overwrites that of the
    // lower one. For the 32-bit format the second word is made too, but WriteEdramSample doesn't
    // store it.
    return Words{b.BitFieldInsert(component(codes, 0), component(codes, 1), 16, 16),
                 b.BitFieldInsert(component(codes, 2), component(codes, 3), 16, 16)};
  });
  formats.Case({k_16_16_FLOAT, k_16_16_16_16_FLOAT}, [&] {
    // 65504 is the largest finite half float, so infinities and larger values are stored as that,
    // with their sign.
    const Id limited = limit(65504);
    const auto halves = [&](std::initializer_list<uint32_t> pair) {
      return b.createExtInstCall1(type_uint, ext_inst_glsl_std_450, GLSLstd450PackHalf2x16,
                                  b.VectorShuffle(limited, limited, pair));
    };
    const Id first = halves({0, 1});
    return Words{first, halves({2, 3})};
  });
  return formats.End();
}

}  // namespace rex::graphics
