#include "player_source.h"

#include <algorithm>
#include <cstdlib>

namespace rex::input {

void PlayerSource::SetProfile(const PadProfile& profile, const TapRule& taps) {
  profile_ = profile;
  taps_ = taps;
}

void PlayerSource::Update(uint64_t now, const PadSample& sample, bool in_song) {
  const bool others = in_song != in_song_;  // buttons may mean something else from now on
  sample_ = sample;
  in_song_ = in_song;
  StrumTaps::Held held;
  if (profile_.subtype == kSubtypeGuitar && profile_.zn3_layout && in_song) {
    held = MapSongBinds(sample, profile_, &gamepad_);
  } else {
    gamepad_ = MapPad(sample, profile_);
    const controllers::WhammyHabits habits = {profile_.instrument, profile_.guitar_whammy_rest,
                                              profile_.gamepad_whammy_rest};
    const float whammy = whammy_.Fraction(sample.value(AnalogueInput::kRx), habits, now);
    if (profile_.subtype == kSubtypeGuitar && !profile_.zn3_layout) MapGuitarAxes(sample, profile_, whammy, &gamepad_);
    held = {gamepad_.buttons, false};
  }
  strums_.Update(now, held, profile_.zn3_layout ? kFrets : taps_.sources, taps_.chord_window);
  if (!StrumsByItself()) strums_.Clear();
  presses_.Update(gamepad_.buttons);
  if (StrumsByItself() || others) presses_.Clear();
}

Gamepad PlayerSource::Read(uint64_t now) {
  Gamepad gamepad = gamepad_;
  gamepad.buttons =
      StrumsByItself() ? strums_.Read(now, taps_.target ? taps_.target : uint16_t{kDpadDown}) : presses_.Read(now);
  return gamepad;
}

Gamepad Merge(const Gamepad& a, const Gamepad& b, uint8_t subtype) {
  const auto farther = [](int16_t x, int16_t y) { return std::abs(int{x}) >= std::abs(int{y}) ? x : y; };
  const auto axis = [&](int16_t x, int16_t y) { return subtype == kSubtypeGuitar ? std::max(x, y) : farther(x, y); };
  return {.buttons = static_cast<uint16_t>(a.buttons | b.buttons),
          .left_trigger = std::max(a.left_trigger, b.left_trigger),
          .right_trigger = std::max(a.right_trigger, b.right_trigger),
          .left_x = farther(a.left_x, b.left_x),
          .left_y = farther(a.left_y, b.left_y),
          .right_x = axis(a.right_x, b.right_x),
          .right_y = axis(a.right_y, b.right_y)};
}

Gamepad AtRest(uint8_t subtype, bool zn3_layout) {
  Gamepad gamepad;
  if (subtype == kSubtypeGuitar && !zn3_layout) gamepad.right_x = -32768;
  return gamepad;
}

}  // namespace rex::input
