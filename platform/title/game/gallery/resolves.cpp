// Ways out of the GPU's own memory: parts, other places, slices, and what is cleared on the way.
#include "platform/title/game/gallery/objects.h"
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

constexpr uint32_t kWidth = 160, kHeight = 128, kClearColour = 0x100;
constexpr Area kAll = {0, 0, kWidth, kHeight};
constexpr PixelArea kMiddle = {kWidth / 4, 0, kWidth / 2, kHeight};

// All targets of this page lie on the same spare tiles, so each one has to be resolved into its
// texture before the next is drawn.
Target& Begin(Frame& frame, TargetId id) {
  Target& target = UseTarget(frame, id, {kWidth, kHeight, kSpareTiles});
  DrawInto(frame, &target.surface, nullptr);
  return target;
}

void PreparePart(Frame& frame) {
  Target& target = Begin(frame, TargetId::kPart);
  Pen pen(frame, target.surface);
  pen.Rectangle(kAll, kBlue);
  ResolveTo(frame, target.texture);
  pen.Rectangle(kAll, kRed);
  // Only pixels 40 to 119 are copied, to the same place. The outer quarters keep the blue of the
  // first resolve.
  ResolveTo(frame, target.texture, {.source = kMiddle, .x = kWidth / 4});
}

void PrepareMoved(Frame& frame) {
  Target& target = Begin(frame, TargetId::kMoved);
  Pen(frame, target.surface).Columns(kAll, {kRed, kGreen, kBlue, kSand});
  ResolveTo(frame, target.texture);
  // The left half, red and green, lands on the right half of the texture, over blue and sand.
  ResolveTo(frame, target.texture, {.source = {0, 0, kWidth / 2, kHeight}, .x = kWidth / 2});
}

void PrepareSlices(Frame& frame) {
  Target& target =
      UseTarget(frame, TargetId::kSlices, {kWidth, kHeight, kSpareTiles}, TargetShape{kWidth, kHeight, kBytes, 2});
  DrawInto(frame, &target.surface, nullptr);
  Pen pen(frame, target.surface);
  pen.Rectangle(kAll, kRed);
  ResolveTo(frame, target.texture);
  pen.Rectangle(kAll, kGreen);
  // The surface is used twice, so red must be in slice 0 before green is painted over it.
  ResolveTo(frame, target.texture, {.slice = 1});
}

void PrepareCleared(Frame& frame) {  // the second resolve finds what the first one has left
  Target& target = Begin(frame, TargetId::kCleared);
  Pen(frame, target.surface).Rectangle(kAll, kRed);
  // The copy takes red, and only then is the surface cleared to green. Without the second resolve
  // the texture would stay red.
  ResolveTo(frame, target.texture, {.flags = kClearColour, .clear = kGreen});
  ResolveTo(frame, target.texture);
}

void PrepareExponent(Frame& frame) {
  Target& target = Begin(frame, TargetId::kExponent);
  Pen(frame, target.surface).Columns(kAll, {kRed, kGreen, kBlue, kSand});
  // An exponent of -1 scales by 2 to the power of -1, which is why Draw expects half of each
  // colour.
  ResolveTo(frame, target.texture, {.exponent = -1});
}

void PreparePaintedOver(Frame& frame) {
  Target& target = Begin(frame, TargetId::kPaintedOver);
  Pen(frame, target.surface).Columns(kAll, {kRed, kGreen, kBlue, kSand});
  ResolveTo(frame, target.texture);
}

void PrepareRedFirst(Frame& frame) {
  // Only the order of the channels in the texture differs. Draw expects the usual colours, so
  // reading must undo that order.
  Target& target = UseTarget(frame, TargetId::kRedFirst, {kWidth, kHeight, kSpareTiles}, kBytesRedFirst);
  DrawInto(frame, &target.surface, nullptr);
  Pen(frame, target.surface).Columns(kAll, {kRed, kGreen, kBlue, kSand});
  ResolveTo(frame, target.texture);
}

void PreparePartlyCleared(Frame& frame) {
  Target& target = Begin(frame, TargetId::kPartlyCleared);
  ClearColour(frame, kBlue, {0, 0, kWidth, kHeight});
  // Has to follow the clear of the whole area, which would wipe it out otherwise.
  ClearColour(frame, kRed, kMiddle);
  ResolveTo(frame, target.texture);
}

