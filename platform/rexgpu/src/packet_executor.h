// Executes the game's command packets: into the register file, and into calls for what concerns others.
#pragma once

#include <cstddef>
#include <span>
#include <utility>
#include <vector>

#include "registers.h"

namespace rexgpu {

enum class ShaderStage : uint32_t { kVertex = 0, kPixel = 1 };

// Who is told. Everything happens on the thread that executes.
class CommandListener {
 public:
  virtual ~CommandListener() = default;
  virtual void OnDraw(uint32_t packet_address) = 0;                               // the registers hold its state
  virtual void OnShader(ShaderStage stage, std::vector<uint32_t> microcode) = 0;  // in guest byte order
  virtual void OnFence(uint32_t address, uint32_t value) = 0;
  virtual void OnInterrupt() = 0;
  virtual void OnSampleCount(uint32_t address) = 0;
  virtual void OnPicture(std::span<const uint32_t, 6> fetch_constant) = 0;
  virtual void OnRegister(uint32_t number, uint32_t value) = 0;  // display registers
};

// A stretch of command words in physical memory. A ring goes on at its beginning.
struct CommandStretch {
  uint32_t address = 0;
  uint32_t first = 0;  // index of the first word
  uint32_t count = 0;
  uint32_t ring_size = 0;  // in words; 0: no ring
};

// The pictures that these commands will show, found without executing them.
uint32_t CountPictures(const uint8_t* memory, const CommandStretch& stretch);

class PacketReader;

class PacketExecutor {
 public:
  // `memory` is the console's physical memory, 512 MiB.
  PacketExecutor(const uint8_t* memory, CommandListener* listener) : memory_(memory), listener_(*listener) {}

  // Damaged packets end the stretch: false.
  bool Execute(const CommandStretch& stretch) { return Execute(stretch, 0); }

  const RegisterFile& registers() const { return registers_; }
  void Write(uint32_t number, uint32_t value);  // a register

 private:
  bool Execute(const CommandStretch& stretch, int depth);
  bool ExecutePacket(uint32_t opcode, PacketReader& payload, uint32_t count, uint32_t address, int depth);
  void LoadShader(PacketReader& payload, uint32_t count, bool immediate);
  void SetConstants(uint32_t first, PacketReader& values, uint32_t count);
  void Draw(uint32_t packet_address, PacketReader& payload, uint32_t count);
  bool IsSelected() const;
  const uint8_t* memory_;
  CommandListener& listener_;
  RegisterFile registers_{};
};

}  // namespace rexgpu
