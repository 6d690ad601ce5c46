// The Mods categories. Nearly all of their rows come from the tables of the game's own settings.
#include "launcher/settings/categories.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

// SwitchRow reads and writes the option through the member pointer, so the table needs no App and
// can be a constant.
constexpr SwitchSetting kDebugKeys = {"debug_hotkeys", &Options::debug_hotkeys, text::kDebugKeys,
                                      text::kDebugKeysDescription, text::kDebugKeysHelp};

void AddDebugKeys(const RowContext& context) {
  SettingRow row = SwitchRow(context.app, kDebugKeys);
  // Clashes are looked up only while the keys are switched on. If there are any, they take the
  // place of the usual description; the help stays.
  const std::string clashes = context.app.options.debug_hotkeys ? context.app.DebugKeyClashes() : "";
  if (!clashes.empty()) row.description = Fill(context.app.strings[text::kDebugKeysClash], clashes.c_str());
  AppendRow(context.list, std::move(row));
}

}  // namespace

// A pending heading waits for the next row. If the look group adds no rows, the first of the
// extras carries its heading; if the shape group adds none, its heading is overwritten by the next
// one.
void AddHighwayRows(const RowContext& context) {
  context.list.pending_heading = context.app.strings[text::kSectionShape];
  game::AddGroupRows(context, game::ToggleGroup::kHighwayShape, false);
  context.list.pending_heading = context.app.strings[text::kSectionLook];
  game::AddGroupRows(context, game::ToggleGroup::kHighwayLook, false);
  game::AddGroupRows(context, game::ToggleGroup::kHighwayExtras, false);
}

void AddGameplayRows(const RowContext& context) { game::AddGroupRows(context, game::ToggleGroup::kGameplay, false); }

void AddStageRows(const RowContext& context) {
  game::AddGroupRows(context, game::ToggleGroup::kStage, false);
  game::AddGroupRows(context, game::ToggleGroup::kStageExtras, false);
}

void AddSoundRows(const RowContext& context) { game::AddGroupRows(context, game::ToggleGroup::kSound, false); }

// The debug keys aren't in the game's tables, so their row is added by hand after the group.
void AddToolsRows(const RowContext& context) {
  game::AddGroupRows(context, game::ToggleGroup::kTools, false);
  AddDebugKeys(context);
}

}  // namespace launcher
