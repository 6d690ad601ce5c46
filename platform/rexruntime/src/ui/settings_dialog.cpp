/*
 * Draws the settings window, in which the player searches, changes and resets the program's flags.
 * The flags are collected once, when the dialog is made, and grouped by category, while their
 * values are read afresh in each frame. Draw shows the chosen category or the search's matches,
 * and each row hands an edit or a reset to Change. That sets the running flag first and then
 * writes it to the configuration file, leaving a notice for the panel to show.
 */
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <map>

#include "config_files.h"
#include "files/files.h"
#include "files/toml.h"
#include "files/toml_edit.h"
#include "rex/filesystem.h"
#include "rex/flag.h"
#include "rex/logging.h"
#include "rex/ui/dialogs.h"
#include "widgets.h"

namespace rex::ui {
namespace {

using cvar::FlagEntry;
using cvar::ValueType;

bool Contains(std::string_view text, std::string_view wanted) {
  // The parameters are unsigned because std::tolower isn't defined for negative characters.
  const auto same = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
  return std::search(text.begin(), text.end(), wanted.begin(), wanted.end(), same) != text.end();
}

// A value's widget; gives the text that the player has set.
std::optional<std::string> EditValue(const FlagEntry& flag, const std::string& value, std::array<char, 1024>& typed) {
  if (flag.type == ValueType::kBool) {
    bool on = cvar::ParseBool(value);
    // The checkbox reports true in the frame of the click, so a value left alone gives nothing.
    if (ImGui::Checkbox("##value", &on)) return on ? "true" : "false";
    return std::nullopt;
  }
  ImGui::SetNextItemWidth(-1);
  if (!flag.allowed.empty()) {
    std::optional<std::string> chosen;
    if (!ImGui::BeginCombo("##value", value.c_str())) return chosen;
    for (const std::string& text : flag.allowed) {
      if (ImGui::Selectable(text.c_str(), text == value)) chosen = text;
    }
    ImGui::EndCombo();
    return chosen;
  }
  // The buffer is filled from the flag in each frame, with at most 1023 bytes and the end mark. A
  // field being edited keeps its own text inside ImGui, so the refill doesn't undo the typing.
  const size_t length = std::min(value.size(), typed.size() - 1);
  std::memcpy(typed.data(), value.data(), length);
  typed[length] = '\0';
  ImGui::InputText("##value", typed.data(), typed.size(),
                   flag.type == ValueType::kText ? 0 : ImGuiInputTextFlags_CharsScientific);
  // Waits until the player leaves the field, so half-typed numbers are neither set nor saved.
  if (ImGui::IsItemDeactivatedAfterEdit()) return typed.data();
  return std::nullopt;
}

}  // namespace

// Defined here so that the header needs none of these types.
struct SettingsDialog::State {
  std::filesystem::path config_file;
  std::map<std::string, std::vector<FlagEntry>> categories;
  std::string category;
  std::array<char, 128> search{};
  // One buffer serves all the text fields, as each fills it anew before use.
  std::array<char, 1024> typed{};
  std::string notice;

