// This game as the other games' launchers show it: they share the profiles, and each of them lists every game.
#include <ctime>

#include "launcher/content/disc_image.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/launcher_folder.h"

namespace launcher {
namespace {

constexpr uint32_t kAccent = 0xF7A928;

// A round stage seen from above, with beams to its corners.
constexpr const char* kIcon =
    "<circle cx='12' cy='12' r='6.5'/><circle cx='12' cy='12' r='4'/>"
    "<path d='M3.5 20.5l3.9-3.9M20.5 20.5l-3.9-3.9M16.6 7.4l3-3M7.4 7.4l-3-3'/>"
    "<circle cx='20.2' cy='3.8' r='1'/><circle cx='3.8' cy='3.8' r='1'/>";

}  // namespace

void App::RegisterThisGame() {
  if (!store.loaded || !store.Writable()) return;
  profile_store::RegisteredGame game;
  game.title_id = kTitleId;
  game.name = kGameName;
  game.accent = kAccent;
  game.icon = kIcon;
  game.launcher = ProgramPath();
  game.version = kProductVersion;
  game.seen = std::time(nullptr);
  store.RegisterGame(game);
  // The title art and the list of achievements may come later: they are handed on when they have been read.
  store.SaveGameIcon(kTitleId, {reinterpret_cast<const char*>(title_image.data()), title_image.size()});
  store.PublishAchievementsInfo(kTitleId, AchievementsFolder(exe_folder));
}

}  // namespace launcher
