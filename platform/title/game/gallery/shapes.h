// Shapes with any primitive and any shader, for pages that are about these.
#pragma once

#include <vector>

#include "platform/title/game/gallery/page.h"

namespace title::gallery {

enum Primitive : uint32_t {
  kPoints = 1,
  kLines = 2,
  kLineStrip = 3,
  kTriangles = 4,
  kFan = 5,
  kStrip = 6,
  kUnknownShape = 7,
  kRectangles = 8,
  kLineLoop = 12,
  kQuads = 13
};

struct Corner {
  float x, y, u = 0, v = 0;  // in the picture, 0 to 1
};
const std::vector<Corner> kSquare = {{0, 0, 0, 0}, {1, 0, 1, 0}, {1, 1, 1, 1}, {0, 1, 0, 1}};
std::vector<Corner> ZigZag(size_t count);
std::vector<Corner> Ring(size_t count);

// With the shaders that are set, which take sprites. Colours go from one to another along the corners.
void DrawShape(Frame& frame, Primitive type, size_t cell, const std::vector<Corner>& corners);
void DrawIndexedShape(Frame& frame, Primitive type, size_t cell, const std::vector<Corner>& corners,
                      const std::vector<uint16_t>& indices);

}  // namespace title::gallery
