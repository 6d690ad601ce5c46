// Which pages of guest physical memory the GPU's copy holds as they are.
//
// A page is current from the moment that it was brought over until the game's next write to it. Whoever keeps something
// made from guest memory (a texture, say) can watch its range and hears of that write too. The copy itself belongs to
// the class derived from this one.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "graphics/memory/page_set.h"
#include "graphics/memory/range_watches.h"
#include "rex/memory.h"

namespace rex::graphics {

class SharedMemory {
 public:
  struct ByteRange {
    uint32_t start;
    uint32_t length;
  };
  // Gets the first and the last byte that changed. Watches may be added in it, not removed.
  using GlobalWatchCallback = void (*)(const GlobalLock&, void* context, uint32_t first, uint32_t last,
                                       bool invalidated_by_gpu);
  struct GlobalWatch {
    GlobalWatchCallback callback;
    void* context;
  };
  using WatchCallback = RangeWatches::Callback;
  using WatchRange = RangeWatches::Watch;

  explicit SharedMemory(memory::Memory& memory);
  virtual ~SharedMemory();
  SharedMemory(const SharedMemory&) = delete;

  void InitializeWatches();  // once, before everything else
  // Fires every watch and forgets all pages but those that the GPU has written.
  virtual void ClearCache();

  // Brings ranges over to the GPU. False, and nothing is brought over, when one reaches beyond physical memory. One
  // thread at a time.
  bool PrepareRanges(std::span<const ByteRange> ranges);
  bool PrepareRange(uint32_t start, uint32_t length) {
    const ByteRange range{start, length};
    return IsCurrent(range) || PrepareRanges({&range, 1});
  }

  // The GPU's copy is current; for a range in physical memory.
  bool IsRangeValid(uint32_t start, uint32_t length) const {
    const Pages pages = PagesOf(start, length);
    return valid_pages_.ContainsAll(pages.first, pages.last);
  }

  // A write to the range by the game, any thread. Unless `exact`, the pages around it are dropped as well: games write
  // in long stretches, and each page that is still watched costs a fault. Returns the range that was dropped.
  std::pair<uint32_t, uint32_t> InvalidateRange(uint32_t start, uint32_t length, bool exact);

  // Called at the next change of the range, then gone: the handle must not be used after the call. Null for a range
  // outside of physical memory.
  WatchRange* WatchMemoryRange(uint32_t start, uint32_t length, WatchCallback callback, void* context, void* data,
                               uint64_t argument);
  void UnwatchMemoryRange(WatchRange* watch);
  // Called at every change, on whichever thread made it.
  GlobalWatch* RegisterGlobalWatch(GlobalWatchCallback callback, void* context);
  void UnregisterGlobalWatch(GlobalWatch* watch);

  memory::Memory& memory() const { return memory_; }
  uint32_t page_size_log2() const { return page_size_log2_; }
  uint32_t page_count() const { return memory::kPhysicalSize >> page_size_log2_; }

  static GlobalLock LockGlobalRegion();

 protected:
  // Brings the pages over, after it made them valid: a write in between then counts as one that came later.
  virtual bool UploadRanges(const std::vector<PageRun>& runs) = 0;
  // From now on a write to these pages is heard.
  void MakeRangeValid(uint32_t start, uint32_t length, bool written_by_gpu);

 private:
  struct Pages {
    uint32_t first, last;
  };
  static bool IsPhysical(ByteRange range) {
    return range.start <= memory::kPhysicalSize && range.length <= memory::kPhysicalSize - range.start;
  }
  // A write that comes during this test is caught by the next preparation.
  bool IsCurrent(ByteRange range) const {
    return range.length == 0 || (IsPhysical(range) && IsRangeValid(range.start, range.length));
  }
  Pages PagesOf(uint32_t start, uint32_t length) const {
    length = std::min(length, memory::kPhysicalSize - start);
    return {start >> page_size_log2_, (start + length - 1) >> page_size_log2_};
  }
  Pages Widen(Pages pages) const;
  void FireWatches(const GlobalLock& lock, Pages pages, bool invalidated_by_gpu);

  memory::Memory& memory_;
  const uint32_t page_size_log2_;
  void* invalidation_callback_ = nullptr;
  std::vector<PageRun> upload_ranges_;  // of the preparation under way
  std::vector<ByteRange> requests_;

  // All guarded by the global critical region; the sets may be looked into without it.
  PageSet valid_pages_;
  PageSet gpu_written_pages_;  // of the valid ones
  std::vector<std::unique_ptr<GlobalWatch>> global_watches_;
  RangeWatches range_watches_;
};

}  // namespace rex::graphics
