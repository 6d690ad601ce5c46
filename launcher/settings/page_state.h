// What the Settings and Mods pages remember between frames.
#pragma once

#include <algorithm>
#include <array>

#include "launcher/parts/row_list.h"
#include "launcher/settings/categories.h"
#include "launcher/settings/playback_devices.h"

namespace launcher {

struct SettingsPageState {
  std::array<RowListState, 14> lists;  // by category
  Columns columns;                     // the categories and the rows of the current one
  PlaybackDevices playback_devices;

  RowListState& ListOf(SettingsCategory category) { return lists[static_cast<size_t>(category)]; }
  bool RowsMove() const {
    const auto now = std::chrono::steady_clock::now();
    return std::ranges::any_of(lists, [&](const RowListState& list) { return now < list.animation_until; });
  }
};

}  // namespace launcher
