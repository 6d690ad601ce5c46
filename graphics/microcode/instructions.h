// The arithmetic and fetch instructions of the console GPU's shaders as records. Each lies in three words.
//
// Analysis, disassembly and translation all read the same records. A parser never fails: any words give a record.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "graphics/microcode/control_flow.h"
#include "graphics/microcode/opcodes.h"
#include "rex/string_buffer.h"

namespace rex::graphics {

using InstructionWords = std::array<uint32_t, 3>;

// Where a component comes from: 0 to 3 are x, y, z and w.
constexpr uint32_t kSelectZero = 4;
constexpr uint32_t kSelectOne = 5;

enum class AddressingMode : uint32_t { kAbsolute = 0, kRelativeA0 = 1, kRelativeAL = 2 };

enum class OperandSource : uint32_t {
  kRegister = 0,
  kFloatConstant = 1,
  kVertexFetchConstant = 2,   // index: 0 to 95, three for each fetch constant
  kTextureFetchConstant = 3,  // index: 0 to 31
};

struct OperandInfo {
  OperandSource source = OperandSource::kRegister;
  uint32_t index = 0;
  AddressingMode addressing = AddressingMode::kAbsolute;
  bool is_negated = false;
  bool is_absolute_value = false;  // taken before the negation
  uint32_t component_count = 4;
  std::array<uint32_t, 4> components = {0, 1, 2, 3};

  bool HasStandardSwizzle() const;  // all four components in their order
  void Disassemble(string::StringBuffer& out) const;
  bool operator==(const OperandInfo&) const = default;
};

enum class ResultTarget : uint32_t {
  kNone = 0,
  kRegister = 1,
  kInterpolator = 2,
  kPosition = 3,
  kPointSize = 4,
  kExportAddress = 5,
  kExportData = 6,
  kColor = 7,
  kDepth = 8,
};

struct ResultInfo {
  ResultTarget target = ResultTarget::kNone;
  uint32_t index = 0;
  AddressingMode addressing = AddressingMode::kAbsolute;
  bool is_clamped = false;  // to 0..1
  uint32_t write_mask = 0;
  std::array<uint32_t, 4> components = {0, 1, 2, 3};  // what each component receives

  uint32_t UsedWriteMask() const;         // without the components that the target doesn't have
  uint32_t UsedResultComponents() const;  // mask of the instruction's own components that are written anywhere
  void Disassemble(string::StringBuffer& out) const;
  bool operator==(const ResultInfo&) const = default;
};

struct AluInfo {
  VectorOpcode vector_opcode = VectorOpcode::kAdd;
  ScalarOpcode scalar_opcode = ScalarOpcode::kAdds;
  const char* vector_opcode_name = "";
  const char* scalar_opcode_name = "";
  bool is_predicated = false;
  bool predicate_condition = false;
  ResultInfo vector_result;
  ResultInfo scalar_result;
  uint32_t vector_operand_count = 0;
  std::array<OperandInfo, 3> vector_operands;
  uint32_t scalar_operand_count = 0;
  std::array<OperandInfo, 2> scalar_operands;

  bool IsVectorNop() const;
  bool IsScalarNop() const;
  bool HasNoEffect() const;
  // The float constant that describes the memory which an instruction for "eA" chooses; -1 for any other instruction.
  int32_t MemExportStreamConstant() const;
  void Disassemble(string::StringBuffer& out) const;
  bool operator==(const AluInfo&) const = default;
};

struct VertexFetchInfo {
  enum Format : uint32_t {
    k_8_8_8_8 = 6,
    k_2_10_10_10 = 7,
    k_10_11_11 = 16,
    k_11_11_10 = 17,
    k_16_16 = 25,
    k_16_16_16_16 = 26,
    k_16_16_FLOAT = 31,
    k_16_16_16_16_FLOAT = 32,
    k_32 = 33,
    k_32_32 = 34,
    k_32_32_32_32 = 35,
    k_32_FLOAT = 36,
    k_32_32_FLOAT = 37,
    k_32_32_32_32_FLOAT = 38,
    k_32_32_32_FLOAT = 57,
  };

