/*
 * Lists the devices in the left column of the Controls page and settles which of them the panel
 * beside it shows. FindShownDevice derives that from the player's choice and the connected
 * controllers; DrawDeviceList then draws a row for each device and writes new choices into
 * ControlsState. What is shown stays fixed for the frame, so a choice takes effect when
 * FindShownDevice is next called. The player's controller stays remembered while it is away, and
 * the focus returns to its row when it comes back.
 */
#include "launcher/controls/devices.h"

#include <SDL3/SDL.h>

#include <algorithm>

#include "launcher/controls/controllers.h"
#include "launcher/controls/game_input.h"
#include "launcher/controls/microphones.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr uint32_t kWhite = 0xFFFFFFFF;
constexpr float kLeft = 40.0f, kFirstTop = 126.0f;
constexpr ImVec2 kRowSize{320.0f, 64.0f};
constexpr float kRowGap = 6.0f;
constexpr float kListMargin = 10.0f;  // room for the ring around a row, and beside them for the scroll bar
constexpr float kRounding = 12.0f;
constexpr ui::TextStyle kTitleStyle = {ui::kSemiBold, 16.0f};
constexpr ui::TextStyle kSmallStyle = {ui::kRegular, 14.0f};
constexpr const char* kDot = " \u00B7 ";

// What a row needs to be drawn and chosen. The controller's id is 0 in the rows of other devices,
// and FindShownDevice's result is matched against that.
struct DeviceRow {
  Device device;
  uint32_t controller;
  int32_t icon;
  std::string title;
  DeviceStatus status;
};

// Null for a type without a name of its own, so callers must test it: RowOf then leaves the family
// out, and ControllerName falls back to a general word.
const char* FamilyName(int32_t pad_type) {
  switch (pad_type) {
    case SDL_GAMEPAD_TYPE_XBOX360:
      return "Xbox 360";
    case SDL_GAMEPAD_TYPE_XBOXONE:
      return "Xbox One / Series";
    case SDL_GAMEPAD_TYPE_PS3:
      return "PlayStation 3";
    case SDL_GAMEPAD_TYPE_PS4:
      return "PlayStation 4";
    case SDL_GAMEPAD_TYPE_PS5:
      return "PlayStation 5";
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_PRO:
      return "Nintendo Switch Pro";
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_JOYCON_LEFT:
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_JOYCON_RIGHT:
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_JOYCON_PAIR:
      return "Joy-Con";
    default:
      return nullptr;
  }
}

// A guitar is what a device plays unless it says otherwise.
std::string InstrumentSuffix(const App& app, std::string_view device_key) {
  const DeviceKind kind = LookUpDeviceSubtype(app.options.gamepad_device_subtypes, device_key);
  return kind == DeviceKind::kGuitar ? "" : std::string(kDot) + InstrumentName(app, kind);
}

// Joins the kind, the family and the part, as in "kind · Xbox 360 · part". The part is added only
// to plain gamepads, as a real guitar or drum kit is already named by its kind.
DeviceRow RowOf(App& app, const ControllerRow& controller) {
  text::Id kind = text::kDeviceController;
  int32_t icon = ui::kIconController;
  if (controller.IsGuitar()) kind = text::kDeviceGuitar, icon = ui::kIconGuitar;
  if (controller.IsDrumKit()) kind = text::kDeviceDrumKit, icon = ui::kIconDrum;
  std::string description = app.strings[kind];
  if (const char* const family = FamilyName(controller.pad_type)) description += std::string(kDot) + family;
  if (controller.joystick_type == SDL_JOYSTICK_TYPE_GAMEPAD)
    description += InstrumentSuffix(app, app.DeviceKey(controller.id));
  return {Device::kController, controller.id, icon, ControllerName(app, controller), {description, colours::kSuccess}};
}

DeviceRow KeyboardRow(const App& app) {
  DeviceStatus status = {app.strings[text::kKeyboardOff], colours::kDimText};
  // The keyboard's instrument is kept in the same list as the controllers', under the key
  // "keyboard". It is told only while the keyboard is switched on.
  if (app.options.mnk_mode)
    status = {app.strings[text::kKeyboardOn] + InstrumentSuffix(app, "keyboard"), colours::kSuccess};
  return {Device::kKeyboard, 0, ui::kIconKeyboard, app.strings[text::kKeyboardAndMouse], status};
}

