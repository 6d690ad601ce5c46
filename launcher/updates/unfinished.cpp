// Plain answers for what is not built yet. Each function leaves this file when its own arrives.
#include "launcher/parts/unfinished_page.h"
#include "launcher/shell/pages.h"
#include "launcher/updates/updates.h"

namespace launcher {

Version ParseVersion(std::string_view) { return {}; }
const Release* UpdateCheck::NewestRelease(const Version&, bool) const { return nullptr; }
UpdateCheck FetchReleases(const std::string&) { return {}; }
void RemoveUpdateLeftovers(const std::wstring&) {}
float App::ReleaseHistorySheet(ImVec2, float, bool) { return 0.0f; }

void App::UpdatesCategory(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }

Hints UpdatesHints(const App& app) {
  using enum HintGlyph;
  const text::Id check = app.updates.last_check ? text::kCheckAgain : text::kCheckForUpdates;
  const text::Id accept = app.AvailableUpdate() ? text::kUpdateButton : check;
  return MakeHints(app, {{kA, accept}, {kY, text::kReleaseNotes}, {kB, text::kHintBack}});
}

}  // namespace launcher
