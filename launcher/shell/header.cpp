// The header: the game's mark and name, the tabs or the steps of the installation, the donation button and the player.
#include <algorithm>
#include <string>

#include "launcher/addresses.h"
#include "launcher/pages/game_files_page.h"
#include "launcher/profiles/avatars.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/tabs.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "profile_store/store.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr float kEdge = 28.0f;  // between the window's edge and the content
constexpr float kTitleWidth = 190.0f;
constexpr float kTabGap = 6.0f;
constexpr float kTabPadding = 16.0f;
constexpr float kShoulderGlyph = 22.0f;
constexpr ui::TextStyle kTabStyle = {ui::kDisplayMedium, 18.0f, 0.02f};
constexpr ui::TextStyle kStepStyle = {ui::kDisplayMedium, 17.0f, 0.02f};
constexpr ui::TextStyle kStepNumberStyle = {ui::kSemiBold, 14.0f};
// The rounding is half the height, which makes the ends round. DrawDonateButton also relies on
// this height: its 18 is half of 36.
constexpr ui::ButtonLook kDonateLook = {.kind = ui::kButtonDangerIcon,
                                        .text = {ui::kSemiBold, 14.0f},
                                        .height = 36.0f,
                                        .padding = 14.0f,
                                        .rounding = 18.0f,
                                        .icon = ui::kIconHeart,
                                        .iconSize = 18.0f,
                                        .iconStroke = 1.8f,
                                        .gap = 8.0f};

void DrawTitleLine(const ui::TextStyle& style, ImVec2 position, float box_height, uint32_t colour, const char* words) {
  // Capitals are made before the text is cut, because the width has to be measured on the letters
  // that are drawn.
  ui::DrawText(style, position, colour, ui::Ellipsize(style, ui::ToUpper(words), Scaled(kTitleWidth)),
               Scaled(box_height));
}

void DrawTitle(App& app, const ImRect& header) {
  constexpr float kFirstLine = 17.85f, kGap = 3.0f, kSecondLine = 12.6f;
  const float left = header.Min.x + Scaled(kEdge), middle = header.GetCenter().y;
  app.DrawTitleArt({left, middle - Scaled(18.0f), left + Scaled(36.0f), middle + Scaled(18.0f)}, 20.0f);

  const float x = left + Scaled(36.0f + 12.0f);
  // Centres both lines as one block: 17.85 + 3 + 12.6 = 33.45 units, so the first line begins
  // 16.725 above the middle.
  const float y = middle - Scaled(kFirstLine + kGap + kSecondLine) * 0.5f;
  DrawTitleLine({ui::kDisplaySemiBold, 17.0f, 0.05f}, {x, y}, kFirstLine, colours::kText, "Velloran");
  DrawTitleLine({ui::kDisplayMedium, 12.0f, 0.14f}, {x, y + Scaled(kFirstLine + kGap)}, kSecondLine, 0xFF9C9393,
                "Corvenna \u00B7 Launcher");
}

// Every focusable thing of the header goes through here or through Button.
void NoteHeaderItem(App& app) { app.header_ids.push_back(ImGui::GetItemID()); }

// Must be called before another header item is noted: the last id in header_ids is taken for the
// pressed one. Unless ui::IsLeftMouseUp() holds, the press counts as the mouse's; then the item
// gets the focus here, and SetPage gets false.
void OpenPage(App& app, Page page) {
  const bool by_mouse = !ui::IsLeftMouseUp();
  if (by_mouse) ui::FocusQuietly(app.header_ids.back());  // a form has kept the focus
  app.SetPage(page, !by_mouse);
}

void DrawAvatarButton(App& app, const profile_store::Profile& profile, const ImRect& rect) {
  const uint32_t flags = ui::ItemBehavior("##avatar", rect);
  NoteHeaderItem(app);
  DrawAvatar(rect.Min, 40.0f, profile.avatar, app.ProfilePhoto(profile), profile.color);
  // A page without a tab has no tab to mark as current, so the avatar carries the mark and becomes
  // header_focus, from which NavigateRows works.
  if (!HasTab(app.page)) {
    app.header_focus = app.header_ids.back();
    const ImVec2 marker(rect.GetCenter().x, rect.Max.y + Scaled(6.0f + 4.0f));
    ImGui::GetWindowDrawList()->AddCircleFilled(marker, Scaled(4.0f), colours::kAccent, 16);
  }
  if (flags & ui::kItemFocused) ui::MarkFocusRect(rect, 20.0f);
  if (!(flags & ui::kItemPressed)) return;
  app.profiles.selected = profile.id;
  OpenPage(app, kProfilesPage);
}

void DrawDonateButton(App& app, float right, float middle) {
  const char* const label = app.strings[text::kDonate];
  // The header is laid out from the right, so the button's left edge follows from the width of its
  // translated label.
  const ImVec2 position(right - ui::ButtonWidth(kDonateLook, label), middle - Scaled(18.0f));
  if (ui::Button("##donate", position, kDonateLook, label)) app.AskOpenUrl(kDonationPage);
  NoteHeaderItem(app);
}

