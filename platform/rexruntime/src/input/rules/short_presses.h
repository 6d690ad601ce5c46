// Buttons that were let go before the game looked: it sees each of them once. Plain C++; times are microseconds.
#pragma once

#include <cstdint>

namespace rex::input {

class ShortPresses {
 public:
  void Update(uint16_t held) {
    pressed_ |= held & ~held_;
    held_ = held;
  }
  uint16_t Read(uint64_t now) {         // what is held, and what was
    constexpr uint64_t kFrame = 8'000;  // a game that looks more than once for a frame sees the same each time
    if (now >= seen_until_) {
      seen_ = static_cast<uint16_t>(pressed_ & ~held_);
      seen_until_ = seen_ ? now + kFrame : 0;
      pressed_ = 0;
    }
    return held_ | seen_;
  }
  void Clear() { pressed_ = 0; }

 private:
  uint16_t held_ = 0;
  uint16_t pressed_ = 0;  // since the game looked
  uint16_t seen_ = 0;
  uint64_t seen_until_ = 0;
};

}  // namespace rex::input
