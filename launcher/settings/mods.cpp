// The Mods categories. Nearly all of their rows come from the tables of the game's own settings.
#include "launcher/settings/categories.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

void AddDebugKeys(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  SettingRow row = {.key = "debug_hotkeys",
                    .label = strings[text::kDebugKeys],
                    .description = strings[text::kDebugKeysDescription],
                    .help = strings[text::kDebugKeysHelp],
                    .choices = OnAndOff(context.app),
                    .index = options.debug_hotkeys ? 0 : 1,
                    .is_switch = true,
                    .apply = [&options](int32_t index) { options.debug_hotkeys = index == 0; }};
  const std::string clashes = options.debug_hotkeys ? context.app.DebugKeyClashes() : "";
  if (!clashes.empty()) row.description = Fill(strings[text::kDebugKeysClash], clashes.c_str());
  AppendRow(context.list, std::move(row));
}

}  // namespace

void AddHighwayRows(const RowContext& context) {
  context.list.pending_heading = context.app.strings[text::kSectionShape];
  game::AddGroupRows(context, 7, false);
  context.list.pending_heading = context.app.strings[text::kSectionLook];
  game::AddGroupRows(context, 9, false);
}

void AddGameplayRows(const RowContext& context) { game::AddGroupRows(context, 12, false); }

void AddStageRows(const RowContext& context) { game::AddGroupRows(context, 8, false); }

void AddSoundRows(const RowContext& context) { game::AddGroupRows(context, 5, false); }

void AddToolsRows(const RowContext& context) {
  game::AddGroupRows(context, 6, false);
  AddDebugKeys(context);
}

}  // namespace launcher
