// The instructions that a shader's control flow runs, in order.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

namespace rexgpu {

struct MicrocodeInstruction {
  const uint32_t* words;  // three
  bool fetch;
};

// Visits until the visitor gives false. False also when the control flow is more than a plain sequence.
template <typename Visitor>
bool VisitInstructions(std::span<const uint32_t> words, Visitor visit) {
  enum : uint32_t { kNop = 0, kExec = 1, kExecEnd = 2, kAlloc = 12 };
  uint32_t pairs = static_cast<uint32_t>(words.size() / 3);
  for (uint32_t pair = 0; pair < pairs; ++pair) {
    const uint32_t* w = &words[3 * pair];
    const uint64_t flows[] = {w[0] | static_cast<uint64_t>(w[1] & 0xFFFF) << 32,
                              w[1] >> 16 | static_cast<uint64_t>(w[2]) << 16};
    for (const uint64_t flow : flows) {
      const uint32_t opcode = flow >> 44 & 15;
      if (opcode == kNop || opcode == kAlloc) continue;
      if (opcode != kExec && opcode != kExecEnd) return false;
      const uint32_t address = flow & 0xFFF, count = flow >> 12 & 7;
      pairs = std::min(pairs, address);
      if ((address + count) * 3 > words.size()) return false;
      for (uint32_t i = 0; i < count; ++i) {
        if (!visit(MicrocodeInstruction{&words[3 * (address + i)], (flow >> (16 + 2 * i) & 1) != 0})) return false;
      }
      if (opcode == kExecEnd) return true;
    }
  }
  return true;
}

}  // namespace rexgpu
