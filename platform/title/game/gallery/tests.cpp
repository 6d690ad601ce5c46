// What keeps pixels away or moves them: stencil, alpha and depth tests, culled faces, offsets, windows.
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

// The values are the numbers that the registers take, 0 to 7, and DrawDepthTests uses them as
// column numbers too. The order must not change.
enum Compare : uint32_t { kNever, kLess, kEqual, kLessOrEqual, kGreater, kNotEqual, kGreaterOrEqual, kAlways };
enum StencilOperation : uint32_t { kKeep, kZero, kReplace, kIncrement };

// What the stencil test does for one side of a face. Left at its defaults it lets everything pass
// and changes nothing.
struct Stencil {
  Compare compare = kAlways;
  StencilOperation passes = kKeep, depth_fails = kKeep;
  // The comparison takes bits 0 to 2, the operation for a pass starts at bit 6 and the one for
  // failed depth at bit 9. Bits 3 to 5, for a failed stencil test, stay 0, which is kKeep. kAlways
  // with kReplace gives 7 | 2 << 6, or 0x87.
  constexpr uint32_t Bits() const { return compare | passes << 6 | depth_fails << 9; }
};
constexpr uint32_t kBackStencilOn = 0x80;
// Bit 0 turns the test on and the front's bits start at 8, so the example of 0x87 becomes 0x8701.
constexpr uint32_t StencilTest(const Stencil& stencil) { return 1 | stencil.Bits() << 8; }
// Bit 1 turns the test on, bit 2 lets depth be written, and the comparison starts at bit 4, as in
// SetStates. DepthTest(kLess, false) is 0x12, which shares no bit with a StencilTest, so both can
// be joined.
constexpr uint32_t DepthTest(Compare compare, bool writes = true) { return 2 | (writes ? 4 : 0) | compare << 4; }
// The value is followed by two masks with all bits set, so the stencil is compared and written
// whole.
constexpr uint32_t StencilReference(uint32_t value) { return value | 0xFF << 8 | 0xFF << 16; }

// From 0.25 to 0.75 of a picture 200 wide starts 50 further right and is 100 wide.
constexpr Area Part(const Area& area, float from, float to) {  // of its width
  return {area.x + area.width * from, area.y, area.width * (to - from), area.height};
}
// Starting at the right edge with a negative width covers the same pixels but goes round them the
// other way.
constexpr Area Turned(const Area& area) {  // the same with its corners in the other order: seen from the front
  return {area.x + area.width, area.y, -area.width, area.height};
}

// Changes the stencil and no colour.
void Mark(Frame& frame, Pen& pen, const Area& area, uint32_t depth_control, float depth = 0) {
  // With a reference of 1, kReplace writes a 1. The values must be gone again when this returns:
  // Show sets no colour mask and would draw nothing under a mask of 0.
  const Registers registers(
      frame, {{d3d::kDepthControl, depth_control}, {d3d::kStencil, StencilReference(1)}, {d3d::kColourMask, 0}});
  pen.Rectangle(area, {}, depth);
}

// Draws where the stencil has the value.
void Show(Frame& frame, Pen& pen, const Area& area, uint32_t value, Colour colour) {
  // Both operations stay kKeep and the depth test is off, so several calls in a row can read the
  // same stencil without disturbing it.
  const Registers registers(
      frame, {{d3d::kDepthControl, StencilTest({.compare = kEqual})}, {d3d::kStencil, StencilReference(value)}});
  pen.Rectangle(area, colour);
}

void DrawStencil(Frame& frame, Pen& pen, const Area& area) {
  // Like the other stencil tests here, this counts on a stencil of 0 before it starts; the right
  // half is never marked and shows blue for 0.
  Mark(frame, pen, Part(area, 0, 0.5f), StencilTest({.passes = kReplace}));
  Show(frame, pen, area, 1, kRed);
  Show(frame, pen, area, 0, kBlue);
}

void DrawCount(Frame& frame, Pen& pen, const Area& area) {
  // The two marks overlap in the second quarter, so the quarters count 1, 2, 1 and 0, which show
  // as green, sand, green and blue.
  Mark(frame, pen, Part(area, 0, 0.5f), StencilTest({.passes = kIncrement}));
  Mark(frame, pen, Part(area, 0.25f, 0.75f), StencilTest({.passes = kIncrement}));
  const Colour colours[] = {kBlue, kGreen, kSand};
  for (uint32_t value = 0; value < 3; ++value) Show(frame, pen, area, value, colours[value]);
}

