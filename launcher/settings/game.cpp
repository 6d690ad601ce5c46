// Settings: Game. Languages and how the game starts.
#include <algorithm>

#include "launcher/options/languages.h"
#include "launcher/settings/categories.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

// The launcher and the game speak the same languages.
std::vector<RowChoice> LanguageNames() {
  // Entry i names kConsoleLanguages[i]. Both language rows turn an index back into a language by
  // this order, so nothing may be sorted or left out here.
  std::vector<RowChoice> names;
  for (const int32_t language : kConsoleLanguages) names.push_back({.text = LanguageName(language)});
  return names;
}

void AddLauncherLanguage(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  // Empty when the stored value matches no language of the game, in which case the row shows the
  // automatic entry.
  const std::optional<int32_t> stored = GameLanguageOfConsole(options.launcher_language);
  // Index 0 is the automatic entry, so the languages are shifted by one. The language at position
  // 2 is shown at index 3, and apply(3) stores kConsoleLanguages[2]. Automatic is stored as 0.
  SettingRow row = {.key = "launcher_language",
                    .label = strings[text::kLauncherLanguage],
                    .description = strings[text::kLauncherLanguageDescription],
                    .help = strings[text::kLauncherLanguageHelp],
                    .choices = LanguageNames(),
                    .index = stored ? 1 + *stored : 0,
                    .apply = [&options](int32_t index) {
                      options.launcher_language = index == 0 ? 0 : kConsoleLanguages[index - 1];
                    }};
  const std::string automatic = Fill(strings[text::kAutomaticIs], LanguageName(WindowsLanguage()));
  // Goes in front only now, but the index and apply above already count it.
  row.choices.insert(row.choices.begin(), {.text = automatic});
  AppendRow(context.list, std::move(row));
}

void AddGameLanguage(const RowContext& context) {
  Options& options = context.app.options;
  // Unlike the launcher's language, the option holds the position in the list itself. There is no
  // automatic entry here, so nothing is shifted.
  AppendRow(context.list, {.key = "language",
                           .label = context.app.strings[text::kGameLanguage],
                           .description = context.app.strings[text::kGameLanguageDescription],
                           .choices = LanguageNames(),
                           .index = options.game_language,
                           .apply = [&options](int32_t index) { options.game_language = index; }});
}

}  // namespace

// Each heading is set just before the rows that belong under it. The rows for the start and the
// menus come from the game's own tables.
void AddGameRows(const RowContext& context) {
  context.list.pending_heading = context.app.strings[text::kSectionLanguage];
  AddLauncherLanguage(context);
  AddGameLanguage(context);
  context.list.pending_heading = context.app.strings[text::kSectionGameStart];
  game::AddGroupRows(context, game::ToggleGroup::kStart, false);
  context.list.pending_heading = context.app.strings[text::kSectionOther];
  game::AddGroupRows(context, game::ToggleGroup::kMenus, false);
}

}  // namespace launcher
