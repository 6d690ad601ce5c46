// The song: its notes, the guitar player's and the bass player's play, and what they sound like.
#pragma once

#include "platform/title/game/highway.h"
#include "platform/title/game/note_matching.h"
#include "platform/title/guest/memory_map.h"

namespace title {

constexpr uint32_t kMostNotes = 1024;

struct Song {
  NoteMatcher guitar, bass;
  StrumInput strum_input;
  NoteTrack guitar_track, bass_track;
  Highway highway;
  F32 time;  // in milliseconds; below 0 before the first bar
  F32 length;
  U32 sounding_note;
  U32 hammer_ons_before;
  Note guitar_notes[kMostNotes];
  Note bass_notes[kMostNotes];
};

inline Song& SongOf(uint8_t* base) { return At<Song>(base, kTracks); }

struct SongNote {
  bool sounds = false;
  float start = 0, length = 0;  // milliseconds
  float pitch = 0;              // hertz
};
SongNote GuitarNoteAt(uint8_t* base, float milliseconds);
float SingerPitch(uint8_t* base, float milliseconds);  // 0: the singer breathes

void StartSong(Frame& frame);
void PlaySong(Frame& frame, float milliseconds);  // one frame of it

}  // namespace title
