/*
 * Draws the groups as rows that fold inside a scroll area, and carries out what the player
 * switches or removes there. A DlcListFrame lives for one frame: Draw lays out the rows from top
 * to bottom, gathers the ids of those that can take the focus and then steers it. Presses are only
 * noted meanwhile; MakeChanges acts on them after the scroll area is closed, because it may change
 * the very lists that the rows point into. Open groups, the place of the focus and a removal
 * waiting for its second press are kept in app.dlc between frames.
 */
#include "launcher/pages/dlc_list.h"

#include <algorithm>
#include <optional>

#include "launcher/texts/fill.h"
#include "launcher/texts/text_ids.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr ui::TextStyle kTitle = {ui::kSemiBold, 16.0f};
constexpr ui::TextStyle kSmall = {ui::kRegular, 14.0f};
constexpr float kEdge = 16.0f;
constexpr float kRowHeight = 64.0f;
constexpr float kRounding = 12.0f;
constexpr size_t kMostOpenRows = 12;  // with more of them, groups begin folded

// Points into the caller's groups, which are made anew in every frame, so a change must be carried
// out before they go.
struct Change {
  const DlcRow* row;
  bool on;
};

// A line in the middle of a row, ending at `right`; returns where it begins.
float DrawTextBefore(float right, float middle, const std::string& text) {
  const float left = right - ui::MeasureText(kSmall, text).x;
  ui::DrawTextOnLine(kSmall, left, middle, colours::kDimText, text);
  return left;
}

class DlcListFrame {
 public:
  DlcListFrame(App& app, const std::vector<DlcGroup>& groups, const ImRect& area)
      : app_(app),
        dlc_(app.dlc),
        groups_(groups),
        searching_(app.dlc.searching),
        left_(area.Min.x),
        right_(area.Max.x) {
    // Counts the rows of folded groups too, so folding one does not alter which groups are open at
    // first.
    for (const DlcGroup& group : groups) row_count_ += group.rows.size();
  }

  void Draw() {
    const ImVec2 start = ImGui::GetCursorScreenPos();
    top_ = start.y;
    for (int index = 0; const DlcGroup& group : groups_) {
      ImGui::PushID(index++);
      DrawGroup(group);
      ImGui::PopID();
    }
    ImGui::SetCursorScreenPos(start);
    ImGui::Dummy({right_ - left_, top_ - start.y});
    // Needs the ids of all rows, so it can only come after the last group.
    Navigate();
  }

  void MakeChanges() {
    // Changes are done in two batches, first what goes off and then what goes on, since the calls
    // below take one direction for a whole list.
    for (const bool on : {false, true}) {
      std::vector<size_t> packages;
      std::vector<InstalledDlc*> copies;
      for (const Change& change : changes_) {
        if (change.on != on) continue;
        if (change.row->package)
          packages.push_back(change.row->index);
        else
          copies.push_back(&(*dlc_.installed)[change.row->index]);
      }
      if (!packages.empty()) SwitchPackages(app_, packages, on);
      // Skips only the work on copies; the round for the other direction still follows.
      if (copies.empty()) continue;
      MoveDlcCopies(app_.exe_folder, copies, on);
      RequestInstalledDlcListing(app_);
    }
    if (!removed_) return;
    DeleteDlcCopy(app_.exe_folder, *removed_);
    // Disarmed again, so that the next removal needs two presses of its own.
    dlc_.remove_armed.clear();
    StartDlc(app_);
  }

 private:
  struct Item {
    ImRect rect;
    uint32_t flags;
    bool visible;
    bool focused() const { return flags & ui::kItemFocused; }
    bool pressed() const { return flags & ui::kItemPressed; }
  };

  // A row across the list, which what is drawn on it may overlap.
  Item AddItem(const char* name, float height, bool enabled) {
    Item item{{left_, top_, right_, top_ + Scaled(height)}, 0, false};
    // Moves on even when the row is scrolled out of view, since the rows below and the total
    // height depend on it.
    top_ = item.rect.Max.y;
    const ImGuiID id = ImGui::GetID(name);
    // Applies to the next item only, so it has to stay directly before ItemBehavior. It lets the
    // switch and the remove button on the row receive the mouse.
    ImGui::SetNextItemAllowOverlap();
    item.flags = ui::ItemBehavior(id, item.rect, enabled);
    item.visible = ImGui::IsRectVisible(item.rect.Min, item.rect.Max);
    // Rows out of view are listed too, or the focus could not move on to them; disabled rows are
    // left out.
    if (enabled) ids_.push_back({id, id});
    if (!item.visible) return item;
    if (item.focused()) {
      ui::HighlightRect(item.rect, kRounding);
    } else {
      if (item.flags & ui::kItemHovered) ui::FillRect(item.rect, ui::WithAlpha(0xFFFFFFFF, 0.03f), kRounding);
      const float line = ui::Snap(ui::Scale());
      ui::FillRect({left_, item.rect.Max.y - line, right_, item.rect.Max.y}, colours::kHairline);
    }
    return item;
  }

