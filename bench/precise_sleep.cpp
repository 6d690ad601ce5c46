// How far sleeps of the length that games poll with miss their time, beside the standard library's.
#include "rex/thread.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <thread>
#include <vector>

namespace {

// Takes the middle of 200 misses, so that a few wake-ups held up by a busy machine don't move the
// result as they would move a mean.
template <typename Sleep>
double MedianMiss(uint64_t microseconds, Sleep sleep) {
  std::vector<double> misses;
  for (int i = 0; i < 200; ++i) {
    const auto start = std::chrono::steady_clock::now();
    sleep(microseconds);
    const std::chrono::duration<double, std::micro> slept = std::chrono::steady_clock::now() - start;
    // Waking early counts like waking late: 850 us slept where 900 were asked for is a miss of 50,
    // not of -50.
    misses.push_back(std::abs(slept.count() - static_cast<double>(microseconds)));
  }
  std::ranges::sort(misses);
  // Index 100 of 200, the upper of the two middle values.
  return misses[misses.size() / 2];
}

}  // namespace

int main() {
  for (const uint64_t microseconds : {200, 900, 2500}) {
    const double precise = MedianMiss(microseconds, rex::thread::PreciseSleep);
    const double plain =
        MedianMiss(microseconds, [](uint64_t time) { std::this_thread::sleep_for(std::chrono::microseconds(time)); });
    std::printf("%llu us: precise misses by %.1f us, plain by %.1f us; ratio %.1f\n", microseconds, precise, plain,
                plain / precise);
  }
}
