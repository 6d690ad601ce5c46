// Threads, clocks and the guest's process-wide critical region.
#pragma once

#include <cstdint>
#include <mutex>
#include <string_view>

namespace rex::thread {
void PreciseSleep(uint64_t microseconds);
void set_current_thread_name(std::string_view name);
namespace global_critical_region {
std::recursive_mutex& mutex();
}
}  // namespace rex::thread

namespace rex::chrono {
struct Clock {
  static uint64_t QueryGuestTickCount();  // the console's time base, 50 MHz
  static uint64_t QueryHostUptimeMillis();
};
}  // namespace rex::chrono
