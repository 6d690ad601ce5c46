// How far a whammy bar is pushed that nobody has calibrated: where it rests is told from how it moves. Some rest in the
// middle of their axis like a stick, others at its low end.
#pragma once

#include <cstdint>
#include <optional>

namespace controllers {

struct WhammyHabits {
  bool guitar = false;               // a real one: its bar rests at the low end
  bool guitar_rests_unmoved = true;  // a guitar's reads 0 until it first moves
  bool gamepad_may_rest = true;      // others may rest in the middle
};

class WhammyGuess {
 public:
  float Fraction(int32_t right_x, const WhammyHabits& habits, uint64_t microseconds);  // 0 to 1

 private:
  enum class Rest { kUnknown, kCentre, kLowEnd } rest_ = Rest::kUnknown;
  bool moved_ = false;
  int32_t candidate_ = 0;
  std::optional<uint64_t> candidate_since_;
};

}  // namespace controllers
