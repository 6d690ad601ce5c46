// The open gamepads. Every one that is connected is open, so that its buttons are heard; one of them moves the focus,
// and another takes its place as soon as the player presses a button on it.
#include <SDL3/SDL.h>
#include <imgui_impl_sdl3.h>

#include <algorithm>
#include <span>
#include <unordered_map>
#include <utility>

#include "launcher/controls/controllers.h"
#include "launcher/controls/game_input.h"
#include "launcher/shell/log.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

// Owns the open handles. Each one is closed once, by OpenListedGamepads when its controller has
// gone or by CloseControllers at the end.
std::unordered_map<SDL_JoystickID, SDL_Gamepad*> open_gamepads;
SDL_JoystickID navigation_gamepad = 0;  // 0: none

// The Xbox One guitars, whose tilt only GameInput reads. Never freed: at the program's end GameInput may be gone.
std::unordered_map<SDL_JoystickID, GameInputDevice>& TiltReaders() {
  static auto& readers = *new std::unordered_map<SDL_JoystickID, GameInputDevice>;
  return readers;
}

// An id that is not open, 0 among them, leaves no gamepad for navigation. Dear ImGui keeps the
// handle it is given, so this must run before that handle is closed.
void Navigate(SDL_JoystickID joystick) {
  const auto found = open_gamepads.find(joystick);
  SDL_Gamepad* gamepad = found != open_gamepads.end() ? found->second : nullptr;
  navigation_gamepad = gamepad ? joystick : 0;
  ImGui_ImplSDL3_SetGamepadMode(ImGui_ImplSDL3_GamepadMode_Manual, &gamepad, gamepad ? 1 : 0);
}

// Called back by CorrectPs3GuitarMappings; a null error means that the mapping was changed.
void LogGuitarMapping(const char* error) {
  if (error)
    Log("a PS3 Zarnith guitar's mapping failed: %s", error);
  else
    Log("a PS3 Zarnith guitar: yellow and blue put right");
}

// Null after a failure, which is only logged. The caller leaves such a controller out of
// open_gamepads, so the next setup tries it again.
SDL_Gamepad* Open(SDL_JoystickID joystick) {
  SDL_Gamepad* const gamepad = SDL_OpenGamepad(joystick);
  if (!gamepad) Log("a controller did not open: %s", SDL_GetError());
  return gamepad;
}

// Brings open_gamepads in line with the list while keeping the handles that still count. With 1
// and 2 open and 2 and 3 listed, 2 moves back into the map, 3 is opened, and 1 stays in the old
// map to be closed.
void OpenListedGamepads() {
  int32_t count = 0;
  uint32_t* const listed = ListGamepads(count);
  std::unordered_map<SDL_JoystickID, SDL_Gamepad*> gone = std::exchange(open_gamepads, {});
  for (int32_t i = 0; i < count; ++i) {
    // Taking the node out of the old map keeps its handle open and also saves it from the closing
    // loop below.
    if (auto known = gone.extract(listed[i]))
      open_gamepads.insert(std::move(known));
    else if (SDL_Gamepad* const gamepad = Open(listed[i]))
      open_gamepads.emplace(listed[i], gamepad);
  }
  // Navigation goes to the first one listed when its own gamepad has gone or there was none, as 0
  // is never a key in the map. This has to stay ahead of the closing.
  if (!open_gamepads.contains(navigation_gamepad)) Navigate(count > 0 ? listed[0] : 0);
  for (const auto& [joystick, gamepad] : gone) SDL_CloseGamepad(gamepad);  // Dear ImGui has let go of it
  SDL_free(listed);
}

// Works like OpenListedGamepads, but over open_gamepads, so that must be up to date first. Readers
// still in the old map are let go when the function returns. A guitar without a reader is looked
// for again at each setup.
void FindTiltReaders() {
  auto old = std::exchange(TiltReaders(), {});
  for (const auto& [joystick, gamepad] : open_gamepads) {
    if (!IsXboxOneInstrument(joystick)) continue;
    if (auto known = old.extract(joystick)) {
      TiltReaders().insert(std::move(known));
    } else if (GameInputDevice device = FindGameInputDevice(SDL_GetGamepadPath(gamepad))) {
      TiltReaders().emplace(joystick, std::move(device));
      Log("an Xbox One guitar: its tilt read through GameInput");
    }
  }
}

