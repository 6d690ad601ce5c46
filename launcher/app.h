// The launcher's one object: options, texts, page state, sheets, background tasks and their results. Its members are
// open: each belongs to the page or service named beside it, which reads and writes it directly. UI thread only;
// background tasks get copies and hand back plain records.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <future>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "imgui.h"
#include "imgui_internal.h"

#include "launcher/options/options.h"
#include "launcher/services.h"
#include "launcher/settings/page_state.h"

struct SDL_Window;
union SDL_Event;

namespace launcher {

inline constexpr const char* kLauncherName = "Velloran Corvenna Launcher";
inline constexpr const char* kProductVersion = "0.1.2";

// 8, 9 and 16 are never shown. Pages 3 to 7 are the Mods categories, 11 to 17 the Settings categories.
enum Page : int32_t {
  kPlayPage = 0,
  kDlcPage = 1,
  kAchievementsPage = 2,
  kModsHighwayPage = 3,
  kModsGameplayPage = 4,
  kModsStagePage = 5,
  kModsSoundPage = 6,
  kModsToolsPage = 7,
  kControlsPage = 10,
  kSettingsDisplayPage = 11,
  kSettingsGraphicsPage = 12,
  kSettingsEffectsPage = 13,
  kSettingsAudioPage = 14,
  kSettingsGamePage = 15,
  kSettingsUpdatesPage = 17,
  kProfilesPage = 18,
  kProfilePage = 19,
  kProfileGamePage = 20,
  kProfileEditPage = 21,
  kPageCount = 22,
};

// What the App asks of the frame loop.
enum Request : int32_t { kNoRequest = 0, kStartGame = 1, kClose = 2, kCloseForNewVersion = 3 };

struct App {
  struct InfoSheet {
    bool open = false;
    bool shown = false;  // drawn at least once since it was opened
    std::string title;   // small, above the heading
    std::string text;    // the heading
    std::string note;
    std::vector<std::string> lines;
    bool release_notes = false;
  };

  struct ConfirmSheet {
    bool open = false;
    bool shown = false;
    std::string title;
    std::string text;
    std::string action_label;
    std::function<void()> action;
  };

  struct Hint {
    int32_t glyph = 0;  // a button of launcher::ui::DrawGlyph; 7 both shoulders, 8 left and right
    const char* label = "";
  };

  struct AchievementsRead {
    std::optional<AchievementList> list;
    std::optional<TitleImage> title_image;
  };

  App(Options options, int32_t language);
  App(const App&) = delete;
  App& operator=(const App&) = delete;

  // ---- Members, in the order in which they are made; the workers among them are stopped in reverse ----

  InfoSheet info_sheet;
  ConfirmSheet confirm_sheet;

  ImRect page_rect;         // this frame's page area, between header and footer
  int32_t tab_group = -1;   // the tab that the page belongs to
  Options options;
  std::array<const char*, 895> strings{};  // the texts of the current language, by id
  int32_t page = kPlayPage;
  int32_t request = kNoRequest;

  bool pad_input = false;  // the last input came from the navigation gamepad
  std::unordered_map<int64_t, bool> axis_deflected;  // by gamepad id << 8 | axis
  int32_t pad_family = 3;  // button glyphs: 0 Xbox-like, 1 PlayStation, 2 Nintendo, 3 keyboard
  const char* view_button_label = "View";
  bool pad_family_from_input = false;  // until then it follows the first connected gamepad

  ImGuiID first_focusable = 0;  // takes the focus when the page is entered; a page may name it
  ImGuiID back_focus = 0;       // where the back action goes first; a page may name it
  ImGuiID header_focus = 0;     // where an upward move out of the page goes
  std::vector<ImGuiID> header_ids;

  SettingsPageState settings_page;

  bool focus_request = false;       // the page should focus its first focusable widget
  bool focus_request_next = false;  // the same from the next frame on
  int32_t focus_wait_frames = 0;
  bool popup_was_open = false;  // in the previous frame

  bool game_running = false;
  int32_t exit_code = 0;  // the game's last

  PipelinePreparation pipeline_preparation;
  bool preparing_pipelines = false;      // their screen replaces the pages
  bool pipelines_just_prepared = false;  // the next start goes ahead

  ControlsState controls;

  AchievementsPageState achievements_page;
  int32_t achievements_focus_kind = 0;  // 0 nothing special, 1 a hidden secret, 2 a revealed one
  int32_t language = 1;                 // 1 English, 3 German, 4 French, 5 Spanish, 6 Italian
  std::future<AchievementsRead> achievements_read;
  std::optional<AchievementList> achievements;
  std::vector<ui::Texture*> achievement_icons;  // by achievement, made when first shown
  bool achievements_requested = false;
  bool achievements_reread = false;  // read again when the running read is done
  ui::Texture* title_texture = nullptr;
  std::vector<uint8_t> title_image;    // the title art's file, for the profile store
  bool cache_refresh_offered = false;  // only the first read may run the game for its title art

