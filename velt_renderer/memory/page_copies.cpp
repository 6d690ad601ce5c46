/*
 * Reserves address space as large as guest physical memory, so that a page's copy lies at its own
 * address, and commits it in chunks of 64 KiB as pages come to need them. Reserve has to succeed
 * before Commit is called.
 */
#include "velt_renderer/memory/page_copies.h"

#ifdef _WIN32
#include <windows.h>
#else
#include <sys/mman.h>
#endif

#include "rex/memory.h"

namespace velt_renderer {
namespace {

constexpr uint32_t kChunkSizeLog2 = 16;
constexpr uint32_t kChunkSize = 1u << kChunkSizeLog2;

#ifdef _WIN32
uint8_t* ReserveSpace(size_t size) {
  return static_cast<uint8_t*>(VirtualAlloc(nullptr, size, MEM_RESERVE, PAGE_NOACCESS));
}
bool CommitSpace(uint8_t* start, size_t size) { return VirtualAlloc(start, size, MEM_COMMIT, PAGE_READWRITE); }
// MEM_RELEASE demands a size of 0 and frees the whole reservation, while munmap needs the size.
void ReleaseSpace(uint8_t* start, size_t) { VirtualFree(start, 0, MEM_RELEASE); }
#else
uint8_t* ReserveSpace(size_t size) {
  void* space = mmap(nullptr, size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  return space == MAP_FAILED ? nullptr : static_cast<uint8_t*>(space);
}
bool CommitSpace(uint8_t* start, size_t size) { return mprotect(start, size, PROT_READ | PROT_WRITE) == 0; }
void ReleaseSpace(uint8_t* start, size_t size) { munmap(start, size); }
#endif

}  // namespace

bool PageCopies::Reserve() {
  // A second call would otherwise leak the first reservation.
  Release();
  base_ = ReserveSpace(rex::memory::kPhysicalSize);
  committed_chunks_.assign(rex::memory::kPhysicalSize >> kChunkSizeLog2, false);
  return is_reserved();
}

bool PageCopies::Commit(uint32_t address) {
  // Address 0x12345 lies in chunk 1, which commits 0x10000 to 0x1FFFF.
  const uint32_t chunk = address >> kChunkSizeLog2;
  if (committed_chunks_[chunk]) return true;
  if (!CommitSpace(base_ + (chunk << kChunkSizeLog2), kChunkSize)) {
    // One failure gives up the copies of all pages, so pointers into them are dead afterwards.
    Release();
    return false;
  }
  committed_chunks_[chunk] = true;
  committed_bytes_ += kChunkSize;
  return true;
}

void PageCopies::Release() {
  if (base_) ReleaseSpace(base_, rex::memory::kPhysicalSize);
  base_ = nullptr;
  committed_bytes_ = 0;
}

}  // namespace velt_renderer
