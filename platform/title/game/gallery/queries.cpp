// Bars that grow with what the GPU has seen of a rectangle: all of it, half, nothing.
#include <algorithm>

#include "platform/title/game/gallery/objects.h"
#include "platform/title/game/gallery/pages.h"

namespace title::gallery {
namespace {

constexpr float kSize = 96;

// The count of some picture ago.
uint32_t Ask(Frame& frame, size_t number, Pen& pen, const Area& seen) {
  Question& question = UseQuestion(frame, number);
  const uint32_t query = AddressOf(frame.base, &question.query);
  Frame inner(frame.context, frame.base, 16);
  if (question.runs && inner.Call(d3d::QueryGetData, query, inner.Local(), 4, 0) == 0) {
    question.samples = static_cast<uint32_t>(inner.LocalAs<U32>());
    question.runs = 0;
  }
  if (question.runs) return question.samples;
  inner.Call(d3d::QueryIssue, query, 2);
  {
    // The rectangle should be counted but not seen, so no colour is written. The mask returns
    // before the query ends.
    const Registers registers(frame, {{d3d::kColourMask, 0}});
    pen.Rectangle(seen, {}, 0.5f);
  }
  inner.Call(d3d::QueryIssue, query, 1);
  question.runs = 1;
  return question.samples;
}

void Draw(Frame& frame) {
  NameCells(frame, {"ALL SEEN", "HALF SEEN", "NOTHING SEEN"});
  constexpr float kHidden[] = {0, 0.5f, 1};
  for (size_t cell = 0; cell < std::size(kHidden); ++cell) {
    const Area area = PictureArea(cell);
    Pen pen(frame);
    SetStates(frame, Blend::kNone, Depth::kTestAndWrite);
    pen.Rectangle(area, kBlue, 0.9f);
    // At 0.2 this lies before the counted rectangle at 0.5, which in turn lies before the blue at
    // 0.9.
    if (kHidden[cell] > 0) pen.Rectangle({area.x, area.y, kSize * kHidden[cell], kSize}, kSand, 0.2f);
    const uint32_t samples = Ask(frame, cell, pen, {area.x, area.y, kSize, kSize});
    SetStates(frame, Blend::kNone, Depth::kOff);
    // Half hidden leaves 48 * 96 = 4608 of 9216, a share of 0.5. The limit keeps a larger count
    // from pushing the bar out of its picture.
    const float share = std::min(static_cast<float>(samples) / (kSize * kSize), 1.0f);
    pen.Rectangle({area.x, area.y + kSize, area.width * share, area.height - kSize}, kRed);
  }
  ExpectColours(frame, 0, {kRed});
  ExpectColours(frame, 1, {kRed, kBlue});
  ExpectColours(frame, 2, {kBlue});
}

}  // namespace

const Page kQueriesPage = {"QUERIES", Draw};

}  // namespace title::gallery
