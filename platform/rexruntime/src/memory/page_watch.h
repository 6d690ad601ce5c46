// Tells who asked of the processor's writes to physical memory: watched pages are write-protected in the guest's views,
// and the first write to one runs into the exception handler.
#pragma once

#include <cstdint>
#include <vector>

#include "rex/memory.h"

namespace rex::memory {

// Everything here is guarded by the global critical region, which callers may hold already.
class PageWatch {
 public:
  // The three views of physical memory lie one behind the other.
  PageWatch(uint8_t* views);
  ~PageWatch();
  PageWatch(const PageWatch&) = delete;

  void* AddCallback(Memory::InvalidationCallback callback, void* context);
  void RemoveCallback(void* handle);

  void Watch(uint32_t start, uint32_t length);
  // The system itself is about to change the range, or its mapping.
  void Invalidate(uint32_t start, uint32_t length);
  bool HandleWrite(uint8_t* host_address);  // false: the fault has another cause
  void MakeWritable(uint8_t* host_address, uint32_t length);

 private:
  struct Watcher {
    Memory::InvalidationCallback callback;
    void* context;
  };
  struct Pages {
    uint32_t first, last;
  };

  Pages NotifyWrite(uint32_t page);
  void Unwatch(Pages pages);
  void Protect(Pages pages, bool watched);
  void UseView(uint32_t view);
  template <typename Visit>
  void ForRuns(Pages pages, bool watched, Visit visit) const;

  uint8_t* const views_;
  std::vector<bool> watched_;
  // Most games write through one view only. The others stay protected as a whole until their first write, so that
  // watching a page mostly costs one call.
  bool view_used_[3] = {true, false, false};
  std::vector<Watcher*> watchers_;
};

}  // namespace rex::memory
