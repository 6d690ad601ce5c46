// Textures: their formats, levels and slices, and one texture seen in several ways.
#include "platform/title/game/gallery/pages.h"
#include "platform/title/game/gallery/shapes.h"

namespace title::gallery {
namespace {

void DrawFormats(Frame& frame) {
  NameCells(frame, {"8 8 8 8", "5 6 5", "1 5 5 5", "4 4 4 4", "8", "8 8", "DXT1", "DXT2/3", "DXT4/5", "LEVELS"});
  // In the order of the names above; the tenth name is for the levels drawn after the loop.
  constexpr TextureId kSamples[] = {TextureId::kFloor, TextureId::k565,   TextureId::k1555,
                                    TextureId::k4444,  TextureId::k8,     TextureId::k88,
                                    TextureId::kDxt1,  TextureId::kDxt23, TextureId::kDxt45};
  Canvas canvas(frame);
  size_t cell = 0;
  for (const TextureId texture : kSamples) {
    const Area area = PictureArea(cell++);
    canvas.Picture(texture, area.x, area.y, 150, 150, {});
  }
  // One texture in ever smaller pictures: each of its levels has a colour.
  Area area = PictureArea(cell);
  // Six pictures, from 64 pixels down to 2, each starting 4 pixels behind the last one: at 0, 68,
  // 104, 124, 136 and 144.
  for (float size = 64; size >= 2; size /= 2) {
    canvas.Picture(TextureId::kLevels, area.x, area.y, size, size, {});
    area.x += size + 4;
  }
}

void DrawSlices(Frame& frame) {
  struct Row {
    ShaderId pixel;
    TextureId texture;
  };
  constexpr Row kRows[] = {{ShaderId::kCubePixel, TextureId::kCube},
                           {ShaderId::kVolumePixel, TextureId::kStack},
                           {ShaderId::kVolumePixel, TextureId::kVolume}};
  // Words of the fetch constant that are changed for each view of the same texture.
  struct View {
    // A view clears some bits of one word and sets others; the rest of the texture's fetch
    // constant stays as it was.
    uint32_t word, clear, set;
  };
  // Two fields of three bits, at 10 and 13: what happens beyond the edges across and down.
  // CreateTarget fills the same ones.
  constexpr uint32_t kPlace = 0x3Fu << 10;
  constexpr View kViews[] = {{0, kPlace, 1u << 10 | 1u << 13},                      // mirrored
                             {0, kPlace, 2u << 10 | 2u << 13},                      // clamped
                             {0, 0xFC, 0x54},                                       // signed, but for alpha
                             {3, 0x1FFE, (2u | 4u << 3 | 4u << 6 | 5u << 9) << 1},  // red only
                             {3, 0x3Fu << 19, 0}};                                  // the nearest texel
  // Every view needs a texture object of its own in guest memory, as the library is given its
  // address and not its words.
  static_assert(std::size(kViews) == std::extent_v<decltype(Graphics::views)>);
  NameCells(frame, {"CUBE", "STACK", "WITH DEPTH", "", "", "MIRRORED", "CLAMPED", "SIGNED", "RED ONLY", "POINTS"});
  Graphics& graphics = GraphicsOf(frame.base);
  const Canvas canvas(frame);
  size_t cell = 0;
  for (const Row& row : kRows) {
    SetShaders(frame, ShaderId::kSpriteVertex, row.pixel);
    SetTexture(frame, 0, row.texture);
    SetPixelConstant(frame, 0, {{0.5f, 0.5f, 0.999f, 0}, {0.4f, 0.4f, 0.4f, 1.5f}});
    DrawShape(frame, kQuads, cell++, kSquare);
  }
  SetShaders(frame, ShaderId::kSpriteVertex, ShaderId::kSpritePixel);
  // Coordinates from -0.5 to 1.5 show the texture once in the middle and half of its size beyond
  // each edge, where mirroring and clamping differ.
  const std::vector<Corner> twice = {
      {0, 0, -0.5f, -0.5f}, {1, 0, 1.5f, -0.5f}, {1, 1, 1.5f, 1.5f}, {0, 1, -0.5f, 1.5f}};
  // Skips the two cells without names, so the views start with the sixth cell.
  cell = 5;
  for (const View& view : kViews) {
    d3d::Texture& texture = graphics.views[cell - 5];
    // A fresh copy each time: the words change in the copy alone, and the original keeps its own
    // for other pages. Both point at the same texels.
    texture = graphics.textures[static_cast<size_t>(TextureId::kLevels)];
    texture.fetch.words[view.word] = (texture.fetch.words[view.word] & ~view.clear) | view.set;
    SetTextureOf(frame, 0, texture);
    DrawShape(frame, kQuads, cell++, twice);
  }
}

}  // namespace

const Page kTexturesPage = {"TEXTURES", DrawFormats};
const Page kSlicesPage = {"SLICES, VIEWS", DrawSlices};

}  // namespace title::gallery
