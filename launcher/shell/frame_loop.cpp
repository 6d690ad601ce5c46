/*
 * Runs the launcher's main loop: it takes SDL's events, decides whether a picture is due, lets the
 * App build it with Dear ImGui, and presents it when it differs from the last one. Run repeats
 * Pass until a request to close may be granted. The same loop follows the game while that runs,
 * and events then get no further than the controller setup and the log. Pictures are also drawn
 * from within SDL, by an event watch, and drawing_ keeps one from beginning inside another.
 * gamepad_released_ keeps a button that is still held from navigating until all have been let go.
 */
#include "launcher/shell/frame_loop.h"

#include <SDL3/SDL.h>
#include <imgui_impl_dx11.h>
#include <imgui_impl_sdl3.h>

#include <algorithm>
#include <cmath>

#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/controls/game_input.h"
#include "launcher/shell/device.h"
#include "launcher/shell/log.h"
#include "launcher/shell/watchdog.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

constexpr int32_t kMinimizedWait = 100;         // ms
constexpr uint64_t kHeldButtonPatience = 3000;  // ms
constexpr uint64_t kReportPeriod = 10000;       // ms
// Within kReportPeriod: 300 in 10 s are 30 a second.
constexpr uint32_t kFramesOfABusyPeriod = 300;

// The triggers, the clicks of the sticks and the right stick are missing here, so holding one of
// them doesn't keep the loop from sleeping.
constexpr ImGuiKey kNavigationKeys[] = {
    ImGuiKey_GamepadDpadUp,   ImGuiKey_GamepadDpadDown,   ImGuiKey_GamepadDpadLeft,   ImGuiKey_GamepadDpadRight,
    ImGuiKey_GamepadFaceDown, ImGuiKey_GamepadFaceRight,  ImGuiKey_GamepadFaceLeft,   ImGuiKey_GamepadFaceUp,
    ImGuiKey_GamepadL1,       ImGuiKey_GamepadR1,         ImGuiKey_GamepadStart,      ImGuiKey_GamepadBack,
    ImGuiKey_GamepadLStickUp, ImGuiKey_GamepadLStickDown, ImGuiKey_GamepadLStickLeft, ImGuiKey_GamepadLStickRight};

bool IsNavigationInputHeld() {
  return std::ranges::any_of(kNavigationKeys, [](ImGuiKey key) { return ImGui::IsKeyDown(key); });
}

// Of the display that the window is on, in ms.
int32_t DisplayPeriod(SDL_Window* window) {
  const SDL_DisplayMode* const mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(window));
  // Rounded down: 144 Hz gives 6 ms. Without a known rate it is 16 ms, about 60 Hz.
  return mode && mode->refresh_rate > 0 ? static_cast<int32_t>(1000 / mode->refresh_rate) : 16;
}

// As long as presenting would have taken. Only a press ends it at once: a mouse reports its way a thousand times a
// second, and the sticks of some controllers never rest.
void WaitForNextFrame(SDL_Window* window) {
  constexpr SDL_EventType kPresses[] = {SDL_EVENT_KEY_DOWN,          SDL_EVENT_KEY_UP,
                                        SDL_EVENT_MOUSE_BUTTON_DOWN, SDL_EVENT_MOUSE_BUTTON_UP,
                                        SDL_EVENT_MOUSE_WHEEL,       SDL_EVENT_GAMEPAD_BUTTON_DOWN,
                                        SDL_EVENT_GAMEPAD_BUTTON_UP};
  const int32_t period = DisplayPeriod(window);
  const uint64_t end = SDL_GetTicks() + period;
  // Without a place to put it, SDL leaves the event in the queue, where TakeEvents finds it.
  SDL_WaitEventTimeout(nullptr, period);
  const uint64_t now = SDL_GetTicks();
  // Woken by something other than a press, it sleeps out the rest: after 4 of 16 ms, another 12.
  if (now < end && std::ranges::none_of(kPresses, SDL_HasEvent)) SDL_Delay(static_cast<uint32_t>(end - now));
}

std::string HeldGamepadKeys() {
  std::string names;
  // Relies on the order of Dear ImGui's enum: the buttons lie between these two, and the
  // directions of the sticks come after them.
  for (int key = ImGuiKey_GamepadStart; key <= ImGuiKey_GamepadR3; ++key) {
    if (!ImGui::IsKeyDown(ImGuiKey(key))) continue;
    (names += names.empty() ? "" : ", ") += ImGui::GetKeyName(ImGuiKey(key));
  }
  return names;
}

}  // namespace

FrameLoop::FrameLoop(App& app, MainWindow& window) : app_(app), window_(window), logged_page_(kNoPage) {}

