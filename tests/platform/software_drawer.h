// An immediate drawer that fills a picture in memory, so that dialogs can be looked at without a GPU.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "rex/ui/presenter.h"

// Holds its own copy of the pixels, so the caller's buffer may go once the constructor returns.
// The counter is only pointed to and must outlive the texture.
class SoftwareTexture final : public rex::ui::ImmediateTexture {
 public:
  SoftwareTexture(uint32_t width, uint32_t height, const uint8_t* rgba, int* alive)
      : ImmediateTexture(width, height), pixels(rgba, rgba + size_t{width} * height * 4), alive_(alive) {
    ++*alive_;
  }
  ~SoftwareTexture() override { --*alive_; }
  const std::vector<uint8_t> pixels;

 private:
  int* alive_;
};

class SoftwareDrawer final : public rex::ui::ImmediateDrawer {
 public:
  SoftwareDrawer(int width, int height) : width(width), height(height), pixels(size_t(width) * height * 3) { Clear(); }

  // Whole-number arithmetic, multiplied before it is divided: at height 720, row 360 gets red 40 +
  // 60 * 360 / 720 = 70. Dividing first would give 40 in every row.
  void Clear() {  // something for translucent dialogs to lie over
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        uint8_t* pixel = &pixels[3 * (size_t(y) * width + x)];
        pixel[0] = static_cast<uint8_t>(40 + 60 * y / height);
        pixel[1] = static_cast<uint8_t>(50 + 40 * x / width);
        pixel[2] = 110;
      }
    }
  }

  // The filter and the flag after it are ignored: sampling is bilinear and clamped at the edges.
  // The texture gets a pointer to textures_alive, so the drawer must outlive it.
  std::unique_ptr<rex::ui::ImmediateTexture> MakeTexture(uint32_t width, uint32_t height,
                                                         rex::ui::ImmediateTextureFilter, bool,
                                                         const uint8_t* rgba) override {
    ++textures_made;
    return std::make_unique<SoftwareTexture>(width, height, rgba, &textures_alive);
  }
  // Keeps the pointers, not the vertices and indices behind them: these must stay in place until
  // FinishBatch, and DrawElement belongs between the two calls.
  void UploadBatch(const rex::ui::ImmediateBatch& batch) override { batch_ = batch; }
  void FinishBatch() override { batch_ = {}; }
  void DrawElement(const rex::ui::ImmediateDraw& draw) override {
    if (blind) return;
    // An incomplete last triangle is dropped: 7 indices give two triangles.
    for (int i = 0; i + 2 < draw.index_count; i += 3) {
      const uint16_t* indices = batch_.indices + draw.index_offset + i;
      const rex::ui::ImmediateVertex* vertices = batch_.vertices + draw.base_vertex;
      Triangle(draw, vertices[indices[0]], vertices[indices[1]], vertices[indices[2]]);
    }
  }

  const int width, height;
  std::vector<uint8_t> pixels;  // red, green, blue
  bool blind = false;           // leaves the picture as it is
  int textures_made = 0;
  int textures_alive = 0;

 private:
  using Vertex = rex::ui::ImmediateVertex;

  // Texel centres lie at halves, hence the 0.5: at width 4, u = 0.5 gives x = 1.5, an even mix of
  // texels 1 and 2. The result runs from 0 to 1.
  static float Sample(const SoftwareTexture& texture, float u, float v, int channel) {
    const float x = std::clamp(u * texture.width - 0.5f, 0.0f, texture.width - 1.0f);
    const float y = std::clamp(v * texture.height - 0.5f, 0.0f, texture.height - 1.0f);
    const auto x0 = static_cast<uint32_t>(x), y0 = static_cast<uint32_t>(y);
    const uint32_t x1 = std::min(x0 + 1, texture.width - 1), y1 = std::min(y0 + 1, texture.height - 1);
    const auto at = [&](uint32_t px, uint32_t py) {
      return float(texture.pixels[4 * (size_t(py) * texture.width + px) + channel]);
    };
    const float fx = x - x0, fy = y - y0;
    return ((at(x0, y0) * (1 - fx) + at(x1, y0) * fx) * (1 - fy) + (at(x0, y1) * (1 - fx) + at(x1, y1) * fx) * fy) /
           255;
  }

  void Triangle(const rex::ui::ImmediateDraw& draw, const Vertex& a, const Vertex& b, const Vertex& c) {
    const auto edge = [](float ax, float ay, float bx, float by, float px, float py) {
      return (bx - ax) * (py - ay) - (by - ay) * (px - ax);
    };
    // Twice the signed area. The weights below are divided by it, so its sign cancels out and
    // triangles of either winding are drawn.
    const float area = edge(a.x, a.y, b.x, b.y, c.x, c.y);
    if (area == 0) return;
    const auto from = [](float low, float scissor) { return static_cast<int>(std::floor(std::max(low, scissor))); };
    const auto to = [](float high, float scissor) { return static_cast<int>(std::ceil(std::min(high, scissor))); };
    const int left = std::max(0, from(std::min({a.x, b.x, c.x}), draw.scissor ? draw.scissor_left : 0));
    const int top = std::max(0, from(std::min({a.y, b.y, c.y}), draw.scissor ? draw.scissor_top : 0));
    const int right = std::min(width, to(std::max({a.x, b.x, c.x}), draw.scissor ? draw.scissor_right : float(width)));
    const int bottom =
        std::min(height, to(std::max({a.y, b.y, c.y}), draw.scissor ? draw.scissor_bottom : float(height)));
    // Null without a texture, or with one of another class: the vertex colours are then used
    // alone.
    const auto* texture = dynamic_cast<const SoftwareTexture*>(draw.texture);
    for (int y = top; y < bottom; ++y) {
      for (int x = left; x < right; ++x) {
        const float px = x + 0.5f, py = y + 0.5f;
        const float wa = edge(b.x, b.y, c.x, c.y, px, py) / area, wb = edge(c.x, c.y, a.x, a.y, px, py) / area,
                    wc = 1 - wa - wb;
        // A centre on the side from a to b is left out, on the other two it counts. So a quad
        // drawn as 0, 1, 2 and 0, 2, 3 gets its diagonal from the first triangle only, and
        // translucent colour is not laid on twice.
        if (wa < 0 || wb < 0 || wc <= 0) continue;
        const auto mix = [&](float va, float vb, float vc) { return va * wa + vb * wb + vc * wc; };
        float colour[4];
        for (int i = 0; i < 4; ++i) {
          colour[i] = mix(a.colour[i], b.colour[i], c.colour[i]) / 255;
          if (texture) colour[i] *= Sample(*texture, mix(a.u, b.u, c.u), mix(a.v, b.v, c.v), i);
        }
        uint8_t* pixel = &pixels[3 * (size_t(y) * width + x)];
        for (int i = 0; i < 3; ++i) {
          // Alpha blending over what is there: 100 under full colour at half alpha becomes 50 +
          // 127.5, rounded to 178.
          pixel[i] = static_cast<uint8_t>(std::lround(pixel[i] * (1 - colour[3]) + 255 * colour[i] * colour[3]));
        }
      }
    }
  }

  rex::ui::ImmediateBatch batch_;
};
