/*
 * Implements the game's window: it turns SDL events into calls on listeners and keeps size, focus,
 * full screen, cursor and painting in step with SDL. Dispatch finds the window that an event
 * belongs to, and OnEvent either changes the window's state or passes the input on. Painting and
 * cursor hiding are deadlines in SDL ticks that RunDueWork carries out, so the message loop has to
 * call it again when the time it returns has passed. Wishes such as full screen, monitor and size
 * are remembered without an SDL window and applied by Open. A presenter is attached while the SDL
 * window exists and detached before that is destroyed.
 */
#include "sdl_window.h"

#include <algorithm>
#include <cmath>

#include "controllers/key_names.h"
#include "files/window_size.h"
#include "rex/logging.h"
#include "rex/ui/app_context.h"
#include "rex/ui/presenter.h"
#include "window_flags.h"

namespace rex::ui {
namespace {

// Holds each SDLWindow from its constructor to its destructor, whether or not it is open.
std::vector<SDLWindow*>& Windows() {  // UI thread only
  static std::vector<SDLWindow*> windows;
  return windows;
}

}  // namespace

// SDL's video part must be running first; without it there is no window and the caller gets null.
std::unique_ptr<Window> Window::Create(WindowedAppContext& context, const std::string& title) {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return nullptr;
  return std::make_unique<SDLWindow>(context, title);
}

// Width and height fall back separately: a window_width of 1920 with a window_height of 0 and no
// Resolution gives 1920 x 720.
std::pair<uint32_t, uint32_t> Window::ResolveConfiguredLogicalSize() const {
  const std::pair<int32_t, int32_t> fallback = Resolution().value_or(std::pair(1280, 720));
  const int32_t width = window_width, height = window_height;
  return {width > 0 ? width : fallback.first, height > 0 ? height : fallback.second};
}

SDLWindow::SDLWindow(WindowedAppContext& context, const std::string& title) : context_(context), title_(title) {
  std::tie(logical_width_, logical_height_) = ResolveConfiguredLogicalSize();
  Windows().push_back(this);
}

SDLWindow::~SDLWindow() {
  // Listeners hear of the end while the members are still whole. The presenter is let go next,
  // while window_ is still there for SetPresenter to detach it from.
  Tell([](WindowListener& listener) { listener.OnDestroyed(); });
  SetPresenter(nullptr);
  std::erase(Windows(), this);
  phase_ = Phase::kDestroyed;
  handle_ = nullptr;
  if (window_) SDL_DestroyWindow(window_);
}

void SDLWindow::Dispatch(const SDL_Event& event) {
  if (event.type == SDL_EVENT_QUIT) {
    for (SDLWindow* window : std::vector(Windows())) window->Close();
    return;
  }
  SDL_Window* target = SDL_GetWindowFromEvent(&event);
  // The wake event from RequestPaint names no window and ends here; its arrival is all that
  // matters.
  if (!target) return;
  for (SDLWindow* window : std::vector(Windows())) {
    if (window->window_ == target) return window->OnEvent(event);
  }
}

// Gives the shortest wait of all windows, leaving out those with nothing planned: -1, 40 and 16
// give 16.
int32_t SDLWindow::RunDueWork() {
  const uint64_t now = SDL_GetTicks();
  int32_t next = -1;
  for (SDLWindow* window : std::vector(Windows())) {
    const int32_t due = window->RunWork(now);
    if (due >= 0) next = next < 0 ? due : std::min(next, due);
  }
  return next;
}

// UINT64_MAX stands for nothing planned, a time that the clock doesn't reach.
int32_t SDLWindow::RunWork(uint64_t now) {
  if (now >= cursor_hide_at_) {
    cursor_hide_at_ = UINT64_MAX;
    ShowCursor(false);
  }
  if (now >= paint_at_) {
    // Cleared before painting, so that a paint requested while this one runs is kept. A request
    // that falls due while the window isn't open is dropped; restoring the window asks for a new
    // one.
    paint_at_ = UINT64_MAX;
    if (presenter_ && phase_ == Phase::kOpen) presenter_->PaintFromUIThread();
  }
  const uint64_t next = std::min(cursor_hide_at_, paint_at_.load());
  if (next == UINT64_MAX) return -1;
  // Painting may have taken a while, so the clock is read again: a deadline of 5000 at tick 4984
  // leaves 16. The cap of a minute keeps the result within 32 bits, and a deadline already passed
  // gives 0.
  const uint64_t later = SDL_GetTicks();
  return next > later ? static_cast<int32_t>(std::min<uint64_t>(next - later, 60'000)) : 0;
}

void SDLWindow::RequestPaint(uint32_t delay_milliseconds) {
  const uint64_t wanted = SDL_GetTicks() + delay_milliseconds;
  uint64_t planned = paint_at_;
  // Moves the deadline forward but never back: with 1000 planned, 1016 changes nothing and 990
  // replaces it. A failed exchange reloads planned, so the earliest of several threads' requests
  // wins.
  while (wanted < planned && !paint_at_.compare_exchange_weak(planned, wanted)) {
  }
  // After a successful exchange planned still holds the old, later time, so this returns when an
  // earlier paint was already due. Another thread has to wake the message loop, which may be
  // waiting for the old deadline.
  if (wanted >= planned || context_.IsInUIThread()) return;
  SDL_Event wake{};
  wake.type = SDL_EVENT_USER;
  SDL_PushEvent(&wake);
}

// Does nothing when the window is open already. After a failure the phase is kClosed again and
// Open may be called once more.
bool SDLWindow::Open() {
  if (window_) return true;
  phase_ = Phase::kOpening;
  window_ = SDL_CreateWindow(title_.c_str(), static_cast<int>(logical_width_), static_cast<int>(logical_height_),
                             SDL_WINDOW_RESIZABLE | SDL_WINDOW_HIDDEN);
  if (!window_) {
    log::Error("The window could not be made: {}", SDL_GetError());
    phase_ = Phase::kClosed;
    return false;
  }
  // Exists on Windows alone; elsewhere the property is missing and the handle stays null.
  handle_ = SDL_GetPointerProperty(SDL_GetWindowProperties(window_), SDL_PROP_WINDOW_WIN32_HWND_POINTER, nullptr);
  Place(logical_width_, logical_height_);
  // Before the window is there: window managers answer late, and the full screen would shrink to its size again.
  if (fullscreen_) ApplyFullscreen();
  SDL_ShowWindow(window_);
  // Waits until the window system has applied the requests, so that ReadSize sees the settled
  // size.
  SDL_SyncWindow(window_);
  if (presenter_) presenter_->AttachWindow(this);
  // Quiet, because OnResize follows in any case and would otherwise come twice.
  ReadSize(false);
  Tell([](WindowListener& listener) { listener.OnResize(); });
  phase_ = Phase::kOpen;
  SDL_RaiseWindow(window_);
  // Asks for the state directly; a focus event that arrives later with the same news is dropped by
  // OnFocus.
  OnFocus(SDL_GetWindowFlags(window_) & SDL_WINDOW_INPUT_FOCUS);
  OnMouseActivity();
  Tell([](WindowListener& listener) { listener.OnOpened(); });
  RequestPaint(0);
  return true;
}

// Takes the same way as the window's close button, so Close runs later from Dispatch and not
// inside the caller.
void SDLWindow::RequestClose() {
  if (!window_) return;
  SDL_Event event{};
  event.type = SDL_EVENT_WINDOW_CLOSE_REQUESTED;
  event.window.windowID = SDL_GetWindowID(window_);
  SDL_PushEvent(&event);
}

void SDLWindow::Close() {
  // A listener that closes the window again from OnClosing returns here.
  if (!window_ || phase_ == Phase::kClosing) return;
  phase_ = Phase::kClosing;
  Tell([](WindowListener& listener) { listener.OnClosing(); });
  // The presenter must let go while the SDL window still exists.
  if (presenter_) presenter_->AttachWindow(nullptr);
  handle_ = nullptr;
  SDL_DestroyWindow(std::exchange(window_, nullptr));
  focus_ = false;
  phase_ = Phase::kClosed;
  const auto open = [](const SDLWindow* window) { return window->window_ != nullptr; };
  // The program ends with its last open window. This object remains, and Open could give it a new
  // SDL window.
  if (std::none_of(Windows().begin(), Windows().end(), open)) context_.QuitFromUIThread();
}

void SDLWindow::SetTitle(const std::string& title) {
  title_ = title;
  if (window_) SDL_SetWindowTitle(window_, title.c_str());
}

void SDLWindow::SetFullscreen(bool fullscreen) {
  if (std::exchange(fullscreen_, fullscreen) != fullscreen && window_) ApplyFullscreen();
}

// Applies the current display settings again when the window is full screen already, where
// SetFullscreen would see no change.
void SDLWindow::RefreshFullscreen() {
  if (window_ && fullscreen_) ApplyFullscreen();
}

void SDLWindow::ApplyFullscreen() {
  if (fullscreen_) {
    SDL_DisplayMode mode{};
    bool exclusive = fullscreen_exclusive;
    if (exclusive) {
      const SDL_DisplayMode* desktop = SDL_GetDesktopDisplayMode(Display());
      const auto wanted = Resolution();
      // Without a configured resolution the desktop's size and refresh rate are wanted; with one,
      // 0 asks for the desktop's rate. If no mode fits, exclusive turns false and the null below
      // means a borderless full screen.
      exclusive = desktop && SDL_GetClosestFullscreenDisplayMode(Display(), wanted ? wanted->first : desktop->w,
                                                                 wanted ? wanted->second : desktop->h,
                                                                 wanted ? 0.0f : desktop->refresh_rate, true, &mode);
    }
    SDL_SetWindowFullscreenMode(window_, exclusive ? &mode : nullptr);
  }
  if (!SDL_SetWindowFullscreen(window_, fullscreen_))
    log::Warn("The full screen could not be changed: {}", SDL_GetError());
  SDL_SyncWindow(window_);
  // The size may have been changed during full screen, when SetDesiredLogicalSize merely remembers
  // it.
  if (!fullscreen_) Place(logical_width_, logical_height_);
  ReadSize(true);
}

void SDLWindow::SetMonitor(int32_t number) {
  if (std::exchange(monitor_, number) == number || !window_) return;
  if (fullscreen_) {
    // Full screen is left for the move, so that Place works on an ordinary window, and is then
    // entered again on the new monitor.
    SDL_SetWindowFullscreen(window_, false);
    SDL_SyncWindow(window_);
  }
  Place(logical_width_, logical_height_);
  if (fullscreen_) ApplyFullscreen();
  Tell([](WindowListener& listener) { listener.OnMonitorChanged(); });
}

// Monitors count from 1: with two connected, 2 gives displays[1], while 0 or 3 gives the primary
// one. The list belongs to the caller and is freed here.
SDL_DisplayID SDLWindow::Display() const {
  int count = 0;
  SDL_DisplayID* displays = SDL_GetDisplays(&count);
  const SDL_DisplayID display =
      displays && monitor_ >= 1 && monitor_ <= count ? displays[monitor_ - 1] : SDL_GetPrimaryDisplay();
  SDL_free(displays);
  return display;
}

void SDLWindow::SetDesiredLogicalSize(uint32_t width, uint32_t height) {
  if (width == 0 || height == 0) return;
  logical_width_ = width;
  logical_height_ = height;
  if (window_ && !fullscreen_) Place(width, height);
}

// In the middle of its monitor, with as many pixels there as on the first one.
void SDLWindow::Place(uint32_t logical_width, uint32_t logical_height) {
  const SDL_DisplayID display = Display();
  // SDL gives 0 when it can't tell the scale, which the lower bound turns into 0.5.
  const float scale = std::max(SDL_GetDisplayContentScale(SDL_GetPrimaryDisplay()), 0.5f);
  const auto dpi = static_cast<int32_t>(std::lround(scale * kBaseDpi));
  const auto centre = [&] {
    SDL_SetWindowPosition(window_, SDL_WINDOWPOS_CENTERED_DISPLAY(display), SDL_WINDOWPOS_CENTERED_DISPLAY(display));
  };
  centre();  // the frame is as thick as that monitor's scaling makes it, and the size is taken with the frame
  SDL_SetWindowSize(window_, files::ToDevicePixels(static_cast<int32_t>(logical_width), dpi),
                    files::ToDevicePixels(static_cast<int32_t>(logical_height), dpi));
  // The first centring was for the old size, so the new one needs its own.
  centre();
}

void SDLWindow::ReadSize(bool tell) {
  int width = 0, height = 0;
  SDL_GetWindowSizeInPixels(window_, &width, &height);
  // The single | makes both exchanges run; with || a changed width would leave the old height
  // stored.
  const bool resized = (width_.exchange(width) != static_cast<uint32_t>(width)) |
                       (height_.exchange(height) != static_cast<uint32_t>(height));
  const auto dpi = static_cast<uint32_t>(std::lround(SDL_GetWindowDisplayScale(window_) * kBaseDpi));
  const bool rescaled = dpi_.exchange(dpi) != dpi;
  if (!tell) return;
  if (rescaled) Tell([](WindowListener& listener) { listener.OnDpiChanged(); });
  if (resized) Tell([](WindowListener& listener) { listener.OnResize(); });
}

void SDLWindow::SetCursorAutoHideDelay(uint32_t milliseconds) {
  cursor_delay_ = milliseconds;
  OnMouseActivity();
}

void SDLWindow::SetCursorVisibility(CursorVisibility visibility) {
  cursor_ = visibility;
  OnMouseActivity();
}

void SDLWindow::ShowCursor(bool visible) {
  if (std::exchange(cursor_shown_, visible) == visible) return;
  visible ? SDL_ShowCursor() : SDL_HideCursor();
}

// Shows the cursor and starts its delay anew: at tick 10000 with a delay of 2000 it is hidden at
// 12000. Without focus or with a dialog taking input it stays visible, even when set to kHidden.
void SDLWindow::OnMouseActivity() {
  const bool always = !focus_ || dialog_input_;
  ShowCursor(cursor_ != CursorVisibility::kHidden || always);
  cursor_hide_at_ = cursor_ == CursorVisibility::kAutoHide && !always ? SDL_GetTicks() + cursor_delay_ : UINT64_MAX;
}

void SDLWindow::SetDialogInput(bool wanted, bool text) {
  if (std::exchange(dialog_input_, wanted) != wanted) UpdateMouse();
  if (!window_ || SDL_TextInputActive(window_) == text) return;
  text ? SDL_StartTextInput(window_) : SDL_StopTextInput(window_);
}

void SDLWindow::HoldMouse(bool held) {
  if (std::exchange(mouse_held_, held) != held) UpdateMouse();
}

void SDLWindow::UpdateMouse() {
  // A dialog needs the pointer, so it suspends the relative mode. mouse_held_ keeps its value, and
  // the mode returns when the dialog is done.
  if (window_) SDL_SetWindowRelativeMouseMode(window_, mouse_held_ && !dialog_input_);
  OnMouseActivity();
}

void SDLWindow::OnEvent(const SDL_Event& event) {
  switch (event.type) {
    case SDL_EVENT_WINDOW_CLOSE_REQUESTED:
      return Close();
    case SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
    case SDL_EVENT_WINDOW_DISPLAY_SCALE_CHANGED:
      ReadSize(true);
      return RequestPaint(0);
    case SDL_EVENT_WINDOW_EXPOSED:
      return RequestPaint(0);
    case SDL_EVENT_WINDOW_MINIMIZED:
      // RunWork paints nothing in this phase.
      phase_ = Phase::kMinimized;
      return;
    case SDL_EVENT_WINDOW_RESTORED:
    case SDL_EVENT_WINDOW_MAXIMIZED:
      phase_ = Phase::kOpen;
      return RequestPaint(0);
    case SDL_EVENT_WINDOW_DISPLAY_CHANGED:
      return Tell([](WindowListener& listener) { listener.OnMonitorChanged(); });
    case SDL_EVENT_WINDOW_FOCUS_GAINED:
      return OnFocus(true);
    case SDL_EVENT_WINDOW_FOCUS_LOST:
      return OnFocus(false);
    case SDL_EVENT_KEY_DOWN:
    case SDL_EVENT_KEY_UP:
      return OnKey(event.key);
    case SDL_EVENT_TEXT_INPUT:
      // The comma discards what the listener returns and gives false, so text reaches each
      // listener.
      return TellInput([&](WindowInputListener& listener) { return listener.OnKeyChar(event.text.text), false; });
    default:
      return OnMouse(event);
  }
}

void SDLWindow::OnFocus(bool focused) {
  // Reports a change once, however often SDL or Open repeats it.
  if (focus_.exchange(focused) == focused) return;
  OnMouseActivity();
  Tell([&](WindowListener& listener) { focused ? listener.OnFocusGained() : listener.OnFocusLost(); });
}

void SDLWindow::OnKey(const SDL_KeyboardEvent& key) {
  KeyEvent event;
  // Keys are named by scancode, their place on the keyboard, so the layout doesn't matter. Those
  // without a name are dropped.
  event.key = controllers::KeyName(key.scancode);
  if (event.key.empty()) return;
  event.pressed = key.down;
  event.repeated = key.repeat;
  event.shift = key.mod & SDL_KMOD_SHIFT;
  event.ctrl = key.mod & SDL_KMOD_CTRL;
  event.alt = key.mod & SDL_KMOD_ALT;
  TellInput([&](WindowInputListener& listener) { return listener.OnKeyEvent(event); });
}

void SDLWindow::OnMouse(const SDL_Event& event) {
  // These hold a position for the two button events; motion and wheel read their own fields.
  const auto x = static_cast<int>(event.button.x), y = static_cast<int>(event.button.y);
  switch (event.type) {
    case SDL_EVENT_MOUSE_MOTION:
      OnMouseActivity();
      return TellInput([&](WindowInputListener& listener) {
        listener.OnMouseMove(static_cast<int>(event.motion.x), static_cast<int>(event.motion.y));
        listener.OnMouseMovedBy(event.motion.xrel, event.motion.yrel);
        return false;
      });
    case SDL_EVENT_MOUSE_BUTTON_DOWN:
      OnMouseActivity();
      return TellInput(
          [&](WindowInputListener& listener) { return listener.OnMouseDown(x, y, event.button.button), false; });
    case SDL_EVENT_MOUSE_BUTTON_UP:
      return TellInput(
          [&](WindowInputListener& listener) { return listener.OnMouseUp(x, y, event.button.button), false; });
    case SDL_EVENT_MOUSE_WHEEL:
      return TellInput([&](WindowInputListener& listener) {
        return listener.OnMouseWheel(static_cast<int>(event.wheel.mouse_x), static_cast<int>(event.wheel.mouse_y),
                                     event.wheel.y),
               false;
      });
    default:
      return;
  }
}

void SDLWindow::AddListener(WindowListener* listener) { listeners_.push_back(listener); }

void SDLWindow::RemoveListener(WindowListener* listener) { std::erase(listeners_, listener); }

// Goes in before the first lower order, thus behind its equals: 5 added to 10, 5, 0 becomes the
// third.
void SDLWindow::AddInputListener(WindowInputListener* listener, int order) {
  const auto place = std::find_if(input_listeners_.begin(), input_listeners_.end(),
                                  [&](const InputListener& other) { return other.order < order; });
  input_listeners_.insert(place, {listener, order});
}

void SDLWindow::RemoveInputListener(WindowInputListener* listener) {
  std::erase_if(input_listeners_, [&](const InputListener& entry) { return entry.listener == listener; });
}

// A listener may leave, and take others with it, while it is being told.
template <typename Call>
void SDLWindow::Tell(Call call) {
  // Walks a copy and looks each listener up again before the call. One added meanwhile hears
  // nothing until the next event.
  for (WindowListener* listener : std::vector(listeners_)) {
    if (std::find(listeners_.begin(), listeners_.end(), listener) != listeners_.end()) call(*listener);
  }
}

template <typename Call>
void SDLWindow::TellInput(Call call) {
  for (const InputListener& entry : std::vector(input_listeners_)) {
    const auto same = [&](const InputListener& other) { return other.listener == entry.listener; };
    if (std::none_of(input_listeners_.begin(), input_listeners_.end(), same)) continue;
    // The first listener to return true keeps the event from those of lower order.
    if (call(*entry.listener)) return;
  }
}

void SDLWindow::SetPresenter(Presenter* presenter) {
  if (presenter == presenter_) return;
  // The old presenter leaves before the new one is attached, so two never share the window. With
  // no window yet, Open does the attaching.
  if (presenter_ && window_) presenter_->AttachWindow(nullptr);
  presenter_ = presenter;
  if (presenter_ && window_) {
    presenter_->AttachWindow(this);
    RequestPaint(0);
  }
}

}  // namespace rex::ui
