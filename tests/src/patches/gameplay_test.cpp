// Songs on the built-in title, judged by the player's rules.
#include "src/patches/gameplay.h"

#include <algorithm>

#include "platform/title/counters.h"
#include "platform/title/game/note_matching.h"
#include "platform/title/game/sound.h"
#include "tests/src/patches/guest_machine.h"

namespace {

struct TestNote {
  float time;
  // One bit for each fret: 1 is fret 0 and 0b01010 is frets 1 and 3, while Press and Release take
  // the fret's index.
  uint8_t frets;
  bool hopo = false;
  float length = 0;
};

class Gameplay : public GuestMachine {
 protected:
  // Each player number has its own slot in the first three ranges, so players in one test don't
  // share notes or state. A slot of notes is 0x100 bytes, room for 16 notes.
  static constexpr uint32_t kMatchers = 0x82B00000, kTracks = 0x82B10000, kNotes = 0x82B20000, kStrum = 0x82B30000;

  // A player of guitar with some notes.
  uint32_t Player(std::initializer_list<TestNote> notes, uint32_t number = 0) {
    const uint32_t address = kMatchers + 0x400 * number, track = kTracks + 0x10 * number,
                   first = kNotes + 0x100 * number;
    // The window is never set in this fixture, yet a test reads 100 from it right after Player:
    // that value comes from this call.
    Call(sub_82994CC0, {address});
    title::NoteMatcher& matcher = title::At<title::NoteMatcher>(base, address);
    matcher.kind = 0x8214F57C;
    matcher.track = track;
    matcher.active = matcher.playing = 1;
    matcher.streak = 1;
    Store<uint32_t>(track + 8, first);
    // The end is exclusive: two notes from 0x82B20000 end at 0x82B20020. The loop below steps by
    // the size of title::Note, which has to be the 16 bytes used here.
    Store<uint32_t>(track + 12, first + 16 * static_cast<uint32_t>(notes.size()));
    title::Note* note = &title::At<title::Note>(base, first);
    for (const TestNote& source : notes) {
      note->time = source.time;
      note->length = source.length;
      note->state = 0;
      note->frets = source.frets;
      note->flags = source.hopo ? 0x80 : 0;
      ++note;
    }
    return address;
  }
  title::NoteMatcher& Matcher(uint32_t player) { return title::At<title::NoteMatcher>(base, player); }
  title::Counters& counters() { return title::CountersOf(base); }

