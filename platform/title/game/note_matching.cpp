/*
 * Judges strums, fret presses, releases and the passing of song time against a track of notes, and
 * keeps score and streak. Strums enter through 8298F928, which drops those that come too quickly
 * and passes the rest to 8299ABA0; fret changes enter through 8299B038 and 8299B0D8, which may try
 * a hammer-on in 8299B1B0. The frame function 8299AB58 pays sustains, ends waiting strums and
 * marks late notes missed. They all work on one NoteMatcher, where next_note separates the decided
 * notes from the rest and -1 means no note in the index fields. The search for the current note
 * relies on notes lying in order of time.
 */
#include "platform/title/game/note_matching.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

#include "platform/title/game/game.h"

using namespace title;

namespace {

// Milliseconds after a taken strum within which another is dropped, before StrumLimitHook has its
// say.
constexpr double kStrumLimit = 52;
constexpr float kHammerOnGap = 170;      // notes closer than this can be hammered on
constexpr double kSustainPoints = 0.06;  // for a millisecond of the song

// Only part 0 earns points and feeds the shared streak and miss counters through the helpers
// below.
bool IsGuitar(const NoteMatcher& matcher) { return matcher.part == 0; }

// A single note wants its fret to be the highest one held; a chord wants exactly its frets.
bool FretsMatch(uint32_t held, uint32_t wanted) {
  // Held 0b0110 matches the single note 0b0100, since lower frets do not matter, but held 0b0111
  // does not match the chord 0b0011.
  return std::has_single_bit(wanted) ? std::bit_floor(held) == wanted : held == wanted;
}

// Settles everything pending along with the note: a waiting strum, a lock and a hammered note are
// all cleared. next_note is left alone; 8299AB58 moves it on when it finds the note decided.
void HitNote(uint8_t* base, NoteMatcher& matcher, int32_t index) {
  Note& note = NoteAt(base, matcher, index);
  note.state = static_cast<uint32_t>(NoteState::kHit);
  matcher.locked_note = -1;
  matcher.waiting_note = matcher.hammered_note = -1;
  matcher.waits_until = 0;
  // A new hit takes the place of any sustain still running; a note without length leaves none.
  matcher.sustained_note = note.length > 0 ? index : -1;
  matcher.sustain_points = 0;
  matcher.streak += 1;
  Counters& counters = CountersOf(base);
  if (!IsGuitar(matcher)) {
    counters.bass_notes_hit += 1;
    return;
  }
  counters.notes_hit += 1;
  counters.streak = matcher.streak;
  if (matcher.streak > counters.longest_streak) counters.longest_streak = matcher.streak;
  // The streak already includes this note, so the tenth hit in a row is the first to count double,
  // and from 30 on the factor stays 4. A two-fret chord as the tenth hit gives 25 * 2 * 2 = 100.
  counters.score += 25 * std::popcount(note.frets) * std::min<uint32_t>(1 + matcher.streak / 10, 4);
}

// Many players strum every note: the strum of one that its fret has hit already comes too late to count, but it is none
// too many. It may come for as long as the fret might have. With the same frets again it may be meant for the next one.
bool TakeStrumOfHammeredNote(uint8_t* base, NoteMatcher& matcher, double now) {
  // Taking the index out at once means that one hammered note excuses one strum at most.
  const int32_t index = std::exchange(matcher.hammered_note, -1);
  if (index < 0) return false;
  const Note& note = NoteAt(base, matcher, index);
  const uint32_t held = matcher.held_frets & 0xFF;
  if (index + 1 < static_cast<int32_t>(At<NoteTrack>(base, matcher.track).count())) {
    const Note& next = NoteAt(base, matcher, index + 1);
    // With the hammered note at 1000 and the next at 1150, a strum at 1090 is nearer to the next
    // one and goes on to be judged for it.
    if (FretsMatch(held, next.frets) && next.time - now < now - note.time) return false;
  }
  return now <= note.time + matcher.window + matcher.leniency && FretsMatch(held, note.frets);
}

void MissNote(uint8_t* base, NoteMatcher& matcher, int32_t index) {
  NoteAt(base, matcher, index).state = static_cast<uint32_t>(NoteState::kMissed);
  matcher.streak = 0;
  if (!IsGuitar(matcher)) return;
  CountersOf(base).notes_missed += 1;
  CountersOf(base).streak = 0;
}

void RingOut(uint8_t* base, NoteMatcher& matcher, double now) {
  if (matcher.sustained_note < 0) return;
  const Note& sustained = NoteAt(base, matcher, matcher.sustained_note);
  if (IsGuitar(matcher)) {
    const double held = std::clamp<double>(now - sustained.time, 0, sustained.length);
    // Points are worked out from the whole time held, and only the difference is added, so
    // rounding does not pile up: 510 ms make 30 points, and if 12 were given before, 18 follow.
    // The maximum keeps the unsigned difference from wrapping when the song time steps back.
    const auto points = std::max(static_cast<uint32_t>(held * kSustainPoints), matcher.sustain_points + 0u);
    CountersOf(base).score += points - matcher.sustain_points;
    matcher.sustain_points = points;
  }
  if (now < sustained.time + sustained.length) return;
  matcher.sustained_note = -1;
  if (IsGuitar(matcher)) CountersOf(base).sustains_held += 1;
}

}  // namespace

