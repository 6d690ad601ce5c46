/*
 * Makes lists of corners and draws them as any type of primitive into a cell of a page. Both ways
 * of drawing pass through WriteCorners, which turns corners into sprite vertices at one fixed
 * place in guest memory, so each draw overwrites the vertices of the one before. A plain draw
 * gives that place to the library; an indexed one copies the vertices into room that the library
 * hands out and puts the indices behind them. The page at the end runs through the types one by
 * one and finishes with a strip that restarts.
 */
#include "platform/title/game/gallery/shapes.h"

#include <algorithm>
#include <cmath>

#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

constexpr uint32_t kScratch = 0x82B88000;  // vertices of a single draw

// Corners are shares of the cell's picture, so 0 and 1 are its edges and values between them scale
// with its size. Returns the count in the type that the draw calls take; an empty list writes
// nothing and gives 0.
uint32_t WriteCorners(uint8_t* base, size_t cell, const std::vector<Corner>& corners) {
  const Area area = PictureArea(cell);
  SpriteVertex* vertex = &At<SpriteVertex>(base, kScratch);
  for (size_t i = 0; i < corners.size(); ++i, ++vertex) {
    // Runs from 0 to just below 1: with four corners the second has 0.25, which gives a green of
    // 0.475 and a blue of 0.7.
    const float share = static_cast<float>(i) / static_cast<float>(corners.size());
    vertex->x = area.x + corners[i].x * area.width;
    vertex->y = area.y + corners[i].y * area.height;
    vertex->u = corners[i].u;
    vertex->v = corners[i].v;
    vertex->colour = Colour{1, 0.3f + 0.7f * share, 0.9f - 0.8f * share}.Packed();
  }
  return static_cast<uint32_t>(corners.size());
}

void Draw(Frame& frame) {
  struct Row {
    Primitive type;
    std::vector<Corner> corners;
  };
  // The counts fit the types: six corners make three lines or two triangles, seven in a strip make
  // five triangles, and a rectangle takes three corners.
  const Row rows[] = {{kPoints, Ring(9)},
                      {kLines, ZigZag(6)},
                      {kLineStrip, ZigZag(7)},
                      {kTriangles, ZigZag(6)},
                      {kFan, Ring(7)},
                      {kStrip, ZigZag(7)},
                      {kRectangles, {{0, 0}, {1, 0}, {1, 1}}},
                      {kLineLoop, Ring(7)},
                      {kQuads, kSquare}};
  NameCells(frame, {"POINTS", "LINES", "LINE STRIP", "TRIANGLES", "FAN", "STRIP", "RECTANGLE", "LINE LOOP", "QUADS",
                    "RESTARTED"});
  Canvas canvas(frame);
  canvas.Use(TextureId::kWhite);
  size_t cell = 0;
  for (const Row& row : rows) DrawShape(frame, row.type, cell++, row.corners);

  // Two strips in one draw, parted by an index that restarts.
  constexpr uint16_t kRestart = 0x7FFF;
  // The bit that turns restarting on. The index differs from the 0xFFFF that SetInitialRegisters
  // puts in the register, so the register itself has to be heeded.
  constexpr uint32_t kRestarts = 1u << 21;
  // Read first and extended, so that the register's other bits, such as the window offset set at
  // the start, stay as they are.
  const uint32_t control = d3d::GetRegister(At<d3d::Device>(frame.base, kDevice), d3d::kFaceControl);
  const Registers registers(frame, {{d3d::kRestartIndex, kRestart}, {d3d::kFaceControl, control | kRestarts}});
  // Corners 3 and 4 are left out, so triangles 0 1 2 and 5 6 7 stand apart; without the restart,
  // more triangles would fill the gap.
  DrawIndexedShape(frame, kStrip, cell, ZigZag(8), {0, 1, 2, kRestart, 5, 6, 7});
}

}  // namespace

// Corners go from left to right in even steps, even ones at 0.1 and odd ones at 0.9 of the height.
// Six of them are 0.2 apart. The count must not be 1, as the step divides by count - 1.
std::vector<Corner> ZigZag(size_t count) {
  std::vector<Corner> corners;
  for (size_t i = 0; i < count; ++i) {
    corners.push_back({static_cast<float>(i) / static_cast<float>(count - 1), i % 2 ? 0.9f : 0.1f});
  }
  return corners;
}

// Starts at the top and goes round clockwise, with y growing downwards, between 0.05 and 0.95. The
// first corner is not repeated at the end: closing the ring is left to the primitive.
std::vector<Corner> Ring(size_t count) {
  std::vector<Corner> corners;
  for (size_t i = 0; i < count; ++i) {
    const float turn = 6.2831853f * static_cast<float>(i) / static_cast<float>(count);
    corners.push_back({0.5f + 0.45f * std::sin(turn), 0.5f - 0.45f * std::cos(turn)});
  }
  return corners;
}

void DrawShape(Frame& frame, Primitive type, size_t cell, const std::vector<Corner>& corners) {
  const uint32_t count = WriteCorners(frame.base, cell, corners);
  // The vertices have to be taken during this call, because the next draw writes over them.
  frame.Call(d3d::DrawVerticesUP, kDevice, type, count, kScratch, sizeof(SpriteVertex));
}

void DrawIndexedShape(Frame& frame, Primitive type, size_t cell, const std::vector<Corner>& corners,
                      const std::vector<uint16_t>& indices) {
  const uint32_t count = WriteCorners(frame.base, cell, corners), index_count = static_cast<uint32_t>(indices.size());
  constexpr uint32_t kSixteenBits = 1;
  // Gives the guest address of room for the vertices, with the indices directly behind them.
  const uint32_t data =
      frame.Call(d3d::BeginIndexedVertices, kDevice, type, 0, count, index_count, kSixteenBits, sizeof(SpriteVertex));
  std::memcpy(guest::At(frame.base, data), guest::At(frame.base, kScratch), count * sizeof(SpriteVertex));
  // The vertices are in the guest's form already and were copied as bytes; the indices are host
  // numbers and are converted one by one through U16.
  std::ranges::copy(indices, &At<U16>(frame.base, data + count * sizeof(SpriteVertex)));
  d3d::Device& device = At<d3d::Device>(frame.base, kDevice);
  // Ends the draw that was begun: the command stream goes on behind the room that has just been
  // filled.
  device.write = static_cast<uint32_t>(device.inline_end);
}

const Page kShapesPage = {"SHAPES", Draw};

}  // namespace title::gallery
