/*
 * Lays out the guest's 4 GB of addresses on a Windows host. Below 0xA0000000 lies a mere
 * reservation that is committed on demand; above it lie three views of one block of physical
 * memory, and a fourth view stands elsewhere for the host. What is written through one view is
 * seen in the others. SetWritable and HandleWriteFaults serve the watching of pages: a write to a
 * read-only page arrives in OnException, which asks the one handler whether it can now go on.
 */
#include "memory/address_space.h"

#include <windows.h>

#include <atomic>
#include <utility>

#include "rex/logging.h"

namespace rex::memory {
namespace {

uint8_t* Reserve(uint8_t* address, size_t size) {
  return static_cast<uint8_t*>(VirtualAlloc(address, size, MEM_RESERVE, PAGE_READWRITE));
}

class WindowsAddressSpace final : public AddressSpace {
 public:
  // The tests matter when Map stopped halfway: then only the parts that were made are given back.
  ~WindowsAddressSpace() override {
    if (guest) ReleaseGuest(guest);
    if (physical) UnmapViewOfFile(physical);
    if (section_) CloseHandle(section_);
  }

  bool Map() {
    // Without a file handle the block is backed by the system's paging file.
    section_ = CreateFileMappingW(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, kPhysicalSize, nullptr);
    if (!section_) return false;
    physical = static_cast<uint8_t*>(MapViewOfFile(section_, FILE_MAP_WRITE, 0, 0, kPhysicalSize));
    // These places are multiples of 4 GB, so the lower half of a host address shows the offset
    // from the base. The first that works is taken.
    for (const uintptr_t place : {0x400000000, 0x800000000, 0x1000000000, 0x2000000000, 0x4000000000}) {
      if ((guest = MapGuest(place))) break;
    }
    return physical && guest;
  }

  bool Commit(uint8_t* start, size_t size) override {
    return VirtualAlloc(start, size, MEM_COMMIT, PAGE_READWRITE) != nullptr;
  }
  void Decommit(uint8_t* start, size_t size) override { VirtualFree(start, size, MEM_DECOMMIT); }

 private:
  // Views can't be mapped into a reservation, so it is released and taken again in pieces. Another thread may get in
  // between: then the next place is tried.
  uint8_t* MapGuest(uintptr_t place) {
    // Taking the whole range at once shows that it is free in one piece before the pieces are
    // placed.
    uint8_t* base = Reserve(reinterpret_cast<uint8_t*>(place), kGuestSize);
    if (!base) return nullptr;
    VirtualFree(base, 0, MEM_RELEASE);
    bool complete = Reserve(base, kPhysicalViews) != nullptr;
    for (size_t view = 0; view < 3; ++view) {
      // The views begin at 0xA0000000, 0xC0000000 and 0xE0000000 from the base, and each shows the
      // block from its first byte.
      uint8_t* start = base + kPhysicalViews + view * kPhysicalSize;
      complete &= MapViewOfFileEx(section_, FILE_MAP_WRITE, 0, 0, kPhysicalSize, start) != nullptr;
    }
    complete &= Reserve(base + 0x100000000, kGuestSize - 0x100000000) != nullptr;
    if (complete) return base;
    ReleaseGuest(base);
    return nullptr;
  }

  static void ReleaseGuest(uint8_t* base) {
    // A release takes the size 0 and the start of a reservation, so the two reserved pieces are
    // freed one by one.
    VirtualFree(base, 0, MEM_RELEASE);
    for (size_t view = 0; view < 3; ++view) UnmapViewOfFile(base + kPhysicalViews + view * kPhysicalSize);
    VirtualFree(base + 0x100000000, 0, MEM_RELEASE);
  }

  HANDLE section_ = nullptr;
};

std::atomic<WriteFaultHandler> write_fault_handler;

LONG CALLBACK OnException(EXCEPTION_POINTERS* exception) {
  const EXCEPTION_RECORD& record = *exception->ExceptionRecord;
  // For an access violation the first value is 1 for a write, and the second is the address.
  // Faults by reading are left to other handlers.
  if (record.ExceptionCode != EXCEPTION_ACCESS_VIOLATION || record.ExceptionInformation[0] != 1) {
    return EXCEPTION_CONTINUE_SEARCH;
  }
  const WriteFaultHandler handler = write_fault_handler;
  // Going on repeats the instruction that faulted. A handler that says true without making the
  // page writable would get the same fault again and again.
  return handler && handler(reinterpret_cast<uint8_t*>(record.ExceptionInformation[1])) ? EXCEPTION_CONTINUE_EXECUTION
                                                                                        : EXCEPTION_CONTINUE_SEARCH;
}

}  // namespace

std::unique_ptr<AddressSpace> AddressSpace::Create() {
  auto space = std::make_unique<WindowsAddressSpace>();
  // On failure the destructor gives back whatever was mapped.
  if (space->Map()) return space;
  log::Error("the address space of the game can't be reserved: error {}", GetLastError());
  return nullptr;
}

uint32_t page_size() {
  SYSTEM_INFO info;
  GetSystemInfo(&info);
  return info.dwPageSize;
}

void SetWritable(uint8_t* start, size_t length, bool is_writable) {
  // Windows insists on a place for the old protection, though nobody reads it here.
  DWORD old;
  VirtualProtect(start, length, is_writable ? PAGE_READWRITE : PAGE_READONLY, &old);
}

void HandleWriteFaults(WriteFaultHandler handler) {
  static void* registration = nullptr;
  // Set before the registration, so the first fault already finds the handler. The registration is
  // kept in a static and cleared on removal, so that a change of handler doesn't register twice.
  write_fault_handler = handler;
  if (handler && !registration) registration = AddVectoredExceptionHandler(1, OnException);
  if (!handler && registration) RemoveVectoredExceptionHandler(std::exchange(registration, nullptr));
}

}  // namespace rex::memory
