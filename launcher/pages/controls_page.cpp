#include "launcher/controls/controls.h"
#include "launcher/parts/unfinished_page.h"
#include "launcher/shell/pages.h"
#include "launcher/ui/focus.h"

namespace launcher {

void App::ControlsPage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }

Hints ControlsHints(const App& app) {
  using enum HintGlyph;
  if (ui::IsEditingAny()) return EditingHints(app);
  const text::Id accept = app.controls.row_changes_value ? text::kHintChangeValue : text::kReassign;
  return MakeHints(app, {{kA, accept}, {kX, text::kClear}, {kY, text::kHintTips}, {kB, text::kHintBack}});
}

}  // namespace launcher