void DrawTab(App& app, const Tab& tab, const ImRect& rect) {
  // All tabs share the label "##tab"; the index in kTabs keeps their ids apart. It comes from the
  // address, so `tab` must refer to the element in kTabs itself, not to a copy.
  ImGui::PushID(static_cast<int>(&tab - kTabs.data()));
  const uint32_t flags = ui::ItemBehavior("##tab", rect);
  NoteHeaderItem(app);
  ImGui::PopID();

  // Compares the tab that the page belongs to, not the page itself, so a tab stays marked on
  // another page that names it as its tab.
  const bool active = InfoOf(app.page).tab == tab.page;
  const uint32_t inactive_colour = flags & ui::kItemHovered ? colours::kSecondaryText : colours::kMutedText;
  ui::DrawText(kTabStyle, {rect.Min.x + Scaled(kTabPadding), rect.Min.y}, active ? colours::kText : inactive_colour,
               app.strings[tab.label], rect.GetHeight());
  if (active) {
    app.header_focus = app.header_ids.back();
    ui::FillRect(
        {rect.Min.x + Scaled(kTabPadding), rect.Max.y - Scaled(3.0f), rect.Max.x - Scaled(kTabPadding), rect.Max.y},
        colours::kAccent, 3.0f, ImDrawFlags_RoundCornersTop);
  }
  if (tab.page == kSettingsDisplayPage && app.AvailableUpdate()) {
    const ImVec2 dot(rect.Max.x - Scaled(10.0f), rect.GetCenter().y - Scaled(11.0f));
    const ImVec2 half(Scaled(3.5f), Scaled(3.5f));
    ui::FillRect({dot - half, dot + half}, colours::kAccent, 4.0f);
  }
  if (flags & ui::kItemFocused) {
    ui::MarkFocusRect({rect.Min + ImVec2(Scaled(6.0f), Scaled(18.0f)), rect.Max - ImVec2(Scaled(6.0f), Scaled(18.0f))},
                      6.0f);
  }
  if (flags & ui::kItemPressed) OpenPage(app, tab.page);
}

// DrawTabs uses this both for the row's total and for each tab's rectangle, so the two can't drift
// apart.
float TabWidth(const App& app, const Tab& tab) {
  return ui::MeasureText(kTabStyle, app.strings[tab.label]).x + 2.0f * Scaled(kTabPadding);
}

// A row of this width, centred in the header but never over the title.
float RowStart(const ImRect& header, float width, float left_limit) {
  // For example, at scale 1 in a header from 0 to 1280 with the limit at 282, a row of 700 starts
  // at 640 - 350 = 290. A row of 800 would start at 240 and is moved to 282, so it is no longer
  // centred.
  return ui::Snap(std::max(header.GetCenter().x - width * 0.5f, left_limit));
}

void DrawTabs(App& app, const ImRect& header, float left_limit) {
  const bool shows_shoulders = HasTab(app.page);
  const float gap = Scaled(kTabGap);
  // There is one gap fewer than tabs. Each shoulder glyph adds its own gap, after the left one and
  // before the right one; the drawing below must advance by the same amounts or the row sits off
  // centre.
  float width = gap * (kTabs.size() - 1);
  for (const Tab& tab : kTabs) width += TabWidth(app, tab);
  for (const ui::Action action : {ui::kActionPrevious, ui::kActionNext})
    if (shows_shoulders) width += ui::GlyphWidth(action, kShoulderGlyph) + gap;

  float x = RowStart(header, width, left_limit);
  const float glyph_top = header.GetCenter().y - Scaled(kShoulderGlyph) * 0.5f;
  if (shows_shoulders) {
    ui::DrawGlyph(ui::kActionPrevious, {x, glyph_top}, kShoulderGlyph);
    x += ui::GlyphWidth(ui::kActionPrevious, kShoulderGlyph) + gap;
  }
  for (const Tab& tab : kTabs) {
    const float right = x + TabWidth(app, tab);
    DrawTab(app, tab, {x, header.Min.y, right, header.Max.y});
    x = right + gap;
  }
  // The loop has already added the gap after the last tab.
  if (shows_shoulders) ui::DrawGlyph(ui::kActionNext, {x, glyph_top}, kShoulderGlyph);
}

void DrawStepNumber(ImVec2 centre, int32_t step, bool current) {
  // The line lies half inside and half outside the radius: 13.25 + 0.75 = 14, the same outer size
  // as the filled circle of DrawDoneStep.
  ImGui::GetWindowDrawList()->AddCircle(centre, Scaled(14.0f - 0.75f), current ? colours::kText : colours::kBorder, 32,
                                        Scaled(1.5f));
  const std::string number = std::to_string(step + 1);
  const float left = centre.x - ui::MeasureText(kStepNumberStyle, number).x * 0.5f;
  ui::DrawText(kStepNumberStyle, {left, centre.y - Scaled(14.0f)}, current ? colours::kText : colours::kDimText, number,
               Scaled(28.0f));
}

