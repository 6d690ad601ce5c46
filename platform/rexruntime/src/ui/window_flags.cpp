/*
 * Keeps the window's settings in atomics and ties them to named flags during static
 * initialization. The atomics start from constants, so they are ready before the registrars refer
 * to them. Resolution() goes another way: it queries its flag as text and parses it anew at each
 * call, so it keeps no state here.
 */
#include "window_flags.h"

#include <charconv>

namespace rex::ui {

std::atomic<bool> fullscreen{false};
std::atomic<bool> fullscreen_exclusive{false};
std::atomic<bool> fullscreen_borderless_window{false};
std::atomic<int32_t> monitor{0};
std::atomic<int32_t> window_width{0};
std::atomic<int32_t> window_height{0};
std::atomic<bool> cursor_auto_hide{true};
std::atomic<int32_t> cursor_auto_hide_ms{2000};

namespace {

const cvar::FlagRegistrar registrars[] = {
    cvar::FlagRegistrar(cvar::Describe("fullscreen", "Window", "Fill the whole screen", fullscreen)),
    cvar::FlagRegistrar(cvar::Describe(
        "fullscreen_exclusive", "Window",
        "Take the screen for the game alone when it fills it; false = a borderless window", fullscreen_exclusive)),
    cvar::FlagRegistrar(cvar::Describe("fullscreen_borderless_window", "Window",
                                       "Read by the launcher where fullscreen_exclusive is not set",
                                       fullscreen_borderless_window)),
    cvar::FlagRegistrar(cvar::Describe("monitor", "Window",
                                       "The monitor to play on: 1 = the primary one, 2 and up = the others", monitor)),
    cvar::FlagRegistrar(cvar::Describe(
        "window_width", "Window", "The window's width at 96 dots per inch; 0 = as the resolution says", window_width)),
    cvar::FlagRegistrar(cvar::Describe("window_height", "Window",
                                       "The window's height at 96 dots per inch; 0 = as the resolution says",
                                       window_height)),
    cvar::FlagRegistrar(
        cvar::Describe("cursor_auto_hide", "Window", "Hide the mouse cursor while it rests", cursor_auto_hide)),
    cvar::FlagRegistrar(cvar::Describe("cursor_auto_hide_ms", "Window",
                                       "How long the mouse rests before its cursor is hidden, in milliseconds",
                                       cursor_auto_hide_ms)),
};

}  // namespace

std::optional<std::pair<int32_t, int32_t>> Resolution() {
  const std::string text = cvar::Query<std::string>("resolution");
  int32_t width = 0, height = 0;
  // `separator` and `rest` below point into `text` as well, so it has to stay alive until the
  // parsing is done.
  const char* end = text.data() + text.size();
  const auto [separator, width_error] = std::from_chars(text.data(), end, width);
  // Empty text or a number too large for int32_t ends here with an error. The test against `end`
  // has to come before the character is read, as "1920" leaves nothing behind the number.
  if (width_error != std::errc() || separator == end || *separator != 'x') return std::nullopt;
  const auto [rest, height_error] = std::from_chars(separator + 1, end, height);
  // The whole text must be used up, so "1920x1080p" is refused. from_chars takes a minus sign,
  // hence the test for positive sizes.
  if (height_error != std::errc() || rest != end || width <= 0 || height <= 0) return std::nullopt;
  return std::pair(width, height);
}

}  // namespace rex::ui
