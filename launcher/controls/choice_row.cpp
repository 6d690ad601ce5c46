/*
 * Draws a row that shows the chosen value, and the popup list from which another is picked. Both
 * halves share controls.choice_list: a press on the row fills it, ChoiceList draws it and notes
 * the pick, and the row with the same id takes that pick the next time it is drawn and clears the
 * list. ChoiceList has to run after the rows of a frame, because it drops a list whose row is not
 * among them. PartRow uses such a row to store which instrument a device is.
 */
#include "launcher/controls/choice_row.h"

#include <algorithm>
#include <utility>

#include "launcher/controls/controls.h"
#include "launcher/controls/devices.h"
#include "launcher/controls/panel_rows.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr uint32_t kWhite = 0xFFFFFFFF;
constexpr const char* kPopup = "##choice_list";
constexpr ui::TextStyle kValueStyle = {ui::kSemiBold, 15.0f};
constexpr float kMargin = 6.0f;  // around the choices, and between the row's box and the list

void DrawValueBox(const ImRect& box, std::string_view value, bool hovered, bool open) {
  constexpr float kIconSize = 16.0f, kGap = 6.0f;
  ui::FillRect(box, hovered ? ui::Lighten(colours::kField) : colours::kField, 8.0f);
  ui::StrokeRect(box, open ? colours::kAccent : colours::kBorder, 8.0f, open ? 2.0f : 1.0f);
  // The 50 leave room for the gap and the icon, 22 together, and 14 on either side.
  const std::string text = ui::Ellipsize(kValueStyle, value, box.GetWidth() - Scaled(50.0f));
  const float width = ui::MeasureText(kValueStyle, text).x;
  const ImVec2 centre = box.GetCenter();
  // Text and icon are centred as one group, so the text alone sits left of the middle.
  const float left = centre.x - (width + Scaled(kGap + kIconSize)) * 0.5f;
  ui::DrawTextOnLine(kValueStyle, left, centre.y, colours::kText, text);
  ui::DrawIcon(ui::kIconChevronDown, {left + width + Scaled(kGap), centre.y - Scaled(kIconSize) * 0.5f}, kIconSize,
               colours::kSecondaryText, 2.0f);
}

// Under the row's box, or above it where the window ends.
ImRect PlaceOf(const OpenChoiceList& list) {
  const ImGuiViewport& window = *ImGui::GetMainViewport();
  // Three choices take three row heights and twice the margin.
  const float height = Scaled(2.0f * kMargin + kPanelRowHeight * static_cast<float>(list.choices.size()));
  float top = list.anchor.Max.y + Scaled(kMargin);
  // The lowest 52 of the window are kept free. A list that would reach into them goes above the
  // box instead.
  if (top + height > window.Pos.y + window.Size.y - ui::Snap(Scaled(52.0f)))
    top = list.anchor.Min.y - Scaled(kMargin) - height;
  const ImVec2 corner = ui::Snap(ImVec2(list.anchor.Min.x, top));
  return {corner, corner + ImVec2(list.anchor.GetWidth(), height)};
}

bool DrawChoice(const std::string& text, const ImRect& rect, bool current) {
  // The same name serves every choice; the PushID in DrawChoices tells them apart.
  const uint32_t flags = ui::ItemBehavior("##value", rect);
  const bool focused = flags & ui::kItemFocused;
  if (focused)
    ui::FillRect(rect, ui::WithAlpha(colours::kAccent, 0.16f), 8.0f);
  else if (flags & ui::kItemHovered)
    ui::FillRect(rect, ui::WithAlpha(kWhite, 0.06f), 8.0f);
  const float middle = rect.GetCenter().y;
  ui::DrawTextOnLine(kValueStyle, rect.Min.x + Scaled(14.0f), middle,
                     focused || current ? colours::kText : colours::kSecondaryText,
                     ui::Ellipsize(kValueStyle, text, rect.GetWidth() - Scaled(54.0f)));
  if (current) {
    ui::DrawIcon(ui::kIconCheck, {rect.Max.x - Scaled(30.0f), middle - Scaled(8.0f)}, 16.0f, colours::kAccent, 2.0f);
  }
  return flags & ui::kItemPressed;
}

void DrawChoices(OpenChoiceList& list, const ImRect& place) {
  ui::FillRect(place, 0xFF211D1D, 12.0f);
  ui::StrokeRect(place, colours::kHairline, 12.0f);
  ImRect row(place.Min + ImVec2(Scaled(kMargin), Scaled(kMargin)),
             {place.Max.x - Scaled(kMargin), place.Min.y + Scaled(kMargin + kPanelRowHeight)});
  for (int32_t i = 0; i < static_cast<int32_t>(list.choices.size()); ++i) {
    ImGui::PushID(i);
    // Only in the first frame, or the focus could never leave the current choice. The id is made
    // in the scope in which DrawChoice makes its own, so both are the same.
    if (!list.shown && i == list.current) ui::RequestFocus(ImGui::GetID("##value"), true);
    // Only noted here: ChoiceList closes the popup, and the row hands the pick to its caller.
    if (DrawChoice(list.choices[i], row, i == list.current)) list.picked = i;
    ImGui::PopID();
    row.Translate({0.0f, row.GetHeight()});
  }
}

}  // namespace

