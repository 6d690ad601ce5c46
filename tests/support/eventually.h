// Waits for an event instead of a moment.
#pragma once

#include <chrono>
#include <thread>

// Only reached when the event never comes, however busy the machine.
constexpr std::chrono::minutes kVeryLong(5);

template <typename Condition>
bool Eventually(Condition condition, std::chrono::seconds time_limit = kVeryLong) {
  for (const auto end = std::chrono::steady_clock::now() + time_limit; !condition();) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  return true;
}