  ImVec2 SwitchPlace(float middle) const {
    return {right_ - Scaled(kEdge + ui::kSwitchSize.x), middle - Scaled(ui::kSwitchSize.y * 0.5f)};
  }

  void DrawGroup(const DlcGroup& group) {
    const auto chosen = dlc_.open_groups.find(group.key);
    // What the player chose for this group comes first. Otherwise the total decides for all groups
    // alike: with 12 rows they begin open, with 13 folded.
    const bool open = chosen != dlc_.open_groups.end() ? chosen->second : row_count_ <= kMostOpenRows;
    const Item item = AddItem("##fold", 56.0f, true);
    if (item.focused()) {
      dlc_.focus_kind = DlcFocus::kGroup;
      dlc_.focus_all_on = group.IsAllOn();
    }
    // Takes effect in the next frame; this one is still drawn with the old state.
    if (item.pressed()) dlc_.open_groups[group.key] = !open;
    if (item.visible) DrawGroupHead(group, item, open);
    if (!open) return;
    for (int index = 0; const DlcRow& row : group.rows) {
      ImGui::PushID(index++);
      DrawRow(row);
      ImGui::PopID();
    }
  }

  void DrawGroupHead(const DlcGroup& group, const Item& item, bool open) {
    const float middle = item.rect.GetCenter().y;
    // During a search only the installed copies can be switched, while every group can still be
    // folded.
    const bool enabled = !searching_ || group.installed;
    const ImVec2 place = SwitchPlace(middle);
    // The switch counts as on from the first row that is on, and as mixed until all are: 2 of 5 is
    // on and mixed. Only the press is used afterwards, not the value left in this variable.
    bool on = group.on_count > 0;
    bool turned = ui::Toggle("##group_on", place, &on, enabled, on && !group.IsAllOn(), false);
    turned |= enabled && item.focused() && ui::PageActionPressed(ui::kActionX);
    if (turned) {
      for (const DlcRow& row : group.rows) {
        // A group that is all on goes off as a whole; any other has its missing rows turned on.
        // With 2 of 5 on, that notes three changes and leaves the two alone.
        if (row.on == group.IsAllOn()) changes_.push_back({&row, !group.IsAllOn()});
      }
    }
    ui::DrawIcon(open ? ui::kIconChevronDown : ui::kIconChevronRight, {left_ + Scaled(kEdge), middle - Scaled(10.0f)},
                 20.0f, colours::kMutedText, 2.0f);
    const std::string counter =
        Fill(app_.strings[text::kPackagesOn], static_cast<int>(group.on_count), static_cast<int>(group.rows.size()));
    const float counter_left = place.x - Scaled(10.0f) - ui::MeasureText(kSmall, counter).x;
    ui::DrawTextOnLine(kSmall, counter_left, middle, colours::kMutedText, counter);
    const float label_left = left_ + Scaled(48.0f);
    ui::DrawTextOnLine(kTitle, label_left, middle, group.any_for_this_game ? colours::kText : colours::kSecondaryText,
                       ui::Ellipsize(kTitle, group.label, counter_left - Scaled(kEdge) - label_left));
  }

  void DrawRow(const DlcRow& row) {
    const bool enabled = !searching_ || !row.package;
    // Divided by the scale because AddItem multiplies the height by it again.
    const float third_line = row.in_folder ? ui::LineHeight(kSmall) / ui::Scale() : 0.0f;
    const Item item = AddItem("##package", kRowHeight + third_line, enabled);
    if (item.focused()) dlc_.focus_kind = row.package ? DlcFocus::kPackage : DlcFocus::kCopy;
    if (item.pressed()) changes_.push_back({&row, !row.on});
    if (!item.visible) return;

    const float middle = item.rect.Min.y + Scaled(kRowHeight * 0.5f);  // the third line lies below all else
    const ImVec2 place = SwitchPlace(middle);
    ui::DrawSwitch(place, row.on, enabled, false, item.flags & ui::kItemHovered);
    float right = place.x - Scaled(14.0f);
    // From here on, right is the edge of the room still free: each part is placed at its left and
    // moves it further, and the texts get the rest.
    if (!row.package) right = DrawRemoveButton(row, item, {right, middle}) - Scaled(14.0f);
    if (!row.for_this_game) {
      // 6 for the gap and 16 for the icon, so right is now the icon's left edge.
      right = DrawTextBefore(right, middle, app_.strings[text::kPackageNotForGame]) - Scaled(6.0f + 16.0f);
      ui::DrawIcon(ui::kIconInfo, {right, middle - Scaled(8.0f)}, 16.0f, colours::kDimText, 1.8f);
      right -= Scaled(14.0f);
    }
    DrawRowTexts(row, middle, right);
  }

