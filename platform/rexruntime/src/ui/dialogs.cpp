/*
 * Gives the dialogs and prompts bodies that draw nothing and take no input. A dialog made here
 * still passes its drawer to the base class, and so is entered in the drawer's list and called on
 * each of its frames.
 */
#include "rex/ui/dialogs.h"
namespace rex::ui {
DebugOverlayDialog::DebugOverlayDialog(ImGuiDrawer* drawer, std::function<FrameStats()> s) : ImGuiDialog(drawer), statistics_(s) {}
void DebugOverlayDialog::Draw(ImGuiIO&) {}
// Each State is defined ahead of its dialog's destructor, since destroying a unique_ptr needs the
// complete type.
struct ConsoleDialog::State {};
ConsoleDialog::ConsoleDialog(ImGuiDrawer* d, std::shared_ptr<LogCaptureSink>) : ImGuiDialog(d) {}
ConsoleDialog::~ConsoleDialog() = default;
void ConsoleDialog::Draw(ImGuiIO&) {}
struct SettingsDialog::State {};
SettingsDialog::SettingsDialog(ImGuiDrawer* d, std::filesystem::path) : ImGuiDialog(d) {}
SettingsDialog::~SettingsDialog() = default;
void SettingsDialog::Draw(ImGuiIO&) {}
struct AchievementsOverlayDialog::State {};
AchievementsOverlayDialog::AchievementsOverlayDialog(ImGuiDrawer* d, ImmediateDrawer*, Runtime*, system::AchievementManager*) : ImGuiDialog(d) {}
AchievementsOverlayDialog::~AchievementsOverlayDialog() = default;
void AchievementsOverlayDialog::Draw(ImGuiIO&) {}
struct AchievementToastDialog::State {};
AchievementToastDialog::AchievementToastDialog(ImGuiDrawer* d, ImmediateDrawer*, Runtime*) : AchievementNotificationDialog(d) {}
AchievementToastDialog::~AchievementToastDialog() = default;
void AchievementToastDialog::OnAchievement(const system::Achievement&) {}
void AchievementToastDialog::Draw(ImGuiIO&) {}
void SetupQuitPrompt(ImGuiDrawer*, WindowedAppContext&, QuitPromptInput, std::function<void()>) {}
void SetQuitPromptCondition(std::function<bool()>) {}
// False tells the caller that the gamepad input wasn't used here.
bool QuitPromptInputFilter(uint32_t, const input::Gamepad&) { return false; }
void SetupInvitePrompt(ImGuiDrawer*, WindowedAppContext&, QuitPromptInput) {}
// The answer is no, given before this function returns, so a caller must be ready for its reply to
// run inside the call. An empty function is skipped, since calling it would throw.
void ShowInvitePrompt(std::string_view, std::function<void(bool)> reply) { if (reply) reply(false); }
bool InvitePromptInputFilter(uint32_t, const input::Gamepad&) { return false; }
void ShutDownPrompts() {}
}  // namespace rex::ui
