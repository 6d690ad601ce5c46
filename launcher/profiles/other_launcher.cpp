// Another game's launcher, started in this one's place.
#include <windows.h>

#include "launcher/profiles/profiles.h"
#include "launcher/shell/messages.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"

namespace launcher {
namespace {

bool StartProgram(const std::filesystem::path& program, DWORD flags) {
  std::wstring command_line = L'"' + program.native() + L'"';
  const std::wstring folder = program.parent_path();
  STARTUPINFOW startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  if (!CreateProcessW(program.c_str(), command_line.data(), nullptr, nullptr, FALSE, flags, nullptr,
                      folder.empty() ? nullptr : folder.c_str(), &startup, &process)) {
    return false;
  }
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return true;
}

}  // namespace

void App::OpenGameLauncher(const ProfileGame& game) {
  if (game.is_this_game) {
    request = kStartGame;
    return;
  }
  AllowSetForegroundWindow(ASFW_ANY);
  // Outside the job that this launcher may run in: it would end with it. Not every job lets its programs go.
  const std::filesystem::path& program = game.game.launcher;
  if (StartProgram(program, CREATE_BREAKAWAY_FROM_JOB) || StartProgram(program, 0))
    request = kClose;
  else
    ShowError(Fill(strings[text::kLauncherNotOpened], game.game.name.c_str()), window);
}

}  // namespace launcher