const char* KindOf(SDL_JoystickID joystick) {
  switch (JoystickTypeOf(joystick)) {
    case SDL_JOYSTICK_TYPE_GAMEPAD:
      return "gamepad";
    case SDL_JOYSTICK_TYPE_GUITAR:
      return "guitar";
    case SDL_JOYSTICK_TYPE_DRUM_KIT:
      return "drum kit";
    default:
      return "other";
  }
}

// SDL may return null for the name or the type, and both then show as a question mark. Only a
// gamepad is checked for being a twin.
std::string Describe(SDL_JoystickID joystick) {
  const char* const name = SDL_GetJoystickNameForID(joystick);
  const bool is_gamepad = SDL_IsGamepad(joystick);
  const char* const type = SDL_GetGamepadStringForType(SDL_GetGamepadTypeForID(joystick));
  return Fill("%s (%s, %s, %04X:%04X, %s%s)", name ? name : "?",
              !is_gamepad ? "no gamepad mapping"
              : type      ? type
                          : "?",
              KindOf(joystick), SDL_GetJoystickVendorForID(joystick), SDL_GetJoystickProductForID(joystick),
              JoystickGuidText(joystick).c_str(),
              is_gamepad && IsGameInputTwin(joystick) ? ", GameInput's twin: left out" : "");
}

}  // namespace

// Mappings are corrected before the gamepads open, and the tilt readers come last because they are
// looked up by the paths of open gamepads.
void ApplyControllerSetup() {
  StartGameInput();
  controllers::CorrectPs3GuitarMappings(LogGuitarMapping);
  OpenListedGamepads();
  FindTiltReaders();
}

// Dear ImGui gives up its handle through Navigate(0) before the handles are closed. The map is
// already empty while the loop runs.
void CloseControllers() {
  StopGameInputReaders();
  Navigate(0);
  for (const auto& [joystick, gamepad] : std::exchange(open_gamepads, {})) SDL_CloseGamepad(gamepad);
}

void StopGameInputReaders() { TiltReaders().clear(); }

// Called for the gamepad that navigates already, this does nothing, and Dear ImGui isn't set up
// anew. Ids that are not open are ignored as well.
void UseGamepadForNavigation(uint32_t joystick) {
  if (joystick != navigation_gamepad && open_gamepads.contains(joystick)) Navigate(joystick);
}

bool IsNavigationGamepad(uint32_t joystick) { return joystick == navigation_gamepad; }

// All three must hold: SDL calls it a guitar, it comes through GameInput's driver, and its vendor
// and product are in the table. A new model needs its pair here, or its tilt is never read.
bool IsXboxOneInstrument(uint32_t joystick) {
  constexpr std::pair<uint16_t, uint16_t> kGuitars[] = {
      {0x0E6F, 0x0170}, {0x0E6F, 0x0248}, {0x0738, 0x4161}, {0x3651, 0x4161}, {0x3958, 0x4161}};
  const std::pair model(SDL_GetJoystickVendorForID(joystick), SDL_GetJoystickProductForID(joystick));
  return SDL_GetJoystickTypeForID(joystick) == SDL_JOYSTICK_TYPE_GUITAR && JoystickDriver(joystick) == 'g' &&
         std::ranges::find(kGuitars, model) != std::end(kGuitars);
}

// Empty for a controller that FindTiltReaders found no device for.
std::optional<uint8_t> GameInputTilt(uint32_t joystick) {
  const auto reader = TiltReaders().find(joystick);
  return reader == TiltReaders().end() ? std::nullopt : ReadGameInputTilt(reader->second.Get());
}

// Goes through all joysticks, not just the gamepads, so one without a mapping is in the log too.
// Two of them read as "1. ..., 2. ...".
std::string DescribeControllers() {
  int count = 0;
  SDL_JoystickID* const joysticks = SDL_GetJoysticks(&count);
  std::string text;
  for (int i = 0; i < count; ++i) text += Fill(i == 0 ? "%d. " : ", %d. ", i + 1) + Describe(joysticks[i]);
  SDL_free(joysticks);
  return text.empty() ? "none" : text;
}

}  // namespace launcher
