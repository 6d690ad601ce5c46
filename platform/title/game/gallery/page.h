// What the gallery's pages are made of.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "platform/title/game/canvas.h"
#include "platform/title/game/gallery/cells.h"

namespace title::gallery {

struct Page {
  std::string_view name;
  void (*draw)(Frame& frame);
  void (*prepare)(Frame& frame) = nullptr;  // what is drawn beside the screen, before it
};

constexpr Colour kRed = {1, 0.25f, 0.25f}, kGreen = {0.25f, 0.9f, 0.4f}, kBlue = {0.3f, 0.45f, 1},
                 kSand = {0.9f, 0.8f, 0.5f};
constexpr Colour Faded(Colour colour, float alpha) { return {colour.red, colour.green, colour.blue, alpha}; }
constexpr Colour Half(Colour colour) { return {colour.red / 2, colour.green / 2, colour.blue / 2}; }

void NameCell(Frame& frame, size_t cell, std::string_view name);
void NameCells(Frame& frame, std::initializer_list<std::string_view> names);  // in their order; "": none
void ExpectColours(Frame& frame, size_t cell, std::initializer_list<Colour> colours);

// Draws flat shapes in pixels of a surface, each at a depth of its own.
class Pen {
 public:
  explicit Pen(Frame& frame);  // on the page
  Pen(Frame& frame, uint32_t width, uint32_t height);
  Pen(Frame& frame, const d3d::Surface& surface) : Pen(frame, surface.width(), surface.height()) {}

  void Use(TextureId texture) { SetTexture(frame_, 0, texture); }
  void Use(const d3d::Texture& texture) { SetTextureOf(frame_, 0, texture); }
  void SetBrightness(float factor);  // of all colours that follow

  void Rectangle(const Area& area, Colour colour, float depth = 0);
  void Columns(const Area& area, std::initializer_list<Colour> colours, float depth = 0);
  void Stripes(const Area& area, bool upright, Colour first, Colour second);  // by turns, one pixel wide
  void Picture(const Area& area, const Area& part);                           // of the texture, from 0 to 1

 private:
  void Add(const Area& area, const Area& part, Colour colour, float depth);
  void Flush();

  Frame& frame_;
  uint32_t vertices_ = 0;
};

// A picture that is drawn on the page itself, and the colours that it ends in.
struct Drawing {
  std::string_view name;
  void (*draw)(Frame& frame, Pen& pen, const Area& area);
  std::initializer_list<Colour> colours;
};
void DrawAll(Frame& frame, std::initializer_list<Drawing> drawings);

// Registers with other values for as long as it lives.
class Registers {
 public:
  Registers(Frame& frame, std::initializer_list<std::pair<uint32_t, uint32_t>> values);
  ~Registers();
  Registers(const Registers&) = delete;
  Registers& operator=(const Registers&) = delete;

 private:
  uint8_t* const base_;
  std::vector<std::pair<uint32_t, uint32_t>> earlier_;
};

PixelArea PixelsOf(Frame& frame, const Area& area);  // where a part of the page lies on the screen
// Parts of what is drawn into; all of it without an area.
void ClearColour(Frame& frame, Colour colour, const PixelArea& area = {});
void ClearDepth(Frame& frame, float depth, const PixelArea& area = {});

}  // namespace title::gallery
