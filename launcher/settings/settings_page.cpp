// The Settings and Mods pages: the section's categories at the left, the rows of the current one beside them.
#include <algorithm>
#include <iterator>

#include "launcher/settings/page_state.h"
#include "launcher/settings/row_list.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr ui::TextStyle kTitleStyle = {ui::kDisplaySemiBold, 44.0f, 0.015f};
constexpr ui::TextStyle kCategoryStyle = {ui::kDisplayMedium, 26.0f};
constexpr ui::TextStyle kDescriptionStyle = {ui::kRegular, 17.0f};
constexpr ui::TextStyle kNoteStyle = {ui::kRegular, 15.0f};
constexpr ui::ButtonLook kResetLook = {.kind = ui::kButtonSecondary,
                                       .text = {ui::kSemiBold, 14.0f},
                                       .height = 34.0f,
                                       .padding = 16.0f,
                                       .rounding = 10.0f,
                                       .iconSize = 18.0f,
                                       .iconStroke = 2.0f,
                                       .gap = 8.0f};
constexpr float kMargin = 56.0f;  // of the page, at both sides
constexpr float kRowsLeft = 300.0f;
constexpr float kRowsTop = 68.0f;
constexpr float kStripHeight = 60.0f;  // under the rows

void DrawTitle(const App& app, const CategoryInfo& category, const ImRect& page) {
  constexpr float kWidth = 216.0f;
  const char* const title = app.strings[category.IsMod() ? text::kTabMods : text::kTabSettings];
  ui::TextStyle style = kTitleStyle;
  style.size *= std::min(Scaled(kWidth) / ui::MeasureText(style, title).x, 1.0f);
  ui::DrawText(style, page.Min + ImVec2(Scaled(kMargin), Scaled(12.0f)), colours::kText, title, Scaled(48.4f));
  ui::DrawText(kDescriptionStyle, page.Min + ImVec2(Scaled(kRowsLeft), Scaled(28.0f)), colours::kMutedText,
               app.strings[category.description]);
}

// From the focused category into what it holds: to the right, or by accepting it.
void EnterContent(const App& app, uint32_t flags) {
  if (app.settings_page.selected_id == 0) return;
  const bool to_the_right = GImGui->NavMoveSubmitted && GImGui->NavMoveDir == ImGuiDir_Right;
  const bool accepted = (flags & ui::kItemPressed) && ui::IsLeftMouseUp();
  if (!to_the_right && !accepted) return;
  ui::RequestFocus(app.settings_page.selected_id, true);
  if (to_the_right) ImGui::NavMoveRequestCancel();
}

ImGuiID DrawCategory(App& app, const CategoryInfo& category, const ImRect& rect) {
  ImGui::PushID(static_cast<int>(category.page));
  const uint32_t flags = ui::ItemBehavior("##category", rect);
  ImGui::PopID();
  const ImGuiID id = ImGui::GetItemID();
  const bool current = category.page == app.page;
  uint32_t colour = flags & ui::kItemHovered ? colours::kSecondaryText : 0xFF9C9393;
  if (current) colour = colours::kText;
  const char* const label = app.strings[category.label];
  ui::DrawText(kCategoryStyle, {rect.Min.x + Scaled(18.0f), rect.Min.y}, colour, label, rect.GetHeight());
  if (current) {
    app.settings_page.category_id = id;
    ImGui::GetWindowDrawList()->AddCircleFilled({rect.Min.x - Scaled(4.0f), rect.GetCenter().y}, Scaled(4.0f),
                                                colours::kAccent, 16);
  }
  if (flags & ui::kItemFocused) {
    const float right = rect.Min.x + Scaled(26.0f) + ui::MeasureText(kCategoryStyle, label).x;
    ui::MarkFocusRect({rect.Min.x + Scaled(10.0f), rect.Min.y + Scaled(6.0f), right, rect.Max.y - Scaled(6.0f)}, 8.0f);
  }
  const bool focused = GImGui->NavId == id;
  if (focused && current) EnterContent(app, flags);
  // Where the focus has been sent elsewhere, it only passes by.
  const bool arrived = focused && GImGui->NavCursorVisible && !app.focus_request && !ui::HasFocusRequest();
  if (!current && ((flags & ui::kItemPressed) || arrived)) {
    app.SetPage(category.page, false);
    app.settings_page.selected_id = 0;  // until the new category has been drawn
  }
  return id;
}

