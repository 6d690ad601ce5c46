/*
 * Asks Windows for the cycles spent so far by the process or the calling thread; a failed query
 * gives 0, as does every call on other systems.
 */
#include "velt_renderer/device/cycle_time.h"

#ifdef _WIN32
#include <windows.h>

namespace velt_renderer {

uint64_t ProcessCycleTime() {
  ULONG64 cycles = 0;
  return QueryProcessCycleTime(GetCurrentProcess(), &cycles) ? cycles : 0;
}

uint64_t ThreadCycleTime() {
  ULONG64 cycles = 0;
  return QueryThreadCycleTime(GetCurrentThread(), &cycles) ? cycles : 0;
}

}  // namespace velt_renderer

#else

namespace velt_renderer {
uint64_t ProcessCycleTime() { return 0; }
uint64_t ThreadCycleTime() { return 0; }
}  // namespace velt_renderer

#endif