void FrameLoop::Run() {
  // The watch holds a bare pointer to this loop, so it must be gone before the loop is.
  SDL_AddEventWatch(OnEvent, this);
  while (!IsClosing()) Pass();
  SDL_RemoveEventWatch(OnEvent, this);
}

// While the player drags or resizes the window, Windows keeps the program in a loop of its own until the mouse button
// is let go. SDL says there, many times a second, that the window needs its picture: the launcher draws, and shows that
// it lives. The events themselves wait in SDL's queue.
bool FrameLoop::OnEvent(void* loop, SDL_Event* event) {
  if (event->type == SDL_EVENT_WINDOW_EXPOSED) static_cast<FrameLoop*>(loop)->DrawExposed();
  return true;
}

void FrameLoop::DrawExposed() {
  // Dear ImGui can't begin a frame within a frame, and showing the window in Show may itself bring
  // such an event. Before the first picture the window stays as it is: Show is what brings it up.
  if (drawing_ || hidden_ || !shown_ || window_.Has(SDL_WINDOW_MINIMIZED)) return;
  MainLoopHeartbeat();
  // The window needs its picture again even if nothing in it has changed.
  last_picture_.Forget();
  // WatchHeldButtons, called in DrawFrame, may set this from a state of the controller that is out
  // of date. The old value is put back, and the next regular frame decides.
  const bool released = gamepad_released_;
  DrawFrame();
  gamepad_released_ = released;  // SDL takes the windows' messages before it looks at the controllers
}

// While the game runs nothing closes the launcher: the game would end with it.
bool FrameLoop::IsClosing() const {
  return !app_.game_running && (app_.request == kClose || app_.request == kCloseForNewVersion);
}

// One turn of the loop: start or follow the game, sleep if idle, take the events, draw if it is
// time. A return ends just this turn; Run then asks IsClosing and calls again.
void FrameLoop::Pass() {
  MainLoopHeartbeat();
  SetModalShown(app_.game_running);
  if (!app_.game_running) TakeGameInputInstaller();
  if (app_.MayStartGame() && !StartGame()) return;

  bool may_sleep = true;
  if (app_.game_running) {
    // A hidden launcher neither takes events nor draws. It may sleep while the game is starting,
    // but not in the other steps.
    const GameStep step = FollowGame();
    if (step == GameStep::kHidden) return;
    may_sleep = step == GameStep::kStarting;
  }
  const bool slept = may_sleep && SleepWhenIdle();
  const bool activity = TakeEvents();
  pacing_.EndEvents(activity);
  // A start or an end that the events asked for comes before another picture: the next turn starts
  // the game, or Run leaves its loop.
  if (app_.MayStartGame() || IsClosing()) return;
  if (!pacing_.IsTimeToDraw(slept, activity, SDL_GetTicks())) return;
  if (window_.Has(SDL_WINDOW_MINIMIZED)) {
    app_.StopMicMeter();  // nobody would take what it records
    SDL_WaitEventTimeout(nullptr, kMinimizedWait);
    return;
  }
  Draw();
}

// The order matters: the controllers are closed before SDL's gamepad part ends, and GameInput and
// the hint are renewed before it begins again, because SDL opens its drivers at that moment. Pass
// calls this only without a game running, as all controllers are gone for a while.
void FrameLoop::TakeGameInputInstaller() {
  if (!PollGameInputInstaller()) return;
  CloseControllers();
  SDL_QuitSubSystem(SDL_INIT_GAMEPAD);
  RestartGameInput();
  UpdateGameInputRawHint();
  SDL_InitSubSystem(SDL_INIT_GAMEPAD);
  ApplyControllerSetup();
  Log("controllers %s: %s", "after GameInput's installer", DescribeControllers().c_str());
}

bool FrameLoop::SleepWhenIdle() {
  // A held button sends no new events, yet Dear ImGui needs frames to repeat its move.
  if (!pacing_.MaySleep() || app_.IsBusy() || IsNavigationInputHeld()) return false;
  SDL_WaitEventTimeout(nullptr, kIdleWait);
  return true;
}

// Empties the queue and tells whether anything in it calls for a picture. Events that don't are
// still handled.
bool FrameLoop::TakeEvents() {
  bool activity = false;
  for (SDL_Event event; SDL_PollEvent(&event);) {
    ++event_counts_[event.type];
    // On the Controls page bars show how far the whammy bar and the tilt are.
    const bool moves_bars = event.type == SDL_EVENT_GAMEPAD_UPDATE_COMPLETE && app_.page == kControlsPage;
    if (pacing_.IsActivity(event) || moves_bars) activity = true;
    TakeEvent(event);
    // What is left in the queue no longer matters once the launcher closes.
    if (IsClosing()) break;
  }
  return activity;
}

