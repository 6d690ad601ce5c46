/*
 * Turns raw controller samples into the gamepad that the game reads. Update maps the newest sample
 * through the profile, then feeds its buttons to both the strum queue and the memory of short
 * presses. Read takes the buttons from just one of those two, while sticks and triggers come
 * straight from the last Update. Merge joins two devices' results, with the values of AtRest
 * telling which axes are untouched.
 */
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
  // The queue is fed in every mode so that it knows which buttons are already down. Only the
  // waiting chords are dropped here, so a fret held since before a song doesn't count as a new
  // press.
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

Gamepad AtRest(const PadProfile& profile) {
  Gamepad gamepad;
  if (profile.subtype == kSubtypeGuitar && !profile.zn3_layout) gamepad.right_x = -32768;
  return gamepad;
}

Gamepad Merge(const Reading& a, const Reading& b, uint8_t subtype) {
  const auto farther = [](int16_t x, int16_t y) { return std::abs(int{x}) >= std::abs(int{y}) ? x : y; };
  // A guitar's right axes take the larger value, since right_x can rest at -32768: of -20000 and
  // 5000 the farther from zero would be -20000, but 5000 is farther from that rest.
  const auto right = [&](int16_t x, int16_t y) { return subtype == kSubtypeGuitar ? std::max(x, y) : farther(x, y); };
  const auto merge = [&](int16_t Gamepad::*axis, auto choose) {
    const int16_t x = a.gamepad.*axis, y = b.gamepad.*axis;
    if (y == b.at_rest.*axis) return x;
    return x == a.at_rest.*axis ? y : choose(x, y);
  };
  return {.buttons = static_cast<uint16_t>(a.gamepad.buttons | b.gamepad.buttons),
          .left_trigger = std::max(a.gamepad.left_trigger, b.gamepad.left_trigger),
          .right_trigger = std::max(a.gamepad.right_trigger, b.gamepad.right_trigger),
          .left_x = merge(&Gamepad::left_x, farther),
          .left_y = merge(&Gamepad::left_y, farther),
          .right_x = merge(&Gamepad::right_x, right),
          .right_y = merge(&Gamepad::right_y, right)};
}

}  // namespace rex::input
