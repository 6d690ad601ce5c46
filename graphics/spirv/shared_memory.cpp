// Words of the guest's memory in generated code, the console's byte orders, and its gamma curve.
#include <span>
#include <utility>

#include "graphics/spirv/spirv_shader_translator.h"
#include "rex/memory.h"

namespace rex::graphics {
namespace {

constexpr uint32_t kSharedMemoryWordsLog2 = 27;  // 512 MiB

enum Endian : uint32_t { k8In16 = 1, k8In32 = 2, k16In32 = 3, k8In64 = 4, k8In128 = 5 };  // 0: as it is

// One stretch of the piecewise linear gamma curve.
struct GammaSegment {
  // `first` is the lowest input that belongs to the segment, itself included. The tables must be
  // in ascending order, since FindGammaSegment lets later segments override earlier ones.
  float first, scale, offset;
};
// Neighbours meet before the truncated term is added: at an input of 64 / 255, the first segment
// gives 64 and the second 128 - 64 = 64.
constexpr GammaSegment kGammaToLinear[] = {
    {0, 1.0f / 1024, 0},
    {64.0f / 255, 1.0f / 512, -64},
    {96.0f / 255, 1.0f / 256, -256},
    {192.0f / 255, 1.0f / 128, -1024},
};
// The offset is in output units here, and is added after truncation and division by 255. At 128 /
// 1023 the third segment gives 32 steps plus 64, which is 96 / 255.
constexpr GammaSegment kLinearToGamma[] = {
    {0, 1023, 0},
    {64.0f / 1023, 1023.0f / 2, 32.0f / 255},
    {128.0f / 1023, 1023.0f / 4, 64.0f / 255},
    {512.0f / 1023, 1023.0f / 8, 128.0f / 255},
};

// Scale and offset of the segment that each component lies in.
std::pair<spv::Id, spv::Id> FindGammaSegment(SpirvBuilder& builder, spv::Id value,
                                             std::span<const GammaSegment> segments) {
  const spv::Id type = builder.getTypeId(value);
  const auto constant = [&](float number) { return builder.SmearIfNeeded(builder.makeFloatConstant(number), type); };
  // Starts with the first segment, so there must be at least one. NaN fails the comparisons below
  // and stays with it.
  spv::Id scale = constant(segments[0].scale);
  spv::Id offset = constant(segments[0].offset);
  for (const GammaSegment& segment : segments.subspan(1)) {
    // For 0.5 in kGammaToLinear the tests for 64 / 255 and 96 / 255 hold and that for 192 / 255
    // doesn't, which leaves scale 1 / 256 and offset -256. A vector chooses for each component
    // separately.
    const spv::Id is_in_reach = builder.Compare(spv::OpFOrdGreaterThanEqual, value, constant(segment.first));
    scale = builder.Select(is_in_reach, constant(segment.scale), scale);
    offset = builder.Select(is_in_reach, constant(segment.offset), offset);
  }
  return {scale, offset};
}

}  // namespace

// Memory.

// Where a device can't bind all of it at once, it is bound in 2 or 4 parts.
uint32_t SpirvShaderTranslator::SharedMemoryBufferCountLog2() const {
  const uint32_t largest = device_caps.max_storage_buffer_range;
  // Four parts are 128 MiB each, the least range that Vulkan guarantees for a storage buffer, so
  // no further division is needed.
  return largest >= memory::kPhysicalSize ? 0 : largest >= memory::kPhysicalSize / 2 ? 1 : 2;
}

// The part that a word lies in, and its place there.
SpirvShaderTranslator::SharedMemoryPlace SpirvShaderTranslator::FindInSharedMemory(Id word_address) {
  const uint32_t words_log2 = kSharedMemoryWordsLog2 - SharedMemoryBufferCountLog2();
  // Unsigned, so that the shift brings in zeros: a negative address becomes a large part number
  // and matches no case. With two parts, word 0x5000000 is shifted by 26 and lies in part 1, at
  // 0x1000000.
  return {builder->ShiftRight(builder->Bitcast(type_uint, word_address), builder->makeUintConstant(words_log2)),
          builder->BitwiseAnd(word_address, builder->makeIntConstant((1 << words_log2) - 1))};
}

spv::Id SpirvShaderTranslator::LoadUint32FromSharedMemory(Id word_address) {
  if (!SharedMemoryBufferCountLog2()) return builder->LoadElement(buffers_shared_memory, {const_int_0, word_address});

  const SharedMemoryPlace place = FindInSharedMemory(word_address);
  // The phi takes pairs of a value and the block it comes from. This block must be noted before
  // the switch opens, as it is where control comes from when no case matches; the load then gives
  // 0.
  std::vector<Id> sources = {const_uint_0, builder->getBuildPoint()->getId()};  // an address beyond the last part
  SpirvBuilder::SwitchRegion by_buffer(place.buffer_index, spv::SelectionControlDontFlattenMask, *builder);
  for (uint32_t i = 0; i < 1u << SharedMemoryBufferCountLog2(); ++i) {
    by_buffer.beginCase(i);
    // A constant in each case, so the device needn't support choosing a buffer by a computed
    // index.
    const Id index = builder->makeIntConstant(static_cast<int>(i));
    sources.push_back(builder->LoadElement(buffers_shared_memory, {index, const_int_0, place.word}));
    // Asked for after the load, since the phi must name the block that leads out of the case.
    sources.push_back(builder->getBuildPoint()->getId());
  }
  by_buffer.end();
  return builder->createOp(spv::OpPhi, type_uint, sources);
}

void SpirvShaderTranslator::StoreUint32ToSharedMemory(Id value, Id word_address, Id mask) {
  // Without a mask, the whole word is replaced by a plain store. Both masked values are made
  // before the switch, so that each case can use them.
  const Id kept_bits = mask ? builder->BitwiseNot(mask) : 0;
  if (mask) value = builder->BitwiseAnd(value, mask);
  const auto store = [&](Id pointer) {
    if (!mask) return builder->Store(pointer, value);
    const Id scope = builder->makeUintConstant(spv::ScopeDevice);
    // Clears the masked bits, then sets the new ones: 0xAAAABBBB with mask 0xFFFF and value 0x5678
    // becomes 0xAAAA0000, then 0xAAAA5678. Atomics keep what other invocations write to the
    // remaining bits meanwhile, which a load and a store could undo. The pair isn't one atomic
    // step, so a reader may see the state between.
    builder->createOp(spv::OpAtomicAnd, type_uint, {pointer, scope, const_uint_0, kept_bits});
    builder->createOp(spv::OpAtomicOr, type_uint, {pointer, scope, const_uint_0, value});
  };
  if (!SharedMemoryBufferCountLog2()) {
    return store(builder->AccessChain(buffers_shared_memory, {const_int_0, word_address}));
  }
  const SharedMemoryPlace place = FindInSharedMemory(word_address);
  // An address beyond the last part matches no case, and nothing is written.
  SpirvBuilder::SwitchRegion by_buffer(place.buffer_index, spv::SelectionControlDontFlattenMask, *builder);
  for (uint32_t i = 0; i < 1u << SharedMemoryBufferCountLog2(); ++i) {
    by_buffer.beginCase(i);
    const Id index = builder->makeIntConstant(static_cast<int>(i));
    store(builder->AccessChain(buffers_shared_memory, {index, const_int_0, place.word}));
  }
  by_buffer.end();
}

// Byte orders.

spv::Id SpirvShaderTranslator::GpuSwap32(Id value, Id endian) {
  // The mode is known when the shader runs, so two optional steps cover three modes. 0x11223344
  // becomes 0x22114433 with bytes swapped, 0x33441122 with halves swapped, and 0x44332211 with
  // both, which is 8-in-32. Other modes leave the value alone.
  SpirvBuilder& b = *builder;
  const Id type = b.getTypeId(value);
  const auto constant = [&](uint32_t word) { return b.SmearIfNeeded(b.makeUintConstant(word), type); };
  const auto is_mode = [&](Endian mode) { return b.Compare(spv::OpIEqual, endian, b.makeUintConstant(mode)); };
  const Id is_8_in_32 = is_mode(k8In32);

  SpirvBuilder::IfRegion bytes(b.LogicalOr(is_mode(k8In16), is_8_in_32), spv::SelectionControlMaskNone, b);
  const Id low_bytes = constant(0x00FF00FF);
  const Id swapped_bytes = b.BitwiseOr(b.BitwiseAnd(b.ShiftRight(value, constant(8)), low_bytes),
                                       b.ShiftLeft(b.BitwiseAnd(value, low_bytes), constant(8)));
  bytes.end();
  // The next step must start from this outcome, because 8-in-32 needs both.
  value = bytes.createMergePhi(swapped_bytes, value);

  SpirvBuilder::IfRegion halves(b.LogicalOr(is_8_in_32, is_mode(k16In32)), spv::SelectionControlMaskNone, b);
  // The upper half moves down, and the low 16 bits of the value are inserted above it.
  const Id swapped_halves = b.BitFieldInsert(b.ShiftRight(value, constant(16)), value, 16, 16);
  halves.end();
  return halves.createMergePhi(swapped_halves, value);
}

spv::Id SpirvShaderTranslator::GpuSwap128(Id value, Id endian) {
  SpirvBuilder& b = *builder;
  const auto is_mode = [&](Endian mode) { return b.Compare(spv::OpIEqual, endian, b.makeUintConstant(mode)); };
  const Id is_8_in_64 = is_mode(k8In64);
  const Id is_8_in_128 = is_mode(k8In128);
  // Reversing the bytes of 8 is the same as exchanging its two words and reversing the bytes in
  // each. For 16 bytes all four words change places.
  value = b.Select(is_8_in_64, b.VectorShuffle(value, value, {1, 0, 3, 2}), value);
  value = b.Select(is_8_in_128, b.VectorShuffle(value, value, {3, 2, 1, 0}), value);
  const Id in_32 = b.makeUintConstant(k8In32);
  // GpuSwap32 doesn't know the two wide modes, so they are passed on as 8-in-32 for the part that
  // remains within each word.
  return GpuSwap32(value, b.Select(b.LogicalOr(is_8_in_64, is_8_in_128), in_32, endian));
}

// Gamma.

spv::Id SpirvShaderTranslator::PwlGammaToLinear(Id value, bool is_clamped) {
  SpirvBuilder& b = *builder;
  if (!is_clamped) value = ClampToUnit(value);
  const auto [scale, offset] = FindGammaSegment(b, value, kGammaToLinear);
  // At 1.0 the product is 261120; divided by 128 and less 1024 that is 1016.
  value = b.FAdd(b.FMul(b.FMul(value, b.makeFloatConstant(255.0f * 1024)), scale), offset);
  // Adds the truncated share that lets the curve reach its end: 1016 / 128 truncates to 7, and
  // 1016 + 7 = 1023 becomes exactly full scale below.
  value = b.FAdd(value, CallGlsl(GLSLstd450Trunc, b.FMul(value, scale)));
  return b.FMul(value, b.makeFloatConstant(1.0f / 1023));
}

spv::Id SpirvShaderTranslator::LinearToPwlGamma(Id value, bool is_clamped) {
  SpirvBuilder& b = *builder;
  if (!is_clamped) value = ClampToUnit(value);
  const auto [scale, offset] = FindGammaSegment(b, value, kLinearToGamma);
  // At 1.0 the scaled value 127.875 truncates to 127, and 127 / 255 + 128 / 255 is 1. The
  // truncation makes the outcome a whole number of 255ths.
  return b.FAdd(b.FMul(CallGlsl(GLSLstd450Trunc, b.FMul(value, scale)), b.makeFloatConstant(1.0f / 255)), offset);
}

}  // namespace rex::graphics
