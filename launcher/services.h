// What the shell uses of the launcher's other subsystems: controllers, game files and content, updates and profiles.
// Each comes with the state that its pages keep in the App, as far as the shell reads it. services.cpp answers plainly
// for those that are not built yet.
#pragma once

#include <chrono>
#include <cstdint>
#include <future>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "launcher/content/achievements.h"
#include "launcher/content/disc_image.h"
#include "launcher/content/iso_extraction.h"
#include "launcher/content/pipeline_preparation.h"
#include "launcher/shell/device.h"
#include "profile_store/store.h"

struct ImVec2;
struct SDL_AudioStream;

namespace launcher {

// ---- Controllers and input ----

struct ControlsState {
  int32_t key_slot = -1;     // the keyboard control whose key is being assigned
  int32_t remap_slot = -1;   // the controller button being assigned
  int32_t song_action = -1;  // the song action or stick being assigned
  int32_t calibration = 0;   // 0 none, 1 and 2 listening to the controller, 3 done, 4 failed
  bool wait_for_release = false;  // the press that ended an assignment must not act on the page as well
  bool focus_pending = false;
  bool row_changes_value = false;  // the focused row, for the footer
  std::chrono::steady_clock::time_point notice_until{};
  SDL_AudioStream* microphone = nullptr;  // of the level meter, null when closed
  int32_t microphone_frame = 0;           // Dear ImGui's frame that last drew the meter

  bool Assigning() const { return key_slot >= 0 || remap_slot >= 0 || song_action >= 0; }
  // Input belongs to the assignment or calibration, not to the pages.
  bool Capturing() const { return Assigning() || calibration == 1 || calibration == 2; }
};

enum class GameInput : int32_t { kUntried = 0, kUsable = 1, kMissing = 2, kInstalling = 3 };

void ApplyControllerSetup();
void CloseControllers();
std::string DescribeControllers();  // one line for the log
// True once, when GameInput's installer has ended.
bool PollGameInputInstaller(bool& success);
void RestartGameInput();
void UpdateGameInputRawHint();  // before the gamepad subsystem starts
GameInput GameInputState();
bool IsGameInputTwin(uint32_t joystick);  // a second view of a device that SDL lists already
// SDL's gamepads without the twins; freed with SDL_free. Null when there are none.
uint32_t* ListGamepads(int32_t& count);
void UseGamepadForNavigation(uint32_t joystick);
bool IsNavigationGamepad(uint32_t joystick);

// ---- Game files, content, achievements and pipelines ----

// Where a file dialog, which answers on a thread of its own, leaves the chosen path.
struct DialogResult {
  std::mutex mutex;
  std::optional<std::string> path;
};

struct ExtractionRate {
  std::chrono::steady_clock::time_point sampled{};  // when `bytes` were done; none before the first sample
  uint64_t bytes = 0;
  double bytes_per_second = 0;  // smoothed; 0: not known yet
};

struct GameFilesState {
  int32_t step = 0;  // 0 welcome, 1 disc image, 2 installation, 3 ready
  bool focus_pending = true;  // the step's default button takes the focus
  std::string image_name;     // of the image being checked
  std::future<IsoCheck> check;
  std::optional<IsoCheck> last_check;
  std::string install_error;
  ExtractionRate rate;
  std::shared_ptr<DialogResult> dialog = std::make_shared<DialogResult>();
};

struct AchievementsPageState {
  int32_t filter = 0;  // 0 all, 1 unlocked, 2 locked
  size_t selected = 0;
  std::set<uint32_t> revealed;  // ids of secrets that the player looked at, until the launcher closes
};

struct DlcLibrary {};
struct InstalledDlc {};
struct FreedDlc {};

struct DlcState {
  std::future<DlcLibrary> library_task;
  std::future<std::vector<InstalledDlc>> installed_task;
  std::future<FreedDlc> free_task;  // removes extracted copies
  bool free_requested = false;      // its dialog is open
  int32_t focus_kind = 0;  // 0 nothing special, 1 a folder group, 2 a package, 3 a package that can be removed
  bool focus_all_on = false;  // every package of the focused group is on
  std::shared_ptr<DialogResult> dialog = std::make_shared<DialogResult>();
};

// ---- Updates ----

struct Version {
  int32_t major = 0, minor = 0, patch = 0;
  bool valid = false;
  bool has_prerelease = false;
  std::string prerelease;
};

struct Release {
  std::string tag;
  Version version;
  std::string name;
  std::string notes;
  std::string published;
  std::string page_url;
  std::string archive_name;
  std::string archive_url;
  uint64_t archive_size = 0;
  std::string sha256;
  std::string checksum_url;
  bool is_prerelease = false;
};

struct UpdateCheck {
  bool ok = false;
  bool rate_limited = false;
  std::string error;
  std::vector<Release> releases;  // newest first

  const Release* NewestRelease(const Version& running, bool prereleases) const;
};

class Update {
 public:
  enum State : int32_t { kIdle, kDownloading, kVerifying, kInstalling, kDone, kFailed, kCancelled };
  struct Progress {
    State state = kIdle;
    uint64_t received = 0;
    uint64_t total = 0;
  };
  Progress Snapshot() const { return {}; }
};

Version ParseVersion(std::string_view text);
UpdateCheck FetchReleases(const std::string& address);  // blocks; failure is in the result
void RemoveUpdateLeftovers(const std::wstring& exe_folder);

// ---- Profile pages ----

struct ProfileGame {
  uint32_t title_id = 0;
  bool is_this_game = false;
  int64_t seconds = 0;      // played
  int64_t last_played = 0;  // seconds since 1970, 0 = never
  ui::Texture* icon_texture = nullptr;
};

struct ProfileGamesRead {
  std::vector<ProfileGame> games;
  std::map<std::string, int32_t> scores;  // unlocked gamerscore by profile id
};

struct ProfilesState {
  int32_t popup = 0;           // 0 closed, 1 creating a profile, 2 choosing between two sets of data
  bool first_profile = false;  // the creation can't be cancelled
  int32_t section = 0;         // of the Profile page: 0 Summary, 1 My games
  int32_t edit_return_page = 18;
  std::string edited;    // id, empty while a new profile is created
  std::string selected;  // id of the profile chosen on the Profiles page
  std::vector<ProfileGame> games;  // of the current profile
  std::map<std::string, int32_t> scores;
  std::future<ProfileGamesRead> games_read;
  bool games_reread = false;  // read again when the running read is done
  std::shared_ptr<DialogResult> photo_dialog = std::make_shared<DialogResult>();
};

void DrawAvatar(const ImVec2& position, float size, std::string_view avatar, ui::Texture* photo, int32_t color);

}  // namespace launcher
