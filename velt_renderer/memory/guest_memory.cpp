/*
 * Brings guest memory pages over to the GPU's buffer and leaves out those whose bytes turn out the
 * same. UploadRanges first makes the pages valid, then gathers them into rounds of check items;
 * each round compares its pages, copies and hashes those that seem changed, and uploads runs of
 * neighbours that really differ. Records kept by page (hash, CPU copy, changes in a row, batch
 * stamp) decide how a page is compared and whether that is worth doing. Only the comparing is
 * shared with other threads.
 */
#include "velt_renderer/memory/guest_memory.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <thread>
#include <utility>

#include "rex/logging.h"
#include "velt_renderer/device/memory_hash.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {

using rex::graphics::CheckThreads;
using rex::graphics::PageRun;
using rex::memory::kPhysicalSize;

namespace {

// A MiB of pages stays in the processor's cache, and finds room in the device context's heap.
constexpr uint32_t kItemsPerRound = 256;
constexpr uint32_t kChecksWorthSharing = 48;  // fewer are done before another thread wakes up
constexpr uint32_t kItemsPerSlice = 8;
constexpr uint8_t kChangesInARow = 2;  // after which a page is taken to change again

// A flag of zero or more sets the count, up to 8; a negative one leaves it to the number of
// processors: 4 to 7 give 0, 8 give 1, 16 give 3, and more never give above 3.
// hardware_concurrency may return 0 when it can't tell, which gives 0 as well.
uint32_t CheckThreadCount() {
  constexpr int32_t kMost = 8;
  const int32_t wanted = flags::memory_check_threads;
  if (wanted >= 0) return static_cast<uint32_t>(std::min(wanted, kMost));
  const uint32_t processors = std::thread::hardware_concurrency();
  return processors >= 20 ? 3 : processors >= 4 ? processors / 4 - 1 : 0;
}

}  // namespace

GuestMemory::GuestMemory(rex::memory::Memory& memory, Diligent::IRenderDevice* device, RecordQueue& queue)
    : SharedMemory(memory),
      device_(device),
      buffer_(queue, page_size_log2()),
      history_(page_count()),
      page_hashes_(page_count()),
      copy_valid_(page_count()),
      changes_in_a_row_(page_count()),
      batch_stamps_(page_count()) {}

GuestMemory::~GuestMemory() {
  // Null if Initialize failed before it registered the watch. The callback gets a pointer to this
  // object, so the watch may not outlive it.
  if (watch_) UnregisterGlobalWatch(watch_);
}

bool GuestMemory::Initialize() {
  InitializeWatches();
  if (!buffer_.Create(device_)) return false;

  // Captures nothing: the object comes back through context. Relaxed order is enough for the
  // counters, since no other data depends on them.
  const auto count_writes = [](const rex::graphics::GlobalLock&, void* context, uint32_t first, uint32_t last,
                               bool invalidated_by_gpu) {
    if (invalidated_by_gpu) return;
    auto& self = *static_cast<GuestMemory*>(context);
    self.cpu_invalidations_.fetch_add(1, std::memory_order_relaxed);
    self.cpu_invalidated_pages_.fetch_add(((last - first) >> self.page_size_log2()) + 1, std::memory_order_relaxed);
  };
  watch_ = RegisterGlobalWatch(count_writes, this);

  if (flags::map_guest_memory) map_ahead_.emplace(memory().physical_membase());
  if (!copies_.Reserve()) {
    rex::log::Warn("[velt_renderer] could not reserve {} MB for the unwatched pages' copy: they are compared by hash",
                   kPhysicalSize >> 20);
  }
  compare_by_copy_ = copies_.is_reserved() && flags::compare_unwatched;
  check_threads_ = std::make_unique<CheckThreads>(CheckThreadCount());
  rex::log::Info(
      "[velt_renderer] guest memory: {} threads check the pages of a batch of draws with the renderer's (D150)",
      check_threads_->thread_count());
  return true;
}

void GuestMemory::BeginFrame() {
  history_.BeginFrame(std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(1),
                      flags::unwatch_rewritten);
  // Read anew each frame, so a change of the flag takes effect at the next one. Once a failed
  // commit has released the copies, this stays false whatever the flag says.
  compare_by_copy_ = copies_.is_reserved() && flags::compare_unwatched;
}

