// The launcher's one object: options, texts, the page that is open, the sheets above it, and what the pages and
// services keep. What belongs to one of those is declared in a header of its own, named beside it here: whoever needs
// it includes that. Members are open, and read and written directly. UI thread only; background tasks get copies and
// hand back plain records.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "imgui.h"
#include "imgui_internal.h"

#include "launcher/content/achievements.h"
#include "launcher/options/options.h"
#include "launcher/shell/device.h"
#include "launcher/texts/language.h"
#include "launcher/texts/text_ids.h"
#include "launcher/ui/actions.h"
#include "launcher/ui/focus.h"

struct SDL_Window;
union SDL_Event;
namespace profile_store {
struct Profile;
struct Store;
}  // namespace profile_store

namespace launcher {

struct AchievementsPageState;
enum class CalibrationKind : uint8_t;
struct ControlsState;
struct DeviceStatus;
struct DlcState;
struct GameFilesState;
class IsoExtraction;
class PipelinePreparation;
struct ProfileGame;
struct ProfilesState;
struct Release;
struct SettingsPageState;
struct UpdatesState;

inline constexpr const char* kLauncherName = "Velloran Corvenna Launcher";
extern const char* const kProductVersion;   // of both programs together: what updates compare
extern const char* const kLauncherVersion;  // of this program's own file, and of what it writes for others

// What each page is stands in the table of shell/pages.cpp. Its numbers leave room for further categories of the Mods
// and the Settings.
enum class Page : int32_t {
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
  kNoPage = 22,
};
using enum Page;

// What the App asks of the frame loop.
enum class Request : int32_t { kNoRequest = 0, kStartGame = 1, kClose = 2, kCloseForNewVersion = 3 };
using enum Request;

// The buttons that the footer explains: those of launcher::ui::Action, both shoulders, and left and right.
enum class HintGlyph : int32_t {
  kA = 0,
  kB = 1,
  kX = 2,
  kY = 3,
  kPrevious = 4,
  kNext = 5,
  kView = 6,
  kShoulders = 7,
  kArrows = 8,
};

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
    bool deletes = false;  // what can't be brought back: its button is red, and the focus begins on the other one
  };

  struct Hint {
    HintGlyph glyph = HintGlyph::kA;
    const char* label = "";
  };

  struct AchievementsRead {
    std::optional<AchievementList> list;
    std::optional<TitleImage> title_image;
  };

  App(Options options, Language language);
  ~App();
  App(const App&) = delete;
  App& operator=(const App&) = delete;

  InfoSheet info_sheet;
  ConfirmSheet confirm_sheet;

  Options options;
  std::array<const char*, 895> strings{};  // the texts of the current language, by id
  Language language = kEnglish;
  Page page = kPlayPage;
  Request request = kNoRequest;
  std::wstring exe_folder;
  SDL_Window* window = nullptr;  // set by the frame loop
  bool setup_page = false;       // the game-files page replaces every other page
  bool game_running = false;
  int32_t exit_code = 0;    // the game's last
  std::string play_notice;  // a line of the Play page
  bool play_notice_error = false;
  std::chrono::steady_clock::time_point play_notice_since{};

  ImRect page_rect;          // this frame's page area, between header and footer
  Page tab_group = kNoPage;  // the tab that the page belongs to

  bool pad_input = false;                            // the last input came from the navigation gamepad
  std::unordered_map<int64_t, bool> axis_deflected;  // by gamepad id << 8 | axis
  ui::PadFamily pad_family = ui::kPadKeyboard;       // the look of the button glyphs
  const char* view_button_label = "View";
  uint32_t glyph_gamepad = 0;          // whose buttons they are, 0 for the keyboard
  bool pad_family_from_input = false;  // until then they follow the first connected gamepad

  ImGuiID first_focusable = 0;  // takes the focus when the page is entered; a page may name it
  ImGuiID default_button = 0;   // what accepting presses while the ring is hidden; a page may name it
  ImGuiID back_focus = 0;       // where the back action goes first; a page may name it
  ImGuiID header_focus = 0;     // where an upward move out of the page goes
  std::vector<ImGuiID> header_ids;
  bool focus_request = false;       // the page should focus its first focusable widget
  bool focus_request_next = false;  // the same from the next frame on
  int32_t focus_wait_frames = 0;
  bool popup_was_open = false;  // in the previous frame

  std::future<AchievementsRead> achievements_read;
  std::optional<AchievementList> achievements;
  std::vector<ui::Texture*> achievement_icons;  // by achievement, made when first shown
  bool achievements_requested = false;
  bool achievements_reread = false;  // read again when the running read is done
  ui::Texture* title_texture = nullptr;
  std::vector<uint8_t> title_image;    // the title art's file, for the profile store
  bool cache_refresh_offered = false;  // only the first read may run the game for its title art

  bool preparing_pipelines = false;      // their screen replaces the pages
  bool pipelines_just_prepared = false;  // the next start goes ahead
  bool profiles_loaded = false;

 private:
  struct Records;
  std::unique_ptr<Records> records_;  // what the references below refer to

 public:
  SettingsPageState& settings_page;           // settings/page_state.h
  AchievementsPageState& achievements_page;   // pages/achievements_page.h
  GameFilesState& game_files;                 // pages/game_files_page.h
  ControlsState& controls;                    // controls/controls.h
  DlcState& dlc;                              // content/dlc.h
  UpdatesState& updates;                      // updates/updates.h
  ProfilesState& profiles;                    // profiles/profiles.h
  profile_store::Store& store;                // profile_store/store.h
  IsoExtraction& iso_extraction;              // content/iso_extraction.h
  PipelinePreparation& pipeline_preparation;  // content/pipeline_preparation.h

  // ---- The frame: shell/frame.cpp, shell/events.cpp ----

  void Draw(ImVec2 display_size);
  bool HandleEvent(const SDL_Event& event);  // true: Dear ImGui doesn't get it
  void SetPage(Page new_page, bool take_focus);
  static const char* PageName(Page page);  // English, for the log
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
  void SetLanguage(Language new_language);
  const Release* AvailableUpdate() const;
  std::string RelaunchArgument() const;
  bool MayStartGame();      // and wants to: the one place that decides it
  bool MayRestart() const;  // for a new version
  void OnGameStarted();
  void OnGameExited(int32_t code);
  void ShowNotice(std::string text, bool is_error);  // on the Play page, in the place of what it has told so far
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
  Page ParentPage() const;
  bool NavigateRows(std::span<const ui::RowIds> rows);
  std::vector<Hint> FooterHints() const;
  void DrawHints(const ImRect& rect, std::span<const Hint> hints);

  // ---- Sheets: shell/sheets.cpp ----

  void ShowInfo(std::string title, std::string text, std::string note, std::vector<std::string> lines);
  void DrawInfoSheet(ImVec2 display_size);
  void Ask(std::string title, std::string text, std::string action_label, std::function<void()> action);
  void AskToDelete(std::string title, std::string text, std::string action_label, std::function<void()> action);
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

  // ---- The Controls page's panels: each draws at a position and returns its height ----

  float KeyboardPage(ImVec2 position, float width);
  float ControllerPanel(ImVec2 position, float width, uint32_t joystick, int32_t gamepad_type, int32_t joystick_type);
  float SongBindRows(ImVec2 position, float width, uint32_t joystick, int32_t gamepad_type);
  float CalibrationRow(ImVec2 position, float width, uint32_t joystick, int32_t joystick_type, CalibrationKind kind);
  float MicrophonesPage(ImVec2 position, float width);
  float PartRow(ImVec2 position, float width, const std::string& device_key);  // guitar, drums or vocals
  // A row that opens a list of choices: returns the one that the player has picked anew, else -1.
  int32_t ChoiceRow(const char* id, ImVec2 position, float width, std::string_view label,
                    std::span<const std::string> choices, int32_t current);
  void ChoiceList();  // the open one, above everything else

  // ---- Devices: controls/device_keys.cpp, controls/microphones.h ----

  // What a connected controller is called in the options; the keyboard is "keyboard".
  const std::string& DeviceKey(uint32_t joystick);
  bool IsDeviceGamepad(std::string_view device_key) const;  // it sings: its player needs it for the menus only
  bool IsDeviceDrumKit(std::string_view device_key) const;
  DeviceStatus MicrophoneStatus() const;
  std::string SingersText();
  void UpdateMicMeter();
  void StopMicMeter();

  // ---- Assigning keys and buttons: controls/key_capture.h, controls/controller_capture.h ----

  void CancelCapture();                               // every kind
  bool CaptureKeyForBinding(const SDL_Event& event);  // true: the event is used up
  void BeginKeyCapture(int32_t slot, int32_t alternative);
  void AssignCapturedKey(const std::string& key);
  std::string HeldModifierPrefix() const;
  bool CaptureControllerInput(const SDL_Event& event);  // true: the event is used up
  void AssignRemapButton(int32_t button);
  void AssignSongBind(const std::string& control);

  KeyLists& KeyboardBindings();  // of what the keyboard plays now
  const KeyLists& KeyboardBindings() const;
  std::string BindingLabel(int32_t slot) const;
  std::string DebugKeyClashes() const;

  // ---- Game files, content and pipelines ----

  void PollDlc();
  void SetDlcFolder(const std::string& path);
  void StartIsoCheck(const std::string& path);
  void PollGameFiles();
  std::string FormatGigabytes(uint64_t bytes) const;
  bool PreparePipelinesFirst(const std::wstring& game_arguments);  // true: don't start the game yet

  // ---- Profiles: profiles/profiles.h ----

  void LoadProfiles();
  void PollProfiles();
  void RegisterThisGame();
  void OpenProfileCreation();
  void CheckMigration();
  void SwitchProfile(const profile_store::Profile& profile);
  void EditProfile();
  void NewProfile();
  void LoadProfileGames();
  void PollProfileGames();
  void OpenGameLauncher(const ProfileGame& game);
  void StartPlayTime();
  void CountPlayTime();
  void EndPlayTime();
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