void FrameLoop::TakeEvent(const SDL_Event& event) {
  // After a change to the window its content may be lost, so the next picture mustn't be held back
  // for being the same.
  if (event.type >= SDL_EVENT_WINDOW_FIRST && event.type <= SDL_EVENT_WINDOW_LAST) last_picture_.Forget();
  if (event.type == SDL_EVENT_GAMEPAD_ADDED || event.type == SDL_EVENT_GAMEPAD_REMOVED ||
      event.type == SDL_EVENT_JOYSTICK_ADDED) {
    ApplyControllerSetup();
    SDL_UpdateGamepads();       // asks a new one what it holds:
    gamepad_released_ = false;  // the button that woke it is no choice
  }
  LogWindowEvent(event);
  // Everything below acts on the launcher itself, which must not react to what the player does in
  // the game.
  if (app_.game_running) return;

  // Comes before LogFirstInput, or the Enter still held from the game would pass for the first
  // input after it.
  if (RepeatsGamesEnter(event)) return;
  LogFirstInput(event);
  const bool closed =
      event.type == SDL_EVENT_WINDOW_CLOSE_REQUESTED && event.window.windowID == SDL_GetWindowID(window_.window);
  if (closed || event.type == SDL_EVENT_QUIT) {
    Log("closing: %s", closed ? "the window was closed" : "Windows asked");
    app_.request = kClose;
  } else if (TogglesFullScreen(event)) {
    // Asked before HandleEvent and Dear ImGui, so that the Enter of Alt+Enter doesn't also press
    // what has the focus.
    window_.ToggleFullScreen(app_.options);
  } else if (!app_.HandleEvent(event)) {
    ImGui_ImplSDL3_ProcessEvent(&event);
  }
}

bool FrameLoop::TogglesFullScreen(const SDL_Event& event) const {
  // A held key would switch back and forth, and during an assignment F11 is a key like any other.
  if (event.type != SDL_EVENT_KEY_DOWN || event.key.repeat || app_.controls.Capturing()) return false;
  return event.key.key == SDLK_F11 || (event.key.key == SDLK_RETURN && event.key.mod & SDL_KMOD_ALT);
}

// Swallows the repeats of an Enter that is still down from the game. While enter_held_ is set,
// each further press of Enter is dropped. Its release, or any other key, clears the flag and goes
// through. The flag can only be cleared here, never set.
bool FrameLoop::RepeatsGamesEnter(const SDL_Event& event) {
  if (event.type != SDL_EVENT_KEY_DOWN && event.type != SDL_EVENT_KEY_UP) return false;
  const bool enter = event.key.key == SDLK_RETURN || event.key.key == SDLK_KP_ENTER;
  enter_held_ &= enter && event.type == SDL_EVENT_KEY_DOWN;  // another key ends the repeating
  return enter_held_;
}

void FrameLoop::LogWindowEvent(const SDL_Event& event) {
  switch (event.type) {
    case SDL_EVENT_WINDOW_MINIMIZED:
      return Log("window %s", "minimized");
    case SDL_EVENT_WINDOW_RESTORED:
      return Log("window %s", "restored");
    case SDL_EVENT_WINDOW_OCCLUDED:
      return Log("window %s", "occluded");
    case SDL_EVENT_WINDOW_FOCUS_GAINED:
      return Log("focus back");
    case SDL_EVENT_WINDOW_FOCUS_LOST:
      return Log("focus lost: the foreground is %s", DescribeForeground().c_str());
    case SDL_EVENT_GAMEPAD_ADDED:
    case SDL_EVENT_GAMEPAD_REMOVED: {
      const bool added = event.type == SDL_EVENT_GAMEPAD_ADDED;
      // SDL may have no name for it, above all when it has just gone.
      const char* name = SDL_GetGamepadNameForID(event.gdevice.which);
      return Log("controller %s: %s%s", added ? "connected" : "disconnected", name ? name : "?",
                 added && IsGameInputTwin(event.gdevice.which) ? " (GameInput's twin of another: left out)" : "");
    }
    default:
      return;
  }
}

// Coming back from the game is where the focus gets lost: the log tells what worked first.
void FrameLoop::LogFirstInput(const SDL_Event& event) {
  const char* input = event.type == SDL_EVENT_KEY_DOWN              ? "a key"
                      : event.type == SDL_EVENT_MOUSE_BUTTON_DOWN   ? "a mouse button"
                      : event.type == SDL_EVENT_MOUSE_WHEEL         ? "the mouse wheel"
                      : event.type == SDL_EVENT_GAMEPAD_BUTTON_DOWN ? "a controller button"
                                                                    : nullptr;
  // The order matters: an event that is no input, such as a mouse movement, must not use up the
  // flag.
  if (!input || !std::exchange(awaits_first_input_, false)) return;
  Log("first input after the game, %.1f s after it: %s, the window %s", (SDL_GetTicks() - returned_) / 1000.0, input,
      window_.Has(SDL_WINDOW_INPUT_FOCUS) ? "with the keyboard focus" : "without the keyboard focus");
}