  // Returns where it begins.
  float DrawRemoveButton(const DlcRow& row, const Item& item, ImVec2 right_middle) {
    const std::string& name = (*dlc_.installed)[row.index].name;
    // Removing takes two presses: the first arms the button and changes its label, the second
    // removes. Remembering a name and not a place keeps the right copy armed when the list is
    // sorted anew, and arming another copy disarms this one.
    const bool armed = dlc_.remove_armed == name;
    const char* const label = app_.strings[armed ? text::kRemoveIt : text::kRemove];
    const ImVec2 place = right_middle - ImVec2(ui::ButtonWidth(kRemoveLook, label), Scaled(kRemoveLook.height * 0.5f));
    // Keeps the button out of Dear ImGui's own navigation; with a gamepad it is worked by X on the
    // focused row.
    ImGui::PushItemFlag(ImGuiItemFlags_NoNav, true);
    bool pressed = ui::Button("##remove", place, kRemoveLook, label);
    ImGui::PopItemFlag();
    pressed |= item.focused() && ui::PageActionPressed(ui::kActionX);
    if (pressed && armed) removed_ = name;
    if (pressed) dlc_.remove_armed = name;
    return place.x;
  }

  void DrawRowTexts(const DlcRow& row, float middle, float right) const {
    static constexpr const char* kNote =
        "<path d='M9 18V5l11-2v13'/><circle cx='6' cy='18' r='3'/><circle cx='17' cy='16' r='3'/>";
    const float icon_left = left_ + Scaled(48.0f), text_left = icon_left + Scaled(36.0f);
    ui::DrawPathIcon("note", kNote, {icon_left, middle - Scaled(11.0f)}, 22.0f,
                     row.on ? colours::kMutedText : colours::kDimText, 1.75f);
    const float small_height = ui::LineHeight(kSmall);
    float y = middle - (ui::LineHeight(kTitle) + small_height) * 0.5f;
    ui::DrawText(kTitle, {text_left, y}, row.on ? colours::kText : colours::kSecondaryText,
                 ui::Ellipsize(kTitle, row.title, std::max(right - text_left, Scaled(40.0f))));
    y += ui::LineHeight(kTitle);
    std::string details = FormatSize(row.size, app_.strings[text::kDecimalSeparator]);
    if (row.package) details += std::string(" \u00B7 ") + app_.strings[text::kInYourFolder];
    ui::DrawText(kSmall, {text_left, y}, colours::kDimText, ui::Ellipsize(kSmall, details, right - text_left));
    if (!row.in_folder) return;
    ui::DrawText(kSmall, {text_left, y + small_height}, colours::kMutedText,
                 ui::Ellipsize(kSmall, app_.strings[text::kCopyAlsoInFolder], right_ - Scaled(kEdge) - text_left));
  }

  void Navigate() {
    // An id that is not in the list gives the count, which the comparisons below use as "not
    // found".
    const auto place_of = [this](ImGuiID id) { return std::ranges::find(ids_, id, &ui::RowIds::first) - ids_.begin(); };
    const auto count = static_cast<ptrdiff_t>(ids_.size());
    const ptrdiff_t focused = place_of(ui::FocusedItem());
    ImGuiID& remembered = dlc_.columns.right;
    if (focused < count) {
      dlc_.focus_place = focused;
      remembered = ids_[focused].first;
    } else if (place_of(remembered) == count) {  // it is gone: what stands in its place now goes on for it
      // If the last of six rows was focused and is removed, place 5 becomes min(5, 4) = 4, the new
      // last row. This needs at least one id, which every group's head supplies; DrawListColumn
      // calls in here only when there are groups.
      remembered = ids_[std::min(dlc_.focus_place, count - 1)].first;
      if (ui::IsFocusHere()) ui::RequestFocus(remembered, ui::IsFocusShown());
    }
    NavigateRightColumn(app_, dlc_.columns, ids_);
  }

  App& app_;
  DlcState& dlc_;
  const std::vector<DlcGroup>& groups_;
  const bool searching_;
  const float left_, right_;
  float top_ = 0;  // of the next row
  size_t row_count_ = 0;
  std::vector<ui::RowIds> ids_;
  std::vector<Change> changes_;
  std::optional<std::string> removed_;
};

}  // namespace

void DrawDlcList(App& app, const std::vector<DlcGroup>& groups, const ImRect& area) {
  constexpr float kScrollbarRoom = 16.0f;
  // Wider than the list itself, so that the scrollbar stands beside the rows and not on their
  // switches.
  ui::BeginScrollArea("##dlc_installed", {area.Min, {area.Max.x + Scaled(kScrollbarRoom), area.Max.y}});
  DlcListFrame frame(app, groups, area);
  frame.Draw();
  ui::EndScrollArea();
  frame.MakeChanges();
}

}  // namespace launcher
