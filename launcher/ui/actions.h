// What the player can ask for with one button: seven actions, each with a controller button and a key, and the glyphs
// that show them in the look of the controller in use.
#pragma once

#include <cstdint>

#include "imgui.h"

namespace launcher::ui {

enum Action : int32_t {
  kActionAccept = 0,
  kActionBack = 1,
  kActionX = 2,  // the left face button
  kActionY = 3,  // the upper face button
  kActionPrevious = 4,
  kActionNext = 5,
  kActionView = 6,
  kActionCount = 7,
};

// In this frame. Buttons count only while the controller navigates: not those that are still held from the game.
bool ActionPressed(Action action);
bool ButtonPressed(ImGuiKey button);
bool PageActionPressed(Action action);  // the same, for pages: not while a popup lies above them
bool IsPopupOpen();
void PressAction(Action action);  // by a click: in the next frame, as if by its key
bool AnyGamepadButtonDown();      // triggers and sticks don't count
bool IsLeftMouseUp();             // neither held nor clicked in this frame
bool IsInputLeft();               // for the next frame: a turn of the wheel and a movement take one each

enum class PadFamily : int32_t { kPadXbox = 0, kPadPlayStation = 1, kPadNintendo = 2, kPadKeyboard = 3 };
using enum PadFamily;

void SetPadStyle(PadFamily family, const char* view_button_label);

float GlyphWidth(Action action, float size);
void DrawGlyph(Action action, ImVec2 position, float size, bool highlighted = false);

}  // namespace launcher::ui
