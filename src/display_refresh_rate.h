// The refresh rate of a monitor as Windows knows it.
#pragma once

#include <cstdint>

namespace quor {

// Monitors count from 1, the primary one first; a number without a monitor means the primary one. 0 Hz: not known.
double DisplayRefreshRate(int32_t monitor);

}  // namespace quor
