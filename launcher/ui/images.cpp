/*
 * Turns SVG text into textures of the exact pixel size and adds textures to the current window's
 * draw list. Drawings from DrawSvg go into a cache by name and size, while the background has a
 * single slot that is remade when its rectangle changes size. Both go through Rasterize, which
 * makes the pixels and uploads them. RasterizeSvg gives its texture away to the caller; the cache
 * and the slot are emptied by ClearCaches, after which the next draw makes its picture again.
 */
#include "launcher/ui/images.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <optional>
#include <utility>

#include "launcher/ui/icons.h"
#include "launcher/ui/resources.h"
#include "launcher/ui/scale.h"
#include "launcher/ui/svg.h"
#include "launcher/ui/texture_cache.h"

namespace launcher::ui {
namespace {

using Clock = std::chrono::steady_clock;

constexpr uint32_t kUntinted = 0xFFFFFFFF;
constexpr ImVec2 kFallbackArtSize{1000.0f, 480.0f};
// While the window is being resized the older picture is stretched in between.
constexpr auto kArtInterval = std::chrono::milliseconds(100);

TextureCache<std::pair<std::string, int32_t>> drawings;  // by name and pixels

// The background's one texture, when it was made, and the parsed drawing behind it. The drawing is
// parsed at the first use and kept, so a new size costs a rasterization but no parsing.
struct BackgroundArt {
  RasterImage image;
  Clock::time_point made;
  std::optional<SvgDrawing> drawing;
};
BackgroundArt background;

ImTextureID IdOf(Texture* texture) { return reinterpret_cast<ImTextureID>(texture); }

RasterImage Rasterize(const SvgDrawing& drawing, int32_t width, int32_t height, float scale, float x_offset,
                      float y_offset) {
  // An empty result has a null texture, which the drawing functions skip.
  if (width <= 0 || height <= 0 || !drawing.IsValid()) return {};
  const auto pixels = drawing.Rasterize(width, height, scale, x_offset, y_offset);
  return {CreateTexture(pixels.data(), width, height), width, height};
}

const SvgDrawing& BackgroundDrawing() {
  if (!background.drawing) {
    const auto data = FindResourceData(kBackgroundResource);
    background.drawing.emplace(std::string(reinterpret_cast<const char*>(data.data()), data.size()));
  }
  return *background.drawing;
}

// Makes the background anew for a target size. The art keeps its proportions and covers the
// target, and what sticks out is cut off.
void MakeBackground(int32_t width, int32_t height, ImVec2 alignment) {
  const SvgDrawing& drawing = BackgroundDrawing();
  ImVec2 art(drawing.Width(), drawing.Height());
  if (art.x <= 0.0f || art.y <= 0.0f) art = kFallbackArtSize;

  const auto target_width = static_cast<float>(width), target_height = static_cast<float>(height);
  const float scale = std::max(target_width / art.x, target_height / art.y);  // covers the whole target
  ReleaseTexture(background.image.texture);
  // The offsets are zero or negative and share out the overhang. Art of 1000 x 480 on 1200 x 760
  // gets scale 1.583 and is 1583 wide; an alignment of 0.5 moves it by half of -383, so both sides
  // lose the same.
  background.image = Rasterize(drawing, width, height, scale, (target_width - art.x * scale) * alignment.x,
                               (target_height - art.y * scale) * alignment.y);
  background.made = Clock::now();
}

}  // namespace

RasterImage RasterizeSvg(std::string svg, int32_t width, int32_t height, float scale, float x_offset, float y_offset) {
  if (width <= 0 || height <= 0) return {};
  return Rasterize(SvgDrawing(std::move(svg)), width, height, scale, x_offset, y_offset);
}

void DrawSvg(std::string_view key, std::string_view body, float view_box_size, const ImRect& rect, bool circle) {
  const float shorter_side = std::min(rect.GetWidth(), rect.GetHeight());
  // The texture is a square of the shorter side, drawn from the rectangle's top left corner; a
  // longer side stays partly empty.
  const int32_t pixels = std::max(static_cast<int32_t>(Snap(shorter_side)), 1);
  const auto side = static_cast<float>(pixels);
  // The body isn't part of the key, so two drawings under one name and size would share the first
  // one's texture.
  Texture* const texture = drawings.Get({std::string(key), pixels}, [&] {
    char root[96];
    std::snprintf(root, sizeof(root), "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 %g %g'>", view_box_size,
                  view_box_size);
    return RasterizeSvg(std::string(root).append(body).append("</svg>"), pixels, pixels, side / view_box_size, 0.0f,
                        0.0f)
        .texture;
  });
  DrawTexture(texture, ImRect(rect.Min, {rect.Min.x + side, rect.Min.y + side}), circle);
}

void DrawBackgroundArt(const ImRect& rect, ImVec2 alignment, float rounding, ImDrawFlags corners, float opacity) {
  const auto width = static_cast<int32_t>(Snap(rect.GetWidth()));
  const auto height = static_cast<int32_t>(Snap(rect.GetHeight()));
  if (opacity <= 0.0f || width <= 0 || height <= 0) return;

  // A reference, so that the tests and the drawing below see the picture that MakeBackground puts
  // in its place.
  const RasterImage& image = background.image;
  const bool fits = image.width == width && image.height == height;
  // Without a texture the picture is made at once; otherwise a new size waits until the last one
  // is older than the interval.
  if (!fits && (!image.texture || Clock::now() - background.made > kArtInterval))
    MakeBackground(width, height, alignment);
  if (!image.texture) return;

  // The cap keeps an opacity above 1 within eight bits, as a larger number would lose its top bits
  // in the shift. 0.45 gives 115.25 and so 115.
  const auto alpha = static_cast<uint32_t>(std::min(opacity * 255.0f + 0.5f, 255.5f));
  const uint32_t tint = (kUntinted & 0x00FFFFFF) | alpha << 24;
  const ImVec2 from = Snap(rect.Min), to = Snap(rect.Max);
  ImDrawList* const draw_list = ImGui::GetWindowDrawList();
  if (rounding > 0.0f)
    draw_list->AddImageRounded(IdOf(image.texture), from, to, {0, 0}, {1, 1}, tint, Scaled(rounding), corners);
  else
    draw_list->AddImage(IdOf(image.texture), from, to, {0, 0}, {1, 1}, tint);
}

void DrawTexture(Texture* texture, const ImRect& rect, bool circle) {
  if (!texture) return;
  const ImVec2 from = Snap(rect.Min), to = Snap(rect.Max);
  ImDrawList* const draw_list = ImGui::GetWindowDrawList();
  // Half the width as radius makes a circle of a square. It is in pixels already and must not be
  // scaled again.
  if (circle)
    draw_list->AddImageRounded(IdOf(texture), from, to, {0, 0}, {1, 1}, kUntinted, (to.x - from.x) * 0.5f);
  else
    draw_list->AddImage(IdOf(texture), from, to);
}

void DrawImageRounded(Texture* texture, const ImRect& rect, float rounding, uint32_t tint) {
  if (!texture) return;
  ImGui::GetWindowDrawList()->AddImageRounded(IdOf(texture), Snap(rect.Min), Snap(rect.Max), {0, 0}, {1, 1}, tint,
                                              Scaled(rounding));
}

void ClearCaches() {
  ClearIcons();
  drawings.Clear();
  ReleaseTexture(background.image.texture);
  // Forgetting the released texture and its size makes the next DrawBackgroundArt build a new one
  // without waiting for the interval.
  background.image = {};
}

}  // namespace launcher::ui
