// Vertex fetches: where an element of the guest's vertex buffer lies, and what its format means.
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

#include "graphics/spirv/spirv_shader_translator.h"

namespace rex::graphics {
namespace {

// Emits the SPIR-V that reads a vertex element from shared memory and turns it into floats.
// OnVertexFetch drives it: a full fetch works out the element's word address and stores it in
// var_vfetch_address, and a mini fetch loads that address, so a full fetch has to come first. The
// format table then tells which words the used components lie in, and only those are loaded,
// swapped to host byte order and decoded. Word masks, component masks and the packed vectors all
// run from the lowest bit or component up, and the methods rely on that shared order.
enum class Encoding : uint8_t { kBits, kHalf, kInteger32, kFloat32 };

struct VertexFormat {
  uint32_t data_format;
  Encoding encoding;
  uint32_t component_count;
  std::array<uint8_t, 4> widths;  // of kBits: from the lowest bit of the first word up
};

// No component crosses a 32-bit word here, and DecodeVertexElement depends on it, as it extracts a
// component from a single word. The widths run from the low bits, so k_2_10_10_10 has its 2-bit
// component last, at bits 30 and 31.
constexpr VertexFormat kVertexFormats[] = {
    {VertexFetchInfo::k_8_8_8_8, Encoding::kBits, 4, {8, 8, 8, 8}},
    {VertexFetchInfo::k_2_10_10_10, Encoding::kBits, 4, {10, 10, 10, 2}},
    {VertexFetchInfo::k_10_11_11, Encoding::kBits, 3, {11, 11, 10}},
    {VertexFetchInfo::k_11_11_10, Encoding::kBits, 3, {10, 11, 11}},
    {VertexFetchInfo::k_16_16, Encoding::kBits, 2, {16, 16}},
    {VertexFetchInfo::k_16_16_16_16, Encoding::kBits, 4, {16, 16, 16, 16}},
    {VertexFetchInfo::k_16_16_FLOAT, Encoding::kHalf, 2, {}},
    {VertexFetchInfo::k_16_16_16_16_FLOAT, Encoding::kHalf, 4, {}},
    {VertexFetchInfo::k_32, Encoding::kInteger32, 1, {}},
    {VertexFetchInfo::k_32_32, Encoding::kInteger32, 2, {}},
    {VertexFetchInfo::k_32_32_32_32, Encoding::kInteger32, 4, {}},
    {VertexFetchInfo::k_32_FLOAT, Encoding::kFloat32, 1, {}},
    {VertexFetchInfo::k_32_32_FLOAT, Encoding::kFloat32, 2, {}},
    {VertexFetchInfo::k_32_32_32_32_FLOAT, Encoding::kFloat32, 4, {}},
    {VertexFetchInfo::k_32_32_32_FLOAT, Encoding::kFloat32, 3, {}},
};

// Gives null for a format that the table doesn't list; callers have to test for it or know that
// the format was found before.
const VertexFormat* FindFormat(uint32_t data_format) {
  const auto* const found = std::ranges::find(kVertexFormats, data_format, &VertexFormat::data_format);
  return found == std::end(kVertexFormats) ? nullptr : found;
}

// The first bit of a component, counted through all words.
uint32_t FirstBit(const VertexFormat& format, uint32_t component) {
  // The widths are filled in for kBits alone, so the other encodings count in fixed steps.
  // Component 3 of k_16_16_16_16 starts at 16 + 16 + 16 = 48, which is bit 16 of word 1.
  if (format.encoding == Encoding::kHalf) return component * 16;
  if (format.encoding != Encoding::kBits) return component * 32;
  uint32_t bit = 0;
  for (uint32_t i = 0; i < component; ++i) bit += format.widths[i];
  return bit;
}

uint32_t ComponentsOf(const VertexFormat& format) { return (1u << format.component_count) - 1; }

}  // namespace

// A mask of the element's words.
uint32_t SpirvShaderTranslator::VertexFetchWordsNeeded(uint32_t data_format, uint32_t used_components) {
  const VertexFormat* const format = FindFormat(data_format);
  if (!format) return 0;
  uint32_t words = 0;
  for (uint32_t i = 0; i < format->component_count; ++i) {
    // Used components beyond the format's count are never looked at. For k_16_16_16_16, components
    // 0b1001 start at bits 0 and 48 and give the mask 0b11, while 0b1100 gives 0b10.
    if (used_components >> i & 1) words |= 1u << FirstBit(*format, i) / 32;
  }
  return words;
}

void SpirvShaderTranslator::OnVertexFetch(const VertexFetchInfo& fetch) {
  SpirvBuilder& b = *builder;
  UpdateInstructionPredication(fetch.is_predicated, fetch.predicate_condition);
  EnsureBuildPointAvailable();
  const uint32_t used = fetch.result.UsedResultComponents();
  const uint32_t word_mask = VertexFetchWordsNeeded(fetch.data_format, used);
  // Even a full fetch that reads nothing sets the address for the mini fetches behind it.
  const Id address = fetch.is_mini_fetch ? b.Load(var_vfetch_address) : LocateVertexElement(fetch);
  // The mask is 0 for an unlisted format, for a result that uses nothing, and for one that uses
  // only components the format lacks. Below this line the format is known to exist and at least
  // one of its components is used.
  if (!word_mask) return StoreResult(fetch.result, 0);

  std::vector<Id> words;
  for (int32_t i = 0; i < 4; ++i) {
    if (!(word_mask >> i & 1)) continue;
    // The fetch's own offset is in words and is added here, not in the stored address, so mini
    // fetches with other offsets can share one address.
    const int32_t offset = i + fetch.offset;
    words.push_back(LoadUint32FromSharedMemory(offset ? b.IAdd(address, b.makeIntConstant(offset)) : address));
  }
  const Id joined = words.size() == 1 ? words[0]
                                      : b.createOp(spv::OpCompositeConstruct,
                                                   b.makeVectorType(type_uint, static_cast<int>(words.size())), words);
  // A vertex fetch constant takes two words: the first holds the address, and the low two bits of
  // the second hold the byte order.
  const Id endian = b.BitwiseAnd(LoadFetchConstantWord(2 * fetch.operands[1].index + 1), b.makeUintConstant(3));
  Id value = DecodeVertexElement(fetch, GpuSwap32(joined, endian), word_mask, used);
  // Scales by a power of two: an adjustment of -3 multiplies by 0.125. It comes before the
  // padding, which stays 0 either way.
  if (fetch.exp_adjust) value = b.FMul(value, b.makeFloatConstant(std::ldexp(1.0f, fetch.exp_adjust)));

  // Components that the format doesn't have read 0.
  const auto used_count = static_cast<uint32_t>(std::popcount(used));
  // A format has its components from 0 up, so the missing ones always follow those that were
  // decoded, and appending zeros keeps the order. With 0b1111 used of k_16_16, the value has 2
  // components and 2 zeros are added.
  const auto missing = used_count - static_cast<uint32_t>(b.getNumComponents(value));
  if (missing) value = b.CompositeConstruct(FloatType(used_count), {value, FloatZero(missing)});
  StoreResult(fetch.result, value);
}

// The address of the element in words, kept for mini fetches.
spv::Id SpirvShaderTranslator::LocateVertexElement(const VertexFetchInfo& fetch) {
  SpirvBuilder& b = *builder;
  const Id buffer = LoadFetchConstantWord(2 * fetch.operands[1].index);
  // The shift drops the low two bits of the constant's word and leaves an address in words, the
  // unit that the stride and offsets use too.
  Id address = b.Bitcast(type_int, b.ShiftRight(buffer, b.makeUintConstant(2)));
  // Without a stride the index isn't read at all, and every vertex gets the same element.
  if (fetch.stride) {
    Id index = LoadOperandComponents(LoadOperandStorage(fetch.operands[0]), fetch.operands[0], 0b0001);
    if (fetch.is_index_rounded) index = b.FAdd(index, b.makeFloatConstant(0.5f));
    // The conversion alone would cut towards zero, so the floor comes first: -0.5 becomes -1, not
    // 0. With rounding, 2.5 becomes 3.0 and selects element 3; at a stride of 8 that lies 24 words
    // behind the start.
    Id offset = b.createUnaryOp(spv::OpConvertFToS, type_int, CallGlsl(GLSLstd450Floor, index));
    if (fetch.stride > 1) offset = b.IMul(offset, b.makeIntConstant(static_cast<int>(fetch.stride)));
    address = b.IAdd(address, offset);
  }
  b.Store(var_vfetch_address, address);
  return address;
}

// The used components that the format has, packed. `words` are those of `word_mask`, without gaps.
spv::Id SpirvShaderTranslator::DecodeVertexElement(const VertexFetchInfo& fetch, Id words, uint32_t word_mask,
                                                   uint32_t used) {
  SpirvBuilder& b = *builder;
  // The pointer is used untested because the caller leaves early when the word mask is 0, as it is
  // for unknown formats.
  const VertexFormat& format = *FindFormat(fetch.data_format);
  used &= ComponentsOf(format);
  const auto float_type = FloatType(static_cast<uint32_t>(std::popcount(used)));
  const spv::Op to_float = fetch.is_signed ? spv::OpConvertSToF : spv::OpConvertUToF;
  const Id word_type = fetch.is_signed ? type_int : type_uint;
  switch (format.encoding) {
    case Encoding::kFloat32:
      // Each component is a whole word, so the loaded words already are the used components in
      // order, and only their type changes.
      return b.Bitcast(float_type, words);
    case Encoding::kHalf:
      return DecodeHalves(words, word_mask, used);
    case Encoding::kInteger32: {
      const auto count = b.getNumComponents(words);
      const Id typed = b.Bitcast(count == 1 ? word_type : b.makeVectorType(word_type, count), words);
      const Id value = b.createUnaryOp(to_float, float_type, typed);
      // The table has no widths for this encoding, so they are given here.
      return fetch.is_integer ? value : NormalizeVertexElement(fetch, value, {32, 32, 32, 32}, used);
    }
    case Encoding::kBits:
      break;
  }
  std::vector<Id> parts;
  for (uint32_t i = 0; i < format.component_count; ++i) {
    if (!(used >> i & 1)) continue;
    const uint32_t first_bit = FirstBit(format, i);
    // Counts the loaded words below the wanted one, since the vector has no gaps. For component 3
    // of k_16_16_16_16 alone, the mask is 0b10 and the position 0, though the component lies in
    // word 1.
    const auto position = static_cast<uint32_t>(std::popcount(word_mask & ((1u << first_bit / 32) - 1)));
    const Id word = b.Bitcast(word_type, b.isVector(words) ? b.CompositeExtract(words, position) : words);
    parts.push_back(fetch.is_signed ? b.BitFieldSExtract(word, first_bit % 32, format.widths[i])
                                    : b.BitFieldUExtract(word, first_bit % 32, format.widths[i]));
  }
  const auto count = static_cast<int>(parts.size());
  const Id joined =
      count == 1 ? parts[0] : b.createOp(spv::OpCompositeConstruct, b.makeVectorType(word_type, count), parts);
  const Id value = b.createUnaryOp(to_float, float_type, joined);
  return fetch.is_integer ? value : NormalizeVertexElement(fetch, value, format.widths, used);
}

spv::Id SpirvShaderTranslator::DecodeHalves(Id words, uint32_t word_mask, uint32_t used) {
  const auto unpack = [this](Id word) {
    return builder->createExtInstCall1(type_float2, ext_inst_glsl_std_450, GLSLstd450UnpackHalf2x16, word);
  };
  // A lone word may be either word of the element. Its two halves are components 0 and 1 or 2 and
  // 3, and i % 2 finds them in both cases; with two words, the shuffle numbers the halves 0 to 3
  // as the components are.
  const bool has_both_words = word_mask == 0b11;
  const Id first = unpack(has_both_words ? builder->CompositeExtract(words, 0) : words);
  const Id second = has_both_words ? unpack(builder->CompositeExtract(words, 1)) : first;
  // The vector is a member reused as scratch space, so old contents have to go first.
  uint_vector_temp.clear();
  for (uint32_t i = 0; i < 4; ++i) {
    if (used >> i & 1) uint_vector_temp.push_back(has_both_words ? i : i % 2);
  }
  return builder->VectorShuffle(first, second, uint_vector_temp);
}

// Integers to 0..1 or -1..1. The signed fraction mode chooses between two ranges that both have their limits there: one
// with a 0 and two codes for -1, one without.
spv::Id SpirvShaderTranslator::NormalizeVertexElement(const VertexFetchInfo& fetch, Id value,
                                                      const std::array<uint8_t, 4>& widths, uint32_t used) {
  SpirvBuilder& b = *builder;
  std::vector<Id> factors;
  std::vector<Id> halves;  // of the factors
  for (uint32_t i = 0; i < 4; ++i) {
    if (!(used >> i & 1)) continue;
    const double codes = std::ldexp(1.0, fetch.is_signed ? widths[i] - 1 : widths[i]);
    // For 8 signed bits, codes is 128. Without the fraction mode the divisor is 127, so -128 falls
    // slightly below -1 and needs the clamp at the end. With it the divisor is 127.5 and half a
    // step is added: 127 gives 127.5 / 127.5 = 1, and -128 gives -1. Unsigned, the divisor is 255.
    const double largest = codes - (fetch.is_signed && fetch.signed_fraction_mode ? 0.5 : 1.0);
    factors.push_back(b.makeFloatConstant(static_cast<float>(1 / largest)));
    halves.push_back(b.makeFloatConstant(static_cast<float>(0.5 / largest)));
  }
  const Id type = b.getTypeId(value);
  const auto join = [&](const std::vector<Id>& parts) {
    return parts.size() == 1 ? parts[0] : b.makeCompositeConstant(type, parts);
  };
  // Equal constants share one id, so comparing ids is enough to find that a single scalar factor
  // will do.
  const bool is_uniform = std::ranges::all_of(factors, [&](Id factor) { return factor == factors[0]; });
  value = b.FMul(value, is_uniform ? factors[0] : join(factors));
  if (!fetch.is_signed) return value;
  if (fetch.signed_fraction_mode) return b.FAdd(value, join(halves));
  return CallGlsl(GLSLstd450FMax, value, b.SmearIfNeeded(b.makeFloatConstant(-1.0f), type));
}

}  // namespace rex::graphics
