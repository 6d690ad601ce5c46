/*
 * Opens the launcher's window at a size that suits its monitor and keeps that size sensible when
 * the monitor or the mode changes. PlaceWindow does the arithmetic without touching a window; Open
 * and FollowMonitor feed it a monitor and a size, and Put applies the result. Sizes are stored at
 * scale 1 and multiplied by the monitor's scale for use, so `scale` must be the one that the
 * window's present pixels were made for. Open has to succeed before the other methods of
 * MainWindow are used, since they work on its window and handle.
 */
#include "launcher/shell/window.h"

#include <windows.h>

#include <SDL3/SDL.h>
#include <shellscalingapi.h>

#include <algorithm>
#include <filesystem>

#include "launcher/app.h"
#include "launcher/shell/log.h"

namespace launcher {
namespace {

// This and the least size are at scale 1; PlaceWindow turns them into pixels.
constexpr Size kUsualSize{1280, 760};
constexpr Size kLeastSize{1000, 600};
constexpr double kShareOfWorkArea = 0.92;

// The work area is in pixels and leaves out the taskbar. The scale is 1 at 96 dpi.
struct Monitor {
  WorkArea work_area;
  float scale = 1;
};

// With no window, or one that is on no monitor, the primary monitor is used.
Monitor MonitorOf(HWND window) {
  const HMONITOR monitor = MonitorFromWindow(window, MONITOR_DEFAULTTOPRIMARY);
  MONITORINFO info{};
  // GetMonitorInfoW fails unless the size of the structure is filled in first.
  info.cbSize = sizeof info;
  GetMonitorInfoW(monitor, &info);
  UINT dpi = 0, dpi_y = 0;
  // When the monitor's own value cannot be had, the system's is used. 144 dpi give a scale of 144
  // / 96 = 1.5.
  if (FAILED(GetDpiForMonitor(monitor, MDT_EFFECTIVE_DPI, &dpi, &dpi_y))) dpi = GetDpiForSystem();
  return {{info.rcWork.left, info.rcWork.top, info.rcWork.right, info.rcWork.bottom}, dpi / 96.0f};
}

}  // namespace

// Shrinks the wanted size to 92 % of the work area if needed, raises it to the least size and
// centers it. The usual 1280x760 at scale 1.5 on 1920x1040 is 1920x1140 pixels; the height allows
// a factor of 956.8 / 1140, about 0.839, which gives 1611x956 at left 154 and top 42. The least
// size there is 1500x900.
WindowPlacement PlaceWindow(const WorkArea& work_area, float scale, Size stored) {
  const int32_t width = work_area.right - work_area.left;
  const int32_t height = work_area.bottom - work_area.top;
  // Both sides must be above 0; a stored size with one of them missing is dropped as a whole.
  const Size base = stored.width > 0 && stored.height > 0 ? stored : kUsualSize;
  const double base_width = base.width * double(scale), base_height = base.height * double(scale);
  // One factor for both sides keeps the shape, and the 1.0 keeps a size that fits from being
  // enlarged.
  const double fit = std::min({1.0, kShareOfWorkArea * width / base_width, kShareOfWorkArea * height / base_height});

  WindowPlacement placement;
  // Limited to the work area, or a small screen would get a window that cannot be made to fit it.
  placement.least_size = {static_cast<int32_t>(std::min(double(width), kLeastSize.width * double(scale))),
                          static_cast<int32_t>(std::min(double(height), kLeastSize.height * double(scale)))};
  // Raising a side to the least size can change the shape, but never exceeds the work area,
  // because the least size is limited to it as well.
  placement.size = {std::max(static_cast<int32_t>(base_width * fit), placement.least_size.width),
                    std::max(static_cast<int32_t>(base_height * fit), placement.least_size.height)};
  placement.left = work_area.left + (width - placement.size.width) / 2;
  placement.top = work_area.top + (height - placement.size.height) / 2;
  // Compared with the least size before it was limited: 1280 pixels at scale 1.5 are fewer than
  // 1000 * 1.5 = 1500, so that screen has no room.
  placement.needs_full_screen = width < kLeastSize.width * scale || height < kLeastSize.height * scale;
  return placement;
}

// The call returns the length without the terminator when the value fits, so "1" gives 1 and "10"
// gives 2. A longer value gives the size it needs, a missing variable 0; neither passes.
bool IsEnvSet(const char* name) {
  char value[4];
  return GetEnvironmentVariableA(name, value, sizeof value) == 1 && value[0] == '1';
}

bool IsHandheld() { return IsEnvSet("SteamDeck") || IsEnvSet("SteamGamepadUI"); }

bool MainWindow::Open(const Options& options) {
  // The launcher has no window yet, so it opens on the monitor of the window that is in front now.
  const Monitor monitor = MonitorOf(GetForegroundWindow());
  const WindowPlacement place = PlaceWindow(monitor.work_area, monitor.scale, {options.ui_width, options.ui_height});
  scale = monitor.scale;
  // Set before Put, which reads it. Any one of the three is enough, and the stored option itself
  // is not changed here.
  full_screen = options.ui_fullscreen || IsHandheld() || place.needs_full_screen;
  // Created hidden, so Put can move and resize it before anyone sees it.
  window = SDL_CreateWindow(kLauncherName, place.size.width, place.size.height,
                            SDL_WINDOW_HIDDEN | SDL_WINDOW_RESIZABLE | SDL_WINDOW_HIGH_PIXEL_DENSITY);
  if (!window) return false;
  Put(place, monitor.work_area.top, options.ui_maximized);
  handle = static_cast<HWND>(
      SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WIN32_HWND_POINTER, nullptr));
  Log("window %dx%d on a %dx%d work area at %.0f %%%s%s", place.size.width, place.size.height,
      monitor.work_area.right - monitor.work_area.left, monitor.work_area.bottom - monitor.work_area.top, 100 * scale,
      full_screen ? ", fullscreen" : "", options.ui_maximized ? ", maximized" : "");
  return true;
}

