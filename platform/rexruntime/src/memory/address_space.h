// What the guest's address space needs of the system that it runs on.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "rex/memory.h"

namespace rex::memory {

constexpr uint32_t kPhysicalViews = 0xA0000000;  // three of them, up to the end of the guest's address space

class AddressSpace {
 public:
  // Null, with a line in the log, when the host can't give it.
  static std::unique_ptr<AddressSpace> Create();
  virtual ~AddressSpace() = default;

  uint8_t* guest = nullptr;     // nothing below the views of physical memory is there before it was committed
  uint8_t* physical = nullptr;  // a further view

  virtual bool Commit(uint8_t* start, size_t size) = 0;
  virtual void Decommit(uint8_t* start, size_t size) = 0;  // the next commit finds zeros

 protected:
  static constexpr size_t kGuestSize = 0x100000000 + 0x10000;  // the last addresses lie one page further on the host
};

void SetWritable(uint8_t* start, size_t length, bool is_writable);

// Asked about each write that faults, on the thread that writes. True: now it can be done. One handler at a time; null
// for none.
using WriteFaultHandler = bool (*)(uint8_t* address);
void HandleWriteFaults(WriteFaultHandler handler);

}  // namespace rex::memory
