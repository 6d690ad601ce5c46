// Writes down how the console GPU's registers change, from what the game's Direct3D device holds in guest memory and
// from the command packets of its calls.
//
// The device keeps copies of most registers and says which shader constants have changed since the last draw: at a draw
// those are compared with what was written down before. What the device keeps no copy of comes from the packets.
#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <vector>

#include "graphics/registers/command_packets.h"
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
  struct Run {  // neighbouring registers that lie together in the device
    uint32_t first;
    uint32_t offset;
    uint32_t count;
  };
  struct Block {  // runs that lie close together: compared at once
    uint32_t offset;
    std::vector<uint8_t> copy;
    std::vector<Run> runs;
  };

  void AddRun(const Run& run);
  void TakeBaseline(const uint8_t* device);
  void ReadDirtyFloats(uint64_t dirty, uint32_t first, const uint8_t* values);
  // `dirty_fetch` is null for calls that don't draw.
  void ReadPacketWrite(const rex::graphics::RegisterWrite& write, const uint8_t* device, const uint32_t* dirty_fetch);
  void ReadDevice(const uint8_t* device, uint32_t dirty_fetch);
  template <typename Use>
  void ForEachOverride(Use use);
  void NoteDeviceRange(uint32_t first, const uint8_t* values, uint32_t count);
  void Note(uint32_t number, uint32_t value);

  static constexpr uint32_t kFetchWords = 192, kBoolAndLoopWords = 40;
  // The device's copies of these are not kept up to date.
  static constexpr uint32_t kFromPacketsOnly[] = {rex::graphics::SQ_PROGRAM_CNTL, rex::graphics::SQ_CONTEXT_MISC,
                                                  rex::graphics::SQ_INTERPOLATOR_CNTL, rex::graphics::VGT_INDX_OFFSET};

  const Profile::DeviceLayout& layout_;
  std::vector<Block> blocks_;
  std::bitset<rex::graphics::GuestRegisters::kCount> in_blocks_;
  rex::graphics::RegisterFilter draw_filter_;
  std::array<uint8_t, 4 * kBoolAndLoopWords> bool_and_loop_copy_{};
  // What the write lists have carried so far, in guest byte order.
  std::array<uint32_t, rex::graphics::GuestRegisters::kCount> written_{};

  // Fetch constants that packets have set to something else than the device holds. They last until the device marks the
  // constant as changed.
  std::bitset<kFetchWords> overridden_;
  std::array<uint32_t, kFetchWords> overrides_{};

  bool has_baseline_ = false;
  // A packet has written registers that the device has copies of: the next draw compares them all again.
  bool reread_blocks_ = true, reread_bool_and_loop_ = true;
};

}  // namespace velt_renderer
