// A picture that is larger than the surface is drawn in tiles: the library runs the same commands for each.
#include "platform/title/game/gallery/objects.h"
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

constexpr uint32_t kWidth = 320, kTileHeight = 128, kHeight = 2 * kTileHeight;
constexpr uint32_t kColourAndDepth = 0x31;

// Lies in guest memory and has the guest's number types, because the library reads it by address.
struct TileList {
  I32 rectangles[2][4];
  F32 colour[4];
};

void Prepare(Frame& frame) {
  // The surface is one tile high, the texture as high as both tiles together.
  Target& target = UseTarget(frame, TargetId::kTiles, {kWidth, kTileHeight, kSpareTiles}, TargetShape{kWidth, kHeight});
  SetUpSurface(target.other_surface, {kWidth, kTileHeight, kSpareDepthTiles});
  DrawInto(frame, &target.surface, &target.other_surface);
  Frame inner(frame.context, frame.base, sizeof(TileList));
  TileList& list = inner.LocalAs<TileList>();
  for (uint32_t tile = 0; tile < 2; ++tile) {
    // Edges and not sizes: left, top, right, bottom. The second tile is 0, 128, 320, 256.
    const uint32_t corners[] = {0, tile * kTileHeight, kWidth, (tile + 1) * kTileHeight};
    std::copy(std::begin(corners), std::end(corners), list.rectangles[tile]);
  }
  const float grey[] = {0.3f, 0.3f, 0.3f, 1};
  std::copy(std::begin(grey), std::end(grey), list.colour);
  // Two tiles, cleared to the grey, with depth 1 and stencil 0.
  inner.Call(d3d::BeginTiling, kDevice, kColourAndDepth, 2, AddressOf(frame.base, list.rectangles),
             AddressOf(frame.base, list.colour), 1.0, 0);
  // DrawInto left the viewport and scissor at the size of one tile. Drawing uses coordinates of
  // the whole picture, so both have to span its 256 rows.
  SetViewport(frame, {0, 0, kWidth, kHeight});
  SetScissor(frame, {0, 0, kWidth, kHeight});
  SetStates(frame, Blend::kNone, Depth::kTestAndWrite);
  {
    Pen pen(frame, kWidth, kHeight);
    pen.Use(TextureId::kLevels);
    // Rows 40 to 160 cross the border at 128, so both tiles draw a share of it.
    pen.Rectangle({100, 40, 120, 120}, {}, 0.4f);  // across the border
    pen.Use(TextureId::kWhite);
    // The number has one bit for each tile: 1 is the first, 2 the second, and 0 lifts the limit.
    // The blue bar covers rows 0 to 20, the columns rows 196 to 256, so neither touches the other
    // tile.
    inner.Call(d3d::SetPredication, kDevice, 1);  // these lie in one tile only
    pen.Rectangle({0, 0, kWidth, 20}, kBlue, 0.6f);
    inner.Call(d3d::SetPredication, kDevice, 2);
    pen.Columns({0, kHeight - 60, kWidth, 60}, {kRed, kGreen, kBlue, kSand}, 0.6f);
    inner.Call(d3d::SetPredication, kDevice, 0);
  }
  // Completes what BeginTiling started, with the target's texture receiving the tiles. The inner
  // frame with the list is kept until here.
  inner.Call(d3d::EndTiling, kDevice, 0, 0, AddressOf(frame.base, &target.texture), 0, 0.0, 0, 0);
}

void Draw(Frame& frame) {
  NameCells(frame, {"TWO TILES"});
  SetStates(frame, Blend::kNone, Depth::kOff);
  Pen pen(frame);
  pen.Use(TextureOf(frame.base, TargetId::kTiles));
  pen.Rectangle(PictureArea(0), {});
  pen.Rectangle({300, 150, 2 * kWidth, 2 * kHeight}, {});
  ExpectColours(frame, 0, {kRed, kGreen, kBlue, kSand});
}

}  // namespace

const Page kTilesPage = {"TILES", Draw, Prepare};

}  // namespace title::gallery