DeviceRow GameInputRow(const App& app) {
  // Later lines overrule earlier ones. After a failed installation only the text changes and the
  // colour of danger stays; a running installation replaces both.
  DeviceStatus status = {app.strings[text::kGameInputMissing], colours::kDanger};
  if (GameInputStillMissing()) status.text = app.strings[text::kGameInputFailed];
  if (GameInputState() == GameInput::kInstalling) status = {app.strings[text::kGameInputInstalling], colours::kDimText};
  return {Device::kGameInput, 0, ui::kIconGuitar, app.strings[text::kGameInputGuitars], status};
}

// The row shows while GameInput is being installed, or while it is missing and there is an
// installer to run. In any other state it isn't listed.
bool OffersGameInput() {
  const GameInput state = GameInputState();
  return state == GameInput::kInstalling || (state == GameInput::kMissing && HasGameInputInstaller());
}

// The order here is the order on the screen and also the order in which the focus moves through
// the column.
std::vector<DeviceRow> ListDevices(App& app, const std::vector<ControllerRow>& controllers) {
  std::vector<DeviceRow> rows;
  for (const ControllerRow& controller : controllers) rows.push_back(RowOf(app, controller));
  rows.push_back(KeyboardRow(app));
  rows.push_back({Device::kMicrophone, 0, ui::kIconMicrophone, app.strings[text::kMicrophone], app.MicrophoneStatus()});
  if (OffersGameInput()) rows.push_back(GameInputRow(app));
  return rows;
}

ImGuiID IdOf(const DeviceRow& row) {
  // Controllers use their own id and the others their negated number, the keyboard -1 and the
  // microphone -2, so controller 1 and the keyboard don't clash. As the position in the list plays
  // no part, a row keeps its id and the focus when devices come and go above it.
  ImGui::PushID(row.device == Device::kController ? static_cast<int>(row.controller) : -static_cast<int>(row.device));
  const ImGuiID id = ImGui::GetID("##device");
  ImGui::PopID();
  return id;
}

void AskToInstallGameInput(App& app) {
  // Keeps a press on the row from offering a second installation while one is running.
  if (GameInputState() == GameInput::kInstalling) return;
  app.Ask(app.strings[text::kAskGameInput], app.strings[text::kAskGameInputText],
          app.strings[text::kAskGameInputInstall], [] { InstallGameInput(); });
}

// Only draws; the flags and the choice were settled by the caller. The dot at the far left marks
// the device on show, and the one beside the status has the status colour.
void DrawDevice(const DeviceRow& row, const ImRect& rect, uint32_t flags, bool shown) {
  if (flags & ui::kItemFocused)
    ui::HighlightRect(rect, kRounding);
  else if (flags & ui::kItemHovered)
    ui::FillRect(rect, ui::WithAlpha(kWhite, 0.03f), kRounding);
  ImDrawList* const draw_list = ImGui::GetWindowDrawList();
  const float middle = rect.GetCenter().y;
  if (shown) draw_list->AddCircleFilled({rect.Min.x + Scaled(14.0f), middle}, Scaled(4.0f), colours::kAccent, 16);
  ui::DrawIcon(row.icon, {rect.Min.x + Scaled(30.0f), middle - Scaled(13.0f)}, 26.0f, colours::kMutedText, 1.75f);

  const float right = rect.Max.x - Scaled(14.0f), title_left = rect.Min.x + Scaled(70.0f);
  const float title_height = ui::LineHeight(kTitleStyle), text_height = ui::LineHeight(kSmallStyle);
  const float top = middle - (title_height + Scaled(1.0f) + text_height) * 0.5f;
  // Both texts are cut off 14 before the row's right edge: of its 320 the title has 320 - 14 - 70
  // = 236, and the status 221.
  ui::DrawText(kTitleStyle, {title_left, top}, colours::kText,
               ui::Ellipsize(kTitleStyle, row.title, right - title_left));
  const float text_top = top + title_height + Scaled(1.0f), text_left = rect.Min.x + Scaled(85.0f);
  draw_list->AddCircleFilled({rect.Min.x + Scaled(74.0f), text_top + text_height * 0.5f}, Scaled(4.0f),
                             row.status.colour, 16);
  ui::DrawText(kSmallStyle, {text_left, text_top}, colours::kDimText,
               ui::Ellipsize(kSmallStyle, row.status.text, right - text_left));
}

