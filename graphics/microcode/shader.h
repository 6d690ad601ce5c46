// One shader of the game: its microcode, what the analysis found out about it, and its translations.
//
//   Shader shader(ShaderType::kPixel, hash, words, word_count, /*swap_bytes=*/true);
//   if (!shader.AnalyzeUcode(text, reason)) ...  // once, before the first translation
//   Shader::Translation* translation = shader.TranslationFor(modification);
//   if (!translation->is_translated) translator.TranslateAnalyzedShader(*translation);
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "graphics/microcode/instructions.h"
#include "graphics/registers/shader_registers.h"
#include "rex/string_buffer.h"

namespace rex::graphics {

struct TranslationError {
  bool is_fatal = false;
  std::string message;
};

struct VertexFetchBinding {
  uint32_t binding_index = 0;   // its place in the shader's list
  uint32_t fetch_constant = 0;  // 0 to 95, three for each fetch constant
  uint32_t stride_words = 0;
  std::vector<VertexFetchInfo> attributes;  // every fetch that reads it
};

// One for each instruction; those of one fetch constant share their index.
struct TextureFetchBinding {
  size_t binding_index = 0;
  uint32_t fetch_constant = 0;
  TextureFetchInfo fetch;
};

// Masks of the memory-export registers eM0 to eM4 at one control-flow instruction.
struct MemExportCfEntry {
  uint8_t pending_mask = 0;  // written before it and not yet exported
  uint8_t written_mask = 0;  // written by its own instructions
};

class Shader {
 public:
  // One host form of the shader. The modification chooses it; what its bits mean is the translator's business.
  class Translation {
   public:
    Translation(Shader& shader, uint64_t modification) : shader(shader), modification(modification) {}
    virtual ~Translation() = default;
    Translation(const Translation&) = delete;
    Translation& operator=(const Translation&) = delete;

    Shader& shader;
    const uint64_t modification;
    bool is_valid = false;
    bool is_translated = false;
    std::vector<TranslationError> errors;
    std::vector<uint8_t> translated_binary;
    std::string host_disassembly;
  };

  Shader(ShaderType type, uint64_t ucode_hash, const uint32_t* words, size_t word_count, bool swap_bytes);
  virtual ~Shader() = default;
  Shader(const Shader&) = delete;
  Shader& operator=(const Shader&) = delete;

  virtual std::unique_ptr<Translation> CreateTranslation(uint64_t modification);

  // Fills the fields below; `text` gets the disassembly. False: the microcode can't be used, for the given reason.
  bool AnalyzeUcode(string::StringBuffer& text, std::string& reason);

  // The translation for the modification, made when there is none. Callers take turns for one shader.
  Translation* TranslationFor(uint64_t modification, bool* created = nullptr);

  // The interpolators that a pixel shader reads. One of them may hold what the rasterizer generates (position, point
  // coordinates) instead: it is then not in the mask, but in `generated_slot`, which is 0xFFFFFFFF without one.
  uint32_t PixelInputMask(ProgramControl control, ContextMisc misc, uint32_t& generated_slot) const;

  // Writes the microcode, and its text once it is analysed, into an existing folder. An empty path: not written.
  std::pair<std::filesystem::path, std::filesystem::path> DumpUcode(const std::filesystem::path& folder) const;

  // `cf_index` below 2 * cf_pair_count.
  ControlFlowInstruction ControlFlowAt(uint32_t cf_index) const {
    return ControlFlowOfPair(&ucode[cf_index / 2 * 3], cf_index % 2);
  }
  // An address that an exec of the analysed control flow names.
  InstructionWords InstructionAt(uint32_t address) const {
    return {ucode[address * 3], ucode[address * 3 + 1], ucode[address * 3 + 2]};
  }

  const ShaderType type;
  std::vector<uint32_t> ucode;  // in the host's byte order
  const uint64_t ucode_hash;

  // What the analysis found. Fixed afterwards.
  bool is_ucode_analyzed = false;
  std::string ucode_disassembly;
  std::vector<VertexFetchBinding> vertex_fetch_bindings;
  std::vector<TextureFetchBinding> texture_fetch_bindings;
  std::array<uint64_t, 4> float_constants_used = {};  // bit maps
  uint32_t loop_constants_used = 0;
  std::array<uint32_t, 8> bool_constants_used = {};
  std::array<uint32_t, 3> vertex_fetch_constants_used = {};
  uint32_t float_constant_count = 0;  // bits set in float_constants_used
  bool uses_dynamic_float_constants = false;
  std::set<uint32_t> label_addresses;  // cf indices that something jumps to
  uint32_t cf_pair_count = 0;
  uint32_t register_count = 0;                 // without those that are only addressed relatively
  uint32_t interpolators_written = 0;          // mask, of a vertex shader
  uint32_t point_size_components_written = 0;  // mask
  uint32_t color_targets_written = 0;          // mask
  bool uses_dynamic_registers = false;
  bool kills_pixels = false;
  bool has_texture_fetch_results = false;
  bool writes_depth = false;
  std::vector<MemExportCfEntry> memexport_cf_entries;  // by cf index; empty without memory export
  uint8_t memexport_written_mask = 0;
  uint8_t memexport_end_mask = 0;  // still to be exported where the program ends
  std::set<uint32_t> memexport_stream_constants;

  std::unordered_map<uint64_t, std::unique_ptr<Translation>> translations;

 private:
  void FindExtentAndLabels();
  bool HasAllInstructions(std::string& reason) const;
  void GatherControlFlowInformation(uint32_t cf_index, string::StringBuffer& text);
  void GatherExecInformation(const ExecInfo& exec, string::StringBuffer& text);
  void GatherAluInstructionInformation(const InstructionWords& words, uint32_t exec_cf_index,
                                       string::StringBuffer& text);
  void GatherVertexFetchInformation(const InstructionWords& words, string::StringBuffer& text);
  void GatherTextureFetchInformation(const InstructionWords& words, string::StringBuffer& text);
  void GatherOperandInformation(const OperandInfo& operand);
  void GatherFetchResultInformation(const ResultInfo& result);
  void GatherAluResultInformation(const ResultInfo& result, uint32_t exec_cf_index);
  void UseRegister(uint32_t index, AddressingMode addressing);
  void FollowMemoryExports();
  void FollowMemoryExport(uint32_t source, uint8_t mask);

  InstructionWords previous_full_vertex_fetch_ = {};  // of the analysis
};

}  // namespace rex::graphics
