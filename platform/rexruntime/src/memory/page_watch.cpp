/*
 * Tells registered watchers when the guest's physical memory changes. Watched pages are read-only
 * in the guest's views: the first write faults, HandleWrite asks the callbacks, and the page is
 * writable and unwatched until Watch is called again. Invalidate does this for a range without a
 * fault. The second and third view stay read-only as a whole until somebody writes through them.
 * One global mutex guards the state and is held during the callbacks; a thread must be able to
 * take it twice, as MakeWritable calls Invalidate while holding it.
 */
#include "memory/page_watch.h"

#include <algorithm>
#include <mutex>

#include "memory/address_space.h"
#include "rex/thread.h"

namespace rex::memory {
namespace {

constexpr uint32_t kPageShift = 12;
constexpr uint32_t kPageCount = kPhysicalSize >> kPageShift;

// The result must be kept in a variable, as the lock ends with it.
auto Lock() { return std::lock_guard(thread::global_critical_region::mutex()); }

}  // namespace

PageWatch::PageWatch(uint8_t* views) : views_(views), watched_(kPageCount) {
  for (size_t view = 1; view < 3; ++view) SetWritable(views + view * kPhysicalSize, kPhysicalSize, false);
}

PageWatch::~PageWatch() {
  for (const Watcher* watcher : watchers_) delete watcher;
}

void* PageWatch::AddCallback(Memory::InvalidationCallback callback, void* context) {
  const auto lock = Lock();
  return watchers_.emplace_back(new Watcher{callback, context});
}

void PageWatch::RemoveCallback(void* handle) {
  const auto lock = Lock();
  // The handle is the watcher's own address; one that isn't in the list is ignored.
  const auto watcher = std::ranges::find(watchers_, handle);
  if (watcher == watchers_.end()) return;
  delete *watcher;
  watchers_.erase(watcher);
}

// Joins neighbouring pages, so that a whole run costs one change of protection. With pages 2, 3
// and 5 watched, visit gets 2 to 3 and then 5 to 5. It may change the flags of its run, because
// the search goes on behind it.
template <typename Visit>
void PageWatch::ForRuns(Pages pages, bool watched, Visit visit) const {
  for (uint32_t page = pages.first; page <= pages.last; ++page) {
    if (watched_[page] != watched) continue;
    uint32_t last = page;
    while (last < pages.last && watched_[last + 1] == watched) ++last;
    visit(Pages{page, last});
    page = last;
  }
}

void PageWatch::Protect(Pages pages, bool watched) {
  const size_t offset = size_t{pages.first} << kPageShift;
  const size_t length = size_t{pages.last - pages.first + 1} << kPageShift;
  for (size_t view = 0; view < 3; ++view) {
    // An unused view is read-only anyway. UseView brings it up to date from the flags when it is
    // first written.
    if (view_used_[view]) {
      SetWritable(views_ + view * kPhysicalSize + offset, length, !watched);
    }
  }
}

void PageWatch::Watch(uint32_t start, uint32_t length) {
  if (length == 0 || start >= kPhysicalSize) return;
  const uint64_t end = std::min<uint64_t>(uint64_t{start} + length, kPhysicalSize);
  // Rounded outwards, so each page that is touched is watched: 0x1000 bytes from 0x1800 end at
  // 0x2800 and give the pages 1 to 2.
  const Pages pages{start >> kPageShift, static_cast<uint32_t>((end - 1) >> kPageShift)};
  const auto lock = Lock();
  ForRuns(pages, false, [&](Pages run) {
    Protect(run, true);
    std::fill(watched_.begin() + run.first, watched_.begin() + run.last + 1, true);
  });
}

// The caller holds the lock.
void PageWatch::Unwatch(Pages pages) {
  ForRuns(pages, true, [&](Pages run) {
    std::fill(watched_.begin() + run.first, watched_.begin() + run.last + 1, false);
    Protect(run, false);
  });
}

void PageWatch::Invalidate(uint32_t start, uint32_t length) {
  if (length == 0 || start >= kPhysicalSize) return;
  // Cut to the block's end, so that the sum below can't wrap.
  length = std::min(length, kPhysicalSize - start);
  const auto lock = Lock();
  for (const Watcher* watcher : watchers_) watcher->callback(watcher->context, start, length, true);
  Unwatch({start >> kPageShift, (start + length - 1) >> kPageShift});
}

// Some callees drop more than the written page, which spares the faults of the pages around it. Whoever had nothing to
// drop there hears of those pages too, before they are no longer watched.
PageWatch::Pages PageWatch::NotifyWrite(uint32_t page) {
  const uint32_t start = page << kPageShift;
  uint64_t first = 0;
  uint64_t end = kPhysicalSize;
  std::vector<const Watcher*> without_answer;
  for (const Watcher* watcher : watchers_) {
    const auto [dropped, length] = watcher->callback(watcher->context, start, 1u << kPageShift, false);
    // This answer means that nothing was dropped, so it must not count as agreement to give up the
    // pages around.
    if (dropped == 0 && length == 0xFFFFFFFFu) {
      without_answer.push_back(watcher);
      continue;
    }
    // Only what all the answers share is left. For a write to page 5, the answers 0x3000 to 0x9000
    // and 0x4800 to 0x8000 leave 0x4800 to 0x8000, that is pages 5 to 7.
    first = std::max<uint64_t>(first, dropped);
    end = std::min(end, uint64_t{dropped} + length);
  }
  // Rounded inwards: a page that was dropped only in part stays watched.
  Pages pages{static_cast<uint32_t>((first + 0xFFF) >> kPageShift), static_cast<uint32_t>(end >> kPageShift) - 1};
  const bool answered = without_answer.size() < watchers_.size();
  // The written page has to be released in any case, or its write would fault again. If the
  // answers don't cover it, it is released alone.
  if (!answered || end <= start || pages.first > page || pages.last < page) return {page, page};
  // For a single page the first call has already told the watchers everything.
  if (pages.first < pages.last) {
    for (const Watcher* watcher : without_answer) {
      watcher->callback(watcher->context, pages.first << kPageShift, (pages.last - pages.first + 1) << kPageShift,
                        true);
    }
  }
  return pages;
}

void PageWatch::UseView(uint32_t view) {
  view_used_[view] = true;
  // Only unwatched pages are opened, so the first write to a watched one still faults in this
  // view.
  ForRuns({0, kPageCount - 1}, false, [&](Pages run) {
    SetWritable(views_ + size_t{view} * kPhysicalSize + (size_t{run.first} << kPageShift),
                size_t{run.last - run.first + 1} << kPageShift, true);
  });
}

bool PageWatch::HandleWrite(uint8_t* host_address) {
  // Any other address is no business of the watch, and the fault goes on to the next handler.
  if (host_address < views_ || host_address >= views_ + size_t{3} * kPhysicalSize) return false;
  const size_t offset = static_cast<size_t>(host_address - views_);
  const auto lock = Lock();
  if (!view_used_[offset / kPhysicalSize]) UseView(static_cast<uint32_t>(offset / kPhysicalSize));
  // The offset 0x20003000 lies in view 1, on page 3 of the physical block.
  const uint32_t page = static_cast<uint32_t>(offset % kPhysicalSize) >> kPageShift;
  if (watched_[page]) Unwatch(NotifyWrite(page));
  return true;  // or another thread's write has done it just now
}

void PageWatch::MakeWritable(uint8_t* host_address, uint32_t length) {
  // Memory below the views is never watched, so there is nothing to do for it.
  if (length == 0 || host_address < views_ || host_address >= views_ + size_t{3} * kPhysicalSize) return;
  const size_t offset = static_cast<size_t>(host_address - views_);
  const auto lock = Lock();
  if (!view_used_[offset / kPhysicalSize]) UseView(static_cast<uint32_t>(offset / kPhysicalSize));
  Invalidate(static_cast<uint32_t>(offset % kPhysicalSize), length);
}

}  // namespace rex::memory