void FrameLoop::Draw() {
  window_.FollowMonitor();
  // Without a new picture nothing was presented, so nothing has held the loop to the display's
  // pace. Input that ui still has to work through goes on without the wait.
  if (!DrawFrame() && !ui::IsInputLeft()) WaitForNextFrame(window_.window);
  pacing_.Drawn(SDL_GetTicks());
  ReportDrawing();
}

// Draws for Draw and DrawExposed alike, and returns whether the picture was new and therefore
// presented.
bool FrameLoop::DrawFrame() {
  drawing_ = true;
  int width = 0, height = 0;
  SDL_GetWindowSizeInPixels(window_.window, &width, &height);
  ui::ResizeSwapChain(width, height);
  // Before NewFrame, so that a whole frame is laid out at one scale.
  FitScale(width, height);
  if (app_.page != logged_page_) {
    logged_page_ = app_.page;
    Log("page: %s", App::PageName(app_.page));
  }
  // Dear ImGui reads the flag in NewFrame, so it is set before. During an assignment a button is
  // meant to be assigned, not to move the focus.
  const bool gamepad_navigates =
      gamepad_released_ && !app_.controls.Capturing() && !app_.controls.wait_for_release && !app_.game_running;
  int& flags = ImGui::GetIO().ConfigFlags;
  flags = gamepad_navigates ? flags | ImGuiConfigFlags_NavEnableGamepad : flags & ~ImGuiConfigFlags_NavEnableGamepad;

  ImGui_ImplDX11_NewFrame();
  ImGui_ImplSDL3_NewFrame();
  ImGui::NewFrame();
  // After NewFrame, which brings the state of the keys up to date. A release seen here lets the
  // controller navigate from the next frame on.
  WatchHeldButtons();
  app_.Draw(ImVec2(float(width), float(height)));
  ImGui::Render();
  const bool is_new = last_picture_.Takes(*ImGui::GetDrawData());
  if (is_new) Show();
  drawing_ = false;
  return is_new;
}

void FrameLoop::Show() {
  ui::ClearTarget(ui::colours::kPage);
  ImGui_ImplDX11_RenderDrawData(ImGui::GetDrawData());
  ui::Present();
  // The window appears only with its first picture in it, so the player never sees it empty.
  if (shown_) return;
  SDL_ShowWindow(window_.window);
  SDL_RaiseWindow(window_.window);
  shown_ = true;
}

void FrameLoop::FitScale(int32_t width, int32_t height) {
  const float scale = ui::ScaleFitting(width, height);
  // The same size gives the same scale, so the caches are dropped only when a resize really
  // changes it.
  if (scale == scale_) return;
  scale_ = scale;
  ui::SetScale(scale);
  ui::ClearCaches();
}

void FrameLoop::WatchHeldButtons() {
  if (gamepad_released_) return;
  gamepad_released_ = !ui::AnyGamepadButtonDown();
  // Logged once, and only after a game: returned_ is 0 until then. Up to 3000 ms after the return,
  // a held button is nothing unusual.
  if (gamepad_released_ || held_reported_ || returned_ == 0 || SDL_GetTicks() - returned_ <= kHeldButtonPatience)
    return;
  Log("the controller does not navigate yet: %s held", HeldGamepadKeys().c_str());
  held_reported_ = true;
}

// Only Draw counts here, so the pictures of DrawExposed are left out, while frames that were not
// presented are included.
void FrameLoop::ReportDrawing() {
  ++frames_;
  const uint64_t now = SDL_GetTicks();
  // Looked at only when something is drawn, so a quiet period can last far longer than 10 s. That
  // is why the log gives the measured time.
  if (now - report_start_ < kReportPeriod) return;
  if (frames_ > kFramesOfABusyPeriod) {
    std::string events;
    for (const auto& [type, count] : event_counts_) {
      char item[48];
      snprintf(item, sizeof item, "%s0x%X x%u", events.empty() ? "" : ", ", type, count);
      events += item;
    }
    const std::string reasons = app_.BusyReasons();
    Log("drawing all the time: %u frames in %.1f s; busy: %s; a controller held: %s; events (SDL type x count): %s",
        frames_, (now - report_start_) / 1000.0, reasons.empty() ? "no" : reasons.c_str(),
        IsNavigationInputHeld() ? "yes" : "no", events.empty() ? "none" : events.c_str());
  }
  // Every period starts from nothing, whether it was reported or not.
  frames_ = 0;
  event_counts_.clear();
  report_start_ = now;
}

}  // namespace launcher
