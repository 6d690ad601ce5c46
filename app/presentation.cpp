// What the player sees and hears: graphics system, window, overlays and their keys.
#include "app/rex_app.h"
#include "app/window_settings.h"
#include "rex/audio/audio_system.h"
#include "rex/flag.h"

namespace rex {
namespace {

// The values stand above their registrars because globals of one source file are constructed from
// top to bottom, and the registrars refer to them.
cvar::TextFlag gpu_plugin;
cvar::TextFlag gpu_backend("any");

const cvar::FlagRegistrar gpu_plugin_flag =
    cvar::FlagRegistrar(
        cvar::Describe("gpu_plugin", "GPU",
                       "GPU emulation plugin to load at startup (e.g. 'xenos'); empty disables GPU emulation",
                       gpu_plugin))
        .lifecycle(cvar::Lifecycle::kStartOnly);
const cvar::FlagRegistrar gpu_backend_flag =
    cvar::FlagRegistrar(cvar::Describe("gpu_backend", "GPU",
                                       "Graphics backend of the GPU plugin: any (the first compiled in, D3D12 on "
                                       "Windows), d3d12 or vulkan",
                                       gpu_backend))
        .allowed({"any", "d3d12", "vulkan"})
        .lifecycle(cvar::Lifecycle::kStartOnly);

constexpr const char* kBuildTag = "[runtime-v0.10.0.0-dev.unknown-Release]";
constexpr int kOverlayOrder = 64;

}  // namespace

bool ReXApp::SetupPresentation() {
  // The defaults are filled in before ConfigureRuntime, so a derived application can replace any
  // of them, the plugin name included.
  runtime_config_.gpu_plugin_name = gpu_plugin.value();
  runtime_config_.audio_system_factory = audio::sdl::SDLAudioSystem::Create;
  runtime_config_.input_system_factory = input::CreateDefaultInputSystem;
  runtime_config_.kernel_initializer = kernel::InitializeKernel;
  ConfigureRuntime(runtime_config_);

  // This is a reference into the configuration, read after ConfigureRuntime. A graphics system
  // supplied there wins over the plugin, and an empty name without one leaves the game with no
  // graphics system, which is not an error.
  const std::string& plugin = runtime_config_.gpu_plugin_name;
  if (!runtime_config_.graphics_system && !plugin.empty()) {
    const std::string backend = gpu_backend.value();
    runtime_config_.graphics_system = system::LoadGpuPlugin(plugin, backend);
    if (!runtime_config_.graphics_system) {
      ReportStartError(
          fmt::format("Failed to load GPU plugin '{}' (backend '{}'). See log for details.", plugin, backend));
      return false;
    }
  }
  if (runtime_config_.graphics_system) {
    // The graphics system is set up before there is a window. SetupDrawers fetches its presenter
    // once the window is open.
    if (const Status status = runtime_config_.graphics_system->Setup(&app_context()); Failed(status)) {
      log::Error("Graphics presentation setup failed: {:08X}", status);
      return false;
    }
  }

  window_ = ui::Window::Create(app_context(), name());
  if (!window_) {
    log::Error("Failed to create window");
    return false;
  }
  window_->SetTitle(name() + " " + kBuildTag);
  // From here on the window reports to this object, so OnResize and its neighbours can be called
  // before the drawers and the runtime exist.
  window_->AddListener(this);
  window_->AddInputListener(this, 0);
  // Fullscreen, monitor and cursor are settled before Open, so the window comes up with them in
  // place.
  if (cvar::Query<bool>("fullscreen")) window_->SetFullscreen(true);
  window_->SetMonitor(cvar::Query<int32_t>("monitor"));
  if (cvar::Query<bool>("cursor_auto_hide")) {
    // A negative delay is raised to 0 before the cast. Otherwise -5 would turn into 4294967291
    // milliseconds.
    window_->SetCursorAutoHideDelay(static_cast<uint32_t>(std::max(0, cvar::Query<int32_t>("cursor_auto_hide_ms"))));
    window_->SetCursorVisibility(ui::CursorVisibility::kAutoHide);
  }
  WatchWindowFlags();
  if (!window_->Open()) {
    log::Error("Failed to create window");
    return false;
  }
  // By now the start counts as successful: SetupDrawers reports nothing, and without a presenter
  // or a drawer the game simply has no overlays.
  SetupDrawers();
  return true;
}

void ReXApp::WatchWindowFlags() {
  WatchFlag("fullscreen", [this](std::string_view text) { window_->SetFullscreen(cvar::ParseBool(text)); });
  WatchFlag("fullscreen_exclusive", [this](std::string_view) { window_->RefreshFullscreen(); });
  WatchFlag("monitor", [this](std::string_view text) { window_->SetMonitor(ReadInteger(text)); });
  // The new text is ignored here, because the size is worked out again from the configuration as a
  // whole and not from the one flag that changed.
  WatchFlag("window_width", [this](std::string_view) { ApplyLogicalSize(); });
  WatchFlag("window_height", [this](std::string_view) { ApplyLogicalSize(); });
  WatchFlag("resolution", [this](std::string_view) {
    ApplyLogicalSize();
    window_->RefreshFullscreen();
  });
}

void ReXApp::WatchFlag(std::string_view name, std::function<void(std::string_view)> apply) {
  cvar::RegisterChangeCallback(name, [this, apply = std::move(apply)](std::string_view, std::string_view text) {
    // The change is applied on the UI thread, and the text is copied because the view may not
    // outlive the callback. The window is tested only when the call runs, since OnDestroy may have
    // released it by then.
    app_context().CallInUIThread([this, apply, text = std::string(text)] {
      if (window_) apply(text);
    });
  });
}

void ReXApp::ApplyLogicalSize() {
  const auto [width, height] = window_->ResolveConfiguredLogicalSize();
  window_->SetDesiredLogicalSize(width, height);
}

void ReXApp::SetupDrawers() {
  system::IGraphicsSystem* graphics = runtime_config_.graphics_system.get();
  // Without a graphics system only a drawer from the derived application can carry overlays. If
  // there is none, imgui_drawer_ stays null, and the prompts, the toast and the achievements
  // overlay are left out.
  if (!graphics) {
    if (auto drawer = CreateFallbackDrawer()) SetupOverlays(nullptr, std::move(drawer));
    return;
  }
  ui::Presenter* presenter = graphics->GetPresenter();
  if (!presenter) return;
  if (system::GraphicsProvider* provider = graphics->GetProvider()) {
    if (auto drawer = provider->CreateImmediateDrawer()) {
      drawer->SetPresenter(presenter);
      SetupOverlays(presenter, std::move(drawer));
    }
  }
  // The window gets its presenter last, after the overlays have been built, and also when no
  // drawer could be made.
  window_->SetPresenter(presenter);
}

void ReXApp::SetupOverlays(ui::Presenter* presenter, std::unique_ptr<ui::ImmediateDrawer> drawer) {
  // The immediate drawer is owned here and lent to the ImGui drawer as a plain pointer, so it has
  // to outlive it. The presenter passed on below is null for a fallback drawer.
  immediate_drawer_ = std::move(drawer);
  imgui_drawer_ = std::make_unique<ui::ImGuiDrawer>(
      window_.get(), kOverlayOrder, [this](ImFontAtlas* fonts) { ConfigureFonts(fonts); },
      [this](ImGuiStyle& imgui_style, ui::Style& style) { ConfigureStyle(imgui_style, style); });
  imgui_drawer_->SetPresenter(presenter);
  imgui_drawer_->SetImmediateDrawer(immediate_drawer_.get());

  BindDialog("bind_debug_overlay", "F3", "Toggle debug overlay", true, debug_overlay_,
             [this] { return std::make_unique<ui::DebugOverlayDialog>(imgui_drawer_.get(), frame_statistics_); });
  BindDialog("bind_console", "Backtick", "Toggle console overlay", true, console_,
             [this] { return std::make_unique<ui::ConsoleDialog>(imgui_drawer_.get(), log_lines_); });
  BindDialog("bind_settings", "F4", "Toggle settings overlay", true, settings_,
             [this] { return std::make_unique<ui::SettingsDialog>(imgui_drawer_.get(), paths_.config_file); });
  BindDialog("bind_achievements", "F7", "Toggle achievements overlay", false, achievements_overlay_,
             [this] { return CreateAchievementsOverlay(); });
  CreateDialogs(imgui_drawer_.get());
}

void ReXApp::BindDialog(const char* name, const char* key, const char* description, bool developer,
                        std::unique_ptr<ui::ImGuiDialog>& dialog,
                        std::function<std::unique_ptr<ui::ImGuiDialog>()> make) {
  // The toggle keeps a reference to the member that holds the dialog, so the bind must be removed
  // before this object goes. The counter follows real changes only: opening two dialogs gives 2,
  // closing one gives 1, and a `make` that returns null leaves it alone.
  const auto toggle = [this, &dialog, make = std::move(make)] {
    if (dialog) {
      --open_dialogs_;
      dialog.reset();
    } else if ((dialog = make())) {
      ++open_dialogs_;
    }
  };
  ui::RegisterBind(name, key, description, toggle, developer);
}

std::unique_ptr<ui::ImGuiDialog> ReXApp::CreateAchievementsOverlay() {
  // The key is bound before the runtime is constructed. Pressed too early, it gets null here, the
  // dialog stays closed, and the next press tries again.
  if (!runtime_ || !runtime_->kernel_state() || !imgui_drawer_ || !immediate_drawer_) return nullptr;
  return std::make_unique<ui::AchievementsOverlayDialog>(imgui_drawer_.get(), immediate_drawer_.get(), runtime_.get(),
                                                         runtime_->kernel_state()->achievement_manager());
}

std::unique_ptr<ui::AchievementNotificationDialog> ReXApp::CreateAchievementToast() {
  // With null, RegisterAchievementToast registers no callback, and the game runs without toasts.
  if (!runtime_ || !imgui_drawer_ || !immediate_drawer_) return nullptr;
  return std::make_unique<ui::AchievementToastDialog>(imgui_drawer_.get(), immediate_drawer_.get(), runtime_.get());
}

void ReXApp::OnResize() {
  if (!window_) return;
  // A window without a physical size is reported as 0 by 0, whatever its last client size was.
  const uint32_t width = window_->HasPhysicalSize() ? window_->client_width() : 0;
  const uint32_t height = window_->HasPhysicalSize() ? window_->client_height() : 0;
  OnOutputSizeChanged(width, height);
  OnLogicalSizeChanged(ToLogicalLength(width, window_->dpi()), ToLogicalLength(height, window_->dpi()));
}

void ReXApp::OnDpiChanged() {
  if (!window_) return;
  // A DPI of 0 is taken as the base DPI and gives a scale of 1.0. One and a half times the base
  // gives 1.5.
  const uint32_t dpi = window_->dpi() ? window_->dpi() : ui::Window::kBaseDpi;
  OnDpiScaleChanged(static_cast<float>(dpi) / ui::Window::kBaseDpi);
}

void ReXApp::OnFocusGained() {
  audio::SetWindowInBackground(false);
  OnFocusChanged(true);
}

void ReXApp::OnFocusLost() {
  audio::SetWindowInBackground(true);
  OnFocusChanged(false);
}

bool ReXApp::OnKeyEvent(const ui::KeyEvent& event) { return ui::ProcessKeyEvent(event); }

}  // namespace rex
