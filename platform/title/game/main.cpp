// The game's start and its main loop.
#include "platform/title/game/debug_panel.h"
#include "platform/title/game/game.h"
#include "platform/title/game/graphics.h"
#include "platform/title/game/players.h"
#include "platform/title/game/progress.h"
#include "platform/title/game/sound.h"
#include "platform/title/game/stage.h"
#include "rex/thread.h"

using namespace title;

namespace {

// The guest's ticks run at 50 MHz, so 50000 of them make one millisecond.
constexpr double kTicksInMillisecond = 50000;
constexpr float kLongestFrame = 100;  // milliseconds: a stall does not skip a part of the song

// What the time base register gives.
uint64_t Ticks() { return rex::chrono::Clock::QueryGuestTickCount(); }

void CreateGame(Frame& frame) {
  uint8_t* const base = frame.base;
  Game& game = GameOf(base);
  At<GameClock>(base, kGameClock).record = AddressOf(base, &game.clock);
  At<U32>(base, kUserInterface) = AddressOf(base, &game.interface);
  CreatePlayers(frame);
  CreateGraphics(frame);
  frame.Call(d3d::SetGamma, 1.08);  // the pictures get a little lighter
  CreateStage(frame);
  StartSound(frame);
  LoadProgress(frame);
  FindContent(frame);
}

// The clock stands still while the song is paused.
void AdvanceClock(Game& game, float milliseconds) {
  // Saved before the time moves on, so time less previous is this frame's step, and 0 while
  // paused.
  game.clock.previous = static_cast<float>(game.clock.time);
  if (game.screen != static_cast<uint32_t>(ScreenId::kPause)) game.clock.time += milliseconds;
}

void RunFrame(Frame& frame, float milliseconds) {
  Game& game = GameOf(frame.base);
  ReadController(frame);
  AdvanceClock(game, milliseconds);
  game.screen_frames += 1;
  // Unlike the song's clock, this also runs on the pause screen.
  game.screen_time += milliseconds;
  if (game.pressed & kButtonBack) {
    game.debug_panel = !game.debug_panel;
    Unlock(frame, AchievementId::kBackstage);
  }
  // The update may switch screens, so the current one is looked up again for drawing; the new
  // screen is then drawn in this same frame.
  CurrentScreen(frame.base).update(frame, milliseconds);
  BeginPicture(frame);
  ClearScreen(frame, {0, 0, 0});
  CurrentScreen(frame.base).draw(frame);
  if (game.debug_panel) DrawDebugPanel(frame);
  ShowPicture(frame);
}

}  // namespace

GUEST_FUNCTION(821D0B10) {
  Frame frame(context, base);
  CreateGame(frame);
  if (!ShowChosenPage(frame)) ShowScreen(frame, ScreenId::kLogos);
  for (uint64_t last = Ticks(); !GameOf(base).quits;) {
    const uint64_t now = Ticks();
    // A frame's step is the time since the last one began: 12,500,000 ticks are 250 ms, which is
    // cut to 100. As last becomes now, the remaining 150 ms are dropped and not made up later.
    RunFrame(frame, std::min(static_cast<float>(static_cast<double>(now - last) / kTicksInMillisecond), kLongestFrame));
    last = now;
  }
  StopSound(frame);
}
