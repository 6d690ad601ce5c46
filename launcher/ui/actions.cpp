/*
 * Turns abstract actions into input checks and on-screen glyphs for the controller or keyboard in
 * use. An action is an index into parallel tables that give its pad button, its key and its label
 * per family. SetPadStyle stores the family and the view button's label, which the glyph functions
 * read and the input checks ignore, so both pad and keyboard work whichever glyphs are shown.
 * PressAction goes the other way and queues an action's key, which ActionPressed can then report
 * in a later frame.
 */
#include "launcher/ui/actions.h"

#include <algorithm>
#include <array>

#include "imgui_internal.h"
#include "launcher/ui/colours.h"
#include "launcher/ui/icons.h"
#include "launcher/ui/scale.h"
#include "launcher/ui/shapes.h"
#include "launcher/ui/text.h"

namespace launcher::ui {
namespace {

struct ActionInput {
  ImGuiKey button;
  ImGuiKey key;
};

// Indexed by Action, so the rows must keep the enum's order. The keys must also agree with the
// last row of kLabels, which shows their names.
constexpr std::array<ActionInput, kActionCount> kInputs = {{
    {ImGuiKey_GamepadFaceDown, ImGuiKey_Enter},
    {ImGuiKey_GamepadFaceRight, ImGuiKey_Escape},
    {ImGuiKey_GamepadFaceLeft, ImGuiKey_F},
    {ImGuiKey_GamepadFaceUp, ImGuiKey_R},
    {ImGuiKey_GamepadL1, ImGuiKey_Q},
    {ImGuiKey_GamepadR1, ImGuiKey_E},
    {ImGuiKey_GamepadBack, ImGuiKey_P},
}};

// AnyGamepadButtonDown looks at these alone; triggers and stick movement do not count.
constexpr std::array kButtons = {
    ImGuiKey_GamepadStart,    ImGuiKey_GamepadBack,      ImGuiKey_GamepadFaceUp, ImGuiKey_GamepadFaceDown,
    ImGuiKey_GamepadFaceLeft, ImGuiKey_GamepadFaceRight, ImGuiKey_GamepadDpadUp, ImGuiKey_GamepadDpadDown,
    ImGuiKey_GamepadDpadLeft, ImGuiKey_GamepadDpadRight, ImGuiKey_GamepadL1,     ImGuiKey_GamepadR1,
    ImGuiKey_GamepadL3,       ImGuiKey_GamepadR3,
};

// By family and action. Null: PlayStation's face buttons are symbols, and the view button is named by the controller.
constexpr std::array<std::array<const char*, kActionCount>, 4> kLabels = {{
    {"A", "B", "X", "Y", "LB", "RB", nullptr},
    {nullptr, nullptr, nullptr, nullptr, "L1", "R1", nullptr},
    {"B", "A", "Y", "X", "L", "R", "\u2212"},
    {"Enter", "Esc", "F", "R", "Q", "E", "P"},
}};

struct Symbol {
  int32_t icon;
  uint32_t colour;
};

// One entry for each face button, as in kLetterColours; index either only with an action that
// passed IsFaceButton.
constexpr std::array<Symbol, 4> kSymbols = {{
    {kIconPadCross, 0xFFE8B27C},
    {kIconPadCircle, 0xFF6B7BF0},
    {kIconPadSquare, 0xFFD7A4E6},
    {kIconPadTriangle, 0xFF89C45B},
}};
constexpr std::array<uint32_t, 4> kLetterColours = {0xFF89C45B, 0xFF6B7BF0, 0xFFF2A66A, 0xFF47C5E8};

PadFamily family = kPadKeyboard;
// Only the pointer is kept, so a string given to SetPadStyle must outlive its use here.
const char* view_label = "View";

// Relies on the four face actions coming first in the enum. With the keyboard family it is false
// for every action, so those get key caps.
bool IsFaceButton(Action action) { return action <= kActionY && family != kPadKeyboard; }

const char* LabelOf(Action action) {
  const char* const label = kLabels[static_cast<size_t>(family)][action];
  // A null label becomes view_label except on a face button, where null is returned and must not
  // be measured or drawn as text.
  return label || IsFaceButton(action) ? label : view_label;
}

TextStyle LabelStyle(float size) { return {kBold, Snap(0.46f * size), 0.0f}; }

void DrawLabel(const ImRect& box, float size, uint32_t colour, const char* label) {
  const TextStyle style = LabelStyle(size);
  const float x = (box.Min.x + box.Max.x - MeasureText(style, label).x) * 0.5f;
  DrawText(style, {x, box.Min.y}, colour, label, box.GetHeight());
}

void DrawKeyCap(const ImRect& box, float size, bool highlighted, const char* label) {
  FillRect(box, highlighted ? colours::kOnAccent : 0x1FFFFFFF, size * 0.25f);
  StrokeRect(box, highlighted ? colours::kOnAccent : 0x4DFFFFFF, size * 0.25f);
  DrawLabel(box, size, highlighted ? colours::kAccent : colours::kText, label);
}

void DrawFaceButton(Action action, const ImRect& box, float size, bool highlighted) {
  const ImVec2 centre = box.GetCenter();
  ImGui::GetWindowDrawList()->AddCircleFilled(centre, box.GetHeight() * 0.5f,
                                              highlighted ? colours::kOnAccent : colours::kField, 32);
  if (family == kPadPlayStation) {
    const Symbol& symbol = kSymbols[action];
    // The icon takes an unscaled size, but its corner is in screen pixels, so only the offset is
    // scaled.
    const float half = Scaled(0.52f * size) * 0.5f;
    DrawIcon(symbol.icon, {centre.x - half, centre.y - half}, 0.52f * size, symbol.colour, size < 24.0f ? 2.8f : 2.4f);
    return;
  }
  const uint32_t label_colour = highlighted ? colours::kAccent : colours::kText;
  // Xbox letters keep their own colours even when highlighted; other families' letters follow the
  // highlight.
  DrawLabel(box, size, family == kPadXbox ? kLetterColours[action] : label_colour, LabelOf(action));
}

// It may be let go in the frame in which the key is pressed that it was held for.
bool IsHeld(ImGuiKey modifier) { return ImGui::IsKeyDown(modifier) || ImGui::IsKeyReleased(modifier); }

}  // namespace

// The pad button is tested first, so it works even during text entry. Keys then give way to
// typing, except the back action's, and Ctrl+F does not count as F.
bool ActionPressed(Action action) {
  const ActionInput& input = kInputs[action];
  if (ButtonPressed(input.button)) return true;
  if (action != kActionBack && ImGui::GetIO().WantTextInput) return false;
  return ImGui::IsKeyPressed(input.key, false) && !IsHeld(ImGuiMod_Ctrl) && !IsHeld(ImGuiMod_Alt);
}

bool ButtonPressed(ImGuiKey button) {
  return ImGui::GetIO().ConfigFlags & ImGuiConfigFlags_NavEnableGamepad && ImGui::IsKeyPressed(button, false);
}

bool PageActionPressed(Action action) { return !IsPopupOpen() && ActionPressed(action); }

void PressAction(Action action) {
  // Dear ImGui would take the click for one beside everything, and hide the focus that the action is for.
  ImGui::GetIO().MouseClicked[ImGuiMouseButton_Left] = false;
  // Both events are queued at once; by default Dear ImGui spreads a press and release of one key
  // over separate frames, so the press is still seen.
  ImGui::GetIO().AddKeyEvent(kInputs[action].key, true);
  ImGui::GetIO().AddKeyEvent(kInputs[action].key, false);
}

bool IsPopupOpen() { return ImGui::IsPopupOpen("", ImGuiPopupFlags_AnyPopup); }

bool AnyGamepadButtonDown() {
  return std::any_of(kButtons.begin(), kButtons.end(), [](ImGuiKey button) { return ImGui::IsKeyDown(button); });
}

// The frame of the release still gives false; the result turns true only in a frame with no press,
// hold or release.
bool IsLeftMouseUp() {
  const int left = ImGuiMouseButton_Left;
  return !ImGui::IsMouseDown(left) && !ImGui::IsMouseClicked(left) && !ImGui::IsMouseReleased(left);
}

// True while events wait for a later frame, such as the release queued by PressAction.
bool IsInputLeft() { return !GImGui->InputEventsQueue.empty(); }

void SetPadStyle(PadFamily new_family, const char* view_button_label) {
  family = new_family;
  view_label = view_button_label;
}

// Face buttons are as wide as they are high. Others get padding around the label but never become
// narrower than their height: at a scale of 1 and size 20, a 15 wide label gives 27, a 6 wide one
// 20 rather than 18.
float GlyphWidth(Action action, float size) {
  if (IsFaceButton(action)) return Scaled(size);
  return std::max(MeasureText(LabelStyle(size), LabelOf(action)).x + Scaled(0.6f * size), Scaled(size));
}

// The position is the top left corner in pixels, while size is unscaled. The box uses GlyphWidth,
// so callers can lay out neighbours with the same call.
void DrawGlyph(Action action, ImVec2 position, float size, bool highlighted) {
  const ImRect box(position, {position.x + GlyphWidth(action, size), position.y + Scaled(size)});
  if (family == kPadKeyboard) {
    DrawKeyCap(box, size, highlighted, LabelOf(action));
  } else if (IsFaceButton(action)) {
    DrawFaceButton(action, box, size, highlighted);
  } else {
    FillRect(box, highlighted ? colours::kOnAccent : colours::kField, size * 0.5f);
    DrawLabel(box, size, highlighted ? colours::kAccent : colours::kMutedText, LabelOf(action));
  }
}

}  // namespace launcher::ui
