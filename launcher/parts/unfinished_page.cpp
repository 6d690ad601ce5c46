/*
 * Shows one sentence, in the player's language, in the middle of the given area.
 */
#include "launcher/parts/unfinished_page.h"

#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

const char* StillBeingBuilt(int32_t language) {
  switch (language) {
    case kGerman:
      return "Diese Seite ist noch im Aufbau.";
    case kFrench:
      return "Cette page est encore en construction.";
    case kSpanish:
      return "Esta página todavía está en construcción.";
    case kItalian:
      return "Questa pagina è ancora in costruzione.";
    // English, and also any language without a sentence of its own here.
    default:
      return "This page is still being built.";
  }
}

}  // namespace

void DrawUnfinishedPage(const App& app, const ImRect& rect) {
  constexpr ui::TextStyle kStyle = {ui::kSemiBold, 18.0f};
  const char* const words = StillBeingBuilt(app.language);
  // Starting half the measured width left of the centre centres the words; their vertical place is
  // left to DrawText, which gets the area's height.
  const float left = rect.GetCenter().x - ui::MeasureText(kStyle, words).x * 0.5f;
  ui::DrawText(kStyle, {left, rect.Min.y}, ui::colours::kText, words, rect.GetHeight());
}

}  // namespace launcher