void DrawDoneStep(ImVec2 centre) {
  ImGui::GetWindowDrawList()->AddCircleFilled(centre, Scaled(14.0f), colours::kField, 32);
  ui::DrawIcon(ui::kIconCheck, centre - ImVec2(Scaled(8.0f), Scaled(8.0f)), 16.0f, colours::kSuccess, 2.4f);
}

}  // namespace

// Works inwards from the right edge: the avatar, then the donation button, then the row in the
// middle. The ids reach header_ids in this order too. During setup, or when the store has no
// current profile, there is no avatar and the donation button moves to the edge.
void App::DrawHeader(const ImRect& rect) {
  ui::FillRect(rect, 0xE00D0A0A);
  ui::FillRect({rect.Min.x, rect.Max.y - ui::Snap(ui::Scale()), rect.Max.x, rect.Max.y}, colours::kHairline);
  DrawTitle(*this, rect);

  const float middle = rect.GetCenter().y;
  float right = rect.Max.x - Scaled(kEdge);
  if (const profile_store::Profile* profile = setup_page ? nullptr : store.Current()) {
    const ImRect avatar(right - Scaled(40.0f), middle - Scaled(20.0f), right, middle + Scaled(20.0f));
    DrawAvatarButton(*this, *profile, avatar);
    right = avatar.Min.x - Scaled(14.0f);
  }
  DrawDonateButton(*this, right, middle);

  // This is 282 units from the left. The title ends at 28 + 36 + 12 + 190 = 266 at most, so at
  // least 16 stay free.
  const float left_limit = rect.Min.x + Scaled(kEdge + 230.0f + 24.0f);
  if (setup_page)
    DrawSetupSteps(rect, left_limit);
  else
    DrawTabs(*this, rect, left_limit);
}

// The width is summed first to centre the row, then the second loop walks the same distances. A
// step takes 6 + 28 + 10 + 6 = 50 units and its label, a connector with its ends 46. Four steps
// with three connectors make 338 units and the labels; a change to one loop needs the same change
// in the other.
void App::DrawSetupSteps(const ImRect& rect, float left_limit) {
  constexpr std::array kSteps = {text::kSetupStepWelcome, text::kSetupStepIso, text::kSetupStepInstallation,
                                 text::kSetupStepReady};
  constexpr float kEnds = 6.0f, kCircle = 28.0f, kLabelGap = 10.0f, kConnector = 34.0f;
  const auto label_width = [&](int32_t step) { return ui::MeasureText(kStepStyle, strings[kSteps[step]]).x; };
  const auto count = static_cast<int32_t>(kSteps.size());
  float width = Scaled(kConnector + 2.0f * kEnds) * static_cast<float>(count - 1);
  for (int32_t step = 0; step < count; ++step) width += Scaled(2.0f * kEnds + kCircle + kLabelGap) + label_width(step);

  const float middle = rect.GetCenter().y;
  float left = RowStart(rect, width, left_limit);
  for (int32_t step = 0; step < count; ++step) {
    const auto current_step = static_cast<int32_t>(game_files.step);
    // Relies on the values of game_files.step following the order of kSteps. At 2, the first two
    // steps show a check, the third is current and the fourth shows a dim 4.
    const bool done = step < current_step, current = step == current_step;
    const ImVec2 centre(left + Scaled(kEnds + kCircle * 0.5f), middle);
    if (done)
      DrawDoneStep(centre);
    else
      DrawStepNumber(centre, step, current);

    const float label_left = left + Scaled(kEnds + kCircle + kLabelGap);
    const uint32_t colour = current ? colours::kText : done ? colours::kMutedText : colours::kDimText;
    ui::DrawText(kStepStyle, {label_left, rect.Min.y}, colour, strings[kSteps[step]], rect.GetHeight());
    const float right = label_left + label_width(step) + Scaled(kEnds);
    if (current) {
      ui::FillRect({left, rect.Max.y - Scaled(3.0f), right, rect.Max.y}, colours::kAccent, 3.0f,
                   ImDrawFlags_RoundCornersTop);
    }
    const float line = right + Scaled(kEnds);
    if (step + 1 < count)
      ui::FillRect({line, middle, line + Scaled(kConnector), middle + ui::Snap(ui::Scale())}, colours::kBorder);
    left = line + Scaled(kConnector + kEnds);
  }
}

// header_focus is what DrawAvatarButton or DrawTab last stored while drawing; the setup steps
// don't set it.
bool App::NavigateRows(std::span<const ui::RowIds> rows) { return ui::NavigateRows(rows, header_focus); }

}  // namespace launcher