GUEST_FUNCTION(82994CC0) {
  NoteMatcher& matcher = At<NoteMatcher>(base, context.r3.u32);
  // This zeroes the track as well, so a track must be set before the functions that look up notes
  // are called.
  std::memset(&matcher, 0, sizeof matcher);
  matcher.kind = kNoteMatcherClass;
  matcher.window = 100;
  matcher.offset = 0;
  matcher.leniency = 60;
  // 0 is a valid note index, so the zeroed fields would otherwise point at the first note.
  matcher.sustained_note = matcher.waiting_note = matcher.locked_note = matcher.hammered_note = -1;
}

GUEST_FUNCTION(829936B8) {
  const NoteMatcher& matcher = At<NoteMatcher>(base, context.r3.u32);
  // Positive is late. Both edges count as inside: with a window of 100 and no offset, a note at
  // 1000 accepts 900 to 1100. The hammer-on leniency plays no part here.
  const double lateness = matcher.offset + context.f[2] - context.f[1];
  context.r3.u64 = std::abs(lateness) <= matcher.window;
}

// Finds the first open note whose late edge has not passed. Notes already too late are skipped but
// not marked, which is left to 8299AB58. The result may still lie far ahead, so callers check the
// early edge themselves.
GUEST_FUNCTION(82994720) {
  const uint32_t address = context.r3.u32;
  const NoteMatcher& matcher = At<NoteMatcher>(base, address);
  const double now = context.f[1];
  const int32_t count = static_cast<int32_t>(At<NoteTrack>(base, matcher.track).count());
  Frame frame(context, base);
  int32_t index = matcher.next_note;
  for (; index < count; ++index) {
    const Note& note = NoteAt(base, matcher, index);
    if (note.state != static_cast<uint32_t>(NoteState::kOpen)) continue;
    frame.Call(sub_8299B168, address, 0, index);
    if (now <= note.time + frame.FloatResult()) break;
  }
  context.r3.s64 = index < count ? index : -1;
}

// The late edge: later still for a note that can be hammered on.
GUEST_FUNCTION(8299B168) {
  const NoteMatcher& matcher = At<NoteMatcher>(base, context.r3.u32);
  double window = matcher.window;
  if (NoteAt(base, matcher, context.r5.s32).flags & 0x80) {
    double f0 = matcher.leniency;
    HopoLeniencyHook2(f0);
    window += f0;
  }
  // The offset is subtracted because callers compare the plain song time with the note's time plus
  // this result. With the constructed values an ordinary note gets 100 and a hammer-on note 160.
  context.f[1] = window - matcher.offset;
}

GUEST_FUNCTION(8299AB58) {
  const uint32_t address = context.r3.u32;
  const double now = context.f[1];
  NoteMatcher& matcher = At<NoteMatcher>(base, address);
  Frame frame(context, base);
  // Comes first so that a sustain that has reached its end counts as held before a new hit
  // replaces it or an overstrum drops it.
  RingOut(base, matcher, now);
  // The right frets did not come in time, so the strum now counts as an overstrum. The note itself
  // is open to being missed again in the loop below.
  if (matcher.waiting_note >= 0 && now > matcher.waits_until) {
    matcher.waiting_note = -1;
    frame.Call(sub_82993938, address);
  }
  const int32_t count = static_cast<int32_t>(At<NoteTrack>(base, matcher.track).count());
  const bool plays_by_itself = GameOf(base).parts[matcher.part].plays_by_itself;
  for (int32_t index = matcher.next_note; index < count; ++index) {
    const Note& note = NoteAt(base, matcher, index);
    if (note.state == static_cast<uint32_t>(NoteState::kOpen)) {
      if (plays_by_itself && now >= note.time) {
        HitNote(base, matcher, index);
      } else {
        frame.Call(sub_8299B168, address, 0, index);
        // A note with a strum waiting on it is not missed before the wait ends, even past its late
        // edge.
        if (now <= note.time + frame.FloatResult() || index == matcher.waiting_note) break;
        MissNote(base, matcher, index);
      }
    }
    // Reached only for a decided note, since the loop breaks at the first one that stays open.
    if (index == matcher.next_note) matcher.next_note = index + 1;
  }
}

