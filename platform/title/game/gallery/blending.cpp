// How colours come together in the picture.
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

enum Factor : uint32_t {
  kNone = 0,
  kAll = 1,
  kSourceAlpha = 6,
  kTargetColour = 8,
  kTargetAlpha = 10,
  kConstant = 12,
};
enum Operation : uint32_t { kAdd, kSubtract, kMinimum, kMaximum, kSubtractReversed };

struct Equation {
  Factor source = kAll, target = kAll;
  Operation operation = kAdd;
  // Source factor from bit 0, operation from bit 5, target factor from bit 8: kKept gives 0x100.
  constexpr uint32_t Bits() const { return source | operation << 5 | target << 8; }
};
constexpr Equation kReplaced = {kAll, kNone}, kKept = {kNone, kAll};
// Colours take the low half and alpha the high half, so BlendWith(kKept, {}) is 0x01010100.
constexpr uint32_t BlendWith(const Equation& colour, const Equation& alpha) {
  return colour.Bits() | alpha.Bits() << 16;
}

constexpr Colour kFirst = {0.25f, 0.5f, 0.75f}, kSecond = {0.5f, 0.25f, 0.25f};

// The first colour is the target and the second the source. Alpha is simply replaced, so only the
// colours show the equation.
void DrawOver(Frame& frame, Pen& pen, const Area& area, const Equation& equation) {
  pen.Rectangle(area, kFirst);
  const Registers registers(frame, {{d3d::kBlendControl, BlendWith(equation, kReplaced)}});
  pen.Rectangle(area, kSecond);
}
void DrawMaximum(Frame& frame, Pen& pen, const Area& area) { DrawOver(frame, pen, area, {.operation = kMaximum}); }
void DrawMinimum(Frame& frame, Pen& pen, const Area& area) { DrawOver(frame, pen, area, {.operation = kMinimum}); }
// Source minus target: 0.5 - 0.25 leaves 0.25 in red, while green and blue fall below 0 and end at
// 0.
void DrawDifference(Frame& frame, Pen& pen, const Area& area) { DrawOver(frame, pen, area, {.operation = kSubtract}); }
void DrawReversed(Frame& frame, Pen& pen, const Area& area) {
  DrawOver(frame, pen, area, {.operation = kSubtractReversed});
}
void DrawProduct(Frame& frame, Pen& pen, const Area& area) { DrawOver(frame, pen, area, {kTargetColour, kNone}); }

void DrawConstant(Frame& frame, Pen& pen, const Area& area) {
  constexpr uint32_t kHalf = 0x3F000000, kOne = 0x3F800000;
  // Each channel has its own factor: 0.5 x 0.5, 0.25 x 1 and 0.25 x 0 give {0.25, 0.25, 0}.
  const Registers registers(frame, {{d3d::kBlendFactor, kHalf},
                                    {d3d::kBlendFactor + 1, kOne},
                                    {d3d::kBlendFactor + 2, 0},
                                    {d3d::kBlendFactor + 3, kOne}});
  DrawOver(frame, pen, area, {kConstant, kNone});
}

// Written and changed apart from the colours, then made visible.
void DrawAlpha(Frame& frame, Pen& pen, const Area& area) {
  pen.Columns(area, {Faded(kFirst, 0.25f), Faded(kFirst, 0.5f)});
  {
    // Leaves the colours alone and adds 0.25 to the alpha, which turns 0.25 and 0.5 into 0.5 and
    // 0.75.
    const Registers registers(frame, {{d3d::kBlendControl, BlendWith(kKept, {})}});
    pen.Rectangle(area, {1, 1, 1, 0.25f});
  }
  // White times the stored alpha makes it visible as grey; kKept keeps the alpha itself from being
  // overwritten meanwhile.
  const Registers registers(frame, {{d3d::kBlendControl, BlendWith({kTargetAlpha, kNone}, kKept)}});
  pen.Rectangle(area, {1, 1, 1});
}

void DrawMasks(Frame& frame, Pen& pen, const Area& area) {
  pen.Rectangle(area, {0, 0, 0});
  Area column = {area.x, area.y, area.width / 4, area.height};
  // One bit a channel, red lowest: the last mask, 3, lets red and green through, which gives
  // yellow.
  for (const uint32_t mask : {1, 2, 4, 3}) {
    const Registers registers(frame, {{d3d::kColourMask, mask}});
    pen.Rectangle(column, {1, 1, 1});
    column.x += column.width;
  }
}

void DrawFaded(Frame& frame, Pen& pen, const Area& area) {
  pen.Rectangle(area, {0, 0, 0});
  const Registers registers(frame, {{d3d::kBlendControl, BlendWith({kSourceAlpha, kAll}, kReplaced)}});
  // Each pass adds 0.4 times the colour, {0.4, 0.2, 0}, so two reach {0.8, 0.4, 0}.
  for (int i = 0; i < 2; ++i) pen.Rectangle(area, {1, 0.5f, 0, 0.4f});
}

void Draw(Frame& frame) {
  // The colours after each function are worked out from its factors, from left to right; a change
  // to kFirst, kSecond or a function needs new ones here.
  DrawAll(frame, {{"COLOUR MASKS", DrawMasks, {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 1, 0}}},
                  {"MAXIMUM", DrawMaximum, {{0.5f, 0.5f, 0.75f}}},
                  {"MINIMUM", DrawMinimum, {{0.25f, 0.25f, 0.25f}}},
                  {"DIFFERENCE", DrawDifference, {{0.25f, 0, 0}}},
                  {"REVERSED", DrawReversed, {{0, 0.25f, 0.5f}}},
                  {"PRODUCT", DrawProduct, {{0.125f, 0.125f, 0.1875f}}},
                  {"CONSTANT FACTOR", DrawConstant, {{0.25f, 0.25f, 0}}},
                  {"ALPHA BY ITSELF", DrawAlpha, {{0.5f, 0.5f, 0.5f}, {0.75f, 0.75f, 0.75f}}},
                  {"ADDED TWICE", DrawFaded, {{0.8f, 0.4f, 0}}}});
}

}  // namespace

const Page kBlendingPage = {"BLENDING", Draw};

}  // namespace title::gallery
