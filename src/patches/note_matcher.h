// The game's note-matching object: one for each player of guitar, bass or drums. Offsets of its fields.
#pragma once

#include <cstdint>

namespace quor::note_matcher {

constexpr uint32_t kClass = 0x00;          // u32
constexpr uint32_t kTrack = 0x18;          // -> the track
constexpr uint32_t kWindow = 0x24;         // f32: milliseconds before and after a note's time that count as a hit
constexpr uint32_t kActive = 0x2C;         // u8
constexpr uint32_t kSustainedNote = 0x30;  // i32: -1 for none
constexpr uint32_t kTimeOffset = 0x38;     // f32: milliseconds added to the song time
constexpr uint32_t kPlaying = 0x3D;        // u8
constexpr uint32_t kBlocked = 0x64;        // u8
constexpr uint32_t kHeldFrets = 0x94;      // u32: bit n for fret n

constexpr uint32_t kFretPlayerClass = 0x8214F57C;  // the class of guitar and bass players

// A track, and its notes of 16 bytes.
constexpr uint32_t kFirstNote = 0x08, kEndOfNotes = 0x0C;
constexpr uint32_t kNoteSize = 16;
constexpr uint32_t kNoteFrets = 0x0C;  // u8: bit n for fret n
constexpr uint32_t kNoteFlags = 0x0D;  // u8
constexpr uint8_t kMayBeHammered = 0x80;

}  // namespace quor::note_matcher
