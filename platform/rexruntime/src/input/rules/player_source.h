// One device that a player holds: its controls as they are, and what the game reads of them. Plain C++; times are
// microseconds.
#pragma once

#include "controllers/whammy_guess.h"
#include "pad_mapping.h"
#include "short_presses.h"

namespace rex::input {

struct TapRule {  // frets that strum by themselves
  uint16_t sources = 0;
  uint16_t target = 0;  // 0: none do
  uint64_t chord_window = 20'000;
};

class PlayerSource {
 public:
  void SetProfile(const PadProfile& profile, const TapRule& taps);
  const PadProfile& profile() const { return profile_; }

  void Update(uint64_t now, const PadSample& sample, bool in_song);
  Gamepad Read(uint64_t now);  // as the game has it
  Gamepad ReadPlain() const { return MapPad(sample_, profile_); }

 private:
  bool StrumsByItself() const {
    return in_song_ && profile_.subtype == kSubtypeGuitar && (profile_.zn3_layout || taps_.target);
  }

  PadProfile profile_;
  TapRule taps_;
  PadSample sample_;
  bool in_song_ = false;
  Gamepad gamepad_;  // before strums
  controllers::WhammyGuess whammy_;
  StrumTaps strums_;
  ShortPresses presses_;
};

Gamepad AtRest(const PadProfile& profile);  // as the game has it

// What a game reads of two devices of one player. Whammy bars and sticks rest at different values: an axis that is at
// rest gives way to the other device's.
struct Reading {
  Gamepad gamepad;
  Gamepad at_rest;
};
Gamepad Merge(const Reading& a, const Reading& b, uint8_t subtype);

}  // namespace rex::input
