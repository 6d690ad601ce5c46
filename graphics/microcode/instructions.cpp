/*
 * Decodes the three-word ALU, vertex fetch and texture fetch instructions into records, and
 * answers questions about what those records really write or read. An ALU instruction holds a
 * vector and a scalar part that share the words: results are parsed first, then the operands of
 * each part as its opcode's table entry demands. Fetches share one routine for the result swizzle,
 * and a mini vertex fetch also needs the words of the full fetch before it. The parsers leave some
 * fields unset, so they expect a freshly initialized record. The usage queries work on a parsed
 * record and change nothing.
 */
#include "graphics/microcode/instructions.h"

#include <span>

#include "graphics/registers/gpu_log.h"

namespace rex::graphics {
namespace {

// The width must be below 32 and the first bit must lie within the word.
uint32_t Bits(uint32_t word, uint32_t first, uint32_t width) { return word >> first & ((1u << width) - 1); }
bool Bit(uint32_t word, uint32_t bit) { return word >> bit & 1; }
int32_t SignedBits(uint32_t word, uint32_t first, uint32_t width) {
  // Moves the field's top bit to bit 31 and shifts back arithmetically, which copies the sign. The
  // five-bit field 0b11110 becomes -2.
  return static_cast<int32_t>(word << (32 - first - width)) >> (32 - width);
}

constexpr std::array<uint32_t, 4> kStandardSwizzle = {0, 1, 2, 3};

// By target.
constexpr uint32_t kComponentCounts[] = {0, 4, 4, 4, 3, 4, 4, 4, 1};

// Registers can be relative to aL only; the choice of a0 exists just for constants, in
// ParseConstant.
AddressingMode RelativeToLoop(bool is_relative) {
  return is_relative ? AddressingMode::kRelativeAL : AddressingMode::kAbsolute;
}

struct Export {
  ResultTarget target;
  uint32_t index;
};

// Maps a six-bit export number to a target. Numbers 32 to 37 mean the same in both shader types
// and are tested first; the others depend on the type, so 2 is oC2 in a pixel shader and o2 in a
// vertex shader. An unknown number is logged and gives kNone, and parsing goes on.
Export ExportOf(uint32_t number, ShaderType type) {
  if (number == 32) return {ResultTarget::kExportAddress, 0};
  if (number >= 33 && number <= 37) return {ResultTarget::kExportData, number - 33};
  if (type == ShaderType::kPixel) {
    if (number <= 3) return {ResultTarget::kColor, number};
    if (number == 61) return {ResultTarget::kDepth, 0};
  } else if (type == ShaderType::kVertex) {
    if (number <= 15) return {ResultTarget::kInterpolator, number};
    if (number == 62) return {ResultTarget::kPosition, 0};
    if (number == 63) return {ResultTarget::kPointSize, 0};
  }
  gpu_log::Error("ShaderTranslator::ParseAluInstruction: Unsupported write to export {}", number);
  return {ResultTarget::kNone, 0};
}

// The masks of an export say more than which components are written: those in both receive 1, and those in neither
// receive 0 when `fill` is set.
void ParseExportMasks(uint32_t vector_mask, uint32_t scalar_mask, bool fill, AluInfo& info) {
  // Example with fill set, vector mask 0b0011 and scalar mask 0b0110: ones is 0b0010 and zeros is
  // 0b1000. The vector result gets mask 0b1011 with y as constant 1 and w as constant 0, and the
  // scalar result gets 0b0100.
  const uint32_t ones = vector_mask & scalar_mask;
  const uint32_t zeros = fill ? ~(vector_mask | scalar_mask) & 0xF : 0;
  info.vector_result.write_mask = vector_mask | zeros;
  // Shared components stay with the vector result, which carries the constants, so the two results
  // of an export never write the same component.
  info.scalar_result.write_mask = scalar_mask & ~vector_mask;
  for (uint32_t k = 0; k < 4; ++k) {
    if (Bit(zeros, k)) info.vector_result.components[k] = kSelectZero;
    if (Bit(ones, k)) info.vector_result.components[k] = kSelectOne;
  }
}

void ParseResults(const InstructionWords& words, ShaderType type, AluInfo& info) {
  const uint32_t vector_mask = Bits(words[0], 16, 4);
  const uint32_t scalar_mask = Bits(words[0], 20, 4);
  ResultInfo& vector = info.vector_result;
  ResultInfo& scalar = info.scalar_result;
  vector.is_clamped = Bit(words[0], 24);
  scalar.is_clamped = Bit(words[0], 25);
  // Bit 15 turns the write into an export. Both parts then go to one target, and bit 14, otherwise
  // the scalar register's relative flag, becomes the fill flag.
  if (Bit(words[0], 15)) {
    const auto [target, index] = ExportOf(Bits(words[0], 0, 6), type);
    vector.target = scalar.target = target;
    vector.index = scalar.index = index;
    ParseExportMasks(vector_mask, scalar_mask, Bit(words[0], 14), info);
    return;
  }
  vector.target = scalar.target = ResultTarget::kRegister;
  vector.index = Bits(words[0], 0, 6);
  vector.addressing = RelativeToLoop(Bit(words[0], 6));
  vector.write_mask = vector_mask;
  scalar.index = Bits(words[0], 8, 6);
  scalar.addressing = RelativeToLoop(Bit(words[0], 14));
  scalar.write_mask = scalar_mask;
}

// Operands are numbered from 1 here and below: their flags are bits 31, 30 and 29.
bool IsRegister(const InstructionWords& words, uint32_t operand) { return Bit(words[2], 32 - operand); }

// Two flags say which constants are addressed relatively: one for the first constant of the instruction, and one for
// those after it.
void ParseConstant(const InstructionWords& words, uint32_t operand, OperandInfo& info) {
  bool is_first = true;
  // Looks at the flags of the earlier places even if the opcode does not use them. If operand 1 is
  // a register and operand 2 a constant, then operand 3 is not the first constant and takes bit
  // 30.
  for (uint32_t earlier = 1; earlier < operand; ++earlier) is_first &= IsRegister(words, earlier);
  info.source = OperandSource::kFloatConstant;
  info.index = Bits(words[2], 8 * (3 - operand), 8);
  // One flag serves the constants of the whole instruction, unlike registers, which have a flag in
  // their own byte.
  info.is_absolute_value = Bit(words[0], 7);
  if (Bit(words[1], is_first ? 31 : 30)) {
    // A single bit picks the address register for both relative flags, so one instruction cannot
    // mix a0 and aL among its constants.
    info.addressing = Bit(words[1], 29) ? AddressingMode::kRelativeA0 : AddressingMode::kRelativeAL;
  }
}

void ParseSwizzle(const InstructionWords& words, uint32_t operand, uint32_t component_count, OperandInfo& info) {
  const uint32_t swizzle = Bits(words[1], 8 * (3 - operand), 8);
  info.is_negated = Bit(words[1], 27 - operand);
  info.component_count = component_count;
  if (component_count == 4) {
    // Selectors are stored as distances from their own position, so a zero byte means the standard
    // order. The byte 0b01101100 holds 0, 3, 2, 1 from the low end and gives .xxxx.
    for (uint32_t k = 0; k < 4; ++k) info.components[k] = (Bits(swizzle, 2 * k, 2) + k) % 4;
  } else {
    // Short operands use the two ends of the byte: the first component is the selector in w's
    // place, hence the 3, and the second is the one in x's place. A zero byte therefore reads w,
    // then x.
    info.components[0] = (Bits(swizzle, 6, 2) + 3) % 4;
    if (component_count == 2) info.components[1] = Bits(swizzle, 0, 2);
  }
}

// A constant and a register in the place of one operand: the register's index is spread over the bits left free.
void ParseConstantAndRegister(const InstructionWords& words, std::array<OperandInfo, 2>& operands) {
  ParseSwizzle(words, 3, 1, operands[0]);
  // Called directly and not through ParseAluOperand, because bit 29 of the third word, normally
  // this operand's register flag, is part of the register index here.
  ParseConstant(words, 3, operands[0]);
  // Example: 0b0101 in the second word and both single bits set give 20 + 2 + 1 = 23. The lowest
  // index bit is also the lowest bit of the scalar opcode.
  operands[1].index = Bits(words[1], 2, 4) << 2 | Bits(words[2], 29, 1) << 1 | Bits(words[0], 26, 1);
  // Sign and absolute value are stored once for both operands, so they can be copied only after
  // the constant has been parsed.
  operands[1].is_negated = operands[0].is_negated;
  operands[1].is_absolute_value = operands[0].is_absolute_value;
  operands[1].component_count = 1;
  operands[1].components[0] = Bits(words[1], 0, 2);
}

// The arrays are indexed by the two-bit dimension field: 1D, 2D, 3D, cube.
struct TextureOpcodeInfo {
  uint32_t opcode;
  std::array<const char*, 4> names;               // by dimension
  std::array<uint32_t, 4> coordinate_components;  // by dimension
  bool has_result;                                // else it sets what later fetches use
};

constexpr std::array<const char*, 4> Always(const char* name) { return {name, name, name, name}; }

constexpr TextureOpcodeInfo kTextureOpcodes[] = {
    {TextureFetchInfo::kFetch, {"tfetch1D", "tfetch2D", "tfetch3D", "tfetchCube"}, {1, 2, 3, 3}, true},
    {TextureFetchInfo::kGetBorderColorFraction, {"getBCF1D", "getBCF2D", "getBCF3D", "getBCFCube"}, {1, 2, 3, 3}, true},
    {TextureFetchInfo::kGetComputedLod,
     {"getCompTexLOD1D", "getCompTexLOD2D", "getCompTexLOD3D", "getCompTexLODCube"},
     {1, 2, 3, 3},
     true},
    {TextureFetchInfo::kGetGradients, Always("getGradients"), {2, 2, 2, 2}, true},
    {TextureFetchInfo::kGetWeights,
     {"getWeights1D", "getWeights2D", "getWeights3D", "getWeightsCube"},
     {1, 2, 3, 3},
     true},
    {TextureFetchInfo::kSetLod, Always("setTexLOD"), {1, 1, 1, 1}, false},
    {TextureFetchInfo::kSetGradientH, Always("setGradientH"), {3, 3, 3, 3}, false},
    {TextureFetchInfo::kSetGradientV, Always("setGradientV"), {3, 3, 3, 3}, false},
};

// Returns null for an opcode that is not in the table.
const TextureOpcodeInfo* FindTextureOpcode(uint32_t opcode) {
  for (const TextureOpcodeInfo& info : kTextureOpcodes) {
    if (info.opcode == opcode) return &info;
  }
  return nullptr;
}

void ParseSampling(const InstructionWords& words, TextureFetchInfo& info) {
  info.fetch_valid_only = Bit(words[0], 19);
  info.unnormalized_coordinates = Bit(words[0], 25);
  info.mag_filter = Bits(words[1], 12, 2);
  info.min_filter = Bits(words[1], 14, 2);
  info.mip_filter = Bits(words[1], 16, 2);
  info.aniso_filter = Bits(words[1], 18, 3);
  info.vol_mag_filter = Bits(words[1], 24, 2);
  info.vol_min_filter = Bits(words[1], 26, 2);
  info.use_computed_lod = Bit(words[1], 28);
  info.use_register_lod = Bit(words[1], 29);
  info.use_register_gradients = Bit(words[2], 0);
  // Seven signed bits in sixteenths: -64 to 63 becomes -4 to 3.9375.
  info.lod_bias = static_cast<float>(SignedBits(words[2], 2, 7)) * 0.0625f;
  // Offsets are five signed bits in halves, from -8 to 7.5.
  info.offset_x = static_cast<float>(SignedBits(words[2], 16, 5)) * 0.5f;
  info.offset_y = static_cast<float>(SignedBits(words[2], 21, 5)) * 0.5f;
  info.offset_z = static_cast<float>(SignedBits(words[2], 26, 5)) * 0.5f;
}

}  // namespace

bool OperandInfo::HasStandardSwizzle() const { return component_count == 4 && components == kStandardSwizzle; }

uint32_t ResultInfo::UsedWriteMask() const {
  // Drops components that the target does not have: a depth export with mask 0xF keeps only
  // 0b0001.
  return write_mask & ((1u << kComponentCounts[static_cast<uint32_t>(target)]) - 1);
}

// Follows the written components back through the selectors to what the instruction has to
// compute. If x and y are written and both select component 2, the answer is 0b0100. Components
// fed with a constant 0 or 1 need nothing.
uint32_t ResultInfo::UsedResultComponents() const {
  const uint32_t written = UsedWriteMask();
  uint32_t used = 0;
  for (uint32_t k = 0; k < 4; ++k) {
    if (Bit(written, k) && components[k] < kSelectZero) used |= 1u << components[k];
  }
  return used;
}

bool AluInfo::HasNoEffect() const {
  // Uses the trimmed masks, so a write to components that the target lacks counts as no write. The
  // vector opcode may still act without writing, which its effects entry tells.
  return scalar_opcode == ScalarOpcode::kRetainPrev && vector_result.UsedWriteMask() == 0 &&
         scalar_result.UsedWriteMask() == 0 && InfoOf(vector_opcode).effects == 0;
}

// Returns the float constant that a memory export address is built from, or -1 if the instruction
// does not have the exact expected form: an unclamped mad to eA whose result uses the four
// computed components and whose third operand is an unmodified, absolutely addressed constant.
int32_t AluInfo::MemExportStreamConstant() const {
  if (vector_result.target != ResultTarget::kExportAddress || vector_opcode != VectorOpcode::kMad ||
      vector_result.UsedResultComponents() != 0xF || vector_result.is_clamped) {
    return -1;
  }
  const OperandInfo& stream = vector_operands[2];
  const bool is_plain_constant = stream.source == OperandSource::kFloatConstant &&
                                 stream.addressing == AddressingMode::kAbsolute && stream.HasStandardSwizzle() &&
                                 !stream.is_negated && !stream.is_absolute_value;
  return is_plain_constant ? static_cast<int32_t>(stream.index) : -1;
}

uint32_t TextureFetchInfo::UsedFetchComponents() const {
  constexpr uint32_t kWeights[] = {0b1001, 0b1011, 0b1111, 0b1011};  // by dimension; w is between two mip levels
  // Opcodes without a case below, such as those that set gradients, return no components.
  uint32_t available = 0;
  switch (opcode) {
    case kFetch:
    case kGetGradients:
      available = 0b1111;
      break;
    case kGetBorderColorFraction:
    case kGetComputedLod:
      available = 0b0001;
      break;
    case kGetWeights:
      available = kWeights[dimension];
      // With these mip filters there is no blend between two levels, so w is not needed: 2D
      // weights shrink from 0b1011 to 0b0011.
      if (mip_filter == kPoint || mip_filter == kBaseMap) available &= 0b0111;
      break;
  }
  return available & result.UsedResultComponents();
}

void ParseAluInstruction(const InstructionWords& words, ShaderType type, AluInfo& info) {
  info.is_predicated = Bit(words[1], 28);
  info.predicate_condition = Bit(words[1], 27);
  // Fills both results, because their masks may depend on each other in an export.
  ParseResults(words, type, info);

  info.vector_opcode = static_cast<VectorOpcode>(Bits(words[2], 24, 5));
  const VectorOpcodeInfo& vector = InfoOf(info.vector_opcode);
  info.vector_opcode_name = vector.name;
  info.vector_operand_count = vector.OperandCount();
  // Vector operands are four components wide, and the loop index is turned into the operand
  // number, which starts at 1.
  for (uint32_t i = 0; i < info.vector_operand_count; ++i) ParseAluOperand(words, i + 1, 4, info.vector_operands[i]);

  info.scalar_opcode = static_cast<ScalarOpcode>(Bits(words[0], 26, 6));
  const ScalarOpcodeInfo& scalar = InfoOf(info.scalar_opcode);
  info.scalar_opcode_name = scalar.name;
  info.scalar_operand_count = scalar.OperandCount();
  // The scalar part has no operand fields of its own and reads the third place, which a vector
  // opcode with three operands reads too. For other forms no scalar operand is parsed.
  if (scalar.form == ScalarForm::kThirdOperand) {
    ParseAluOperand(words, 3, scalar.components_read, info.scalar_operands[0]);
  } else if (scalar.form == ScalarForm::kConstantAndRegister) {
    ParseConstantAndRegister(words, info.scalar_operands);
  }
}

void ParseAluOperand(const InstructionWords& words, uint32_t operand, uint32_t component_count, OperandInfo& info) {
  ParseSwizzle(words, operand, component_count, info);
  if (!IsRegister(words, operand)) return ParseConstant(words, operand, info);
  // A register byte holds six index bits, a relative flag and an absolute flag: 0x45 is register 5
  // relative to aL.
  const uint32_t byte = Bits(words[2], 8 * (3 - operand), 8);
  info.source = OperandSource::kRegister;
  info.index = Bits(byte, 0, 6);
  info.addressing = RelativeToLoop(Bit(byte, 6));
  info.is_absolute_value = Bit(byte, 7);
}

// The swizzle has three bits per component, each an absolute selector. Octal 7710 reads from the
// low end as x, y, unwritten, unwritten and gives the mask 0b0011. A selector without a meaning
// becomes constant 0 but is still written.
void ParseFetchResult(uint32_t register_index, uint32_t swizzle, bool is_relative, ResultInfo& result) {
  constexpr uint32_t kNotWritten = 7;
  result.target = ResultTarget::kRegister;
  result.index = register_index;
  result.addressing = RelativeToLoop(is_relative);
  result.is_clamped = false;
  result.write_mask = 0xF;
  for (uint32_t k = 0; k < 4; ++k) {
    const uint32_t select = Bits(swizzle, 3 * k, 3);
    result.components[k] = select < kSelectZero || select == kSelectOne ? select : kSelectZero;
    if (select == kNotWritten) result.write_mask &= ~(1u << k);
  }
}

// Returns true for a full fetch, whose words the mini fetches after it need as `previous_full`.
// For a full fetch that argument is not read.
bool ParseVertexFetchInstruction(const InstructionWords& words, const InstructionWords& previous_full,
                                 VertexFetchInfo& info) {
  info.is_mini_fetch = Bit(words[1], 30);
  // What is read through `full` is inherited: source register, fetch constant, stride and
  // rounding. Result, predicate, format and offset come from the instruction itself.
  const InstructionWords& full = info.is_mini_fetch ? previous_full : words;
  info.opcode = 0;
  info.opcode_name = info.is_mini_fetch ? "vfetch_mini" : "vfetch_full";
  info.is_predicated = Bit(words[1], 31);
  info.predicate_condition = Bit(words[2], 31);
  ParseFetchResult(Bits(words[0], 12, 6), Bits(words[1], 0, 12), Bit(words[0], 18), info.result);

  info.operand_count = 2;
  info.operands[0].index = Bits(full[0], 5, 6);
  info.operands[0].addressing = RelativeToLoop(Bit(full[0], 11));
  info.operands[0].component_count = 1;
  info.operands[0].components[0] = Bits(full[0], 30, 2);
  info.operands[1].source = OperandSource::kVertexFetchConstant;
  // Vertex constants lie three to a group: group 31 with selector 2 is 31 * 3 + 2 = 95.
  info.operands[1].index = Bits(full[0], 20, 5) * 3 + Bits(full[0], 25, 2);

  info.data_format = Bits(words[1], 16, 6);
  // The signed offset ends at bit 30, just below the predicate condition in bit 31.
  info.offset = SignedBits(words[2], 8, 23);
  info.stride = Bits(full[2], 0, 8);
  info.exp_adjust = SignedBits(words[1], 24, 6);
  info.prefetch_count = Bits(words[0], 27, 3);
  info.signed_fraction_mode = Bits(words[1], 14, 1);
  info.is_index_rounded = Bit(full[1], 15);
  info.is_signed = Bit(words[1], 12);
  info.is_integer = Bit(words[1], 13);
  return !info.is_mini_fetch;
}

void ParseTextureFetchInstruction(const InstructionWords& words, TextureFetchInfo& info) {
  const TextureOpcodeInfo* opcode = FindTextureOpcode(Bits(words[0], 0, 5));
  // An unknown opcode leaves the record untouched, so the caller sees its initial values.
  if (!opcode) return;
  info.opcode = opcode->opcode;
  info.dimension = Bits(words[2], 14, 2);
  info.opcode_name = opcode->names[info.dimension];
  info.is_predicated = Bit(words[1], 31);
  info.predicate_condition = Bit(words[2], 31);

  info.operand_count = 1;
  info.operands[0].index = Bits(words[0], 5, 6);
  info.operands[0].addressing = RelativeToLoop(Bit(words[0], 11));
  info.operands[0].component_count = opcode->coordinate_components[info.dimension];
  for (uint32_t k = 0; k < info.operands[0].component_count; ++k) {
    // Plain selectors, not distances as in ALU operands. Three of them fill bits 26 to 31 exactly.
    info.operands[0].components[k] = Bits(words[0], 26 + 2 * k, 2);
  }
  // The rest applies only to opcodes that return something; the others end with one operand and
  // the initial result and sampling fields.
  if (!opcode->has_result) return;
  ParseFetchResult(Bits(words[0], 12, 6), Bits(words[1], 0, 12), Bit(words[0], 18), info.result);
  info.operand_count = 2;
  info.operands[1].source = OperandSource::kTextureFetchConstant;
  info.operands[1].index = Bits(words[0], 20, 5);
  ParseSampling(words, info);
}

}  // namespace rex::graphics
