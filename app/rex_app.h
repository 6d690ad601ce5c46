// The application shell around a translated game: start-up, special runs, window, overlays, launch and end. A game's
// own application derives from it and overrides the steps where it has something to say.
//
// All of it runs on the UI thread, unless said otherwise.
#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <thread>

#include "app/log_capture_sink.h"
#include "rex/logging.h"
#include "rex/runtime.h"
#include "rex/ui/app_context.h"
#include "rex/ui/dialogs.h"
#include "rex/ui/imgui_drawer.h"
#include "rex/ui/window.h"

namespace rex {

struct PathConfig {  // an empty path is not set
  std::filesystem::path game_data_root;
  std::filesystem::path user_data_root;
  std::filesystem::path update_data_root;
  std::filesystem::path cache_root;
  std::filesystem::path metadata_root;
  std::filesystem::path config_file;
};

class ReXApp : public ui::WindowedApp, public ui::WindowListener, public ui::WindowInputListener {
 public:
  ReXApp(ui::WindowedAppContext& context, std::string name, const PPCImageInfo& image, std::string usage);
  ~ReXApp() override;

  bool OnInitialize() override;
  void OnDestroy() override;

 protected:
  // Steps of the start, in their order.
  virtual bool SetupEnvironment();             // folders, configuration file, logging
  virtual void ConfigurePaths(PathConfig&) {}  // before the configuration file is read
  virtual void ConfigureLogging(LogConfig&) {}
  virtual void OnLoggingReady() {}
  virtual bool RunToolMode() { return false; }  // true: a job was done in place of the game
  virtual bool SetupPresentation();             // graphics, window, overlays
  virtual void ConfigureRuntime(RuntimeConfig&) {}
  virtual std::unique_ptr<ui::ImmediateDrawer> CreateFallbackDrawer() { return nullptr; }  // without a graphics system
  virtual void ConfigureFonts(ImFontAtlas*) {}
  virtual void ConfigureStyle(ImGuiStyle&, ui::Style&) {}
  virtual void CreateDialogs(ui::ImGuiDrawer*) {}
  // Decides on the folders: at once through `resolved`, or later by calling `resume` on the UI thread.
  virtual void ResolvePaths(std::optional<PathConfig>& resolved, const PathConfig& configured,
                            std::function<void(PathConfig)> resume);
  virtual bool ConstructRuntime(const PathConfig& paths);
  virtual void AdjustEntryPath(std::string&) {}  // the guest path of the executable
  virtual void OnXexLoaded() {}
  virtual void OnRuntimeConstructed() {}
  virtual void LaunchModule();
  virtual std::unique_ptr<ui::AchievementNotificationDialog> CreateAchievementToast();
  virtual void OnBeforeLaunch() {}
  virtual void OnLaunched(system::XThread*) {}
  virtual void OnGuestThreadExit(system::XThread*) {}  // on a thread of its own
  virtual void DestroyDialogs() {}

  // What the window reports while it is there.
  virtual void OnOutputSizeChanged(uint32_t width, uint32_t height) { (void)width, (void)height; }   // physical pixels
  virtual void OnLogicalSizeChanged(uint32_t width, uint32_t height) { (void)width, (void)height; }  // at the base DPI
  virtual void OnDpiScaleChanged(float) {}
  virtual void OnFocusChanged(bool) {}
  virtual std::unique_ptr<ui::ImGuiDialog> CreateAchievementsOverlay();

  // Ends the title and the process where they stand. For when something still runs that can't be waited for.
  [[noreturn]] void EndProcess();

  Runtime* runtime() const { return runtime_.get(); }  // null until ConstructRuntime
  ui::Window* window() const { return window_.get(); }
  const PathConfig& paths() const { return paths_; }  // the folders in use

 private:
  void ConfigureFromFlags(PathConfig& paths) const;
  void SetupLogging();
  void LogFolders() const;

  void WatchWindowFlags();
  void WatchFlag(std::string_view name, std::function<void(std::string_view text)> apply);
  void ApplyLogicalSize();
  void SetupDrawers();
  void SetupOverlays(ui::Presenter* presenter, std::unique_ptr<ui::ImmediateDrawer> drawer);
  // The key opens the dialog with `make`, and closes it by destroying it.
  void BindDialog(const char* name, const char* key, const char* description, bool developer,
                  std::unique_ptr<ui::ImGuiDialog>& dialog, std::function<std::unique_ptr<ui::ImGuiDialog>()> make);

  bool LoadExecutable(const std::filesystem::path& game_data);
  void ConnectInput();
  void ConnectPrompts();
  bool IsGuestInputActive() const;  // any thread
  void QuitAction();
  void LaunchStep();
  void RegisterAchievementToast();
  void GuestWaitThread(system::object_ref<system::XThread> main_thread);

  void OnClosing() final;  // never returns
  void OnDpiChanged() final;
  void OnResize() final;
  void OnFocusGained() final;
  void OnFocusLost() final;
  bool OnKeyEvent(const ui::KeyEvent& event) final;

  const PPCImageInfo image_;
  PathConfig configured_paths_;
  PathConfig paths_;
  RuntimeConfig runtime_config_;  // empty once the runtime has taken it
  std::unique_ptr<Runtime> runtime_;
  std::unique_ptr<ui::Window> window_;
  std::thread guest_wait_thread_;
  std::atomic<bool> closing_{false};
  std::unique_ptr<ui::ImmediateDrawer> immediate_drawer_;
  std::unique_ptr<ui::ImGuiDrawer> imgui_drawer_;
  std::shared_ptr<LogCaptureSink> log_lines_;
  std::unique_ptr<ui::ImGuiDialog> debug_overlay_;  // null: closed
  std::unique_ptr<ui::ImGuiDialog> console_;
  std::unique_ptr<ui::ImGuiDialog> settings_;
  std::unique_ptr<ui::ImGuiDialog> achievements_overlay_;
  std::atomic<int> open_dialogs_{0};  // of the four, for the threads that ask for input
  std::shared_ptr<ui::AchievementNotificationDialog> achievement_toast_;
  uint64_t achievement_notification_ = 0;  // 0: none
  std::function<ui::FrameStats()> frame_statistics_;
};

// Logs the message as an error and shows it in a box.
void ReportStartError(const std::string& message);

}  // namespace rex
