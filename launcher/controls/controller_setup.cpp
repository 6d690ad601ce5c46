// The open gamepads. Every one that is connected is open, so that its buttons are heard; one of them moves the focus,
// and another takes its place as soon as the player presses a button on it.
#include <SDL3/SDL.h>
#include <imgui_impl_sdl3.h>

#include <unordered_map>
#include <utility>

#include "launcher/controls/controllers.h"
#include "launcher/shell/log.h"

namespace launcher {
namespace {

std::unordered_map<SDL_JoystickID, SDL_Gamepad*> open_gamepads;
SDL_JoystickID navigation_gamepad = 0;  // 0: none

void Navigate(SDL_JoystickID joystick) {
  const auto found = open_gamepads.find(joystick);
  SDL_Gamepad* gamepad = found != open_gamepads.end() ? found->second : nullptr;
  navigation_gamepad = gamepad ? joystick : 0;
  ImGui_ImplSDL3_SetGamepadMode(ImGui_ImplSDL3_GamepadMode_Manual, &gamepad, gamepad ? 1 : 0);
}

SDL_Gamepad* Open(SDL_JoystickID joystick) {
  SDL_Gamepad* const gamepad = SDL_OpenGamepad(joystick);
  if (!gamepad) Log("a controller did not open: %s", SDL_GetError());
  return gamepad;
}

}  // namespace

void ApplyControllerSetup() {
  int32_t count = 0;
  uint32_t* const listed = ListGamepads(count);
  std::unordered_map<SDL_JoystickID, SDL_Gamepad*> gone = std::exchange(open_gamepads, {});
  for (int32_t i = 0; i < count; ++i) {
    if (auto known = gone.extract(listed[i]))
      open_gamepads.insert(std::move(known));
    else if (SDL_Gamepad* const gamepad = Open(listed[i]))
      open_gamepads.emplace(listed[i], gamepad);
  }
  if (!open_gamepads.contains(navigation_gamepad)) Navigate(count > 0 ? listed[0] : 0);
  for (const auto& [joystick, gamepad] : gone) SDL_CloseGamepad(gamepad);  // Dear ImGui has let go of it
  SDL_free(listed);
}

void CloseControllers() {
  Navigate(0);
  for (const auto& [joystick, gamepad] : std::exchange(open_gamepads, {})) SDL_CloseGamepad(gamepad);
}

void UseGamepadForNavigation(uint32_t joystick) {
  if (joystick != navigation_gamepad && open_gamepads.contains(joystick)) Navigate(joystick);
}

bool IsNavigationGamepad(uint32_t joystick) { return joystick == navigation_gamepad; }

}  // namespace launcher
