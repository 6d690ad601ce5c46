/*
 * Tells when the display's last vertical blank was and how long its period is, from the desktop
 * compositor's timing.
 */
#include <windows.h>

#include <dwmapi.h>

#include "vertical_blank.h"

namespace rexgpu {

DisplayBlanks QueryDisplayBlanks() {
  DWM_TIMING_INFO timing{};
  timing.cbSize = sizeof timing;
  LARGE_INTEGER frequency, now;
  if (FAILED(DwmGetCompositionTimingInfo(nullptr, &timing)) || !timing.qpcRefreshPeriod ||
      !QueryPerformanceFrequency(&frequency) || !QueryPerformanceCounter(&now)) {
    return {};
  }
  const auto duration = [&](double ticks) {
    return std::chrono::nanoseconds(static_cast<int64_t>(1e9 * ticks / static_cast<double>(frequency.QuadPart)));
  };
  // The compositor counts in performance counter ticks, so the blank's age is taken off
  // BlankClock's present time; 10,000 ticks at 10 MHz are 1 ms.
  const auto since = static_cast<double>(now.QuadPart - static_cast<int64_t>(timing.qpcVBlank));
  return {BlankClock::now() - duration(since), duration(static_cast<double>(timing.qpcRefreshPeriod))};
}

}  // namespace rexgpu
