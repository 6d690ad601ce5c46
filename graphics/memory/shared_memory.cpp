/*
 * Tracks in two page sets what the GPU's copy holds and which of it the GPU wrote itself.
 * PrepareRanges turns byte ranges into runs of missing pages and hands them to UploadRanges;
 * MakeRangeValid marks pages and asks to hear of writes to them. Such a write comes back through
 * InvalidateRange, which clears the pages and then fires the watches. The global critical region
 * guards changes to the sets and the watches.
 */
#include "graphics/memory/shared_memory.h"

#include <algorithm>

#include "rex/bits.h"
#include "rex/thread.h"

namespace rex::graphics {
namespace {

using memory::kPhysicalSize;

constexpr std::pair<uint32_t, uint32_t> kNothingDropped{0, 0xFFFFFFFF};

}  // namespace

SharedMemory::SharedMemory(memory::Memory& memory)
    : memory_(memory),
      page_size_log2_(32 - lzcnt(memory::page_size() - 1)),
      valid_pages_(page_count()),
      gpu_written_pages_(page_count()),
      range_watches_(page_size_log2_) {}

SharedMemory::~SharedMemory() {
  // Unregisters first, so that the watches are fired for the last time with no callback registered
  // on this object.
  if (invalidation_callback_) memory_.UnregisterPhysicalMemoryInvalidationCallback(invalidation_callback_);
  FireWatches(LockGlobalRegion(), {0, page_count() - 1}, false);
}

GlobalLock SharedMemory::LockGlobalRegion() { return GlobalLock(thread::global_critical_region::mutex()); }

void SharedMemory::InitializeWatches() {
  const auto invalidate = [](void* context, uint32_t start, uint32_t length, bool exact) {
    return static_cast<SharedMemory*>(context)->InvalidateRange(start, length, exact);
  };
  invalidation_callback_ = memory_.RegisterPhysicalMemoryInvalidationCallback(invalidate, this);
}

void SharedMemory::ClearCache() {
  const GlobalLock lock = LockGlobalRegion();
  FireWatches(lock, {0, page_count() - 1}, true);
  range_watches_ = RangeWatches(page_size_log2_);
  // GPU-written pages stay valid because guest memory has no copy of them to bring over again.
  valid_pages_.Assign(gpu_written_pages_);
}

bool SharedMemory::PrepareRanges(std::span<const ByteRange> ranges) {
  if (std::ranges::all_of(ranges, [this](ByteRange range) { return IsCurrent(range); })) return true;

  requests_.clear();
  for (const ByteRange range : ranges) {
    // An empty range is skipped before the test, so it cannot fail the call wherever it starts.
    if (range.length == 0) continue;
    if (!IsPhysical(range)) return false;
    requests_.push_back(range);
  }
  std::ranges::sort(requests_, {}, &ByteRange::start);

  upload_ranges_.clear();
  {
    const GlobalLock lock = LockGlobalRegion();
    for (size_t i = 0; i < requests_.size();) {
      ByteRange merged = requests_[i++];
      // Sorted by start, ranges that overlap or touch merge in one pass. Start 0x1000 with length
      // 0x2000 and start 0x2800 with length 0x1000 become start 0x1000 with length 0x2800.
      for (; i < requests_.size() && requests_[i].start <= merged.start + merged.length; ++i) {
        merged.length = std::max(merged.length, requests_[i].start + requests_[i].length - merged.start);
      }
      const Pages pages = PagesOf(merged.start, merged.length);
      // The range before may end in the page in which this one begins.
      const uint32_t listed_end =
          upload_ranges_.empty() ? 0 : upload_ranges_.back().first + upload_ranges_.back().count;
      // Ranges apart in bytes can still share a page, which must not be listed twice. If the last
      // run ends before page 2 and this range lies in page 1, nothing is left of it.
      const uint32_t first_page = std::max(pages.first, listed_end);
      if (first_page > pages.last) continue;
      valid_pages_.ForMissing(first_page, pages.last, [&](uint32_t first, uint32_t count) {
        if (!upload_ranges_.empty() && upload_ranges_.back().first + upload_ranges_.back().count == first) {
          upload_ranges_.back().count += count;
        } else {
          upload_ranges_.push_back({first, count});
        }
      });
    }
  }
  // The lock is released by now, so other threads can invalidate pages during the upload.
  return upload_ranges_.empty() || UploadRanges(upload_ranges_);
}

// Within the words of 64 pages at its ends, and never over a page that the GPU has written: its data is nowhere else.
SharedMemory::Pages SharedMemory::Widen(Pages pages) const {
  constexpr uint32_t kInWord = PageSet::kPagesPerWord - 1;
  // With pages 70 to 75 and GPU-written pages 66 and 80, the highest bit below is 2 and the lowest
  // above is 16, which gives 67 to 79. With no such bits, the counts of 64 reach the ends of the
  // words.
  const uint64_t below =
      gpu_written_pages_.Word(pages.first / PageSet::kPagesPerWord) & ((uint64_t{1} << (pages.first & kInWord)) - 1);
  const uint64_t above =
      gpu_written_pages_.Word(pages.last / PageSet::kPagesPerWord) & (~uint64_t{1} << (pages.last & kInWord));
  return {(pages.first & ~kInWord) + PageSet::kPagesPerWord - lzcnt(below), (pages.last & ~kInWord) + tzcnt(above) - 1};
}

std::pair<uint32_t, uint32_t> SharedMemory::InvalidateRange(uint32_t start, uint32_t length, bool exact) {
  if (length == 0 || start >= kPhysicalSize) return kNothingDropped;
  Pages pages = PagesOf(start, length);
  const GlobalLock lock = LockGlobalRegion();
  if (!exact) pages = Widen(pages);
  valid_pages_.Erase(pages.first, pages.last);
  gpu_written_pages_.Erase(pages.first, pages.last);
  FireWatches(lock, pages, false);
  return {pages.first << page_size_log2_, (pages.last - pages.first + 1) << page_size_log2_};
}

void SharedMemory::FireWatches(const GlobalLock& lock, Pages pages, bool invalidated_by_gpu) {
  const uint32_t first_byte = pages.first << page_size_log2_;
  const uint32_t last_byte = ((pages.last + 1) << page_size_log2_) - 1;
  // Goes by index and asks for the size each time, since a callback may add a watch and make the
  // vector grow.
  for (size_t i = 0; i < global_watches_.size(); ++i) {
    const GlobalWatch& watch = *global_watches_[i];
    watch.callback(lock, watch.context, first_byte, last_byte, invalidated_by_gpu);
  }
  range_watches_.Fire(lock, pages.first, pages.last, invalidated_by_gpu);
}

void SharedMemory::MakeRangeValid(uint32_t start, uint32_t length, bool written_by_gpu) {
  if (length == 0 || start >= kPhysicalSize) return;
  const Pages pages = PagesOf(start, length);
  {
    const GlobalLock lock = LockGlobalRegion();
    // The sets change before the access callbacks are enabled. The other way round, a write heard
    // in between would clear the pages and this would mark them valid again.
    valid_pages_.Insert(pages.first, pages.last);
    if (written_by_gpu) {
      gpu_written_pages_.Insert(pages.first, pages.last);
    } else {
      gpu_written_pages_.Erase(pages.first, pages.last);
    }
  }
  if (!invalidation_callback_) return;
  memory_.EnablePhysicalMemoryAccessCallbacks(pages.first << page_size_log2_,
                                              (pages.last - pages.first + 1) << page_size_log2_, true, false);
}

SharedMemory::WatchRange* SharedMemory::WatchMemoryRange(uint32_t start, uint32_t length, WatchCallback callback,
                                                         void* context, void* data, uint64_t argument) {
  if (length == 0 || start >= kPhysicalSize) return nullptr;
  const Pages pages = PagesOf(start, length);
  const GlobalLock lock = LockGlobalRegion();
  return range_watches_.Add(pages.first, pages.last, callback, context, data, argument);
}

void SharedMemory::UnwatchMemoryRange(WatchRange* watch) {
  // The handle must be one that is not null and has not fired, because its record goes back to the
  // pool here.
  const GlobalLock lock = LockGlobalRegion();
  range_watches_.Remove(watch);
}

SharedMemory::GlobalWatch* SharedMemory::RegisterGlobalWatch(GlobalWatchCallback callback, void* context) {
  const GlobalLock lock = LockGlobalRegion();
  // Each watch is allocated by itself, so the handle stays good when the vector grows.
  return global_watches_.emplace_back(std::make_unique<GlobalWatch>(GlobalWatch{callback, context})).get();
}

void SharedMemory::UnregisterGlobalWatch(GlobalWatch* watch) {
  const GlobalLock lock = LockGlobalRegion();
  std::erase_if(global_watches_, [&](const auto& owned) { return owned.get() == watch; });
}

}  // namespace rex::graphics
