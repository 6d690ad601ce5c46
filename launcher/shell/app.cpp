/*
 * Builds the launcher's App and reads from the command line what steers its start. The constructor
 * makes the Records, binds the App's references to them, and clears up after an interrupted update
 * before it decides between the setup page and loading the profiles. CommandLineValue fetches
 * single arguments for it, while the two ShellOpen functions hand a target to Windows.
 */
#include "launcher/app.h"

#include <windows.h>

#include <shellapi.h>

#include <filesystem>

#include "launcher/addresses.h"
#include "launcher/content/dlc.h"
#include "launcher/content/iso_extraction.h"
#include "launcher/content/pipeline_preparation.h"
#include "launcher/controls/controls.h"
#include "launcher/pages/achievements_page.h"
#include "launcher/pages/game_files_page.h"
#include "launcher/profiles/profiles.h"
#include "launcher/settings/page_state.h"
#include "launcher/shell/command_line.h"
#include "launcher/shell/log.h"
#include "launcher/texts/texts.h"
#include "launcher/updates/installation.h"
#include "launcher/updates/updates.h"
#include "profile_store/store.h"

namespace launcher {

// In the order in which they are made; the workers among them are stopped in reverse.
struct App::Records {
  SettingsPageState settings_page;
  PipelinePreparation pipeline_preparation;
  ControlsState controls;
  AchievementsPageState achievements_page;
  UpdatesState updates;
  GameFilesState game_files;
  IsoExtraction iso_extraction;
  DlcState dlc;
  ProfilesState profiles;
  profile_store::Store store;
};

// The references bind to parts of `*records_`, so the class has to declare `records_` before them:
// members are initialised in the order of their declaration. The body reads `options`, since
// `initial_options` has been moved from.
App::App(Options initial_options, Language initial_language)
    : options(std::move(initial_options)),
      strings(StringsFor(initial_language)),
      language(initial_language),
      records_(std::make_unique<Records>()),
      settings_page(records_->settings_page),
      achievements_page(records_->achievements_page),
      game_files(records_->game_files),
      controls(records_->controls),
      dlc(records_->dlc),
      updates(records_->updates),
      profiles(records_->profiles),
      store(records_->store),
      iso_extraction(records_->iso_extraction),
      pipeline_preparation(records_->pipeline_preparation) {
  exe_folder = std::filesystem::path(options.path).parent_path();
  const Interrupted update = RemoveUpdateLeftovers(exe_folder);  // before anything starts the game
  const bool first_run = std::wstring_view(GetCommandLineW()).find(L"--launcher_first_run") != std::wstring_view::npos;
  // While the setup page is up, neither the profiles nor an update check are started here, and
  // MayStartGame refuses as long as `profiles_loaded` is false.
  setup_page = first_run || !HasGameDataRoot(exe_folder);
  if (!setup_page) {
    LoadProfiles();
    profiles_loaded = true;
  }
  updates.update_url = CommandLineValue(L"--launcher_update_url=");
  if (updates.update_url.empty()) updates.update_url = kReleaseList;
  updates.updated_from = CommandLineValue(L"--launcher_updated_from=");
  // What was found on disk outranks what the command line said.
  if (update == Interrupted::kNewVersion) updates.updated_from = "an earlier version";
  if (!setup_page && options.check_updates) CheckForUpdatesNow();
  focus_request = true;
}

// Defaulted here because deleting Records needs its full definition, which stands above.
App::~App() = default;

std::string CommandLineValue(const std::wstring& prefix) { return ToUtf8(ArgumentValue(GetCommandLineW(), prefix)); }

void ShellOpen(const std::wstring& target) {
  ShellExecuteW(nullptr, L"open", target.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
}

void ShellOpenUtf8(const std::string& target) { ShellOpen(FromUtf8(target)); }

}  // namespace launcher
