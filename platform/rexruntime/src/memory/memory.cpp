#include "rex/memory.h"

#include <windows.h>

#include <atomic>
#include <cstring>
#include <mutex>

#include "memory/page_watch.h"
#include "memory/range_allocator.h"
#include "rex/logging.h"
#include "rex/ppc_context.h"

namespace rex::memory {
namespace {

constexpr size_t kGuestSize = 0x100000000 + 0x10000;  // the last addresses lie one page further on the host
constexpr uint32_t kVirtualStart = 0x40000000;        // where guest code finds its own allocations
constexpr uint32_t kVirtualEnd = 0x7F000000;
constexpr uint32_t kPhysicalViews = 0xA0000000;  // three of them up to the end of the address space

uint8_t* Reserve(uint8_t* address, size_t size) {
  return static_cast<uint8_t*>(VirtualAlloc(address, size, MEM_RESERVE, PAGE_READWRITE));
}

// Views can't be mapped into a reservation, so it is released and taken again in pieces. Another thread may get in
// between: then the next place is tried.
uint8_t* MapGuest(HANDLE section, uintptr_t place) {
  uint8_t* base = Reserve(reinterpret_cast<uint8_t*>(place), kGuestSize);
  if (!base) return nullptr;
  VirtualFree(base, 0, MEM_RELEASE);
  bool complete = Reserve(base, kPhysicalViews) != nullptr;
  uint8_t* views = base + kPhysicalViews;
  for (size_t view = 0; view < 3; ++view) {
    complete &= MapViewOfFileEx(section, FILE_MAP_WRITE, 0, 0, kPhysicalSize, views + view * kPhysicalSize) != nullptr;
  }
  complete &= Reserve(base + 0x100000000, kGuestSize - 0x100000000) != nullptr;
  if (complete) return base;
  VirtualFree(base, 0, MEM_RELEASE);
  for (size_t view = 0; view < 3; ++view) UnmapViewOfFile(views + view * kPhysicalSize);
  VirtualFree(base + 0x100000000, 0, MEM_RELEASE);
  return nullptr;
}

}  // namespace

uint32_t page_size() {
  SYSTEM_INFO info;
  GetSystemInfo(&info);
  return info.dwPageSize;
}

void copy_and_swap_32_aligned(void* destination, const void* source, size_t count) {
  copy_and_swap_32_unaligned(__builtin_assume_aligned(destination, 32), __builtin_assume_aligned(source, 32), count);
}

void copy_and_swap_32_unaligned(void* destination, const void* source, size_t count) {
  for (size_t offset = 0; offset < count * 4; offset += 4) {
    uint32_t word;
    std::memcpy(&word, static_cast<const uint8_t*>(source) + offset, 4);
    word = __builtin_bswap32(word);
    std::memcpy(static_cast<uint8_t*>(destination) + offset, &word, 4);
  }
}

struct Memory::State {
  HANDLE section = nullptr;
  uint8_t* base = nullptr;
  uint8_t* physical = nullptr;
  std::unique_ptr<PageWatch> watch;
  void* exception_handler = nullptr;

  std::mutex mutex;  // guards the two allocators
  RangeAllocator virtual_ranges{kVirtualStart, kVirtualEnd - kVirtualStart};
  RangeAllocator physical_ranges{kPhysicalViews + 0x10000, kPhysicalSize - 0x10000};  // physical address 0 means none

