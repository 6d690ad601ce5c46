/*
 * Turns the right stick's x axis into a whammy fraction from 0 to 1, learning from successive
 * calls where the axis rests.
 */
#include "controllers/whammy_guess.h"

#include <algorithm>
#include <cstdlib>

namespace controllers {

float WhammyGuess::Fraction(int32_t right_x, const WhammyHabits& habits, uint64_t microseconds) {
  constexpr int32_t kStill = 1025, kNearCentre = 3277, kNearEnd = 29490;
  constexpr uint64_t kSettled = 1'000'000;
  moved_ |= right_x != 0;
  if (rest_ == Rest::kUnknown) {
    // Moving 1025 or more from the candidate restarts the wait. After a second, a candidate near
    // neither the low end nor the centre leaves the rest unknown.
    if (!candidate_since_ || std::abs(right_x - candidate_) >= kStill) {
      candidate_ = right_x;
      candidate_since_ = microseconds;
    } else if (microseconds - *candidate_since_ >= kSettled) {
      if (candidate_ < -kNearEnd) rest_ = Rest::kLowEnd;
      if (std::abs(candidate_) <= kNearCentre) rest_ = Rest::kCentre;
    }
  }
  const float from_low_end = static_cast<float>(right_x + 32768) / 65535.0f;
  // An untouched axis may report 0, which would count as half pushed.
  if (habits.guitar) return moved_ || !habits.guitar_rests_unmoved ? from_low_end : 0.0f;
  if (rest_ == Rest::kLowEnd || !habits.gamepad_may_rest) return from_low_end;
  // Either direction counts: 32767 gives (32767 - 3277) / 29490 = 1.
  return std::clamp(static_cast<float>(std::abs(right_x) - kNearCentre) / kNearEnd, 0.0f, 1.0f);
}

}  // namespace controllers
