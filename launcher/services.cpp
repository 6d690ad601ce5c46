// Plain answers for the subsystems that are not built yet. Each function leaves this file when its own arrives.
#include "launcher/services.h"

#include <SDL3/SDL.h>
#include <imgui_impl_sdl3.h>

#include "launcher/app.h"

namespace launcher {

// ---- Controllers and input ----

void ApplyControllerSetup() { ImGui_ImplSDL3_SetGamepadMode(ImGui_ImplSDL3_GamepadMode_AutoFirst); }
void CloseControllers() { ImGui_ImplSDL3_SetGamepadMode(ImGui_ImplSDL3_GamepadMode_Manual, nullptr, 0); }

std::string DescribeControllers() {
  int count = 0;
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
uint32_t* ListGamepads(int32_t& count) { return SDL_GetGamepads(&count); }
void UseGamepadForNavigation(uint32_t) {}
bool IsNavigationGamepad(uint32_t) { return true; }

void App::CancelCapture() { controls.key_slot = controls.remap_slot = controls.song_action = -1; }
void App::StopMicMeter() {}

// ---- Game files, content, achievements and pipelines ----

void App::PollDlc() {}
void App::DrawBackground(ImVec2) {}  // comes with the header and the footer

// ---- Updates ----

Version ParseVersion(std::string_view) { return {}; }
const Release* UpdateCheck::NewestRelease(const Version&, bool) const { return nullptr; }
UpdateCheck FetchReleases(const std::string&) { return {}; }
void RemoveUpdateLeftovers(const std::wstring&) {}

// ---- Profile pages ----

void App::LoadProfiles() { store = profile_store::Load(); }
void App::LoadProfileGames() {}
void App::PollProfileGames() {}
void App::StartPlayTime() {}
void App::CountPlayTime() {}
void App::EndPlayTime(bool) {}

}  // namespace launcher
