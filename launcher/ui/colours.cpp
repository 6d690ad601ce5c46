/*
 * Both functions work on the packed bytes: one scales the alpha and keeps the colour, the other
 * brightens the three colour channels and keeps the alpha.
 */
#include "launcher/ui/colours.h"

#include <algorithm>

namespace launcher::ui {

uint32_t WithAlpha(uint32_t colour, float factor) {
  const float alpha = std::clamp(static_cast<float>(colour >> 24) * factor, 0.0f, 255.0f);
  return (colour & 0x00FFFFFF) | static_cast<uint32_t>(alpha + 0.5f) << 24;
}

uint32_t Lighten(uint32_t colour) {
  uint32_t lightened = colour & 0xFF000000;
  for (const int shift : {0, 8, 16}) {
    const float channel = static_cast<float>(colour >> shift & 0xFF);
    // Rounded, then capped: 200 becomes 230, 240 would be 276 and becomes 255.
    lightened |= std::min(static_cast<uint32_t>(channel * 1.15f + 0.5f), 255u) << shift;
  }
  return lightened;
}

}  // namespace launcher::ui
