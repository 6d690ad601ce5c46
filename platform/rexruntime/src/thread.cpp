/*
 * Provides clocks, sleeping, thread names and the global lock. The clocks and PreciseSleep all
 * read the performance counter through Ticks, which scales it to the wanted unit. System functions
 * that may be absent are looked up by name at run time.
 */
#include "rex/thread.h"

#include <windows.h>
#include <winternl.h>

#include <algorithm>

#include "rex/filesystem.h"

namespace rex {
namespace {

uint64_t Ticks(uint64_t per_second) {
  static const uint64_t frequency = [] {
    LARGE_INTEGER value;
    QueryPerformanceFrequency(&value);
    return static_cast<uint64_t>(value.QuadPart);
  }();
  LARGE_INTEGER now;
  QueryPerformanceCounter(&now);
  const uint64_t count = static_cast<uint64_t>(now.QuadPart);
  // Whole seconds and the rest are scaled apart. At 10,000,000 counts a second, 25,000,000 counts
  // become 2 * 50,000,000 + 25,000,000 = 125,000,000 guest ticks. Multiplying the full count first
  // would overflow 64 bits after some ten hours.
  return count / frequency * per_second + count % frequency * per_second / frequency;
}

template <typename Function>
Function* FromModule(const wchar_t* module, const char* name) {
  return reinterpret_cast<Function*>(reinterpret_cast<void*>(GetProcAddress(GetModuleHandleW(module), name)));
}

}  // namespace

namespace thread {

using Delay = NTSTATUS WINAPI(BOOLEAN alertable, const LARGE_INTEGER* time);

void SleepRoughly(Delay* delay, uint64_t microseconds) {
  LARGE_INTEGER relative;
  // A negative time is relative, in steps of 100 nanoseconds: 100 microseconds become -1000.
  relative.QuadPart = -static_cast<int64_t>(microseconds * 10);
  delay(FALSE, &relative);
}

// How much longer than asked the system sleeps: steps of half a millisecond on most machines, far less on some.
uint64_t MeasureExcess(Delay* delay) {
  ULONG granted;
  const auto set_steps = FromModule<NTSTATUS WINAPI(ULONG, BOOLEAN, ULONG*)>(L"ntdll", "NtSetTimerResolution");
  if (set_steps) set_steps(5000, TRUE, &granted);
  uint64_t excess = UINT64_MAX;
  for (int attempt = 0; attempt < 5; ++attempt) {
    const uint64_t start = Ticks(1000000);
    SleepRoughly(delay, 100);
    // The smallest of five results counts, as other threads can lengthen a single one. The inner
    // maximum keeps the unsigned difference from wrapping.
    excess = std::min(excess, std::max<uint64_t>(Ticks(1000000) - start, 100) - 100);
  }
  return excess;
}

void PreciseSleep(uint64_t microseconds) {
  static Delay* const delay = FromModule<Delay>(L"ntdll", "NtDelayExecution");
  // Measured once, on the first call, before `end` is set. With a margin of 1000, a sleep of 3000
  // gives 2000 to the system and yields for the rest; one of 800 only yields.
  static const uint64_t margin = 2 * MeasureExcess(delay);
  const uint64_t end = Ticks(1000000) + microseconds;
  if (microseconds > margin) SleepRoughly(delay, microseconds - margin);
  while (Ticks(1000000) < end) SwitchToThread();
}

void set_current_thread_name(std::string_view name) {
  static const auto set = FromModule<HRESULT WINAPI(HANDLE, PCWSTR)>(L"kernel32", "SetThreadDescription");
  if (set) set(GetCurrentThread(), to_path(name).c_str());
}

std::recursive_mutex& global_critical_region::mutex() {
  // Never deleted, so it can still be locked while static objects are destroyed.
  static std::recursive_mutex& mutex = *new std::recursive_mutex;
  return mutex;
}

}  // namespace thread

namespace chrono {
uint64_t Clock::QueryGuestTickCount() { return Ticks(50000000); }
uint64_t Clock::QueryHostUptimeMillis() { return Ticks(1000); }
}  // namespace chrono

}  // namespace rex
