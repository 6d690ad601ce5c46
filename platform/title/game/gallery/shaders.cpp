// What shaders can do beside the plain ones, and draws that no renderer can do anything with.
#include "platform/title/game/gallery/pages.h"
#include "platform/title/game/gallery/shapes.h"

namespace title::gallery {
namespace {

void DrawShaders(Frame& frame) {
  struct Row {
    ShaderId vertex, pixel;
    Primitive type;
    std::vector<Corner> corners;
  };
  std::vector<Corner> points;
  // The points stand at 0.1, 0.3 and so on to 0.9, as size() is read before the new one is added.
  // The size travels as the corner's u, which the vertex shader gets as a texture coordinate.
  for (const float size : {4, 8, 16, 32, 48}) {
    points.push_back({0.1f + 0.2f * static_cast<float>(points.size()), 0.5f, size});
  }
  // Cells 0 to 5 of the page in order; the seventh name belongs to the draw after the loop.
  const Row rows[] = {{ShaderId::kSpriteVertex, ShaderId::kLoopsPixel, kQuads, kSquare},
                      {ShaderId::kSpriteVertex, ShaderId::kPredicatePixel, kQuads, kSquare},
                      {ShaderId::kRelativeVertex, ShaderId::kSpritePixel, kQuads, kSquare},
                      {ShaderId::kPointsVertex, ShaderId::kSpritePixel, kPoints, points},
                      {ShaderId::kSpriteVertex, ShaderId::kDepthPixel, kQuads, kSquare},
                      {ShaderId::kSpriteVertex, ShaderId::kExportPixel, kQuads, kSquare}};
  NameCells(frame, {"LOOPS", "PREDICATE, KILL", "ONE OF CONSTANTS", "POINT SIZES", "DEPTH", "MEMORY EXPORT", "NONE"});
  Canvas canvas(frame);
  canvas.Use(TextureId::kWhite);
  d3d::Device& device = At<d3d::Device>(frame.base, kDevice);
  device.loop_constants[0] = 3;            // three times
  device.loop_constants[1] = 4 | 1 << 16;  // four times, aL grows by one
  // The loop constants were written straight into the device and not by a call, so they have to be
  // marked as changed by hand.
  device.other_dirty |= d3d::kBoolConstantsDirty;
  // Rows 8 and 9 lie clear of rows 0 to 3, which SetMatrix writes.
  SetVertexConstant(frame, 8, {{0, 0, 0, 0}, {30, -12, 0, 0}});
  size_t cell = 0;
  for (const Row& row : rows) {
    SetShaders(frame, row.vertex, row.pixel);
    // This shader gets three rows of its own; the others share two, and row 2 keeps what it had.
    if (row.pixel == ShaderId::kPredicatePixel) {
      SetPixelConstant(frame, 0, {{0.5f, 0.3f, 0, 0}, {1, 0.3f, 0.2f, 1}, {0.2f, 0.5f, 1, 1}});
    } else {
      SetPixelConstant(frame, 0, {{0.1f, 0.1f, 0.3f, 1}, {0.2f, 0.06f, 0, 0}});
    }
    DrawShape(frame, row.type, cell++, row.corners);
  }
  // Depth alone, without a pixel shader.
  frame.Call(d3d::SetPixelShader, kDevice, 0);
  // Set after the loop because the rows above are drawn with the states they found. By now cell is
  // 6.
  SetStates(frame, Blend::kNone, Depth::kTestAndWrite);
  DrawShape(frame, kQuads, cell, kSquare);
}

// Nothing else may suffer from these.
void DrawRefused(Frame& frame) {
  // The backgrounds come first, so that a cell whose draw does nothing still shows a plain
  // picture.
  NameCells(frame, {"UNKNOWN SHAPE", "LOST INDICES", "NO TEXTURE"});
  {
    Canvas canvas(frame);
    for (size_t cell = 0; cell < 3; ++cell) {
      const Area area = PictureArea(cell);
      canvas.Rectangle(area.x, area.y, area.width, area.height, {0.2f, 0.2f, 0.3f});
    }
  }
  DrawShape(frame, kUnknownShape, 0, kSquare);

  d3d::Buffer& indices = GraphicsOf(frame.base).lost_indices;
  // The buffer starts 16 bytes below 0xC0000000 but claims 0x1000 bytes. Eight indices of two
  // bytes fit below that address, while the draw asks for 300, which are 600 bytes.
  indices.address = 0xBFFFFFF0;
  indices.size = 0x1000;
  indices.index_size = 2;
  frame.Call(d3d::SetIndices, kDevice, AddressOf(frame.base, &indices));
  frame.Call(d3d::DrawIndexedVertices, kDevice, kTriangles, 0, 0, 300);
  // Takes the buffer away again, so that later draws do not meet it.
  frame.Call(d3d::SetIndices, kDevice, 0);

  // Sampler 0 is emptied, and the square is drawn with the shaders that are still set.
  frame.Call(d3d::SetTexture, kDevice, 0, 0);
  DrawShape(frame, kQuads, 2, kSquare);
}

}  // namespace

const Page kShadersPage = {"SHADERS", DrawShaders};
const Page kRefusedPage = {"REFUSED", DrawRefused};

}  // namespace title::gallery