// The pages become valid before they are read: a write that comes while they are copied makes them stale again.
bool GuestMemory::UploadRanges(const std::vector<PageRun>& runs) {
  for (const PageRun run : runs) {
    const uint64_t end = uint64_t{run.first + run.count} << page_size_log2();
    mirror_statistics_.used_bytes = std::max(mirror_statistics_.used_bytes, end);
    MakePagesValid(run);
  }
  for (PageRun run : runs) {
    while (run.count > 0) {
      // Runs share a round and are split where it is full: with 200 items waiting, a run of 100
      // pages adds 56, which starts the upload, and its other 44 open the next round.
      const uint32_t count = std::min(run.count, kItemsPerRound - static_cast<uint32_t>(check_items_.size()));
      AddChecks({run.first, count});
      run = {run.first + count, run.count - count};
      if (check_items_.size() == kItemsPerRound) UploadChangedPages();
    }
  }
  UploadChangedPages();
  return true;
}

// All but those that are compared at each use.
void GuestMemory::MakePagesValid(PageRun run) {
  // Gathers neighbouring pages that agree in IsKept, so that each MakeRangeValid covers as many as
  // it can. A page that stays stale ends the run and joins none.
  PageRun valid{run.first, 0};
  bool is_kept = false;
  const auto finish = [&] {
    if (valid.count == 0) return;
    MakeRangeValid(Address(valid.first), valid.count << page_size_log2(), is_kept);
    mirror_statistics_.validated_runs += 1;
    mirror_statistics_.validated_pages += valid.count;
    valid.count = 0;
  };
  for (uint32_t page = run.first; page < run.first + run.count; ++page) {
    const auto preparation = history_.Prepare(page, texture_request_depth_ > 0);
    if (preparation.is_watched_again) {
      copy_valid_[page] = false;
      InvalidateRange(Address(page), page_size(), true);
    }
    // Has to come before is_kept is updated below, since finish passes on the value of the pages
    // gathered so far. With no page gathered it does nothing.
    if (preparation.stays_stale || history_.IsKept(page) != is_kept) finish();
    if (preparation.stays_stale) continue;
    if (valid.count == 0) valid.first = page;
    ++valid.count;
    is_kept = history_.IsKept(page);
  }
  finish();
}

void GuestMemory::GiveUpCopies() {
  rex::log::Warn(
      "[velt_renderer] could not commit memory for the unwatched pages' copy: they are compared by hash from now on");
  compare_by_copy_ = false;
  // The copies' memory is already released here, so no record may lead to it any more. That
  // includes items gathered earlier in this round, which would otherwise be compared with it in
  // CheckPages.
  std::ranges::fill(copy_valid_, false);
  for (CheckItem& item : check_items_) {
    if (item.kind == CheckKind::kCopy) item.kind = CheckKind::kHash;
  }
}

void GuestMemory::AddChecks(PageRun run) {
  for (uint32_t page = run.first; page < run.first + run.count; ++page) {
    CheckKind kind = CheckKind::kHash;
    if (history_.IsUnwatched(page)) {
      // The exchange tests and stamps in one step: in batch 7 the first use finds an older number,
      // leaves 7 and is checked; the next use finds 7 and is skipped. Outside a batch the stamps
      // aren't touched.
      if (in_batch_ && std::exchange(batch_stamps_[page], batch_number_) == batch_number_) {
        kind = CheckKind::kNone;
      } else if (compare_by_copy_) {
        if (copies_.Commit(Address(page))) {
          kind = CheckKind::kCopy;
        } else {
          // The page itself keeps kHash, as do the ones after it.
          GiveUpCopies();
        }
      }
    }
    check_items_.push_back({page, kind});
  }
}

// What changes each time is copied at once: that tells its hash as well.
bool GuestMemory::MayBeUnchanged(const CheckItem& item) const {
  // A hash of 0 stands for unknown contents, which nothing can be compared with.
  if (item.kind == CheckKind::kNone || page_hashes_[item.page] == 0) return false;
  return copy_valid_[item.page] || changes_in_a_row_[item.page] < kChangesInARow;
}

