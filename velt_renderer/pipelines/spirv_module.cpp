/*
 * Reads and builds single SPIR-V instructions as runs of 32-bit words; the writers append to a
 * vector that the caller owns.
 */
#include "velt_renderer/pipelines/spirv_module.h"

#include <cstring>

namespace velt_renderer {

std::string_view SpirvInstruction::Text(size_t first_word) const {
  if (first_word >= words.size()) return {};
  const std::span<const uint32_t> text = words.subspan(first_word);
  const char* start = reinterpret_cast<const char*>(text.data());
  // The view points into the module's words, and strnlen stops at the span's end if the text has
  // no zero byte.
  return {start, strnlen(start, text.size_bytes())};
}

void AppendSpirvInstruction(std::vector<uint32_t>& words, spv::Op opcode, std::span<const uint32_t> operands) {
  // The high half counts all words, this one included: OpSource with two operands gives
  // 0x00030003.
  words.push_back(static_cast<uint32_t>(operands.size() + 1) << 16 | static_cast<uint32_t>(opcode));
  words.insert(words.end(), operands.begin(), operands.end());
}

void AppendSpirvInstruction(std::vector<uint32_t>& words, spv::Op opcode, std::initializer_list<uint32_t> operands) {
  AppendSpirvInstruction(words, opcode, std::span(operands.begin(), operands.size()));
}

// `instruction` must not view `words` itself, since the insertion may move them.
void AppendSpirvInstruction(std::vector<uint32_t>& words, const SpirvInstruction& instruction) {
  words.insert(words.end(), instruction.words.begin(), instruction.words.end());
}

void AppendSpirvName(std::vector<uint32_t>& words, uint32_t target, std::string_view name) {
  // The vector starts zeroed, which ends and pads the text: a name of two characters takes one
  // word after the target, a name of four takes two.
  std::vector<uint32_t> operands(2 + name.size() / 4);  // a name always ends in a zero byte
  operands[0] = target;
  std::memcpy(&operands[1], name.data(), name.size());
  AppendSpirvInstruction(words, spv::OpName, operands);
}

void SpirvPlace::Read(const SpirvInstruction& decoration) {
  // Decorations without a literal have three words and tell no place.
  if (decoration.words.size() < 4) return;
  if (decoration[2] == spv::DecorationDescriptorSet) set = decoration[3];
  if (decoration[2] == spv::DecorationBinding) binding = decoration[3];
}

}  // namespace velt_renderer
