/*
 * Runs the list for one frame, over a state that outlives it. The selection is settled first, by
 * the mouse or by the focus; then the rows are drawn from top to bottom, each handling its own
 * input, and the scrolling and the focus's way out follow once their places and ids are known.
 * Keys, switches and arrows meet in Change, which applies the new choice and makes the list report
 * it.
 */
#include "launcher/parts/row_list.h"

#include <algorithm>
#include <utility>

#include "launcher/parts/row_drawing.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

using ui::Scaled;

constexpr float kOpeningTime = 0.2f;  // seconds
constexpr double kHoverTime = 0.08;   // that the mouse rests on a row until it is selected
constexpr auto kRedrawTime = std::chrono::milliseconds(100);

// Slow at both ends: 0.25 gives 0.0625, 0.75 gives 0.9375, and the two halves meet at 0.5.
float Eased(float t) { return t < 0.5f ? 4.0f * t * t * t : 1.0f - 4.0f * (1.0f - t) * (1.0f - t) * (1.0f - t); }

// Must give the same id as DrawRowAt, so it is called at the same level of the id stack; the
// selection looks rows up by it before they are drawn.
ImGuiID RowId(const SettingRow& row) {
  ImGui::PushID(row.key.c_str());
  const ImGuiID id = ImGui::GetID("##row");
  ImGui::PopID();
  return id;
}

class RowListFrame {
 public:
  RowListFrame(App& app, RowListState& state, Columns& columns, std::vector<SettingRow>& rows, const ImRect& area)
      : app_(app),
        state_(state),
        columns_(columns),
        selected_(state.selected),
        rows_(rows),
        area_(area),
        left_(ImGui::GetCursorScreenPos().x),
        right_(left_ + area.GetWidth()) {
    const int32_t frame = ImGui::GetFrameCount();
    const bool continuous = state_.last_frame == frame - 1;
    // After a frame without the list, the old rectangles and the waiting row no longer count, and
    // rows take their final look at once.
    if (!continuous) {
      state_.row_rects.clear();
      state_.hover_candidate = -1;
    }
    state_.last_frame = frame;
    animated_ = continuous && ui::AnimationsEnabled();
  }

  bool Draw() {
    // The list may have become shorter: with three rows left, 5 becomes 2. An empty list gives 0.
    selected_ = std::clamp<int32_t>(selected_, 0, std::max<int32_t>(static_cast<int32_t>(rows_.size()) - 1, 0));
    SelectRow();
    // Only after SelectRow, which tests the mouse against the rectangles of the last frame.
    state_.row_rects.resize(rows_.size());
    // A row that waits to be selected counts as movement, so that animation_until moves on while
    // the mouse rests.
    moving_ |= state_.hover_candidate >= 0;

    const ImVec2 start = ImGui::GetCursorScreenPos();
    float top = start.y;
    for (int32_t i = 0; i < static_cast<int32_t>(rows_.size()); ++i) top = DrawRowAt(i, top);
    if (moving_) state_.animation_until = std::chrono::steady_clock::now() + kRedrawTime;

    // The rows were placed by hand, so one item of their whole size tells the scroll area how far
    // it reaches.
    ImGui::SetCursorScreenPos(start);
    ImGui::Dummy({right_ - left_, top - start.y});
    // Not while the mouse leads, as scrolling would move the rows away under it.
    if (moving_ && !ui::DoesMouseLead()) KeepSelectedRowInView(start.y);
    NavigateRightColumn(app_, columns_, ids_);
    if (ui::IsFocusHere() && ui::RequestedMove() == ui::Move::kRight) ui::TakeMove();
    return changed_;
  }

 private:
  // The mouse selects once it moves, the focus once it does.
  void SelectRow() {
    if (ui::DoesMouseLead()) return SelectHoveredRow();
    state_.hover_candidate = -1;
    SelectFocusedRow();
  }

  int32_t HoveredRow() const {
    const ImVec2 mouse = ImGui::GetIO().MousePos;
    if (!area_.Contains(mouse) || !ImGui::IsWindowHovered()) return -1;
    const auto hovered =
        std::ranges::find_if(state_.row_rects, [&](const ImRect& rect) { return rect.Contains(mouse); });
    if (hovered == state_.row_rects.end()) return -1;
    const auto row = static_cast<int32_t>(hovered - state_.row_rects.begin());
    // The rectangles may come from a longer list than this frame's.
    return row < static_cast<int32_t>(rows_.size()) ? row : -1;
  }

  // Reaching another row starts the wait anew, so a quick pass across the list opens nothing;
  // leaving the rows or coming back to the selected one ends it.
  void SelectHoveredRow() {
    const int32_t hovered = HoveredRow();
    if (hovered < 0 || hovered == selected_) {
      state_.hover_candidate = -1;
    } else if (hovered != state_.hover_candidate) {
      state_.hover_candidate = hovered;
      state_.hover_since = ImGui::GetTime();
    } else if (ImGui::GetTime() - state_.hover_since >= kHoverTime) {
      selected_ = hovered;
      state_.hover_candidate = -1;
      ui::FocusQuietly(RowId(rows_[hovered]));  // the keys go on from here
    }
  }

  void SelectFocusedRow() {
    // A request comes before the present focus, so the row starts to open while the focus is still
    // on its way.
    ImGuiID focused = ui::FocusRequestId();
    if (focused == 0 && ui::IsFocusHere()) focused = ui::FocusedItem();
    if (focused == 0) return;
    const auto row = std::ranges::find(rows_, focused, RowId);
    if (row == rows_.end()) return;
    const int32_t left = std::exchange(selected_, static_cast<int32_t>(row - rows_.begin()));
    // Set even when nothing is animated, so that Draw scrolls to the new row in this frame.
    moving_ = selected_ != left;
  }