// Applies a placement in an order that matters: the least size, then size and position, and the
// maximized and fullscreen states last, so that the window has its ordinary size and place
// underneath them.
void MainWindow::Put(const WindowPlacement& place, int32_t top_of_work_area, bool maximized) const {
  int title_bar = 0;  // stays on the screen: it's where the player takes hold of the window
  SDL_GetWindowBordersSize(window, &title_bar, nullptr, nullptr, nullptr);
  // Comes before the size: SDL does not let a window be smaller than its minimum, and one left
  // from a monitor with a larger scale would hold the new size up.
  SDL_SetWindowMinimumSize(window, place.least_size.width, place.least_size.height);
  SDL_SetWindowSize(window, place.size.width, place.size.height);
  // SDL positions the inside of the window, without its title bar. With a work area from 0, a
  // title bar of 31 pixels and a placement at 0, the window goes to 31.
  SDL_SetWindowPosition(window, place.left, std::max(place.top, top_of_work_area + title_bar));
  if (maximized) SDL_MaximizeWindow(window);
  if (full_screen) SDL_SetWindowFullscreen(window, true);
}

// True when at least one of the given flags is set, not only when all are.
bool MainWindow::Has(uint64_t flags) const { return SDL_GetWindowFlags(window) & flags; }

void MainWindow::ToggleFullScreen(Options& options) {
  // Logged before the change, so the old value tells the new state.
  Log("fullscreen %s", full_screen ? "off" : "on");
  full_screen = !full_screen;
  SDL_SetWindowFullscreen(window, full_screen);
  // A handheld always opens in full screen, so a change there holds for this run and is not saved.
  if (IsHandheld()) return;
  options.ui_fullscreen = full_screen;
  options.Save();
}

// Turns the pixels back into a size at scale 1, rounded to the nearest: 956 pixels at 1.5 are
// 637.3 and become 637.
Size MainWindow::SizeAtScale1() const {
  int width = 0, height = 0;
  SDL_GetWindowSizeInPixels(window, &width, &height);
  return {static_cast<int32_t>(width / scale + 0.5f), static_cast<int32_t>(height / scale + 0.5f)};
}

// The window would keep its pixels, and its least size: from a laptop's fine screen it would come too large for another
// one, where nobody could make it smaller.
void MainWindow::FollowMonitor() {
  const Monitor monitor = MonitorOf(handle);
  if (full_screen || monitor.scale == scale) return;  // its size in a window is still one of the old scale
  // Noted before the window is restored, because restoring clears the flag. The size measured
  // below should be the ordinary one, not the maximized one.
  const bool maximized = Has(SDL_WINDOW_MAXIMIZED);
  if (maximized) SDL_RestoreWindow(window);
  // SizeAtScale1 divides by the old scale, so it must run before the next line replaces it. A
  // window of 1920x1140 at 1.5 is 1280x760 at scale 1, and that many pixels on a monitor at 1.0.
  const WindowPlacement place = PlaceWindow(monitor.work_area, monitor.scale, SizeAtScale1());
  scale = monitor.scale;
  // Only ever switches full screen on, when the new monitor has no room for the least size.
  full_screen |= place.needs_full_screen;
  Put(place, monitor.work_area.top, maximized);
  Log("window %dx%d on a monitor at %.0f %%", place.size.width, place.size.height, 100 * scale);
}

// Copies the state into the options without saving them. The size is taken only from an ordinary
// visible window; in the other states the last ordinary size stays, so leaving them next time
// gives a sensible window.
void MainWindow::Remember(Options& options) const {
  options.ui_maximized = Has(SDL_WINDOW_MAXIMIZED);
  if (Has(SDL_WINDOW_FULLSCREEN | SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED | SDL_WINDOW_MAXIMIZED)) return;
  const Size size = SizeAtScale1();
  options.ui_width = size.width;
  options.ui_height = size.height;
}

void MainWindow::BringToFront() const {
  const DWORD own = GetCurrentThreadId();
  const DWORD foreground = GetWindowThreadProcessId(GetForegroundWindow(), nullptr);
  // Windows lets only the thread that has the foreground give it away.
  const bool attached = foreground != 0 && foreground != own && AttachThreadInput(foreground, own, TRUE);
  BringWindowToTop(handle);
  SetForegroundWindow(handle);
  // Undone at once, and only if it was done: threads that stay attached share their input state,
  // and one that hangs would hold up the other.
  if (attached) AttachThreadInput(foreground, own, FALSE);
}

bool MainWindow::IsInFront() const { return GetForegroundWindow() == handle; }

// Returns program and class, such as "notepad.exe (Notepad)". A process that cannot be opened or
// asked leaves "?" as the program, and the class is still added.
std::string DescribeForeground() {
  const HWND window = GetForegroundWindow();
  if (!window) return "no window";
  DWORD id = 0;
  GetWindowThreadProcessId(window, &id);
  std::string program = "?";
  if (const HANDLE process = OpenProcess(PROCESS_QUERY_LIMITED_INFORMATION, FALSE, id)) {
    wchar_t path[260];
    // Goes in as the room in characters and comes back as the length of the path.
    DWORD length = std::size(path);
    if (QueryFullProcessImageNameW(process, 0, path, &length))
      program = ToUtf8(std::filesystem::path(path).filename().native());
    CloseHandle(process);
  }
  wchar_t name[128] = L"";
  GetClassNameW(window, name, std::size(name));
  return program + " (" + ToUtf8(name) + ")";
}

}  // namespace launcher
