#include "rex/thread.h"

#include <windows.h>
#include <winternl.h>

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
  return count / frequency * per_second + count % frequency * per_second / frequency;
}

template <typename Function>
Function* FromModule(const wchar_t* module, const char* name) {
  return reinterpret_cast<Function*>(reinterpret_cast<void*>(GetProcAddress(GetModuleHandleW(module), name)));
}

}  // namespace

namespace thread {

void PreciseSleep(uint64_t microseconds) {
  // The system's own delay takes steps of half a millisecond: it gets what is safely above one, turns over the rest.
  static const auto delay = FromModule<NTSTATUS WINAPI(BOOLEAN, const LARGE_INTEGER*)>(L"ntdll", "NtDelayExecution");
  static const bool fine_steps = [] {
    ULONG granted;
    const auto set = FromModule<NTSTATUS WINAPI(ULONG, BOOLEAN, ULONG*)>(L"ntdll", "NtSetTimerResolution");
    return set && set(5000, TRUE, &granted) >= 0;
  }();
  const uint64_t margin = fine_steps ? 700 : 2000;
  const uint64_t end = Ticks(1000000) + microseconds;
  if (microseconds > margin && delay) {
    LARGE_INTEGER relative;
    relative.QuadPart = -static_cast<int64_t>((microseconds - margin) * 10);
    delay(FALSE, &relative);
  }
  while (Ticks(1000000) < end) SwitchToThread();
}

void set_current_thread_name(std::string_view name) {
  static const auto set = FromModule<HRESULT WINAPI(HANDLE, PCWSTR)>(L"kernel32", "SetThreadDescription");
  if (set) set(GetCurrentThread(), to_path(name).c_str());
}

std::recursive_mutex& global_critical_region::mutex() {
  static std::recursive_mutex& mutex = *new std::recursive_mutex;
  return mutex;
}

}  // namespace thread

namespace chrono {
uint64_t Clock::QueryGuestTickCount() { return Ticks(50000000); }
uint64_t Clock::QueryHostUptimeMillis() { return Ticks(1000); }
}  // namespace chrono

}  // namespace rex
