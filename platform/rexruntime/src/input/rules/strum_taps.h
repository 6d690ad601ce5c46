// Frets that strum as they are pressed. Frets pressed within a short time of each other are one chord: the game sees
// them together, with one press of the strum button. Plain C++; times are microseconds.
#pragma once

#include <cstdint>
#include <deque>

namespace rex::input {

class StrumTaps {
 public:
  struct Held {
    uint16_t buttons = 0;    // of the console's gamepad
    bool open_note = false;  // strums without a fret
  };

  void Update(uint64_t now, Held held, uint16_t frets, uint64_t chord_window);
  // The buttons that the game sees now. Every strum is seen by at least one read, and its end by another.
  uint16_t Read(uint64_t now, uint16_t strum_button);
  void Clear() { chords_.clear(); }  // what has not been seen yet stays unseen

 private:
  struct Chord {
    uint64_t pressed_at;
    uint16_t frets;
  };

  Held held_;
  uint16_t frets_ = 0;  // which buttons are frets
  uint64_t chord_window_ = 0;
  std::deque<Chord> chords_;  // not seen yet
  bool strumming_ = false;
  uint64_t strum_ends_ = 0;
  uint16_t strummed_ = 0;
};

}  // namespace rex::input
