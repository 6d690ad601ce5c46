// The text of every record. One instruction is one line, or two when both parts of an arithmetic one do something.
#include <fmt/format.h>

#include <iterator>

#include "graphics/microcode/instructions.h"

namespace rex::graphics {
namespace {

using string::StringBuffer;

// Indexed by component selector: 0 to 3 give the letters, and the next two positions give the
// constants 0 and 1.
constexpr char kComponentLetters[] = "xyzw01";
// Indexed by the raw two-bit field, so the four entries cover each value it can have.
constexpr const char* kFilterNames[] = {"point", "linear", "basemap", "keep"};
constexpr const char* kAnisoFilterNames[] = {"disabled", "max1to1",  "max2to1", "max4to1",
                                             "max8to1",  "max16to1", "keep"};

struct FormatName {
  uint32_t format;
  const char* name;
};
// Searched from the front by AppendDataFormat; a format that is not listed is printed as its
// number.
constexpr FormatName kVertexFormatNames[] = {
    {VertexFetchInfo::k_8_8_8_8, "FMT_8_8_8_8"},
    {VertexFetchInfo::k_2_10_10_10, "FMT_2_10_10_10"},
    {VertexFetchInfo::k_10_11_11, "FMT_10_11_11"},
    {VertexFetchInfo::k_11_11_10, "FMT_11_11_10"},
    {VertexFetchInfo::k_16_16, "FMT_16_16"},
    {VertexFetchInfo::k_16_16_16_16, "FMT_16_16_16_16"},
    {VertexFetchInfo::k_16_16_FLOAT, "FMT_16_16_FLOAT"},
    {VertexFetchInfo::k_16_16_16_16_FLOAT, "FMT_16_16_16_16_FLOAT"},
    {VertexFetchInfo::k_32, "FMT_32"},
    {VertexFetchInfo::k_32_32, "FMT_32_32"},
    {VertexFetchInfo::k_32_32_32_32, "FMT_32_32_32_32"},
    {VertexFetchInfo::k_32_FLOAT, "FMT_32_FLOAT"},
    {VertexFetchInfo::k_32_32_FLOAT, "FMT_32_32_FLOAT"},
    {VertexFetchInfo::k_32_32_32_32_FLOAT, "FMT_32_32_32_32_FLOAT"},
    {VertexFetchInfo::k_32_32_32_FLOAT, "FMT_32_32_32_FLOAT"},
};

// Formats into a local buffer first and appends the result in one piece. The pattern type lets fmt
// check the arguments against the pattern at compile time.
template <typename... Arguments>
void AppendFormatted(StringBuffer& out, fmt::format_string<Arguments...> pattern, Arguments&&... arguments) {
  fmt::memory_buffer text;
  fmt::format_to(std::back_inserter(text), pattern, std::forward<Arguments>(arguments)...);
  out.Append(std::string_view(text.data(), text.size()));
}

// Relative forms bring their own brackets: index 5 gives 5, [5+a0] or [5+aL]. The caller has
// already written the letter in front.
void AppendIndex(StringBuffer& out, uint32_t index, AddressingMode addressing) {
  switch (addressing) {
    case AddressingMode::kAbsolute:
      return AppendFormatted(out, "{}", index);
    case AddressingMode::kRelativeA0:
      return AppendFormatted(out, "[{}+a0]", index);
    case AddressingMode::kRelativeAL:
      return AppendFormatted(out, "[{}+aL]", index);
  }
}

// The three texts are six characters wide each, so mnemonics line up whether or not a line is
// predicated. The condition is ignored when there is no predicate.
void AppendPredicate(StringBuffer& out, bool is_predicated, bool condition) {
  out.Append(!is_predicated ? "      " : condition ? " (p0) " : "(!p0) ");
}

// Calls and jumps.
template <typename Info>
void AppendBranch(StringBuffer& out, const Info& info, std::string_view mnemonic) {
  // A constant condition follows the mnemonic, which gets a c in front, while a predicate stands
  // before it. A call to 12 gives "ccall !b5, L12" in the first form and "(!p0) call L12" in the
  // second.
  if (info.condition_kind == ConditionKind::kBoolConstant) {
    AppendFormatted(out, "      c{} {}b{}, ", mnemonic, info.condition ? "" : "!", info.bool_constant_index);
  } else {
    AppendPredicate(out, info.condition_kind == ConditionKind::kPredicate, info.condition);
    AppendFormatted(out, "{} ", mnemonic);
  }
  AppendFormatted(out, "L{}\n", info.target_address);
}

void AppendFilter(StringBuffer& out, std::string_view option, uint32_t filter) {
  // The keep value is left out of the text, so a missing filter option means that the instruction
  // does not override it.
  if (filter != TextureFetchInfo::kKeepFilter) AppendFormatted(out, ", {}={}", option, kFilterNames[filter]);
}

void AppendFloat(StringBuffer& out, std::string_view option, float value) {
  // Zero is left out. The format drops trailing zeros: 0.5 prints as 0.5, and 2.0 as 2.
  if (value != 0.0f) AppendFormatted(out, ", {}={:g}", option, value);
}

void AppendDataFormat(StringBuffer& out, uint32_t data_format) {
  // Format 0 is not in the text at all, not even as a number.
  if (data_format == 0) return;
  for (const FormatName& format : kVertexFormatNames) {
    if (format.format == data_format) return AppendFormatted(out, ", DataFormat={}", format.name);
  }
  AppendFormatted(out, ", DataFormat={}", data_format);
}

// Register 0, as it stands: what an instruction without an operand names.
bool IsUnused(const OperandInfo& operand) {
  return operand.source == OperandSource::kRegister && operand.index == 0 &&
         operand.addressing == AddressingMode::kAbsolute && !operand.is_negated && !operand.is_absolute_value &&
         operand.HasStandardSwizzle();
}

bool IsFirstRegister(const ResultInfo& result) {
  return result.index == 0 && result.addressing == AddressingMode::kAbsolute;
}

// Writes one whole line from the mnemonic on, newline included; the caller has written the
// indentation and the predicate. A clamped result shows as _sat on the name, not on the register.
void AppendPart(StringBuffer& out, const char* name, const ResultInfo& result, const OperandInfo* operands,
                uint32_t operand_count) {
  AppendFormatted(out, "{}{} ", name, result.is_clamped ? "_sat" : "");
  result.Disassemble(out);
  for (uint32_t i = 0; i < operand_count; ++i) {
    out.Append(", ");
    operands[i].Disassemble(out);
  }
  out.Append('\n');
}

}  // namespace

void ResultInfo::Disassemble(StringBuffer& out) const {
  // Only registers can be addressed relatively in the text; the export targets print a plain index
  // or none. For kNone nothing is named, yet the mask below is still written, so callers that want
  // no result must test the target first.
  switch (target) {
    case ResultTarget::kNone:
      break;
    case ResultTarget::kRegister:
      out.Append('r');
      AppendIndex(out, index, addressing);
      break;
    case ResultTarget::kInterpolator:
      AppendFormatted(out, "o{}", index);
      break;
    case ResultTarget::kPosition:
      out.Append("oPos");
      break;
    case ResultTarget::kPointSize:
      out.Append("oPts");
      break;
    case ResultTarget::kExportAddress:
      out.Append("eA");
      break;
    case ResultTarget::kExportData:
      AppendFormatted(out, "eM{}", index);
      break;
    case ResultTarget::kColor:
      AppendFormatted(out, "oC{}", index);
      break;
    case ResultTarget::kDepth:
      out.Append("oDepth");
      break;
  }
  // The suffix is dropped only when the four components are written in their own order. A full
  // mask with other selectors, such as four times 0, still prints .xxxx.
  if (write_mask == 0xF && components == std::array<uint32_t, 4>{0, 1, 2, 3}) return;
  // An empty mask must be visible, because no suffix at all means a full write.
  if (write_mask == 0) return out.Append("._");
  out.Append('.');
  // Places are kept for unwritten components: a mask of 0b0101 in standard order gives .x_z_. The
  // mask is the raw one, not cut down to what the target can hold.
  for (uint32_t k = 0; k < 4; ++k) out.Append(write_mask >> k & 1 ? kComponentLetters[components[k]] : '_');
}

void OperandInfo::Disassemble(StringBuffer& out) const {
  if (is_negated) out.Append('-');
  if (source == OperandSource::kRegister) out.Append('r');
  if (source == OperandSource::kFloatConstant) out.Append('c');
  if (is_absolute_value) out.Append("_abs");
  // An absolute value needs brackets around the index, and AppendIndex adds them only to relative
  // ones. So constant 5 gives c_abs[5] here, and c_abs[5+a0] through the other branch.
  if (is_absolute_value && addressing == AddressingMode::kAbsolute) {
    AppendFormatted(out, "[{}]", index);
  } else {
    AppendIndex(out, index, addressing);
  }
  // True only for four components in order, so an operand of one or two components always shows
  // its letters.
  if (HasStandardSwizzle()) return;
  out.Append('.');
  for (uint32_t k = 0; k < component_count; ++k) out.Append(kComponentLetters[components[k]]);
}

void ExecInfo::Disassemble(StringBuffer& out) const {
  if (condition_kind == ConditionKind::kBoolConstant) {
    AppendFormatted(out, "      {} {}b{}", opcode_name, condition ? "" : "!", bool_constant_index);
    // The comma belongs to this form alone, where the constant is an operand before the option:
    // "cexec b3, Yield=true" against "exec Yield=true".
    if (is_yield) out.Append(',');
  } else {
    AppendPredicate(out, condition_kind == ConditionKind::kPredicate, condition);
    out.Append(opcode_name);
  }
  if (is_yield) out.Append(" Yield=true");
  // Written as a comment inside the disassembly, after the options and before the newline.
  if (!is_predicate_clean) out.Append("    // PredicateClean=false");
  out.Append('\n');
}

void LoopStartInfo::Disassemble(StringBuffer& out) const {
  AppendFormatted(out, "      loop i{}, L{}{}\n", loop_constant_index, target_address,
                  is_repeat ? ", Repeat=true" : "");
}

void LoopEndInfo::Disassemble(StringBuffer& out) const {
  // Without the predicated break the prefix is blank, and the condition in the record has no
  // influence.
  AppendPredicate(out, is_predicated_break, predicate_condition);
  AppendFormatted(out, "endloop i{}, L{}\n", loop_constant_index, target_address);
}

void CallInfo::Disassemble(StringBuffer& out) const { AppendBranch(out, *this, "call"); }
void JumpInfo::Disassemble(StringBuffer& out) const { AppendBranch(out, *this, "jmp"); }
void ReturnInfo::Disassemble(StringBuffer& out) const { out.Append("      ret\n"); }

void AllocInfo::Disassemble(StringBuffer& out) const {
  out.Append("      alloc ");
  switch (alloc_type) {
    case AllocType::kNone:
      break;
    case AllocType::kPosition:
      out.Append("position");
      break;
    case AllocType::kInterpolatorsOrColors:
      // One type value serves both shader kinds, so the word comes from the shader's type stored
      // in the record.
      out.Append(is_vertex_shader ? "interpolators" : "colors");
      break;
    case AllocType::kMemory:
      AppendFormatted(out, "export = {}", size);
      break;
  }
  out.Append('\n');
}

void VertexFetchInfo::Disassemble(StringBuffer& out) const {
  out.Append("   ");
  AppendPredicate(out, is_predicated, predicate_condition);
  AppendFormatted(out, "{} ", opcode_name);
  result.Disassemble(out);
  // A mini fetch takes its source register, fetch constant, rounding and stride from an earlier
  // full fetch. The record holds them, but the text leaves them out because they are not in the
  // instruction itself.
  if (!is_mini_fetch) {
    out.Append(", ");
    operands[0].Disassemble(out);
    // The count runs backwards from 95: index 0 is vf95 and index 95 is vf0. The cast keeps the
    // subtraction signed.
    AppendFormatted(out, ", vf{}", 95 - static_cast<int32_t>(operands[1].index));  // as the game's compiler counts
    if (is_index_rounded) out.Append(", RoundIndex=true");
  }
  if (exp_adjust != 0) AppendFormatted(out, ", ExpAdjust={}", exp_adjust);
  if (offset != 0) AppendFormatted(out, ", Offset={}", offset);
  AppendDataFormat(out, data_format);
  if (!is_mini_fetch && stride != 0) AppendFormatted(out, ", Stride={}", stride);
  if (is_signed) out.Append(", Signed=true");
  if (is_integer) out.Append(", NumFormat=integer");
  // The field holds the count less one, so a stored 3 prints as 4; a stored 0 prints nothing.
  if (prefetch_count != 0) AppendFormatted(out, ", PrefetchCount={}", prefetch_count + 1);
  out.Append('\n');
}

void TextureFetchInfo::Disassemble(StringBuffer& out) const {
  out.Append("   ");
  AppendPredicate(out, is_predicated, predicate_condition);
  AppendFormatted(out, "{} ", opcode_name);
  // Opcodes that only set state for later fetches have no result to name, and the text goes
  // straight to the source operand.
  if (result.target != ResultTarget::kNone) {
    result.Disassemble(out);
    out.Append(", ");
  }
  operands[0].Disassemble(out);
  // The second operand is the fetch constant, which ParseTextureFetchInstruction adds only for
  // opcodes with a result.
  if (operand_count > 1) AppendFormatted(out, ", tf{}", operands[1].index);
  // Options appear only when they differ from the usual state. For this one and UseComputedLOD
  // that state is true, so they are printed when false.
  if (!fetch_valid_only) out.Append(", FetchValidOnly=false");
  if (unnormalized_coordinates) out.Append(", UnnormalizedTextureCoords=true");
  AppendFilter(out, "MagFilter", mag_filter);
  AppendFilter(out, "MinFilter", min_filter);
  AppendFilter(out, "MipFilter", mip_filter);
  if (aniso_filter != kKeepAniso) AppendFormatted(out, ", AnisoFilter={}", kAnisoFilterNames[aniso_filter]);
  AppendFilter(out, "VolMagFilter", vol_mag_filter);
  AppendFilter(out, "VolMinFilter", vol_min_filter);
  if (!use_computed_lod) out.Append(", UseComputedLOD=false");
  if (use_register_lod) out.Append(", UseRegisterLOD=true");
  if (use_register_gradients) out.Append(", UseRegisterGradients=true");
  AppendFloat(out, "LODBias", lod_bias);
  AppendFloat(out, "OffsetX", offset_x);
  // Offsets along axes that the texture does not have are dropped, even if their bits are set; a
  // cube counts as having three.
  if (dimension != k1D) AppendFloat(out, "OffsetY", offset_y);
  if (dimension == k3D || dimension == kCube) AppendFloat(out, "OffsetZ", offset_z);
  out.Append('\n');
}

// Recognizes the filler for an idle vector part: a max of register 0 with itself that writes
// nothing. Any difference, even an unused clamp flag, makes the part visible so that the text does
// not lose it.
bool AluInfo::IsVectorNop() const {
  if (vector_opcode != VectorOpcode::kMax || vector_result.write_mask != 0 || vector_result.is_clamped) return false;
  if (!IsUnused(vector_operands[0]) || !IsUnused(vector_operands[1])) return false;
  // An export that writes nothing still names its target. The vector line may be dropped only if
  // the scalar line remains to show that target; with both parts idle the vector part is kept.
  return vector_result.target == ResultTarget::kRegister ? IsFirstRegister(vector_result) : !IsScalarNop();
}

// Must not call IsVectorNop, which calls this one for exports.
bool AluInfo::IsScalarNop() const {
  return scalar_opcode == ScalarOpcode::kRetainPrev && scalar_result.write_mask == 0 && !scalar_result.is_clamped &&
         (scalar_result.target != ResultTarget::kRegister || IsFirstRegister(scalar_result));
}

void AluInfo::Disassemble(StringBuffer& out) const {
  const bool has_vector = !IsVectorNop();
  const bool has_scalar = !IsScalarNop();
  // Reached only for register targets, since IsVectorNop keeps the vector part of an otherwise
  // idle export.
  if (!has_vector && !has_scalar) {
    out.Append("   ");
    AppendPredicate(out, is_predicated, predicate_condition);
    return out.Append("nop\n");
  }
  if (has_vector) {
    out.Append("   ");
    AppendPredicate(out, is_predicated, predicate_condition);
    AppendPart(out, vector_opcode_name, vector_result, vector_operands.data(), vector_operand_count);
  }
  if (has_scalar) {
    // The plus sign marks the scalar part as belonging to the line above. When it stands alone it
    // is indented like any other instruction. The predicate covers both parts and is repeated on
    // each line.
    out.Append(has_vector ? "              + " : "   ");
    AppendPredicate(out, is_predicated, predicate_condition);
    AppendPart(out, scalar_opcode_name, scalar_result, scalar_operands.data(), scalar_operand_count);
  }
}

}  // namespace rex::graphics
