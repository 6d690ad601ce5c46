// The display's gamma ramp as the game has written it.
#pragma once

#include <mutex>

#include "rex/system/graphics_system.h"

namespace rexgpu {

class GammaRamp {
 public:
  GammaRamp();  // straight until the game writes it

  void OnRegister(uint32_t number, uint32_t value);
  rex::system::DisplayGammaRamp value() const;

 private:
  mutable std::mutex mutex_;  // guards all below
  rex::system::DisplayGammaRamp ramp_{};
  uint32_t index_ = 0;
  uint32_t channel_ = 0;  // of a segment: red, green, blue
};

}  // namespace rexgpu
