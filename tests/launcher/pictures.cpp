// Writes what the launcher's window shows, without starting the launcher:
//   launcher_pictures PICTURE STATE WIDTH HEIGHT [LANGUAGE]
// The state is a page's number (15:2 is the third row of page 15, 19:1 the second section, 20:1 the second game), the
// controls of a device (controls:guitar, kit, xbox, like_guitar, drums, singer, ps5, switch or microphone) or one of
// info, question, setup0 to setup3, news, starting, create (the first profile), saves, unsaved, new and delete (the
// editor), dlc (every group open) and copies (the question before they are deleted); the language is 1, 3, 4, 5 or 6.
// The options file, the game's files and downloadable content are looked for in the folder that it
// is started in.
#include <SDL3/SDL.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "launcher/content/dlc.h"
#include "launcher/controls/controls.h"
#include "launcher/pages/dlc_groups.h"
#include "launcher/pages/game_files_page.h"
#include "launcher/profiles/profiles.h"
#include "launcher/settings/page_state.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "launcher/updates/updates.h"
#include "tests/launcher/kit_window.h"
#include "tests/support/virtual_controller.h"

using namespace launcher;

namespace {

void ShowControls(App& app, const std::string& device) {
  SDL_InitSubSystem(SDL_INIT_GAMEPAD | SDL_INIT_AUDIO);
  const bool sings = device == "singer", drums = device == "drums";
  const SDL_VirtualJoystickDesc controller =
      device == "guitar"   ? DescribeController("Strummer", 0x1BAD, 1, SDL_JOYSTICK_TYPE_GUITAR)
      : device == "kit"    ? DescribeController("Drum kit", 0x1BAD, 2, SDL_JOYSTICK_TYPE_DRUM_KIT)
      : device == "ps5"    ? DescribeController("DualSense", 0x054C, 0x0CE6)
      : device == "switch" ? DescribeController("Pro Controller", 0x057E, 0x2009)
                           : DescribeController("Controller", 0x045E, 0x028E);
  const SDL_JoystickID id = PlugController(controller);
  if (sings || drums)
    app.options.gamepad_device_subtypes =
        SetDeviceEntry("", app.DeviceKey(id), sings ? DeviceKind::kGamepad : DeviceKind::kDrumKit);
  if (device == "like_guitar") app.options.gamepad_zn3_layout = false;
  if (device == "microphone") {
    app.controls.chosen = Device::kMicrophone;
    app.options.usb_microphone[0] = "default";
  }
  app.pad_input = true;
  app.SetPage(kControlsPage, true);
}

void Enter(App& app, const std::string& state) {
  if (state == "info") {
    const Strings& texts = app.strings;
    app.ShowInfo(texts[text::kMoreInfo], texts[text::kAskQuit], texts[text::kCompilingShadersText],
                 {texts[text::kCompilingSkipped], texts[text::kAskBrowserText], texts[text::kAboutRecompilation]});
  } else if (state == "question") {
    app.AskQuit();
  } else if (state.starts_with("setup")) {
    app.setup_page = true;
    app.game_files.step = SetupStep{state.back() - '0'};
  } else if (state == "news") {  // the Play page with all that it can tell
    app.exit_code = static_cast<int32_t>(0xC0000005);
    app.achievements.emplace().items.resize(50);
    app.profiles.games = {{.is_this_game = true, .time_played = {.seconds = 45000, .last = 1}}};
    app.updates.last_check.emplace().releases = {{.tag = "v0.2.0", .version = {0, 2, 0, true}}};
  } else if (state == "create") {
    app.OpenProfileCreation();
  } else if (state == "saves") {
    app.profiles.popup = ProfilesPopupState::kChoosingData;
  } else if (state == "unsaved") {  // the longest line of the Play page
    app.play_notice =
        Fill(app.strings[text::kSavesNotCopied],
             "write C:\\Users\\Marlene\\AppData\\Roaming\\Wexmoth Recomps\\profiles\\0000000000000001\\games");
    app.play_notice_error = true;
  } else if (state == "delete") {
    app.EditProfile();
    app.profiles.delete_armed = true;
  } else if (state == "new") {
    app.NewProfile();
  } else if (state == "21") {
    app.EditProfile();
  } else if (state == "starting") {
    app.game_running = true;
  } else if (state.starts_with("controls:")) {
    ShowControls(app, state.substr(state.find(':') + 1));
  } else if (state == "dlc" || state == "copies") {
    for (const uint64_t title : {uint64_t{kTitleId}, kInstalledGroup}) app.dlc.open_groups[title] = true;
    app.SetPage(kDlcPage, true);
  } else {
    const Page page{std::atoi(state.c_str())};
    if (const size_t colon = state.find(':'); colon != state.npos) {
      const int number = std::atoi(state.c_str() + colon + 1);
      for (RowListState& list : app.settings_page.lists) list.selected = number;
      app.profiles.section = ProfileSection{number};
      app.profiles.selected_game = number;
      app.profiles.game_filter = AchievementFilter::kAll;
    }
    app.pad_input = true;  // the focus shows
    app.SetPage(page, true);
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 5) return std::fputs("launcher_pictures PICTURE STATE WIDTH HEIGHT [LANGUAGE]\n", stderr), 2;
  const int32_t width = std::atoi(arguments[3]), height = std::atoi(arguments[4]);
  const auto language = static_cast<Language>(count > 5 ? std::atoi(arguments[5]) : kEnglish);
  KitWindow window(width, height, ui::ScaleFitting(width, height));
  if (!window.IsReady()) return 1;

  App app(Options::Load(std::filesystem::current_path().wstring()), language);
  app.setup_page = false;
  const ImVec2 size(static_cast<float>(width), static_cast<float>(height));
  const auto frames = [&](int count) {
    for (; count > 0; --count) window.Frame([&] { app.Draw(size); });
  };
  const auto read = [&] {  // what the page shows
    frames(1);
    app.WaitForTasks();
    frames(1);
  };
  read();
  Enter(app, arguments[2]);
  read();
  if (arguments[2] == std::string("copies")) AskDeleteCopies(app);
  frames(58);
  const bool saved = window.SavePicture(arguments[1]);
  app.WaitForTasks();
  app.ReleaseTextures();
  return saved ? 0 : 1;
}
