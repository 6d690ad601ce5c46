// The console GPU's command packets, and writing them into the device's command buffer.
#pragma once

#include "platform/title/direct3d/device.h"
#include "platform/title/direct3d/functions.h"
#include "platform/title/guest/frame.h"

namespace title::d3d {

enum PacketOpcode : uint32_t {
  kNothing = 0x10,
  kDraw = 0x22,
  kLoadShader = 0x27,
  kShaderInPlace = 0x2B,
  kSetConstants = 0x2D,
  kLoadConstants = 0x2F,
  kDrawDirect = 0x36,
  kRunBuffer = 0x3F,
  kEvent = 0x46,
  kInterrupt = 0x54,
  kSetRegisters = 0x55,
  kSetMoreRegisters = 0x56,
  kWriteFence = 0x58,
  kWriteSampleCount = 0x5B,
  kShowPicture = 0x64,
};

// What the offset in a packet of constants counts from.
enum ConstantKind : uint32_t { kFloatConstants = 0, kFetchConstants = 1, kBoolConstants = 2, kLoopConstants = 3 };

constexpr uint32_t PacketHeader(PacketOpcode opcode, uint32_t payload) {
  return 3u << 30 | (payload - 1) << 16 | static_cast<uint32_t>(opcode) << 8;
}
constexpr uint32_t kPredicated = 1;  // in the header: only for the tiles that are selected
constexpr uint32_t RegisterHeader(uint32_t first, uint32_t count) { return (count - 1) << 16 | first; }

constexpr uint32_t Physical(uint32_t address) { return address & 0x1FFFFFFF; }
constexpr uint32_t WindowOffset(int32_t x, int32_t y) {
  return (static_cast<uint32_t>(x) & 0x7FFF) | (static_cast<uint32_t>(y) & 0x7FFF) << 16;
}

class Commands {
 public:
  // Makes room first, for which the device may go on in another segment.
  Commands(Frame& frame, uint32_t device_address, uint32_t words)
      : base_(frame.base), device_(At<Device>(frame.base, device_address)) {
    if (device_.write + 4 * words > device_.segment_end) frame.Call(NewSegment, device_address, words);
  }

  void Word(uint32_t value) {
    device_.write += 4;
    At<U32>(base_, device_.write) = value;
  }
  template <typename... Words>
  void Packet(PacketOpcode opcode, Words... words) {
    Word(PacketHeader(opcode, sizeof...(words)));
    (Word(static_cast<uint32_t>(words)), ...);
  }
  template <typename... Words>
  void Registers(uint32_t first, Words... words) {
    Word(RegisterHeader(first, sizeof...(words)));
    (Word(static_cast<uint32_t>(words)), ...);
  }
  // Of the first 2048.
  void TwoRegisters(uint32_t first, uint32_t first_value, uint32_t second, uint32_t second_value) {
    Word(1u << 30 | second << 11 | first);
    Word(first_value);
    Word(second_value);
  }
  void Copy(const void* big_endian_words, uint32_t count) {
    std::memcpy(guest::At(base_, device_.write + 4), big_endian_words, 4 * count);
    device_.write += 4 * count;
  }
  // Gives the fence's number.
  uint32_t Fence() {
    const uint32_t number = device_.next_fence;
    device_.next_fence = number + 1;
    Packet(kWriteFence, 0x14u, Physical(device_.fence_memory), number);
    return number;
  }

 private:
  uint8_t* base_;
  Device& device_;
};

// Polls the GPU until the fence has passed.
inline void WaitForFence(Frame& frame, uint32_t device, uint32_t fence) {
  while (static_cast<int32_t>(frame.Call(PollGpu, device) - fence) < 0) {
  }
}

}  // namespace title::d3d
