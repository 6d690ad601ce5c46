// The two rectangles that cut off what is drawn: the screen's, and that of the window which can lie anywhere on it.
#pragma once

#include "graphics/registers/register_value.h"

namespace rex::graphics {

template <Register kNumber>
struct ScreenPoint : RegisterValue<kNumber> {
  using RegisterValue<kNumber>::RegisterValue;
  constexpr int32_t x() const { return this->SignedBits(0, 15); }
  constexpr int32_t y() const { return this->SignedBits(16, 15); }
};
using ScreenScissorStart = ScreenPoint<PA_SC_SCREEN_SCISSOR_TL>;
using ScreenScissorEnd = ScreenPoint<PA_SC_SCREEN_SCISSOR_BR>;
using WindowOffset = ScreenPoint<PA_SC_WINDOW_OFFSET>;

template <Register kNumber>
struct WindowPoint : RegisterValue<kNumber> {
  using RegisterValue<kNumber>::RegisterValue;
  constexpr int32_t x() const { return static_cast<int32_t>(this->Bits(0, 14)); }
  constexpr int32_t y() const { return static_cast<int32_t>(this->Bits(16, 14)); }
  static constexpr WindowPoint At(uint32_t x, uint32_t y) { return x | y << 16; }
};
struct WindowScissorStart : WindowPoint<PA_SC_WINDOW_SCISSOR_TL> {
  using WindowPoint::WindowPoint;
  constexpr bool is_on_screen() const { return Bit(31); }  // the window's offset isn't added
  constexpr WindowScissorStart AtOrigin() const { return word & 1u << 31; }
};
using WindowScissorEnd = WindowPoint<PA_SC_WINDOW_SCISSOR_BR>;

}  // namespace rex::graphics