// On several threads at once: an item touches nothing but its own page's records.
void GuestMemory::Check(CheckItem& item) {
  if (!MayBeUnchanged(item)) return;
  const uint8_t* guest = GuestPage(item.page);
  const uint64_t hash = page_hashes_[item.page];
  if (item.kind == CheckKind::kHash) {
    item.is_unchanged = HashBytes(guest, page_size()) == hash;
  } else if (copy_valid_[item.page]) {
    item.is_unchanged = EqualMemory(guest, copies_.At(Address(item.page)), page_size());
  } else {
    // There is no valid copy yet, so one is made while the page is hashed. It counts only if the
    // hash matches the recorded one; otherwise it holds bytes that weren't brought over.
    item.is_unchanged = CopyAndHash(copies_.At(Address(item.page)), guest, page_size()) == hash;
    // Other threads may write neighbouring elements at the same time, which is allowed for bytes
    // but wouldn't be for the packed bits of a vector<bool>.
    copy_valid_[item.page] = item.is_unchanged;
  }
  if (item.is_unchanged) changes_in_a_row_[item.page] = 0;
}

void GuestMemory::CheckPages() {
  const auto check = [this](uint32_t begin, uint32_t end) {
    for (uint32_t i = begin; i < end; ++i) Check(check_items_[i]);
  };
  const auto may_be_unchanged = [this](const CheckItem& item) { return MayBeUnchanged(item); };
  const uint32_t count = static_cast<uint32_t>(check_items_.size());
  // Counts only the items that Check will really compare: 200 items of which 47 need it stay on
  // this thread, while 48 are shared out.
  if (std::ranges::count_if(check_items_, may_be_unchanged) < kChecksWorthSharing) {
    check(0, count);
  } else {
    check_threads_->Run(count, kItemsPerSlice, check);
  }
}

// Into the GPU's memory at once. The hash is that of the copy, since the game may be writing.
void GuestMemory::CopyPages() {
  uint32_t count = 0;
  for (CheckItem& item : check_items_) {
    // Places are handed out in item order without gaps, so changed neighbours also lie next to
    // each other in the upload memory. UploadRun relies on that.
    if (item.kind != CheckKind::kNone && !item.is_unchanged) item.place = count++ << page_size_log2();
  }
  // StartPages works with count - 1 and must not be asked for 0 pages.
  if (count == 0) return;
  uint8_t* pages = buffer_.StartPages(count);
  for (CheckItem& item : check_items_) {
    if (item.kind == CheckKind::kNone || item.is_unchanged) continue;
    const uint64_t hash = CopyAndHash(pages + item.place, GuestPage(item.page), page_size());
    // Pages that skipped the check get their comparison here, from the hash of the bytes just
    // copied. If it matches, the copy is left unused and nothing is uploaded. A hash that happens
    // to be 0 counts as changed, because 0 means unknown.
    item.is_unchanged = hash != 0 && hash == page_hashes_[item.page];
    page_hashes_[item.page] = hash;
    if (!item.is_unchanged) copy_valid_[item.page] = false;
    uint8_t& changes = changes_in_a_row_[item.page];
    // After two changes in a row the count stays at 2 and MayBeUnchanged spares the page the
    // separate comparison, unless it has a valid copy. The first time the hash matches again, the
    // count falls to 0 and checks resume.
    changes = item.is_unchanged ? 0 : std::min<uint8_t>(changes + 1, kChangesInARow);
  }
  buffer_.FinishPages();
}

void GuestMemory::UploadChangedPages() {
  CheckPages();
  CopyPages();
  const CheckItem* run = nullptr;  // of changed pages that follow one another
  for (const CheckItem& item : check_items_) {
    const bool is_changed = item.kind != CheckKind::kNone && !item.is_unchanged;
    // A run is open only if an earlier item started it, so there is an item before this one. The
    // exchange closes the run first, so that a changed page that isn't its neighbour can open a
    // new one on the next line: pages 4, 5, 9 give the runs 4 to 5 and 9.
    if (run && (!is_changed || item.page != (&item - 1)->page + 1)) UploadRun(std::exchange(run, nullptr), &item);
    if (is_changed && !run) run = &item;
    if (item.kind == CheckKind::kNone) continue;

    if (history_.IsUnwatched(item.page)) {
      draw_statistics_.compared_bytes += page_size();
      if (history_.NoteCompared(item.page, item.is_unchanged)) copy_valid_[item.page] = false;
    }
    if (item.is_unchanged) draw_statistics_.unchanged_bytes += page_size();
  }
  // A run that reaches the last item has no later item to close it. The items are cleared only
  // afterwards, as the run points into them.
  if (run) UploadRun(run, check_items_.data() + check_items_.size());
  check_items_.clear();
}

