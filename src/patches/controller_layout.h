// Which of the game's controllers a guitar is to it, and whether fret presses may strum by themselves.
#pragma once

namespace quor {

// Tells the runtime's input to ask TapGate.
void InstallTapGate();

// Whether a song's clock runs: its time changed less than 250 ms ago. Any thread.
bool TapGate();

// At every update of a fret player, with the song time in milliseconds.
void RecordGameplayTime(double song_time);

}  // namespace quor