  // It grows once it has the focus; the first one has its heading with it.
  void KeepSelectedRowInView(float list_top) const {
    ImRect rect = state_.row_rects[selected_];
    if (selected_ == 0) rect.Min.y = list_top;
    ImGui::ScrollToRect(ImGui::GetCurrentWindow(), rect, ImGuiScrollFlags_KeepVisibleEdgeY);
  }

  float Openness(ImGuiID id, bool selected) {
    const float target = selected ? 1.0f : 0.0f;
    // A row seen for the first time starts at its target and doesn't unfold.
    float& openness = state_.row_animations.try_emplace(id, target).first->second;
    const float step = ImGui::GetIO().DeltaTime / kOpeningTime;
    // The linear value is stored and only the result is eased, so a row that turns back goes on
    // from where it is. At 60 frames a second a step is about 0.083: twelve frames for the whole
    // way.
    openness = animated_ ? std::clamp(openness + (selected ? step : -step), 0.0f, 1.0f) : target;
    moving_ |= openness > 0.0f && openness < 1.0f;
    return Eased(openness);
  }

  float DrawRowAt(int32_t position, float top) {
    SettingRow& row = rows_[position];
    if (!row.heading.empty()) top = DrawRowHeading(row.heading, left_, right_, top, position == 0);

    ImGui::PushID(row.key.c_str());
    const ImGuiID id = ImGui::GetID("##row");
    RowLook look = {.selected = position == selected_};
    look.openness = Openness(id, look.selected);
    const float row_top = top + Scaled(4.0f) * look.openness;
    // At scale 1 the row grows from 48 to 86, and the margins of 4 above and below grow with it.
    look.rect = {left_ + (row.indented ? Scaled(38.0f) : 0.0f), row_top, right_,
                 row_top + Scaled(48.0f) + Scaled(38.0f) * look.openness};
    state_.row_rects[position] = look.rect;

    // The arrows lie on the row and are drawn after it; this lets them have the mouse.
    ImGui::SetNextItemAllowOverlap();
    const uint32_t flags = ui::ItemBehavior(id, look.rect);
    // One item fills the row, so it is both the left and the right end.
    ids_.push_back({id, id});
    if (look.selected) columns_.right = app_.first_focusable = id;
    look.focused = flags & ui::kItemFocused;
    look.hovered = flags & ui::kItemHovered;
    look.editing = ui::IsEditing(id);
    // Keys and clicks on the row come before DrawRow, which then shows the new value; a click on
    // an arrow is only known after it.
    if (const int32_t step = ui::EditStep(id)) Change(position, step);
    if (flags & ui::kItemPressed) Activate(position, id);
    if (const int32_t step = DrawRow(row, look)) Change(position, step);
    ImGui::PopID();

    const float bottom = look.rect.Max.y + Scaled(4.0f) * look.openness;
    if (row.indented) {
      const float rule = ui::Snap(left_ + Scaled(27.0f));
      ui::FillRect({rule, top, rule + ui::Snap(ui::Scale()), bottom}, ui::WithAlpha(0xFFFFFFFF, 0.16f));
    }
    return row.note.empty() ? bottom : DrawRowNote(row.note, left_, right_, bottom);
  }

  void Change(int32_t position, int32_t step) {
    SettingRow& row = rows_[position];
    selected_ = position;
    if (!row.CanChange()) return;
    const auto count = static_cast<int32_t>(row.choices.size());
    // Adding the count keeps the sum from going below 0: of three choices, a step of -1 from the
    // first gives (0 - 1 + 3) % 3 = 2.
    row.index = (row.index + step + count) % count;
    row.apply(row.index);
    changed_ = true;
  }

  void Activate(int32_t position, ImGuiID id) {
    const SettingRow& row = rows_[position];
    const bool by_mouse = !ui::IsLeftMouseUp();
    selected_ = position;
    // A row with an action of its own does just that; its choices aren't touched.
    if (row.activate) return row.activate();
    if (!row.CanChange()) return;
    if (row.is_switch) {
      // Judged by where the button went down. A click elsewhere on the row only selects it, while
      // the keys flip the switch from anywhere.
      const bool on_switch = SwitchClickArea(state_.row_rects[position]).Contains(ImGui::GetIO().MouseClickedPos[0]);
      if (!by_mouse || on_switch) Change(position, 1);
    } else if (!by_mouse) {
      // Accepting again ends the editing. The mouse doesn't need it, having the arrows.
      ui::SetEditing(ui::IsEditing(id) ? 0 : id);
    }
  }

  App& app_;
  RowListState& state_;
  Columns& columns_;
  // Refers to the state's own field, so a selection made here lasts beyond the frame.
  int32_t& selected_;
  std::vector<SettingRow>& rows_;
  const ImRect area_;
  const float left_, right_;
  bool animated_ = false;  // else rows jump to their final look
  bool moving_ = false;    // rows open, fold or wait to be selected
  bool changed_ = false;
  std::vector<ui::RowIds> ids_;
};

}  // namespace

bool DrawRowList(App& app, RowListState& state, Columns& columns, std::vector<SettingRow>& rows, const ImRect& area) {
  constexpr float kScrollbarRoom = 16.0f;
  // Wider than the rows by the scrollbar's room, so the bar stands beside them; the hover test
  // keeps to the narrower area.
  const ImRect scrolled(area.Min, {area.Max.x + Scaled(kScrollbarRoom), area.Max.y});
  ui::BeginScrollArea("##rows", scrolled);
  const bool changed = RowListFrame(app, state, columns, rows, area).Draw();
  ui::EndScrollArea();
  return changed;
}

}  // namespace launcher