void GuestMemory::UploadRun(const CheckItem* first, const CheckItem* end) {
  const uint32_t size = static_cast<uint32_t>(end - first) << page_size_log2();
  buffer_.UploadPages(Address(first->page), size, first->place);
  CountUpload(size);
}

void GuestMemory::CountUpload(uint32_t size) {
  draw_statistics_.uploaded_bytes += size;
  ++draw_statistics_.uploads;
  ++upload_count_;
}

template <typename Change>
void GuestMemory::ForPages(uint32_t address, uint32_t size, Change change) {
  // Nothing is visited for an empty range or one that starts past the end, and a range that runs
  // over the end is cut there, without address + size ever overflowing. The last byte is
  // inclusive: two bytes across a page boundary visit both pages.
  if (size == 0 || address >= kPhysicalSize) return;
  const uint32_t last = address + std::min(size, kPhysicalSize - address) - 1;
  for (uint32_t page = address >> page_size_log2(); page <= last >> page_size_log2(); ++page) change(page);
}

void GuestMemory::MarkResolved(uint32_t address, uint32_t size) {
  ForPages(address, size, [&](uint32_t page) {
    history_.MarkResolved(page);
    copy_valid_[page] = false;
  });
  MakeRangeValid(address, size, true);
}

// The GPU's copy never got what the pages held meanwhile: a locked texture's pixels, or the game's writes beside them.
void GuestMemory::UnmarkResolved(uint32_t address, uint32_t size) {
  ForPages(address, size, [&](uint32_t page) { history_.UnmarkResolved(page); });
  InvalidateRange(address, size, true);
}

// The game may have written something else, and the same again, since they were brought over.
bool GuestMemory::GpuHoldsPages(uint32_t address, uint32_t size) {
  if (IsRangeValid(address, size)) return true;
  bool holds = true;
  ForPages(address, size, [&](uint32_t page) {
    // After the first page that fails, the others are passed over without hashing them.
    holds = holds && page_hashes_[page] != 0 && HashBytes(GuestPage(page), page_size()) == page_hashes_[page];
  });
  return holds;
}

bool GuestMemory::WriteBack(uint32_t address, const void* data, uint32_t size) {
  // Compares with the room that is left, since address + size could wrap around.
  if (size == 0 || address >= kPhysicalSize || size > kPhysicalSize - address) return false;
  // Nothing to do if the GPU has what guest memory has, and that equals the data.
  if (GpuHoldsPages(address, size) && EqualMemory(memory().physical_membase() + address, data, size)) return false;
  buffer_.Upload(address, size, data);
  CountUpload(size);
  ForPages(address, size, [&](uint32_t page) {
    // The GPU now holds bytes that guest memory may not have. Without a hash or a copy the next
    // check can't find the pages unchanged, and stamp 0, which is below the first batch's number,
    // has them checked again even within the same batch.
    page_hashes_[page] = 0;
    copy_valid_[page] = false;
    batch_stamps_[page] = 0;
  });
  InvalidateRange(address, size, true);
  return true;
}

GuestMemory::DrawStatistics GuestMemory::TakeDrawStatistics() {
  DrawStatistics statistics = std::exchange(draw_statistics_, {});
  statistics.unbarriered_uploads = buffer_.TakeUnbarrieredUploads();
  return statistics;
}

GuestMemory::MirrorStatistics GuestMemory::TakeMirrorStatistics() {
  MirrorStatistics statistics = mirror_statistics_;
  // All but used_bytes starts over, as that is a peak since the beginning.
  mirror_statistics_ = {.used_bytes = statistics.used_bytes};
  // Reading and resetting in one step loses no write that is counted in between.
  statistics.cpu_invalidations = cpu_invalidations_.exchange(0, std::memory_order_relaxed);
  statistics.cpu_invalidated_pages = cpu_invalidated_pages_.exchange(0, std::memory_order_relaxed);
  return statistics;
}

}  // namespace velt_renderer
