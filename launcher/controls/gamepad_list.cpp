/*
 * Lists SDL's gamepads without those that GameInput reports a second time. Devices are matched by
 * vendor and product: each one read by another driver, and each instrument, hides at most one
 * GameInput device of its model. IsGameInputTwin and ListGamepads both apply FindGameInputTwins to
 * SDL's whole list, since one id alone doesn't tell.
 */
#include <SDL3/SDL.h>

#include <algorithm>
#include <map>

#include "launcher/controls/controllers.h"

namespace launcher {
namespace {

// SDL keeps the driver's letter in byte 14 of the GUID; 'g' is GameInput.
uint8_t DriverOfGuid(uint32_t joystick) { return SDL_GetJoystickGUIDForID(joystick).data[14]; }

// Instruments never hide: GameInput reads more of them than others do.
bool MayBeTwin(uint32_t joystick) {
  const int32_t type = JoystickTypeOf(joystick);
  return JoystickDriver(joystick) == 'g' && type != SDL_JOYSTICK_TYPE_GUITAR && type != SDL_JOYSTICK_TYPE_DRUM_KIT;
}

// Vendor in the upper half, product in the lower: 0x1234 and 0x5678 give 0x12345678.
uint32_t ModelOf(uint32_t joystick) {
  return uint32_t{SDL_GetJoystickVendorForID(joystick)} << 16 | SDL_GetJoystickProductForID(joystick);
}

}  // namespace

// MayBeTwin asks through this pointer, so replacing it changes what counts as GameInput's.
uint8_t (*JoystickDriver)(uint32_t joystick) = DriverOfGuid;

// Counts first and picks afterwards, so the order of the list doesn't decide whether a twin is
// found. With one other device and two of GameInput's of the same model, the first of the two is
// hidden and the second stays.
std::vector<uint32_t> FindGameInputTwins(std::span<const uint32_t> gamepads) {
  std::map<uint32_t, int32_t> others;  // by model: each hides one twin at most
  for (const uint32_t id : gamepads) {
    if (!MayBeTwin(id)) ++others[ModelOf(id)];
  }
  std::vector<uint32_t> twins;
  for (const uint32_t id : gamepads) {
    if (MayBeTwin(id) && others[ModelOf(id)]-- > 0) twins.push_back(id);
  }
  return twins;
}

bool IsGameInputTwin(uint32_t joystick) {
  int count = 0;
  SDL_JoystickID* const all = SDL_GetGamepads(&count);
  if (!all) return false;
  const std::vector<uint32_t> twins = FindGameInputTwins({all, static_cast<size_t>(count)});
  SDL_free(all);
  return std::ranges::find(twins, joystick) != twins.end();
}

// Filters SDL's array in place. The caller owns the result and frees it with SDL_free. Null, with
// a count of 0, means that SDL gave no list.
uint32_t* ListGamepads(int32_t& count) {
  count = 0;
  int all_count = 0;
  SDL_JoystickID* const gamepads = SDL_GetGamepads(&all_count);
  if (!gamepads) return nullptr;
  const std::vector<uint32_t> twins = FindGameInputTwins({gamepads, static_cast<size_t>(all_count)});
  SDL_JoystickID* const end = std::remove_if(gamepads, gamepads + all_count,
                                             [&](uint32_t id) { return std::ranges::find(twins, id) != twins.end(); });
  *end = 0;  // SDL's own end of the list lies at or behind it
  count = static_cast<int32_t>(end - gamepads);
  return gamepads;
}

}  // namespace launcher
