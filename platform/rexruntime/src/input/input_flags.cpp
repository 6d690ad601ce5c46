/*
 * Registers the player's input settings as flags and gives other input code their values. Two
 * stores hold them: the object behind Flags(), and key_binds with one text for each control that
 * keys press. Static objects register both as the program starts, with the initial values as
 * defaults. Flags(), UsualSubtype and KeyBind then give what is set at the moment of the call.
 */
#include "input_flags.h"

#include <deque>

#include "rex/input/gamepad.h"

namespace rex::input {
namespace {

struct KeyFlag {
  const char* name;
  const char* description;
  const char* keys;
};

// Must stand in the order of KeyControl, since KeyBind uses the control as an index: kKeyA is 10,
// so the eleventh row has to be keybind_a. With a row too few this would still compile, but the
// last row would hold null pointers, from which a text flag would be made.
constexpr KeyFlag kKeyFlags[kKeyControls] = {
    {"keybind_lstick_up", "Keys for the left stick, up", "W"},
    {"keybind_lstick_down", "Keys for the left stick, down", "S"},
    {"keybind_lstick_left", "Keys for the left stick, left", "A"},
    {"keybind_lstick_right", "Keys for the left stick, right", "D"},
    {"keybind_lstick_press", "Keys for pressing the left stick", "F"},
    {"keybind_rstick_up", "Keys for the right stick, up", "Up"},
    {"keybind_rstick_down", "Keys for the right stick, down", "Down"},
    {"keybind_rstick_left", "Keys for the right stick, left", "Left"},
    {"keybind_rstick_right", "Keys for the right stick, right; the whammy bar of a guitar", "Right"},
    {"keybind_rstick_press", "Keys for pressing the right stick", "K"},
    {"keybind_a", "Keys for A; the green fret", "Semicolon,Space"},
    {"keybind_b", "Keys for B; the red fret", "Quote,Backspace"},
    {"keybind_x", "Keys for X; the blue fret", "L"},
    {"keybind_y", "Keys for Y; the yellow fret", "P"},
    {"keybind_left_shoulder", "Keys for the left bumper; the orange fret", "1"},
    {"keybind_right_shoulder", "Keys for the right bumper; the open note", "3"},
    {"keybind_left_trigger", "Keys for the left trigger", "Q,I"},
    {"keybind_right_trigger", "Keys for the right trigger", "E,O"},
    {"keybind_dpad_up", "Keys for the D-pad, up; the strum bar of a guitar", "Shift+Up"},
    {"keybind_dpad_down", "Keys for the D-pad, down; the strum bar of a guitar", "Shift+Down"},
    {"keybind_dpad_left", "Keys for the D-pad, left", "Shift+Left"},
    {"keybind_dpad_right", "Keys for the D-pad, right", "Shift+Right"},
    {"keybind_start", "Keys for Start", "X,Return"},
    {"keybind_back", "Keys for Back", "Z,Tab"},
};

// The registered entries refer to the texts in keys, so those must stay where they are. A deque
// doesn't move its elements when it grows at the end, as a vector would. keys is declared first so
// that it is destroyed after the registrars.
struct KeyBindFlags {
  std::deque<cvar::TextFlag> keys;
  std::deque<cvar::FlagRegistrar> registrars;

