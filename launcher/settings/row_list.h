// The list of a category's rows on the page: which row is selected, how rows open and close, and how the player's
// input changes their values.
#pragma once

#include "imgui.h"
#include "imgui_internal.h"
#include "launcher/settings/categories.h"

namespace launcher {

// Returns whether a row changed the options.
bool DrawRowList(App& app, SettingsCategory category, std::vector<SettingRow>& rows, const ImRect& area);

}  // namespace launcher
