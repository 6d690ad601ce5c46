// Title, song, pause and results. Another screen is another row of kScreens.
#include <cmath>

#include "platform/title/achievements.h"
#include "platform/title/game/canvas.h"
#include "platform/title/game/game.h"
#include "platform/title/game/highway_picture.h"
#include "platform/title/game/progress.h"
#include "platform/title/game/song.h"
#include "platform/title/game/sound.h"
#include "platform/title/game/stage.h"

namespace title {
namespace {

// CurrentScreen uses the ScreenId as index here, so the rows must stand in the order of that
// enum's values.
constexpr const ScreenFunctions* kScreens[] = {&kLogosScreen, &kIntroScreen,   &kTitleScreen,  &kSongScreen,
                                               &kPauseScreen, &kResultsScreen, &kGalleryScreen};
constexpr Colour kBright = {1, 0.85f, 0.35f}, kPlain = {0.85f, 0.85f, 0.9f}, kDim = {0.5f, 0.5f, 0.6f};

// A choice with the up and down buttons, taken with A or Start. -1: not yet.
int32_t Choose(Game& game, uint32_t choices) {
  // Taking comes before moving: with A and down pressed in the same frame, the entry marked until
  // now is the one taken.
  if (game.pressed & (kButtonA | kButtonStart))
    return static_cast<int32_t>(game.menu_choice);  // a fret may strum as well
  // Adding choices before taking 1 away keeps the unsigned number from wrapping below 0: of three
  // entries, 0 goes to (0 + 3 - 1) % 3 = 2. choices must not be 0.
  if (game.pressed & kButtonUp) game.menu_choice = (game.menu_choice + choices - 1) % choices;
  if (game.pressed & kButtonDown) game.menu_choice = (game.menu_choice + 1) % choices;
  return -1;
}

// The entries are numbered from 0 in the order given, and the update functions test for these same
// numbers. A new entry therefore needs its place in the list, the count passed to Choose and the
// tests changed together.
void DrawMenu(Canvas& canvas, const Game& game, std::initializer_list<std::string_view> choices, float y) {
  uint32_t number = 0;
  for (const std::string_view choice : choices) {
    const bool chosen = number++ == game.menu_choice;
    if (chosen) canvas.Rectangle(480, y - 8, 320, 48, {1, 0.8f, 0.3f, 0.18f});
    canvas.Text(choice, 640, y, 4, chosen ? kBright : kPlain, Canvas::kCentred);
    y += 60;
  }
}

// The title screen.

void EnterTitle(Frame& frame) { ChooseLook(frame.base, StageOf(frame.base).effects, 0); }  // not a song's last one

void UpdateTitle(Frame& frame, float milliseconds) {
  Game& game = GameOf(frame.base);
  PlayMusic(frame.base, Music::kTitle, game.screen_time);
  UpdateMotion(frame, StageOf(frame.base).motion);
  (void)milliseconds;
  // Kept in a local because ShowScreen sets menu_choice back to 0; the later tests must still see
  // the entry that was taken. -1 fits none of them.
  const int32_t choice = Choose(game, 3);
  if (choice == 0) ShowScreen(frame, ScreenId::kSong);
  if (choice == 1) ShowScreen(frame, ScreenId::kGallery);
  if (choice == 2) game.quits = 1;
}

void DrawTitle(Frame& frame) {
  const Game& game = GameOf(frame.base);
  DrawStage(frame, game.screen_time, 0.8f);
  Canvas canvas(frame);
  canvas.Band(90, 130, {0, 0, 0, 0.45f});
  canvas.Text("STRINGS & LIGHTS", 640, 110, 9, kBright, Canvas::kCentred);
  canvas.Text("THE BUILT-IN TITLE", 640, 190, 2, kPlain, Canvas::kCentred);
  DrawMenu(canvas, game, {"PLAY", "GALLERY", "QUIT"}, 470);
  canvas.Text("BEST SCORE", 1240, 640, 2, kDim, Canvas::kRight);
  canvas.Text(Number(CountersOf(frame.base).best_score), 1240, 664, 3, kPlain, Canvas::kRight);
}

// The song.

void EnterSong(Frame& frame) { StartSong(frame); }

void UpdateSong(Frame& frame, float milliseconds) {
  uint8_t* const base = frame.base;
  Stage& stage = StageOf(base);
  Song& song = SongOf(base);
  // Moves the song's clock, so it comes first: look, singer and music below all work with this
  // frame's new time.
  PlaySong(frame, milliseconds);
  ChooseLook(base, stage.effects, song.time);
  UpdateMotion(frame, stage.motion);
  UpdateVocals(frame, stage.vocals, milliseconds, SingerPitch(base, song.time));
  PlayMusic(base, Music::kSong, song.time);
  NoteProgress(frame);
  // Returns so that a song ending in this very frame cannot replace the pause with the results.
  // The end is then noticed in the first frame after going on.
  if (GameOf(base).pressed & kButtonStart) return ShowScreen(frame, ScreenId::kPause);
  // The length reaches 1500 ms beyond the last bar, so the results do not cut off the final note.
  if (song.time > song.length) ShowScreen(frame, ScreenId::kResults);
}

void DrawPlayers(Canvas& canvas, const Counters& counters) {
  canvas.Text("SCORE", 60, 60, 2, kDim);
  canvas.Text(Number(counters.score), 60, 80, 5, kBright);
  canvas.Text("STREAK", 60, 140, 2, kDim);
  canvas.Text(Number(counters.streak), 60, 160, 4, kPlain);
  constexpr std::string_view kNames[] = {"GUITAR", "BASS", "VOCALS"};
  // Names, values and plays_by_itself share one index: 0 guitar, 1 bass, 2 vocals, the order of
  // the game's parts in PlaySong.
  const uint32_t values[] = {counters.notes_hit, counters.bass_notes_hit, counters.voice_points};
  for (size_t i = 0; i < std::size(kNames); ++i) {
    const float y = 60 + 36 * static_cast<float>(i);
    canvas.Text(kNames[i], 1080, y, 2, counters.plays_by_itself[i] ? kBright : kDim, Canvas::kRight);
    canvas.Text(Number(values[i]), 1220, y - 4, 3, kPlain, Canvas::kRight);
  }
  canvas.Rectangle(1100, 172, 120, 10, {0.2f, 0.2f, 0.3f, 0.8f});
  // The meter is cut at 1, or the bar would run past its 120 wide frame.
  canvas.Rectangle(1100, 172, 120 * std::min<float>(counters.voice_meter, 1), 10, {0.4f, 1, 0.6f});
  canvas.Picture(TextureId::kScope, 1092, 196, 128, 64, {});
}

void DrawSong(Frame& frame) {
  uint8_t* const base = frame.base;
  Song& song = SongOf(base);
  // The song's clock starts at -3000, so the stage gets a time that starts at 0.
  DrawStage(frame, song.time + 3000, 1);
  DrawHighway(frame, song);
  Canvas canvas(frame);
  DrawPlayers(canvas, CountersOf(base));
  // Counts down the lead-in in whole seconds, rounded up: -2400 ms shows 3 and -1 ms still shows
  // 1.
  if (song.time < 0)
    canvas.Text(Number(static_cast<int>(std::ceil(-song.time / 1000))), 640, 260, 12, kBright, Canvas::kCentred);
}

// The pause: the song's clock stands still.

void UpdatePause(Frame& frame, float) {
  Game& game = GameOf(frame.base);
  // PlaySong is not called here, so song.time keeps its value. Naming no music silences the song,
  // and the change back to kSong makes the mixer take up the song's time again.
  PlayMusic(frame.base, Music::kNone, SongOf(frame.base).time);
  UpdateMotion(frame, StageOf(frame.base).motion);
  // The pause has no enter function, so this is asked for in each paused frame.
  Unlock(frame, AchievementId::kPause);
  const int32_t choice = Choose(game, 3);
  if (choice == 0) ShowScreen(frame, ScreenId::kSong);
  // ShowScreen does not start the song anew when it comes from the pause, which is what GO ON
  // relies on. Playing again therefore needs its own StartSong.
  if (choice == 1) {
    StartSong(frame);
    ShowScreen(frame, ScreenId::kSong);
  }
  if (choice == 2) ShowScreen(frame, ScreenId::kTitle);
}

void DrawPause(Frame& frame) {
  // The song's picture is drawn first, standing still, and the band then darkens it under the
  // menu.
  DrawSong(frame);
  Canvas canvas(frame);
  canvas.Band(0, kScreenHeight, {0, 0, 0.05f, 0.6f});
  canvas.Text("PAUSE", 640, 180, 9, kBright, Canvas::kCentred);
  DrawMenu(canvas, GameOf(frame.base), {"GO ON", "AGAIN", "LEAVE"}, 340);
}

// The results.

void EnterResults(Frame& frame) { FinishSong(frame); }

void UpdateResults(Frame& frame, float) {
  Game& game = GameOf(frame.base);
  PlayMusic(frame.base, Music::kTitle, game.screen_time);
  UpdateMotion(frame, StageOf(frame.base).motion);
  // With a single entry, up and down leave the choice at 0, so the one answer besides -1 is 0.
  if (Choose(game, 1) == 0) ShowScreen(frame, ScreenId::kTitle);
}

void DrawResults(Frame& frame) {
  const Counters& counters = CountersOf(frame.base);
  DrawStage(frame, GameOf(frame.base).screen_time, 0.6f);
  Canvas canvas(frame);
  canvas.Rectangle(300, 90, 680, 540, {0, 0, 0.05f, 0.7f});
  canvas.Text("THE SONG IS OVER", 640, 120, 5, kBright, Canvas::kCentred);
  const std::pair<std::string_view, uint32_t> rows[] = {{"SCORE", counters.score},
                                                        {"NOTES HIT", counters.notes_hit},
                                                        {"NOTES MISSED", counters.notes_missed},
                                                        {"HAMMERED ON", counters.hammer_ons},
                                                        {"LONGEST STREAK", counters.longest_streak},
                                                        {"BEST SCORE", counters.best_score}};
  // Six rows 56 apart run from 210 to 490, which leaves the menu's place at 566 free. Another row
  // would reach into it.
  float y = 210;
  for (const auto& [name, value] : rows) {
    canvas.Text(name, 350, y, 3, kPlain);
    canvas.Text(Number(value), 930, y, 3, kBright, Canvas::kRight);
    y += 56;
  }
  DrawMenu(canvas, GameOf(frame.base), {"ON"}, 566);
}

}  // namespace

const ScreenFunctions kTitleScreen = {ScreenId::kTitle, TextAddress("splash_screen"), EnterTitle, UpdateTitle,
                                      DrawTitle};
// No enter function: it would also run on the way back from the pause and throw the player's
// progress away. ShowScreen decides about EnterSong itself.
const ScreenFunctions kSongScreen = {ScreenId::kSong, TextAddress("song_screen"), nullptr, UpdateSong, DrawSong};
const ScreenFunctions kPauseScreen = {ScreenId::kPause, TextAddress("pause_screen"), nullptr, UpdatePause, DrawPause};
const ScreenFunctions kResultsScreen = {ScreenId::kResults, TextAddress("results_screen"), EnterResults, UpdateResults,
                                        DrawResults};

// The index is not checked, so game.screen must hold the value of a ScreenId that has a row in
// kScreens.
const ScreenFunctions& CurrentScreen(uint8_t* base) { return *kScreens[GameOf(base).screen]; }

// Changes the screen at once, in the middle of the caller's update, and runs the new screen's
// enter function before it returns. What a caller does afterwards already happens on the new
// screen.
void ShowScreen(Frame& frame, ScreenId id) {
  uint8_t* const base = frame.base;
  Game& game = GameOf(base);
  // Read before game.screen is overwritten; the test for the pause further down depends on it.
  const ScreenId last = static_cast<ScreenId>(static_cast<uint32_t>(game.screen));
  game.screen = static_cast<uint32_t>(id);
  // Without this, LEAVE, choice 2 of the pause, would leave choice 2 marked on the title, which is
  // QUIT.
  game.screen_frames = game.menu_choice = 0;
  game.screen_time = 0;
  // The pause counts too, because it draws the song behind its menu.
  StageOf(base).panel.visible = id == ScreenId::kSong || id == ScreenId::kPause;
  game.current_screen.name = CurrentScreen(base).name;
  game.interface.screen = AddressOf(base, &game.current_screen);
  CountersOf(base).screen = static_cast<uint32_t>(id);
  // Coming from the pause, the song goes on where it stood; from any other screen it starts from
  // the lead-in.
  if (id == ScreenId::kSong && last != ScreenId::kPause) EnterSong(frame);
  if (CurrentScreen(base).enter) CurrentScreen(base).enter(frame);
}

}  // namespace title
