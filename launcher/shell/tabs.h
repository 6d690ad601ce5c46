// The header's six tabs.
#pragma once

#include <algorithm>
#include <array>

#include "launcher/shell/pages.h"

namespace launcher {

struct Tab {
  Page page;  // the one it opens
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

// The tab that the page belongs to; the end of the table for the profile pages, which have none.
inline auto TabOf(Page page) { return std::ranges::find(kTabs, InfoOf(page).tab, &Tab::page); }
inline bool HasTab(Page page) { return TabOf(page) != kTabs.end(); }

}  // namespace launcher
