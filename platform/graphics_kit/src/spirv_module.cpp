#include "spirv_module.h"

#include <algorithm>

namespace Diligent {
namespace {

constexpr uint32_t kMagic = 0x07230203;
constexpr size_t kHeaderWords = 5;

enum : uint32_t {
  kOpLine = 8,
  kOpEntryPoint = 15,
  kOpTypeVoid = 19,
  kOpTypeForwardPointer = 39,
  kOpDecorate = 71,
  kDecorationBinding = 33,
  kDecorationDescriptorSet = 34,
};

// Calls the function with each instruction's opcode, first word and length until it returns false. False when an
// instruction runs over the end.
template <class Function>
bool ForEachInstruction(const std::vector<uint32_t>& words, Function&& function) {
  if (words.size() < kHeaderWords || words[0] != kMagic) return false;
  for (size_t at = kHeaderWords; at < words.size();) {
    const size_t length = words[at] >> 16;
    if (length == 0 || length > words.size() - at) return false;
    if (!function(words[at] & 0xFFFF, &words[at], length)) return true;
    at += length;
  }
  return true;
}

std::string ReadText(const uint32_t* words, size_t count) {
  std::string text;
  for (size_t i = 0; i < count * 4; ++i) {
    const char letter = char(words[i / 4] >> i % 4 * 8);
    if (letter == 0) break;
    text += letter;
  }
  return text;
}

}  // namespace

int FindEntryPoint(const std::vector<uint32_t>& words, const std::string& name) {
  int model = -1;
  const bool is_whole = ForEachInstruction(words, [&](uint32_t opcode, const uint32_t* instruction, size_t length) {
    if (opcode == kOpEntryPoint && length > 3 && ReadText(instruction + 3, length - 3) == name) {
      model = int(instruction[1]);
    }
    return true;
  });
  return is_whole ? model : -1;
}

std::vector<uint32_t> Rebind(const std::vector<uint32_t>& words, const std::vector<ResourceBindingNumber>& bindings) {
  std::vector<uint32_t> result(words.begin(), words.begin() + kHeaderWords);
  result.reserve(words.size() + bindings.size() * 8);
  const auto is_ours = [&](uint32_t id) {
    return std::any_of(bindings.begin(), bindings.end(), [&](const auto& binding) { return binding.Id == id; });
  };
  bool is_placed = false;
  ForEachInstruction(words, [&](uint32_t opcode, const uint32_t* instruction, size_t length) {
    // The first type ends the annotations.
    if (!is_placed && (opcode == kOpLine || (opcode >= kOpTypeVoid && opcode <= kOpTypeForwardPointer))) {
      is_placed = true;
      for (const ResourceBindingNumber& binding : bindings) {
        result.insert(result.end(), {4u << 16 | kOpDecorate, binding.Id, kDecorationDescriptorSet, 0u});
        result.insert(result.end(), {4u << 16 | kOpDecorate, binding.Id, kDecorationBinding, binding.Binding});
      }
    }
    const bool is_old_place = opcode == kOpDecorate && length == 4 &&
                              (instruction[2] == kDecorationBinding || instruction[2] == kDecorationDescriptorSet) &&
                              is_ours(instruction[1]);
    if (!is_old_place) result.insert(result.end(), instruction, instruction + length);
    return true;
  });
  return result;
}

}  // namespace Diligent
