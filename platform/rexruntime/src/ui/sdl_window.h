// The game's window over SDL. The message loop hands it its events and its due work.
#pragma once

#include <SDL3/SDL.h>

#include <atomic>
#include <vector>

#include "rex/ui/window.h"

namespace rex::ui {

// Belongs to the UI thread, apart from RequestPaint and the atomic values, which other threads may
// use as well.
class SDLWindow final : public Window {
 public:
  SDLWindow(WindowedAppContext& context, const std::string& title);
  ~SDLWindow() override;

  // Must run on the UI thread, since it walks the list of windows and calls listeners directly.
  static void Dispatch(const SDL_Event& event);
  // Paints and hides cursors whose time has come; gives the milliseconds until the next one, -1 when none waits.
  static int32_t RunDueWork();

  WindowedAppContext& app_context() const override { return context_; }
  Phase phase() const override { return phase_; }
  bool HasFocus() const override { return focus_; }
  // The size in pixels, not in the logical units that SetDesiredLogicalSize takes. It is 0 until
  // Open has read it.
  uint32_t client_width() const override { return width_; }
  uint32_t client_height() const override { return height_; }
  uint32_t dpi() const override { return dpi_; }
  // Null before Open and again once the window is closing.
  void* native_handle() const override { return handle_; }

  bool Open() override;
  void RequestClose() override;
  void SetTitle(const std::string& title) override;
  void SetFullscreen(bool fullscreen) override;
  void RefreshFullscreen() override;
  void SetMonitor(int32_t number) override;
  void SetDesiredLogicalSize(uint32_t width, uint32_t height) override;
  void SetCursorAutoHideDelay(uint32_t milliseconds) override;
  void SetCursorVisibility(CursorVisibility visibility) override;
  void SetDialogInput(bool wanted, bool text) override;
  void HoldMouse(bool held) override;
  void RequestPaint(uint32_t delay_milliseconds) override;

  void AddListener(WindowListener* listener) override;
  void RemoveListener(WindowListener* listener) override;
  void AddInputListener(WindowInputListener* listener, int order) override;
  void RemoveInputListener(WindowInputListener* listener) override;
  void SetPresenter(Presenter* presenter) override;

 private:
  struct InputListener {
    WindowInputListener* listener;
    int order;
  };

  void OnEvent(const SDL_Event& event);
  void OnKey(const SDL_KeyboardEvent& key);
  void OnMouse(const SDL_Event& event);
  void OnFocus(bool focused);
  void Close();
  void ReadSize(bool tell);
  void ApplyFullscreen();
  void Place(uint32_t logical_width, uint32_t logical_height);
  SDL_DisplayID Display() const;
  void ShowCursor(bool visible);
  void UpdateMouse();
  void OnMouseActivity();
  int32_t RunWork(uint64_t now);
  // Both templates are defined in the .cpp file and can be used there alone.
  template <typename Call>
  void Tell(Call call);
  template <typename Call>
  void TellInput(Call call);

  WindowedAppContext& context_;
  std::string title_;
  // Null whenever the window isn't open; many methods use that as their test.
  SDL_Window* window_ = nullptr;
  // Not owned, like the listeners: each must be taken out before it is destroyed.
  Presenter* presenter_ = nullptr;
  std::vector<WindowListener*> listeners_;
  std::vector<InputListener> input_listeners_;  // higher orders first

  std::atomic<Phase> phase_{Phase::kClosed};
  std::atomic<bool> focus_{false};
  std::atomic<uint32_t> width_{0};
  std::atomic<uint32_t> height_{0};
  std::atomic<uint32_t> dpi_{0};
  std::atomic<void*> handle_{nullptr};
  // UINT64_MAX when no paint is planned. Any thread may bring it forward; RunWork clears it.
  std::atomic<uint64_t> paint_at_{UINT64_MAX};  // SDL ticks

  bool fullscreen_ = false;
  // Counts from 1; 0 means the primary monitor.
  int32_t monitor_ = 0;
  // The size outside full screen, kept so that leaving full screen can restore it. The constructor
  // sets both.
  uint32_t logical_width_;
  uint32_t logical_height_;
  CursorVisibility cursor_ = CursorVisibility::kVisible;
  uint32_t cursor_delay_ = 2000;
  // In SDL ticks like paint_at_, but plain, because the UI thread alone touches it.
  uint64_t cursor_hide_at_ = UINT64_MAX;
  // What SDL was last told, so that ShowCursor passes on changes and no repeats.
  bool cursor_shown_ = true;
  bool dialog_input_ = false;
  bool mouse_held_ = false;
};

}  // namespace rex::ui
