/*
 * Holds one table that ties each category to its page, texts, groups of game settings, row builder
 * and reset, and answers two lookups in it. Both lookups pass through the same test, so a category
 * whose groups have no settings in the game is neither opened nor offered. The resets are plain
 * functions that take the options, so that the table can hold their addresses.
 */
#include "launcher/settings/categories.h"

#include <algorithm>

namespace launcher {
namespace {

using enum SettingsCategory;

// OnMonitorChanged has to come second so that it works from the options as the reset leaves them.
// The monitor row in display.cpp keeps the same order.
void ResetDisplay(Options& options) {
  options.ResetDisplay();
  options.OnMonitorChanged();
}

void ResetGraphics(Options& options) {
  options.ResetGraphics();
  // The reset may leave velt_renderer on only together with vulkan_present. The &= can switch it
  // off but never on.
  options.velt_renderer &= options.vulkan_present;
}

// Wraps a resetting method of Options in a plain function that fits CategoryInfo::reset. The
// method is a template argument, so each one gets a function of its own and nothing has to be
// stored.
template <void (Options::*Reset)()>
void With(Options& options) {
  (options.*Reset)();
}

// The order matters: ListedBeside returns categories in it, and CategoryOfPage falls back to the
// first that is listed. Whoever calls add_rows or reset must allow for null, which Updates has for
// both.
const CategoryInfo kCategories[] = {
    {kHighway,
     kModsHighwayPage,
     text::kCategoryHighway,
     text::kHighwayCategoryText,
     {game::ToggleGroup::kHighwayShape, game::ToggleGroup::kHighwayLook, game::ToggleGroup::kHighwayExtras},
     AddHighwayRows,
     With<&Options::ResetHighway>},
    {kGameplay,
     kModsGameplayPage,
     text::kCategoryGameplay,
     text::kGameplayCategoryText,
     {game::ToggleGroup::kGameplay},
     AddGameplayRows,
     With<&Options::ResetGameplay>},
    {kStage,
     kModsStagePage,
     text::kCategoryStage,
     text::kStageCategoryText,
     {game::ToggleGroup::kStage, game::ToggleGroup::kStageExtras},
     AddStageRows,
     With<&Options::ResetStage>},
    {kSound,
     kModsSoundPage,
     text::kCategorySound,
     text::kSoundCategoryText,
     {game::ToggleGroup::kSound},
     AddSoundRows,
     With<&Options::ResetSound>},
    {kTools,
     kModsToolsPage,
     text::kCategoryTools,
     text::kToolsCategoryText,
     {},
     AddToolsRows,
     With<&Options::ResetTools>},
    {kDisplay,
     kSettingsDisplayPage,
     text::kCategoryDisplay,
     text::kDisplayCategoryText,
     {},
     AddDisplayRows,
     ResetDisplay},
    {kGraphics,
     kSettingsGraphicsPage,
     text::kCategoryGraphics,
     text::kGraphicsCategoryText,
     {},
     AddGraphicsRows,
     ResetGraphics},
    {kEffects,
     kSettingsEffectsPage,
     text::kCategoryEffects,
     text::kEffectsCategoryText,
     {},
     AddEffectsRows,
     With<&Options::ResetEffects>},
    {kAudio,
     kSettingsAudioPage,
     text::kCategoryAudio,
     text::kAudioCategoryText,
     {},
     AddAudioRows,
     With<&Options::ResetAudio>},
    {kGame,
     kSettingsGamePage,
     text::kCategoryGame,
     text::kGameCategoryText,
     {},
     AddGameRows,
     With<&Options::ResetGame>},
    {kUpdates, kSettingsUpdatesPage, text::kCategoryUpdates, text::kUpdatesCategoryText, {}, nullptr, nullptr},
};

bool IsListed(const CategoryInfo& category) { return category.groups.empty() || game::AnyInGroups(category.groups); }

}  // namespace

const CategoryInfo& CategoryOfPage(Page page) {
  const auto found = std::ranges::find(kCategories, page, &CategoryInfo::page);
  if (found != std::end(kCategories) && IsListed(*found)) return *found;
  // Reached for a page that is not in the table as well as for one that is not listed. The search
  // can't come up empty, because categories without groups, such as Tools, pass at all times.
  return *std::ranges::find_if(kCategories, IsListed);
}

// The result includes the category itself if it is listed. The pointers lead into the static table
// and stay valid.
std::vector<const CategoryInfo*> ListedBeside(const CategoryInfo& category) {
  std::vector<const CategoryInfo*> listed;
  for (const CategoryInfo& candidate : kCategories)
    if (candidate.IsMod() == category.IsMod() && IsListed(candidate)) listed.push_back(&candidate);
  return listed;
}

}  // namespace launcher
