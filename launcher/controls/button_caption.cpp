/*
 * Turns a button number and a gamepad type into a caption of words, icon and colour. A table of
 * names for particular gamepad types is searched first; after that the type is reduced to a maker,
 * which picks the column in a table of buttons or of triggers. A number that fits neither table
 * gives a dim dash. Everything is read from constant tables, so the same input gives the same
 * caption.
 */
#include "launcher/controls/button_caption.h"

#include <SDL3/SDL_gamepad.h>

#include <iterator>

#include "controllers/controller_options.h"
#include "launcher/ui/icons.h"

namespace launcher {
namespace {

namespace colours = ui::colours;

// The values are the column numbers of kLooks and kTriggers, so their order must be that of the
// entries in each row.
enum Maker { kXbox, kPlayStation, kNintendo, kMakerCount };

// The defaults let a table entry stop early: {"B"} has icon 0 and the plain text colour.
struct Look {
  const char* text = "";
  int32_t icon = 0;
  uint32_t colour = colours::kText;
};

// By SDL's number of the button.
constexpr Look kLooks[][kMakerCount] = {
    {{"A", 0, colours::kSuccess}, {"", ui::kIconPadCross, 0xFFE8B27C}, {"B"}},
    {{"B", 0, colours::kDanger}, {"", ui::kIconPadCircle, colours::kDanger}, {"A"}},
    {{"X", 0, 0xFFF2A66A}, {"", ui::kIconPadSquare, 0xFFD7A4E6}, {"Y"}},
    {{"Y", 0, colours::kGold}, {"", ui::kIconPadTriangle, colours::kSuccess}, {"X"}},
    {{"Back"}, {"Select"}, {"\u2212"}},
    {{"Xbox"}, {"PS"}, {"Home"}},
    {{"Start"}, {"Start"}, {"+"}},
    {{"LS"}, {"L3"}, {"LS"}},
    {{"RS"}, {"R3"}, {"RS"}},
    {{"LB"}, {"L1"}, {"L"}},
    {{"RB"}, {"R1"}, {"R"}},
    {{"", ui::kIconArrowUp}, {"", ui::kIconArrowUp}, {"", ui::kIconArrowUp}},
    {{"", ui::kIconArrowDown}, {"", ui::kIconArrowDown}, {"", ui::kIconArrowDown}},
    {{"", ui::kIconArrowLeft}, {"", ui::kIconArrowLeft}, {"", ui::kIconArrowLeft}},
    {{"", ui::kIconArrowRight}, {"", ui::kIconArrowRight}, {"", ui::kIconArrowRight}},
    {{"Share"}, {"Mic"}, {"Capture"}},
    {{"P1"}, {"P1"}, {"P1"}},
    {{"P3"}, {"P3"}, {"P3"}},
    {{"P2"}, {"P2"}, {"P2"}},
    {{"P4"}, {"P4"}, {"P4"}},
    {{"Touchpad"}, {"Touchpad"}, {"Touchpad"}},
    {{"M2"}, {"M2"}, {"M2"}},
    {{"M3"}, {"M3"}, {"M3"}},
    {{"M4"}, {"M4"}, {"M4"}},
    {{"M5"}, {"M5"}, {"M5"}},
    {{"M6"}, {"M6"}, {"M6"}},
};
// Rows are found by position alone. This stops the build when SDL's number of buttons changes, but
// it can't notice two rows that have changed places.
static_assert(std::size(kLooks) == SDL_GAMEPAD_BUTTON_COUNT);

constexpr Look kTriggers[][kMakerCount] = {{{"LT"}, {"L2"}, {"ZL"}}, {{"RT"}, {"R2"}, {"ZR"}}};

// Where a controller's buttons are called otherwise than those of its maker's other ones.
struct OwnName {
  SDL_GamepadType type;
  SDL_GamepadButton button;
  const char* text;
};
// The type must match exactly: a PS3 controller has no entry here, so its Back button stays
// "Select" from the maker's column.
constexpr OwnName kOwnNames[] = {
    {SDL_GAMEPAD_TYPE_XBOXONE, SDL_GAMEPAD_BUTTON_BACK, "View"},
    {SDL_GAMEPAD_TYPE_XBOXONE, SDL_GAMEPAD_BUTTON_START, "Menu"},
    {SDL_GAMEPAD_TYPE_PS4, SDL_GAMEPAD_BUTTON_BACK, "Share"},
    {SDL_GAMEPAD_TYPE_PS4, SDL_GAMEPAD_BUTTON_START, "Options"},
    {SDL_GAMEPAD_TYPE_PS5, SDL_GAMEPAD_BUTTON_BACK, "Create"},
    {SDL_GAMEPAD_TYPE_PS5, SDL_GAMEPAD_BUTTON_START, "Options"},
};

// A type without a case of its own, an unknown one included, counts as kXbox, so the result is
// always a valid column.
Maker MakerOf(int32_t gamepad_type) {
  switch (gamepad_type) {
    case SDL_GAMEPAD_TYPE_PS3:
    case SDL_GAMEPAD_TYPE_PS4:
    case SDL_GAMEPAD_TYPE_PS5:
      return kPlayStation;
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_PRO:
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_JOYCON_LEFT:
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_JOYCON_RIGHT:
    case SDL_GAMEPAD_TYPE_NINTENDO_SWITCH_JOYCON_PAIR:
      return kNintendo;
    default:
      return kXbox;
  }
}

}  // namespace

ButtonCaption CaptionForButton(int32_t button, int32_t gamepad_type) {
  for (const OwnName& own : kOwnNames) {
    // Only the text is given, so the icon and the colour keep ButtonCaption's defaults.
    if (own.type == gamepad_type && own.button == button) return {own.text};
  }
  const Maker maker = MakerOf(gamepad_type);
  // Stays as it is for a number outside both tables, such as -1.
  Look look = {"\u2014", 0, colours::kDimText};
  if (button >= 0 && button < SDL_GAMEPAD_BUTTON_COUNT) look = kLooks[button][maker];
  // The triggers are numbered apart from SDL's buttons: 33 - 32 = 1 picks the right trigger's row.
  if (button == controllers::kLeftTriggerControl || button == controllers::kRightTriggerControl)
    look = kTriggers[button - controllers::kLeftTriggerControl][maker];
  return {look.text, look.icon, look.colour};
}

}  // namespace launcher
