// The console's small floating-point formats in generated code: 7e3, of colours with 10 bits, and 20e4, of depth
// with 24. Both have no sign, no infinities and no NaNs. Half scale: a code stands for half of its standard value.
#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

constexpr uint32_t kFloatMantissaBits = 23;
constexpr uint32_t kFloatExponentBias = 127;

struct SmallFloat {
  uint32_t exponent_bits;
  uint32_t mantissa_bits;
  uint32_t exponent_bias;

  constexpr uint32_t Bits() const { return exponent_bits + mantissa_bits; }
  // Mantissa bits of a float that are dropped.
  constexpr uint32_t DroppedBits() const { return kFloatMantissaBits - mantissa_bits; }
  // What the exponent of a float is larger by.
  constexpr uint32_t Rebias() const { return kFloatExponentBias - exponent_bias; }
};

constexpr SmallFloat k7e3 = {3, 7, 3};
constexpr SmallFloat k20e4 = {4, 20, 15};
constexpr SmallFloat k20e4HalfScale = {4, 20, 16};

spv::Id ToBits(SpirvBuilder& b, spv::Id value) { return b.Bitcast(b.makeUintType(32), value); }

// The value must lie in the format's range.
spv::Id Encode(SpirvBuilder& b, spv::Id value, const SmallFloat& format, bool rounds, spv::Id glsl) {
  const spv::Id bits = ToBits(b, value);
  const spv::Id type = b.getTypeId(bits);
  // Below the smallest normal number, the mantissa moves to the right with its leading 1.
  const uint32_t smallest_exponent = format.Rebias() + 1;
  const spv::Id significand = b.BitFieldInsert(bits, b.makeUintConstant(1), kFloatMantissaBits, 9);
  const spv::Id exponent = b.ShiftRight(bits, b.makeUintConstant(kFloatMantissaBits));
  const spv::Id shift =
      b.createExtInstCall2(type, glsl, GLSLstd450UMin, b.ISub(b.makeUintConstant(smallest_exponent), exponent),
                           b.makeUintConstant(kFloatMantissaBits + 1));
  const spv::Id denormal = b.ShiftRight(significand, shift);
  const spv::Id normal = b.ISub(bits, b.makeUintConstant(format.Rebias() << kFloatMantissaBits));
  const spv::Id is_denormal =
      b.Compare(spv::OpULessThan, bits, b.makeUintConstant(smallest_exponent << kFloatMantissaBits));
  spv::Id code = b.Select(is_denormal, denormal, normal);
  if (rounds) {  // to nearest, a tie to the even code
    const uint32_t almost_half = (1u << (format.DroppedBits() - 1)) - 1;
    code = b.IAdd(b.IAdd(code, b.makeUintConstant(almost_half)), b.BitFieldUExtract(code, format.DroppedBits(), 1));
  }
  return b.BitFieldUExtract(code, format.DroppedBits(), format.Bits());
}

// Of the field that begins at a bit of the packed value. Gives a float, or its bits.
spv::Id Decode(SpirvBuilder& b, spv::Id packed, uint32_t offset, const SmallFloat& format, bool as_bits, spv::Id glsl) {
  const spv::Id type = b.getTypeId(packed);
  const spv::Id code_exponent = b.BitFieldUExtract(packed, offset + format.mantissa_bits, format.exponent_bits);
  const spv::Id code_mantissa = b.BitFieldUExtract(packed, offset, format.mantissa_bits);
  // A denormal's highest 1 becomes the leading one, and the exponent makes up for it.
  const spv::Id highest =
      b.Bitcast(type, b.createExtInstCall1(b.makeIntType(32), glsl, GLSLstd450FindUMsb, code_mantissa));
  const spv::Id is_zero = b.Compare(spv::OpIEqual, code_mantissa, b.makeUintConstant(0));
  const spv::Id denormal_exponent = b.Select(is_zero, b.makeUintConstant(0 - format.Rebias()),
                                             b.ISub(highest, b.makeUintConstant(format.mantissa_bits - 1)));
  const spv::Id denormal_mantissa =
      b.ShiftLeft(code_mantissa, b.ISub(b.makeUintConstant(format.mantissa_bits), highest));
  const spv::Id is_normal = b.IsNonZero(code_exponent);
  const spv::Id exponent = b.Select(is_normal, code_exponent, denormal_exponent);
  const spv::Id mantissa =
      b.Select(is_normal, code_mantissa, b.Select(is_zero, b.makeUintConstant(0), denormal_mantissa));
  const spv::Id rebiased = b.IAdd(exponent, b.makeUintConstant(format.Rebias()));
  const spv::Id bits = b.ShiftLeft(b.BitFieldInsert(mantissa, rebiased, format.mantissa_bits, 8),
                                   b.makeUintConstant(format.DroppedBits()));
  return as_bits ? bits : b.Bitcast(b.makeFloatType(32), bits);
}

}  // namespace

spv::Id SpirvShaderTranslator::EncodeClampedFloat7e3(SpirvBuilder& builder, Id value, Id glsl) {
  return Encode(builder, value, k7e3, true, glsl);
}

spv::Id SpirvShaderTranslator::EncodeFloat7e3(SpirvBuilder& builder, Id value, Id glsl) {
  const Id type = builder.makeFloatType(32);
  const Id clamped = builder.createExtInstCall3(type, glsl, GLSLstd450NClamp, builder.Bitcast(type, value),
                                                builder.makeFloatConstant(0.0f), builder.makeFloatConstant(31.875f));
  return EncodeClampedFloat7e3(builder, clamped, glsl);
}

spv::Id SpirvShaderTranslator::DecodeFloat7e3(SpirvBuilder& builder, Id packed, uint32_t offset, bool as_bits,
                                              Id glsl) {
  return Decode(builder, packed, offset, k7e3, as_bits, glsl);
}

spv::Id SpirvShaderTranslator::EncodeClampedFloat20e4(SpirvBuilder& builder, Id value, bool rounds, bool half_scale,
                                                      Id glsl) {
  return Encode(builder, value, half_scale ? k20e4HalfScale : k20e4, rounds, glsl);
}

spv::Id SpirvShaderTranslator::DecodeFloat20e4(SpirvBuilder& builder, Id packed, uint32_t offset, bool half_scale,
                                               bool as_bits, Id glsl) {
  return Decode(builder, packed, offset, half_scale ? k20e4HalfScale : k20e4, as_bits, glsl);
}

}  // namespace rex::graphics
