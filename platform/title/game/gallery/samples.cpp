// Surfaces with several samples to a pixel: resolved by their average or by one of them, covered by alpha, and seen
// over what was drawn at the same place with one sample to a pixel.
#include "platform/title/game/gallery/objects.h"
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

constexpr uint32_t kWidth = 200, kHeight = 128;
constexpr Area kAll = {0, 0, kWidth, kHeight};

// One plain case: the target to fill, how many samples its surface has, and the flags that its
// resolve gets.
struct Row {
  TargetId id;
  Samples samples;
  uint32_t resolve_flags;
};
// Cells 0 to 3 of the page, in this order; Draw checks as many cells as there are rows here. The
// last three share their surface's shape and differ in the resolve flags alone.
constexpr Row kRows[] = {{TargetId::kTwoSamples, Samples::kTwo, 0},
                         {TargetId::kFourSamples, Samples::kFour, 0},
                         {TargetId::kFirstSample, Samples::kFour, 0x10},
                         {TargetId::kLastSample, Samples::kFour, 0x80}};

// Blue covers the surface first, then yellow columns with alpha 0, 0.5 and 1 go over it. Where
// alpha is 0 no sample is written and blue stays, where it is 1 yellow replaces it, and between
// them the resolve mixes both.
void PrepareCoverage(Frame& frame) {
  Target& target = UseTarget(frame, TargetId::kCoverage, {kWidth, kHeight, kSpareTiles, 0, Samples::kFour});
  DrawInto(frame, &target.surface, nullptr);
  Pen pen(frame, target.surface);
  pen.Rectangle(kAll, kBlue);
  constexpr uint32_t kAlphaToCoverage = 0x10, kOffsets = 0x87u << 24;
  // The 7 is the comparison that lets any alpha pass, so that alpha decides about samples and not
  // about whole pixels.
  const Registers registers(frame, {{d3d::kAlphaControl, 7 | kAlphaToCoverage | kOffsets}});
  pen.Columns(kAll, {{1, 1, 0, 0}, {1, 1, 0, 0.5f}, {1, 1, 0, 1}});
  ResolveTo(frame, target.texture);
}

// Stripes that are one sample wide: two of them, or four samples, make a pixel of the other surface.
void PrepareStripes(Frame& frame, TargetId id, Samples samples) {
  // Four samples lie two by two, two samples one above the other. The surface with single samples
  // is therefore 400 by 256 for four and 200 by 256 for two.
  const bool across = samples == Samples::kFour;
  Target& target = UseTarget(frame, id, {kWidth, kHeight, kSpareTiles, 0, samples});
  d3d::Surface& fine = target.other_surface;
  // It starts at the same tile as the target's own surface, so both name the same memory.
  SetUpSurface(fine, {across ? 2 * kWidth : kWidth, 2 * kHeight, kSpareTiles});
  DrawInto(frame, &fine, nullptr);
  Pen pen(frame, fine);
  pen.Stripes({0, 0, static_cast<float>(fine.width()), static_cast<float>(fine.height())}, across, {1, 0, 0},
              {0, 0, 1});
  // Nothing is drawn after this switch: the resolve reads what the stripes left, now taken as
  // samples.
  DrawInto(frame, &target.surface, nullptr);
  ResolveTo(frame, target.texture);
}

void Prepare(Frame& frame) {
  SetStates(frame, Blend::kNone, Depth::kOff);
  // The surfaces all start at kSpareTiles, so a picture must be resolved into its texture before
  // the next one is drawn over it.
  for (const Row& row : kRows) {
    Target& target = UseTarget(frame, row.id, {kWidth, kHeight, kSpareTiles, 0, row.samples});
    DrawInto(frame, &target.surface, nullptr);
    Pen pen(frame, target.surface);
    pen.Columns(kAll, {kRed, kGreen, kBlue, kSand});
    ResolveTo(frame, target.texture, {.flags = row.resolve_flags});
  }
  PrepareCoverage(frame);
  PrepareStripes(frame, TargetId::kSeenAsFour, Samples::kFour);
  PrepareStripes(frame, TargetId::kSeenAsTwo, Samples::kTwo);
}

void Draw(Frame& frame) {
  NameCells(frame, {"2 SAMPLES", "4 SAMPLES", "FIRST OF 4", "LAST OF 4", "ALPHA COVERS", "SEEN AS 4", "SEEN AS 2"});
  SetStates(frame, Blend::kNone, Depth::kOff);
  Pen pen(frame);
  size_t cell = 0;
  // The order has to match the names above and the cell numbers that are checked below.
  for (const TargetId id : {TargetId::kTwoSamples, TargetId::kFourSamples, TargetId::kFirstSample,
                            TargetId::kLastSample, TargetId::kCoverage, TargetId::kSeenAsFour, TargetId::kSeenAsTwo}) {
    pen.Use(TextureOf(frame.base, id));
    pen.Rectangle(PictureArea(cell++), {});
  }
  for (cell = 0; cell < std::size(kRows); ++cell) ExpectColours(frame, cell, {kRed, kGreen, kBlue, kSand});
  ExpectColours(frame, 4, {kBlue, {0.65f, 0.725f, 0.5f}, {1, 1, 0}});
  // Red and blue stripes in equal shares average to half of each, over the whole cell.
  for (cell = 5; cell < 7; ++cell) ExpectColours(frame, cell, {{0.5f, 0, 0.5f}});
}

}  // namespace

const Page kSamplesPage = {"SAMPLES", Draw, Prepare};

}  // namespace title::gallery
