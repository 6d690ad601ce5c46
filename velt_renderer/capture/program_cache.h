// The game's shaders as its packets load them, each kept once however often and from wherever it is loaded.
#pragma once

#include <array>
#include <memory>
#include <unordered_map>
#include <vector>

#include "graphics/registers/command_packets.h"
#include "velt_renderer/device/shader_program.h"

namespace velt_renderer {

class ProgramCache {
 public:
  // The program of a load packet. `microcode` is what the packet names, in guest byte order.
  const ShaderProgram* Find(const rex::graphics::ShaderLoad& load, const void* microcode, uint8_t call_id);

 private:
  struct Place {
    uint32_t address = 0;
    uint32_t size = 0;
    const uint32_t* microcode = nullptr;  // the program's: found without a look at the program itself
    const ShaderProgram* program = nullptr;
  };

  // What was loaded last from an address: compared, which costs less than a hash.
  std::array<Place, 256> places_;
  std::unordered_map<uint64_t, std::unique_ptr<ShaderProgram>> by_hash_;
  std::vector<std::unique_ptr<ShaderProgram>> retired_;  // replaced under their hash, but commands may hold them
};

}  // namespace velt_renderer
