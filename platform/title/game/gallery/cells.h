// Where things lie on a page of the gallery, in pixels of a 1280 x 720 screen.
//
// A page has up to 15 cells, each with a picture and its name. Under most pictures lies a strip of colours, marked on
// its left: the colours that the picture's lowest lines must have. Whoever looks sees whether a renderer draws right,
// and a test can tell without knowing the pictures. Nothing on a page moves.
#pragma once

#include <cstddef>

namespace title::gallery {

struct Area {
  float x, y, width, height;
};

constexpr size_t kCells = 15, kCellsInRow = 5;
constexpr float kPictureWidth = 200, kPictureHeight = 128;
constexpr Area PictureArea(size_t cell) {
  return {70 + 232 * static_cast<float>(cell % kCellsInRow), 150 + 190 * static_cast<float>(cell / kCellsInRow),
          kPictureWidth, kPictureHeight};
}
constexpr Area StripArea(size_t cell) {
  const Area picture = PictureArea(cell);
  return {picture.x, picture.y + picture.height + 6, picture.width, 14};
}
constexpr Area MarkArea(size_t cell) {  // white where there is a strip
  const Area strip = StripArea(cell);
  return {strip.x - 10, strip.y, 4, strip.height};
}

}  // namespace title::gallery
