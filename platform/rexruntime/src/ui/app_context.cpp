/*
 * Runs the UI thread: other threads leave functions in a queue under a mutex, and the message loop
 * runs them between rounds of window events. The thread that builds the context counts as the UI
 * thread. A posted user event ends the loop's wait when the queue gets its first function.
 * Quitting is a flag which the loop looks at between steps, so a function or event already being
 * handled is finished first.
 */
#include "rex/ui/app_context.h"

#define SDL_MAIN_HANDLED
#include <SDL3/SDL.h>
#include <SDL3/SDL_main.h>

#include <algorithm>
#include <atomic>
#include <deque>
#include <mutex>

#include "sdl_window.h"

namespace rex::ui {
namespace {

// While the player drags or sizes a window, Windows runs a loop of its own: the picture must go on from inside it.
bool SDLCALL PaintWhileDragged(void*, SDL_Event* event) {
  // SDL calls an event watch as the event is added, even inside the system's own drag loop, where
  // RunMainMessageLoop gets no turn. SDL ignores what a watch returns.
  if (event->type == SDL_EVENT_WINDOW_EXPOSED) SDLWindow::RunDueWork();
  return true;
}

}  // namespace

struct WindowedAppContext::State {
  const std::thread::id ui_thread = std::this_thread::get_id();
  std::atomic<bool> quit{false};
  std::mutex mutex;  // guards pending
  std::deque<std::function<void()>> pending;
};

WindowedAppContext::WindowedAppContext() : state_(std::make_unique<State>()) {}
WindowedAppContext::~WindowedAppContext() = default;

bool WindowedAppContext::IsInUIThread() const { return std::this_thread::get_id() == state_->ui_thread; }

void WindowedAppContext::CallInUIThread(std::function<void()> function) {
  if (IsInUIThread()) {
    function();
  } else {
    CallInUIThreadDeferred(std::move(function));
  }
}

void WindowedAppContext::CallInUIThreadDeferred(std::function<void()> function) {
  bool first;
  {
    std::lock_guard lock(state_->mutex);
    // One wake is enough for a whole batch, because the UI thread takes the entire queue at once.
    // Three functions queued in a row push one event.
    first = state_->pending.empty();
    state_->pending.push_back(std::move(function));
  }
  if (first) WakeUIThread();
}

void WindowedAppContext::ExecutePendingFunctionsFromUIThread(bool until_empty) {
  std::deque<std::function<void()>> functions;
  do {
    functions.clear();
    {
      std::lock_guard lock(state_->mutex);
      // The swap lets the functions run without the lock, so they may queue more without a
      // deadlock. With until_empty false, those wait for the next call.
      functions.swap(state_->pending);
    }
    for (std::function<void()>& function : functions) function();
  } while (until_empty && !functions.empty());
}

void WindowedAppContext::QuitFromUIThread() { state_->quit = true; }

void WindowedAppContext::RequestDeferredQuit() {
  CallInUIThreadDeferred([this] { QuitFromUIThread(); });
}

bool WindowedAppContext::quit_requested() const { return state_->quit; }

SDLWindowedAppContext::SDLWindowedAppContext() = default;

SDLWindowedAppContext::~SDLWindowedAppContext() {
  if (!initialized_) return;
  SDL_RemoveEventWatch(PaintWhileDragged, nullptr);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool SDLWindowedAppContext::Initialize() {
  SDL_SetMainReady();
  SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
  initialized_ = SDL_InitSubSystem(SDL_INIT_VIDEO);
  if (initialized_) SDL_AddEventWatch(PaintWhileDragged, nullptr);
  return initialized_;
}

int SDLWindowedAppContext::RunMainMessageLoop() {
  while (!quit_requested()) {
    ExecutePendingFunctionsFromUIThread(false);
    if (quit_requested()) break;
    SDL_Event event;
    // RunDueWork runs before the wait and its result is the time limit. Further events are then
    // polled without waiting until none is left.
    for (bool any = SDL_WaitEventTimeout(&event, SDLWindow::RunDueWork()); any && !quit_requested();
         any = SDL_PollEvent(&event)) {
      SDLWindow::Dispatch(event);
      if (event.type == SDL_EVENT_QUIT) QuitFromUIThread();
    }
  }
  return 0;
}

void SDLWindowedAppContext::WakeUIThread() {
  SDL_Event event{};
  event.type = SDL_EVENT_USER;
  SDL_PushEvent(&event);
}

}  // namespace rex::ui