GUEST_FUNCTION(829940C0) {
  NoteMatcher& matcher = At<NoteMatcher>(base, context.r3.u32);
  // Ignoring any note but the sustained one keeps a repeated call from counting a second drop.
  if (matcher.sustained_note < 0 || matcher.sustained_note != context.r4.s32) return;
  matcher.sustained_note = -1;
  if (IsGuitar(matcher)) CountersOf(base).sustains_dropped += 1;
}

GUEST_FUNCTION(82994060) {
  const NoteMatcher& matcher = At<NoteMatcher>(base, context.r3.u32);
  const int32_t sustained = matcher.sustained_note;
  // While fret 2 is sustained alone, adding fret 3 ends it, as the highest fret held changes;
  // adding fret 1 does not.
  const bool goes_on = sustained < 0 || FretsMatch(matcher.held_frets & 0xFF, NoteAt(base, matcher, sustained).frets);
  context.r3.s64 = goes_on ? -1 : sustained;
}

GUEST_FUNCTION(82993578) {
  const uint32_t address = context.r3.u32;
  const NoteMatcher& matcher = At<NoteMatcher>(base, address);
  Frame frame(context, base);
  if (matcher.sustained_note >= 0) frame.Call(sub_829940C0, address, matcher.sustained_note);
}

GUEST_FUNCTION(82993938) {
  Frame frame(context, base);
  context.r31.u64 = context.r3.u32;
  // A true answer from the hook lets the sustain ring on; the streak is lost either way.
  if (!OverstrumSustainHook(context.r31)) frame.Call(sub_82993578, context.r31.u32);
  NoteMatcher& matcher = At<NoteMatcher>(base, context.r31.u32);
  matcher.streak = 0;
  CountersOf(base).overstrums += 1;
  CountersOf(base).streak = 0;
}

GUEST_FUNCTION(8298F928) {
  StrumInput& input = At<StrumInput>(base, context.r3.u32);
  Frame frame(context, base);
  double f12 = kStrumLimit;
  StrumLimitHook(f12);
  // The limit itself is still too soon: after a strum at 1000, one at 1052 is dropped. A dropped
  // strum leaves last_taken alone, so a run of them does not prolong the wait.
  if (!(input.time > static_cast<float>(input.last_taken + f12))) {
    CountersOf(base).strums_dropped += 1;
    return;
  }
  input.last_taken = input.time;
  CountersOf(base).strums_taken += 1;
  frame.Call(sub_8299ABA0, input.matcher, static_cast<double>(input.time));
}

GUEST_FUNCTION(8299ABA0) {
  const uint32_t address = context.r3.u32;
  const double now = context.f[1];
  NoteMatcher& matcher = At<NoteMatcher>(base, address);
  // Must come before the search, which would pass over the hammered note as already hit and judge
  // the strum by a later one.
  if (TakeStrumOfHammeredNote(base, matcher, now)) return;
  Frame frame(context, base);
  const int32_t index = static_cast<int32_t>(frame.Call(sub_82994720, address, now));
  const bool inside =
      index >= 0 && frame.Call(sub_829936B8, address, static_cast<double>(NoteAt(base, matcher, index).time), now);
  if (!inside) {
    frame.Call(sub_82993938, address);
  } else if (FretsMatch(matcher.held_frets & 0xFF, NoteAt(base, matcher, index).frets)) {
    HitNote(base, matcher, index);
  } else {
    // With wrong frets the strum is kept instead of punished: at 1000 with a leniency of 60 it
    // waits until 1060 for a press in 8299B038. Another wrong strum meanwhile sets a new deadline.
    double f0 = matcher.leniency;
    StrumLeniencyHook(f0);
    matcher.waits_until = static_cast<float>(f0 + now);
    matcher.waiting_note = index;
    CountersOf(base).strums_waiting += 1;
  }
}