  KeyBindFlags() {
    for (const KeyFlag& flag : kKeyFlags) {
      cvar::TextFlag& value = keys.emplace_back(flag.keys);
      registrars.emplace_back(cvar::Describe(flag.name, "Keyboard", flag.description, value));
    }
  }
};
KeyBindFlags key_binds;

// The type of value selects the Describe overload, and with it how the flag's text is parsed.
template <typename Value>
cvar::FlagRegistrar Gamepad(const char* name, const char* description, Value& value) {
  return cvar::FlagRegistrar(cvar::Describe(name, "Gamepad", description, value));
}
template <typename Value>
cvar::FlagRegistrar Keyboard(const char* name, const char* description, Value& value) {
  return cvar::FlagRegistrar(cvar::Describe(name, "Keyboard", description, value));
}

// Built at program start, while the members of InputFlags hold their initial values; these become
// the defaults, such as 20 for mnk_tap_window_ms. A new setting needs both a member there and a
// row here to be seen as a flag.
const cvar::FlagRegistrar registrars[] = {
    Gamepad("gamepad_subtype", "What a controller is to the game: 0 gamepad, 6 guitar, 8 drum kit",
            Flags().gamepad_subtype),
    Gamepad("gamepad_device_subtypes", "The same for single controllers: DEVICE=8 drum kit, DEVICE=1 gamepad",
            Flags().gamepad_device_subtypes),
    Gamepad("guitar_whammy_rest", "A guitar's whammy bar rests until it first moves", Flags().guitar_whammy_rest),
    Gamepad("gamepad_whammy_rest", "A stick that is a whammy bar rests in its centre", Flags().gamepad_whammy_rest),
    Gamepad("gamepad_remap", "Buttons by type of controller: TYPE:a=south|paddle4,b=east;...; * for every type",
            Flags().gamepad_remap),
    Gamepad("gamepad_device_remap", "Buttons of single controllers: DEVICE:a=east,b=south;...",
            Flags().gamepad_device_remap),
    Gamepad("gamepad_song_binds", "Buttons in a song of single controllers: DEVICE:green=lt,star=back|dpad;...",
            Flags().gamepad_song_binds),
    Gamepad("gamepad_guitar_layout",
            "How a controller plays guitar: zn3 (a fret plays as it is pressed) or guitar (strum)",
            Flags().gamepad_guitar_layout),
    Gamepad("gamepad_device_guitar_layout", "The same for single controllers: DEVICE=zn3,DEVICE=guitar",
            Flags().gamepad_device_guitar_layout),
    Gamepad("gamepad_whammy_calibration", "Where whammy bars rest and end: DEVICE=rx:-32768:32767,...",
            Flags().gamepad_whammy_calibration),
    Gamepad("gamepad_tilt_calibration", "The same for the tilt of the neck", Flags().gamepad_tilt_calibration),
    Gamepad("gamepad_tap_sources", "Buttons that strum as they are pressed in a song", Flags().gamepad_tap_sources),
    Gamepad("gamepad_tap_target", "The strum button that they press: dpad_down, or empty for none",
            Flags().gamepad_tap_target),
    Keyboard("mnk_mode", "Keyboard and mouse are player 1's controller", Flags().mnk_mode),
    Keyboard("mnk_mouse", "The mouse moves the right stick", Flags().mnk_mouse),
    Keyboard("mnk_sensitivity", "How far the mouse moves the stick, 0.01 to 10", Flags().mnk_sensitivity),
    Keyboard("keyboard_guitar_layout",
             "How the keyboard plays guitar: zn3 (a fret plays as it is pressed) or guitar (strum)",
             Flags().keyboard_guitar_layout),
    Keyboard("mnk_tap_sources", "Buttons whose keys strum as they are pressed in a song", Flags().mnk_tap_sources),
    Keyboard("mnk_tap_target", "The strum button that they press: dpad_down, or empty for none",
             Flags().mnk_tap_target),
    Keyboard("mnk_tap_window_ms", "Frets pressed within this time of each other are one chord, in milliseconds",
             Flags().mnk_tap_window_ms),
};

}  // namespace

InputFlags& Flags() {
  // Made on the first call, so static objects can use it in whatever order they are built, as the
  // registrars above do. It is never deleted, so references to it stay valid while the program
  // shuts down.
  static InputFlags& flags = *new InputFlags;
  return flags;
}

uint8_t UsualSubtype() {
  const int32_t subtype = Flags().gamepad_subtype;
  // Only 1 to 255 are taken as they are. Without the range test the cast would turn 256 into 0 and
  // -1 into 255.
  return subtype > 0 && subtype <= UINT8_MAX ? static_cast<uint8_t>(subtype) : uint8_t{kSubtypeGamepad};
}

// The index isn't checked, so control must be below kKeyControls. The texts exist once this file's
// static objects are built, so constructors of other static objects can't rely on them.
std::string KeyBind(KeyControl control) { return key_binds.keys[control].value(); }

}  // namespace rex::input
