// Plain answers for what is not built yet. Each function leaves this file when its own arrives.
#include "launcher/content/dlc.h"
#include "launcher/parts/unfinished_page.h"
#include "launcher/shell/pages.h"

namespace launcher {

void App::PollDlc() {}
// The folder passed in is dropped: nothing is stored and no options are saved.
void App::SetDlcFolder(const std::string&) {}
void App::DlcPage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }

// The hints follow app.dlc.focus_kind, so they are right only while that field matches what is
// focused.
Hints DlcHints(const App& app) {
  using enum HintGlyph;
  switch (app.dlc.focus_kind) {
    case DlcFocus::kGroup: {
      // X offers the opposite of the present state: with focus_all_on set, the hint is to turn all
      // off.
      const text::Id turn_all = app.dlc.focus_all_on ? text::kHintTurnAllOff : text::kHintTurnAllOn;
      return MakeHints(app,
                       {{kA, text::kHintOpenOrClose}, {kX, turn_all}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
    }
    case DlcFocus::kPackage:
      return MakeHints(app, {{kA, text::kHintTurnOnOrOff}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
    case DlcFocus::kRemovablePackage:
      return MakeHints(
          app, {{kA, text::kHintTurnOnOrOff}, {kX, text::kRemove}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
    // Any other focus kind gets no X hint.
    default:
      return MakeHints(app, {{kA, text::kHintSelect}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
  }
}

}  // namespace launcher
