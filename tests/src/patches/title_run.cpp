// title_run FOLDER [--flag=value...]: plays a song of the built-in title from its start to its end, with a clock, a
// controller and a GPU of its own, so that two runs are the same. Writes a line for every picture, with a hash of all
// that the title holds in its memory, and then the title's counters.
//
// The build makes it twice: with the game program's patches, and without them.
#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <cstdio>

#include "platform/title/direct3d/device.h"
#include "platform/title/game/game.h"
#include "platform/title/game/song.h"
#include "platform/title/guest/kernel.h"
#include "rex/cvar.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "rex/runtime.h"
#include "rex/thread.h"
#include "src/display_refresh_rate.h"
#include "src/steady_clock.h"

using namespace title;

namespace {

// One virtual clock, run_time, moves only when the title presents a picture; the patches' clock
// and the guest's tick count are both read from it, so the speed of the machine does not enter
// into them. At each Present the title's memory is hashed, the clock moves on and the player's
// buttons are chosen, which the controller override hands out when the title asks. On the results
// screen Present tells the title to quit; main waits for the title's thread to end and only then
// reads the counters.
constexpr double kSecond = 1e9;
double rate = 60;           // pictures a second
// Kept as a double because a picture need not last a whole number of nanoseconds: at 144 a second
// it is 6,944,444.4.
double run_time = kSecond;  // in nanoseconds
uint32_t buttons = 0;
uint32_t pictures = 0;
uint32_t frets_astray = 0;  // pictures in which the guitar held other frets than the player

constexpr uint32_t kStart = 0x0010, kA = 0x1000, kStrum = 0x0002;
constexpr uint32_t kFretButtons[] = {0x1000, 0x2000, 0x8000, 0x4000, 0x0100};

// How the player takes a note; times in milliseconds.
struct Habit {
  // Counted from the note's own time, negative for early: with 105 and frets_early at 15, a note
  // at 1000 is fretted at 1090 and strummed at 1105.
  float delay = 0;
  bool strums = true;
  float second_strum = 0;  // so long after the first one; 0: none
  float wrong_fret = 0;    // held so long before the right ones come
  float frets_early = 15;  // how long before the strum the frets are held
  bool lifts = false;      // the frets, for a moment
};
constexpr Habit kSingleNotes[] = {
    {}, {.delay = -113}, {}, {.delay = 105}, {}, {.second_strum = 34}, {.delay = -40, .wrong_fret = 90}};
constexpr Habit kHammerOns[] = {{.strums = false},
                                {.strums = false, .frets_early = 118},
                                {.strums = false, .wrong_fret = 30},
                                {.delay = 130, .strums = false}};
constexpr Habit kHeldNotes[] = {{}, {.lifts = true}, {.second_strum = 300}};

// Each kind of note goes through its own list in turn, so the eighth single note gets the first
// habit again. The length is looked at before the flag 0x80, so a note with both takes a held
// note's habit.
std::vector<Habit> Habits(const Song& song) {
  std::vector<Habit> habits;
  size_t single = 0, hammered = 0, held = 0;
  for (uint32_t i = 0; i < song.guitar_track.count(); ++i) {
    const Note& note = song.guitar_notes[i];
    habits.push_back(note.length > 0     ? kHeldNotes[held++ % std::size(kHeldNotes)]
                     : note.flags & 0x80 ? kHammerOns[hammered++ % std::size(kHammerOns)]
                                         : kSingleNotes[single++ % std::size(kSingleNotes)]);
  }
  return habits;
}

// Bit 0 is the first fret: 0b101 gives 0x1000 | 0x8000 = 0x9000. Bits beyond the fifth are
// dropped, which matters when PlayGuitar shifts a chord up.
uint32_t ButtonsFor(uint32_t frets) {
  uint32_t result = 0;
  for (uint32_t fret = 0; fret < 5; ++fret) result |= frets >> fret & 1 ? kFretButtons[fret] : 0;
  return result;
}

// Works the buttons out from the song and the time alone, with nothing kept between calls: each
// note adds its strum and its frets if now falls into their windows.
uint32_t PlayGuitar(uint8_t* base, float now) {
  const Song& song = SongOf(base);
  const std::vector<Habit> habits = Habits(song);
  const auto frets_down = [&](size_t note) {
    return song.guitar_notes[note].time + habits[note].delay - habits[note].frets_early;
  };
  const auto within = [now](float start, float length) { return now >= start && now < start + length; };
  uint32_t result = 0;
  for (size_t i = 0; i < habits.size(); ++i) {
    const Note& note = song.guitar_notes[i];
    const Habit& habit = habits[i];
    const float strum = note.time + habit.delay;
    // 17 ms is just over a picture at 60 a second (16.7), so an even pace cannot step over a
    // strum. Strums are added before the frets are checked, so a second one still counts after the
    // frets were let go.
    if (habit.strums && within(strum, 17)) result |= kStrum;
    if (habit.second_strum > 0 && within(strum + habit.second_strum, 17)) result |= kStrum;
    // Held 20 ms past the note's length, but for at least 90 ms: a length of 500 gives 520, a
    // length of 0 gives 90.
    const float longest = strum + std::max<float>(note.length + 20, 90);
    // Ends when the next note's frets go down, or the frets of both would be held together.
    const float end = i + 1 < habits.size() ? std::min(longest, frets_down(i + 1)) : longest;
    if (now < frets_down(i) || now >= end || (habit.lifts && within(strum + 200, 50))) continue;
    const bool wrong = now < frets_down(i) + habit.wrong_fret;
    // The wrong fret is one higher, and the lowest in place of the highest: 2 becomes 4, 16
    // becomes 1.
    result |= ButtonsFor(wrong ? (note.frets == 16 ? 1 : note.frets << 1) : note.frets);
  }
  return result;
}

// Has to run before Play replaces the buttons, since the frets shown come from the old ones. The
// mask for 0x1F leaves out strum and start, and a song screen that has no frames yet is passed
// over.
void CompareFrets(uint8_t* base) {
  const Game& game = GameOf(base);
  if (game.screen != static_cast<uint32_t>(ScreenId::kSong) || game.screen_frames == 0) return;
  const uint32_t shown = ButtonsFor(SongOf(base).guitar.held_frets);
  frets_astray += shown != (buttons & ButtonsFor(0x1F));
}

uint32_t Play(uint8_t* base) {
  const Game& game = GameOf(base);
  // Down for one picture in 40 and up for the rest, so that each press is a new one.
  const bool presses = game.screen_frames % 40 == 20;
  switch (static_cast<ScreenId>(static_cast<uint32_t>(game.screen))) {
    case ScreenId::kSong: {
      const float time = SongOf(base).time;
      // The window is one picture long, 16.7 ms at 60 a second, so that start is not held. It
      // comes before the check of plays_by_itself, so a run on autoplay presses start, too.
      if (time > 20000 && time < 20000 + 1000 / rate) return kStart | kFretButtons[4];  // let go in the menu
      if (game.parts[0].plays_by_itself) return 0;
      return PlayGuitar(base, time + static_cast<float>(1000 / rate));  // when the game looks
    }
    case ScreenId::kTitle:
    case ScreenId::kPause:
      return presses ? kA : 0;
    default:
      return 0;
  }
}

void WriteCounters(uint8_t* base) {
  const Counters& c = CountersOf(base);
  const Song& song = SongOf(base);
  const auto hopos = std::count_if(song.guitar_notes, song.guitar_notes + song.guitar_track.count(),
                                   [](const Note& note) { return note.flags & 0x80; });
  const std::pair<const char*, double> values[] = {{"notes_hit", c.notes_hit},
                                                   {"notes_missed", c.notes_missed},
                                                   {"strums_dropped", c.strums_dropped},
                                                   {"overstrums", c.overstrums},
                                                   {"hammer_ons", c.hammer_ons},
                                                   {"hammer_ons_locked", c.hammer_ons_locked},
                                                   {"sustains_held", c.sustains_held},
                                                   {"sustains_dropped", c.sustains_dropped},
                                                   {"bass_notes_hit", c.bass_notes_hit},
                                                   {"logo_frames", c.logo_frames},
                                                   {"cinematic_frames", c.cinematic_frames},
                                                   {"frames", c.frames},
                                                   {"highway_speed", c.highway_speed},
                                                   {"highway_distance", c.highway_distance},
                                                   {"camera_y", c.camera_y},
                                                   {"stage_pictures", c.stage_pictures},
                                                   {"spark_steps", c.spark_steps},
                                                   {"clap_steps", c.clap_steps},
                                                   {"voice_high_energy", c.voice_high_energy},
                                                   {"voice_points", c.voice_points},
                                                   {"score", c.score},
                                                   {"frets_astray", frets_astray},
                                                   {"is_guitar", c.controller_symbol == TextAddress("guitar")},
                                                   {"voice_level", c.voice_level},
                                                   {"hopos", static_cast<double>(hopos)},
                                                   {"bloom", c.bloom},
                                                   {"trails", c.trails}};
  // A space parts name and value, while the lines for pictures have none; a reader can tell them
  // apart by that. Six digits are kept: 1234567 becomes 1.23457e+06.
  for (const auto& [name, value] : values) std::printf("%s %.6g\n", name, value);
}

}  // namespace

