// The names of the console GPU's shader instructions and of the values in them, by number.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

namespace microcode {

struct VectorOpcode {
  std::string_view name;
  int operands;
};
extern const std::array<VectorOpcode, 30> kVectorOpcodes;

enum class ScalarForm : uint8_t { kNoOperand, kOneComponent, kTwoComponents, kConstantAndRegister };
struct ScalarOpcode {
  std::string_view name;
  ScalarForm form;
};
extern const std::array<ScalarOpcode, 51> kScalarOpcodes;
constexpr uint32_t kRetainPrevious = 50;  // the scalar part that does nothing

struct NamedValue {
  std::string_view name;
  uint32_t value;
};
extern const std::array<NamedValue, 15> kVertexFormats;
extern const std::array<NamedValue, 4> kFilters;
extern const std::array<NamedValue, 7> kAnisotropicFilters;

struct TextureOpcode {
  std::string_view name;
  uint32_t opcode;
  bool by_dimension;  // the name goes on with "1D", "2D", "3D" or "Cube"
  bool has_result;
  uint32_t coordinates;  // read, where the dimension does not tell
};
extern const std::array<TextureOpcode, 8> kTextureOpcodes;

std::optional<uint32_t> Find(std::span<const NamedValue> table, std::string_view name);

}  // namespace microcode
