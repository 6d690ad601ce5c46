/*
 * Turns achievement data into TOML and reads the unlock state back. The list is only written here,
 * for other programs to read, while WriteUnlocks and ReadUnlocks form a pair: one table per id,
 * such as [unlocked.7], with its time inside.
 */
#include "formats/achievement_files.h"

#include <cstdlib>

#include "files/toml.h"

namespace rex::formats {
namespace {

void AppendTexts(std::string& toml, std::string_view key, const system::LocalizedText& texts) {
  if (texts.empty()) return;
  // In TOML this header belongs to the latest [[achievements]] element, so it must follow that
  // element's plain keys; a key written after it would land in the language table.
  toml += "[achievements." + std::string(key) + "]\n";
  for (const auto& [language, text] : texts) toml += language + " = " + files::TomlString(text) + "\n";
}

}  // namespace

std::string WriteAchievementList(const system::TitleImage& image, std::string_view icon_folder) {
  std::string toml = "# The title's achievements, written by the game for its launcher\n";
  toml += "default_language = " + files::TomlString(image.default_language) + "\n";
  // Only for an empty list: TOML doesn't let [[achievements]] extend an array that was already
  // given as a value.
  if (image.achievements.empty()) toml += "achievements = []\n";
  for (const system::ImageAchievement& achievement : image.achievements) {
    const std::string id = std::to_string(achievement.id);
    toml += "\n[[achievements]]\nid = " + id + "\ngamerscore = " + std::to_string(achievement.gamerscore) +
            "\nflags = " + std::to_string(achievement.flags) + "\n";
    if (!achievement.icon.empty())
      toml += "icon = " + files::TomlString(std::string(icon_folder) + "/" + id + ".png") + "\n";
    AppendTexts(toml, "label", achievement.label);
    AppendTexts(toml, "description", achievement.description);
    AppendTexts(toml, "unachieved_description", achievement.unachieved_description);
  }
  return toml;
}

std::optional<Unlocks> ReadUnlocks(std::string_view toml) {
  const std::optional<toml::table> table = files::ParseToml(toml);
  if (!table) return std::nullopt;
  Unlocks unlocks;
  const toml::table* unlocked = (*table)["unlocked"].as_table();
  // A sound file without the table means nothing is unlocked yet, unlike a text that can't be
  // parsed.
  if (!unlocked) return unlocks;
  for (const auto& [key, entry] : *unlocked) {
    // A key that isn't a number becomes 0 here and is skipped below. An entry without a usable
    // time stays unlocked, with time 0.
    const uint32_t id = static_cast<uint32_t>(std::strtoul(std::string(key.str()).c_str(), nullptr, 10));
    const toml::table* fields = entry.as_table();
    if (id != 0) unlocks[id] = files::AsInteger(fields ? fields->get("filetime") : nullptr).value_or(0);
  }
  return unlocks;
}

std::string WriteUnlocks(const Unlocks& unlocks) {
  std::string toml = "# Achievement unlock state - managed by the runtime\n\n";
  for (const auto& [id, time] : unlocks) {
    toml += "[unlocked." + std::to_string(id) + "]\nfiletime = " + std::to_string(time) + "\n\n";
  }
  return toml;
}

}  // namespace rex::formats
