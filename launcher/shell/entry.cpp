#include "launcher/shell/entry.h"

#include <windows.h>
#define SDL_MAIN_HANDLED
#include <SDL3/SDL.h>
#include <SDL3/SDL_main.h>
#include <imgui_impl_dx11.h>
#include <imgui_impl_sdl3.h>

#include <array>
#include <filesystem>

#include "launcher/controls/controllers.h"
#include "launcher/controls/game_input.h"
#include "launcher/programs.h"
#include "launcher/shell/command_line.h"
#include "launcher/shell/device.h"
#include "launcher/shell/frame_loop.h"
#include "launcher/shell/launcher_folder.h"
#include "launcher/shell/log.h"
#include "launcher/shell/messages.h"
#include "launcher/shell/watchdog.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

constexpr int kFailed = 1;

// What Windows really is; GetVersionEx tells each program what it wants to hear.
std::string WindowsVersion() {
  using RtlGetVersion = LONG(WINAPI*)(OSVERSIONINFOW*);
  const HMODULE ntdll = GetModuleHandleW(L"ntdll.dll");
  const auto get_version =
      reinterpret_cast<RtlGetVersion>(reinterpret_cast<void*>(GetProcAddress(ntdll, "RtlGetVersion")));
  OSVERSIONINFOW version{};
  version.dwOSVersionInfoSize = sizeof version;
  if (!get_version || get_version(&version) != 0) return "?";
  return Fill("%lu.%lu.%lu", version.dwMajorVersion, version.dwMinorVersion, version.dwBuildNumber);
}

void LogStart(const std::filesystem::path& exe_folder) {
  Log("%s %s, %s %s, Windows %s", kLauncherName, kLauncherVersion, kGameProgramFile, kProductVersion,
      WindowsVersion().c_str());
  Log("folder: %s", ToUtf8(exe_folder.native()).c_str());
  const std::wstring_view arguments = WithoutProgramName(GetCommandLineW());
  if (!arguments.empty()) Log("arguments:%s", ToUtf8(arguments).c_str());
}

void StartImGui(const MainWindow& window) {
  IMGUI_CHECKVERSION();
  ImGui::CreateContext();
  ImGuiIO& io = ImGui::GetIO();
  io.IniFilename = nullptr;
  io.LogFilename = nullptr;
  io.ConfigFlags |= ImGuiConfigFlags_NavEnableKeyboard;
  io.MouseDoubleClickTime = GetDoubleClickTime() / 1000.0f;
  ImGui::GetStyle().FontSizeBase = 16;
  ImGui::GetStyle().Colors[ImGuiCol_NavCursor] = ImVec4(0, 0, 0, 0);  // the widget kit shows the focus
  ImGui_ImplSDL3_InitForD3D(window.window);
  // Which Dear ImGui has just switched off, to capture the mouse only once it has been dragged: a quick drag out of the
  // window ended without its release.
  SDL_SetHint(SDL_HINT_MOUSE_AUTO_CAPTURE, "1");
  ImGui_ImplDX11_Init(ui::Device(), ui::DeviceContext());
}

void StopImGui() {
  ui::ClearCaches();
  ImGui_ImplDX11_Shutdown();
  ImGui_ImplSDL3_Shutdown();
  ImGui::DestroyContext();
  ui::DestroyDevice();
}

// The new launcher runs in this one's job, so that whoever waits for this process waits for it too. What it starts is
// free: another game's launcher goes on when this one has closed, and its own game is in a job of its own.
bool StartNewVersion(const App& app, GameProcess& new_launcher) {
  constexpr std::array<std::wstring_view, 2> kOutdated{L"--launcher_updated_from", L"--launcher_first_run"};
  const std::wstring arguments =
      PassedArguments(GetCommandLineW(), kOutdated) + L' ' + FromUtf8(app.RelaunchArgument());
  const std::filesystem::path program = std::filesystem::path(app.exe_folder) / kLauncherFile;
  if (!new_launcher.Start(program, arguments)) return false;
  new_launcher.LetItsProgramsLive();
  return true;
}

int Close(App& app, MainWindow& window) {
  const bool relaunch = app.request == kCloseForNewVersion;
  Log(relaunch ? "closing for the new version" : "closing");
  MarkClosing();
  window.Remember(app.options);
  Log(app.options.Save() ? "options saved" : "the options could not be saved");
  GameProcess new_launcher;
  const bool started = relaunch && StartNewVersion(app, new_launcher);
  SDL_HideWindow(window.window);
  app.WaitForTasks();
  app.ReleaseTextures();
  StopImGui();
  Log("closing: ImGui and Direct3D done");
  SDL_DestroyWindow(window.window);
  SDL_Quit();
  Log("closed");
  if (!started) return 0;
  StopWatchdog();  // what follows takes as long as the player uses the new one
  new_launcher.WaitForEnd();
  return static_cast<int>(new_launcher.ExitCode());
}

int Fail(const std::string& text) {
  ShowError(text);
  StopWatchdog();
  SDL_Quit();
  return kFailed;
}

}  // namespace

int RunLauncher() {
  SetProcessDpiAwarenessContext(DPI_AWARENESS_CONTEXT_PER_MONITOR_AWARE_V2);
  const std::filesystem::path exe_folder = LauncherFolder();
  StartLogging(exe_folder);
  LogStart(exe_folder);
  Options options = Options::Load(exe_folder);
  const Language language = ResolveLanguage(options.launcher_language);

  SDL_SetMainReady();
  controllers::ChooseSdlDrivers();
  UpdateGameInputRawHint();
  if (!SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMEPAD)) return Fail(SDL_GetError());
  KeepControllerLibrary();
  MainWindow window;
  if (!window.Open(options)) return Fail(SDL_GetError());
  StartWatchdog(window.handle);
  if (!ui::CreateDevice(window.handle)) return Fail(Fill(StringsFor(language)[text::kNeedsDirect3D], kLauncherName));
  StartImGui(window);
  if (!ui::LoadFonts()) return Fail(std::string(kLauncherName) + ": the fonts are missing from the executable.");

  int exit_code = 0;
  {
    App app(std::move(options), language);
    app.window = window.window;
    ApplyControllerSetup();
    Log("controllers %s: %s", "at the start", DescribeControllers().c_str());
    FrameLoop(app, window).Run();
    exit_code = Close(app, window);
  }
  StopWatchdog();
  return exit_code;
}

}  // namespace launcher
