/*
 * Finishes the rows that the categories make before they join the list, and supplies the switch
 * row and the size texts that several of them share.
 */
#include "launcher/settings/rows.h"

#include <algorithm>

namespace launcher {

void AppendRow(RowList& list, SettingRow row) {
  // With five choices an index of 7 becomes 4. Without choices the upper bound would be -1, below
  // the lower one, which std::clamp doesn't allow; hence the inner max.
  row.index = std::clamp<int32_t>(row.index, 0, std::max<int32_t>(static_cast<int32_t>(row.choices.size()) - 1, 0));
  // The exchange empties the pending heading, so just one row gets it.
  if (!list.pending_heading.empty()) row.heading = std::exchange(list.pending_heading, {});
  list.rows.push_back(std::move(row));
}

std::vector<RowChoice> OnAndOff(const App& app) {
  return {{.text = app.strings[text::kSwitchOn]}, {.text = app.strings[text::kOff]}};
}

// On is index 0, as in OnAndOff. The row refers to the option inside `app`, which must outlive it.
SettingRow SwitchRow(App& app, const SwitchSetting& setting) {
  bool& value = app.options.*setting.value;
  return {.key = setting.key,
          .label = app.strings[setting.name],
          .description = app.strings[setting.description],
          .help = app.strings[setting.help],
          .choices = OnAndOff(app),
          .index = value ? 0 : 1,
          .is_switch = true,
          .apply = [&value](int32_t index) { value = index == 0; }};
}

std::string SizeText(Size size) { return std::to_string(size.width) + " × " + std::to_string(size.height); }

std::string ScaleText(const App& app, std::pair<int32_t, int32_t> scale) {
  // Scale {2, 2} gives "2560 × 1440 (2×)". The factor shown is the horizontal one.
  const std::string size = SizeText({1280 * scale.first, 720 * scale.second}) + " ";
  if (scale == std::pair{1, 1}) return size + app.strings[text::kOriginalResolution];
  return size + "(" + std::to_string(scale.first) + "×)";
}

}  // namespace launcher
