/*
 * Maps page numbers to the header's tabs and moves between pages. SwitchTab finds the current tab
 * through TabPageOf and leaves the change itself to SetPage, which ends capture and editing first.
 * ParentPage and PageName answer from switches, with a default for numbers they don't list.
 */
#include "launcher/shell/tabs.h"

#include <algorithm>

#include "launcher/ui/focus.h"

namespace launcher {

// Works by ranges, so the mods pages have to be numbered in one run up to kControlsPage, and the
// settings pages in one run that ends with kSettingsUpdatesPage.
int32_t TabPageOf(int32_t page) {
  if (page >= kModsHighwayPage && page < kControlsPage) return kModsHighwayPage;
  if (page >= kSettingsDisplayPage && page <= kSettingsUpdatesPage) return kSettingsDisplayPage;
  return page;
}

bool IsProfilePage(int32_t page) { return page >= kProfilesPage && page <= kProfileEditPage; }

void App::SetPage(int32_t new_page, bool take_focus) {
  CancelCapture();
  ui::SetEditing(0);
  page = new_page;
  if (take_focus) focus_request = true;
}

void App::SwitchTab(int32_t direction) {
  const auto is_current = [this](const Tab& tab) { return tab.page == TabPageOf(page); };
  const auto current = std::find_if(kTabs.begin(), kTabs.end(), is_current);
  const auto count = static_cast<int32_t>(kTabs.size());
  auto index = static_cast<int32_t>(current - kTabs.begin()) + direction;
  // A page without a tab enters at the first tab when going right and at the last when going left.
  if (current == kTabs.end()) index = direction > 0 ? 0 : count - 1;
  // Adding count keeps the left operand from going negative: from the first of six tabs, -1
  // becomes 5.
  SetPage(kTabs[(index + count) % count].page, true);
}

int32_t App::ParentPage() const {
  switch (page) {
    case kProfilePage:
      return kProfilesPage;
    case kProfileGamePage:
      return kProfilePage;
    // The way back from here is stored when needed, not fixed as for the other pages.
    case kProfileEditPage:
      return profiles.edit_return_page;
    default:
      return kPlayPage;
  }
}

const char* App::PageName(int32_t page) {
  switch (page) {
    case kPlayPage:
      return "Play";
    case kDlcPage:
      return "DLC";
    case kAchievementsPage:
      return "Achievements";
    case kModsHighwayPage:
      return "Mods: Highway";
    case kModsGameplayPage:
      return "Mods: Gameplay";
    case kModsStagePage:
      return "Mods: Stage";
    case kModsSoundPage:
      return "Mods: Sound";
    case kModsToolsPage:
      return "Mods: Tools";
    case kControlsPage:
      return "Controls";
    case kSettingsDisplayPage:
      return "Settings: Display";
    case kSettingsGraphicsPage:
      return "Settings: Graphics";
    case kSettingsEffectsPage:
      return "Settings: Effects";
    case kSettingsAudioPage:
      return "Settings: Audio";
    case kSettingsGamePage:
      return "Settings: Game";
    case kSettingsUpdatesPage:
      return "Settings: Updates";
    case kProfilesPage:
      return "Profiles";
    case kProfilePage:
      return "Profile";
    case kProfileGamePage:
      return "Profile: a game";
    case kProfileEditPage:
      return "Profile: edit";
    default:
      return "?";
  }
}

}  // namespace launcher
