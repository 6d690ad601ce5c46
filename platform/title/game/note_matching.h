// The guitar player's notes: what was pressed against what should have been. Times are song times in milliseconds.
#pragma once

#include <cstddef>

#include "platform/title/guest/frame.h"
#include "src/guest_functions.h"

namespace title {

enum class NoteState : uint32_t { kOpen = 0, kHit = 1, kMissed = 2 };

struct Note {
  F32 time, length;
  U32 state;
  U8 frets;  // bit n: fret n
  U8 flags;  // 0x80: may be hammered on
  U8 reserved[2];
};
static_assert(sizeof(Note) == 16 && offsetof(Note, frets) == 12);

struct NoteTrack {
  U8 reserved[8];
  U32 first, end;  // of the notes
  uint32_t count() const { return (end - first) / sizeof(Note); }
};

struct NoteMatcher {
  U32 kind;
  U8 reserved_04[0x14];
  U32 track;
  U8 reserved_1C[8];
  F32 window;  // a note counts this much before and after its time
  U8 reserved_28[4];
  U8 active;
  U8 reserved_2D[3];
  I32 sustained_note;  // -1: none
  U8 reserved_34[4];
  F32 offset;  // added to the song time
  U8 reserved_3C;
  U8 playing;
  U8 reserved_3E[0x26];
  U8 blocked;
  U8 reserved_65[0x2F];
  U32 held_frets;
  I32 waiting_note;  // strummed with the wrong frets
  I32 locked_note;   // may not be hammered on any more
  U8 reserved_A0[0x10];
  F32 waits_until;
  U8 reserved_B4[4];
  F32 leniency;
  I32 next_note;  // everything before it is decided
  U32 part;
  U32 streak;
  U32 sustain_points;  // given so far for the sustained note
  I32 hammered_note;   // hit by its fret alone, and not strummed since; -1: none
};
static_assert(offsetof(NoteMatcher, track) == 0x18 && offsetof(NoteMatcher, window) == 0x24);
static_assert(offsetof(NoteMatcher, active) == 0x2C && offsetof(NoteMatcher, sustained_note) == 0x30);
static_assert(offsetof(NoteMatcher, offset) == 0x38 && offsetof(NoteMatcher, playing) == 0x3D);
static_assert(offsetof(NoteMatcher, blocked) == 0x64 && offsetof(NoteMatcher, held_frets) == 0x94);
static_assert(offsetof(NoteMatcher, locked_note) == 0x9C && offsetof(NoteMatcher, waits_until) == 0xB0);
static_assert(offsetof(NoteMatcher, leniency) == 0xB8);

struct StrumInput {
  U8 reserved[0x78];
  F32 time;
  U32 matcher;
  F32 last_taken;
};
static_assert(offsetof(StrumInput, last_taken) == 0x80);

inline Note& NoteAt(uint8_t* base, const NoteMatcher& matcher, int32_t index) {
  return At<Note>(base, At<NoteTrack>(base, matcher.track).first + sizeof(Note) * static_cast<uint32_t>(index));
}

}  // namespace title

DECLARE_GUEST_FUNCTION(82994CC0);  // (matcher) constructs it
DECLARE_GUEST_FUNCTION(829936B8);  // (matcher, note's time, song time) gives 1 inside the hit window
DECLARE_GUEST_FUNCTION(8299AB58);  // (matcher, song time) once a frame
DECLARE_GUEST_FUNCTION(82994720);  // (matcher, song time) gives the current note, or -1
DECLARE_GUEST_FUNCTION(829940C0);  // (matcher, note) ends its sustain
DECLARE_GUEST_FUNCTION(82994060);  // (matcher) gives the note whose sustain a press ends, or -1
DECLARE_GUEST_FUNCTION(82993578);  // (matcher) ends the held sustain
DECLARE_GUEST_FUNCTION(82993938);  // (matcher) an overstrum
DECLARE_GUEST_FUNCTION(8298F928);  // (strum input) a strum
DECLARE_GUEST_FUNCTION(8299ABA0);  // (matcher, song time) a strum that was taken
DECLARE_GUEST_FUNCTION(8299B168);  // (matcher, -, note) gives how late after its time a note still counts
DECLARE_GUEST_FUNCTION(8299B1B0);  // (matcher, song time, fret, a wrong fret locks) a hammer-on attempt
DECLARE_GUEST_FUNCTION(8299B038);  // (matcher, song time, fret) a fret pressed
DECLARE_GUEST_FUNCTION(8299B0D8);  // (matcher, song time, fret) a fret released
DECLARE_GUEST_FUNCTION(8298DC88);  // (note, the note before it) whether it can be hammered on
DECLARE_GUEST_FUNCTION(8298DC00);  // the developers' setting for chords
