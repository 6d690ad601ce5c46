// Guest memory with its copy on a device, for tests of what draws need of it.
#pragma once

#include <cstring>

#include "kit_test.h"
#include "rex/ppc_context.h"
#include "velt_renderer/memory/guest_memory.h"

namespace velt_renderer {

class DeviceTest : public KitTest {
 protected:
  // Without BC the device is opened a second time. This happens in the base's constructor, before
  // DrawsTest builds queue and guest, which take the context and device as they are then.
  explicit DeviceTest(bool has_bc) {
    if (has_bc) return;
    EngineVkCreateInfo info = DefaultInfo();
    info.Features.TextureCompressionBC = DEVICE_FEATURE_STATE_DISABLED;
    Open(info);
  }
};

class DrawsTest : public DeviceTest {
 protected:
  explicit DrawsTest(bool has_bc = true) : DeviceTest(has_bc) { EXPECT_TRUE(guest.Initialize()); }

  uint8_t* physical() { return memory->physical_membase(); }

  // As the game writes, so that watches hear of it.
  void Write(uint32_t address, const void* data, size_t size) {
    // Touches one byte per page step and then the last one: two bytes at 0x5FFF give 0x5FFF from
    // the loop and 0x6000 from the line after it, so the second page is noticed too.
    for (size_t offset = 0; offset < size; offset += 0x1000) Touch(address + static_cast<uint32_t>(offset));
    if (size > 0) Touch(address + static_cast<uint32_t>(size) - 1);
    std::memcpy(GamesView(address), data, size);
  }
  void WriteByte(uint32_t address, uint8_t value) { *GamesView(address) = value; }
  volatile uint8_t* Place(uint32_t address) { return memory->virtual_membase() + 0xA0000000 + address; }

  // What the GPU has of a range of whole pages.
  std::vector<uint8_t> ReadGpu(uint32_t address, uint32_t size) {
    // A page makes one row of 1024 four-byte pixels, so size must be a multiple of 0x1000; a
    // remainder would be cut off and IsCurrent would fail on the length.
    constexpr uint32_t kRow = 0x1000;
    const RefPtr<ITexture> texture = Target(kRow / 4, size / kRow);
    TextureSubResData data;
    data.pSrcBuffer = guest.buffer().buffer();
    data.SrcOffset = address;
    data.Stride = kRow;
    // Uploads that are still queued must reach the context before the copy out of the buffer.
    queue.Flush();
    context->UpdateTexture(texture, 0, 0, {.MaxX = kRow / 4, .MaxY = size / kRow}, data,
                           RESOURCE_STATE_TRANSITION_MODE_TRANSITION, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    return ReadBytes(texture);
  }
  bool IsCurrent(uint32_t address, uint32_t size) {
    const std::vector<uint8_t> gpu = ReadGpu(address, size);
    return gpu.size() == size && std::memcmp(gpu.data(), physical() + address, size) == 0;
  }

  std::unique_ptr<rex::memory::Memory> memory = rex::memory::Memory::Create();
  RecordQueue queue{context};
  GuestMemory guest{*memory, device, queue};

 private:
  uint8_t* GamesView(uint32_t address) { return memory->virtual_membase() + 0xA0000000 + address; }
  // Rewrites a byte with its own value; volatile keeps the compiler from dropping it.
  void Touch(uint32_t address) { *Place(address) = *Place(address); }
};

}  // namespace velt_renderer