void DrawNoController(const App& app, const ImRect& rect) {
  ui::StrokeDashedPath(rect, colours::kBorder, kRounding, 4.0f, 3.0f);
  ui::DrawText(kSmallStyle, {rect.Min.x + Scaled(30.0f), rect.Min.y}, colours::kDimText,
               app.strings[text::kNoController], rect.GetHeight());
}

// At the column's foot, where the devices leave it room.
void DrawNote(const App& app, const ImRect& page, float devices_end) {
  constexpr float kWidth = 290.0f, kSpacing = 1.45f;
  // Returns the height of the wrapped text, and with visible off it only measures. That is how the
  // note can be placed by its lower edge.
  const auto draw = [&](float top, bool visible) {
    return ui::DrawWrappedText(kSmallStyle, {page.Min.x + Scaled(56.0f), top}, Scaled(kWidth), kSpacing,
                               colours::kDimText, app.strings[text::kConnectDevice], visible);
  };
  // For a page that ends at 720 and a note 60 high, at scale 1, this gives 632. If the devices
  // reach down to 632 or beyond, the note is left out rather than drawn over them.
  const float top = page.Max.y - Scaled(28.0f) - draw(0.0f, false);
  if (top > devices_end) draw(top, true);
}

// The GameInput row only offers an installation, so it never becomes the chosen device. Choosing
// the keyboard or the microphone leaves state.controller as it was, so the player's controller is
// still known afterwards.
void Choose(ControlsState& state, const DeviceRow& row, ImGuiID id, bool shown) {
  if (row.device == Device::kGameInput) return;
  state.chosen = row.device;
  if (row.device == Device::kController) state.controller = row.controller;
  state.columns.left = id;
  if (!shown) state.columns.right = 0;  // until its own panel is drawn
}

}  // namespace

bool ControllerRow::IsGuitar() const { return joystick_type == SDL_JOYSTICK_TYPE_GUITAR; }
bool ControllerRow::IsDrumKit() const { return joystick_type == SDL_JOYSTICK_TYPE_DRUM_KIT; }

// The list may be null, which the loop checks and SDL_free accepts. A controller without a name
// gets an empty one, for which ControllerName finds a substitute.
std::vector<ControllerRow> ListControllers() {
  int32_t count = 0;
  uint32_t* const ids = ListGamepads(count);
  std::vector<ControllerRow> controllers;
  for (int32_t i = 0; ids && i < count; ++i) {
    const char* const name = SDL_GetGamepadNameForID(ids[i]);
    controllers.push_back({ids[i], name ? name : "", SDL_GetGamepadTypeForID(ids[i]), JoystickTypeOf(ids[i])});
  }
  SDL_free(ids);
  return controllers;
}

std::string ControllerName(const App& app, const ControllerRow& controller) {
  if (!controller.name.empty()) return controller.name;
  const char* const family = FamilyName(controller.pad_type);
  return family ? family : app.strings[text::kController];
}

const char* InstrumentName(const App& app, DeviceKind kind) {
  switch (kind) {
    case DeviceKind::kDrumKit:
      return app.strings[text::kInstrumentDrums];
    case DeviceKind::kGamepad:
      return game::TextsFor(app.language)[game::slot::kVocals];
    default:
      return game::TextsFor(app.language)[game::slot::kGuitar];
  }
}

// The player's own controller comes first, then a guitar, then a drum kit, then whichever is
// listed first. The state is only read: a controller that stands in doesn't replace the player's,
// which is shown again once it is back. With none connected the default result is returned.
ShownDevice FindShownDevice(const ControlsState& state, const std::vector<ControllerRow>& controllers) {
  if (state.chosen != Device::kController) return {state.chosen, {}};
  if (controllers.empty()) return {};
  auto shown = std::ranges::find(controllers, state.controller, &ControllerRow::id);
  if (shown == controllers.end()) shown = std::ranges::find_if(controllers, &ControllerRow::IsGuitar);
  if (shown == controllers.end()) shown = std::ranges::find_if(controllers, &ControllerRow::IsDrumKit);
  if (shown == controllers.end()) shown = controllers.begin();
  return {Device::kController, *shown};
}

