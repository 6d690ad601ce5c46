// The gallery: pages that show one ability of the GPU beside the other. Another page is another row of kPages, another
// picture on it another row of its table.
#include <algorithm>
#include <cmath>
#include <type_traits>
#include <vector>

#include "platform/title/game/canvas.h"
#include "platform/title/game/game.h"
#include "platform/title/game/sound.h"

namespace title {
namespace {

constexpr uint32_t kPoints = 1, kLines = 2, kLineStrip = 3, kTriangles = 4, kFan = 5, kStrip = 6, kUnknownShape = 7,
                   kRectangles = 8, kLineLoop = 12, kQuads = 13;
constexpr uint32_t kScratch = 0x82B80000;  // vertices of a single draw

// Cells of a page, five to a row.
struct Cell {
  float x, y;
  static constexpr float kWidth = 200, kHeight = 150;
};
Cell CellAt(size_t number) {
  return {70 + static_cast<float>(number % 5) * 232, 150 + static_cast<float>(number / 5) * 190};
}
void Label(Canvas& canvas, Cell cell, std::string_view text) {
  canvas.Text(text, cell.x, cell.y + Cell::kHeight + 8, 2, {0.7f, 0.7f, 0.8f});
}

struct Corner {
  float x, y, u = 0, v = 0;  // in the cell, 0 to 1
};

uint32_t WriteCorners(uint8_t* base, Cell cell, const std::vector<Corner>& corners) {
  SpriteVertex* vertex = &At<SpriteVertex>(base, kScratch);
  for (size_t i = 0; i < corners.size(); ++i, ++vertex) {
    const float share = static_cast<float>(i) / static_cast<float>(corners.size());
    vertex->x = cell.x + corners[i].x * Cell::kWidth;
    vertex->y = cell.y + corners[i].y * Cell::kHeight;
    vertex->u = corners[i].u;
    vertex->v = corners[i].v;
    vertex->colour = Colour{1, 0.3f + 0.7f * share, 0.9f - 0.8f * share}.Packed();
  }
  return static_cast<uint32_t>(corners.size());
}

void DrawShape(Frame& frame, uint32_t type, Cell cell, const std::vector<Corner>& corners) {
  const uint32_t count = WriteCorners(frame.base, cell, corners);
  frame.Call(d3d::DrawVerticesUP, kDevice, type, count, kScratch, sizeof(SpriteVertex));
}

const std::vector<Corner> kSquare = {{0, 0, 0, 0}, {1, 0, 1, 0}, {1, 1, 1, 1}, {0, 1, 0, 1}};

// Textures.

void DrawTextures(Frame& frame) {
  constexpr std::pair<TextureId, std::string_view> kSamples[] = {
      {TextureId::kFloor, "8 8 8 8"}, {TextureId::k565, "5 6 5"},    {TextureId::k1555, "1 5 5 5"},
      {TextureId::k4444, "4 4 4 4"},  {TextureId::k8, "8"},          {TextureId::k88, "8 8"},
      {TextureId::kDxt1, "DXT1"},     {TextureId::kDxt23, "DXT2/3"}, {TextureId::kDxt45, "DXT4/5"}};
  Canvas canvas(frame);
  size_t number = 0;
  for (const auto& [texture, name] : kSamples) {
    const Cell cell = CellAt(number++);
    canvas.Picture(texture, cell.x, cell.y, Cell::kHeight, Cell::kHeight, {});
    Label(canvas, cell, name);
  }
  // One texture in ever smaller pictures: each of its levels has a colour.
  Cell cell = CellAt(number);
  for (float size = 64; size >= 2; size /= 2) {
    canvas.Picture(TextureId::kLevels, cell.x, cell.y, size, size, {});
    cell.x += size + 4;
  }
  Label(canvas, CellAt(number), "LEVELS");
}

// Shapes: without indices, and with them.

std::vector<Corner> ZigZag(size_t count) {
  std::vector<Corner> corners;
  for (size_t i = 0; i < count; ++i)
    corners.push_back({static_cast<float>(i) / static_cast<float>(count - 1), i % 2 ? 0.9f : 0.1f});
  return corners;
}
std::vector<Corner> Ring(size_t count) {
  std::vector<Corner> corners;
  for (size_t i = 0; i < count; ++i) {
    const float turn = 6.2831853f * static_cast<float>(i) / static_cast<float>(count);
    corners.push_back({0.5f + 0.45f * std::sin(turn), 0.5f - 0.45f * std::cos(turn)});
  }
  return corners;
}

void DrawIndexed(Frame& frame, uint32_t type, Cell cell, const std::vector<Corner>& corners,
                 const std::vector<uint16_t>& indices) {
  const uint32_t count = WriteCorners(frame.base, cell, corners), index_count = static_cast<uint32_t>(indices.size());
  constexpr uint32_t kSixteenBits = 1;
  const uint32_t data =
      frame.Call(d3d::BeginIndexedVertices, kDevice, type, 0, count, index_count, kSixteenBits, sizeof(SpriteVertex));
  std::memcpy(guest::At(frame.base, data), guest::At(frame.base, kScratch), count * sizeof(SpriteVertex));
  U16* const target = &At<U16>(frame.base, data + count * sizeof(SpriteVertex));
  std::copy(indices.begin(), indices.end(), target);
  d3d::Device& device = At<d3d::Device>(frame.base, kDevice);
  device.write = static_cast<uint32_t>(device.inline_end);
}

void DrawShapes(Frame& frame) {
  struct Row {
    uint32_t type;
    std::string_view name;
    std::vector<Corner> corners;
  };
  const Row rows[] = {{kPoints, "POINTS", Ring(9)},
                      {kLines, "LINES", ZigZag(6)},
                      {kLineStrip, "LINE STRIP", ZigZag(7)},
                      {kTriangles, "TRIANGLES", ZigZag(6)},
                      {kFan, "FAN", Ring(7)},
                      {kStrip, "STRIP", ZigZag(7)},
                      {kRectangles, "RECTANGLE", {{0, 0}, {1, 0}, {1, 1}}},
                      {kLineLoop, "LINE LOOP", Ring(7)},
                      {kQuads, "QUADS", kSquare}};
  Canvas canvas(frame);
  size_t number = 0;
  for (const Row& row : rows) Label(canvas, CellAt(number++), row.name);
  Label(canvas, CellAt(number), "INDEXED, RESTARTED");
  canvas.Use(TextureId::kWhite);
  number = 0;
  for (const Row& row : rows) DrawShape(frame, row.type, CellAt(number++), row.corners);

  // Two strips in one draw, parted by an index that restarts.
  constexpr uint16_t kRestart = 0x7FFF;
  constexpr uint32_t kRestarts = 1u << 21;
  d3d::Device& device = At<d3d::Device>(frame.base, kDevice);
  d3d::SetRegister(device, 0x2103, kRestart);
  d3d::SetRegister(device, 0x2205, kRestarts);
  DrawIndexed(frame, kStrip, CellAt(number), ZigZag(8), {0, 1, 2, kRestart, 5, 6, 7});
  d3d::SetRegister(device, 0x2103, 0xFFFF);
  d3d::SetRegister(device, 0x2205, 0);
}

// Shaders.

void DrawShaders(Frame& frame) {
  struct Row {
    ShaderId vertex, pixel;
    uint32_t type;
    std::string_view name;
    std::vector<Corner> corners;
  };
  constexpr float kSizes[] = {4, 8, 16, 32, 48};
  std::vector<Corner> points;
  for (const float size : kSizes) points.push_back({0.1f + 0.2f * static_cast<float>(points.size()), 0.5f, size});
  const Row rows[] = {{ShaderId::kSpriteVertex, ShaderId::kLoopsPixel, kQuads, "LOOPS", kSquare},
                      {ShaderId::kSpriteVertex, ShaderId::kPredicatePixel, kQuads, "PREDICATE, KILL", kSquare},
                      {ShaderId::kRelativeVertex, ShaderId::kSpritePixel, kQuads, "RELATIVE CONSTANTS", kSquare},
                      {ShaderId::kPointsVertex, ShaderId::kSpritePixel, kPoints, "POINT SIZES", points},
                      {ShaderId::kSpriteVertex, ShaderId::kDepthPixel, kQuads, "DEPTH", kSquare},
                      {ShaderId::kSpriteVertex, ShaderId::kExportPixel, kQuads, "MEMORY EXPORT", kSquare}};
  {
    Canvas canvas(frame);
    size_t number = 0;
    for (const Row& row : rows) Label(canvas, CellAt(number++), row.name);
    canvas.Use(TextureId::kWhite);
  }
  d3d::Device& device = At<d3d::Device>(frame.base, kDevice);
  device.loop_constants[0] = 3;            // three times
  device.loop_constants[1] = 4 | 1 << 16;  // four times, aL grows by one
  device.other_dirty |= d3d::kBoolConstantsDirty;
  SetVertexConstant(frame, 8, {{0, 0, 0, 0}, {30, -12, 0, 0}});
  size_t number = 0;
  for (const Row& row : rows) {
    SetShaders(frame, row.vertex, row.pixel);
    if (row.pixel == ShaderId::kPredicatePixel) {
      SetPixelConstant(frame, 0, {{0.5f, 0.3f, 0, 0}, {1, 0.3f, 0.2f, 1}, {0.2f, 0.5f, 1, 1}});
    } else {
      SetPixelConstant(frame, 0, {{0.1f, 0.1f, 0.3f, 1}, {0.2f, 0.06f, 0, 0}});
    }
    DrawShape(frame, row.type, CellAt(number++), row.corners);
  }
  // Depth alone, without a pixel shader.
  frame.Call(d3d::SetPixelShader, kDevice, 0);
  SetStates(frame, Blend::kNone, Depth::kTestAndWrite);
  DrawShape(frame, kQuads, CellAt(number), kSquare);
}

// Targets: a tiled picture, its depth, and what the processor reads of it.

void DrawTargets(Frame& frame) {
  uint8_t* const base = frame.base;
  Graphics& graphics = GraphicsOf(base);
  Frame inner(frame.context, base, 32);
  I32* const tile = &inner.LocalAs<I32>();
  F32* const colour = &inner.LocalAs<F32>(16);
  tile[0] = tile[1] = 0;
  tile[2] = kScreenWidth;
  tile[3] = kScreenHeight;
  for (int i = 0; i < 4; ++i) colour[i] = i == 3 ? 1.0f : 0.15f * static_cast<float>(i);
  constexpr uint32_t kColourAndDepth = 0x31, kDepthSource = 4;
  inner.Call(d3d::BeginTiling, kDevice, kColourAndDepth, 1, inner.Local(), inner.Local(16), 1.0, 0);
  {
    Canvas canvas(inner);
    SetStates(inner, Blend::kNone, Depth::kTestAndWrite);
    canvas.Picture(TextureId::kLevels, 200, 60, 600, 600, {});
  }
  inner.Call(d3d::Resolve, kDevice, kDepthSource, 0, AddressOf(base, &graphics.depth_copy), 0, 0, 0, 0, 0.0);
  inner.Call(d3d::EndTiling, kDevice, 0, 0, AddressOf(base, &graphics.previous), 0, 0.0, 0, 0);
  ClearScreen(inner, {0.04f, 0.04f, 0.08f});

  const uint32_t pixels = inner.Call(d3d::TextureLock, AddressOf(base, &graphics.previous), 0, 0, 0, 0);
  const uint32_t seen = At<U32>(base, pixels);
  Canvas canvas(inner);
  canvas.Texture(graphics.previous, 70, 150, 560, 315);
  canvas.Texture(graphics.depth_as_colour, 660, 150, 560, 315);
  canvas.Text("A TILED PICTURE", 70, 480, 2, {0.7f, 0.7f, 0.8f});
  canvas.Text("ITS DEPTH AS COLOURS", 660, 480, 2, {0.7f, 0.7f, 0.8f});
  canvas.Text("ITS FIRST PIXEL, READ BY THE PROCESSOR:", 70, 560, 2, {0.7f, 0.7f, 0.8f});
  canvas.Text(Number(seen), 640, 552, 3, {1, 0.85f, 0.35f});
}

// Draws that no renderer can do anything with: nothing else may suffer from them.

void DrawRefused(Frame& frame) {
  uint8_t* const base = frame.base;
  {
    Canvas canvas(frame);
    for (const auto& [number, name] :
         {std::pair<size_t, std::string_view>{0, "UNKNOWN SHAPE"}, {1, "LOST INDICES"}, {2, "NO TEXTURE"}}) {
      const Cell cell = CellAt(number);
      canvas.Rectangle(cell.x, cell.y, Cell::kWidth, Cell::kHeight, {0.2f, 0.2f, 0.3f});
      Label(canvas, cell, name);
    }
    canvas.Use(TextureId::kWhite);
  }
  DrawShape(frame, kUnknownShape, CellAt(0), kSquare);

  Graphics& graphics = GraphicsOf(base);
  graphics.lost_indices.address = 0xBFFFFFF0;
  graphics.lost_indices.size = 0x1000;
  graphics.lost_indices.index_size = 2;
  frame.Call(d3d::SetIndices, kDevice, AddressOf(base, &graphics.lost_indices));
  frame.Call(d3d::DrawIndexedVertices, kDevice, kTriangles, 0, 0, 300);
  frame.Call(d3d::SetIndices, kDevice, 0);

  frame.Call(d3d::SetTexture, kDevice, 0, 0);
  DrawShape(frame, kQuads, CellAt(2), kSquare);
}

// Textures with more than one slice, and one texture seen in several ways.

void DrawSlices(Frame& frame) {
  struct Row {
    ShaderId pixel;
    TextureId texture;
    std::string_view name;
  };
  constexpr Row kRows[] = {{ShaderId::kCubePixel, TextureId::kCube, "CUBE"},
                           {ShaderId::kVolumePixel, TextureId::kStack, "STACK"},
                           {ShaderId::kVolumePixel, TextureId::kVolume, "WITH DEPTH"}};
  // Words of the fetch constant that are changed for each view of the same texture.
  struct View {
    std::string_view name;
    uint32_t word, clear, set;
  };
  constexpr uint32_t kPlace = 0x3Fu << 10;
  constexpr View kViews[] = {{"MIRRORED", 0, kPlace, 1u << 10 | 1u << 13},
                             {"CLAMPED", 0, kPlace, 2u << 10 | 2u << 13},
                             {"SIGNED", 0, 0x3FC, 0x154},
                             {"RED ONLY", 3, 0x1FFE, (2u | 4u << 3 | 4u << 6 | 5u << 9) << 1},
                             {"POINTS", 3, 0x3Fu << 19, 0}};
  static_assert(std::size(kViews) == std::extent_v<decltype(Graphics::views)>);
  Graphics& graphics = GraphicsOf(frame.base);
  {
    Canvas canvas(frame);
    size_t number = 0;
    for (const Row& row : kRows) Label(canvas, CellAt(number++), row.name);
    number = 5;
    for (const View& view : kViews) Label(canvas, CellAt(number++), view.name);
  }
  size_t number = 0;
  for (const Row& row : kRows) {
    SetShaders(frame, ShaderId::kSpriteVertex, row.pixel);
    SetTexture(frame, 0, row.texture);
    SetPixelConstant(frame, 0, {{0.5f, 0.5f, 0.999f, 0}, {0.4f, 0.4f, 0.4f, 1.5f}});
    DrawShape(frame, kQuads, CellAt(number++), kSquare);
  }
  SetShaders(frame, ShaderId::kSpriteVertex, ShaderId::kSpritePixel);
  const std::vector<Corner> twice = {
      {0, 0, -0.5f, -0.5f}, {1, 0, 1.5f, -0.5f}, {1, 1, 1.5f, 1.5f}, {0, 1, -0.5f, 1.5f}};
  number = 5;
  for (const View& view : kViews) {
    d3d::Texture& texture = graphics.views[number - 5];
    texture = graphics.textures[static_cast<size_t>(TextureId::kLevels)];
    texture.fetch.words[view.word] = (texture.fetch.words[view.word] & ~view.clear) | view.set;
    SetTextureOf(frame, 0, texture);
    DrawShape(frame, kQuads, CellAt(number++), twice);
  }
}

struct Page {
  std::string_view name;
  void (*draw)(Frame& frame);
};
constexpr Page kPages[] = {{"TEXTURES", DrawTextures}, {"SLICES, VIEWS", DrawSlices}, {"SHAPES", DrawShapes},
                           {"SHADERS", DrawShaders},   {"TARGETS", DrawTargets},      {"REFUSED", DrawRefused}};

void UpdateGallery(Frame& frame, float) {
  Game& game = GameOf(frame.base);
  PlayMusic(frame.base, Music::kTitle, game.screen_time);
  constexpr uint32_t kCount = std::size(kPages);
  if (game.pressed & kButtonStart) return ShowScreen(frame, ScreenId::kTitle);
  if (game.pressed & (kButtonA | kButtonRight)) game.menu_choice = (game.menu_choice + 1) % kCount;
  if (game.pressed & kButtonLeft) game.menu_choice = (game.menu_choice + kCount - 1) % kCount;
}

void DrawGallery(Frame& frame) {
  const Page& page = kPages[GameOf(frame.base).menu_choice];
  ClearScreen(frame, {0.04f, 0.04f, 0.08f});
  page.draw(frame);
  Canvas canvas(frame);
  canvas.Text(page.name, 70, 60, 5, {1, 0.85f, 0.35f});
  canvas.Text("A: NEXT   START: BACK", 1220, 72, 2, {0.5f, 0.5f, 0.6f}, Canvas::kRight);
}

}  // namespace

const ScreenFunctions kGalleryScreen = {ScreenId::kGallery, TextAddress("gallery_screen"), nullptr, UpdateGallery,
                                        DrawGallery};

}  // namespace title
