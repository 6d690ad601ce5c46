#include "velt_renderer/memory/map_ahead.h"

#ifdef _WIN32
#include <windows.h>
#else
#include <sys/uio.h>
#include <unistd.h>
#endif

#include <array>
#include <chrono>

#include "rex/logging.h"
#include "rex/memory.h"
#include "rex/thread.h"
#include "velt_renderer/device/elapsed_time.h"

namespace velt_renderer {
namespace {

constexpr uint32_t kBlockSize = 0x10000;
constexpr uint32_t kPageSize = 0x1000;

// Reads some of each page. False, instead of a fault, where there is no access.
bool Touch(const uint8_t* memory, size_t size) {
#ifdef _WIN32
  // ReadProcessMemory would copy it all. Under Wine it also keeps the server busy for seconds, for which every thread
  // that waits for another has to wait.
  return !IsBadReadPtr(memory, size);
#else
  std::array<uint8_t, kBlockSize> copy;
  const iovec local{copy.data(), size}, remote{const_cast<uint8_t*>(memory), size};
  return process_vm_readv(getpid(), &local, 1, &remote, 1, 0) == static_cast<ssize_t>(size);
#endif
}

void LowerPriority() {
#ifdef _WIN32
  SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_BELOW_NORMAL);
#endif
}

}  // namespace

MapAhead::MapAhead(const uint8_t* physical_memory) : thread_([=, this] { Run(physical_memory); }) {}

MapAhead::~MapAhead() {
  stop_ = true;
  thread_.join();
}

void MapAhead::Run(const uint8_t* physical_memory) {
  rex::thread::set_current_thread_name("VeltRenderer guest memory mapping");
  LowerPriority();
  const auto start = std::chrono::steady_clock::now();
  uint32_t pages_without_access = 0;
  for (uint32_t offset = 0; offset < rex::memory::kPhysicalSize && !stop_; offset += kBlockSize) {
    if (Touch(physical_memory + offset, kBlockSize)) continue;
    for (uint32_t page = 0; page < kBlockSize; page += kPageSize) {
      pages_without_access += !Touch(physical_memory + offset + page, 1);
    }
  }
  rex::log::Info("[velt_renderer] guest memory mapped ahead in {:.0f} ms ({} pages without access) (D108)",
                 MillisecondsSince(start), pages_without_access);
}

}  // namespace velt_renderer