// Gives the index of a newly picked choice in one frame, and -1 in all others.
int32_t App::ChoiceRow(const char* id, ImVec2 position, float width, std::string_view label,
                       std::span<const std::string> choices, int32_t current) {
  OpenChoiceList& list = controls.choice_list;
  const ImRect row(position, position + ImVec2(width, Scaled(kPanelRowHeight)));
  const ImRect box = ControlRect(row, Scaled(224.0f), Scaled(16.0f));
  ImGui::PushID(id);
  const ImGuiID row_id = ImGui::GetID("##row");
  const uint32_t flags = ui::ItemBehavior(row_id, row);
  ImGui::PopID();
  AddValueRow(*this, row_id);

  int32_t result = -1;
  if (list.row == row_id) {
    // Renewed with every frame, so an open list follows its row when the page scrolls or changes
    // its size.
    list.anchor = box;
    if (list.picked >= 0) {
      // Picking the current choice again closes the list but gives -1, so the caller has nothing
      // to save.
      if (list.picked != current) result = list.picked;
      list = {};
    }
  }
  const auto count = static_cast<int32_t>(choices.size());
  // Without choices no list opens; the clamp below would also have an upper limit of -1, under its
  // lower one.
  if (flags & ui::kItemPressed && count > 0) {
    CancelCapture();
    // The strings are copied because the caller's may last only for this call, as in PartRow.
    // Filling the shared list also replaces one that another row had open.
    list = {.row = row_id,
            .choices = {choices.begin(), choices.end()},
            .current = std::clamp(current, 0, count - 1),
            .anchor = box};
  }

  const bool hovered = flags & ui::kItemHovered, focused = flags & ui::kItemFocused;
  DrawRowLabel(row, {.label = label, .right_limit = box.Min.x - Scaled(16.0f), .focused = focused});
  if (hovered && !focused) ui::FillRect(row, ui::WithAlpha(kWhite, 0.03f), 12.0f);
  // An index out of range leaves the box without a value, while the list it opens starts at the
  // nearest valid choice.
  const std::string_view value = current >= 0 && current < count ? std::string_view(choices[current]) : "";
  DrawValueBox(box, value, hovered, list.row == row_id);
  return result;
}

void App::ChoiceList() {
  OpenChoiceList& list = controls.choice_list;
  const bool has_row =
      std::ranges::find(controls.panel_rows, list.row, &ui::RowIds::first) != controls.panel_rows.end();
  if (!has_row) list = {};  // it has gone with its device
  // A pick that still waits for its row must not open the popup again.
  if (list.row == 0 || list.picked >= 0) return;
  // Once only: opening it in every frame would bring it back after a click outside has closed it.
  if (!list.shown) ImGui::OpenPopup(kPopup);
  const ImRect place = PlaceOf(list);
  ImGui::SetNextWindowPos(place.Min);
  ImGui::SetNextWindowSize(place.GetSize());
  ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, ImVec2(0.0f, 0.0f));
  ImGui::PushStyleVar(ImGuiStyleVar_PopupBorderSize, 0.0f);
  ImGui::PushStyleVar(ImGuiStyleVar_PopupRounding, 0.0f);
  const bool open = ImGui::BeginPopup(kPopup, ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoBackground |
                                                  ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove |
                                                  ImGuiWindowFlags_NoScrollbar | ImGuiWindowFlags_NoScrollWithMouse |
                                                  ImGuiWindowFlags_NoCollapse | ImGuiWindowFlags_NoSavedSettings);
  // Before the check below, so the three styles are taken back on both ways out and don't reach
  // the choices.
  ImGui::PopStyleVar(3);
  if (!open) {  // a click outside has closed it
    list = {};
    return;
  }
  DrawChoices(list, place);
  const bool dismissed =
      ImGui::IsKeyPressed(ImGuiKey_Escape, false) || ImGui::IsKeyPressed(ImGuiKey_GamepadFaceRight, false);
  if (list.picked >= 0 || dismissed) ImGui::CloseCurrentPopup();
  // Set before the list may be cleared, so that a cleared list starts again as not shown.
  list.shown = true;
  // A pick goes before a dismissal in the same frame: the list is then kept until the row has read
  // it.
  if (list.picked < 0 && dismissed) list = {};
  // Needed even when the list has just been cleared, since BeginPopup returned true.
  ImGui::EndPopup();
}

float App::PartRow(ImVec2 position, float width, const std::string& device_key) {
  std::vector<std::string> parts;
  // The order must be that of DeviceKind's values from 0 on, because a kind is cast to an index
  // into these names and a picked index back to a kind.
  for (const DeviceKind kind : {DeviceKind::kGuitar, DeviceKind::kDrumKit, DeviceKind::kGamepad})
    parts.emplace_back(InstrumentName(*this, kind));
  const DeviceKind part = LookUpDeviceSubtype(options.gamepad_device_subtypes, device_key);
  const int32_t picked =
      ChoiceRow("part", position, width, strings[text::kInstrument], parts, static_cast<int32_t>(part));
  // Zero is a real choice here; only -1 means that nothing new was picked.
  if (picked >= 0) {
    options.gamepad_device_subtypes =
        SetDeviceEntry(options.gamepad_device_subtypes, device_key, static_cast<DeviceKind>(picked));
    SaveOptions();
  }
  return Scaled(kPanelRowHeight);
}

}  // namespace launcher
