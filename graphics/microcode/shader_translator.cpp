/*
 * Drives a translation: it checks that the shader is analysed, resets the per-translation state
 * and passes the instructions to the hooks in program order. Jumps, loops and calls aren't
 * followed; the hooks get them as records and labels mark where they lead. While walking, the
 * translator carries two things from one instruction to later ones: the last full vertex fetch,
 * which a mini fetch needs, and the mask of memory-export registers still pending.
 */
#include "graphics/microcode/shader_translator.h"

#include <algorithm>
#include <utility>

#include "graphics/registers/gpu_log.h"

namespace rex::graphics {

uint64_t ShaderTranslator::DefaultVertexModification(uint32_t, uint32_t) { return 0; }
uint64_t ShaderTranslator::DefaultPixelModification(uint32_t) { return 0; }
uint32_t ShaderTranslator::ModificationRegisterCount() const { return 64; }
void ShaderTranslator::TakeControlFlowPairs(std::vector<ControlFlowInstruction>) {}

void ShaderTranslator::ResetState() {
  errors.clear();
  previous_full_vertex_fetch = {};
}

// Only records and logs the error. The walk goes on after a fatal one, so hooks must cope with
// being called again.
void ShaderTranslator::EmitTranslationError(std::string_view message, bool is_fatal) {
  errors.push_back({is_fatal, std::string(message)});
  gpu_log::Error("Shader translation {}error: {}", is_fatal ? "fatal " : "", message);
}

bool ShaderTranslator::TranslateAnalyzedShader(Shader::Translation& translation) {
  const Shader& shader = translation.shader;
  if (!shader.is_ucode_analyzed) {
    gpu_log::Error("AnalyzeUcode must be done on the shader before translation");
    return false;
  }
  // Set before anything else, because shader() reads through it and the hooks called from here on
  // may use it.
  current_translation = &translation;
  ResetState();
  register_count = shader.register_count;
  // A changing index needs something to point into, also where no register is named and none is asked for.
  if (shader.uses_dynamic_registers) register_count = std::max({register_count, ModificationRegisterCount(), 1u});
  BeginModule();

  const uint32_t cf_count = 2 * shader.cf_pair_count;
  std::vector<ControlFlowInstruction> control_flow(cf_count);
  for (uint32_t cf_index = 0; cf_index < cf_count; ++cf_index) control_flow[cf_index] = shader.ControlFlowAt(cf_index);
  // The derived translator gets the whole control flow before the first instruction's hook, so it
  // can look ahead.
  TakeControlFlowPairs(std::move(control_flow));
  // The counter is a member so that hooks can see which instruction they are in.
  for (current_cf_index = 0; current_cf_index < cf_count; ++current_cf_index) {
    if (shader.label_addresses.contains(current_cf_index)) OnLabel(current_cf_index);
    OnControlFlowBegin(current_cf_index);
    TranslateControlFlowInstruction(shader.ControlFlowAt(current_cf_index));
    OnControlFlowEnd(current_cf_index);
  }

  translation.errors = std::exchange(errors, {});
  translation.translated_binary = FinishModule();
  translation.is_translated = true;
  // Errors that aren't fatal leave the translation valid. A failed one still counts as translated,
  // which tells callers not to start it again.
  translation.is_valid = std::ranges::none_of(translation.errors, &TranslationError::is_fatal);
  AfterModule();
  return translation.is_valid;
}

void ShaderTranslator::TranslateControlFlowInstruction(ControlFlowInstruction instruction) {
  const uint32_t cf_index = current_cf_index;
  switch (instruction.Opcode()) {
    case kCfNop:
      return OnNop(cf_index);
    case kCfLoopStart:
      return OnLoopStart(ParseLoopStartInstruction(instruction, cf_index));
    case kCfLoopEnd:
      return OnLoopEnd(ParseLoopEndInstruction(instruction, cf_index));
    case kCfCall:
      return OnCall(ParseCallInstruction(instruction, cf_index));
    case kCfReturn:
      return OnReturn(ParseReturnInstruction(instruction, cf_index));
    case kCfJump:
      return OnJump(ParseJumpInstruction(instruction, cf_index));
    case kCfAlloc:
      return OnAlloc(ParseAllocInstruction(instruction, cf_index, shader().type == ShaderType::kVertex),
                     PendingExports(cf_index));
    case kCfSkip:
      return;
    // Every opcode not named above is parsed as an exec, so one of another kind needs its own
    // case.
    default:
      return TranslateExec(ParseAnyExecInstruction(instruction, cf_index));
  }
}

uint8_t ShaderTranslator::PendingExports(uint32_t cf_index) const {
  const std::vector<MemExportCfEntry>& entries = shader().memexport_cf_entries;
  // The list is empty for a shader without memory export, which gives 0 here.
  return cf_index < entries.size() ? entries[cf_index].pending_mask : 0;
}

void ShaderTranslator::TranslateExec(const ExecInfo& exec) {
  OnExecBegin(exec);
  uint8_t pending_exports = PendingExports(exec.cf_index);
  for (uint32_t i = 0; i < exec.instruction_count; ++i) {
    const InstructionWords words = shader().InstructionAt(exec.instruction_address + i);
    if (!exec.IsFetch(i)) {
      AluInfo alu;
      ParseAluInstruction(words, shader().type, alu);
      OnAlu(alu, pending_exports);
      // Added after OnAlu, so the hook sees what was pending before its own instruction. If eM1 is
      // written while the mask is 1, OnAlu gets 1 and the next one gets 3.
      for (const ResultInfo& result : {alu.vector_result, alu.scalar_result}) {
        if (result.target == ResultTarget::kExportData && result.write_mask != 0) pending_exports |= 1u << result.index;
      }
    } else if (IsTextureFetch(words)) {
      TextureFetchInfo fetch;
      ParseTextureFetchInstruction(words, fetch);
      OnTextureFetch(fetch);
    } else {
      VertexFetchInfo fetch;
      // Mini fetches leave the remembered words alone, so several in a row all build on the same
      // full fetch.
      if (ParseVertexFetchInstruction(words, previous_full_vertex_fetch, fetch)) previous_full_vertex_fetch = words;
      OnVertexFetch(fetch);
    }
  }
  OnExecEnd(exec);
}

}  // namespace rex::graphics
