/*
 * Writes the song's notes from the letters in kBars, passes the controller's frets, strums and
 * whammy to the guitar's matcher, and tells what guitar and singer sound like at a given time.
 * StartSong has to run first: it fills the notes and tracks, sets up both players and puts the
 * clock at the lead-in. PlaySong then moves the clock once a frame and hands over the input before
 * it brings both matchers up to the same time. GuitarNoteAt reads those same notes, so a note's
 * state decides whether it is heard.
 */
#include "platform/title/game/song.h"

#include <algorithm>
#include <bit>
#include <string_view>

#include "platform/title/game/game.h"
#include "platform/title/game/players.h"
#include "platform/title/game/sound.h"

namespace title {
namespace {

// Four steps make a beat of 500 ms. The drums and bass in sound.cpp count beats of 0.5 s on their
// own, and SingerPitch changes every 500 ms, so another step length must be carried over to them.
constexpr float kStep = 125;  // a sixteenth
constexpr float kLeadIn = -3000;

// A bar to a line, a sixteenth to a letter: G R Y B O are the frets, digits chords, - holds the note before it.
constexpr std::string_view kBars[] = {
    "G...R...Y...R...", "G...R...Y-------", "Y...B...Y...R...", "R...Y...R-------", "G...G...R...R...",
    "Y...Y...B-------", "GRY.....YRG.....", "G...1-----..2---", "GRYB....BYRG....", "R...R...GRY.....",
    "YBO.....OBY.....", "B...3---........", "GRYR.YBY.BOB....", "G...G...12..12..", "2...2...3-------",
    "YRYR..BYBY......", "G...R...Y...B...", "O-------B---Y---", "GRYBOBYRG.......", "1...2...3...4...",
    "GRG.RYR.YBY.BOB.", "O...B...Y...R...", "4---3---2---1---", "G---------------",
};

// Bit n of frets stands for fret n, from G at bit 0 to O at bit 4. The digits are pairs of
// neighbours: 2 is 6, that is R (2) and Y (4).
struct Letter {
  char letter;
  uint8_t frets;
};
constexpr Letter kLetters[] = {{'G', 1}, {'R', 2}, {'Y', 4},  {'B', 8}, {'O', 16},
                               {'1', 3}, {'2', 6}, {'3', 12}, {'4', 24}};

// fret is the bit number used in Letter::frets and in the matcher's held_frets, not a mask.
struct FretButton {
  uint32_t button;
  uint32_t fret;
};
constexpr FretButton kFrets[] = {{0x1000, 0}, {0x2000, 1}, {0x8000, 2}, {0x4000, 3}, {0x0100, 4}};
constexpr uint32_t kStrums = 0x0001 | 0x0002;  // up and down

// Each letter moves the time on by one step, so the notes come out sorted by time, as
// GuitarNoteAt's search needs. The 24 bars of 16 letters can give 384 notes at most, within
// kMostNotes.
uint32_t WriteNotes(Note* notes) {
  uint32_t count = 0;
  float time = 0;
  for (const std::string_view bar : kBars) {
    for (const char letter : bar) {
      // The length grows to the start of the present step: a note followed by seven dashes ends up
      // with 7 * 125 = 875 ms. A dash before the first note has nothing to hold and is passed
      // over.
      if (letter == '-' && count) notes[count - 1].length = static_cast<float>(time - notes[count - 1].time);
      const auto* found = std::ranges::find(kLetters, letter, &Letter::letter);
      if (found != std::end(kLetters)) {
        Note& note = notes[count++];
        // Clears the state and flags that an earlier run of the song left in this place.
        std::memset(&note, 0, sizeof note);
        note.time = time;
        note.frets = found->frets;
      }
      time += kStep;
    }
  }
  return count;
}

void ConstructPlayer(Frame& frame, NoteMatcher& matcher, NoteTrack& track, Note* notes, uint32_t count, uint32_t part) {
  uint8_t* const base = frame.base;
  track.first = AddressOf(base, notes);
  // Points just past the last note, as a guest address.
  track.end = track.first + count * sizeof(Note);
  // Comes before the fields are set, so that the values below are the ones that stay.
  frame.Call(sub_82994CC0, AddressOf(base, &matcher));
  matcher.kind = kFretPlayerClass;
  matcher.track = AddressOf(base, &track);
  matcher.part = part;
  matcher.active = matcher.playing = 1;
  // Begins at 1 because a note is judged against the one before it. The first note keeps the flags
  // 0 from its clearing.
  for (uint32_t i = 1; i < count; ++i) {
    const bool hammer_on = frame.Call(sub_8298DC88, AddressOf(base, &notes[i]), AddressOf(base, &notes[i - 1]));
    notes[i].flags = hammer_on ? 0x80 : 0;
  }
}

// Compares the buttons with the frets the matcher believes held, passes on the differences, and
// then strums if there is reason to. The frets go first so that a strum in the same frame meets
// the new fingering.
void ReadFrets(Frame& frame, Song& song, double now) {
  uint8_t* const base = frame.base;
  const Game& game = GameOf(base);
  Frame inner(frame.context, frame.base, 16);
  inner.Call(sub_8225C6B8, inner.Local());
  const uint32_t type = inner.LocalAs<U32>();
  CountersOf(base).controller_symbol = type;
  const bool frets_strum = type != TextAddress("guitar");  // a controller without a strum bar

  const uint32_t matcher = AddressOf(base, &song.guitar);
  bool strums = game.pressed & kStrums;
  const uint32_t hits = CountersOf(base).notes_hit;
  for (const FretButton& fret : kFrets) {  // some were pressed or let go in a menu
    const bool held = game.buttons & fret.button, was_held = song.guitar.held_frets >> fret.fret & 1;
    if (was_held && !held) inner.Call(sub_8299B0D8, matcher, now, fret.fret);
    if (!held || was_held) continue;
    inner.Call(sub_8299B038, matcher, now, fret.fret);
    // Asks for pressed, not held: a fret held down since a menu is handed to the matcher but does
    // not strum.
    strums |= frets_strum && (game.pressed & fret.button);
  }
  // More hits than before the loop mean that a fret alone took a note. Where frets strum, the same
  // press must not strum on top of that; with a strum bar the strum is a movement of its own and
  // still counts.
  const bool hammered = CountersOf(base).notes_hit != hits;
  if (!strums || (frets_strum && hammered)) return;
  const uint32_t overstrums = CountersOf(base).overstrums;
  song.strum_input.time = static_cast<float>(now);
  inner.Call(sub_8298F928, AddressOf(base, &song.strum_input));
  if (CountersOf(base).overstrums != overstrums) PlayClick(base);
}

void ReadWhammy(Frame& frame) {
  const Game& game = GameOf(frame.base);
  Frame inner(frame.context, frame.base, sizeof(ControllerState));
  ControllerState& state = inner.LocalAs<ControllerState>();
  state.first_x = state.first_y = state.second_x = state.second_y = 0;
  // Uses the symbol that ReadFrets stored, so ReadFrets has to run earlier in the frame.
  if (CountersOf(frame.base).controller_symbol == TextAddress("guitar")) {  // its bar rests at the axis's low end
    // Maps the whole axis to 0 to 1: -32768 gives 0, the bar at rest, and 32767 gives 1.
    state.first_y = static_cast<float>(game.whammy_x + 32768) / 65535;
  } else {
    state.second_x = static_cast<float>(game.whammy_x) / 32767;
    state.second_y = static_cast<float>(game.whammy_y) / 32767;
  }
  inner.Call(sub_829978C8, inner.Local());
  CountersOf(frame.base).whammy = static_cast<float>(inner.FloatResult());
}

}  // namespace

void StartSong(Frame& frame) {
  uint8_t* const base = frame.base;
  Song& song = SongOf(base);
  const uint32_t count = WriteNotes(song.guitar_notes);
  uint32_t bass_count = 0;  // the bass plays on the first and third beat
  // Eight steps are 1000 ms, so 24 bars of 2000 ms get 48 bass notes.
  for (float time = 0; time < static_cast<float>(std::size(kBars)) * 16 * kStep; time += 8 * kStep) {
    Note& note = song.bass_notes[bass_count++];
    std::memset(&note, 0, sizeof note);
    note.time = time;
    note.frets = 1;
  }
  // Needs the finished notes, since it compares neighbours to mark the hammer-ons.
  ConstructPlayer(frame, song.guitar, song.guitar_track, song.guitar_notes, count, 0);
  ConstructPlayer(frame, song.bass, song.bass_track, song.bass_notes, bass_count, 1);
  std::memset(&song.strum_input, 0, sizeof song.strum_input);
  song.strum_input.matcher = AddressOf(base, &song.guitar);
  // A second before the clock's start. The 0 left by the clearing would lie ahead of every time in
  // the lead-in.
  song.strum_input.last_taken = kLeadIn - 1000;
  song.time = kLeadIn;
  // 24 * 16 * 125 + 1500 = 49500 ms.
  song.length = static_cast<float>(std::size(kBars)) * 16 * kStep + 1500;
  song.sounding_note = 0;
  SetUpHighway(frame, song.highway);

  Counters& counters = CountersOf(base);
  // best_score is not in this list and so outlasts a new start.
  for (U32* counter : {&counters.notes_hit, &counters.notes_missed, &counters.overstrums, &counters.hammer_ons,
                       &counters.score, &counters.streak, &counters.longest_streak, &counters.bass_notes_hit,
                       &counters.voice_points, &counters.sustains_held, &counters.sustains_dropped}) {
    *counter = 0;
  }
}

void PlaySong(Frame& frame, float milliseconds) {
  uint8_t* const base = frame.base;
  Song& song = SongOf(base);
  Game& game = GameOf(base);
  const bool rolls_in = song.time < 0;
  song.time += milliseconds;
  // True in the one frame where the clock passes 0, so the call is made once per run of the song.
  if (rolls_in && song.time >= 0) frame.Call(sub_826048F0, AddressOf(base, &song.highway.owner));
  const double now = song.time;
  frame.Call(sub_822939F0, AddressOf(base, &game.parts[0]));
  frame.Call(sub_822939F0, AddressOf(base, &game.parts[1]));
  frame.Call(sub_8228AFA0, AddressOf(base, &game.parts[2]));
  Counters& counters = CountersOf(base);
  for (uint32_t i = 0; i < kPlayers; ++i) counters.plays_by_itself[i] = game.parts[i].plays_by_itself;

  // Input goes in before the matchers are brought up to the same time, so a strum in this frame is
  // handed over before they move on.
  ReadFrets(frame, song, now);
  ReadWhammy(frame);
  frame.Call(sub_8299AB58, AddressOf(base, &song.guitar), now);
  frame.Call(sub_8299AB58, AddressOf(base, &song.bass), now);
  counters.song_time = static_cast<float>(song.time);
  counters.highway_speed = static_cast<float>(song.highway.track.speed);
  counters.highway_distance = static_cast<float>(song.highway.track.length);
}

SongNote GuitarNoteAt(uint8_t* base, float milliseconds) {
  const Song& song = SongOf(base);
  const uint32_t count = song.guitar_track.count();
  // Notes per fret: a scale without half tones, and its octave with the song's second half.
  constexpr float kScale[] = {220, 261.63f, 293.66f, 329.63f, 392};
  const Note* const first = song.guitar_notes;
  // A binary search for the first note that begins later; the one before it is the latest begun.
  // If there is none, as in the lead-in, the empty answer does not sound.
  const Note* const next =
      std::partition_point(first, first + count, [&](const Note& note) { return note.time <= milliseconds; });
  if (next == first) return {};
  const Note& note = next[-1];
  const float octave = milliseconds > song.length / 2 ? 2 : 1;
  // Notes without a dash have length 0 and get 180 ms. The lowest fret gives the pitch: chord 2 is
  // 6, lowest bit 1, so 261.63. The added 16 keeps the index within kScale even for a note without
  // frets.
  return {note.state == static_cast<uint32_t>(NoteState::kHit), note.time, std::max<float>(note.length, 180),
          kScale[std::countr_zero(static_cast<uint32_t>(note.frets | 16u))] * octave};
}

float SingerPitch(uint8_t*, float milliseconds) {
  constexpr float kPhrase[] = {220, 220, 261.63f, 246.94f, 220, 196, 220, 0};
  // Eight steps of 500 ms repeat every 4 seconds: 3700 ms is step 7, the breath, and 4100 ms is
  // step 0 again.
  return milliseconds < 0 ? 0 : kPhrase[static_cast<size_t>(milliseconds / 500) % std::size(kPhrase)];
}

}  // namespace title
