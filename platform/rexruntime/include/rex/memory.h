// The guest's 32-bit address space and the console's 512 MiB of physical memory behind it.
//
// Physical memory is one host section seen through several views: a view of its own, and the guest's address ranges
// that map it. Only the guest's ranges can be watched: a write through the physical view is not noticed, which lets the
// host answer the game without disturbing its own caches.
//
// Locks. One lock serves the game's own critical regions, the writes to watched pages and the invalidation callbacks:
// the global critical region (rex/thread.h). It is taken first, and may be taken again by the thread that has it:
//   - a callback runs inside it, and may take locks of its own there;
//   - so whoever holds a lock that a callback takes neither writes to the guest's ranges (the write may run into a
//     watched page) nor calls what calls back: allocating, freeing, watching, NotifyHostWrite. Enter the region before;
//   - nobody waits inside it for another thread: that thread may be a guest thread on its way into the region.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>

namespace rex::memory {

uint32_t page_size();  // of the host

void copy_and_swap_32_aligned(void* destination, const void* source, size_t count);  // both on 32-byte boundaries
void copy_and_swap_32_unaligned(void* destination, const void* source, size_t count);

constexpr uint32_t kPhysicalSize = 0x20000000;
constexpr uint32_t kNotMapped = 0xFFFFFFFF;

class Memory {
 public:
  // Null when the host can't give the address space.
  static std::unique_ptr<Memory> Create();
  ~Memory();

  uint8_t* virtual_membase() const;                     // what translated code gets as its base
  uint8_t* physical_membase() const;                    // 512 MiB, readable throughout
  uint32_t GetPhysicalAddress(uint32_t address) const;  // kNotMapped where the guest has no physical memory

  // Makes a range of the guest's own addresses (below 0xA0000000) usable that lies outside its allocations.
  bool Commit(uint32_t address, uint32_t size);
  // Guest allocations; 0 on failure. Alignment is a power of two.
  uint32_t AllocateVirtual(uint32_t size, uint32_t alignment = 0x1000);
  uint32_t AllocatePhysical(uint32_t size, uint32_t alignment = 0x1000);  // an address in 0xA0000000..0xBFFFFFFF
  void Free(uint32_t address);

  // Calls from whichever thread touched the memory, before its write can be seen. `exact` false: a write by the
  // processor; true: the range was allocated, released, reprotected or read into, or is no longer watched after a write
  // nearby. The answer to a write is the range that the callee has dropped around it, and what all have dropped is no
  // longer watched. (0, 0xFFFFFFFF): it had nothing there, which leaves that to the others.
  using InvalidationCallback = std::pair<uint32_t, uint32_t> (*)(void* context, uint32_t physical_start,
                                                                 uint32_t length, bool exact);
  void* RegisterPhysicalMemoryInvalidationCallback(InvalidationCallback callback, void* context);
  void UnregisterPhysicalMemoryInvalidationCallback(void* handle);  // waits for a running call
  // From the return on, the next write to each of these pages is reported once.
  void EnablePhysicalMemoryAccessCallbacks(uint32_t physical_start, uint32_t length, bool invalidation,
                                           bool data_provider);
  // What code that writes guest memory on the game's behalf calls first (file reads, decoders): a write by the system
  // itself into a watched page would fail.
  void NotifyHostWrite(uint32_t address, uint32_t length);

 private:
  struct State;
  explicit Memory(std::unique_ptr<State> state);
  std::unique_ptr<State> state_;
};

}  // namespace rex::memory
