// The launcher's pages: all that the shell knows of one stands in its row of the table in pages.cpp. Who adds a page
// gives it a number in app.h, a row there, and a file of its own with what the row names.
#pragma once

#include <string>

#include "launcher/app.h"
#include "launcher/shell/hints.h"

namespace launcher {

struct PageInfo {
  Page page;
  const char* name;  // English, for the log
  Page tab;          // whose tab is the active one; without a tab, the page itself
  Page parent;       // where the back action leads
  void (App::*draw)(const ImRect& rect);
  Hints (*hints)(const App& app);                             // what the footer says
  void (App::*take_file)(const std::string& path) = nullptr;  // what becomes of a file dropped on the window
};

const PageInfo& InfoOf(Page page);

// Each in its page's own file.
Hints PlayHints(const App& app);
Hints DlcHints(const App& app);
Hints AchievementsHints(const App& app);
Hints SettingsHints(const App& app);
Hints UpdatesHints(const App& app);
Hints ControlsHints(const App& app);
Hints ProfilesHints(const App& app);
Hints ProfileHints(const App& app);
Hints ProfileGameHints(const App& app);
Hints ProfileEditHints(const App& app);

// Of what covers the pages.
Hints ProfilesPopupHints(const App& app);
Hints GameFilesHints(const App& app);

}  // namespace launcher
