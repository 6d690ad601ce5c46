// Reads the command packets that the game's graphics library writes for the console's GPU, without executing them:
// what registers they write, which shaders they load, what they draw.
#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <vector>

#include "graphics/registers/physical_address.h"
#include "rex/ppc_context.h"

namespace rex::graphics {

// Guest memory as the packets' reader sees it.
struct PacketMemory {
  uint8_t* base = nullptr;            // of the guest's address space
  const uint8_t* physical = nullptr;  // the console's physical memory; null: read through the guest's own addresses

  // Data that a packet points at. The GPU still reads it when the game has given up its own mapping of it.
  const uint8_t* Data(uint32_t address) const {
    const bool in_physical_view = address >> 29 == 5;  // 0xA0000000 to 0xBFFFFFFF
    return physical && in_physical_view ? physical + PhysicalOfGpu(address) : guest::At(base, address);
  }
};

struct RegisterWrite {
  uint32_t number;
  uint32_t value;
};

struct ShaderLoad {
  static constexpr uint32_t kNotCopied = 0xFFFFFFFF;

  uint32_t type;     // 0 vertex, 1 pixel
  uint32_t address;  // of the microcode
  uint32_t size;     // of the microcode, in words
  uint32_t packet;   // address
  bool immediate;    // the microcode stands in the packet itself
  uint32_t copy;     // where it begins in the microcode copies
};

struct IndirectBuffer {
  uint32_t start, end;  // as the packet gives them
};

// What a stretch of packets says. Cleared, not freed, from call to call.
struct CallPackets {
  std::vector<RegisterWrite> writes;  // in their order, with the registers that draws set
  std::vector<RegisterWrite> predicated_constants;
  std::vector<RegisterWrite> loaded_constants;  // from memory
  std::vector<ShaderLoad> shaders;
  std::vector<uint32_t> microcode;  // copies, in guest byte order
  std::vector<IndirectBuffer> indirect_buffers;
  uint32_t draw_count = 0;
  uint32_t predicated_count = 0;
  bool complete = true;  // no packet ran past its stretch

  void Clear();
  bool FindWrite(uint32_t number, uint32_t& value) const;  // the last value written to the register
};

// Registers of which nobody wants to hear, among those from 0x2000 to 0x23FF. Packets write them by the dozen: whole
// runs are passed over at once.
class RegisterFilter {
 public:
  RegisterFilter() { Update(); }
  void Ignore(uint32_t number) {
    if (number - kFirst < kCount) ignored_.set(number - kFirst);
    Update();
  }
  uint32_t NextWanted(uint32_t number) const {  // from this one on
    return number - kFirst < kCount ? kFirst + next_[number - kFirst] : number;
  }

 private:
  static constexpr uint32_t kFirst = 0x2000, kCount = 0x400;
  void Update() {
    next_[kCount] = kCount;
    for (uint32_t i = kCount; i-- > 0;) next_[i] = static_cast<uint16_t>(ignored_[i] ? next_[i + 1] : i);
  }
  std::bitset<kCount> ignored_;
  std::array<uint16_t, kCount + 1> next_;
};

struct PacketOptions {
  bool skip_constants = false;  // leave out packets that write shader constants only, but for fetch constants
  const RegisterFilter* filter = nullptr;  // leave out these registers
  bool copy_microcode = false;             // the memory it lies in may soon hold something else
};

// Adds what the packets from `start` up to `end` say. Guest addresses.
void ParsePackets(const PacketMemory& memory, uint32_t start, uint32_t end, PacketOptions options,
                  CallPackets& packets);

}  // namespace rex::graphics
