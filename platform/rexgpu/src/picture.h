// What the command processor hands to the presenter: a frame as a list of simple operations.
#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <memory>
#include <set>
#include <string_view>
#include <vector>

namespace rexgpu {

struct PaintVertex {
  float x, y, z, w;  // clip space
  float u, v;
  std::array<float, 4> colour;  // red, green, blue, alpha
};
static_assert(sizeof(PaintVertex) == 40);

struct TexturePixels {  // RGBA
  uint32_t width = 0, height = 0;
  std::vector<uint8_t> rgba;
};

struct Area {
  int32_t left = 0, top = 0, right = 0, bottom = 0;
};

// A surface in the GPU's own memory.
constexpr uint32_t kNoTarget = 0xFFFFFFFF;
struct PaintSurface {
  uint32_t place = kNoTarget;  // its first tile
  uint32_t pitch = 0;
  uint32_t samples = 0;  // 0 to 2: one, two, four
  uint32_t format = 0;
  auto operator<=>(const PaintSurface&) const = default;
};

// How a draw's pixels are tested and blended, in the words of the GPU's registers.
constexpr uint32_t kReplaceColours = 0x00010001, kBlendColours = 0x07060706;
struct PaintState {
  uint32_t blend = kReplaceColours;
  uint32_t colours_written = 15;
  uint32_t depth_stencil = 0;
  uint32_t stencil_masks = 0;  // read, write
  uint32_t faces = 0;          // culled ones, and which is the front
  float depth_bias = 0, slope_bias = 0;
  auto operator<=>(const PaintState&) const = default;
};

// What the pixel shader does beside multiplying colour and texture.
struct PixelTest {
  static constexpr uint32_t kAsItIs = 0 | 1 << 3 | 2 << 6 | 3 << 9, kAlways = 7;
  uint32_t components = kAsItIs;  // of the texture; 4 is zero, 5 is one
  uint32_t alpha_function = kAlways;
  float alpha_reference = 0;
  bool operator==(const PixelTest&) const = default;
};

struct PaintOperation {
  enum Kind : uint8_t { kDraw, kClearColour, kClearDepth, kResolve } kind = kDraw;
  PaintSurface colour_target, depth_target;
  Area area;  // scissor, cleared part, or where in the texture a resolve writes

  // A draw: a list of triangles.
  std::vector<PaintVertex> vertices;
  std::array<float, 6> viewport{};  // x, y, width, height, nearest and farthest depth
  PaintState state;
  uint32_t stencil_reference = 0;
  std::array<float, 4> blend_factors{};
  PixelTest test;
  bool linear = true, wraps = true;
  std::shared_ptr<const TexturePixels> texture;  // null: see below
  uint32_t resolved_texture = 0;                 // the address that a resolve wrote; 0: white

  // A clear.
  std::array<float, 4> colour{};
  float depth = 1;

  // A resolve of the colours, or of the depth where there is no colour target.
  uint32_t destination = 0, destination_format = 0, width = 0, height = 0;  // the texture
  int32_t source_x = 0, source_y = 0;                                       // of the area's corner, in the surface
  float factor = 1;
};

struct Picture {
  std::vector<PaintOperation> operations;
  uint32_t front_buffer = 0;           // address that a resolve wrote
  std::set<std::string_view> missing;  // what the game wanted in it and this plugin doesn't draw
};

}  // namespace rexgpu
