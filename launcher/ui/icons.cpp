/*
 * Draws small white drawings as textures and tints them through the colour given at draw time.
 * Both draw functions turn the size into whole pixels, ask a cache for the texture under its key,
 * and pass it to DrawMask. The colour is no part of the key, so one texture serves every tint.
 */
#include "launcher/ui/icons.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <tuple>

#include "launcher/art/icon_drawings.h"
#include "launcher/ui/images.h"
#include "launcher/ui/scale.h"
#include "launcher/ui/texture_cache.h"

namespace launcher::ui {
namespace {

constexpr float kGrid = 24.0f;

using IconKey = std::tuple<int32_t, int32_t, int32_t, bool>;    // icon, pixels, stroke, filled
using PathIconKey = std::tuple<std::string, int32_t, int32_t>;  // name, pixels, stroke

TextureCache<IconKey> icons;
TextureCache<PathIconKey> path_icons;

// Size 18 at scale 1.25 is 22.5 and snaps to 23. The floor of 1 keeps a tiny icon from having no
// pixels.
int32_t PixelsOf(float size) { return std::max(static_cast<int32_t>(Snap(Scaled(size))), 1); }

// Whole hundredths make an exact key where floats could differ in their last bits: 1.75 becomes
// 175.
int32_t HundredthsOf(float stroke_width) { return static_cast<int32_t>(stroke_width * 100.0f + 0.5f); }

Texture* MakeIcon(std::string_view elements, int32_t pixels, float stroke_width, bool filled) {
  char style[160];
  if (filled)
    std::snprintf(style, sizeof(style), "fill='#FFFFFF' stroke='none'");
  else
    std::snprintf(style, sizeof(style),
                  "fill='none' stroke='#FFFFFF' stroke-width='%g' stroke-linecap='round' stroke-linejoin='round'",
                  stroke_width);
  std::string svg = "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24' ";
  svg.append(style).append(">").append(elements).append("</svg>");
  // 36 pixels give a scale of 1.5, so the 24 units just fill the texture.
  return RasterizeSvg(std::move(svg), pixels, pixels, static_cast<float>(pixels) / kGrid, 0.0f, 0.0f).texture;
}

void DrawMask(Texture* texture, ImVec2 position, int32_t pixels, uint32_t colour) {
  if (!texture) return;
  // With a whole-pixel corner and the texture's own side, texels fall one to one on screen pixels.
  const ImVec2 corner = Snap(position);
  const auto side = static_cast<float>(pixels);
  ImGui::GetWindowDrawList()->AddImage(reinterpret_cast<ImTextureID>(texture), corner,
                                       {corner.x + side, corner.y + side}, {0, 0}, {1, 1}, colour);
}

}  // namespace

void DrawIcon(int32_t icon, ImVec2 position, float size, uint32_t colour, float stroke_width, bool filled) {
  // The number indexes kIconDrawings directly, so it has to be in range before the lambda can run.
  if (icon <= kIconNone || icon >= kIconCount) return;
  const int32_t pixels = PixelsOf(size);
  Texture* const texture = icons.Get({icon, pixels, HundredthsOf(stroke_width), filled},
                                     [&] { return MakeIcon(art::kIconDrawings[icon], pixels, stroke_width, filled); });
  DrawMask(texture, position, pixels, colour);
}

void DrawPathIcon(std::string_view key, std::string_view elements, ImVec2 position, float size, uint32_t colour,
                  float stroke_width) {
  const int32_t pixels = PixelsOf(size);
  // The elements aren't in the key: a changed drawing needs a new key, or the texture made earlier
  // is found.
  Texture* const texture = path_icons.Get({std::string(key), pixels, HundredthsOf(stroke_width)},
                                          [&] { return MakeIcon(elements, pixels, stroke_width, false); });
  DrawMask(texture, position, pixels, colour);
}

void ClearIcons() {
  icons.Clear();
  path_icons.Clear();
}

}  // namespace launcher::ui
