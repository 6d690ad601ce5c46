// Pictures: SVG drawings made into textures at the size at which they are shown, and textures drawn into rectangles.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "imgui.h"
#include "imgui_internal.h"
#include "launcher/shell/device.h"

namespace launcher::ui {

struct RasterImage {
  Texture* texture = nullptr;
  int32_t width = 0;
  int32_t height = 0;
};

// Empty when there is nothing to make. The caller owns the texture.
RasterImage RasterizeSvg(std::string svg, int32_t width, int32_t height, float scale, float x_offset, float y_offset);

// A whole drawing on a square view box, made once for each key and pixel size.
void DrawSvg(std::string_view key, std::string_view body, float view_box_size, const ImRect& rect, bool circle = false);

// The picture behind the pages, filling the rectangle; the alignment (0 to 1 in each axis) chooses what stays visible.
void DrawBackgroundArt(const ImRect& rect, ImVec2 alignment, float rounding, ImDrawFlags corners, float opacity);

void DrawTexture(Texture* texture, const ImRect& rect, bool circle = false);
void DrawImageRounded(Texture* texture, const ImRect& rect, float rounding, uint32_t tint = 0xFFFFFFFF);

// Releases every texture that the drawing functions of this kit have made: after a change of the scale, and before the
// device goes.
void ClearCaches();

}  // namespace launcher::ui
