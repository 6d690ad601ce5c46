// Plain answers for the subsystems that are not built yet. Each function leaves this file when its own arrives.
#include "launcher/services.h"

#include <SDL3/SDL.h>
#include <imgui_impl_sdl3.h>

#include "launcher/app.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

// Languages without a case of their own get the English words.
const char* StillBeingBuilt(int32_t language) {
  switch (language) {
    case kGerman:
      return "Diese Seite ist noch im Aufbau.";
    case kFrench:
      return "Cette page est encore en construction.";
    case kSpanish:
      return "Esta página todavía está en construcción.";
    case kItalian:
      return "Questa pagina è ancora in costruzione.";
    default:
      return "This page is still being built.";
  }
}

// Centres the words across the page and hands on its whole height. The left edge is the middle
// less half the text's width: on a page from 100 to 900, words 300 wide start at 350.
void DrawUnfinishedPage(const App& app, const ImRect& rect) {
  constexpr ui::TextStyle kStyle = {ui::kSemiBold, 18.0f};
  const char* const words = StillBeingBuilt(app.language);
  const float left = rect.GetCenter().x - ui::MeasureText(kStyle, words).x * 0.5f;
  ui::DrawText(kStyle, {left, rect.Min.y}, ui::colours::kText, words, rect.GetHeight());
}

}  // namespace

// ---- Controllers and input ----

void ApplyControllerSetup() { ImGui_ImplSDL3_SetGamepadMode(ImGui_ImplSDL3_GamepadMode_AutoFirst); }
// Manual mode with an empty list leaves ImGui no controller to read.
void CloseControllers() { ImGui_ImplSDL3_SetGamepadMode(ImGui_ImplSDL3_GamepadMode_Manual, nullptr, 0); }

// Joins the names of all joysticks that SDL lists, not only of gamepads; one without a name
// becomes a question mark.
std::string DescribeControllers() {
  int count = 0;
  // The list is this function's to free. When SDL fails it is null with a count of 0, so the loop
  // is skipped and freeing null does nothing.
  SDL_JoystickID* joysticks = SDL_GetJoysticks(&count);
  std::string text;
  for (int i = 0; i < count; ++i) {
    const char* name = SDL_GetJoystickNameForID(joysticks[i]);
    (text += text.empty() ? "" : ", ") += name ? name : "?";
  }
  SDL_free(joysticks);
  return text.empty() ? "none" : text;
}

bool PollGameInputInstaller(bool&) { return false; }
void RestartGameInput() {}
void UpdateGameInputRawHint() {}
GameInput GameInputState() { return GameInput::kMissing; }
bool IsGameInputTwin(uint32_t) { return false; }
// The array comes from SDL and passes to the caller, who must free it with SDL_free; it is null on
// failure.
uint32_t* ListGamepads(int32_t& count) { return SDL_GetGamepads(&count); }
void UseGamepadForNavigation(uint32_t) {}
// Whichever gamepad is asked about counts, since the call above singles none out.
bool IsNavigationGamepad(uint32_t) { return true; }

// All three go back to -1 together, so that no kind of capture stays open.
void App::CancelCapture() { controls.key_slot = controls.remap_slot = controls.song_action = -1; }
void App::StopMicMeter() {}
bool App::CaptureKeyForBinding(const SDL_Event&) { return false; }
bool App::CaptureControllerInput(const SDL_Event&) { return false; }
void App::ControlsPage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
std::string App::DebugKeyClashes() const { return {}; }

// ---- Game files, content, achievements and pipelines ----

void App::PollDlc() {}
void App::SetDlcFolder(const std::string&) {}
void App::DlcPage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }

// ---- Updates ----

Version ParseVersion(std::string_view) { return {}; }
// Null whatever the version, so callers must expect to find no release.
const Release* UpdateCheck::NewestRelease(const Version&, bool) const { return nullptr; }
UpdateCheck FetchReleases(const std::string&) { return {}; }
void RemoveUpdateLeftovers(const std::wstring&) {}
void App::UpdatesCategory(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
float App::ReleaseHistorySheet(ImVec2, float, bool) { return 0.0f; }

// ---- Profile pages ----

void App::LoadProfiles() { store = profile_store::Load(); }
void App::LoadProfileGames() {}
void App::PollProfileGames() {}
void App::StartPlayTime() {}
void App::CountPlayTime() {}
void App::EndPlayTime(bool) {}
void App::ProfilesPage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
void App::ProfilePage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
void App::ProfileGamePage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
void App::ProfileEditPage(const ImRect& rect) { DrawUnfinishedPage(*this, rect); }
void App::ProfilesPopup(ImVec2) {}
// The division drops the rest: 3599 s is 59 min. Hours are not split off, so 7200 s is 120 min.
std::string App::PlayTimeText(int64_t seconds) const { return std::to_string(seconds / 60) + " min"; }
// Only 0 is told apart; a negative time also reads as today.
std::string App::DayText(int64_t time) const { return strings[time == 0 ? text::kNever : text::kToday]; }
ui::Texture* App::ProfilePhoto(const profile_store::Profile&) { return nullptr; }
void DrawAvatar(const ImVec2& position, float size, std::string_view, ui::Texture*, int32_t) {
  // One scaled size serves both sides, so the field is square.
  const ImVec2 diagonal = ImVec2(1.0f, 1.0f) * ui::Scaled(size);
  ui::FillRect({position, position + diagonal}, ui::colours::kField, size / 2);
}

}  // namespace launcher
