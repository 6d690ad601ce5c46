// The launcher's one window: where it opens, and what of it the options remember.
#pragma once

#include "launcher/options/options.h"

struct HWND__;
struct SDL_Window;

namespace launcher {

struct WindowPlacement {
  int32_t left = 0, top = 0;
  Size size;
  Size least_size;
  bool needs_full_screen = false;  // the screen has no room for a useful window
};

// On a work area in pixels, with the monitor's scale. `stored` is at scale 1, without sides above 0 the usual size.
WindowPlacement PlaceWindow(const WorkArea& work_area, float scale, Size stored);

// The environment says so only with exactly "1".
bool IsEnvSet(const char* name);
bool IsHandheld();  // started from a console-like system: always full screen

struct MainWindow {
  SDL_Window* window = nullptr;  // hidden until the first frame is drawn
  HWND__* handle = nullptr;
  float scale = 1;  // of the monitor that it is on
  bool full_screen = false;

  bool Open(const Options& options);  // false: SDL_GetError tells why
  bool Has(uint64_t flags) const;     // SDL's window flags
  void ToggleFullScreen(Options& options);
  void FollowMonitor();  // takes on its scale, when it is another one by now
  void Remember(Options& options) const;
  void BringToFront() const;
  bool IsInFront() const;

 private:
  void Put(const WindowPlacement& place, int32_t top_of_work_area, bool maximized) const;
  Size SizeAtScale1() const;
};

// The program and class of the window that has the foreground, for the log.
std::string DescribeForeground();

}  // namespace launcher
