// Waits for an event instead of a moment: the time limit is only reached when it never comes, however busy the machine.
#pragma once

#include <chrono>
#include <thread>

template <typename Condition>
bool Eventually(Condition condition, std::chrono::seconds time_limit = std::chrono::seconds(120)) {
  for (const auto end = std::chrono::steady_clock::now() + time_limit; !condition();) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  return true;
}
