// The part of the main loop that starts the game, hides while it plays and comes back when it ends.
#include <windows.h>

#include <SDL3/SDL.h>

#include <filesystem>

#include "launcher/controls/controllers.h"
#include "launcher/controls/game_input.h"
#include "launcher/programs.h"
#include "launcher/shell/command_line.h"
#include "launcher/shell/device.h"
#include "launcher/shell/frame_loop.h"
#include "launcher/shell/log.h"
#include "launcher/shell/messages.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "profile_store/store.h"

namespace launcher {
namespace {

constexpr DWORD kLongestSleep = 60000;  // ms; play time is counted in between

void FlushAllEvents() { SDL_FlushEvents(SDL_EVENT_FIRST, SDL_EVENT_LAST); }

void GiveControllersBack() {
  UpdateGameInputRawHint();
  SDL_InitSubSystem(SDL_INIT_GAMEPAD);
  ApplyControllerSetup();
}

}  // namespace

bool FrameLoop::StartGame() {
  window_.Remember(app_.options);
  if (!app_.options.Save()) ShowError(Fill(app_.strings[text::kOptionsNotSaved], kOptionsFileName));
  const std::wstring arguments = PassedArguments(GetCommandLineW(), std::array{std::wstring_view(L"--launcher_")});
  if (app_.PreparePipelinesFirst(arguments)) return false;

  // The game gets the controllers to itself.
  CloseControllers();
  SDL_QuitSubSystem(SDL_INIT_GAMEPAD);
  const std::filesystem::path program = std::filesystem::path(app_.exe_folder) / kGameProgramFile;
  std::error_code error;
  const bool found = std::filesystem::exists(program, error);
  if (!found) ShowError(Fill(app_.strings[text::kProgramNotFound], kGameProgramFile, kLauncherName));
  Log("Play: starting %s%s", ToUtf8(program.native()).c_str(), ToUtf8(arguments).c_str());
  if (found && game_.Start(program, arguments)) {
    Log("the game runs (process %u)", game_.id());
    game_started_ = SDL_GetTicks();
    app_.OnGameStarted();
  } else {
    Log("the game did not start");
    GiveControllersBack();
    app_.OnGameExited(0);
  }
  return true;
}

FrameLoop::GameStep FrameLoop::FollowGame() {
  app_.CountPlayTime();
  if (game_.HasEnded()) {
    ComeBack();
    return GameStep::kEnded;
  }
  if (!hidden_ && !game_.HasWindow()) return GameStep::kStarting;
  HideFromGame();
  return GameStep::kHidden;
}

// Sleeps until the game ends or a message comes; what is pressed meanwhile is meant for the game.
void FrameLoop::HideFromGame() {
  if (!hidden_) {
    Log("the game's window is on screen: the launcher hides");
    SDL_HideWindow(window_.window);
    hidden_ = true;
    // No sooner: a program that looks into every new file would keep the game from reading who plays.
    if (profile_store::Profile* const profile = app_.store.Current()) app_.store.MarkUsed(*profile);
  }
  const HANDLE process = game_.handle();
  MsgWaitForMultipleObjects(1, &process, FALSE, kLongestSleep, QS_ALLINPUT);
  SDL_PumpEvents();
  FlushAllEvents();
}

void FrameLoop::ComeBack() {
  const uint32_t code = game_.ExitCode();
  Log("the game exited (code 0x%08X) after %.1f s", code, (SDL_GetTicks() - game_started_) / 1000.0);
  game_.Close();
  GiveControllersBack();
  FlushAllEvents();
  ImGui::GetIO().ClearInputKeys();
  ImGui::GetIO().ClearInputMouse();
  app_.OnGameExited(static_cast<int32_t>(code));

  if (hidden_) {
    SDL_SetHint(SDL_HINT_WINDOW_ACTIVATE_WHEN_SHOWN, "0");
    SDL_ShowWindow(window_.window);
    SDL_ResetHint(SDL_HINT_WINDOW_ACTIVATE_WHEN_SHOWN);
  }
  window_.BringToFront();
  ui::RecreateSwapChain("back from the game");
  Log("back: %s, %s", window_.IsInFront() ? "in front" : "NOT in front (another window has it)",
      window_.Has(SDL_WINDOW_INPUT_FOCUS) ? "with the keyboard focus" : "without the keyboard focus");
  Log("controllers %s: %s", "after the game", DescribeControllers().c_str());

  returned_ = SDL_GetTicks();
  awaits_first_input_ = true;
  gamepad_released_ = held_reported_ = hidden_ = false;
  enter_held_ = GetAsyncKeyState(VK_RETURN) < 0;
  pacing_.Wake();
}

}  // namespace launcher
