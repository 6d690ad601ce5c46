/*
 * Keeps the gamma ramp that the game writes register by register, as a table of 256 colours and as
 * 128 linear segments. index_ and channel_ remember where the next write goes, and a lock lets
 * other threads copy the ramp.
 */
#include "gamma_ramp.h"

#include "registers.h"

namespace rexgpu {

GammaRamp::GammaRamp() {
  for (uint32_t i = 0; i < 256; ++i) {
    // Rounded to the nearest level: 128 gives 514.
    const uint32_t level = (i * 1023 + 127) / 255;
    ramp_.table[i] = level << 20 | level << 10 | level;
  }
  constexpr uint32_t kFullScale = 1023 * 64, kStep = 64;  // for one of the 1024 inputs
  static_assert(kFullScale == 65472);
  for (uint32_t segment = 0; segment < 128; ++segment) {
    // Base in the low half, rise in the high: segment 1 starts at 512 and rises by 512.
    for (uint32_t& channel : ramp_.pwl[segment]) channel = segment * 8 * kStep | (8 * kStep) << 16;
  }
}

void GammaRamp::OnRegister(uint32_t number, uint32_t value) {
  std::lock_guard lock(mutex_);
  if (number == kGammaIndex) {
    index_ = value & 0xFF;
    channel_ = 0;
  } else if (number == kGammaColour) {
    ramp_.table[index_] = value & 0x3FFFFFFF;
    index_ = (index_ + 1) & 0xFF;
    ++ramp_.version;
  } else if (number == kGammaSegment) {
    ramp_.pwl[index_ & 127][channel_] = value;
    channel_ = (channel_ + 1) % 3;
    // A segment takes three writes before the index moves on.
    if (channel_ == 0) index_ = (index_ + 1) & 0x7F;
    ++ramp_.version;
  }
}

rex::system::DisplayGammaRamp GammaRamp::value() const {
  std::lock_guard lock(mutex_);
  return ramp_;
}

}  // namespace rexgpu
