// The launcher's main loop: it takes events, starts the game when the App asks for it, steps aside while the game
// plays, draws, and sleeps whenever it can.
#pragma once

#include <cstdint>
#include <map>

#include "launcher/app.h"
#include "launcher/shell/game_process.h"
#include "launcher/shell/last_picture.h"
#include "launcher/shell/pacing.h"
#include "launcher/shell/window.h"

namespace launcher {

class FrameLoop {
 public:
  FrameLoop(App& app, MainWindow& window);
  void Run();  // until the App asks to close

 private:
  enum class GameStep { kStarting, kHidden, kEnded };

  void Pass();
  void TakeGameInputInstaller();

  bool StartGame();  // false: its pipelines are prepared first
  GameStep FollowGame();
  void HideFromGame();
  void ComeBack();

  bool SleepWhenIdle();
  bool TakeEvents();  // true when one of them is a reason to draw
  void TakeEvent(const SDL_Event& event);
  void LogWindowEvent(const SDL_Event& event);
  void LogFirstInput(const SDL_Event& event);
  bool TogglesFullScreen(const SDL_Event& event) const;
  bool RepeatsGamesEnter(const SDL_Event& event);

  static bool OnEvent(void* loop, SDL_Event* event);
  void DrawExposed();

  void Draw();
  bool DrawFrame();  // false: it would have looked like the last one
  void Show();
  void FitScale(int32_t width, int32_t height);
  void WatchHeldButtons();
  void ReportDrawing();

  bool IsClosing() const;

  App& app_;
  MainWindow& window_;
  Pacing pacing_;
  LastPicture last_picture_;

  GameProcess game_;
  uint64_t game_started_ = 0;  // SDL's ms, as all times here
  bool hidden_ = false;        // the game's window is on screen

  uint64_t returned_ = 0;  // from the game, 0 before the first one
  bool awaits_first_input_ = false;
  bool gamepad_released_ = false;  // since the start or the return: until then it doesn't navigate
  bool held_reported_ = false;
  bool enter_held_ = false;  // since before the return: Windows repeats it here as if it were pressed anew

  float scale_ = 0;
  Page logged_page_;
  bool shown_ = false;
  bool drawing_ = false;

  // Of the last ten seconds, to tell what keeps the launcher from idling.
  uint64_t report_start_ = 0;
  uint32_t frames_ = 0;
  std::map<uint32_t, uint32_t> event_counts_;
};

}  // namespace launcher
