// What the gallery's pages are made of.
#pragma once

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

// The names of the cells in their order. An empty one leaves a cell out.
void NameCells(Frame& frame, std::initializer_list<std::string_view> names);
void ExpectColours(Frame& frame, size_t cell, std::initializer_list<Colour> colours);

// Draws flat shapes in pixels of a surface, each at a depth of its own.
class Pen {
 public:
  explicit Pen(Frame& frame);  // on the page
  Pen(Frame& frame, const d3d::Surface& surface);

  void Use(TextureId texture) { SetTexture(frame_, 0, texture); }
  void Use(const d3d::Texture& texture) { SetTextureOf(frame_, 0, texture); }
  void SetBrightness(float factor);  // of all colours that follow

  void Rectangle(const Area& area, Colour colour, float depth = 0);
  void Columns(const Area& area, std::initializer_list<Colour> colours, float depth = 0);

 private:
  Frame& frame_;
};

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

// A surface beside the screen and the texture that it is resolved into. Each has its place in guest memory.
struct Target {
  d3d::Surface surface;
  d3d::Texture texture;
};
enum class TargetId : uint32_t {
  kHalf,
  kQuarter,
  kEighth,
  kFourHalves,
  kPackedHalves,
  kTwoHalves,
  kOneFloat,
  kSum,
  kCount,
};
const d3d::Texture& TextureOf(uint8_t* base, TargetId id);
// Tiles of the GPU's memory behind the screen's.
constexpr uint32_t kSpareTiles = 1440, kSpareDepthTiles = 1760;

Target& UseTarget(Frame& frame, TargetId id, const SurfaceShape& surface, TexelFormat texels = kBytes);
// All of the surface that is drawn into.
void ResolveTo(Frame& frame, d3d::Texture& texture, uint32_t flags = 0);

}  // namespace title::gallery
