// The game's window. All operations run on the UI thread, unless said otherwise.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

namespace rex::ui {

class Presenter;
class WindowedAppContext;

struct KeyEvent {
  std::string key;  // as in the key binds: "F3", "Backtick", "A"
  bool pressed = false;
  bool repeated = false;
  bool shift = false, ctrl = false, alt = false;
};

// Default operations do nothing, so that a listener defines only what it wants to hear of.
class WindowListener {
 public:
  virtual ~WindowListener() = default;
  virtual void OnOpened() {}
  virtual void OnClosing() {}
  virtual bool OnWindowRequest(void* request) { return (void)request, true; }
  virtual void OnWindowEventA(void* event) { (void)event; }
  virtual void OnWindowEventB(void* event) { (void)event; }
  virtual void OnDpiChanged() {}
  virtual void OnResize() {}
  virtual void OnFocusGained() {}
  virtual void OnFocusLost() {}
  virtual void OnMonitorChanged() {}
  virtual void OnDestroyed() {}  // the last that is heard of the window
};

class WindowInputListener {
 public:
  virtual ~WindowInputListener() = default;
  virtual bool OnKeyEvent(const KeyEvent& event) { return (void)event, false; }  // true: nobody else gets it
  virtual void OnKeyChar(const std::string& text) { (void)text; }
  virtual void OnMouseDown(int x, int y, int button) { (void)x, (void)y, (void)button; }
  virtual void OnMouseMove(int x, int y) { (void)x, (void)y; }
  virtual void OnMouseMovedBy(float x, float y) { (void)x, (void)y; }  // also where the cursor can't go
  virtual void OnMouseUp(int x, int y, int button) { (void)x, (void)y, (void)button; }
  virtual void OnMouseWheel(int x, int y, float steps) { (void)x, (void)y, (void)steps; }
  virtual void OnTouch(int x, int y) { (void)x, (void)y; }
};

enum class CursorVisibility : uint32_t { kVisible = 0, kAutoHide = 1, kHidden = 2 };

class Window {
 public:
  // Closed before its first Open; the middle four have a physical size.
  enum class Phase : uint32_t { kClosed = 0, kOpening = 1, kOpen = 2, kMinimized = 3, kClosing = 4, kDestroyed = 5 };

  static std::unique_ptr<Window> Create(WindowedAppContext& context, const std::string& title);  // null on failure
  virtual ~Window() = default;

  virtual WindowedAppContext& app_context() const = 0;
  // These may be read from any thread.
  virtual Phase phase() const = 0;
  virtual bool HasFocus() const = 0;
  virtual uint32_t client_width() const = 0;  // physical pixels
  virtual uint32_t client_height() const = 0;
  virtual uint32_t dpi() const = 0;         // 0: not known
  virtual void* native_handle() const = 0;  // the HWND; null: none
  static constexpr uint32_t kBaseDpi = 96;
  bool HasPhysicalSize() const { return phase() >= Phase::kOpening && phase() <= Phase::kClosing; }

  virtual bool Open() = 0;
  virtual void RequestClose() = 0;
  virtual void SetTitle(const std::string& title) = 0;
  virtual void SetFullscreen(bool fullscreen) = 0;
  virtual void RefreshFullscreen() = 0;         // the kind of full screen has changed
  virtual void SetMonitor(int32_t number) = 0;  // 1: the primary one, as is every number that no monitor has
  virtual void SetDesiredLogicalSize(uint32_t width, uint32_t height) = 0;
  std::pair<uint32_t, uint32_t> ResolveConfiguredLogicalSize() const;  // from the window flags
  virtual void SetCursorAutoHideDelay(uint32_t milliseconds) = 0;
  virtual void SetCursorVisibility(CursorVisibility visibility) = 0;

  virtual void AddListener(WindowListener* listener) = 0;
  virtual void RemoveListener(WindowListener* listener) = 0;
  virtual void AddInputListener(WindowInputListener* listener, int order) = 0;  // higher orders hear first
  virtual void RemoveInputListener(WindowInputListener* listener) = 0;
  virtual void SetPresenter(Presenter* presenter) = 0;  // null: the window's picture is somebody else's

  // What the open dialogs want of the player: keys and mouse, and typed text beside the keys.
  virtual void SetDialogInput(bool wanted, bool text) { (void)wanted, (void)text; }
  // The mouse only moves the game: it has no cursor, and no edge of the screen ends its way. Dialogs still get it.
  virtual void HoldMouse(bool held) { (void)held; }
  // Any thread: has the presenter paint from the UI thread, at once or that much later. A request that is due sooner
  // replaces one that is due later.
  virtual void RequestPaint(uint32_t delay_milliseconds = 0) { (void)delay_milliseconds; }
};

}  // namespace rex::ui
