// Brings the translated game to life and ends it: by itself when its main thread ends, at once when the window closes.
#include <windows.h>

#include "app/rex_app.h"
#include "rex/cvar.h"
#include "rex/filesystem.h"
#include "rex/flag.h"

namespace rex {
namespace {

// The guest's "game:" and "d:" are the game data folder.
std::filesystem::path HostFile(const std::filesystem::path& game_data, std::string guest_path) {
  // Only a leading drive prefix is removed, and the loop stops after the first match.
  // "game:\default.xex" becomes "default.xex", and "d:\maps\a.bin" ends as "maps/a.bin" below the
  // game data folder. The comparison is case-sensitive, and a path with neither prefix keeps its
  // full text.
  for (std::string_view drive : {"game:\\", "d:\\"}) {
    if (guest_path.starts_with(drive)) {
      guest_path.erase(0, drive.size());
      break;
    }
  }
  std::replace(guest_path.begin(), guest_path.end(), '\\', '/');
  return game_data / to_path(guest_path);
}

bool FilterPromptInput(uint32_t user, const input::Gamepad& gamepad) {
  // Both filters run before their answers are combined. Written as one || expression, the quit
  // prompt would miss each gamepad state that the invite prompt claims.
  const bool invite = ui::InvitePromptInputFilter(user, gamepad);
  const bool quit = ui::QuitPromptInputFilter(user, gamepad);
  return invite || quit;
}

}  // namespace

bool ReXApp::ConstructRuntime(const PathConfig& paths) {
  std::error_code error;
  if (paths.game_data_root.empty()) {
    ReportStartError("--game_data_root was not provided.");
    return false;
  }
  if (!std::filesystem::is_directory(paths.game_data_root, error)) {
    ReportStartError("--game_data_root does not exist: " + path_to_utf8(paths.game_data_root));
    return false;
  }
  // The caller's paths may come from ResolvePaths, after the configuration file was loaded. The
  // file chosen at set-up is therefore kept, since the settings dialog is given this path.
  const std::filesystem::path config_file = paths_.config_file;
  paths_ = paths;
  paths_.config_file = config_file;

  runtime_ = std::make_unique<Runtime>(paths.game_data_root, paths.user_data_root, paths.update_data_root,
                                       paths.cache_root, paths.metadata_root);
  // The runtime gets plain pointers to the window and the drawer, which stay owned here. OnDestroy
  // takes them back before it destroys either object.
  runtime_->set_app_context(&app_context());
  if (window_) runtime_->set_display_window(window_.get());
  if (imgui_drawer_) runtime_->set_imgui_drawer(imgui_drawer_.get());
  // The configuration is moved away, graphics system included, so SetupDrawers has to have run
  // before this point.
  if (const Status status = runtime_->Setup(image_, std::move(runtime_config_)); Failed(status)) {
    log::Error("Runtime setup failed: {:08X}", status);
    return false;
  }
  if (window_ && runtime_->input_system()) runtime_->input_system()->AttachWindow(window_.get());
  if (image_.after_setup) image_.after_setup(runtime_->kernel_state());
  if (runtime_->input_system()) ConnectInput();

  if (!LoadExecutable(paths.game_data_root)) return false;
  OnXexLoaded();
  // The heap is set up only for images that ask for it, and after OnXexLoaded, so that hook can't
  // count on it. OnRuntimeConstructed can.
  if (image_.initialize_crt_heap && !kernel::crt::InitHeap(FLAGS_rexcrt_heap_size_mb_storage_(), runtime_->memory())) {
    log::Error("Failed to initialize rexcrt heap");
    return false;
  }
  OnRuntimeConstructed();
  return true;
}

bool ReXApp::LoadExecutable(const std::filesystem::path& game_data) {
  std::string guest_path = "game:\\default.xex";
  AdjustEntryPath(guest_path);
  // The file is looked up on the host first, so that the message can name the real path. The
  // runtime itself is still given the guest path.
  const std::filesystem::path host_file = HostFile(game_data, guest_path);
  std::error_code error;
  if (!std::filesystem::is_regular_file(host_file, error)) {
    ReportStartError("Entrypoint XEX not found: " + path_to_utf8(host_file));
    return false;
  }
  if (const Status status = runtime_->LoadXexImage(guest_path); Failed(status)) {
    ReportStartError(fmt::format("Failed to load XEX ({}): {:08X}", guest_path, status));
    return false;
  }
  return true;
}

void ReXApp::ConnectInput() {
  // The callback holds a plain `this`, so OnDestroy replaces it before the window and the dialogs
  // go.
  runtime_->input_system()->SetActiveCallback([this] { return IsGuestInputActive(); });
  if (imgui_drawer_) ConnectPrompts();
}

void ReXApp::ConnectPrompts() {
  input::InputSystem* input = runtime_->input_system();
  ui::QuitPromptInput prompt_input;
  prompt_input.block_input = [input](bool blocked) {
    blocked ? input->AddUIInputBlocker() : input->RemoveUIInputBlocker();
  };
  prompt_input.read_gamepad = [input](uint32_t user, input::Gamepad* gamepad) {
    input::GamepadState state;
    // Zero means that a state was read. On any other result the caller's gamepad is left
    // untouched.
    if (input->GetStateForUI(user, &state) != 0) return false;
    *gamepad = state.gamepad;
    return true;
  };
  ui::SetupInvitePrompt(imgui_drawer_.get(), app_context(), prompt_input);
  system::online::SessionService::SetInvitePrompt(ui::ShowInvitePrompt);
  ui::SetupQuitPrompt(imgui_drawer_.get(), app_context(), prompt_input, [this] { QuitAction(); });
  input->SetHostInputFilter(FilterPromptInput);
}

bool ReXApp::IsGuestInputActive() const {
  // A window that is without focus or has no physical size cuts the guest off, unless
  // input_background is set. Without a window this test is skipped.
  if (window_ && !(window_->HasPhysicalSize() && window_->HasFocus()) && !cvar::Query<bool>("input_background")) {
    return false;
  }
  // The counter is tested first, so ImGui is consulted only while one of the bound dialogs is
  // open. Even then the guest keeps its input until ImGui wants the mouse.
  if (imgui_drawer_ && open_dialogs_ > 0) return !imgui_drawer_->GetIO().WantCaptureMouse;
  return true;
}

void ReXApp::QuitAction() {
  if (window_ && window_->phase() == ui::Window::Phase::kOpen) window_->RequestClose();
}

void ReXApp::LaunchModule() {
  app_context().CallInUIThreadDeferred([this] { LaunchStep(); });
}

void ReXApp::LaunchStep() {
  // The toast is registered before the main thread is resumed, so achievements unlocked early in
  // the run can reach it.
  RegisterAchievementToast();
  OnBeforeLaunch();
  // The guest's main thread is only prepared here. Shader storage and OnLaunched come before
  // Resume, so both are finished before it runs any guest code.
  system::object_ref<system::XThread> main_thread = runtime_->PrepareModuleLaunch();
  if (!main_thread) {
    log::Error("Failed to launch module");
    app_context().QuitFromUIThread();
    return;
  }
  const uint32_t title_id = runtime_->kernel_state()->title_id();
  if (runtime_->graphics_system() && !runtime_->cache_root().empty() && title_id != 0) {
    log::Info("Initializing shader storage for title {:08X}...", title_id);
    runtime_->graphics_system()->InitializeShaderStorage(runtime_->cache_root(), title_id, true);
  }
  OnLaunched(main_thread.get());
  main_thread->Resume();
  // The waiting thread takes over the reference to the guest thread, so main_thread must not be
  // used after this line.
  guest_wait_thread_ = std::thread([this, main_thread = std::move(main_thread)] { GuestWaitThread(main_thread); });
}

void ReXApp::RegisterAchievementToast() {
  if (!achievement_toast_) achievement_toast_ = CreateAchievementToast();
  if (!achievement_toast_ || achievement_notification_ || !runtime_->kernel_state()) return;
  // The callback holds the toast weakly. Once OnDestroy has released it, lock() gives null and a
  // late notification does nothing.
  std::weak_ptr<ui::AchievementNotificationDialog> weak_toast = achievement_toast_;
  achievement_notification_ = runtime_->kernel_state()->achievement_manager()->RegisterNotificationCallback(
      [weak_toast](const system::Achievement& achievement) {
        if (auto toast = weak_toast.lock()) toast->OnAchievement(achievement);
      });
}

void ReXApp::GuestWaitThread(system::object_ref<system::XThread> main_thread) {
  main_thread->Wait(0, 0, 0);
  OnGuestThreadExit(main_thread.get());
  log::Info("Execution complete");
  // EndProcess sets closing_ before it terminates the title. If that is what ended the wait, the
  // process is already on its way out and no quit is sent.
  if (closing_) return;
  app_context().CallInUIThread([this] { app_context().QuitFromUIThread(); });
}

void ReXApp::OnClosing() {
  log::Info("Window closing, shutting down...");
  EndProcess();
}

void ReXApp::EndProcess() {
  // This has to come before TerminateTitle, because GuestWaitThread reads it as soon as the
  // guest's main thread has ended.
  closing_ = true;
  if (runtime_ && runtime_->kernel_state()) runtime_->kernel_state()->TerminateTitle();
  log::Info("Title terminated; hard-exiting process.");
  input::mnk::ReleaseSystemShortcuts();
  FlushLogging();
  // Not exit or _Exit: both would still run the static destructors of the libraries, beside threads that were ended
  // where they stood.
  TerminateProcess(GetCurrentProcess(), 0);
  // Control must not leave a [[noreturn]] function, so the thread sleeps here should
  // TerminateProcess come back.
  for (;;) Sleep(INFINITE);
}

}  // namespace rex