void Prepare(Frame& frame) {
  // DrawInto gets no depth surface here, so depth stays off for all of these.
  SetStates(frame, Blend::kNone, Depth::kOff);
  // Each function fills a texture of its own, so their order is free; it need not match the cells.
  for (const auto prepare : {PreparePart, PrepareMoved, PrepareSlices, PrepareCleared, PrepareExponent, PrepareRedFirst,
                             PreparePartlyCleared, PreparePaintedOver}) {
    prepare(frame);
  }
}

// What the processor finds in a texture that the GPU has written.
Colour FirstTexel(Frame& frame, const d3d::Texture& texture) {
  const uint32_t texels = frame.Call(d3d::TextureLock, AddressOf(frame.base, &texture), 0, 0, 0, 0);
  const uint32_t texel = At<U32>(frame.base, texels);
  // Red is in bits 16 to 23, green in 8 to 15, blue in 0 to 7. 0xFF40E666 gives 64, 230 and 102,
  // or about 0.25, 0.9 and 0.4.
  const auto part = [&](uint32_t shift) { return static_cast<float>(texel >> shift & 0xFF) / 255; };
  return {part(16), part(8), part(0)};
}

// The processor changes one texel of what the GPU has written: the others are drawn from its memory then.
void PaintOver(Frame& frame, const d3d::Texture& texture) {
  const uint32_t address = AddressOf(frame.base, &texture);
  // One white texel in the corner is too small to change the expected columns. They appear only if
  // the GPU's result has reached the memory that the processor writes to.
  At<U32>(frame.base, frame.Call(d3d::TextureLock, address, 0, 0, 0, 0)) = 0xFFFFFFFF;
  frame.Call(d3d::TextureUnlock, address);
}

void Draw(Frame& frame) {
  NameCells(frame, {"A PART", "MOVED", "CLEARED", "EXPONENT -1", "RED FIRST", "PARTS CLEARED", "SLICES",
                    "FOR THE PROCESSOR", "PAINTED OVER"});
  SetStates(frame, Blend::kNone, Depth::kOff);
  Pen pen(frame);
  size_t cell = 0;
  // The order must match the names above, since cell counts up with each picture.
  for (const TargetId id : {TargetId::kPart, TargetId::kMoved, TargetId::kCleared, TargetId::kExponent,
                            TargetId::kRedFirst, TargetId::kPartlyCleared}) {
    pen.Use(TextureOf(frame.base, id));
    pen.Rectangle(PictureArea(cell++), {});
  }
  // The texture with two slices needs another pixel shader. The usual pair has to come back before
  // the next cells.
  SetShaders(frame, ShaderId::kMeshVertex, ShaderId::kVolumePixel);
  SetPixelConstant(frame, 0, {{0, 0, 0.999f, 0}});
  pen.Use(TextureOf(frame.base, TargetId::kSlices));
  pen.Rectangle(PictureArea(cell++), {});
  SetShaders(frame, ShaderId::kMeshVertex, ShaderId::kMeshPixel);
  // The slices are still bound here; white lets the texel's colour through unchanged.
  pen.Use(TextureId::kWhite);
  pen.Rectangle(PictureArea(cell++), FirstTexel(frame, TextureOf(frame.base, TargetId::kCleared)));
  // Comes before the texture is used, so that the picture is drawn from the changed memory.
  PaintOver(frame, TextureOf(frame.base, TargetId::kPaintedOver));
  pen.Use(TextureOf(frame.base, TargetId::kPaintedOver));
  pen.Rectangle(PictureArea(cell), {});

  ExpectColours(frame, 0, {kBlue, kRed, kRed, kBlue});
  // The columns moved from the left half repeat on the right.
  ExpectColours(frame, 1, {kRed, kGreen, kRed, kGreen});
  ExpectColours(frame, 2, {kGreen});
  ExpectColours(frame, 3, {Half(kRed), Half(kGreen), Half(kBlue), Half(kSand)});
  ExpectColours(frame, 4, {kRed, kGreen, kBlue, kSand});
  ExpectColours(frame, 5, {kBlue, kRed, kRed, kBlue});
  // Slice 0 is expected on the left, slice 1 on the right.
  ExpectColours(frame, 6, {kRed, kGreen});
  ExpectColours(frame, 7, {kGreen});
  ExpectColours(frame, 8, {kRed, kGreen, kBlue, kSand});
}

}  // namespace

const Page kResolvesPage = {"RESOLVES", Draw, Prepare};

}  // namespace title::gallery
