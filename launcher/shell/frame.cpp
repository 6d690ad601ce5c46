#include "launcher/app.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {

void App::Draw(ImVec2 display_size) {
  PollAchievements();
  PollProfileGames();
  PollUpdateCheck();
  PollDlc();
  const ImGuiViewport& viewport = *ImGui::GetMainViewport();
  ImGui::SetNextWindowPos(viewport.Pos);
  ImGui::SetNextWindowSize(display_size);
  ImGui::Begin("##launcher", nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoSavedSettings);
  const ui::TextStyle style{ui::kDisplaySemiBold, 44, 0.015f};
  const char* words = strings[game_running ? text::kStartingGame : text::kPlayButton];
  ui::DrawText(style, viewport.Pos + (display_size - ui::MeasureText(style, words)) / 2, ui::colours::kText, words);
  // No repeat: the key's release goes to the game.
  if (ImGui::IsKeyPressed(ImGuiKey_Enter, false)) request = kStartGame;
  ImGui::End();
}

bool App::HandleEvent(const SDL_Event&) { return false; }

void App::SetPage(int32_t new_page, bool take_focus) {
  CancelCapture();
  ui::SetEditing(0);
  page = new_page;
  if (take_focus) focus_request = true;
}

const char* App::PageName(int32_t page) {
  switch (page) {
    case kPlayPage: return "Play";
    case kDlcPage: return "DLC";
    case kAchievementsPage: return "Achievements";
    case kModsHighwayPage: return "Mods: Highway";
    case kModsGameplayPage: return "Mods: Gameplay";
    case kModsStagePage: return "Mods: Stage";
    case kModsSoundPage: return "Mods: Sound";
    case kModsToolsPage: return "Mods: Tools";
    case kControlsPage: return "Controls";
    case kSettingsDisplayPage: return "Settings: Display";
    case kSettingsGraphicsPage: return "Settings: Graphics";
    case kSettingsEffectsPage: return "Settings: Effects";
    case kSettingsAudioPage: return "Settings: Audio";
    case kSettingsGamePage: return "Settings: Game";
    case kSettingsUpdatesPage: return "Settings: Updates";
    case kProfilesPage: return "Profiles";
    case kProfilePage: return "Profile";
    case kProfileGamePage: return "Profile: a game";
    case kProfileEditPage: return "Profile: edit";
    default: return "?";
  }
}

}  // namespace launcher
