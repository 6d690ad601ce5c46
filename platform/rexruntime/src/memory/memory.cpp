/*
 * Hands out guest memory and translates guest addresses. Virtual blocks are committed when
 * allocated and decommitted when freed, while physical blocks lie in the first view, whose memory
 * is there all along, and are only cleared. Physical memory is tied to a PageWatch, which tells
 * registered callbacks when a block is taken, freed or written. Create connects the system's write
 * faults to that watch, and the destructor cuts the connection before the watch goes.
 */
#include "rex/memory.h"

#include <atomic>
#include <cstring>
#include <mutex>

#include "memory/address_space.h"
#include "memory/page_watch.h"
#include "memory/range_allocator.h"
#include "rex/ppc_context.h"

namespace rex::memory {
namespace {

constexpr uint32_t kVirtualStart = 0x40000000;  // where guest code finds its own allocations
constexpr uint32_t kVirtualEnd = 0x7F000000;

}  // namespace

void copy_and_swap_32_aligned(void* destination, const void* source, size_t count) {
  // The builtin is only a promise to the compiler: the caller must really bring both pointers on
  // 32-byte boundaries.
  copy_and_swap_32_unaligned(__builtin_assume_aligned(destination, 32), __builtin_assume_aligned(source, 32), count);
}

void copy_and_swap_32_unaligned(void* destination, const void* source, size_t count) {
  // The count is in words of four bytes. The bytes 12 34 56 78 become 78 56 34 12, and memcpy
  // allows for any alignment.
  for (size_t offset = 0; offset < count * 4; offset += 4) {
    uint32_t word;
    std::memcpy(&word, static_cast<const uint8_t*>(source) + offset, 4);
    word = __builtin_bswap32(word);
    std::memcpy(static_cast<uint8_t*>(destination) + offset, &word, 4);
  }
}

struct Memory::State {
  explicit State(std::unique_ptr<AddressSpace> mapped)
      : space(std::move(mapped)), watch(space->guest + kPhysicalViews) {}

  // Must stand before the watch, which is built from its guest pointer. Members are destroyed in
  // reverse order, so the mapping outlives the watch.
  std::unique_ptr<AddressSpace> space;
  PageWatch watch;

  std::mutex mutex;  // guards the two allocators
  RangeAllocator virtual_ranges{kVirtualStart, kVirtualEnd - kVirtualStart};
  RangeAllocator physical_ranges{kPhysicalViews + 0x10000, kPhysicalSize - 0x10000};  // physical address 0 means none
};

namespace {

std::atomic<PageWatch*> page_watch;  // of the one Memory there is

bool OnWriteFault(uint8_t* address) {
  // Read once, so the test and the call use the same pointer even if it is set to null in between.
  PageWatch* watch = page_watch;
  return watch && watch->HandleWrite(address);
}

}  // namespace

std::unique_ptr<Memory> Memory::Create() {
  std::unique_ptr<AddressSpace> space = AddressSpace::Create();
  if (!space) return nullptr;
  auto state = std::make_unique<State>(std::move(space));
  page_watch = &state->watch;
  // The watch has made two of the views read-only by now, so the handler has to be in place before
  // anyone writes through them.
  HandleWriteFaults(OnWriteFault);
  return std::unique_ptr<Memory>(new Memory(std::move(state)));
}

Memory::Memory(std::unique_ptr<State> state) : state_(std::move(state)) {}
Memory::~Memory() {
  // The members are destroyed after this body, so a later fault no longer finds the watch.
  page_watch = nullptr;
  HandleWriteFaults(nullptr);
}

uint8_t* Memory::virtual_membase() const { return state_->space->guest; }
uint8_t* Memory::physical_membase() const { return state_->space->physical; }

uint32_t Memory::GetPhysicalAddress(uint32_t address) const {
  if (address < kPhysicalViews || address >= 0xFFFFF000u) return kNotMapped;
  // 0xA0010000 gives 0x10000, while 0xE0000000 gives 0x1000, as the third view begins one page
  // further on. That shift is why the last guest page is refused above: 0xFFFFEFFF already gives
  // 0x1FFFFFFF, the block's last byte.
  return (address & (kPhysicalSize - 1)) + (address >= 0xE0000000u ? 0x1000 : 0);
}

bool Memory::Commit(uint32_t address, uint32_t size) {
  return state_->space->Commit(guest::At(virtual_membase(), address), size);
}

uint32_t Memory::AllocateVirtual(uint32_t size, uint32_t alignment) {
  std::lock_guard lock(state_->mutex);
  const uint32_t address = state_->virtual_ranges.Allocate(size, alignment);
  if (address && !Commit(address, size)) {
    // A range that can't be committed goes back, or it would stay taken with no owner.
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
  // Written through the host's own view, which the watch never protects. No fault tells of this
  // write, so the watchers must be told by the next line.
  std::memset(physical_membase() + physical, 0, size);
  state_->watch.Invalidate(physical, size);
  return address;
}

void Memory::Free(uint32_t address) {
  std::unique_lock lock(state_->mutex);
  // An allocator answers 0 for an address that isn't its own, so the other is tried next, and an
  // unknown address changes nothing. Decommitting under the lock keeps the range from being handed
  // out again before its old pages are gone.
  if (const uint32_t size = state_->virtual_ranges.Free(address)) {
    state_->space->Decommit(virtual_membase() + address, size);
  } else if (const uint32_t physical_size = state_->physical_ranges.Free(address)) {
    // The watchers' callbacks run without this lock, so one that allocates or frees memory doesn't
    // block on it.
    lock.unlock();
    state_->watch.Invalidate(address - kPhysicalViews, physical_size);
  }
}

void* Memory::RegisterPhysicalMemoryInvalidationCallback(InvalidationCallback callback, void* context) {
  return state_->watch.AddCallback(callback, context);
}

void Memory::UnregisterPhysicalMemoryInvalidationCallback(void* handle) { state_->watch.RemoveCallback(handle); }

void Memory::EnablePhysicalMemoryAccessCallbacks(uint32_t physical_start, uint32_t length, bool invalidation, bool) {
  // A watch lasts until the next write or invalidation of the page; after that it has to be asked
  // for again.
  if (invalidation) state_->watch.Watch(physical_start, length);
}

void Memory::NotifyHostWrite(uint32_t address, uint32_t length) {
  // To be called before the write. Windows fails a system call that fills a read-only page instead
  // of raising the fault, so the handler would not help there.
  state_->watch.MakeWritable(guest::At(virtual_membase(), address), length);
}

}  // namespace rex::memory
