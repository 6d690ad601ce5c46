/*
 * Draws one outline over everything and, apart from it, a page's fade. Marking only stores an
 * outline for the frame, so the last mark wins; DrawFocusRing takes it out, compares it with what
 * it drew before and strokes it, on the way if the focus has changed. Both animations run on Dear
 * ImGui's clock and end only when their drawing functions find the time is up.
 */
#include "launcher/ui/focus_ring.h"

#include <windows.h>

#include <algorithm>
#include <optional>
#include <utility>

#include "launcher/ui/colours.h"
#include "launcher/ui/focus.h"
#include "launcher/ui/scale.h"

namespace launcher::ui {
namespace {

constexpr double kGlideSeconds = 0.12;
constexpr double kFadeSeconds = 0.16;
constexpr double kForgetSeconds = 0.25;  // a ring that hasn't been drawn for so long is not glided from
constexpr float kEnd = 0.99999997f;
constexpr float kDistance = 4.0f;  // between a widget and its ring

struct Ring {
  ImGuiID id = 0;
  ImRect rect;
  float rounding = 0.0f;
  ImRect clip;
};

std::optional<Ring> target;  // of this frame
// As it was stroked, even halfway through a glide: a new glide sets out from where the ring was
// seen.
std::optional<Ring> drawn;   // in the frame before
double drawn_time = 0.0;
std::optional<Ring> glide_from;
double glide_start = 0.0;
std::optional<double> fade_start;

float Mix(float from, float to, float amount) { return from + (to - from) * amount; }

ImVec2 Mix(ImVec2 from, ImVec2 to, float amount) { return {Mix(from.x, to.x, amount), Mix(from.y, to.y, amount)}; }

Ring Glide(const Ring& from, const Ring& to, float progress) {
  const float rest = 1.0f - std::max(progress, 0.0f);
  // Fast at first, then slowing: at half the time, 1 - 0.5 * 0.5 * 0.5 = 0.875 of the way is done.
  const float amount = 1.0f - rest * rest * rest;
  // The copy keeps the target's id, so the next frame doesn't take a glide under way for a change
  // of focus.
  Ring ring = to;
  ring.rect = {Mix(from.rect.Min, to.rect.Min, amount), Mix(from.rect.Max, to.rect.Max, amount)};
  ring.rounding = Mix(from.rounding, to.rounding, amount);
  // Both clip areas together, or the ring would be cut off on its way between two scroll areas.
  ring.clip.Add(from.clip);
  return ring;
}

void Stroke(const Ring& ring) {
  const float width = std::max(Snap(Scaled(2.0f)), 1.0f);
  // AddRect itself moves the line's centre in by half a pixel. At width 2 the inset of 0.5 puts it
  // 1 pixel in, and the line covers pixels 0 to 2.
  const float inset = width * 0.5f - 0.5f;  // keeps the line's edges on whole pixels
  const ImVec2 from = Snap(ring.rect.Min), to = Snap(ring.rect.Max);
  ImDrawList* const draw_list = ImGui::GetForegroundDrawList();
  draw_list->PushClipRect(ring.clip.Min, ring.clip.Max);
  draw_list->AddRect({from.x + inset, from.y + inset}, {to.x - inset, to.y - inset}, 0xFFFFFFFF, ring.rounding, 0,
                     width);
  draw_list->PopClipRect();
}

}  // namespace

void MarkFocusRect(const ImRect& rect, float rounding) {
  ImRect ring = rect;
  ring.Expand(Scaled(kDistance));
  // The rounding grows with the distance, which keeps both corners concentric: 6 units become 10.
  MarkFocusRing(ring, Scaled(rounding + kDistance));
}

void MarkFocusRing(const ImRect& ring, float rounding_in_pixels) {
  const ImDrawList* const draw_list = ImGui::GetWindowDrawList();
  // The foreground list knows nothing of the window's clipping, so it is noted here, while that
  // window is being drawn.
  target = Ring{FocusedItem(), ring, rounding_in_pixels, {draw_list->GetClipRectMin(), draw_list->GetClipRectMax()}};
}

void DrawFocusRing() {
  // A frame without a mark breaks the chain: the next ring appears in its place at once.
  if (!target) {
    drawn.reset();
    glide_from.reset();
    return;
  }
  Ring ring = *std::exchange(target, std::nullopt);
  const double now = ImGui::GetTime();
  // The same widget in a new place, scrolled for example, is followed without a glide.
  if (drawn && drawn->id != ring.id && now - drawn_time < kForgetSeconds && AnimationsEnabled()) {
    glide_from = drawn;
    glide_start = now;
  }
  if (glide_from) {
    const auto progress = static_cast<float>((now - glide_start) / kGlideSeconds);
    if (progress >= kEnd)
      glide_from.reset();
    else
      ring = Glide(*glide_from, ring, progress);
  }
  Stroke(ring);
  drawn = ring;
  drawn_time = now;
}

void StartPageFade() {
  // A fade still running ends here even if animations have been switched off since.
  fade_start.reset();
  if (AnimationsEnabled()) fade_start = ImGui::GetTime();
}

void DrawPageFade(const ImRect& rect, uint32_t colour) {
  if (!fade_start) return;
  const auto progress = static_cast<float>((ImGui::GetTime() - *fade_start) / kFadeSeconds);
  if (progress >= kEnd) {
    fade_start.reset();
    return;
  }
  const float rest = 1.0f - progress;
  ImDrawList* const draw_list = ImGui::GetForegroundDrawList();
  draw_list->PushClipRect(rect.Min, rect.Max);
  // The cover starts opaque and thins out: at half the time an eighth of its alpha is left.
  draw_list->AddRectFilled(rect.Min, rect.Max, WithAlpha(colour, rest * rest * rest));
  draw_list->PopClipRect();
}

bool IsAnimating() { return fade_start || glide_from; }

bool AnimationsEnabled() {
  static std::optional<double> read_time;
  static bool enabled = true;
  const double now = ImGui::GetTime();
  // Windows is asked at most once a second; if the call fails, animations count as enabled.
  if (!read_time || now - *read_time > 1.0) {
    BOOL setting = TRUE;
    enabled = !SystemParametersInfoW(SPI_GETCLIENTAREAANIMATION, 0, &setting, 0) || setting;
    read_time = now;
  }
  return enabled;
}

}  // namespace launcher::ui
