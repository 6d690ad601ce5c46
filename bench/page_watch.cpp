// Watching a page of physical memory and hearing of its next write, through the one view that games use, beside the
// plain way of protecting all three views.
#include <chrono>
#include <cstdio>

#include "rex/memory.h"
#include "rex/ppc_context.h"

namespace {

constexpr uint32_t kPages = 4096;

double MicrosecondsPerPage(rex::memory::Memory& memory) {
  const auto start = std::chrono::steady_clock::now();
  for (uint32_t page = 0; page < kPages; ++page) {
    memory.EnablePhysicalMemoryAccessCallbacks(page << 12, 0x1000, true, false);
    guest::Store<uint32_t>(memory.virtual_membase(), 0xA0000000 + (page << 12), page);
  }
  return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count() / kPages;
}

}  // namespace

int main() {
  const auto memory = rex::memory::Memory::Create();
  MicrosecondsPerPage(*memory);  // first touch
  const double one_view = MicrosecondsPerPage(*memory);
  guest::Store<uint8_t>(memory->virtual_membase(), 0xC1000000, 1);
  guest::Store<uint8_t>(memory->virtual_membase(), 0xE1000000, 1);
  const double all_views = MicrosecondsPerPage(*memory);
  std::printf("a page watched and written: %.1f us; with all views protected: %.1f us; ratio %.2f\n", one_view,
              all_views, all_views / one_view);
}
