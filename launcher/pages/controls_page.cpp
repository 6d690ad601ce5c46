// The devices at the left, and beside them how the chosen one is set up.
#include "launcher/controls/controls.h"
#include "launcher/controls/devices.h"
#include "launcher/controls/microphones.h"
#include "launcher/parts/lost_focus.h"
#include "launcher/parts/page_title.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr float kPanelLeft = 392.0f;
constexpr ui::TextStyle kTitleStyle = {ui::kDisplayMedium, 26.0f, 0.015f};
constexpr ui::TextStyle kInstructionStyle = {ui::kRegular, 14.0f};
// DrawPanelHeader centres the button with a fixed 17, half of this height, so the two change
// together.
constexpr ui::ButtonLook kResetLook = {
    .kind = ui::kButtonSecondary, .text = {ui::kSemiBold, 14.0f}, .height = 34.0f, .padding = 16.0f, .rounding = 10.0f};

std::string PanelTitle(const App& app, const ShownDevice& shown) {
  if (shown.device == Device::kMicrophone) return app.strings[text::kMicrophone];
  const std::string name = shown.device == Device::kController ? ControllerName(app, shown.controller)
                                                               : app.strings[text::kKeyboardAndMouse];
  return Fill(app.strings[text::kMappingOf], name.c_str());
}

std::string Instruction(App& app, const ShownDevice& shown) {
  if (shown.device == Device::kMicrophone) return app.SingersText();
  if (shown.device == Device::kKeyboard) return app.strings[text::kChooseFunctionAndKey];
  // Guitars, drum kits and devices that are not used as gamepads get the help on mapping; what
  // remains shows the state of its microphone instead.
  const bool instrument = shown.controller.IsGuitar() || shown.controller.IsDrumKit();
  if (instrument || !app.IsDeviceGamepad(app.DeviceKey(shown.controller.id))) return app.strings[text::kMappingHelp];
  return std::string(app.strings[text::kMicrophone]) + ": " + app.MicrophoneStatus().text;
}

// Returns whether the device is to be reset.
bool DrawPanelHeader(App& app, const ShownDevice& shown, ImVec2 corner, float right) {
  // The press is only returned: ControlsPage carries out the reset once the whole page is drawn.
  const char* const reset = app.strings[text::kHintReset];
  const float middle = corner.y + Scaled(28.0f) + ui::LineHeight(kTitleStyle) * 0.5f;
  const float reset_left = right - ui::ButtonWidth(kResetLook, reset);
  const bool pressed = ui::Button("##reset", {reset_left, middle - Scaled(17.0f)}, kResetLook, reset);
  const ImGuiID id = ImGui::GetItemID();
  // Goes to the front of the rows, where DrawScrolledPanel expects to find it.
  app.controls.panel_rows.insert(app.controls.panel_rows.begin(), {id, id});

  std::string badge;
  if (shown.device != Device::kController) {
    badge = app.strings[text::kExperimentalBadge];
    badge = ui::ToUpper(badge.substr(0, 1)) + badge.substr(1);
  }
  const float badge_room = badge.empty() ? 0.0f : ui::BadgeWidth(badge) + Scaled(14.0f);
  // The room for the badge is taken off beforehand, so a long title is cut short and the badge
  // still fits between it and the reset button.
  const std::string title =
      ui::Ellipsize(kTitleStyle, PanelTitle(app, shown), reset_left - Scaled(24.0f) - badge_room - corner.x);
  const float title_end = ui::DrawTextOnLine(kTitleStyle, corner.x, middle, colours::kText, title);
  if (!badge.empty()) ui::DrawBadge({title_end + Scaled(14.0f), middle}, badge, true);

  // The notice gives way to the instruction by itself when its time has passed, and nothing has to
  // clear it. Only the keyboard's panel shows it.
  const bool notice = shown.device == Device::kKeyboard && std::chrono::steady_clock::now() < app.controls.notice_until;
  ui::DrawText(
      kInstructionStyle, {corner.x, corner.y + Scaled(70.0f)}, notice ? 0xFF4BD1FA : colours::kDimText,
      ui::Ellipsize(kInstructionStyle, notice ? app.controls.notice : Instruction(app, shown), right - corner.x));
  return pressed;
}

