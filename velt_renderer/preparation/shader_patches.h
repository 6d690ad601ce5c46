// What the game changes in its shader programs before it uses them: vertex fetches take the layout of its vertices, and
// exports are linked to a pixel shader.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace velt_renderer {

struct ShaderPatch {  // of one instruction
  enum Kind : uint8_t { kVertexFetch = 0, kAlu = 1 };
  uint8_t kind = kVertexFetch;
  uint16_t instruction = 0;
  uint32_t mask = 0;  // of the fields that are replaced
  std::vector<uint32_t> values;
};

uint32_t FieldCount(uint8_t kind);

// Microcode is in the guest's byte order.
struct ReachedInstructions {
  std::vector<uint32_t> vertex_fetches;  // their places among the instructions, ascending
  std::vector<uint32_t> alu;
};
ReachedInstructions FindFetchAndAluInstructions(std::span<const uint32_t> ucode);

void ApplyPatches(std::span<uint32_t> ucode, std::span<const ShaderPatch> patches);

// The patches that make `wanted` of `program`, which is as long; nothing when others than these two kinds of changes
// are between them. `fixed_field_differs` is set when only a vertex fetch's fixed fields stand in the way.
std::optional<std::vector<ShaderPatch>> FindPatches(std::span<const uint32_t> wanted, std::span<const uint32_t> program,
                                                    const ReachedInstructions& instructions, bool& fixed_field_differs);

}  // namespace velt_renderer
