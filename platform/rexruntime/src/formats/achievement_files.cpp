#include "formats/achievement_files.h"

#define TOML_EXCEPTIONS 0
#include <toml++/toml.hpp>

#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace rex::formats {
namespace {

std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (const char letter : text) {
    const auto code = static_cast<unsigned char>(letter);
    if (letter == '"' || letter == '\\') {
      quoted += {'\\', letter};
    } else if (code < 0x20 || code == 0x7F) {
      char escape[8];
      std::snprintf(escape, sizeof escape, "\\u%04X", code);
      quoted += escape;
    } else {
      quoted += letter;
    }
  }
  return quoted + "\"";
}

void AppendTexts(std::string& toml, std::string_view key, const system::LocalizedText& texts) {
  if (texts.empty()) return;
  toml += "[achievements." + std::string(key) + "]\n";
  for (const auto& [language, text] : texts) toml += language + " = " + Quoted(text) + "\n";
}

int64_t AsTime(const toml::node* value) {
  if (!value) return 0;
  if (const auto* integer = value->as_integer()) return integer->get();
  if (const auto* boolean = value->as_boolean()) return boolean->get();
  const auto* number = value->as_floating_point();
  const bool whole = number && std::abs(number->get()) < 9e18 && std::trunc(number->get()) == number->get();
  return whole ? static_cast<int64_t>(number->get()) : 0;
}

}  // namespace

std::string WriteAchievementList(const system::TitleImage& image, std::string_view icon_folder) {
  std::string toml = "# The title's achievements, written by the game for its launcher\n";
  toml += "default_language = " + Quoted(image.default_language) + "\n";
  if (image.achievements.empty()) toml += "achievements = []\n";
  for (const system::ImageAchievement& achievement : image.achievements) {
    const std::string id = std::to_string(achievement.id);
    toml += "\n[[achievements]]\nid = " + id + "\ngamerscore = " + std::to_string(achievement.gamerscore) +
            "\nflags = " + std::to_string(achievement.flags) + "\n";
    if (!achievement.icon.empty()) toml += "icon = " + Quoted(std::string(icon_folder) + "/" + id + ".png") + "\n";
    AppendTexts(toml, "label", achievement.label);
    AppendTexts(toml, "description", achievement.description);
    AppendTexts(toml, "unachieved_description", achievement.unachieved_description);
  }
  return toml;
}

std::optional<Unlocks> ReadUnlocks(std::string_view toml) {
  const toml::parse_result parsed = toml::parse(toml);
  if (!parsed) return std::nullopt;
  Unlocks unlocks;
  const toml::table* unlocked = parsed.table()["unlocked"].as_table();
  if (!unlocked) return unlocks;
  for (const auto& [key, entry] : *unlocked) {
    const uint32_t id = static_cast<uint32_t>(std::strtoul(std::string(key.str()).c_str(), nullptr, 10));
    const toml::table* fields = entry.as_table();
    if (id != 0) unlocks[id] = AsTime(fields ? fields->get("filetime") : nullptr);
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
