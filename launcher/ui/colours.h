// The palette, and what is done to its colours. 0xAABBGGRR, as Dear ImGui packs them.
#pragma once

#include <cstdint>

namespace launcher::ui {

namespace colours {

inline constexpr uint32_t kPage = 0xFF30150B;  // behind every page
inline constexpr uint32_t kText = 0xFFEFEDED;
inline constexpr uint32_t kSecondaryText = 0xFFD0C9C9;
inline constexpr uint32_t kMutedText = 0xFFB2A9A9;
inline constexpr uint32_t kDimText = 0xFF8A8080;
inline constexpr uint32_t kBorder = 0xFF352E2E;
inline constexpr uint32_t kField = 0xFF272222;
inline constexpr uint32_t kHairline = 0x14FFFFFF;  // on cards and bars
inline constexpr uint32_t kHoverWash = 0x14FFFFFF;
inline constexpr uint32_t kFocusWash = 0x0FFFFFFF;
inline constexpr uint32_t kAccent = 0xFF28A9F7;
inline constexpr uint32_t kOnAccent = 0xFF00152A;
inline constexpr uint32_t kDanger = 0xFF6B7BF0;
inline constexpr uint32_t kSuccess = 0xFF89C45B;
inline constexpr uint32_t kGold = 0xFF47C5E8;

}  // namespace colours

constexpr uint32_t FromRgb(uint32_t rgb) {  // 0xRRGGBB, opaque
  return 0xFF000000 | (rgb & 0xFF) << 16 | (rgb & 0xFF00) | rgb >> 16;
}
uint32_t WithAlpha(uint32_t colour, float factor);  // its alpha multiplied
uint32_t Lighten(uint32_t colour);                  // how a hovered thing looks

}  // namespace launcher::ui
