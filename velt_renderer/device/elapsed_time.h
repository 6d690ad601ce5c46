// How long something has taken, for the log and the statistics.
#pragma once

#include <chrono>

namespace velt_renderer {

inline double MillisecondsSince(std::chrono::steady_clock::time_point start) {
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace velt_renderer
