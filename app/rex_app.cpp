/*
 * Takes the application from settled folders, configuration and logging to either a short job or
 * the game, and later takes it all down. A job done in place of the game asks for a quit before
 * any window is made. Otherwise the presentation comes first, then the folders are resolved, at
 * once or later through a callback, and only then are the runtime built and the guest launched.
 * Destruction goes the other way round: whoever borrowed a pointer lets go of it before the owner
 * is released, and the runtime goes last.
 */
#include "app/rex_app.h"

#include "app/special_runs.h"
#include "rex/filesystem.h"
#include "rex/flag.h"

namespace rex {
namespace {

using cvar::Describe;
using cvar::FlagRegistrar;
using cvar::Lifecycle;

std::atomic<bool> achievements_cache_only{false};
cvar::TextFlag install_content;

const FlagRegistrar achievements_cache_only_flag =
    FlagRegistrar(Describe("achievements_cache_only", "UI",
                           "Write the title's achievements for a launcher (the user data's achievements folder: "
                           "<TITLEID>.info.toml and the icons) and quit without starting the game",
                           achievements_cache_only))
        .lifecycle(Lifecycle::kStartOnly);
const FlagRegistrar install_content_flag =
    FlagRegistrar(Describe("install_content", "UI",
                           "Install an Xbox 360 content package (an STFS file: LIVE, PIRS or CON) as this title's "
                           "downloadable content, extracted into the user data's content folder, and quit without "
                           "starting the game",
                           install_content))
        .lifecycle(Lifecycle::kStartOnly);

// The error_code overload doesn't throw. A file that can't be examined counts as absent.
bool FileExists(const std::filesystem::path& file) {
  std::error_code error;
  return std::filesystem::exists(file, error);
}

}  // namespace

void ReportStartError(const std::string& message) {
  log::Error("{}", message);
  ShowSimpleMessageBox(MessageBoxType::kError, message);
}

ReXApp::ReXApp(ui::WindowedAppContext& context, std::string name, const PPCImageInfo& image, std::string usage)
    : WindowedApp(context, std::move(name), std::move(usage)), image_(image) {}

ReXApp::~ReXApp() = default;

bool ReXApp::OnInitialize() {
  if (!SetupEnvironment()) return false;

  // The two flag-driven runs count as done even when they fail, so the game never starts after
  // them. Only RunToolMode can answer false. If both flags are set, the achievements run wins and
  // nothing is installed.
  bool job_done = true;
  if (achievements_cache_only) {
    WriteAchievementCacheOnly(configured_paths_);
  } else if (const std::string package = install_content.value(); !package.empty()) {
    InstallContentOnly(configured_paths_, to_path(package));
  } else {
    job_done = RunToolMode();
  }
  if (job_done) {
    // The message loop hasn't started yet, so the quit is left for it to find. Returning true
    // keeps this from counting as a failed start.
    app_context().RequestDeferredQuit();
    return true;
  }

  if (!SetupPresentation()) return false;
  std::optional<PathConfig> resolved;
  // There are two ways on. If `resolved` is filled, the start continues below; if it is left
  // empty, the callback continues it later. An override must use just one of them, or the runtime
  // would be constructed twice.
  ResolvePaths(resolved, configured_paths_, [this](PathConfig paths) {
    if (closing_) return;
    if (ConstructRuntime(paths)) {
      LaunchModule();
    } else {
      // OnInitialize has returned by the time of a late answer, so a failure can't be passed back
      // as false and ends the message loop instead.
      app_context().QuitFromUIThread();
    }
  });
  if (!resolved) return true;
  if (!ConstructRuntime(*resolved)) return false;
  LaunchModule();
  return true;
}

void ReXApp::ResolvePaths(std::optional<PathConfig>& resolved, const PathConfig& configured,
                          std::function<void(PathConfig)>) {
  resolved = configured;
}

void ReXApp::ConfigureFromFlags(PathConfig& paths) const {
  paths.game_data_root = to_path(FLAGS_game_data_root_storage_());
  paths.user_data_root = to_path(FLAGS_user_data_root_storage_());
  paths.update_data_root = to_path(FLAGS_update_data_root_storage_());
  paths.cache_root = to_path(FLAGS_cache_root_storage_());
  paths.metadata_root = to_path(FLAGS_metadata_root_storage_());
  // The cache default builds on the user data folder, so that one is settled first. For the name
  // "Game" and no flags, the user data goes to "Game" in the user folder, the cache to
  // "Game/cache" there, and the configuration is "Game.toml" beside the executable.
  if (paths.user_data_root.empty()) paths.user_data_root = filesystem::GetUserFolder() / to_path(name());
  if (paths.cache_root.empty()) paths.cache_root = paths.user_data_root / "cache";
  paths.config_file = filesystem::GetExecutableFolder() / to_path(name() + ".toml");
}

bool ReXApp::SetupEnvironment() {
  // The folders are settled before the configuration file is read: folder flags in that file don't count.
  ConfigureFromFlags(configured_paths_);
  ConfigurePaths(configured_paths_);
  // The copy is taken after ConfigurePaths, so both sets start with the derived application's
  // choice. ConstructRuntime later replaces paths_ with the resolved folders, while
  // configured_paths_ keeps these.
  paths_ = configured_paths_;
  if (FileExists(paths_.config_file)) cvar::LoadConfig(paths_.config_file);
  // Logging starts after the configuration file is read, so that log_level and log_verbose from
  // that file can count.
  SetupLogging();
  OnLoggingReady();
  LogFolders();
  return true;
}

void ReXApp::SetupLogging() {
  std::string level = cvar::Query<std::string>("log_level");
  // log_verbose raises only the level "info". A level such as "debug" or "error" is kept as it is.
  if (level == "info" && cvar::Query<bool>("log_verbose")) level = "trace";
  LogConfig config = BuildLogConfig(level, ParseCategoryLevelsFromConfig(paths_.config_file));
  config.application_name = name();
  config.log_folder = filesystem::GetExecutableFolder() / "logs";
  // The derived application changes the configuration first, and the flag overrides are applied on
  // top of its choice.
  ConfigureLogging(config);
  ApplyLogCvarOverrides(config);
  InitLogging(config);
  RegisterLogLevelCallback();

  // The sink is shared between the logging system and the console dialog. It is added after
  // InitLogging, so earlier lines are not in its ring.
  log_lines_ = std::make_shared<LogCaptureSink>();
  AddSink(log_lines_);
}

void ReXApp::LogFolders() const {
  const auto log_folder = [](fmt::format_string<std::string> text, const std::filesystem::path& folder) {
    if (!folder.empty()) log::Debug(text, path_to_utf8(folder));
  };
  if (FileExists(paths_.config_file)) log::Debug("Loaded config: {}", path_to_utf8(paths_.config_file.filename()));
  log::Debug("{} starting", name());
  log_folder("  Game directory: {}", paths_.game_data_root);
  log_folder("  User data:      {}", paths_.user_data_root);
  log_folder("  Update data:    {}", paths_.update_data_root);
  log::Debug("  Cache root:     {}", path_to_utf8(paths_.cache_root));
  log_folder("  Metadata root:  {}", paths_.metadata_root);
}

// Also after a start that failed half-way: whatever is missing is skipped.
void ReXApp::OnDestroy() {
  if (runtime_ && runtime_->input_system()) {
    // A guest thread may still ask for input. Once these return, none looks at the window or the dialogs any more.
    runtime_->input_system()->SetActiveCallback({});
    runtime_->input_system()->SetHostInputFilter({});
  }
  // The derived application's dialogs go first, while the drawer they were created with still
  // exists.
  DestroyDialogs();
  for (const char* bind : {"bind_debug_overlay", "bind_console", "bind_settings", "bind_achievements"}) {
    // The toggles refer to the dialog members, so they are removed before those are reset. No key
    // can open a dialog again during the clean-up.
    ui::UnregisterBind(bind);
  }
  if (achievement_notification_ && runtime_ && runtime_->kernel_state()) {
    runtime_->kernel_state()->achievement_manager()->UnregisterCallback(achievement_notification_);
  }
  achievement_notification_ = 0;
  achievement_toast_.reset();
  achievements_overlay_.reset();
  settings_.reset();
  console_.reset();
  debug_overlay_.reset();
  if (imgui_drawer_) {
    // The prompts were set up with this drawer and with the runtime's input system, so they are
    // shut down while both are still there.
    ui::ShutDownPrompts();
    system::online::SessionService::SetInvitePrompt({});
    imgui_drawer_->SetPresenter(nullptr);
    imgui_drawer_->SetImmediateDrawer(nullptr);
  }
  if (runtime_) {
    runtime_->set_display_window(nullptr);
    runtime_->set_imgui_drawer(nullptr);
  }
  // The ImGui drawer has borrowed the immediate drawer and the window, so it goes before both.
  imgui_drawer_.reset();
  if (immediate_drawer_) immediate_drawer_->SetPresenter(nullptr);
  immediate_drawer_.reset();
  if (window_) window_->SetPresenter(nullptr);
  // The waiting thread uses this object and the guest thread, so it has to end before the runtime
  // is released. Destroying a std::thread that is still joinable would end the process. After a
  // start that never got as far as the launch there is nothing to join.
  if (guest_wait_thread_.joinable()) guest_wait_thread_.join();
  if (window_) {
    window_->RemoveInputListener(this);
    window_->RemoveListener(this);
  }
  window_.reset();
  runtime_.reset();
}

}  // namespace rex