  ~State() {
    if (exception_handler) RemoveVectoredExceptionHandler(exception_handler);
    watch.reset();
    if (base) {
      for (size_t view = 0; view < 3; ++view) UnmapViewOfFile(base + kPhysicalViews + view * kPhysicalSize);
      VirtualFree(base, 0, MEM_RELEASE);
      VirtualFree(base + 0x100000000, 0, MEM_RELEASE);
    }
    if (physical) UnmapViewOfFile(physical);
    if (section) CloseHandle(section);
  }
};

namespace {

std::atomic<PageWatch*> page_watch;  // of the one Memory there is

LONG CALLBACK OnException(EXCEPTION_POINTERS* exception) {
  const EXCEPTION_RECORD& record = *exception->ExceptionRecord;
  if (record.ExceptionCode != EXCEPTION_ACCESS_VIOLATION || record.ExceptionInformation[0] != 1) {
    return EXCEPTION_CONTINUE_SEARCH;
  }
  PageWatch* watch = page_watch.load();
  return watch && watch->HandleWrite(reinterpret_cast<uint8_t*>(record.ExceptionInformation[1]))
             ? EXCEPTION_CONTINUE_EXECUTION
             : EXCEPTION_CONTINUE_SEARCH;
}

}  // namespace

std::unique_ptr<Memory> Memory::Create() {
  auto state = std::make_unique<State>();
  state->section = CreateFileMappingW(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, kPhysicalSize, nullptr);
  if (!state->section) return nullptr;
  state->physical = static_cast<uint8_t*>(MapViewOfFile(state->section, FILE_MAP_WRITE, 0, 0, kPhysicalSize));
  for (const uintptr_t place : {0x400000000, 0x800000000, 0x1000000000, 0x2000000000, 0x4000000000}) {
    if ((state->base = MapGuest(state->section, place))) break;
  }
  if (!state->physical || !state->base) {
    log::Error("the address space of the game can't be reserved: error {}", GetLastError());
    return nullptr;
  }
  state->watch = std::make_unique<PageWatch>(state->base + kPhysicalViews);
  page_watch = state->watch.get();
  state->exception_handler = AddVectoredExceptionHandler(1, OnException);
  return std::unique_ptr<Memory>(new Memory(std::move(state)));
}

Memory::Memory(std::unique_ptr<State> state) : state_(std::move(state)) {}
Memory::~Memory() { page_watch = nullptr; }

uint8_t* Memory::virtual_membase() const { return state_->base; }
uint8_t* Memory::physical_membase() const { return state_->physical; }

uint32_t Memory::GetPhysicalAddress(uint32_t address) const {
  if (address < kPhysicalViews || address >= 0xFFFFF000u) return kNotMapped;
  return (address & (kPhysicalSize - 1)) + (address >= 0xE0000000u ? 0x1000 : 0);
}

bool Memory::Commit(uint32_t address, uint32_t size) {
  return VirtualAlloc(guest::At(state_->base, address), size, MEM_COMMIT, PAGE_READWRITE) != nullptr;
}

uint32_t Memory::AllocateVirtual(uint32_t size, uint32_t alignment) {
  std::lock_guard lock(state_->mutex);
  const uint32_t address = state_->virtual_ranges.Allocate(size, alignment);
  if (address && !Commit(address, size)) {
    state_->virtual_ranges.Free(address);
    return 0;
  }
  return address;
}

uint32_t Memory::AllocatePhysical(uint32_t size, uint32_t alignment) {
  uint32_t address;
  {
    std::lock_guard lock(state_->mutex);
    address = state_->physical_ranges.Allocate(size, alignment);
  }
  if (!address) return 0;
  const uint32_t physical = address - kPhysicalViews;
  std::memset(state_->physical + physical, 0, size);
  state_->watch->Invalidate(physical, size);
  return address;
}

void Memory::Free(uint32_t address) {
  std::unique_lock lock(state_->mutex);
  if (const uint32_t size = state_->virtual_ranges.Free(address)) {
    VirtualFree(state_->base + address, size, MEM_DECOMMIT);
  } else if (const uint32_t physical_size = state_->physical_ranges.Free(address)) {
    lock.unlock();
    state_->watch->Invalidate(address - kPhysicalViews, physical_size);
  }
}

void* Memory::RegisterPhysicalMemoryInvalidationCallback(InvalidationCallback callback, void* context) {
  return state_->watch->AddCallback(callback, context);
}

void Memory::UnregisterPhysicalMemoryInvalidationCallback(void* handle) { state_->watch->RemoveCallback(handle); }

void Memory::EnablePhysicalMemoryAccessCallbacks(uint32_t physical_start, uint32_t length, bool invalidation, bool) {
  if (invalidation) state_->watch->Watch(physical_start, length);
}

void Memory::NotifyHostWrite(uint32_t address, uint32_t length) {
  state_->watch->MakeWritable(guest::At(state_->base, address), length);
}

}  // namespace rex::memory
