// When the console's vertical blanks come: at a rate of their own, or with the display's.
#pragma once

#include <chrono>

namespace rexgpu {

using BlankClock = std::chrono::steady_clock;

struct DisplayBlanks {
  BlankClock::time_point any;          // one of them
  std::chrono::nanoseconds period{0};  // 0: not known
};

DisplayBlanks QueryDisplayBlanks();

// The blank that follows `previous`. It falls on one of the display's, where those come about as often.
BlankClock::time_point NextBlank(BlankClock::time_point previous, double rate, const DisplayBlanks& display);

}  // namespace rexgpu