GUEST_FUNCTION(8299B1B0) {
  const double now = context.f[1];
  const uint32_t fret = context.r5.u32;
  const bool locks = context.r6.u8 != 0;
  Frame frame(context, base);
  context.r31.u64 = context.r3.u32;
  NoteMatcher& matcher = At<NoteMatcher>(base, context.r31.u32);
  context.r30.s64 = static_cast<int32_t>(frame.Call(sub_82994720, context.r31.u32, now));
  const int32_t index = context.r30.s32;
  // Hammering on needs a running streak, so after a miss or an overstrum the next note has to be
  // strummed.
  if (index < 0 || !(NoteAt(base, matcher, index).flags & 0x80) || matcher.streak == 0) return;

  const Note& note = NoteAt(base, matcher, index);
  const double lateness = matcher.offset + now - note.time;
  double f12 = -matcher.window;
  EarlyWindowHook(f12);
  if (lateness < f12) return;
  f12 = matcher.leniency;
  HopoLeniencyHook(f12);
  if (lateness - f12 > matcher.window) return;
  if (matcher.locked_note == index) {
    // Only presses are counted as refused; releases come here with locks at 0.
    if (locks) CountersOf(base).hammer_ons_refused += 1;
    return;
  }
  const uint32_t held = matcher.held_frets & 0xFF;
  if (FretsMatch(held, note.frets)) {
    CountersOf(base).hammer_ons += 1;
    HitNote(base, matcher, index);
    // Set after HitNote, which clears it.
    matcher.hammered_note = index;
  } else if (locks && held < (2u << fret) && !(note.frets >> fret & 1)) {
    if (AntiGhostingHook()) return;
    matcher.locked_note = index;
    CountersOf(base).hammer_ons_locked += 1;
  }
}

GUEST_FUNCTION(8299B038) {
  const double now = context.f[1];
  Frame frame(context, base);
  context.r31.u64 = context.r3.u32;
  context.r30.u64 = context.r5.u32;
  NoteMatcher& matcher = At<NoteMatcher>(base, context.r31.u32);
  const uint32_t fret = context.r30.u32;
  // Updated first, because the sustain, the waiting strum and the hammer-on are all judged by the
  // frets now held.
  matcher.held_frets |= 1u << fret;
  context.r4.s64 = static_cast<int32_t>(frame.Call(sub_82994060, context.r31.u32));
  if (context.r4.s32 >= 0 && !SustainLeniencyCheckHook(context.r31, context.r30, context.r4)) {
    frame.Call(sub_829940C0, context.r31.u32, context.r4.s32);
  }
  // A waiting strum takes the press for itself: it is completed if the frets now fit, and
  // otherwise no hammer-on is tried.
  const int32_t waiting = matcher.waiting_note;
  if (waiting >= 0 && FretsMatch(matcher.held_frets & 0xFF, NoteAt(base, matcher, waiting).frets)) {
    HitNote(base, matcher, waiting);
  } else if (waiting < 0) {
    frame.Call(sub_8299B1B0, context.r31.u32, now, fret, 1);
  }
}

GUEST_FUNCTION(8299B0D8) {
  const double now = context.f[1];
  Frame frame(context, base);
  context.r31.u64 = context.r3.u32;
  NoteMatcher& matcher = At<NoteMatcher>(base, context.r31.u32);
  matcher.held_frets &= ~(1u << context.r5.u32);
  context.r11.s64 = matcher.sustained_note;
  if (context.r11.s32 >= 0) {
    const uint32_t frets = NoteAt(base, matcher, context.r11.s32).frets;
    // Only letting go of one of the note's own frets ends the sustain; releasing an extra one does
    // not.
    if ((matcher.held_frets & frets) != frets && !SustainLeniencyRecordHook(context.r31, context.r11)) {
      frame.Call(sub_829940C0, context.r31.u32, context.r11.s32);
    }
  }
  // Pulled off to a lower fret.
  const uint32_t held = matcher.held_frets & 0xFF;
  // The highest fret left stands for the pressed one: held 0b0101 gives 2. The final 0 keeps a
  // wrong pull-off from locking the note.
  if (held) frame.Call(sub_8299B1B0, context.r31.u32, now, std::bit_width(held) - 1, 0);
}

// Single notes only, unless the developers' setting says otherwise.
GUEST_FUNCTION(8298DC88) {
  // Both notes are looked up before the setting is fetched, since that overwrites r3.
  const Note& note = At<Note>(base, context.r3.u32);
  const Note& previous = At<Note>(base, context.r4.u32);
  Frame frame(context, base);
  frame.Call(sub_8298DC00);
  ChordHopoHook(context.r3);
  const bool chords = context.r3.u32 != 0;
  const bool close = note.time - previous.time <= kHammerOnGap;
  // The fret must be new: after the chord 0b0011 the note 0b0010 does not qualify. With chords
  // allowed, any change of frets is enough.
  const bool single = std::has_single_bit(note.frets) && !(previous.frets & note.frets);
  context.r3.u64 = close && (chords ? note.frets != previous.frets : single);
}

GUEST_FUNCTION(8298DC00) { context.r3.u64 = 0; }
