// The Settings and Mods pages: the section's categories at the left, the rows of the current one beside them.
#include "launcher/parts/page_title.h"
#include "launcher/parts/side_list.h"
#include "launcher/settings/page_state.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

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
constexpr float kRowsLeft = 300.0f;
constexpr float kRowsTop = 68.0f;
constexpr float kStripHeight = 60.0f;  // under the rows

void DrawTitle(const App& app, const CategoryInfo& category, const ImRect& page) {
  constexpr float kTop = 12.0f, kWidth = 216.0f;
  DrawPageTitle(page, app.strings[category.IsMod() ? text::kTabMods : text::kTabSettings], kTop, kWidth);
  ui::DrawText(kDescriptionStyle, page.Min + ImVec2(Scaled(kRowsLeft), Scaled(28.0f)), colours::kMutedText,
               app.strings[category.description]);
}

// Can change the App's page in the middle of the frame, so the caller has to look up the category
// again afterwards.
void DrawCategories(App& app, const CategoryInfo& current, const ImRect& page) {
  std::vector<SideEntry> entries;
  for (const CategoryInfo* category : ListedBeside(current))
    entries.push_back({static_cast<int32_t>(category->page), app.strings[category->label]});
  const Page chosen{DrawSideList(app, app.settings_page.columns, entries, static_cast<int32_t>(current.page), page)};
  if (chosen != current.page) app.SetPage(chosen, false);

  constexpr float kNoteWidth = 236.0f, kNoteSpacing = 1.5f;
  const char* const note = app.strings[current.IsMod() ? text::kModsText : text::kControlsElsewhere];
  // Measured first without drawing: the note hangs from the bottom of the page, so its top depends
  // on how many lines it wraps to.
  const float height = ui::DrawWrappedText(kNoteStyle, {}, Scaled(kNoteWidth), kNoteSpacing, 0, note, false);
  ui::DrawWrappedText(kNoteStyle, {InsideMargins(page).Min.x, page.Max.y - Scaled(65.0f) - height}, Scaled(kNoteWidth),
                      kNoteSpacing, colours::kMutedText, note);
}

// Under the rows: how changes are saved, with room for a button at the right.
void DrawSavedHint(const App& app, const ImRect& strip, float button_room) {
  const float middle = strip.Min.y + Scaled(26.0f), text_left = strip.Min.x + Scaled(28.0f);
  // One unit of the scale, snapped to whole pixels.
  ui::FillRect({strip.Min, {strip.Max.x, strip.Min.y + ui::Snap(ui::Scale())}}, colours::kHairline);
  ui::DrawIcon(ui::kIconCheck, {strip.Min.x, middle - Scaled(9.0f)}, 18.0f, colours::kDimText, 1.9f);
  // The text is cut short before the room kept for the button, so a long translation can't run
  // under it.
  ui::DrawText(kNoteStyle, {text_left, middle - ui::LineHeight(kNoteStyle) * 0.5f}, colours::kMutedText,
               ui::Ellipsize(kNoteStyle, app.strings[text::kSettingsNote], strip.Max.x - button_room - text_left));
}

// The name stands inside a sentence, so "Graphics" becomes "graphics". German keeps its capitals
// on nouns. Only A to Z are changed; a name that starts with another letter stays as it is.
std::string ResetLabel(const App& app, const CategoryInfo& category) {
  std::string name = app.strings[category.label];
  if (app.language != kGerman && name[0] >= 'A' && name[0] <= 'Z') name[0] += 'a' - 'A';
  return Fill(app.strings[text::kResetCategory], name.c_str());
}

// Returns whether the category went back to its defaults.
bool DrawStrip(App& app, const CategoryInfo& category, const ImRect& strip) {
  const std::string label = ResetLabel(app, category);
  // Measured before the hint is drawn, because the hint needs to know how much room the button
  // leaves.
  const float width = ui::ButtonWidth(kResetLook, label);
  DrawSavedHint(app, strip, width + Scaled(24.0f));
  // Takes the button out of keyboard and controller navigation; there the X action below does the
  // same.
  ImGui::PushItemFlag(ImGuiItemFlags_NoNav, true);
  const bool clicked = ui::Button("##reset", {strip.Max.x - width, strip.Min.y + Scaled(9.0f)}, kResetLook, label);
  ImGui::PopItemFlag();
  if (!clicked && !ui::PageActionPressed(ui::kActionX)) return false;
  category.reset(app.options);
  return true;
}

// A row without a help text of its own is explained by its current description.
void ExplainRow(App& app, const SettingRow& row) {
  app.ShowInfo(app.strings[text::kMoreInfo], row.label, row.help.empty() ? row.CurrentDescription() : row.help,
               row.info_lines);
}

// The language may be among the changed options, so it is compared with the one in use and
// switched at once if it differs.
void SaveChanges(App& app) {
  const Language language = ResolveLanguage(app.options.launcher_language);
  if (language != app.language) app.SetLanguage(language);
  app.SaveOptions();
}

}  // namespace

Hints SettingsHints(const App& app) {
  using enum HintGlyph;
  // While a value is being edited the buttons mean something else, so the hints are different
  // ones.
  if (ui::IsEditingAny()) return EditingHints(app);
  return MakeHints(app,
                   {{kA, text::kHintChange}, {kX, text::kHintReset}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
}

void App::SettingsPage(const ImRect& rect) {
  // Settles on a page that belongs to a category before anything is drawn from it.
  page = CategoryOfPage(page).page;
  DrawCategories(*this, CategoryOfPage(page), rect);
  const CategoryInfo& category = CategoryOfPage(page);  // the player may just have gone on to it
  const ImRect content(rect.Min.x + Scaled(kRowsLeft), rect.Min.y + Scaled(kRowsTop), InsideMargins(rect).Max.x,
                       rect.Max.y - Scaled(kStripHeight + 8.0f));
  const ImRect strip(content.Min.x, rect.Max.y - Scaled(kStripHeight), content.Max.x, rect.Max.y);
  DrawTitle(*this, category, rect);
  Columns& columns = settings_page.columns;
  // Updates draws its own content and has neither rows from add_rows nor a reset button, so it
  // leaves early with the whole strip free for the hint.
  if (category.category == SettingsCategory::kUpdates) {
    // UpdatesFrame::AddRow fills this in with its first row. If it stays 0, the focus starts in
    // the left column.
    columns.right = 0;  // until it names what takes the focus
    UpdatesCategory(content);
    first_focusable = columns.right != 0 ? columns.right : columns.left;
    return DrawSavedHint(*this, strip, 0.0f);
  }

  RowList list;
  const Size output = options.OutputSize();
  // The context lives just for this call. Callbacks in the rows run later, in DrawRowList, and
  // mustn't keep references to it.
  category.add_rows({*this, list, output, AspectOf(output, options.aspect)});
  RowListState& state = settings_page.ListOf(category.category);
  bool changed = DrawRowList(*this, state, columns, list.rows, content);
  // The strip is drawn whether or not a row changed; a short-circuiting `||` would drop it in the
  // frame of a change.
  changed |= DrawStrip(*this, category, strip);
  // The check for rows guards the index: an empty list has no selected row to explain.
  if (!list.rows.empty() && ui::PageActionPressed(ui::kActionY)) ExplainRow(*this, list.rows[state.selected]);
  // Row changes and a reset are saved together, once per frame at most.
  if (changed) SaveChanges(*this);
}

}  // namespace launcher
