// Pictures that are drawn beside the screen, resolved, and sampled again: ever smaller copies, as glow and blur need
// them, and surfaces that hold more than a colour from 0 to 1.
#include "platform/title/game/gallery/objects.h"
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

// Each copy is made from the one before it.
constexpr struct {
  TargetId id;
  // Divides both sides of the screen: 640 x 360, 320 x 180, 160 x 90.
  uint32_t divisor;
} kCopies[] = {{TargetId::kHalf, 2}, {TargetId::kQuarter, 4}, {TargetId::kEighth, 8}};

constexpr struct {
  TargetId id;
  uint32_t surface_format;
  TexelFormat texels;
} kFloats[] = {{TargetId::kFourHalves, 7, kFourHalves},
               {TargetId::kPackedHalves, 3, kFourHalves},
               {TargetId::kTwoHalves, 6, kTwoHalves},
               {TargetId::kOneFloat, 14, kOneFloat}};
constexpr float kBrightness = 4;

void PrepareCopies(Frame& frame) {
  Graphics& graphics = GraphicsOf(frame.base);
  SetStates(frame, Blend::kNone, Depth::kOff);
  DrawInto(frame, &graphics.colour, nullptr);
  {
    Pen pen(frame, graphics.colour);
    pen.Use(TextureId::kFloor);
    pen.Rectangle({0, 0, kScreenWidth, kScreenHeight / 2}, {});
    pen.Use(TextureId::kWhite);
    // Four plain columns in the lower half survive each shrinking, so the lowest lines of every
    // copy can be compared with the same strip.
    pen.Columns({0, kScreenHeight / 2, kScreenWidth, kScreenHeight / 2}, {kRed, kGreen, kBlue, kSand});
  }
  ResolveTo(frame, graphics.scene);
  const d3d::Texture* source = &graphics.scene;
  for (const auto& [id, divisor] : kCopies) {
    // The copies share the same spare tiles, so each is resolved into its texture before the next
    // is drawn over it.
    Target& target = UseTarget(frame, id, {kScreenWidth / divisor, kScreenHeight / divisor, kSpareTiles});
    DrawInto(frame, &target.surface, nullptr);
    Pen pen(frame, target.surface);
    pen.Use(*source);
    pen.Rectangle({0, 0, static_cast<float>(target.surface.width()), static_cast<float>(target.surface.height())}, {});
    ResolveTo(frame, target.texture);
    source = &target.texture;
  }
}

void PrepareFloats(Frame& frame) {
  const Area all = {0, 0, kPictureWidth, kPictureHeight};
  for (const auto& [id, format, texels] : kFloats) {
    Target& target = UseTarget(frame, id, {200, 128, kSpareTiles, format}, texels);
    DrawInto(frame, &target.surface, nullptr);
    Pen pen(frame, target.surface);
    // Stores a part of 1 as 4, which Draw scales back by 1/4; a surface that cut off at 1 would
    // show 0.25.
    pen.SetBrightness(kBrightness);
    pen.Columns(all, {kRed, kGreen, kBlue, kSand});
    ResolveTo(frame, target.texture);
  }
  // Three lights that are brighter than white together.
  Target& sum = UseTarget(frame, TargetId::kSum, {200, 128, kSpareTiles, 7}, kFourHalves);
  DrawInto(frame, &sum.surface, nullptr);
  Pen pen(frame, sum.surface);
  // Adding needs a known start, so the old contents are blacked out first.
  pen.Rectangle(all, {0, 0, 0});
  SetStates(frame, Blend::kAdd, Depth::kOff);
  // A part of 1 reaches 3 and comes back as 1 through the brightness of 1/3 in Draw.
  for (int i = 0; i < 3; ++i) pen.Columns(all, {kRed, kGreen, kBlue, kSand});
  SetStates(frame, Blend::kNone, Depth::kOff);
  ResolveTo(frame, sum.texture);
}

// Runs before Draw on each picture. It draws on the main colour surface too; DrawGallery begins
// and clears the picture only afterwards.
void Prepare(Frame& frame) {
  PrepareCopies(frame);
  PrepareFloats(frame);
}

void Draw(Frame& frame) {
  // The names stand in the order in which Draw fills the cells; the four float names follow
  // kFloats.
  NameCells(frame, {"THE SCREEN", "ITS HALF", "A QUARTER", "AN EIGHTH", "GLOW", "4 HALVES", "10 BITS", "2 HALVES",
                    "ONE FLOAT", "SUM OF LIGHTS"});
  SetStates(frame, Blend::kNone, Depth::kOff);
  const auto at = [&](TargetId id) -> const d3d::Texture& { return TextureOf(frame.base, id); };
  const d3d::Texture& screen = GraphicsOf(frame.base).scene;
  Pen pen(frame);
  size_t cell = 0;
  for (const d3d::Texture* copy : {&screen, &at(TargetId::kHalf), &at(TargetId::kQuarter), &at(TargetId::kEighth)}) {
    pen.Use(*copy);
    pen.Rectangle(PictureArea(cell++), {});
  }
  pen.Use(screen);
  // Half of the screen plus half of its eighth. The lowest lines are alike in both, so they add up
  // to the full colour.
  pen.Rectangle(PictureArea(cell), {0.5f, 0.5f, 0.5f});
  SetStates(frame, Blend::kAdd, Depth::kOff);
  pen.Use(at(TargetId::kEighth));
  pen.Rectangle(PictureArea(cell++), {0.5f, 0.5f, 0.5f});
  SetStates(frame, Blend::kNone, Depth::kOff);

  pen.SetBrightness(1 / kBrightness);
  for (const auto& row : kFloats) {
    pen.Use(at(row.id));
    pen.Rectangle(PictureArea(cell++), {});
  }
  pen.SetBrightness(1 / 3.0f);
  pen.Use(at(TargetId::kSum));
  pen.Rectangle(PictureArea(cell), {});

  // Cells 7 and 8 are left out because their surfaces keep two components and one.
  for (const size_t like_the_screen : {0, 1, 2, 3, 4, 5, 6, 9}) {
    ExpectColours(frame, like_the_screen, {kRed, kGreen, kBlue, kSand});
  }
  const auto without_blue = [](Colour colour) { return Colour{colour.red, colour.green, 0}; };
  ExpectColours(frame, 7, {without_blue(kRed), without_blue(kGreen), without_blue(kBlue), without_blue(kSand)});
  // A single float comes back as its red in all three colours.
  const auto grey = [](Colour colour) { return Colour{colour.red, colour.red, colour.red}; };
  ExpectColours(frame, 8, {grey(kRed), grey(kGreen), grey(kBlue), grey(kSand)});
}

}  // namespace

const Page kCopiesPage = {"COPIES", Draw, Prepare};

}  // namespace title::gallery
