// The runtime's own in-game dialogs, the key binds that open them, and the prompts. UI thread.
#pragma once

#include <chrono>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "rex/input/input_system.h"
#include "rex/system/kernel_state.h"
#include "rex/ui/imgui_drawer.h"

namespace rex {
class LogCaptureSink;  // the program's log ring, read by the console dialog (app/log_capture_sink.h)
class Runtime;
}  // namespace rex

namespace rex::ui {

struct FrameStats {
  double frames_per_second = 0;
  double frame_milliseconds = 0;
};

class DebugOverlayDialog final : public ImGuiDialog {
 public:
  // Without statistics it shows how often the window's picture is drawn.
  DebugOverlayDialog(ImGuiDrawer* drawer, std::function<FrameStats()> statistics);
  void Draw(ImGuiIO& io) override;

 private:
  std::function<FrameStats()> statistics_;
  std::chrono::steady_clock::time_point last_draw_;
  std::deque<float> frames_;  // their latest times in milliseconds
};

class ConsoleDialog final : public ImGuiDialog {
 public:
  ConsoleDialog(ImGuiDrawer* drawer, std::shared_ptr<LogCaptureSink> lines);
  ~ConsoleDialog() override;
  bool TakesInput() const override { return true; }
  void Draw(ImGuiIO& io) override;

 private:
  struct State;
  std::unique_ptr<State> state_;
};

// Every flag by category; what the player changes here is written to the configuration file.
class SettingsDialog final : public ImGuiDialog {
 public:
  SettingsDialog(ImGuiDrawer* drawer, std::filesystem::path config_file);
  ~SettingsDialog() override;
  bool TakesInput() const override { return true; }
  void Draw(ImGuiIO& io) override;

 private:
  struct State;
  std::unique_ptr<State> state_;
};

class AchievementsOverlayDialog final : public ImGuiDialog {
 public:
  AchievementsOverlayDialog(ImGuiDrawer* drawer, ImmediateDrawer* immediate_drawer, Runtime* runtime,
                            system::AchievementManager* achievements);
  ~AchievementsOverlayDialog() override;
  bool TakesInput() const override { return true; }
  void Draw(ImGuiIO& io) override;

 private:
  struct State;
  std::unique_ptr<State> state_;
};

class AchievementNotificationDialog : public ImGuiDialog {
 public:
  using ImGuiDialog::ImGuiDialog;
  virtual void OnAchievement(const system::Achievement& achievement) = 0;  // any thread
};

class AchievementToastDialog final : public AchievementNotificationDialog {
 public:
  AchievementToastDialog(ImGuiDrawer* drawer, ImmediateDrawer* immediate_drawer, Runtime* runtime);
  ~AchievementToastDialog() override;
  void OnAchievement(const system::Achievement& achievement) override;
  void Draw(ImGuiIO& io) override;

 private:
  struct State;
  std::unique_ptr<State> state_;
};

// Key binds. The key is the text of a flag that is registered under the bind's name, so the player can change it.
// A developer bind does nothing while the flag `debug_hotkeys` is off.
void RegisterBind(std::string name, std::string default_key, std::string description, std::function<void()> action,
                  bool developer);
void UnregisterBind(std::string_view name);
bool ProcessKeyEvent(const KeyEvent& event);  // true: a bind took the key

struct QuitPromptInput {
  std::function<void(bool blocked)> block_input;
  std::function<bool(uint32_t user, input::Gamepad* gamepad)> read_gamepad;
};
void SetupQuitPrompt(ImGuiDrawer* drawer, WindowedAppContext& context, QuitPromptInput input,
                     std::function<void()> quit);
void SetQuitPromptCondition(std::function<bool()> condition);  // asked on any thread before the prompt opens
bool QuitPromptInputFilter(uint32_t user, const input::Gamepad& gamepad);  // true: the game does not get it
void SetupInvitePrompt(ImGuiDrawer* drawer, WindowedAppContext& context, QuitPromptInput input);
void ShowInvitePrompt(std::string_view text, std::function<void(bool accepted)> reply);
bool InvitePromptInputFilter(uint32_t user, const input::Gamepad& gamepad);
// Before the drawer goes: closes open prompts and forgets their functions.
void ShutDownPrompts();

}  // namespace rex::ui
