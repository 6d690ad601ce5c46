// What the profiles' pages look like in the same way.
#pragma once

#include "launcher/ui/kit.h"

namespace launcher::profile_look {

// Being constexpr, it can fill the constexpr styles of several pages. A glyph of 0 is the default,
// for buttons without a key sign. The games list centres its buttons with the height given here,
// so a change moves them along.
constexpr ui::ButtonStyle StandardButton(ui::ButtonKind kind, char glyph = 0) {
  return {.kind = kind,
          .glyph = glyph,
          .text = {ui::kSemiBold, 16.0f},
          .height = 44.0f,
          .padding = 20.0f,
          .rounding = 12.0f,
          .glyph_size = 22.0f,
          .glyph_gap = 10.0f};
}

inline constexpr ui::ButtonStyle kLargeButton = {.kind = ui::kButtonPrimary,
                                                 .glyph = 'A',
                                                 .text = {ui::kDisplaySemiBold, 22.0f, 0.02f},
                                                 .height = 56.0f,
                                                 .padding = 26.0f,
                                                 .rounding = 14.0f,
                                                 .glyph_size = 26.0f,
                                                 .glyph_gap = 12.0f};

inline constexpr ui::TextStyle kTitle = {ui::kDisplaySemiBold, 44.0f, 0.015f};
// This is 1.1 times the title's text size of 44, so the two need changing together. It is
// unscaled, and the caller scales it.
inline constexpr float kTitleHeight = 48.4f;

}  // namespace launcher::profile_look
