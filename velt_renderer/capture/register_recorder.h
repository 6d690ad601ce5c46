// Writes down how the console GPU's registers change, from what the game's Direct3D device holds in guest memory and
// from the command packets of its calls.
//
// The device keeps copies of most registers and says which shader constants have changed since the last draw: at a draw
// those are compared with what was written down before. What the device keeps no copy of comes from the packets.
#pragma once

#include <array>
#include <cstdint>

#include "graphics/registers/command_packets.h"
#include "velt_renderer/capture/shadowed_registers.h"
#include "velt_renderer/capture/write_list.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

// Whether the layout has all that the recorder and the tracker read; what lacks is logged for `who`.
bool DeviceLayoutComplete(const Profile::DeviceLayout& layout, const char* who);

// The device's own marks of what has changed, from before the call that draws: it takes them back.
struct DirtyConstants {
  uint64_t vertex = 0;  // bit 63 - k: float constants 4k to 4k + 3
  uint64_t pixel = 0;
  uint64_t fetch = 0;  // see Profile::DeviceLayout::fetch_dirty_slot0_bit
};

class RegisterRecorder {
 public:
  explicit RegisterRecorder(const Profile::DeviceLayout& layout);

  // After a call, with its packets. `device` is the device in host memory. Only draws bring the device's own state.
  void Record(const uint8_t* device, const DirtyConstants& dirty, const rex::graphics::CallPackets& packets,
              bool draws);

  bool has_baseline() const { return has_baseline_; }  // the device has been read whole
  // What the packets of a draw need not tell: the device's own copies are read instead.
  const rex::graphics::RegisterFilter& draw_filter() const { return draw_filter_; }
  WriteList writes;  // not yet taken by a command

 private:
  static constexpr uint32_t kFetchConstants = 32, kFetchWords = 6;  // and the words of each

  void TakeBaseline(const uint8_t* device);
  void RecordDraw(const uint8_t* device, const DirtyConstants& dirty, const rex::graphics::CallPackets& packets);
  void ReadDirtyFloats(uint64_t dirty, uint32_t first, const uint8_t* values);
  void ReadDrawsWrite(const rex::graphics::RegisterWrite& write, const uint8_t* fetch_constants, uint32_t dirty_fetch);
  void Override(uint32_t fetch_word, uint32_t value);
  void WriteOverrides();
  void NoteDeviceRange(uint32_t first, const uint8_t* values, uint32_t count);
  void Note(uint32_t number, uint32_t value);

  const Profile::DeviceLayout& layout_;
  bool has_baseline_ = false;

  // Fetch constants that packets have set to something else than the device holds. They last until the device marks the
  // constant as changed.
  uint32_t overridden_ = 0;                                        // bit 31 - k: constant k
  std::array<uint8_t, kFetchConstants> overridden_words_{};        // of each, bit i: word i
  std::array<uint32_t, kFetchConstants * kFetchWords> overrides_;  // in host order

  ShadowedRegisters shadowed_;
  rex::graphics::RegisterFilter draw_filter_;
  // What the write lists have carried so far of all others, in guest byte order.
  std::array<uint32_t, rex::graphics::GuestRegisters::kCount> known_{};
};

}  // namespace velt_renderer