// Works out the rows, their input and the focus in one pass. The ids gathered on the way are what
// NavigateLeftColumn moves through, so it has to come after the loop.
void DrawDeviceList(App& app, const std::vector<ControllerRow>& controllers, const ShownDevice& shown,
                    const ImRect& page) {
  ControlsState& state = app.controls;
  ui::DrawText({ui::kSemiBold, 14.0f}, page.Min + ImVec2(Scaled(56.0f), Scaled(98.0f)), colours::kMutedText,
               app.strings[text::kDevicesDetected]);
  const ImVec2 corner = page.Min + ImVec2(Scaled(kLeft), Scaled(kFirstTop));
  const ImVec2 margin(Scaled(kListMargin), Scaled(kListMargin));
  // The area is larger than the rows by the margin on each side, as it would otherwise clip the
  // ring around a focused row.
  ui::BeginScrollArea("##devices", {corner - margin, {corner.x + Scaled(kRowSize.x) + 2.0f * margin.x, page.Max.y}});
  const ImVec2 start = ImGui::GetCursorScreenPos(), first = start + margin;
  ImRect rect(first, first + ImVec2(Scaled(kRowSize.x), Scaled(kRowSize.y)));
  const ImVec2 step(0.0f, Scaled(kRowSize.y + kRowGap));
  if (controllers.empty()) {
    DrawNoController(app, rect);
    rect.Translate(step);
  }

  std::vector<ui::RowIds> ids;
  // Kept from the last frame, because the loop sets columns.left to the row that is shown now. The
  // return of a controller is judged by it further down.
  const ImGuiID shown_last = state.columns.left;
  for (const DeviceRow& row : ListDevices(app, controllers)) {
    const ImGuiID id = IdOf(row);
    // Both parts are needed: several controllers share the same device kind, and only the id tells
    // them apart.
    const bool is_shown = row.device == shown.device && row.controller == shown.controller.id;
    if (is_shown) state.columns.left = id;
    const uint32_t flags = ui::ItemBehavior(id, rect);
    // Moving right from a focused row chooses it just as a press does, so the panel entered is the
    // one of that row.
    const bool goes_right = id == ui::FocusedItem() && ui::RequestedMove() == ui::Move::kRight;
    if (flags & ui::kItemPressed || goes_right) Choose(state, row, id, is_shown);
    if (flags & ui::kItemPressed) {
      // A press on this row opens the question instead of leading to the right column, since it
      // has no panel.
      if (row.device == Device::kGameInput)
        AskToInstallGameInput(app);
      else if (ui::IsLeftMouseUp())
        EnterRightColumn(state.columns);
    }
    DrawDevice(row, rect, flags, is_shown);
    ids.push_back({id, id});
    rect.Translate(step);
  }
  // Read after the loop, so that it is the row of the device on show in this frame.
  app.first_focusable = state.columns.left;
  // The keyboard stands in for a controller that has gone, and has its ring until it is back.
  if (state.shown.first == Device::kController && shown.device == Device::kKeyboard)
    state.keyboard_stands_in = ui::FocusedItem() != state.columns.left;
  // The player's controller is back. The focus goes to its row only if it still rests on the row
  // shown last, the keyboard's; a player who has moved elsewhere isn't pulled away.
  if (state.keyboard_stands_in && shown.device == Device::kController) {
    state.keyboard_stands_in = false;
    if (ui::FocusedItem() == shown_last) ui::RequestFocus(state.columns.left, ui::IsFocusShown());
  }
  NavigateLeftColumn(app, state.columns, ids);
  ImGui::SetCursorScreenPos(start);
  // Tells the scroll area how long its content is, as the rows were placed by rect. After three
  // rows rect stands one step past the last, so the height is 10 + 3 * 70 = 220 before scaling.
  ImGui::Dummy({Scaled(kRowSize.x), rect.Min.y - start.y});
  ui::EndScrollArea();
  // Scrolling shifts rect and first alike, so their difference is the length of the rows alone.
  // Added to the corner, it gives where they end when the list isn't scrolled, and the note
  // doesn't come and go with scrolling.
  DrawNote(app, page, corner.y + rect.Min.y - first.y);
}

}  // namespace launcher