int64_t quor::SteadyNanoseconds() { return static_cast<int64_t>(run_time); }
double quor::DisplayRefreshRate(int32_t) { return 0; }
// 20 ns a tick, which makes 50 million ticks a second.
uint64_t rex::chrono::Clock::QueryGuestTickCount() { return static_cast<uint64_t>(run_time / 20); }

// Present: the end of a picture.
GUEST_OVERRIDE(82677488) {
  // The range reaches to the end of the counters, so a counter that differs changes the hash as
  // well.
  std::printf("%016llx\n", (unsigned long long)XXH3_64bits(guest::At(base, kObjects),
                                                           kCountersAddress + sizeof(Counters) - kObjects));
  const bool late = ++pictures % 100 == 0;  // now and then a picture takes longer
  run_time += kSecond / rate * (late ? 1.3 : 1);
  CompareFrets(base);
  buttons = Play(base);
  if (GameOf(base).screen == static_cast<uint32_t>(ScreenId::kResults)) GameOf(base).quits = 1;
}

// PollGpu: it has always done everything.
GUEST_OVERRIDE(826665D8) { context.r3.u64 = static_cast<uint32_t>(At<d3d::Device>(base, context.r3.u32).next_fence); }

// The controllers: a gamepad that nobody touches, and a guitar.
GUEST_OVERRIDE(829D54B4) {
  // r3 brings the number of the controller and takes the result, so it is read before it is
  // overwritten. Numbers 0 and 1 answer 0, higher ones 0x48F.
  const bool guitar = context.r3.u32 == 1;
  std::memset(guest::At(base, context.r5.u32), 0, 16);
  guest::Store<uint16_t>(base, context.r5.u32 + 4, static_cast<uint16_t>(guitar ? buttons : 0));
  guest::Store<int16_t>(base, context.r5.u32 + 12, guitar ? -32768 : 0);  // the whammy bar at rest
  context.r3.u64 = context.r3.u32 < 2 ? 0 : 0x48F;
}
GUEST_OVERRIDE(829D54C4) {
  guest::Store<uint8_t>(base, context.r5.u32 + 1, context.r3.u32 == 1 ? 6 : 1);
  context.r3.u64 = context.r3.u32 < 2 ? 0 : 0x48F;
}

