// Controllers that exist in this process only. SDL sees them as it sees real ones.
#pragma once

#include <SDL3/SDL.h>

#include <cstdint>
#include <string>

inline SDL_VirtualJoystickDesc DescribeController(const char* name = nullptr, uint16_t vendor = 0, uint16_t product = 0,
                                                  SDL_JoystickType type = SDL_JOYSTICK_TYPE_GAMEPAD) {
  SDL_VirtualJoystickDesc description;
  SDL_INIT_INTERFACE(&description);
  description.type = static_cast<uint16_t>(type);
  description.name = name;
  description.naxes = SDL_GAMEPAD_AXIS_COUNT;
  description.nbuttons = SDL_GAMEPAD_BUTTON_COUNT;
  description.vendor_id = vendor;
  description.product_id = product;
  return description;
}

// Guitars and drum kits are gamepads too once they have a mapping: they get one here.
inline SDL_JoystickID PlugController(const SDL_VirtualJoystickDesc& description) {
  const SDL_JoystickID id = SDL_AttachVirtualJoystick(&description);
  if (description.type == SDL_JOYSTICK_TYPE_GAMEPAD) return id;
  char guid[33] = {};
  SDL_GUIDToString(SDL_GetJoystickGUIDForID(id), guid, sizeof guid);
  const std::string mapping = std::string(guid) + "," + description.name +
                              ",a:b0,b:b1,x:b2,y:b3,back:b4,start:b6,leftshoulder:b9,rightshoulder:b10,dpup:b11,"
                              "dpdown:b12,dpleft:b13,dpright:b14,leftx:a0,lefty:a1,rightx:a2,righty:a3,";
  SDL_SetGamepadMapping(id, mapping.c_str());
  return id;
}