  std::string update_url;    // of the release list
  std::string updated_from;  // the version that installed this one, or empty
  std::future<UpdateCheck> update_check;
  std::optional<UpdateCheck> last_check;
  Update update;

  std::wstring exe_folder;
  bool setup_page = false;  // the game-files page replaces every other page
  GameFilesState game_files;
  IsoExtraction iso_extraction;
  SDL_Window* window = nullptr;  // set by the frame loop

  DlcState dlc;
  ProfilesState profiles;
  profile_store::Store store;
  bool profiles_loaded = false;
  std::string play_notice;  // a line of the Play page
  bool play_notice_error = false;

  // ---- The frame: shell/frame.cpp, shell/events.cpp ----

  void Draw(ImVec2 display_size);
  bool HandleEvent(const SDL_Event& event);  // true: Dear ImGui doesn't get it
  void SetPage(int32_t new_page, bool take_focus);
  static const char* PageName(int32_t page);  // English, for the log
  void DrawStartingOverlay(ImVec2 display_size);

  // ---- Background tasks and what they bring: shell/tasks.cpp ----

  void LoadAchievements();
  void PollAchievements();
  void CheckForUpdatesNow();
  void PollUpdateCheck();
  bool IsBusy() const { return !BusyReasons().empty(); }
  std::string BusyReasons() const;
  void WaitForTasks();

  void SaveOptions();
  void SetLanguage(int32_t new_language);
  const Release* AvailableUpdate() const;
  std::string RelaunchArgument() const;
  void OnGameStarted();
  void OnGameExited(int32_t code);
  ui::Texture* AchievementIcon(size_t index);
  void ReleaseTextures();
  void DrawTitleArt(const ImRect& rect, float icon_size);

  // ---- Header, tabs and footer: shell/header.cpp, shell/footer.cpp ----

  void DrawBackground(ImVec2 display_size);
  void DrawFaintBackground(ImVec2 display_size);
  void DrawHeaderAndFooter(ImVec2 display_size);
  void DrawHeader(const ImRect& rect);
  void DrawSetupSteps(const ImRect& rect, float left_limit);
  void SwitchTab(int32_t direction);
  int32_t ParentPage() const;
  bool NavigateRows(std::span<const std::pair<ImGuiID, ImGuiID>> rows);
  std::vector<Hint> FooterHints() const;
  void DrawHints(const ImRect& rect, std::span<const Hint> hints);

  // ---- Sheets: shell/sheets.cpp ----

  void ShowInfo(std::string title, std::string text, std::string note, std::vector<std::string> lines);
  void DrawInfoSheet(ImVec2 display_size);
  void Ask(std::string title, std::string text, std::string action_label, std::function<void()> action);
  void AskOpenUrl(const std::string& address);
  void AskQuit();
  void DrawConfirmSheet(ImVec2 display_size);

  // ---- Pages, each in a file of its own ----

  void PlayPage(const ImRect& rect);
  void SettingsPage(const ImRect& rect);
  void UpdatesCategory(const ImRect& rect);
  void ControlsPage(const ImRect& rect);
  void AchievementsPage(const ImRect& rect);
  void DlcPage(const ImRect& rect);
  void ProfilesPage(const ImRect& rect);
  void ProfilePage(const ImRect& rect);
  void ProfileGamePage(const ImRect& rect);
  void ProfileEditPage(const ImRect& rect);
  void ProfilesPopup(ImVec2 display_size);
  void GameFilesPage(ImVec2 display_size);
  void PipelinesScreen(ImVec2 display_size);
  float ReleaseHistorySheet(ImVec2 position, float width, bool draw);

  // ---- Controllers and input ----

  void CancelCapture();
  void StopMicMeter();
  bool CaptureKeyForBinding(const SDL_Event& event);
  bool CaptureControllerInput(const SDL_Event& event);
  std::string DebugKeyClashes() const;

  // ---- Game files, content and pipelines ----

  void PollDlc();
  void SetDlcFolder(const std::string& path);
  void StartIsoCheck(const std::string& path);
  void PollGameFiles();
  std::string FormatGigabytes(uint64_t bytes) const;
  bool PreparePipelinesFirst(const std::wstring& game_arguments);  // true: don't start the game yet

  // ---- Profiles ----

  void LoadProfiles();
  void LoadProfileGames();
  void PollProfileGames();
  void StartPlayTime();
  void CountPlayTime();
  void EndPlayTime(bool final);
  ui::Texture* ProfilePhoto(const profile_store::Profile& profile);
  std::string PlayTimeText(int64_t seconds) const;
  std::string DayText(int64_t time) const;
};

// The value of one argument of this process, "--launcher_update_url=" for example; empty when it isn't there.
std::string CommandLineValue(const std::wstring& prefix);

// Opens a folder, a file or a link as Windows does.
void ShellOpen(const std::wstring& target);
void ShellOpenUtf8(const std::string& target);

}  // namespace launcher
