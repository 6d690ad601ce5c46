// The line icons: white drawings on a grid of 24 units, tinted when drawn.
#pragma once

#include <cstdint>
#include <string_view>

#include "imgui.h"

namespace launcher::ui {

enum Icon : int32_t {
  kIconNone = 0,
  kIconPlay = 1,
  kIconTrophy = 2,
  kIconController = 3,
  kIconSliders = 4,
  kIconRefresh = 5,
  kIconReset = 6,
  kIconHeart = 7,
  kIconEmblem = 8,  // stands in for the game's title art
  kIconCheck = 9,
  kIconArrowRight = 10,
  kIconArrowLeft = 11,
  kIconArrowUp = 12,
  kIconArrowDown = 13,
  kIconChevronDown = 14,
  kIconPadlock = 15,
  kIconExit = 16,
  kIconDisc = 17,
  kIconFolder = 18,
  kIconDrive = 19,
  kIconUpload = 20,
  kIconWarning = 21,
  kIconMouse = 22,
  kIconKeyboard = 23,
  kIconPadCross = 24,
  kIconPadCircle = 25,
  kIconPadSquare = 26,
  kIconPadTriangle = 27,
  kIconCube = 28,
  kIconBin = 29,
  kIconGuitar = 30,
  kIconDrum = 31,
  kIconCamera = 32,
  kIconClose = 33,
  kIconChevronUp = 34,
  kIconPencil = 35,
  kIconPin = 36,
  kIconInfo = 37,
  kIconPlus = 38,
  kIconClock = 39,
  kIconFlame = 40,
  kIconChevronRight = 41,
  kIconChevronLeft = 42,
  kIconMicrophone = 43,
  kIconCount = 44,
};

// The position is the icon's top left corner; the stroke width is in units of the grid.
void DrawIcon(int32_t icon, ImVec2 position, float size, uint32_t colour, float stroke_width, bool filled = false);

// A line icon of the caller's own: SVG elements on the same grid. The key names the drawing.
void DrawPathIcon(std::string_view key, std::string_view elements, ImVec2 position, float size, uint32_t colour,
                  float stroke_width);

void ClearIcons();  // part of ClearCaches

}  // namespace launcher::ui
