// Where a host draw's indices come from.
#pragma once

#include <cstdint>

namespace rex::graphics {

enum class IndexSource : uint32_t {
  kNoIndices = 0,
  kGuestDma = 1,           // the game's own buffer, in the GPU's copy of guest memory
  kHostConverted = 2,      // written this frame, at the handle
  kHostBuiltinAuto = 3,    // the built-in buffer, for a draw without indices
  kHostBuiltinForDma = 4,  // the built-in buffer, while the vertex shader reads the game's indices itself
};

constexpr uint64_t kNoIndexHandle = ~uint64_t{0};

// What was decided for an index buffer.
struct HostIndices {
  uint32_t host_count = 0;
  IndexSource source = IndexSource::kNoIndices;
  bool is_32bit = false;
  uint32_t endianness = 0;  // what the vertex shader still has to swap
  bool restart = false;     // the all-ones index begins a new strip
  uint64_t handle = kNoIndexHandle;
};

}  // namespace rex::graphics
