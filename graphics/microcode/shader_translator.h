// The base of what turns analysed shaders into the host's.
//
// It walks the control flow once and hands every instruction, as a record, to a hook. The derived translator writes its
// module in the hooks that it overrides. Calls of a shader with a label at cf index 1:
//
//   ResetState, BeginModule, TakeControlFlowPairs,
//   OnControlFlowBegin(0), OnExecBegin, OnVertexFetch, OnAlu, ..., OnExecEnd, OnControlFlowEnd(0),
//   OnLabel(1), OnControlFlowBegin(1), OnAlloc, OnControlFlowEnd(1), ...,
//   FinishModule, AfterModule
//
// One translator serves one thread, for as many translations as it likes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "graphics/microcode/shader.h"

namespace rex::graphics {

class ShaderTranslator {
 public:
  virtual ~ShaderTranslator() = default;

  // The modification that a shader needs at least, for how many registers it addresses by a changing index.
  virtual uint64_t DefaultVertexModification(uint32_t dynamic_register_count, uint32_t host_vertex_shader_kind);
  virtual uint64_t DefaultPixelModification(uint32_t dynamic_register_count);

  // False: the shader isn't analysed, or a hook has reported a fatal error. The translation then lists the errors.
  bool TranslateAnalyzedShader(Shader::Translation& translation);

 protected:
  virtual void ResetState();
  // How many registers the current modification gives a shader that addresses them by a changing index.
  virtual uint32_t ModificationRegisterCount() const;
  virtual void EmitTranslationError(std::string_view message, bool is_fatal = true);

  virtual void BeginModule() {}
  virtual std::vector<uint8_t> FinishModule() { return {}; }
  virtual void AfterModule() {}  // the translation is complete; errors no longer reach it

  virtual void TakeControlFlowPairs(std::vector<ControlFlowInstruction> instructions);
  virtual void OnLabel(uint32_t /*cf_index*/) {}
  virtual void OnNop(uint32_t /*cf_index*/) {}
  virtual void OnControlFlowBegin(uint32_t /*cf_index*/) {}
  virtual void OnControlFlowEnd(uint32_t /*cf_index*/) {}
  virtual void OnExecBegin(const ExecInfo&) {}
  virtual void OnExecEnd(const ExecInfo&) {}
  virtual void OnLoopStart(const LoopStartInfo&) {}
  virtual void OnLoopEnd(const LoopEndInfo&) {}
  virtual void OnCall(const CallInfo&) {}
  virtual void OnReturn(const ReturnInfo&) {}
  virtual void OnJump(const JumpInfo&) {}
  // The masks name the memory-export registers that have been written and not yet exported.
  virtual void OnAlloc(const AllocInfo&, uint8_t /*pending_exports*/) {}
  virtual void OnVertexFetch(const VertexFetchInfo&) {}
  virtual void OnTextureFetch(const TextureFetchInfo&) {}
  virtual void OnAlu(const AluInfo&, uint8_t /*pending_exports*/) {}

  Shader::Translation* current_translation = nullptr;
  std::vector<TranslationError> errors;
  uint32_t register_count = 0;  // what the translation must provide
  uint32_t current_cf_index = 0;
  InstructionWords previous_full_vertex_fetch = {};

  Shader& shader() const { return current_translation->shader; }

 private:
  void TranslateControlFlowInstruction(ControlFlowInstruction instruction);
  void TranslateExec(const ExecInfo& exec);
  uint8_t PendingExports(uint32_t cf_index) const;
};

}  // namespace rex::graphics
