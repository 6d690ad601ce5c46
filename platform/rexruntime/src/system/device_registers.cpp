// Accesses of translated code to the console's device registers.
#include "rex/logging.h"
#include "system/kernel.h"

namespace rex::runtime {
namespace {

constexpr uint32_t kGpuRegisters = 0x7FC80000;
// The end is exclusive. The range of 0x20000 bytes holds 0x8000 registers of four bytes each.
constexpr uint32_t kGpuRegistersEnd = kGpuRegisters + 0x20000;

class DeviceRegisters final : public MMIOHandler {
 public:
  bool CheckLoad(uint32_t address, uint32_t* value) override {
    // Byte addresses become register numbers: 0x7FC80010 gives (0x10) / 4 = 4. Without graphics
    // the value is set to 0 and the result is false.
    system::IGraphicsSystem* graphics = Graphics(address);
    *value = graphics ? guest::SwapBytes(graphics->ReadRegister((address - kGpuRegisters) / 4)) : 0;
    return graphics != nullptr;
  }
  bool CheckStore(uint32_t address, uint32_t value) override {
    system::IGraphicsSystem* graphics = Graphics(address);
    if (graphics) graphics->WriteRegister((address - kGpuRegisters) / 4, value);
    return graphics != nullptr;
  }

 private:
  static system::IGraphicsSystem* Graphics(uint32_t address) {
    system::Kernel* kernel = system::kernel();
    // Null covers an address outside the range and a time without a kernel, and both are logged. A
    // kernel whose runtime has no graphics system gives null without a log line.
    if (address >= kGpuRegisters && address < kGpuRegistersEnd && kernel) return kernel->runtime().graphics_system();
    log::Debug("the game uses the device register {:08X}, which nobody answers", address);
    return nullptr;
  }
};

}  // namespace

MMIOHandler* MMIOHandler::global_handler() {
  static DeviceRegisters handler;
  return &handler;
}

}  // namespace rex::runtime