  void At(double song_time, PPCFunc& function, std::initializer_list<uint32_t> arguments) {
    // The time is a floating-point argument and goes in f1. Call fills only r3 and up, so it stays
    // as set here.
    context.f[1] = song_time;
    Call(function, arguments);
  }
  void Update(uint32_t player, double time) { At(time, sub_8299AB58, {player}); }
  void Press(uint32_t player, double time, uint32_t fret) { At(time, sub_8299B038, {player, 0, fret}); }
  void Release(uint32_t player, double time, uint32_t fret) { At(time, sub_8299B0D8, {player, 0, fret}); }
  void Strum(uint32_t player, float time) {
    title::StrumInput& strum = title::At<title::StrumInput>(base, kStrum);
    // All players share one strum input. Without this reset the last strum of one player would
    // count against the strum limit of the next, as when one strums at 1420 and another then
    // begins at 1000.
    if (strum.matcher != player) strum.last_taken = -10000;
    strum.matcher = player;
    strum.time = time;
    Call(sub_8298F928, {kStrum});
  }
  // Holds fret 0 for a note of a second at 1000.
  uint32_t PlayerWithSustain(uint32_t number = 0) {
    const uint32_t player = Player({{1000, 1, false, 1000}}, number);
    Press(player, 990, 0);
    Strum(player, 1000);
    EXPECT_EQ(Matcher(player).sustained_note, 0);
    return player;
  }
  bool Sustains(uint32_t player) { return Matcher(player).sustained_note >= 0; }
};

TEST_F(Gameplay, ReadsItsFlags) {
  const quor::GameplaySettings console = quor::ReadGameplaySettings();
  EXPECT_EQ(console.preset, nullptr);
  EXPECT_TRUE(console.anti_ghosting);
  // Out of range on both sides: 800 becomes 500 and -5 becomes 0, as the log line below shows.
  SetFlag("quor_hopo_leniency_ms", "800");
  SetFlag("quor_strum_leniency_ms", "-5");
  // A preset's name has to match exactly; capitals, a trailing space or an empty text give no
  // preset.
  for (const char* unknown : {"WIDE", "wide ", ""}) {
    SetFlag("quor_hit_window", unknown);
    EXPECT_EQ(quor::ReadGameplaySettings().preset, nullptr);
  }
  // Every line starts with the empty tag, so this empties the log before the settings write their
  // line.
  LogLines("");
  EXPECT_EQ(quor::GetGameplaySettings().hopo_leniency_ms, 500);
  EXPECT_EQ(LogLines("[gameplay]"),
            (std::vector<std::string>{
                "[gameplay] strum limit 52 ms (console); hit window original (100 ms early, 100 late); sustain "
                "leniency 0 ms; infinite front-end off; hammer-on lock on; strum leniency 0 ms; HOPO leniency 500 ms; "
                "overstrum keeps the sustain no; chord HOPOs off"}));
  SetFlag("quor_hit_window", "wide");
  EXPECT_EQ(quor::ReadGameplaySettings().preset->late, 130);
  EXPECT_EQ(quor::GetGameplaySettings().preset, nullptr);  // not until the next start
}

TEST_F(Gameplay, JudgesAsTheConsoleDoes) {
  const uint32_t player = Player({{1000, 1}, {2000, 1}, {3000, 2, true}, {3300, 2, true}, {4000, 1}});
  Press(player, 0, 0);
  Strum(player, 899);  // too early
  // 61 ms after the strum before, so past the limit of 52, and 40 ms before the note: a hit. The
  // next strum comes 10 ms later and is dropped, which makes it neither a hit nor an overstrum.
  Strum(player, 960);
  Strum(player, 970);  // dropped
  EXPECT_EQ(counters().notes_hit, 1u);
  EXPECT_EQ(counters().overstrums, 1u);
  EXPECT_EQ(counters().strums_dropped, 1u);
  // 101 ms after the note at 2000, one more than it may be late.
  Update(player, 2101);
  EXPECT_EQ(counters().notes_missed, 1u);
  // Puts the streak back after the miss, so that the refusal below is due to the wrong fret alone.
  Matcher(player).streak = 1;
  Press(player, 2950, 2);  // a wrong fret: the note must be strummed
  Release(player, 2960, 2);
  Press(player, 2970, 1);
  EXPECT_EQ(counters().hammer_ons, 0u);
  EXPECT_EQ(counters().hammer_ons_refused, 1u);
  Release(player, 3300, 1);
  Press(player, 3300, 1);

  const uint32_t other = PlayerWithSustain(1);
  // Without sustain leniency the release ends the sustain at once, 800 ms before the note would
  // end.
  Release(other, 1200, 0);
  EXPECT_FALSE(Sustains(other));
}

TEST_F(Gameplay, LetsPlayersStrumWhatCanBeHammeredOn) {
  const uint32_t player = Player({{1000, 1}, {1125, 2, true}, {1250, 4, true}, {2000, 1}});
  for (const uint32_t fret : {0, 1, 2}) {
    // Fret 1 goes down at 1105 and hammers on the note at 1125. The strum at 1215 finds that note
    // already hit and is forgiven.
    const float time = 1000 + 125 * static_cast<float>(fret);
    Press(player, time - 20, fret);
    Strum(player, time + 90);
  }
  EXPECT_EQ(counters().notes_hit, 3u);
  EXPECT_EQ(counters().hammer_ons, 2u);
  EXPECT_EQ(counters().overstrums, 0u);
  // 170 ms after the last note and 580 ms before the next, so it belongs to neither.
  Strum(player, 1420);
  EXPECT_EQ(counters().overstrums, 1u);

  // The same fret again: the strum is the next note's as soon as that is nearer.
  const uint32_t other = Player({{1000, 1}, {1125, 2, true}, {1250, 2}}, 1);
  Press(other, 980, 0);
  Strum(other, 1000);
  Press(other, 1120, 1);
  // 75 ms after the hammered note but 50 ms before the next, which has to be strummed. Three hits
  // take the streak from 1 to 4.
  Strum(other, 1200);
  EXPECT_EQ(Matcher(other).streak, 4u);  // it begins with 1
}

TEST_F(Gameplay, TheSoundGoesOnWithTheNotesAfterAPause) {
  title::Mixer& mixer = title::At<title::Mixer>(base, title::kMixer);
  mixer.running = 1;
  const auto hear = [&](title::Music music, float time) {
    title::PlayMusic(base, music, time);
    Call(sub_82647100, {title::kMixer});
    return static_cast<float>(mixer.heard_time);
  };
  hear(title::Music::kSong, 1000);
  EXPECT_NEAR(hear(title::Music::kSong, 1016), 1005, 1) << "it has a pace of its own";
  hear(title::Music::kNone, 1016);
  // One more step at the mixer's own pace would give about 1010; after the pause it takes the
  // song's time instead.
  EXPECT_EQ(hear(title::Music::kSong, 1049), 1049);
}

TEST_F(Gameplay, TakesEveryStrum) {
  SetFlag("quor_no_strum_limit", "true");
  const uint32_t player = Player({{1000, 1}, {1010, 1}});
  Press(player, 0, 0);
  Strum(player, 1000);
  // 10 ms after the last strum, which the console's limit of 52 ms would drop.
  Strum(player, 1010);
  EXPECT_EQ(counters().notes_hit, 2u);
  EXPECT_EQ(counters().strums_dropped, 0u);
}

TEST_F(Gameplay, HasAWindowThatIsLongerBeforeTheNote) {
  SetFlag("quor_hit_window", "nimbrell");
  uint32_t number = 0;
  const auto hits = [&](double time, bool hammered) {
    const uint32_t player = Player({{1000, 1, hammered}}, number++);
    const uint32_t before = counters().notes_hit;
    // The matcher's own window stays at 100 ms under this preset, although notes can be hit
    // earlier than that.
    EXPECT_EQ(Matcher(player).window, 100);
    // A hammered note is hit by the press itself, so the press comes at the time being tried.
    // Otherwise the fret is held from the start and only the strum's time counts.
    if (hammered) {
      Press(player, time, 0);
    } else {
      Press(player, 0, 0);
      Strum(player, static_cast<float>(time));
    }
    return counters().notes_hit - before == 1;
  };
  for (const bool hammered : {false, true}) {
    // 110 ms early is a hit and 120 ms is not; the late side still ends between 99 and 110 ms.
    EXPECT_TRUE(hits(890, hammered));
    EXPECT_FALSE(hits(880, hammered));
    EXPECT_TRUE(hits(1099, hammered));
  }
  EXPECT_FALSE(hits(1110, false));
}

TEST_F(Gameplay, WaitsForFretsAsLongAsAsked) {
  SetFlag("quor_strum_leniency_ms", "150");
  SetFlag("quor_hopo_leniency_ms", "0");
  const uint32_t player = Player({{1000, 1}});
  Strum(player, 1000);
  Update(player, 1140);
  EXPECT_EQ(counters().overstrums, 0u);
  // 145 ms after the strum, within the 150 asked for. The note is hit although the fret comes
  // after its 100 ms window, because the strum was in time.
  Press(player, 1145, 0);
  EXPECT_EQ(counters().notes_hit, 1u);

  const uint32_t late = Player({{1000, 1, true}}, 1);
  Press(late, 1110, 0);  // 60 ms would have been enough
  EXPECT_EQ(counters().notes_hit, 1u);
  Update(late, 1110);
  EXPECT_EQ(counters().notes_missed, 1u);
}

TEST_F(Gameplay, HoldsASustainOverAReleasedFret) {
  SetFlag("quor_sustain_leniency_ms", "100");
  const uint32_t player = PlayerWithSustain();
  Release(player, 1200, 0);
  EXPECT_TRUE(Sustains(player));
  Update(player, 1210);  // from here on
  // 99 ms after the update that began the count, one less than the leniency.
  Update(player, 1309);
  EXPECT_TRUE(Sustains(player));
  Press(player, 1309.5, 0);
  Update(player, 1320);
  // 290 ms after the first count began: the press at 1309.5 has ended that count, or the sustain
  // would be gone.
  Update(player, 1500);
  EXPECT_TRUE(Sustains(player));

  Release(player, 1500, 0);
  Update(player, 1510);
  // Exactly 100 ms after the update at 1510, so the limit itself is already too long.
  Update(player, 1610);
  EXPECT_FALSE(Sustains(player));
  EXPECT_EQ(counters().sustains_dropped, 1u);
}

TEST_F(Gameplay, HoldsEightSustainsAndForgetsPlayersWhoLeft) {
  SetFlag("quor_sustain_leniency_ms", "100");
  const auto held = [&](uint32_t number) {
    const uint32_t player = PlayerWithSustain(number);
    Release(player, 1200, 0);
    return Sustains(player);
  };
  for (uint32_t number = 0; number < 8; ++number) EXPECT_TRUE(held(number));
  // Eight released sustains are being held, so the ninth ends on release as it does without
  // leniency.
  EXPECT_FALSE(held(8));
  clock += 9'000'000'000;
  Update(kMatchers, 1210);  // the first one still plays
  clock += 1'500'000'000;
  // Players 1 to 7 have had no update for 10.5 seconds and give up their places; player 0 had one
  // 1.5 seconds ago and keeps its own. That leaves room for seven, numbers 9 to 15.
  for (uint32_t number = 9; number < 16; ++number) EXPECT_TRUE(held(number));
  EXPECT_FALSE(held(16));
}

TEST_F(Gameplay, CountsNotesFrettedEarly) {
  SetFlag("quor_infinite_front_end", "true");
  uint32_t number = 0;
  const auto hits = [&](uint8_t note, std::initializer_list<uint32_t> frets, bool hopo = true) {
    const uint32_t player = Player({{1000, note, hopo}}, number++), before = counters().notes_hit;
    for (const uint32_t fret : frets) Press(player, 500, fret);
    // The frets went down at 500, far too early to hit. 101 ms before the note nothing counts yet;
    // 99 ms before it, the held frets hit it without a new press.
    Update(player, 899);
    EXPECT_EQ(counters().notes_hit, before);
    Update(player, 901);
    return counters().notes_hit - before == 1;
  };
  EXPECT_TRUE(hits(0b01000, {3}));
  // A single note allows lower frets to be held but no higher ones; a chord needs exactly its own
  // frets.
  EXPECT_TRUE(hits(0b01000, {1, 3}));
  EXPECT_FALSE(hits(0b00010, {1, 3}));
  EXPECT_TRUE(hits(0b01010, {1, 3}));
  EXPECT_FALSE(hits(0b01010, {0, 1, 3}));
  EXPECT_FALSE(hits(0b01000, {3}, false));
  EXPECT_FALSE(hits(0b01000, {}));
}

TEST_F(Gameplay, ForgivesWrongFretsAndStrums) {
  SetFlag("quor_anti_ghosting", "false");
  SetFlag("quor_overstrum_keeps_sustain", "true");
  SetFlag("quor_chord_hopos", "true");
  const uint32_t player = Player({{1000, 2, true}});
  Press(player, 950, 2);
  Release(player, 960, 2);
  // No note is locked, so the right fret still hammers on after the wrong one; with anti-ghosting
  // the same order of presses is refused.
  EXPECT_EQ(Matcher(player).locked_note, -1);
  Press(player, 970, 1);
  EXPECT_EQ(counters().hammer_ons, 1u);

  const uint32_t sustaining = PlayerWithSustain(1);
  Strum(sustaining, 1300);
  EXPECT_EQ(counters().overstrums, 1u);
  EXPECT_TRUE(Sustains(sustaining));
  Matcher(sustaining).kind = 0x8214E6AC;  // not guitar or bass
  Strum(sustaining, 1400);
  EXPECT_FALSE(Sustains(sustaining));

  Player({{1000, 1}, {1100, 6}}, 2);
  // Player 2 has its notes from kNotes + 0x200. The first argument is its second note, a chord of
  // frets 1 and 2, and the second is the note before it.
  EXPECT_EQ(Call(sub_8298DC88, {kNotes + 0x210, kNotes + 0x200}), 1u);
}

}  // namespace
