// A Direct3D device in guest memory and its command buffer, for tests that play the game's graphics library. Its layout
// is its own, unlike that of any game.
#pragma once

#include <initializer_list>
#include <vector>

#include "graphics/registers/registers.h"
#include "rex/ppc_context.h"
#include "tests/graphics/registers/packet_words.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

class GuestDevice {
 public:
  // The device's fields end below kData, and the command buffer has the memory from kCommands on,
  // so the three do not overlap.
  static constexpr uint32_t kDevice = 0x10000, kCommands = 0x100000, kData = 0x80000, kMemorySize = 0x400000;

  static Profile MakeProfile() {
    Profile profile{};
    profile.name = "Test";
    profile.xdk_version = "1";
    // The constant arrays adjoin: 192 fetch words from 0x100 end at 0x400, 1024 pixel words at
    // 0x1400, 1024 vertex words at 0x2400. A shadowed block gives device offset, first register
    // and register count. Blocks can touch in the device without touching in register numbers: 21
    // registers from 0x2900 end at 0x2954, where the block of register 0x2300 begins, not 0x2295.
    profile.device = {.vs_constants_dirty = 0x20,
                      .ps_constants_dirty = 0x18,
                      .fetch_constants_dirty = 0x40,
                      .fetch_dirty_slot0_bit = 47,
                      .command_buffer_write = 0x48,
                      .fetch_constants = 0x100,
                      .vs_float_constants = 0x1400,
                      .ps_float_constants = 0x400,
                      .bool_loop_constants = 0x2400,
                      .shadowed_registers = {{0x2600, 0x2000, 16},
                                             {0x2640, 0x2100, 21},
                                             {0x2800, 0x2180, 5},
                                             {0x2700, 0x2200, 12},
                                             {0x2900, 0x2280, 21},
                                             {0x2954, 0x2300, 38}},
                      .unread_0 = {-1, -1},
                      .flags = -1,
                      .vertex_declaration = -1,
                      .index_buffer = -1,
                      .render_targets = 0x3000,
                      .depth_stencil = 0x3010,
                      .vertex_buffers = -1,
                      .textures = -1,
                      .unread_1 = -1,
                      .pixel_shader = -1,
                      .vertex_shader = -1,
                      .predication = -1,
                      .unread_2 = {-1, -1},
                      .inline_draw_end = 0x3020};
    profile.objects = {.texture_fetch_constant = 0x10,
                       .surface_info = 0x4,
                       .surface_target_info = 0x8,
                       .surface_size = 0xC,
                       .width_shift = 0,
                       .width_bits = 13,
                       .height_shift = 13,
                       .height_bits = 13};
    profile.output_width = 1280;
    profile.output_height = 720;
    return profile;
  }

  // The pointer names the last word written, so for an empty buffer it stands one word before
  // kCommands.
  GuestDevice() { Store(kDevice + layout().command_buffer_write, kCommands - 4); }

  uint8_t* base() { return memory_.data(); }
  const Profile::DeviceLayout& layout() const { return profile.device; }
  // Addresses are offsets into memory_, which has to contain the whole word.
  uint32_t Load(uint32_t address) { return guest::Load<uint32_t>(base(), address); }
  void Store(uint32_t address, uint32_t value) { guest::Store<uint32_t>(base(), address, value); }

  // The address of the last word written.
  uint32_t write_pointer() { return Load(kDevice + layout().command_buffer_write); }
  void set_write_pointer(uint32_t address) { Store(kDevice + layout().command_buffer_write, address); }
  void Write(std::initializer_list<uint32_t> words) { Write(std::vector<uint32_t>(words)); }
  void Write(const std::vector<uint32_t>& words) {
    uint32_t address = write_pointer();
    // Steps on before it stores: two words into an empty buffer go to 0x100000 and 0x100004, and
    // the pointer ends at 0x100004.
    for (const uint32_t word : words) Store(address += 4, word);
    set_write_pointer(address);
  }
  // Leaves the old words in place. Meant for the time between calls; within one it would be a jump
  // of the pointer.
  void Rewind() { set_write_pointer(kCommands - 4); }

  // layout() refers into this, so the device has to outlive whoever keeps that reference.
  const Profile profile = MakeProfile();

 private:
  // Starts as zeros, so no constant is marked dirty at first.
  std::vector<uint8_t> memory_ = std::vector<uint8_t>(kMemorySize);
};

}  // namespace velt_renderer
