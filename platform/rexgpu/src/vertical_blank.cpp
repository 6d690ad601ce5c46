#include "vertical_blank.h"

#include <cmath>

namespace rexgpu {

BlankClock::time_point NextBlank(BlankClock::time_point previous, double rate, const DisplayBlanks& display) {
  using Nanoseconds = std::chrono::duration<double, std::nano>;
  constexpr double kSameRate = 0.02;
  const Nanoseconds interval(1e9 / rate), period = display.period;
  const auto after = [](BlankClock::time_point time, Nanoseconds duration) {
    return time + std::chrono::duration_cast<BlankClock::duration>(duration);
  };
  if (std::abs(period / interval - 1) > kSameRate) return after(previous, interval);
  // From the middle between two of the display's blanks, so that a measurement's error neither skips nor repeats one.
  const double number = std::round((previous - display.any) / period) + 1;
  return after(display.any, number * period);
}

}  // namespace rexgpu
