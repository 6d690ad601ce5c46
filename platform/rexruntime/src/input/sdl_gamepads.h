// The connected controllers, through SDL.
#pragma once

#include <SDL3/SDL.h>

#include <memory>
#include <string>
#include <vector>

#include "rules/player_source.h"

namespace rex::input {

// Owns the SDL handle from Open until the destructor closes it. Copying is ruled out because two
// owners would close the same handle twice.
class SdlGamepad {
 public:
  static std::unique_ptr<SdlGamepad> Open(SDL_JoystickID id);  // null when it can't be opened: SDL_GetError
  ~SdlGamepad() { SDL_CloseGamepad(gamepad_); }
  SdlGamepad(const SdlGamepad&) = delete;

  SDL_JoystickID id() const { return id_; }
  bool connected() const { return SDL_GamepadConnected(gamepad_); }
  PadSample Sample() const;
  // SDL stops a rumble after the given milliseconds, here about 65 seconds, unless another call
  // replaces it; zero for both motors stops it at once.
  void Rumble(uint16_t low, uint16_t high) { SDL_RumbleGamepad(gamepad_, low, high, UINT16_MAX); }
  void ReadOptions();  // from the flags

  PlayerSource source;

 private:
  SdlGamepad(SDL_JoystickID id, SDL_Gamepad* gamepad);

  const SDL_JoystickID id_;
  SDL_Gamepad* const gamepad_;
  const std::string device_key_;
  const std::string type_;
  const int32_t joystick_type_;
  const bool ps3_guitar_;
  bool reads_motion_ = false;
};

}  // namespace rex::input
