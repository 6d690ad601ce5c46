// The player's settings of the window.
#pragma once

#include <optional>
#include <utility>

#include "rex/flag.h"

namespace rex::ui {

extern std::atomic<bool> fullscreen_exclusive;
extern std::atomic<int32_t> window_width;
extern std::atomic<int32_t> window_height;

std::optional<std::pair<int32_t, int32_t>>
Resolution();  // of the flag "resolution", "1920x1080"; none while it is empty

}  // namespace rex::ui