GUEST_OVERRIDE(829D54E4) { context.r3.u64 = 0; }  // no sound: the mixer has threads of its own
GUEST_OVERRIDE(829D54F4) { context.r3.u64 = 0; }

int main(int argument_count, char** arguments) {
  rex::InitLoggingEarly();
  const std::vector<std::string> folders = rex::cvar::Init(argument_count, arguments);
  if (folders.size() != 1) return 2;
  // The flags can be asked for only after Init, which gives back the folder as what is left over.
  rate = rex::cvar::Query<double>("video_mode_refresh_rate");
  const std::filesystem::path user = rex::to_path(folders[0]);
  rex::Runtime runtime(rex::to_path(TITLE_ASSETS), user, "", user / "cache", "");
  rex::RuntimeConfig config;
  config.kernel_initializer = rex::kernel::InitializeKernel;
  const rex::PPCImageInfo image = {0x821D0000, 0x816778, 0x82000000, 0xB90000, kGuestFunctionTable, 0, nullptr, 0, 1};
  // A result that is not zero is a failure, and the image is loaded only if the setup succeeded.
  if (runtime.Setup(image, std::move(config)) || runtime.LoadXexImage("game:\\default.xex")) return 3;
  const auto thread = runtime.PrepareModuleLaunch();
  thread->Resume();
  thread->Wait(0, 0, 0);
  WriteCounters(runtime.memory()->virtual_membase());
  return 0;
}