  uint32_t opcode = 0;
  const char* opcode_name = "";
  bool is_mini_fetch = false;  // goes on where the last full fetch read
  bool is_predicated = false;
  bool predicate_condition = false;
  ResultInfo result;
  size_t operand_count = 0;
  std::array<OperandInfo, 2> operands;  // the index register, the fetch constant
  uint32_t data_format = 0;             // Format, or a value without a meaning
  int32_t offset = 0;                   // in words
  uint32_t stride = 0;                  // in words
  int32_t exp_adjust = 0;
  uint32_t prefetch_count = 0;  // one less than the count
  uint32_t signed_fraction_mode = 0;
  bool is_index_rounded = false;  // else rounded down
  bool is_signed = false;
  bool is_integer = false;

  void Disassemble(string::StringBuffer& out) const;
  bool operator==(const VertexFetchInfo&) const = default;
};

struct TextureFetchInfo {
  enum Opcode : uint32_t {
    kFetch = 1,
    kGetBorderColorFraction = 16,
    kGetComputedLod = 17,
    kGetGradients = 18,
    kGetWeights = 19,
    kSetLod = 24,
    kSetGradientH = 25,
    kSetGradientV = 26,
  };
  enum Dimension : uint32_t { k1D = 0, k2D = 1, k3D = 2, kCube = 3 };
  enum Filter : uint32_t { kPoint = 0, kLinear = 1, kBaseMap = 2, kKeepFilter = 3 };  // "keep": as the fetch constant
  static constexpr uint32_t kKeepAniso = 7;

  uint32_t opcode = 0;  // none of Opcode's: the instruction has no meaning and is ignored
  const char* opcode_name = "";
  uint32_t dimension = k1D;
  bool is_predicated = false;
  bool predicate_condition = false;
  ResultInfo result;
  size_t operand_count = 0;
  std::array<OperandInfo, 2> operands;  // the coordinates, the fetch constant
  bool fetch_valid_only = true;
  bool unnormalized_coordinates = false;
  uint32_t mag_filter = kKeepFilter;
  uint32_t min_filter = kKeepFilter;
  uint32_t mip_filter = kKeepFilter;
  uint32_t aniso_filter = kKeepAniso;
  uint32_t vol_mag_filter = kKeepFilter;
  uint32_t vol_min_filter = kKeepFilter;
  bool use_computed_lod = true;
  bool use_register_lod = false;
  bool use_register_gradients = false;
  float lod_bias = 0;
  float offset_x = 0;  // in texels
  float offset_y = 0;
  float offset_z = 0;

  // Mask of the components that the instruction must find out, out of those that it can.
  uint32_t UsedFetchComponents() const;
  void Disassemble(string::StringBuffer& out) const;
  bool operator==(const TextureFetchInfo&) const = default;
};

constexpr bool IsTextureFetch(const InstructionWords& words) { return (words[0] & 0x1F) != 0; }  // of a fetch

// The record must be a new one.
void ParseAluInstruction(const InstructionWords& words, ShaderType type, AluInfo& info);
// `operand` is 1, 2 or 3; `component_count` 1, 2 or 4.
void ParseAluOperand(const InstructionWords& words, uint32_t operand, uint32_t component_count, OperandInfo& info);
void ParseFetchResult(uint32_t register_index, uint32_t swizzle, bool is_relative, ResultInfo& result);
// `previous_full` is the last full fetch before this one in the shader, zero before the first. True: this is a full
// fetch, to be kept for the next ones.
bool ParseVertexFetchInstruction(const InstructionWords& words, const InstructionWords& previous_full,
                                 VertexFetchInfo& info);
void ParseTextureFetchInstruction(const InstructionWords& words, TextureFetchInfo& info);

}  // namespace rex::graphics
