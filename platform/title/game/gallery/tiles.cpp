// A picture that is larger than the GPU's own memory is drawn in tiles.
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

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

}  // namespace

const Page kTilesPage = {"TILES", DrawTargets};

}  // namespace title::gallery
