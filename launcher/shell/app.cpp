#include "launcher/app.h"

#include <windows.h>
#include <shellapi.h>

#include <filesystem>

#include "launcher/addresses.h"
#include "launcher/shell/command_line.h"
#include "launcher/shell/log.h"
#include "launcher/texts/texts.h"

namespace launcher {

App::App(Options initial_options, int32_t initial_language)
    : options(std::move(initial_options)), strings(StringsFor(initial_language)), language(initial_language) {
  exe_folder = std::filesystem::path(options.path).parent_path();
  const bool first_run = std::wstring_view(GetCommandLineW()).find(L"--launcher_first_run") != std::wstring_view::npos;
  setup_page = first_run || !HasGameDataRoot(exe_folder);
  if (!setup_page) {
    LoadProfiles();
    profiles_loaded = true;
    LoadAchievements();
  }
  update_url = CommandLineValue(L"--launcher_update_url=");
  if (update_url.empty()) update_url = kReleaseList;
  updated_from = CommandLineValue(L"--launcher_updated_from=");
  RemoveUpdateLeftovers(exe_folder);
  if (!setup_page && options.check_updates) CheckForUpdatesNow();
  focus_request = true;
}

std::string CommandLineValue(const std::wstring& prefix) { return ToUtf8(ArgumentValue(GetCommandLineW(), prefix)); }

void ShellOpen(const std::wstring& target) {
  ShellExecuteW(nullptr, L"open", target.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
}

void ShellOpenUtf8(const std::string& target) { ShellOpen(FromUtf8(target)); }

}  // namespace launcher
