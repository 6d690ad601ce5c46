// SPIR-V modules as words: how the passes over finished modules read and write them.
//
//   const bool whole = ForEachInstruction(module, [&](const SpirvInstruction& instruction) {
//     if (instruction.opcode() == spv::OpSource) ...
//   });
#pragma once

#include <glslang/SPIRV/spirv.hpp>

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace velt_renderer {

constexpr size_t kSpirvHeaderWords = 5;
constexpr size_t kSpirvVersionWord = 1;
constexpr size_t kSpirvBoundWord = 3;  // every id is below it

struct SpirvInstruction {
  std::span<const uint32_t> words;  // at least one
  size_t position = 0;              // of the first one in the module

  spv::Op opcode() const { return static_cast<spv::Op>(words[0] & 0xFFFF); }
  // 0 beyond the instruction's end.
  uint32_t operator[](size_t index) const { return index < words.size() ? words[index] : 0; }
  // The literal text from a word on; up to its zero byte, or to the instruction's end.
  std::string_view Text(size_t first_word) const;
};

// False: the walk ended at an instruction that has no length or doesn't fit into the module.
template <typename Function>
bool ForEachInstruction(std::span<const uint32_t> module, Function&& function) {
  for (size_t position = kSpirvHeaderWords; position < module.size();) {
    const size_t length = module[position] >> 16;
    if (length == 0 || length > module.size() - position) return false;
    function(SpirvInstruction{module.subspan(position, length), position});
    position += length;
  }
  return true;
}

void AppendSpirvInstruction(std::vector<uint32_t>& words, spv::Op opcode, std::span<const uint32_t> operands);
void AppendSpirvInstruction(std::vector<uint32_t>& words, spv::Op opcode, std::initializer_list<uint32_t> operands);
void AppendSpirvInstruction(std::vector<uint32_t>& words, const SpirvInstruction& instruction);  // a copy
void AppendSpirvName(std::vector<uint32_t>& words, uint32_t target, std::string_view name);

// What decides where a variable is bound.
struct SpirvPlace {
  static constexpr uint32_t kNone = 0xFFFFFFFF;
  uint32_t set = kNone;
  uint32_t binding = kNone;

  bool IsComplete() const { return set != kNone && binding != kNone; }
  void Read(const SpirvInstruction& decoration);  // an OpDecorate of this variable
};

}  // namespace velt_renderer
