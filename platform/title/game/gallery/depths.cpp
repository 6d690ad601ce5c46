// Depths that are kept and read again: a shadow map, and a depth that comes back through colours.
#include "platform/title/game/gallery/objects.h"
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

constexpr uint32_t kDepthSource = 4, kWidth = 160, kHeight = 128, kMapSize = 256;
constexpr Area kAll = {0, 0, kWidth, kHeight};

// Depths alone: there is neither a colour target nor a pixel shader.
void PrepareShadowMap(Frame& frame) {
  Target& map = UseTarget(frame, TargetId::kShadowMap, {kMapSize, kMapSize, kSpareDepthTiles}, kDepthTexels);
  DrawInto(frame, nullptr, &map.surface);
  ClearDepth(frame, 1);
  SetStates(frame, Blend::kNone, Depth::kTestAndWrite);
  Pen pen(frame, map.surface);
  frame.Call(d3d::SetPixelShader, kDevice, 0);
  for (int i = 0; i < 3; ++i) {
    pen.Rectangle({static_cast<float>(i) * kMapSize / 4, 0, kMapSize / 4, kMapSize}, {},
                  0.25f * static_cast<float>(i + 1));
  }
  ResolveTo(frame, map.texture, {.flags = kDepthSource});
}

// The depth goes into a texture, and is lost. A surface of colours over the same memory brings its bytes back.
void PrepareReturn(Frame& frame) {
  Target& depth = UseTarget(frame, TargetId::kKeptDepth, {kWidth, kHeight, kSpareDepthTiles}, kDepthTexels);
  Target& picture = UseTarget(frame, TargetId::kDepthReturned, {kWidth, kHeight, kSpareTiles});
  DrawInto(frame, &picture.surface, &depth.surface);
  SetStates(frame, Blend::kNone, Depth::kTestAndWrite);
  ClearDepth(frame, 1);
  {
    Pen pen(frame, picture.surface);
    pen.Rectangle({0, 0, kWidth / 2, kHeight}, kBlue, 0.2f);
    pen.Rectangle({kWidth / 2, 0, kWidth / 2, kHeight}, kBlue, 0.8f);
  }
  ResolveTo(frame, depth.texture, {.flags = kDepthSource});
  ClearDepth(frame, 0);

  d3d::Surface& words = depth.other_surface;
  SetUpSurface(words, {kWidth, kHeight, kSpareDepthTiles});
  d3d::Texture& bytes = GraphicsOf(frame.base).views[0];
  bytes = depth.texture;
  constexpr uint32_t kAsTheyAre = 0 | 1 << 3 | 2 << 6 | 3 << 9, kFilters = 0x3Fu << 19;
  bytes.fetch.words[1] = (bytes.fetch.words[1] & ~0x3Fu) | kBytes;
  bytes.fetch.words[3] = (bytes.fetch.words[3] & ~(0x1FFEu | kFilters)) | kAsTheyAre << 1;
  DrawInto(frame, &words, nullptr);
  SetStates(frame, Blend::kNone, Depth::kOff);
  {
    Pen pen(frame, words);
    pen.Use(bytes);
    // In a tile of depths the halves lie the other way round than in a tile of colours.
    constexpr uint32_t kHalfTile = 40;
    for (uint32_t x = 0; x < kWidth; x += kHalfTile) {
      const float left = static_cast<float>(x),
                  other = static_cast<float>(x / kHalfTile % 2 ? x - kHalfTile : x + kHalfTile);
      pen.Picture({left, 0, kHalfTile, kHeight}, {other / kWidth, 0, kHalfTile / static_cast<float>(kWidth), 1});
    }
  }
  DrawInto(frame, &picture.surface, &depth.surface);
  SetStates(frame, Blend::kNone, Depth::kTest);
  Pen(frame, picture.surface).Rectangle(kAll, kRed, 0.5f);
  ResolveTo(frame, picture.texture);
}

void Prepare(Frame& frame) {
  PrepareShadowMap(frame);
  PrepareReturn(frame);
}

void Draw(Frame& frame) {
  NameCells(frame, {"DEPTH MAP", "SHADOWS", "DEPTH BROUGHT BACK"});
  SetStates(frame, Blend::kNone, Depth::kOff);
  Pen pen(frame);
  pen.Use(TextureOf(frame.base, TargetId::kShadowMap));
  pen.Rectangle(PictureArea(0), {});
  ExpectColours(frame, 0, {{0.25f, 0.25f, 0.25f}, {0.5f, 0.5f, 0.5f}, {0.75f, 0.75f, 0.75f}, {1, 1, 1}});

  // A floor below two of the three roofs in the map.
  SetStates(frame, Blend::kNone, Depth::kOff);
  Pen floor(frame);
  SetShaders(frame, ShaderId::kMeshVertex, ShaderId::kShadowPixel);
  SetPixelConstant(frame, 0, {{0.6f, 0, 0, 0}, {0.5f, 0.5f, 0, 0}});
  floor.Use(TextureOf(frame.base, TargetId::kShadowMap));
  floor.Rectangle(PictureArea(1), kSand);
  ExpectColours(frame, 1, {Half(kSand), Half(kSand), kSand, kSand});

  Pen returned(frame);
  returned.Use(TextureOf(frame.base, TargetId::kDepthReturned));
  returned.Rectangle(PictureArea(2), {});
  ExpectColours(frame, 2, {kBlue, kRed});
}

}  // namespace

const Page kDepthsPage = {"DEPTHS", Draw, Prepare};

}  // namespace title::gallery