void DrawCategories(App& app, const CategoryInfo& current, const ImRect& page) {
  constexpr ImVec2 kEntrySize(200.0f, 46.0f);
  const ImVec2 size(Scaled(kEntrySize.x), Scaled(kEntrySize.y));
  ImVec2 position = page.Min + ImVec2(Scaled(40.0f), Scaled(112.0f));
  std::vector<std::pair<ImGuiID, ImGuiID>> ids;
  for (const CategoryInfo* category : ListedBeside(current)) {
    const ImGuiID id = DrawCategory(app, *category, {position, position + size});
    ids.push_back({id, id});
    position.y += size.y;
  }
  app.NavigateRows(ids);

  constexpr float kNoteWidth = 236.0f, kNoteSpacing = 1.5f;
  const char* const note = app.strings[current.IsMod() ? text::kModsText : text::kControlsElsewhere];
  const float height = ui::DrawWrappedText(kNoteStyle, {}, Scaled(kNoteWidth), kNoteSpacing, 0, note, false);
  ui::DrawWrappedText(kNoteStyle, {page.Min.x + Scaled(kMargin), page.Max.y - Scaled(65.0f) - height},
                      Scaled(kNoteWidth), kNoteSpacing, colours::kMutedText, note);
}

// Under the rows: how changes are saved, with room for a button at the right.
void DrawSavedHint(const App& app, const ImRect& strip, float button_room) {
  const float middle = strip.Min.y + Scaled(26.0f), text_left = strip.Min.x + Scaled(28.0f);
  ui::FillRect({strip.Min, {strip.Max.x, strip.Min.y + ui::Snap(ui::Scale())}}, colours::kHairline);
  ui::DrawIcon(ui::kIconCheck, {strip.Min.x, middle - Scaled(9.0f)}, 18.0f, colours::kDimText, 1.9f);
  ui::DrawText(kNoteStyle, {text_left, middle - ui::LineHeight(kNoteStyle) * 0.5f}, colours::kMutedText,
               ui::Ellipsize(kNoteStyle, app.strings[text::kSettingsNote], strip.Max.x - button_room - text_left));
}

std::string ResetLabel(const App& app, const CategoryInfo& category) {
  std::string name = app.strings[category.label];
  if (app.language != kGerman && name[0] >= 'A' && name[0] <= 'Z') name[0] += 'a' - 'A';
  return Fill(app.strings[text::kResetCategory], name.c_str());
}

// Returns whether the category went back to its defaults.
bool DrawStrip(App& app, const CategoryInfo& category, const ImRect& strip) {
  const std::string label = ResetLabel(app, category);
  const float width = ui::ButtonWidth(kResetLook, label);
  DrawSavedHint(app, strip, width + Scaled(24.0f));
  ImGui::PushItemFlag(ImGuiItemFlags_NoNav, true);
  const bool clicked = ui::Button("##reset", {strip.Max.x - width, strip.Min.y + Scaled(9.0f)}, kResetLook, label);
  ImGui::PopItemFlag();
  const bool popup_open = ImGui::IsPopupOpen("", ImGuiPopupFlags_AnyPopup);
  if (!clicked && (popup_open || !ui::ActionPressed(ui::kActionX))) return false;
  category.reset(app.options);
  return true;
}

void ExplainRow(App& app, const SettingRow& row) {
  app.ShowInfo(app.strings[text::kMoreInfo], row.label, row.help.empty() ? row.CurrentDescription() : row.help,
               row.info_lines);
}

void SaveChanges(App& app) {
  const int32_t language = ResolveLanguage(app.options.launcher_language);
  if (language != app.language) app.SetLanguage(language);
  app.SaveOptions();
}

}  // namespace

Hints SettingsHints(const App& app) {
  using enum HintGlyph;
  if (ui::IsEditingAny()) return EditingHints(app);
  return MakeHints(app, {{kA, text::kHintChange}, {kX, text::kHintReset}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
}

void App::SettingsPage(const ImRect& rect) {
  const CategoryInfo& category = CategoryOfPage(page);
  page = category.page;
  const ImRect content(rect.Min.x + Scaled(kRowsLeft), rect.Min.y + Scaled(kRowsTop), rect.Max.x - Scaled(kMargin),
                       rect.Max.y - Scaled(kStripHeight + 8.0f));
  const ImRect strip(content.Min.x, rect.Max.y - Scaled(kStripHeight), content.Max.x, rect.Max.y);
  DrawTitle(*this, category, rect);
  DrawCategories(*this, category, rect);
  if (category.category == SettingsCategory::kUpdates) {
    settings_page.selected_id = 0;  // until it names what takes the focus
    UpdatesCategory(content);
    first_focusable = settings_page.selected_id != 0 ? settings_page.selected_id : settings_page.category_id;
    return DrawSavedHint(*this, strip, 0.0f);
  }

  RowList list;
  const Size output = options.OutputSize();
  category.add_rows({*this, list, game::TextsFor(language), output, AspectOf(output, options.aspect)});
  bool changed = DrawRowList(*this, category.category, list.rows, content);
  changed |= DrawStrip(*this, category, strip);
  const bool popup_open = ImGui::IsPopupOpen("", ImGuiPopupFlags_AnyPopup);
  if (!popup_open && !list.rows.empty() && ui::ActionPressed(ui::kActionY))
    ExplainRow(*this, list.rows[settings_page.selected_row[static_cast<size_t>(category.category)]]);
  if (changed) SaveChanges(*this);
}

}  // namespace launcher
