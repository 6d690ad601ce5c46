// A shader of the game as its command packets loaded it. Never changed once it is made; it lives as long as the state
// tracker that found it.
#pragma once

#include <cstdint>
#include <vector>

namespace velt_renderer {

struct ShaderProgram {
  uint32_t microcode_address;
  std::vector<uint32_t> microcode;  // in guest byte order
  uint64_t hash;                    // XXH3 of the microcode's bytes
  uint8_t call_id;                  // of the Direct3D call whose packets loaded it
  uint32_t packet_address;
  bool immediate;  // its microcode stood in the packet
};

}  // namespace velt_renderer