float DrawDevicePanel(App& app, const ShownDevice& shown, ImVec2 position, float width) {
  switch (shown.device) {
    case Device::kController:
      return app.ControllerPanel(position, width, shown.controller.id, shown.controller.pad_type,
                                 shown.controller.joystick_type);
    case Device::kMicrophone:
      return app.MicrophonesPage(position, width);
    default:
      return app.KeyboardPage(position, width);
  }
}

void DrawScrolledPanel(App& app, const ShownDevice& shown, const ImRect& area, float width) {
  ControlsState& state = app.controls;
  // Needs DrawPanelHeader to have run in this frame, or there would be no first row to take. Reset
  // is set aside so that the panel can fill an empty list with rows of its own.
  const ui::RowIds reset = state.panel_rows.front();
  state.panel_rows.clear();
  ui::BeginScrollArea("##mapping", area);
  const ImVec2 origin = ImGui::GetCursorScreenPos();
  ImGui::PushID(static_cast<int>(shown.controller.id));  // a list or a focus of one controller is none of another's
  const float height = DrawDevicePanel(app, shown, origin, width);
  ImGui::PopID();
  // The panel may leave the cursor anywhere, so it is put back before the full size is reserved;
  // from that the scroll area learns how far it can scroll.
  ImGui::SetCursorScreenPos(origin);
  ImGui::Dummy({width, height});

  // Read before Reset returns to the front, so that it names the panel's first row and not the
  // button. A panel without rows gives 0.
  state.columns.right = state.panel_rows.empty() ? 0 : state.panel_rows.front().first;
  state.panel_rows.insert(state.panel_rows.begin(), reset);
  NavigateRightColumn(app, state.columns, state.panel_rows);
  ui::EndScrollArea();
}

// An assignment, a calibration and an open list belong to the device whose panel they were started in: they end with
// it.
void NoteShownDevice(App& app, const ShownDevice& shown) {
  ControlsState& state = app.controls;
  const auto device = std::pair(shown.device, shown.controller.id);
  // Stores the new device and compares it with the old one in one step, so the lines below run
  // only in the frame of a change. The controller's id is part of the pair, hence going from one
  // controller to another counts too.
  if (device == std::exchange(state.shown, device)) return;
  app.CancelCapture();
  state.choice_list = {};
  state.columns.right = 0;
}

}  // namespace

void App::ControlsPage(const ImRect& page) {
  // The header and the panel fill the rows anew in each frame; old ones would otherwise pile up.
  controls.panel_rows.clear();
  controls.row_changes_value = false;
  DrawPageTitle(page, strings[text::kTabControls]);
  const std::vector<ControllerRow> controllers = ListControllers();
  DrawDeviceList(*this, controllers, FindShownDevice(controls, controllers), page);
  // Looked up again because the device list may just have changed the choice; the panel then
  // follows in the same frame.
  const ShownDevice shown = FindShownDevice(controls, controllers);
  NoteShownDevice(*this, shown);

  const ImVec2 corner(page.Min.x + Scaled(kPanelLeft), page.Min.y);
  const float right = InsideMargins(page).Max.x;
  const bool reset = DrawPanelHeader(*this, shown, corner, right);
  const float line = corner.y + Scaled(104.0f), line_end = line + ui::Snap(ui::Scale());
  ui::FillRect({corner.x, line, right, line_end}, colours::kHairline);
  DrawScrolledPanel(*this, shown, {corner.x, line_end, right + Scaled(16.0f), page.Max.y - Scaled(28.0f)},
                    right - corner.x);

  // While an assignment is being captured, or a button is still to be released, a press of Y
  // belongs to that and must not open the tips.
  if (!controls.Capturing() && !controls.wait_for_release && ui::PageActionPressed(ui::kActionY))
    ShowDeviceTips(*this, shown);
  ChoiceList();
  // Left until the header and the panel are drawn, so the assignments do not change halfway
  // through a frame.
  if (reset) ResetDevice(*this, shown);
  FindLostFocus(*this);
}

Hints ControlsHints(const App& app) {
  using enum HintGlyph;
  // Editing a text replaces the page's own hints altogether.
  if (ui::IsEditingAny()) return EditingHints(app);
  const text::Id accept = app.controls.row_changes_value ? text::kHintChangeValue : text::kReassign;
  return MakeHints(app, {{kA, accept}, {kX, text::kClear}, {kY, text::kHintTips}, {kB, text::kHintBack}});
}

}  // namespace launcher
