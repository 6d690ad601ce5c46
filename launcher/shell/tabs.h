// The header's six tabs and the pages behind each.
#pragma once

#include <array>
#include <cstdint>

#include "launcher/app.h"
#include "launcher/texts/text_ids.h"

namespace launcher {

struct Tab {
  int32_t page;  // the one it opens
  text::Id label;
};

inline constexpr std::array<Tab, 6> kTabs = {{
    {kPlayPage, text::kTabPlay},
    {kDlcPage, text::kTabDlc},
    {kAchievementsPage, text::kTabAchievements},
    {kModsHighwayPage, text::kTabMods},
    {kControlsPage, text::kTabControls},
    {kSettingsDisplayPage, text::kTabSettings},
}};

int32_t TabPageOf(int32_t page);  // the page of its tab; the profile pages have no tab and give themselves
bool IsProfilePage(int32_t page);

}  // namespace launcher
