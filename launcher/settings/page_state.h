// What the Settings and Mods pages remember between frames. The rows themselves live for one frame only.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <map>
#include <vector>

#include "imgui.h"
#include "imgui_internal.h"
#include "launcher/settings/playback_devices.h"

namespace launcher {

struct SettingsPageState {
  std::array<int32_t, 14> selected_row{};  // by category
  ImGuiID selected_id = 0;
  ImGuiID category_id = 0;        // of the current category's entry in the list
  std::vector<ImRect> row_rects;  // of the last frame
  std::map<ImGuiID, float> row_animations;
  int32_t hover_candidate = -1;
  double hover_since = 0;
  bool hover_mode = false;  // the mouse drives the selection
  int32_t last_frame = -1;
  int32_t last_category = -1;
  std::chrono::steady_clock::time_point animation_until{};
  PlaybackDevices playback_devices;
};

}  // namespace launcher
