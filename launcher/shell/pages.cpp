/*
 * Keeps one table row for each page and answers from it what the page is called, which tab and
 * parent it has, and what draws it. Lookups go through InfoOf, which falls back to the table's
 * last row, so callers get a usable row for any number. SwitchTab finds the neighbouring tab and
 * hands its page to SetPage, which ends what was going on in the old page before it changes the
 * number. ParentPage follows the table too, with one page as the exception.
 */
#include "launcher/shell/pages.h"

#include <algorithm>
#include <iterator>

#include "launcher/content/dlc.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/tabs.h"
#include "launcher/ui/focus.h"

namespace launcher {
namespace {

// clang-format off
constexpr PageInfo kPages[] = {
    // page                 name                  tab                   parent         draw                    footer
    {kPlayPage,             "Play",               kPlayPage,            kPlayPage,     &App::PlayPage,         PlayHints},
    {kDlcPage,              "DLC",                kDlcPage,             kPlayPage,     &App::DlcPage,          DlcHints, &App::SetDlcFolder},
    {kAchievementsPage,     "Achievements",       kAchievementsPage,    kPlayPage,     &App::AchievementsPage, AchievementsHints},
    {kModsHighwayPage,      "Mods: Highway",      kModsHighwayPage,     kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kModsGameplayPage,     "Mods: Gameplay",     kModsHighwayPage,     kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kModsStagePage,        "Mods: Stage",        kModsHighwayPage,     kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kModsSoundPage,        "Mods: Sound",        kModsHighwayPage,     kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kModsToolsPage,        "Mods: Tools",        kModsHighwayPage,     kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kControlsPage,         "Controls",           kControlsPage,        kPlayPage,     &App::ControlsPage,     ControlsHints},
    {kSettingsDisplayPage,  "Settings: Display",  kSettingsDisplayPage, kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kSettingsGraphicsPage, "Settings: Graphics", kSettingsDisplayPage, kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kSettingsEffectsPage,  "Settings: Effects",  kSettingsDisplayPage, kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kSettingsAudioPage,    "Settings: Audio",    kSettingsDisplayPage, kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kSettingsGamePage,     "Settings: Game",     kSettingsDisplayPage, kPlayPage,     &App::SettingsPage,     SettingsHints},
    {kSettingsUpdatesPage,  "Settings: Updates",  kSettingsDisplayPage, kPlayPage,     &App::SettingsPage,     UpdatesHints},
    {kProfilesPage,         "Profiles",           kProfilesPage,        kPlayPage,     &App::ProfilesPage,     ProfilesHints},
    {kProfilePage,          "Profile",            kProfilePage,         kProfilesPage, &App::ProfilePage,      ProfileHints},
    {kProfileGamePage,      "Profile: a game",    kProfileGamePage,     kProfilePage,  &App::ProfileGamePage,  ProfileGameHints},
    {kProfileEditPage,      "Profile: edit",      kProfileEditPage,     kProfilesPage, &App::ProfileEditPage,  ProfileEditHints},
    // Any other number: the first category that is listed takes its place.
    {kNoPage,               "?",                  kModsHighwayPage,     kPlayPage,     &App::SettingsPage,     SettingsHints},
};
// clang-format on

}  // namespace

// The row for kNoPage has to stay last, because a number without a row of its own gets whatever
// stands there. The reference points into the constant table, so it stays valid.
const PageInfo& InfoOf(Page page) {
  const auto found = std::ranges::find(kPages, page, &PageInfo::page);
  return found != std::end(kPages) ? *found : *std::prev(std::end(kPages));
}

const char* App::PageName(Page page) { return InfoOf(page).name; }

void App::SetPage(Page new_page, bool take_focus) {
  CancelCapture();
  ui::SetEditing(0);
  // Compares with the old page, so it has to come before the assignment below. Choosing the DLC
  // page while it is already shown doesn't look again.
  if (new_page == kDlcPage && page != kDlcPage) LookForDlcChanges(*this);
  page = new_page;
  if (take_focus) focus_request = true;
}

// Steps through the tabs and wraps at both ends. With six tabs, one step right from index 5 gives
// 6, and (6 + 6) % 6 is 0; one step left from 0 gives -1, and (-1 + 6) % 6 is 5.
void App::SwitchTab(int32_t direction) {
  const auto count = static_cast<int32_t>(kTabs.size());
  auto index = static_cast<int32_t>(TabOf(page) - kTabs.begin()) + direction;
  // Without a tab, TabOf gives the end of the table, index 6. A step right would make 7 and land
  // on index 1, past the first tab, so the index is set to the first or last tab instead.
  if (!HasTab(page)) index = direction > 0 ? 0 : count - 1;
  SetPage(kTabs[(index + count) % count].page, true);
}

// The edit page goes back to the page stored in the profiles state; the parent in its table row
// isn't used here.
Page App::ParentPage() const { return page == kProfileEditPage ? profiles.edit_return_page : InfoOf(page).parent; }

}  // namespace launcher
