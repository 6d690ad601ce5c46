/*
 * Gives the steady clock's time since its epoch in nanoseconds.
 */
#include "src/steady_clock.h"

#include <chrono>

int64_t quor::SteadyNanoseconds() {
  return std::chrono::duration_cast<std::chrono::nanoseconds>(std::chrono::steady_clock::now().time_since_epoch())
      .count();
}
