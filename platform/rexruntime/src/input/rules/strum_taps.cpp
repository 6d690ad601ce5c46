/*
 * Queues newly pressed frets as chords and plays them back one strum at a time. Update adds
 * presses to the queue; Read hides the frets still waiting, then shows a chord together with the
 * strum button once its window has passed.
 */
#include "strum_taps.h"

#include <cstddef>

namespace rex::input {
namespace {

// A game that reads its controllers more than once for a frame sees the same strum each time.
constexpr uint64_t kStrumLength = 8'000;
constexpr size_t kMostChords = 8;

}  // namespace

void StrumTaps::Update(uint64_t now, Held held, uint16_t frets, uint64_t chord_window) {
  const auto pressed = static_cast<uint16_t>(held.buttons & ~held_.buttons & frets);
  const bool open_pressed = held.open_note && !held_.open_note;
  held_ = held;
  frets_ = frets;
  chord_window_ = chord_window;
  if (!pressed && !open_pressed) return;
  // The window runs from a chord's first press and isn't extended: with 20000, presses at 0 and
  // 15000 join, and one at 25000 starts another chord. When the queue is full, a late press goes
  // into the last chord instead.
  const bool joins = !chords_.empty() && now - chords_.back().pressed_at < chord_window;
  if (!joins && chords_.size() < kMostChords) chords_.push_back({now, 0});
  chords_.back().frets |= pressed;
}

uint16_t StrumTaps::Read(uint64_t now, uint16_t strum_button) {
  const auto others = static_cast<uint16_t>(held_.buttons & ~frets_);
  if (strumming_ && now < strum_ends_) return others | strummed_ | strum_button;

  const bool released = !strumming_;
  strumming_ = false;
  uint16_t waiting = 0;
  for (const Chord& chord : chords_) waiting |= chord.frets;
  const auto shown = static_cast<uint16_t>(held_.buttons & ~waiting);
  // The first read after a strum ends comes through here without the strum button, even if another
  // chord is due, so that two strums don't merge into one long press.
  if (!released || chords_.empty() || now - chords_.front().pressed_at < chord_window_) return shown;

  const Chord chord = chords_.front();
  chords_.pop_front();
  strumming_ = true;
  strum_ends_ = now + kStrumLength;
  strummed_ = chord.frets ? static_cast<uint16_t>((shown & frets_) | chord.frets) : 0;
  return others | strummed_ | strum_button;
}

}  // namespace rex::input
