/*
 * Turns rectangles, pictures and text into textured quads and draws them in batches. Shapes and
 * letters call Use, which sends off the waiting quads when the texture changes or the buffer is
 * full, and then Quad, which appends four vertices at one fixed guest address. Flush draws what
 * has collected, and the destructor does so for the last batch. Since that address is the same for
 * every canvas, two canvases must not both hold waiting vertices.
 */
#include "platform/title/game/canvas.h"

#include <cctype>
#include <charconv>

namespace title {
namespace {

constexpr uint32_t kVertices = 0x82B00000;  // where they collect
constexpr uint32_t kMostVertices = 0x80000 / sizeof(SpriteVertex);
constexpr uint32_t kMostInlineVertices = 2400;
constexpr uint32_t kQuads = 13;

// Small batches are written into the command buffer itself.
void DrawInline(Frame& frame, uint32_t count) {
  const uint32_t data = frame.Call(d3d::BeginVertices, kDevice, kQuads, count, sizeof(SpriteVertex));
  std::memcpy(guest::At(frame.base, data), guest::At(frame.base, kVertices), count * sizeof(SpriteVertex));
  d3d::Device& device = At<d3d::Device>(frame.base, kDevice);
  // The write position moves past the vertices only once they are copied in.
  device.write = static_cast<uint32_t>(device.inline_end);
}

}  // namespace

Number::Number(int64_t value) { size = static_cast<size_t>(std::to_chars(text, std::end(text), value).ptr - text); }

// 3.14159 gives the four characters 3.14; no terminator is written, so readers must go by size.
Number Number::WithDecimals(float value) {
  Number number(0);
  char* const end = std::end(number.text);
  const auto [last, error] = std::to_chars(number.text, end, value, std::chars_format::fixed, 2);
  if (error == std::errc()) number.size = static_cast<size_t>(last - number.text);
  return number;
}

Matrix ScreenMatrix(Frame& frame) {
  // The screen stands where it fills this view from top to bottom.
  constexpr float kMiddle = kScreenWidth / 2.0f, kHalfHeight = kScreenHeight / 2.0f;
  const Matrix projection = Projection(frame, GraphicsOf(frame.base).screen_view, 90, 0.5f, 2);
  // With a vertical scale of 1, down is -1/360: y 0 lands on 1, the top edge, and y 720 on -1.
  const float across = projection.rows[0][0] / kHalfHeight, down = -projection.rows[1][1] / kHalfHeight;
  return {{{{across, 0, 0, -kMiddle * across}, {0, down, 0, -kHalfHeight * down}, {0, 0, 1, 0}, {0, 0, 0, 1}}}};
}

Canvas::Canvas(Frame& frame, Blend blend) : frame_(frame) {
  SetShaders(frame, ShaderId::kSpriteVertex, ShaderId::kSpritePixel);
  SetStates(frame, blend, Depth::kOff);
  const Matrix matrix = ScreenMatrix(frame);
  const auto& [x, y, z, w] = matrix.rows;
  // Solves for the x that lands on -1, and below for the one that lands on 1. A horizontal scale
  // of 1/640 gives 0 and 1280; a wider view with 1/800 gives -160 and 1440.
  left_ = (-1 - x[3]) / x[0];
  right_ = (1 - x[3]) / x[0];
  SetVertexConstant(frame, 0, {{x[0], y[1], 0, 0}, {x[3], y[3], 0, 1}});
}

void Canvas::Use(TextureId texture) {
  // Quad does not check for room, so four more vertices must fit here before it is called.
  if (texture == texture_ && vertices_ + 4 <= kMostVertices) return;
  Flush();
  if (texture == texture_) return;
  texture_ = texture;
  title::SetTexture(frame_, 0, texture);
}

void Canvas::Quad(float x, float y, float width, float height, float u, float v, float u_end, float v_end,
                  Colour colour) {
  SpriteVertex* vertex = &At<SpriteVertex>(frame_.base, kVertices) + vertices_;
  const uint32_t packed = colour.Packed();
  // Bit 0 picks the right side and bit 1 the bottom, so the order runs round the edge: top left,
  // top right, bottom right, bottom left.
  for (const int corner : {0, 1, 3, 2}) {
    vertex->x = corner & 1 ? x + width : x;
    vertex->y = corner & 2 ? y + height : y;
    vertex->u = corner & 1 ? u_end : u;
    vertex->v = corner & 2 ? v_end : v;
    vertex->colour = packed;
    ++vertex;
  }
  vertices_ += 4;
}

void Canvas::Rectangle(float x, float y, float width, float height, Colour colour) {
  Picture(TextureId::kWhite, x, y, width, height, colour);
}

void Canvas::Band(float y, float height, Colour colour) { Rectangle(left_, y, right_ - left_, height, colour); }

void Canvas::Picture(TextureId texture, float x, float y, float width, float height, Colour colour) {
  Use(texture);
  Quad(x, y, width, height, 0, 0, 1, 1, colour);
}

void Canvas::Texture(const d3d::Texture& texture, float x, float y, float width, float height) {
  Flush();
  // No TextureId stands for this texture, so the next Use has to bind its own again.
  texture_ = TextureId::kCount;
  SetTextureOf(frame_, 0, texture);
  Quad(x, y, width, height, 0, 0, 1, 1, {});
  Flush();
}

void Canvas::Text(std::string_view text, float x, float y, float size, Colour colour, Alignment alignment) {
  const float advance = kGlyphWidth * size;
  const float width = advance * static_cast<float>(text.size());
  x -= alignment == kCentred ? width / 2 : alignment == kRight ? width : 0;
  constexpr float kCellWidth = kFontWidth / kGlyphsInRow;
  for (const char letter : text) {
    const int code = std::toupper(static_cast<unsigned char>(letter)) - ' ';
    // Space is 0 and draws nothing, A is 33; characters outside the range leave a gap of one
    // advance.
    if (code > 0 && code < 64) {
      Use(TextureId::kFont);
      const float u = static_cast<float>(code % static_cast<int>(kGlyphsInRow)) * kCellWidth / kFontWidth;
      const float v = static_cast<float>(code / static_cast<int>(kGlyphsInRow)) * kGlyphHeight / kFontHeight;
      Quad(x, y, advance, kGlyphHeight * size, u, v, u + static_cast<float>(kGlyphWidth) / kFontWidth,
           v + static_cast<float>(kGlyphHeight) / kFontHeight, colour);
    }
    x += advance;
  }
}

void Canvas::Flush() {
  if (vertices_ == 0) return;
  if (vertices_ <= kMostInlineVertices) {
    DrawInline(frame_, vertices_);
  } else {
    frame_.Call(d3d::DrawVerticesUP, kDevice, kQuads, vertices_, kVertices, sizeof(SpriteVertex));
  }
  vertices_ = 0;
}

}  // namespace title
