// The registers that the device keeps copies of: render states, and the boolean and loop constants. The game stores
// into the copies without a word, so every draw compares them all with what was written down before.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "velt_renderer/capture/write_list.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

class ShadowedRegisters {
 public:
  explicit ShadowedRegisters(const Profile::DeviceLayout& layout);

  // Writes down what the device, in host memory, holds otherwise.
  void WriteChanges(const uint8_t* device, WriteList& writes);

  bool Has(uint32_t number) const { return places_[number] != 0; }
  // What was written down of one of them, in guest byte order.
  uint32_t& Known(uint32_t number) { return pieces_[places_[number] / kWords].known[places_[number] % kWords]; }

 private:
  static constexpr uint32_t kWords = 16;

  struct alignas(64) Piece {  // of the device
    std::array<uint32_t, kWords> known{};
    std::array<uint16_t, kWords> numbers{};
    uint32_t offset = 0;
    uint32_t registers = 0;  // bit i: word i is a register; other things of the device lie between them
  };

  void Add(uint32_t number, uint32_t offset);

  std::vector<Piece> pieces_;                                             // the first one is empty
  std::array<uint16_t, rex::graphics::GuestRegisters::kCount> places_{};  // 0: the device has no copy
};

}  // namespace velt_renderer