void DrawHidden(Frame& frame, Pen& pen, const Area& area) {
  {
    // An occluder at depth 0.3 goes into the left half. The block ends these settings before the
    // mark sets its own.
    const Registers registers(frame, {{d3d::kDepthControl, DepthTest(kAlways)}});
    pen.Rectangle(Part(area, 0, 0.5f), {}, 0.3f);
  }
  // At 0.6 the mark fails against 0.3 on the left and adds one there. On the right it passes
  // against the cleared depth and keeps the stencil. Depth is not written.
  Mark(frame, pen, area, StencilTest({.depth_fails = kIncrement}) | DepthTest(kLess, false), 0.6f);
  Show(frame, pen, area, 1, kRed);
  Show(frame, pen, area, 0, kBlue);
}

void DrawTwoSides(Frame& frame, Pen& pen, const Area& area) {  // only fronts are marked
  // Bits from 20 on are for backs, here with the defaults that change nothing. A plain rectangle
  // is seen from the back, so the left half stays 0 and the turned one on the right becomes 1.
  const uint32_t control = StencilTest({.passes = kReplace}) | kBackStencilOn | Stencil{}.Bits() << 20;
  Mark(frame, pen, Part(area, 0, 0.5f), control);
  Mark(frame, pen, Turned(Part(area, 0.5f, 1)), control);
  Show(frame, pen, area, 1, kRed);
  Show(frame, pen, area, 0, kBlue);
}

void DrawAlpha(Frame& frame, Pen& pen, const Area& area) {
  // kHalf is 0.5 as the bits of a float, since registers take whole numbers.
  constexpr uint32_t kAlphaTest = 8, kHalf = 0x3F000000;
  pen.Rectangle(area, kBlue);
  const Registers registers(frame, {{d3d::kAlphaControl, kGreater | kAlphaTest}, {d3d::kAlphaReference, kHalf}});
  // Alpha must be greater than 0.5, so the columns with 0.8 and 0.6 turn red and those with 0.2
  // and 0.4 leave the blue.
  pen.Columns(area, {Faded(kRed, 0.2f), Faded(kRed, 0.8f), Faded(kRed, 0.4f), Faded(kRed, 0.6f)});
}

void DrawDepthTests(Frame& frame, Pen& pen, const Area& area) {  // a column for each comparison
  const auto test = [&](uint32_t control, const Area& part, Colour colour, float depth) {
    const Registers registers(frame, {{d3d::kDepthControl, control}});
    pen.Rectangle(part, colour, depth);
  };
  // Each column first gets depth 0.5, whatever was there, then a red rectangle at 0.4 under the
  // comparison in question. As 0.4 is less than 0.5, kLess, kLessOrEqual, kNotEqual and kAlways
  // show red: columns 1, 3, 5 and 7.
  for (const Compare compare : {kNever, kLess, kEqual, kLessOrEqual, kGreater, kNotEqual, kGreaterOrEqual, kAlways}) {
    const float from = static_cast<float>(compare) / 8;
    const Area column = Part(area, from, from + 0.125f);
    test(DepthTest(kAlways), column, kBlue, 0.5f);
    test(DepthTest(compare, false), column, kRed, 0.4f);
  }
}

// Draws a plain rectangle on the left, which is a back, and a turned one on the right, which is a
// front. Bit 0 of culled drops fronts, bit 1 drops backs, and bit 2 swaps which way round counts
// as front.
void DrawFaces(Frame& frame, Pen& pen, const Area& area, uint32_t culled) {
  // Drawn before the culling is set, since it is a back itself and would vanish with the backs.
  pen.Rectangle(area, kBlue);
  const uint32_t control = d3d::GetRegister(At<d3d::Device>(frame.base, kDevice), d3d::kFaceControl);
  const Registers registers(frame, {{d3d::kFaceControl, control | culled}});
  pen.Rectangle(Part(area, 0, 0.5f), kRed);
  pen.Rectangle(Turned(Part(area, 0.5f, 1)), kRed);
}
void DrawWithoutFronts(Frame& frame, Pen& pen, const Area& area) { DrawFaces(frame, pen, area, 1); }
void DrawWithoutBacks(Frame& frame, Pen& pen, const Area& area) { DrawFaces(frame, pen, area, 2); }
// The swap makes the left rectangle a front, so dropping backs now takes the right one away.
void DrawClockwise(Frame& frame, Pen& pen, const Area& area) { DrawFaces(frame, pen, area, 2 | 4); }

