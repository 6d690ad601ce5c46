/*
 * Adds rectangles to the current window's draw list, with their corners snapped to whole pixels so
 * that edges stay sharp. Roundings and thicknesses come in at scale 1 and are scaled here. The
 * dashed outline is cut into single lines, for which PieceEnd tells where the dash or gap at a
 * given distance ends.
 */
#include "launcher/ui/shapes.h"

#include <algorithm>
#include <cmath>

#include "launcher/ui/colours.h"
#include "launcher/ui/focus_ring.h"
#include "launcher/ui/scale.h"

namespace launcher::ui {
namespace {

constexpr float kShortestPiece = 0.01f;

// Where a dash or a gap that holds at this distance along the path ends.
float PieceEnd(float distance, float dash, float gap, bool& in_dash) {
  // With a dash of 6 and a gap of 4, distance 13 lies in the pattern that starts at 10, 3 into its
  // dash, which ends at 16. Distance 17 is in the gap, which ends at 20.
  const float pattern_start = std::floor(distance / (dash + gap)) * (dash + gap);
  in_dash = distance - pattern_start < dash;
  return pattern_start + (in_dash ? dash : dash + gap);
}

}  // namespace

void FillRect(const ImRect& rect, uint32_t colour, float rounding, ImDrawFlags corners) {
  ImGui::GetWindowDrawList()->AddRectFilled(Snap(rect.Min), Snap(rect.Max), colour, Scaled(rounding), corners);
}

void StrokeRect(const ImRect& rect, uint32_t colour, float rounding, float thickness) {
  const float width = std::max(Snap(Scaled(thickness)), 1.0f);
  // Dear ImGui centres the line half a pixel inside the corners it is given. For a width of 3 the
  // inset of 1 puts the centre at 1.5, so the line covers pixels 0 to 3 and stays inside the
  // rectangle.
  const float inset = width * 0.5f - 0.5f;
  const ImVec2 from = Snap(rect.Min), to = Snap(rect.Max);
  ImGui::GetWindowDrawList()->AddRect({from.x + inset, from.y + inset}, {to.x - inset, to.y - inset}, colour,
                                      std::max(Scaled(rounding) - inset, 0.0f), 0, width);
}

void HighlightRect(const ImRect& rect, float rounding) {
  FillRect(rect, colours::kFocusWash, rounding);
  ImRect ring(Snap(rect.Min), Snap(rect.Max));
  ring.Expand(-Scaled(1.0f));
  // The radius shrinks with the rectangle, so the ring's corners run parallel to the edge.
  MarkFocusRing(ring, std::max(Scaled(rounding - 1.0f), 0.0f));
}

void StrokeDashedPath(const ImRect& rect, uint32_t colour, float rounding, float dash, float gap) {
  ImDrawList* const draw_list = ImGui::GetWindowDrawList();
  const ImVec2 from = Snap(rect.Min), to = Snap(rect.Max);
  draw_list->PathRect({from.x + 0.5f, from.y + 0.5f}, {to.x - 0.5f, to.y - 0.5f}, Scaled(rounding));
  // AddLine builds its line in this same path, so the outline is copied out and the path cleared
  // before any dash is drawn.
  ImVector<ImVec2> outline = draw_list->_Path;
  draw_list->PathClear();
  if (outline.empty()) return;
  const ImVec2 first = outline.front();
  // Repeating the first point adds the segment that closes the outline.
  outline.push_back(first);

  const float width = std::max(Snap(Scaled(1.0f)), 1.0f);
  float travelled = 0.0f;  // up to the segment's start
  for (int i = 0; i + 1 < outline.Size; ++i) {
    const ImVec2 step = outline[i + 1] - outline[i];
    const float length = std::sqrt(ImLengthSqr(step));
    for (float at = 0.0f; at < length;) {
      bool in_dash = false;
      const float piece_end = PieceEnd(travelled + at, Scaled(dash), Scaled(gap), in_dash) - travelled;
      // The smallest step guarantees progress when rounding puts a piece's end at or before the
      // current place. The segment's length is the upper limit, and a dash cut there goes on in
      // the next segment, as the pattern is measured along the whole path.
      const float next = std::min(std::max(piece_end, at + kShortestPiece), length);
      if (in_dash)
        draw_list->AddLine(outline[i] + step * (at / length), outline[i] + step * (next / length), colour, width);
      at = next;
    }
    travelled += length;
  }
}

}  // namespace launcher::ui