  explicit State(std::filesystem::path file) : config_file(std::move(file)) {
    // What only counts at the start is left to the command line: saved, some of it would end every later start. This
    // window's own key and the switch for it are left to the files: changed here, they would keep the window open.
    for (FlagEntry& flag : cvar::Flags()) {
      const bool is_for_own_key = flag.name == "bind_settings" || flag.name == "debug_hotkeys";
      if (!flag.hidden && flag.lifecycle != cvar::Lifecycle::kStartOnly && !is_for_own_key)
        categories[flag.category].push_back(std::move(flag));
    }
    // The map is sorted, so this is the first category by name.
    if (!categories.empty()) category = categories.begin()->first;
  }
  void Change(const FlagEntry& flag, const std::string& text);
  void DrawCategories();
  void DrawFlag(const ImGuiDrawer& drawer, const FlagEntry& flag);
};

// The file is the player's: one that can't be read or understood is left alone.
void SettingsDialog::State::Change(const FlagEntry& flag, const std::string& text) {
  // A refused value ends here, before the file is touched.
  if (!cvar::SetFlagByName(flag.name, text)) {
    notice = fmt::format("{} can't be \"{}\"", flag.name, text);
    return;
  }
  // Read back, so that the file gets the value as the flag holds it and not as it was typed.
  const std::string value = cvar::GetFlagByName(flag.name);
  const std::optional<std::string> toml = ReadWholeFile(config_file);
  std::error_code error;
  const bool usable =
      toml ? files::ParseToml(*toml).has_value() : !std::filesystem::exists(config_file, error) && !error;
  // Text needs TOML's quotes and escapes; numbers and booleans are written bare.
  const std::string written = flag.type == ValueType::kText ? files::TomlString(value) : value;
  const bool saved =
      usable && files::ReplaceWhole(config_file, files::SetTomlValue(toml.value_or(""), flag.name, written));
  if (!saved) {
    // The new value stays in force for this run.
    notice = flag.name + " is set, but could not be saved";
    log::Warn("The setting {} could not be written to the configuration file", flag.name);
    return;
  }
  notice = flag.name + " is set and saved";
  // Another configuration file may set the same flag and be read after this one, so the player is
  // told that it will override what was just saved.
  const std::filesystem::path winner = cvar::LaterConfigFile(config_file, flag.name);
  if (!winner.empty()) notice += fmt::format(", but {} wins at the next start", path_to_utf8(winner.filename()));
}

void SettingsDialog::State::DrawCategories() {
  for (const auto& [name, flags] : categories) {
    // A search covers all categories, so none is marked during one. Clicking a category ends the
    // search.
    if (ImGui::Selectable(("   " + name).c_str(), search[0] == '\0' && name == category)) {
      category = name;
      search[0] = '\0';
    }
  }
}

void SettingsDialog::State::DrawFlag(const ImGuiDrawer& drawer, const FlagEntry& flag) {
  const std::string value = cvar::GetFlagByName(flag.name);
  // The widgets have the same labels in each row; the flag's name keeps their IDs apart.
  ImGui::PushID(flag.name.c_str());
  ImGui::TableNextRow();
  ImGui::TableNextColumn();
  if (value == flag.default_text) {
    ImGui::TextUnformatted(flag.name.c_str());
  } else {
    ImGui::TextColored(drawer.style().accent, "%s", flag.name.c_str());
  }
  ImGui::PushFont(nullptr, 15);
  ImGui::PushStyleColor(ImGuiCol_Text, ImGui::GetStyleColorVec4(ImGuiCol_TextDisabled));
  // Passed through %s, because a percent sign in a description would otherwise be read as a
  // format.
  ImGui::TextWrapped("%s", flag.description.c_str());
  ImGui::PopStyleColor();
  ImGui::PopFont();
  ImGui::TableNextColumn();
  if (const std::optional<std::string> text = EditValue(flag, value, typed)) Change(flag, *text);
  ImGui::TableNextColumn();
  if (value != flag.default_text && ImGui::Button("Reset")) Change(flag, flag.default_text);
  ImGui::PopID();
}

SettingsDialog::SettingsDialog(ImGuiDrawer* drawer, std::filesystem::path config_file)
    : ImGuiDialog(drawer), state_(std::make_unique<State>(std::move(config_file))) {}

// Has to stand here, where State is complete and unique_ptr can delete it.
SettingsDialog::~SettingsDialog() = default;

void SettingsDialog::Draw(ImGuiIO&) {
  State& state = *state_;
  const float scale = drawer_->scale();
  BeginPanel(*drawer_, "##settings", "Settings", state.notice, {1040, 600});
  ImGui::BeginChild("categories", {190 * scale, 0});
  ImGui::SetNextItemWidth(-1);
  ImGui::InputTextWithHint("##search", "Search", state.search.data(), state.search.size());
  ImGui::Dummy({0, 4 * scale});
  state.DrawCategories();
  ImGui::EndChild();
  ImGui::SameLine(0, 16 * scale);
  ImGui::BeginChild("flags", {0, 0}, ImGuiChildFlags_AlwaysUseWindowPadding);
  if (ImGui::BeginTable("flags", 3, ImGuiTableFlags_BordersInnerH)) {
    ImGui::TableSetupColumn("setting", ImGuiTableColumnFlags_WidthStretch);
    ImGui::TableSetupColumn("value", ImGuiTableColumnFlags_WidthFixed, 240 * scale);
    ImGui::TableSetupColumn("reset", ImGuiTableColumnFlags_WidthFixed, 64 * scale);
    const std::string_view wanted = state.search.data();
    for (const auto& [category, flags] : state.categories) {
      for (const FlagEntry& flag : flags) {
        // Without a search the chosen category decides; with one, a match in the name or the
        // description is enough, whatever the category.
        const bool shown = wanted.empty() ? category == state.category
                                          : Contains(flag.name, wanted) || Contains(flag.description, wanted);
        if (shown) state.DrawFlag(*drawer_, flag);
      }
    }
    // Belongs inside the if: ImGui wants EndTable only after a BeginTable that returned true, but
    // EndChild in any case.
    ImGui::EndTable();
  }
  ImGui::EndChild();
  ImGui::End();
}

}  // namespace rex::ui
