// What a shader does as a whole, read from its microcode once.
#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <iterator>

#include "graphics/microcode/shader.h"
#include "graphics/microcode/shader_dumps.h"
#include "graphics/registers/gpu_log.h"

namespace rex::graphics {
namespace {

constexpr uint32_t kVertexFetchConstants = 96;

template <size_t kSize, typename Word>
void SetBit(std::array<Word, kSize>& map, uint32_t index) {
  // The width follows the type of the map: index 70 is bit 6 of word 1 with 64-bit words, and bit
  // 6 of word 2 with 32-bit ones. The index must lie within the map.
  constexpr uint32_t kWidth = 8 * sizeof(Word);
  map[index / kWidth] |= Word{1} << index % kWidth;
}

// An exec has no line of its own for its instructions' order: it is shown before the instruction.
constexpr char kSerialize[] = "         serialize\n             ";

}  // namespace

// The order of the steps matters. The extent has to be known before anything is walked, and the
// instructions have to be there before they are read. On failure the shader stays unanalyzed with
// `reason` set, and nothing has been gathered from its instructions.
bool Shader::AnalyzeUcode(string::StringBuffer& text, std::string& reason) {
  if (is_ucode_analyzed) return true;
  FindExtentAndLabels();
  if (!HasAllInstructions(reason)) return false;

  text.Reset();
  for (uint32_t cf_index = 0; cf_index < 2 * cf_pair_count; ++cf_index) GatherControlFlowInformation(cf_index, text);
  ucode_disassembly = text.to_string();

  // A constant addressed through a register could be any of them, so all count as used. This has
  // to come before the count below.
  if (uses_dynamic_float_constants) float_constants_used.fill(~uint64_t{0});
  for (const uint64_t used : float_constants_used) float_constant_count += std::popcount(used);
  // The entries are there only if some instruction wrote export data, so other shaders skip the
  // walk.
  if (!memexport_cf_entries.empty()) FollowMemoryExports();
  is_ucode_analyzed = true;

  const std::filesystem::path dump_folder = ShaderDumpFolder();
  if (!dump_folder.empty() && !ucode.empty()) DumpUcode(dump_folder);
  return true;
}

// The control flow ends where the first instructions of an exec begin.
void Shader::FindExtentAndLabels() {
  // A pair of control flow instructions takes three words, as does one ALU or fetch instruction.
  // The cap keeps twice the pair count within 32 bits.
  cf_pair_count = static_cast<uint32_t>(std::min<size_t>(ucode.size() / 3, UINT32_MAX / 2));
  label_addresses.clear();
  for (uint32_t pair = 0; pair < cf_pair_count; ++pair) {
    for (const uint32_t cf_index : {2 * pair, 2 * pair + 1}) {
      const ControlFlowInstruction instruction = ControlFlowAt(cf_index);
      // Exec addresses count in the same units of three words as the pairs, so the lowest one
      // bounds the control flow. An exec in pair 0 whose instructions begin at 2 leaves pairs 0
      // and 1. The loop's own limit shrinks with it.
      if (instruction.IsExec()) cf_pair_count = std::min(cf_pair_count, instruction.InstructionAddress());
      if (instruction.HasTarget()) label_addresses.insert(instruction.TargetAddress());
    }
  }
}

bool Shader::HasAllInstructions(std::string& reason) const {
  for (uint32_t cf_index = 0; cf_index < 2 * cf_pair_count; ++cf_index) {
    const ControlFlowInstruction instruction = ControlFlowAt(cf_index);
    if (!instruction.IsExec() || instruction.InstructionCount() == 0) continue;
    // An exec at address 10 with 6 instructions ends at 16 and needs 48 words of microcode. An
    // exec without instructions passes whatever its address.
    const uint32_t end = instruction.InstructionAddress() + instruction.InstructionCount();
    if (end <= ucode.size() / 3) continue;
    reason = fmt::format("the exec at {} runs instructions up to {}, but the microcode has only {}", cf_index, end,
                         ucode.size() / 3);
    return false;
  }
  return true;
}

void Shader::GatherControlFlowInformation(uint32_t cf_index, string::StringBuffer& text) {
  const ControlFlowInstruction instruction = ControlFlowAt(cf_index);
  // Labels are named by the index of a control flow instruction, not of a pair, so a jump to 5
  // leads to the second half of pair 2.
  if (label_addresses.contains(cf_index)) text.Append(fmt::format("                label L{}\n", cf_index));
  text.Append(fmt::format("/* {:4d}.{} */ ", cf_index / 2, cf_index % 2));

  // Calls, jumps and execs can all depend on a bool constant. Their infos are of different types,
  // hence the generic parameter.
  const auto use_bool_constant = [this](const auto& info) {
    if (info.condition_kind == ConditionKind::kBoolConstant) SetBit(bool_constants_used, info.bool_constant_index);
  };
  const auto gather_loop = [&](const auto& info) {
    info.Disassemble(text);
    loop_constants_used |= 1u << info.loop_constant_index;
  };
  const auto gather_branch = [&](const auto& info) {
    info.Disassemble(text);
    use_bool_constant(info);
  };
  switch (instruction.Opcode()) {
    case kCfNop:
      return text.Append("      cnop\n");
    case kCfLoopStart:
      return gather_loop(ParseLoopStartInstruction(instruction, cf_index));
    case kCfLoopEnd:
      return gather_loop(ParseLoopEndInstruction(instruction, cf_index));
    case kCfCall:
      return gather_branch(ParseCallInstruction(instruction, cf_index));
    case kCfJump:
      return gather_branch(ParseJumpInstruction(instruction, cf_index));
    case kCfReturn:
      return ParseReturnInstruction(instruction, cf_index).Disassemble(text);
    case kCfAlloc:
      return ParseAllocInstruction(instruction, cf_index, type == ShaderType::kVertex).Disassemble(text);
    case kCfSkip:
      return;
    // Whatever is left is parsed as an exec of some kind.
    default:
      const ExecInfo exec = ParseAnyExecInstruction(instruction, cf_index);
      GatherExecInformation(exec, text);
      use_bool_constant(exec);
  }
}

void Shader::GatherExecInformation(const ExecInfo& exec, string::StringBuffer& text) {
  exec.Disassemble(text);
  for (uint32_t i = 0; i < exec.instruction_count; ++i) {
    const uint32_t address = exec.instruction_address + i;
    const InstructionWords words = InstructionAt(address);
    text.Append(fmt::format("/* {:4d}   */ ", address));
    if (exec.IsSerialized(i)) text.Append(kSerialize);
    // The exec tells only ALU from fetch; whether a fetch is of a texture or of vertices stands in
    // the instruction's own words.
    if (!exec.IsFetch(i)) {
      GatherAluInstructionInformation(words, exec.cf_index, text);
    } else if (IsTextureFetch(words)) {
      GatherTextureFetchInformation(words, text);
    } else {
      GatherVertexFetchInformation(words, text);
    }
  }
}

void Shader::GatherAluInstructionInformation(const InstructionWords& words, uint32_t exec_cf_index,
                                             string::StringBuffer& text) {
  AluInfo alu;
  ParseAluInstruction(words, type, alu);
  alu.Disassemble(text);
  // One ALU instruction holds a vector and a scalar operation, and either can kill the pixel.
  kills_pixels |= ((InfoOf(alu.vector_opcode).effects | InfoOf(alu.scalar_opcode).effects) & kKillsPixel) != 0;
  GatherAluResultInformation(alu.vector_result, exec_cf_index);
  GatherAluResultInformation(alu.scalar_result, exec_cf_index);
  for (uint32_t i = 0; i < alu.vector_operand_count; ++i) GatherOperandInformation(alu.vector_operands[i]);
  for (uint32_t i = 0; i < alu.scalar_operand_count; ++i) GatherOperandInformation(alu.scalar_operands[i]);

  // Export data goes to the stream that this address describes. If its constant can't be found,
  // that is logged and the analysis still succeeds, with the stream missing from the set.
  if (alu.vector_result.target != ResultTarget::kExportAddress) return;
  const int32_t stream_constant = alu.MemExportStreamConstant();
  if (stream_constant >= 0) {
    memexport_stream_constants.insert(static_cast<uint32_t>(stream_constant));
  } else {
    gpu_log::Error(
        "ShaderTranslator::GatherAluInstructionInformation: Couldn't extract memexport stream constant index");
  }
}

void Shader::GatherVertexFetchInformation(const InstructionWords& words, string::StringBuffer& text) {
  VertexFetchInfo fetch;
  const bool is_full = ParseVertexFetchInstruction(words, previous_full_vertex_fetch_, fetch);
  // Later fetches that are not full are parsed with the help of this one, so it is kept even when
  // its own result is unused. That relies on the instructions being gathered in order.
  if (is_full) previous_full_vertex_fetch_ = words;
  fetch.Disassemble(text);
  GatherFetchResultInformation(fetch.result);
  if (is_full) {
    for (const OperandInfo& operand : fetch.operands) GatherOperandInformation(operand);
  }
  // A fetch that writes no component needs no attribute, and no binding is made for its sake.
  if (fetch.result.UsedResultComponents() == 0) return;

  // The constant is put together from a group of three and a place in it: group 5 and place 1 give
  // 16.
  const uint32_t fetch_constant = (words[0] >> 20 & 0x1F) * 3 + (words[0] >> 25 & 3);
  // Fetches from one constant share a binding, numbered in order of first use and with the stride
  // of the first fetch. Each fetch adds an attribute of its own.
  auto binding = std::ranges::find(vertex_fetch_bindings, fetch_constant, &VertexFetchBinding::fetch_constant);
  if (binding == vertex_fetch_bindings.end()) {
    const uint32_t index = static_cast<uint32_t>(vertex_fetch_bindings.size());
    vertex_fetch_bindings.push_back({index, fetch_constant, fetch.stride, {}});
    // Adding to the vector may have moved it, so the iterator is taken anew.
    binding = std::prev(vertex_fetch_bindings.end());
  }
  binding->attributes.push_back(fetch);
}

void Shader::GatherTextureFetchInformation(const InstructionWords& words, string::StringBuffer& text) {
  TextureFetchInfo fetch;
  ParseTextureFetchInstruction(words, fetch);
  fetch.Disassemble(text);
  GatherFetchResultInformation(fetch.result);
  for (size_t i = 0; i < fetch.operand_count; ++i) GatherOperandInformation(fetch.operands[i]);
  has_texture_fetch_results |= fetch.result.UsedResultComponents() != 0;
  if (fetch.operand_count < 2) return;  // it reads no texture

  const uint32_t fetch_constant = fetch.operands[1].index;
  size_t binding_index = 0;
  // Every fetch gets an entry, but those with the same constant share a binding index. Constants
  // 3, 5, 3 and 7 get the indices 0, 1, 0 and 2: a new one comes after the highest so far.
  for (const TextureFetchBinding& binding : texture_fetch_bindings) {
    if (binding.fetch_constant == fetch_constant) {
      binding_index = binding.binding_index;
      break;
    }
    binding_index = std::max(binding_index, binding.binding_index + 1);
  }
  texture_fetch_bindings.push_back({binding_index, fetch_constant, fetch});
}

void Shader::UseRegister(uint32_t index, AddressingMode addressing) {
  // A relative index doesn't tell which register is meant, so it sets the flag and leaves the
  // count alone. Otherwise the count is one more than the highest index: register 7 makes it at
  // least 8.
  if (addressing != AddressingMode::kAbsolute) {
    uses_dynamic_registers = true;
  } else {
    register_count = std::max(register_count, index + 1);
  }
}

void Shader::GatherOperandInformation(const OperandInfo& operand) {
  switch (operand.source) {
    case OperandSource::kRegister:
      return UseRegister(operand.index, operand.addressing);
    case OperandSource::kFloatConstant:
      if (operand.addressing != AddressingMode::kAbsolute) {
        // AnalyzeUcode turns this flag into a full map once all instructions are read.
        uses_dynamic_float_constants = true;
      } else {
        SetBit(float_constants_used, operand.index);
      }
      return;
    case OperandSource::kVertexFetchConstant:
      // Indices from 96 on are left out, which keeps them from being written past what the map is
      // meant for.
      if (operand.index < kVertexFetchConstants) SetBit(vertex_fetch_constants_used, operand.index);
      return;
    case OperandSource::kTextureFetchConstant:
      return;
  }
}

void Shader::GatherFetchResultInformation(const ResultInfo& result) {
  // A result with nothing to write doesn't count as a use of its register.
  if (result.UsedWriteMask() != 0) UseRegister(result.index, result.addressing);
}

void Shader::GatherAluResultInformation(const ResultInfo& result, uint32_t exec_cf_index) {
  const uint32_t written = result.UsedWriteMask();
  if (written == 0) return;
  // Each target that is recorded by index gets one bit for it. The remainder keeps the shift
  // within 32 bits.
  const uint32_t bit = 1u << result.index % 32;
  switch (result.target) {
    case ResultTarget::kRegister:
      return UseRegister(result.index, result.addressing);
    case ResultTarget::kInterpolator:
      interpolators_written |= bit;
      return;
    case ResultTarget::kPointSize:
      // Here the mask of components is kept, not the bit of the index.
      point_size_components_written |= written;
      return;
    case ResultTarget::kExportData:
      // Made at the first export, with one entry for each control flow instruction. An empty
      // vector thus means that the shader exports no data.
      if (memexport_cf_entries.empty()) memexport_cf_entries.resize(2 * size_t{cf_pair_count});
      memexport_written_mask |= static_cast<uint8_t>(bit);
      // Kept for the exec as well as for the whole shader, since FollowMemoryExports starts from
      // the exec that wrote.
      memexport_cf_entries[exec_cf_index].written_mask |= static_cast<uint8_t>(bit);
      return;
    case ResultTarget::kColor:
      color_targets_written |= bit;
      return;
    case ResultTarget::kDepth:
      writes_depth = true;
      return;
    case ResultTarget::kNone:
    case ResultTarget::kPosition:
    case ResultTarget::kExportAddress:
      return;
  }
}

// Marks where a written memory export may still be waiting: translators complete it at the next alloc, or at the end.
void Shader::FollowMemoryExports() {
  for (uint32_t cf_index = 0; cf_index < 2 * cf_pair_count; ++cf_index) {
    const bool is_call = ControlFlowAt(cf_index).Opcode() == kCfCall;  // what it calls may write any
    // A call starts with everything the shader writes anywhere, so this can run only after all
    // instructions are gathered. It also covers what is pending on return, where the walk inside
    // the called code stops.
    const uint8_t mask = is_call ? memexport_written_mask : memexport_cf_entries[cf_index].written_mask;
    if (mask != 0) FollowMemoryExport(cf_index, mask);
  }
}

void Shader::FollowMemoryExport(uint32_t source, uint8_t mask) {
  const uint32_t end = 2 * cf_pair_count;
  // Walks all paths from the source with a list of places still to visit. If exec 4 writes export
  // 0 and an alloc stands at 6, then 5 and 6 are marked with mask 1 and the path ends there.
  std::vector<uint32_t> to_visit = {source};
  bool is_source = true;
  while (!to_visit.empty()) {
    const uint32_t cf_index = to_visit.back();
    to_visit.pop_back();
    // Running past the last instruction ends the shader too, with the exports still waiting.
    if (cf_index >= end) {
      memexport_end_mask |= mask;
      continue;
    }
    uint8_t& pending = memexport_cf_entries[cf_index].pending_mask;
    // If all of these bits are already here, an earlier walk has taken them onward from this
    // place. This also ends loops: every further visit has to add a bit.
    if ((pending & mask) == mask) continue;  // been there
    // What the source writes is not yet pending when it begins. It is marked only if a path leads
    // back to it.
    if (!is_source) pending |= mask;
    is_source = false;

    const ControlFlowInstruction instruction = ControlFlowAt(cf_index);
    const ControlFlowOpcode opcode = instruction.Opcode();
    const bool may_end =
        opcode == kCfExecEnd || opcode == kCfCondExecEnd || opcode == kCfPredExecEnd || opcode == kCfCondExecCleanEnd;
    const bool always_jumps = opcode == kCfJump && instruction.Bits(13, 1);
    // A conditional end may or may not be taken, so the mask is noted for the end and the walk
    // also goes on to the next instruction. Only kCfExecEnd stops it for certain.
    if (may_end) memexport_end_mask |= mask;
    if (instruction.HasTarget()) to_visit.push_back(instruction.TargetAddress());
    // An alloc is marked as pending before the path stops at it, which is how translators know
    // what to complete there.
    if (opcode != kCfExecEnd && opcode != kCfReturn && opcode != kCfAlloc && !always_jumps) {
      to_visit.push_back(cf_index + 1);
    }
  }
}

}  // namespace rex::graphics