// Two rectangles at one depth: the second one shows where it is pulled towards the viewer.
void DrawOffset(Frame& frame, Pen& pen, const Area& area) {
  // The comparison has to be strict: at an equal depth of 0.5 the red on the left fails and blue
  // stays.
  const Registers depth(frame, {{d3d::kDepthControl, DepthTest(kLess)}});
  constexpr uint32_t kFrontOffset = 1u << 11, kBackOffset = 1u << 12, kNearer = 0xBA83126F;  // -0.001
  pen.Rectangle(area, kBlue, 0.5f);
  pen.Rectangle(Part(area, 0, 0.5f), kRed, 0.5f);
  const uint32_t control = d3d::GetRegister(At<d3d::Device>(frame.base, kDevice), d3d::kFaceControl);
  // Offsets are turned on for both sides, so it does not matter which way round the rectangle
  // goes. On the right 0.5 becomes 0.499, which is less than what is there, and red shows.
  const Registers registers(frame, {{d3d::kFaceControl, control | kFrontOffset | kBackOffset},
                                    {d3d::kPolygonOffset + 1, kNearer},
                                    {d3d::kPolygonOffset + 3, kNearer}});
  pen.Rectangle(Part(area, 0.5f, 1), kRed, 0.5f);
}

// Near is 1 and far is 0: what is farther away has the smaller depth.
void DrawReversed(Frame& frame, Pen& pen, const Area& area) {
  // In this order 0 is the farthest. Depth cleared to 1, as ClearScreen does it, would make
  // kGreaterOrEqual fail for the rectangles below.
  ClearDepth(frame, 0, PixelsOf(frame, area));
  SetViewport(frame, {0, 0, kScreenWidth, kScreenHeight}, {1, 0});
  {
    const Registers depth(frame, {{d3d::kDepthControl, DepthTest(kGreaterOrEqual)}});
    // The range turns 0.3 into 0.7, and the blue's 0.6 into 0.4. Blue fails against 0.7 on the
    // left and passes against 0 on the right.
    pen.Rectangle(Part(area, 0, 0.5f), kRed, 0.3f);
    pen.Rectangle(area, kBlue, 0.6f);
  }
  // The viewport outlives this function, so the usual one has to be put back for the cells that
  // follow.
  SetViewport(frame, {0, 0, kScreenWidth, kScreenHeight});
}

void DrawScissored(Frame& frame, Pen& pen, const Area& area) {
  pen.Rectangle(area, kBlue);
  // The red rectangle spans the whole picture, but its outer quarters are cut off.
  SetScissor(frame, PixelsOf(frame, Part(area, 0.25f, 0.75f)));
  pen.Rectangle(area, kRed);
  SetScissor(frame, {0, 0, kScreenWidth, kScreenHeight});
}

void DrawInViewport(Frame& frame, Pen& pen, const Area& area) {  // the whole page in half a picture
  pen.Rectangle(area, kBlue);
  SetViewport(frame, PixelsOf(frame, Part(area, 0.25f, 0.75f)));
  // Coordinates of the whole page are squeezed into the middle half, so red and green fill one
  // quarter of the picture each and blue remains on both sides.
  pen.Columns({0, 0, kScreenWidth, kScreenHeight}, {kRed, kGreen});
  SetViewport(frame, {0, 0, kScreenWidth, kScreenHeight});
}

void Draw(Frame& frame) {
  // The colours of an entry are those expected from left to right, in columns of equal width.
  DrawAll(frame, {{"STENCIL", DrawStencil, {kRed, kBlue}},
                  {"STENCIL COUNTS", DrawCount, {kGreen, kSand, kGreen, kBlue}},
                  {"HIDDEN COUNTS", DrawHidden, {kRed, kBlue}},
                  {"TWO-SIDED STENCIL", DrawTwoSides, {kBlue, kRed}},
                  {"ALPHA TEST", DrawAlpha, {kBlue, kRed, kBlue, kRed}},
                  {"DEPTH TESTS", DrawDepthTests, {kBlue, kRed, kBlue, kRed, kBlue, kRed, kBlue, kRed}},
                  {"WITHOUT FRONTS", DrawWithoutFronts, {kRed, kBlue}},
                  {"WITHOUT BACKS", DrawWithoutBacks, {kBlue, kRed}},
                  {"CLOCKWISE FRONTS", DrawClockwise, {kRed, kBlue}},
                  {"POLYGON OFFSET", DrawOffset, {kBlue, kRed}},
                  {"REVERSED DEPTH", DrawReversed, {kRed, kBlue}},
                  {"SCISSOR", DrawScissored, {kBlue, kRed, kRed, kBlue}},
                  {"VIEWPORT", DrawInViewport, {kBlue, kRed, kGreen, kBlue}}});
}

}  // namespace

const Page kTestsPage = {"TESTS", Draw};

}  // namespace title::gallery
