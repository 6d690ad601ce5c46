// What the command processor hands to the presenter: a frame as a list of simple operations.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace rexgpu {

struct PaintVertex {
  float x, y, z, w;  // clip space
  float u, v;
  uint8_t colour[4];  // red, green, blue, alpha
};
static_assert(sizeof(PaintVertex) == 28);

struct TexturePixels {  // RGBA
  uint32_t width = 0, height = 0;
  std::vector<uint8_t> rgba;
};

struct Area {
  int32_t left = 0, top = 0, right = 0, bottom = 0;
};

enum class PaintBlend : uint8_t { kNone, kAlpha, kAdd };

struct PaintOperation {
  enum Kind : uint8_t { kDraw, kClearColour, kClearDepth, kResolve } kind = kDraw;
  uint32_t colour_target = 0;  // place in the GPU's memory; kNoTarget: none
  uint32_t depth_target = 0;
  uint32_t width = 0, height = 0;  // of the targets
  Area area;                       // scissor, cleared or resolved part

  // A draw: a list of triangles.
  std::vector<PaintVertex> vertices;
  std::array<float, 6> viewport{};  // x, y, width, height, nearest and farthest depth
  PaintBlend blend = PaintBlend::kNone;
  bool depth_test = false, depth_write = false;
  bool linear = true, wraps = true;
  std::shared_ptr<const TexturePixels> texture;  // null: see below
  uint32_t resolved_texture = 0;                 // the address that a resolve wrote; 0: white

  // Clears, and the destination of a resolve.
  std::array<float, 4> colour{};
  float depth = 1;
  uint32_t destination = 0;
};
constexpr uint32_t kNoTarget = 0xFFFFFFFF;

struct Picture {
  std::vector<PaintOperation> operations;
  uint32_t front_buffer = 0;  // address that a resolve wrote
  bool incomplete = false;    // something in it was more than this plugin draws
};

}  // namespace rexgpu
