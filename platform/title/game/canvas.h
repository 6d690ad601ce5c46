// Flat drawing over the picture: rectangles, pictures and text, in pixels from the top left of a 1280 x 720 screen. A
// wider screen has more room at the sides.
#pragma once

#include <exception>
#include <string_view>

#include "platform/title/game/graphics.h"

namespace title {

// From pixels of that screen to where the camera shows them.
Matrix ScreenMatrix(Frame& frame);

// What is drawn collects until the texture changes or the canvas goes.
class Canvas {
 public:
  enum Alignment { kLeft, kCentred, kRight };

  explicit Canvas(Frame& frame, Blend blend = Blend::kAlpha);
  ~Canvas() noexcept(false) {
    if (!std::uncaught_exceptions()) Flush();  // the title's end may throw out of any call, but not on the way out
  }
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  void Use(TextureId texture);  // also for draws that follow beside the canvas
  void Rectangle(float x, float y, float width, float height, Colour colour);
  void Band(float y, float height, Colour colour);  // from one side of the screen to the other
  void Picture(TextureId texture, float x, float y, float width, float height, Colour colour);
  void Texture(const d3d::Texture& texture, float x, float y, float width, float height);
  // `size` counts the font's texels. Capital letters only; others are shown as their capitals.
  void Text(std::string_view text, float x, float y, float size, Colour colour, Alignment alignment = kLeft);

 private:
  void Quad(float x, float y, float width, float height, float u, float v, float u_end, float v_end, Colour colour);
  void Flush();

  Frame& frame_;
  TextureId texture_ = TextureId::kCount;
  uint32_t vertices_ = 0;
  float left_, right_;  // the screen's sides
};

// The number as text, for Canvas::Text.
struct Number {
  explicit Number(int64_t value);
  static Number WithDecimals(float value);  // two of them
  operator std::string_view() const { return {text, size}; }
  char text[24];
  size_t size;
};

}  // namespace title
