// The players' profiles, from the first one to the last: who plays, whose saves are whose, and what their pages do.
#include "launcher/profiles/profiles.h"
#include "files/texts.h"

#include <windows.h>

#include <dlgs.h>

#include <algorithm>
#include <chrono>

#include "files/file_handle.h"
#include "launcher/content/disc_image.h"
#include "launcher/pages/play_page.h"
#include "launcher/profiles/avatars.h"
#include "launcher/profiles/time_texts.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "profile_store/history.h"
#include "tests/launcher/app_test.h"
#include "tests/launcher/drawn_text.h"
#include "tests/support/eventually.h"

using namespace launcher;
using profile_store::Profile;

namespace {

// Relative on purpose: the tests append the same path to the installation's user data and to a
// profile's folder, so that a copied save is found under the same name on both sides.
constexpr char kSave[] = "B13EBABEBABEBABE/5C2E7A19/save.dat";
constexpr char kGame[] = "games/5C2E7A19/game.toml";

// The system's dialog has a thread of its own.
void ChooseInDialog(const std::filesystem::path& file) {
  HWND dialog = nullptr;
  const auto is_ours = [&] {
    DWORD process = 0;
    GetWindowThreadProcessId(dialog, &process);
    return process == GetCurrentProcessId() && IsWindowVisible(dialog);
  };
  ASSERT_TRUE(Eventually([&] {
    // The last window found is where the next search goes on from. After a full round without
    // success it is null again, so the next try begins at the top of the list.
    do dialog = FindWindowExW(nullptr, dialog, L"#32770", nullptr);
    while (dialog && !is_ours());
    return dialog != nullptr;
  }));
  // The name and OK are sent anew on each try until the window is gone, so it doesn't matter if
  // the first ones come before the dialog can take them.
  ASSERT_TRUE(Eventually([&] {
    SetDlgItemTextW(dialog, cmb13, file.c_str());
    SendMessageW(dialog, WM_COMMAND, IDOK, 0);
    return !IsWindow(dialog);
  }));
}

// Tests write files below store_ and user_data_ first and then call Load, which reads them as a
// starting launcher would. Files changed later are noticed only when the launcher reads them
// again, and several tests rest on that difference between disk and memory.
class ProfilesTest : public AppTest {
 protected:
  void SetUp() override {
    // Set before the base class sets anything up, so that whatever it makes already finds this
    // test's store and not the one of the user who runs the tests.
    SetEnvironmentVariableW(L"WEXMOTH_RECOMPS_DIR", store_.c_str());
    AppTest::SetUp();
  }
  void TearDown() override {
    // Nothing may still be being read when the app goes, and its textures have to be released
    // while it still exists. Hence this order.
    Settle();
    app_->ReleaseTextures();
    app_.reset();
  }

  // The id is the folder's name and the player's name at once, so tests can look for either. The
  // value of last_used is the same for everybody; only created sets the players apart.
  void AddProfile(const std::string& id, int created, const std::string& more = "") {
    WriteBytes(store_ / "profiles" / id / "profile.toml",
               "name = \"" + id + "\"\ncreated = " + std::to_string(created) + "\nlast_used = 5\n" + more);
  }
  // Changes the file alone. An app that has already loaded keeps its own idea of who plays until
  // it reads the store again.
  void SetCurrent(const std::string& id) {
    WriteBytes(store_ / "store.toml", "schema = 1\ncurrent = \"" + id + "\"\n");
  }
  // Anna plays; Ben could.
  void AddTwoProfiles() {
    AddProfile("Anna", 1);
    AddProfile("Ben", 2);
    SetCurrent("Anna");
  }
  void Load() {
    app_->LoadProfiles();
    Settle();
  }
  // Until nothing is read any more.
  void Settle() {
    // A frame is drawn on each try because results are taken over while frames run; waiting alone
    // would never end. Files that were held by someone are also tried again here, which is why
    // tests call this after letting go of a handle.
    ASSERT_TRUE(Eventually([&] {
      Frames(1);
      return !app_->profiles.games_read.valid() && !app_->achievements_read.valid();
    }));
  }
  // Reads the disk and not the app's memory, so a test sees whether something was really written.
  std::string Stored() const { return ReadBytes(store_ / "store.toml"); }
  std::filesystem::path FolderOf(const std::string& id) const { return store_ / "profiles" / id; }
  void Open(Page page) {
    // Says that a controller is in use before the page is set, so the page opens with a focused
    // widget that the next press can reach.
    app_->pad_input = true;
    app_->SetPage(page, true);
    Frames(5);
  }
  // With the pad, from wherever the focus is.
  void PressOn(const char* widget, ImGuiWindow* window = nullptr) {
    // The id is worked out as Dear ImGui does it for a widget directly in a window: the label
    // hashed with the window's id as the seed. The focus needs a few frames to arrive before the
    // press can land on the widget.
    ui::RequestFocus(ImHashStr(widget, 0, window ? window->ID : ImGui::FindWindowByName("##launcher")->ID), true);
    Frames(3);
    Press(ImGuiKey_GamepadFaceDown);
  }
  // The popup must have been drawn by now. Without such a window PressOn would get null and look
  // for the widget in the launcher's own window.
  void PressOnPopup(const char* widget) { PressOn(widget, ImGui::FindWindowByName("##profiles")); }

  const std::filesystem::path store_ = folder_ / "store";
  const std::filesystem::path user_data_ = folder_ / "userdata";
};

// ---- Time ----

TEST(PlayTime, CountsWholeSecondsAndEachRunOnce) {
  TemporaryFolder folder;
  // Plays one run of the given length and returns the seconds and sessions it left on disk. The
  // games folder is removed first, as the times of earlier runs would be added otherwise.
  const auto play = [&](double length) {
    std::filesystem::remove_all(folder / "games");
    // Ten million ticks make a second. The start is an odd number and not zero, so that only
    // differences between times can give the right result.
    constexpr uint64_t kStart = 777, kSecond = 10000000;
    const auto at = [&](double seconds) { return kStart + static_cast<uint64_t>(seconds * kSecond); };
    PlayTimeCount count;
    count.Start(folder.path(), kStart);
    // Four counts a second, as from a running game. A quarter is exact in binary, so the steps add
    // up without drifting. The second clock gets whole seconds only.
    for (double time = 0; time < length; time += 0.25) count.Count(at(time), 1000000 + static_cast<int64_t>(time));
    count.End(at(length), 1000000 + static_cast<int64_t>(length));
    const auto played = profile_store::ReadTimePlayed(profile_store::TimePlayedFile(folder.path(), kTitleId));
    return std::pair(played.seconds, played.sessions);
  };
  // Under ten seconds nothing is kept, not even the session. From ten on the run counts in full,
  // and a started second is dropped: 130.5 gives 130, still as one session however often it was
  // counted.
  EXPECT_EQ(play(9.9), std::pair(int64_t{0}, 0));
  EXPECT_EQ(play(10), std::pair(int64_t{10}, 1));
  EXPECT_EQ(play(130.5), std::pair(int64_t{130}, 1));
}

TEST(PlayTime, StreaksAndWeeks) {
  const int64_t today = *LocalDay(1766232000);  // noon of Saturday, 20 December 2025, wherever noon is
  // Writes a day as the files name it, such as 2025-12-19 for one day ago. The numbers aren't
  // padded, which is enough here because the days used lie in the middle of December and have two
  // digits.
  const auto date = [&](int64_t days_ago) {
    const std::chrono::year_month_day day{std::chrono::sys_days(std::chrono::days(today - days_ago))};
    return std::to_string(int(day.year())) + "-" + std::to_string(unsigned(day.month())) + "-" +
           std::to_string(unsigned(day.day()));
  };
  // Gives each of the days a minute of play in a single game and returns the current streak and
  // the longest one.
  const auto streaks = [&](std::vector<int64_t> days_ago) {
    profile_store::TimePlayed game;
    for (const int64_t days : days_ago) game.days[date(days)] = 60;
    const profile_store::TimePlayed* const games[] = {&game};
    const PlayStatistics statistics = StatisticsOf(games, today);
    return std::pair(statistics.current_streak, statistics.longest_streak);
  };
  // A streak isn't broken while today is still unplayed: yesterday and the day before make 2. With
  // the last play three days ago the current one is 0, but the longest stays 1.
  EXPECT_EQ(streaks({1, 2}), std::pair(2, 2));
  EXPECT_EQ(streaks({0, 1, 2}), std::pair(3, 3));
  EXPECT_EQ(streaks({3}), std::pair(0, 1));
  EXPECT_EQ(streaks({0, 5, 6, 7}), std::pair(1, 3));
  EXPECT_EQ(streaks({}), std::pair(0, 0));

  profile_store::TimePlayed first{.seconds = 700}, second{.seconds = 600};
  // Besides real days there is a key that is no date, one from before 1970 and a negative time.
  // None of them may disturb the sums.
  first.days = {{date(0), 600}, {date(5), 100}, {date(6), 50}, {"some day", 9}, {"1969-01-01", 9}};
  second.days = {{date(0), 600}, {date(1), -5}};
  const profile_store::TimePlayed* const games[] = {&first, &second};
  const PlayStatistics statistics = StatisticsOf(games, today);
  // The week starts on Monday, so Saturday is index 5: both games' 600 seconds make 1200. Five
  // days ago is Monday with 100; six days ago is the Sunday before and falls out. Together that is
  // 1300.
  EXPECT_EQ(statistics.week_seconds, (std::array<int64_t, 7>{100, 0, 0, 0, 0, 1200, 0}));
  EXPECT_EQ(statistics.weekday, 5);
  EXPECT_EQ(statistics.week_total, 1300);
  EXPECT_EQ(statistics.games_played, 2);
}

TEST(PlayTime, InWords) {
  const Strings& english = StringsFor(kEnglish);
  // Less than a minute shows as one, but nothing and negative times as 0 h. Minutes are cut off,
  // hours rounded: 35819 seconds are 9.9497 hours and give 9.9, while 35820 are 9.95 and give 10.
  // From ten hours on there are no tenths, so 10.5 becomes 11.
  const std::pair<int64_t, const char*> durations[] = {{-5, "0 h"},      {0, "0 h"},      {59, "1 min"},
                                                       {3599, "59 min"}, {3600, "1 h"},   {5400, "1.5 h"},
                                                       {35819, "9.9 h"}, {35820, "10 h"}, {37800, "11 h"}};
  for (const auto& [seconds, text] : durations) EXPECT_EQ(DurationText(english, seconds), text);
  EXPECT_EQ(DurationText(StringsFor(kGerman), 5400), "1,5 h");

  const int64_t now = std::time(nullptr), day = 86400;
  const auto words = [&](int64_t time) { return DayText(english, kEnglish, time, now); };
  EXPECT_EQ(words(now), "today");
  // A time in the future, as after a clock was set back, counts as today.
  EXPECT_EQ(words(now + 2 * day), "today");
  EXPECT_EQ(words(now - day), "yesterday");
  // Which date it is depends on the day the test runs, so only the length is compared. It also
  // shows that day and month always have two digits.
  EXPECT_EQ(words(now - 40 * day).size(), strlen("12/25/2026"));
  // Zero means that there is no time, not the first day of 1970.
  EXPECT_EQ(words(0), "never");
  EXPECT_EQ(words(INT64_MAX), "");  // no calendar goes so far
  EXPECT_EQ(UnixTimeOf(1), 0);
}

// ---- Who plays ----

TEST_F(ProfilesTest, TheFirstProfileTakesTheOldSavesOver) {
  // Saves in the installation and no profile in the store: this is what a player has who comes
  // from a time without profiles.
  WriteBytes(user_data_ / kSave, "old");
  Load();
  ProfilesState& state = app_->profiles;
  ASSERT_EQ(state.popup, ProfilesPopupState::kCreating);
  EXPECT_LE(files::Utf8Length(state.creation.name), 15u);
  Frames(3);
  Press(ImGuiKey_GamepadFaceDown);  // ends the typing, which has begun by itself
  EXPECT_EQ(ui::FocusedItem(), ImHashStr("##create_profile", 0, ImGui::FindWindowByName("##profiles")->ID));
  // None of these three may close the popup or start the game, since there is nobody yet whose
  // saves could be used.
  Press(ImGuiKey_Escape);
  Press(ImGuiKey_GamepadFaceRight);
  Press(ImGuiKey_GamepadStart);
  EXPECT_EQ(state.popup, ProfilesPopupState::kCreating);
  EXPECT_EQ(app_->request, kNoRequest);

  // Spaces alone are no name: the popup stays open and no profile is made.
  state.creation.name = "   ";
  PressOnPopup("##create_profile");
  EXPECT_EQ(state.popup, ProfilesPopupState::kCreating);
  state.creation.name.clear();
  Frames(2);
  Click({488, 393});  // on the owl
  // The text arrives in the name field although the last click was on a picture. The spaces around
  // it are dropped when the profile is made, as the name compared below shows.
  ImGui::GetIO().AddInputCharactersUTF8("  Rook ");
  Frames(2);
  // The first Enter ends the typing and moves the focus to the button, the second presses it.
  for (int press = 0; press < 2; ++press) Press(ImGuiKey_Enter);
  EXPECT_EQ(state.popup, ProfilesPopupState::kClosed);
  Settle();
  ASSERT_NE(app_->store.Current(), nullptr);
  const Profile& profile = *app_->store.Current();
  EXPECT_EQ(profile.name, "Rook");
  EXPECT_EQ(profile.avatar, "owl");
  EXPECT_EQ(ReadBytes(profile.folder / kSave), "old");
  EXPECT_NE(Stored().find(profile.id), std::string::npos);
  EXPECT_NE(ReadBytes(store_ / kGame).find("Velloran: Corvenna"), std::string::npos);
  EXPECT_EQ(app_->play_notice, "Your Velloran: Corvenna saves are in your profile now.");
  EXPECT_FALSE(app_->play_notice_error);
  ASSERT_EQ(state.games.size(), 1u);
  EXPECT_TRUE(state.games[0].is_this_game);
  Frames(3);
  Press(ImGuiKey_Enter);  // and now it is played
  // Takes the request back at once, so that the second half of the test doesn't go on with a game
  // waiting to start.
  EXPECT_EQ(std::exchange(app_->request, kNoRequest), kStartGame);

  // The second player starts with nothing.
  Press(ImGuiKey_GamepadDpadDown);  // Dear ImGui takes the next letters for a controller's, unless told otherwise
  app_->pad_input = true;
  app_->NewProfile();
  Frames(5);
  Press(ImGuiKey_GamepadFaceDown);               // ends nothing while there is no name
  ImGui::GetIO().AddInputCharactersUTF8("Sec");  // typing has begun by itself here, too
  Frames(2);
  Click({608, 343});  // and goes on behind a picture
  ImGui::GetIO().AddInputCharactersUTF8("ond");
  Frames(2);
  Press(ImGuiKey_GamepadDpadUp);  // leads to no tab
  for (int press = 0; press < 2; ++press) Press(ImGuiKey_Enter);
  Settle();
  EXPECT_EQ(app_->store.Current()->name, "Second");
  EXPECT_EQ(app_->page, kProfilesPage);
  EXPECT_EQ(state.selected, app_->store.current);
  // The installation's saves went to the first profile and may not be handed out a second time.
  EXPECT_FALSE(std::filesystem::exists(app_->store.Current()->folder / kSave));
}

TEST_F(ProfilesTest, AControllerEditsWhoPlaysAsTheFooterSays) {
  AddTwoProfiles();
  // Ben is second in the row. The page has to open with him selected, because the edit button
  // works only for the one who plays.
  SetCurrent("Ben");
  Load();
  Open(kProfilesPage);
  Press(ImGuiKey_GamepadFaceLeft);
  ASSERT_EQ(app_->page, kProfileEditPage);
  for (int press = 0; press < 2; ++press) Press(ImGuiKey_GamepadFaceDown);  // to the button, and saved
  EXPECT_EQ(app_->page, kProfilesPage);
}

TEST_F(ProfilesTest, WhereBothSidesHaveSavesThePlayerChooses) {
  AddTwoProfiles();
  // The order matters: keeping the profile's saves makes no backup, and the backups folder isn't
  // removed between the rounds. The other way round the check at the end would find the folder of
  // the round before.
  for (const bool keep_profile : {true, false}) {
    WriteBytes(user_data_ / kSave, "installation");
    WriteBytes(FolderOf("Anna") / kSave, "profile");
    // This file notes that the question has been answered. Without it, the next load asks again.
    std::filesystem::remove(user_data_ / "profile_migration.toml");
    Load();
    ASSERT_EQ(app_->profiles.popup, ProfilesPopupState::kChoosingData);
    // Escape is no answer; the popup has to be there still for the button pressed next.
    Press(ImGuiKey_Escape);
    PressOnPopup(keep_profile ? "##keep_profile" : "##keep_installation");
    EXPECT_EQ(app_->profiles.popup, ProfilesPopupState::kClosed);
    EXPECT_EQ(ReadBytes(FolderOf("Anna") / kSave), keep_profile ? "profile" : "installation");
    EXPECT_EQ(std::filesystem::exists(store_ / "backups"), !keep_profile);
  }

  // On a full disk the answer can't be noted. The game can be played all the same.
  std::filesystem::remove(user_data_ / "profile_migration.toml");
  // A folder with something in it, in the place of the temporary file, makes writing the note fail
  // just as a full disk would.
  std::filesystem::create_directories(user_data_ / "profile_migration.toml.tmp" / "in the way");
  WriteBytes(FolderOf("Ben") / kSave, "Ben's");
  Load();
  PressOnPopup("##keep_profile");
  // A start is refused while a notice has only just appeared. Moving its time back by a second
  // saves the test the waiting.
  app_->play_notice_since -= std::chrono::seconds(1);
  app_->profiles_loaded = true;
  app_->request = kStartGame;
  EXPECT_TRUE(app_->MayStartGame());
  app_->SwitchProfile(*app_->store.Find("Ben"));  // who hasn't been asked
  EXPECT_EQ(app_->profiles.popup, ProfilesPopupState::kChoosingData);
  Frames(3);
  PressOnPopup("##keep_installation");
  // The answers are remembered for each profile while the launcher runs, though the file couldn't
  // be written. Going back and forth asks neither of them again.
  for (const char* name : {"Anna", "Ben"}) {  // both have answered
    app_->SwitchProfile(*app_->store.Find(name));
    EXPECT_EQ(app_->profiles.popup, ProfilesPopupState::kClosed);
  }
  std::filesystem::remove_all(user_data_ / "profile_migration.toml.tmp");
  // Asking to start tries once more to write the note, and this time the file appears.
  EXPECT_TRUE(app_->MayStartGame());  // and with room again the answer holds
  EXPECT_TRUE(std::filesystem::exists(user_data_ / "profile_migration.toml"));
}

TEST_F(ProfilesTest, ANewerStoreIsOnlyLookedAt) {
  AddTwoProfiles();
  // A higher schema than the launcher writes. Everything below that would change the store has to
  // be refused, and at the end the file must be the same byte for byte.
  WriteBytes(store_ / "store.toml", "schema = 2\ncurrent = \"Ben\"\n");
  WriteBytes(user_data_ / kSave, "old");
  Load();
  EXPECT_EQ(app_->profiles.popup, ProfilesPopupState::kClosed);
  EXPECT_TRUE(app_->play_notice_error);
  EXPECT_EQ(app_->play_notice, StringsFor(kEnglish)[text::kProfilesNewer]);
  app_->SwitchProfile(*app_->store.Find("Anna"));
  app_->NewProfile();
  app_->EditProfile();
  Open(kProfilesPage);
  EXPECT_EQ(app_->store.current, "Ben");
  EXPECT_EQ(app_->page, kProfilesPage);
  EXPECT_EQ(Stored(), "schema = 2\ncurrent = \"Ben\"\n");
  EXPECT_FALSE(std::filesystem::exists(store_ / "games"));
  EXPECT_FALSE(std::filesystem::exists(FolderOf("Ben") / kSave));
}

TEST_F(ProfilesTest, ALostOrDamagedStoreFileIsWrittenAnew) {
  // With a single profile there is no doubt who plays, so the missing file is written without
  // asking.
  AddProfile("Anna", 1);
  Load();
  EXPECT_NE(Stored().find("\"Anna\""), std::string::npos);
  EXPECT_TRUE(std::filesystem::exists(store_ / kGame));

  // With several players a damaged file no longer tells who plays: they do.
  AddProfile("Ben", 2);
  // Cut off in the middle of the name. Loading leaves it as it is, because writing a guess would
  // make it look like the player's own choice.
  WriteBytes(store_ / "store.toml", "current = \"Be");
  Load();
  EXPECT_EQ(Stored(), "current = \"Be");
  ASSERT_EQ(app_->page, kProfilesPage);
  Open(kPlayPage);
  // An attempt to play leads to the page where the player can choose, and the request is dropped,
  // so the game doesn't start by itself afterwards.
  Press(ImGuiKey_GamepadStart);
  EXPECT_FALSE(app_->MayStartGame());
  EXPECT_EQ(app_->request, kNoRequest);
  ASSERT_EQ(app_->page, kProfilesPage);
  Open(kProfilesPage);
  Press(ImGuiKey_GamepadFaceDown);  // on the first one
  EXPECT_NE(Stored().find("\"Anna\""), std::string::npos);
  EXPECT_FALSE(app_->store.guessed);
}

TEST_F(ProfilesTest, AStoreFileThatIsHeldIsReadOnceItCanBe) {
  AddTwoProfiles();
  SetCurrent("Ben");
  {
    // A share mode of 0 lets nobody else open the file while this handle lives. The block's end
    // closes it.
    const files::FileHandle backup(store_ / "store.toml", GENERIC_READ, 0, OPEN_EXISTING);
    Load();
    EXPECT_EQ(app_->store.Current(), nullptr) << "nobody can tell who plays";
    EXPECT_TRUE(app_->play_notice_error);
    app_->request = kStartGame;
    EXPECT_FALSE(app_->MayStartGame()) << "it would play without his saves";
  }
  // No second Load: the launcher tries by itself as long as the file couldn't be read, then clears
  // the notice and makes up for the rest of the loading.
  Settle();
  ASSERT_NE(app_->store.Current(), nullptr);
  EXPECT_EQ(app_->store.Current()->name, "Ben");
  EXPECT_EQ(app_->play_notice, "");
  EXPECT_TRUE(std::filesystem::exists(store_ / kGame));
}

// The game reads them anew, and would start without the player's saves, or with another one's.
TEST_F(ProfilesTest, PlaySeesWhatHasBecomeOfTheProfiles) {
  AddTwoProfiles();
  Load();
  // Starts from another page, so that it shows where a refusal leads. The request is taken back
  // afterwards, for the next call to begin without one.
  const auto play = [&] {
    Open(kDlcPage);
    app_->request = kStartGame;
    const bool starts = app_->MayStartGame();
    app_->request = kNoRequest;
    return starts;
  };
  for (const auto& file : {FolderOf("Anna") / "profile.toml", store_ / "store.toml"}) {
    {
      const files::FileHandle backup(file, GENERIC_READ, 0, OPEN_EXISTING);
      // A crash has a notice of its own. The one about the file in use must come before it, as it
      // is what keeps the game from starting.
      app_->exit_code = 99;  // the game has crashed before
      for (int press = 0; press < 2; ++press) {
        EXPECT_FALSE(play()) << file;
        EXPECT_EQ(CurrentNotice(*app_).text, app_->play_notice);
        EXPECT_EQ(app_->page, kPlayPage);
        EXPECT_EQ(app_->play_notice, file.filename().string() + " is in use: close the game and try again");
      }
    }
    Settle();
    EXPECT_TRUE(play()) << file;
    EXPECT_EQ(app_->store.current, "Anna");
    EXPECT_EQ(app_->play_notice, "");
  }

  // Anna's profile can't be read any more, so Ben is only a guess. The player is asked to confirm
  // him instead of starting with his saves unawares.
  WriteBytes(FolderOf("Anna") / "profile.toml", "name = \"An");
  EXPECT_FALSE(play());
  EXPECT_EQ(app_->page, kProfilesPage);
  EXPECT_TRUE(app_->store.guessed);
  AddProfile("Anna", 1);
  Load();
  std::filesystem::remove_all(FolderOf("Anna"));
  // The first attempt finds Anna gone, moves on to Ben and shows the profiles. Only the next one
  // starts, when the player has been able to see who plays now.
  EXPECT_FALSE(play());
  EXPECT_EQ(app_->page, kProfilesPage);
  EXPECT_EQ(app_->store.current, "Ben");
  EXPECT_TRUE(play());
}

// Whoever misses their profile would make a new one.
TEST_F(ProfilesTest, AProfileThatIsHeldIsNotTakenForLost) {
  AddProfile("Anna", 1);
  SetCurrent("Anna");
  const auto hold = [](const std::filesystem::path& file) {
    return files::FileHandle(file, GENERIC_READ, 0, OPEN_EXISTING);
  };
  const struct {
    bool alone;
    bool with_store;
  } cases[] = {{true, false}, {true, true}, {false, false}};
  // Ben is never removed again, so the cases in which Anna is alone have to come first.
  for (const auto& [alone, with_store] : cases) {
    if (!alone) AddProfile("Ben", 2);
    {
      const files::FileHandle backup = hold(FolderOf("Anna") / "profile.toml");
      const files::FileHandle scanner = with_store ? hold(store_ / "store.toml") : files::FileHandle();
      Load();
      EXPECT_EQ(app_->profiles.popup, ProfilesPopupState::kClosed);
      // Making a profile is refused as long as one can't be read, and the play page tells why.
      // With both files held the notice names the store's.
      app_->NewProfile();
      EXPECT_EQ(app_->page, kPlayPage);
      EXPECT_EQ(app_->play_notice,
                std::string(with_store ? "store" : "profile") + ".toml is in use: close the game and try again");
      Open(kDlcPage);
      app_->request = kStartGame;
      EXPECT_FALSE(app_->MayStartGame()) << "it would play without her saves";
      EXPECT_EQ(app_->request, kNoRequest) << "it would start while the player does something else";
      EXPECT_EQ(app_->page, kPlayPage) << "there it says why";
    }
    Settle();
    ASSERT_NE(app_->store.Current(), nullptr);
    EXPECT_EQ(app_->store.Current()->name, "Anna");
    EXPECT_EQ(app_->play_notice, "");
    app_->request = kStartGame;
    EXPECT_TRUE(app_->MayStartGame());
    app_->request = kNoRequest;
  }
  // Another player's is read while this one does something.
  WriteBytes(user_data_ / kSave, "installation");
  WriteBytes(FolderOf("Anna") / kSave, "profile");
  std::filesystem::remove(user_data_ / "profile_migration.toml");
  {
    const files::FileHandle backup = hold(FolderOf("Ben") / "profile.toml");
    Load();
    EXPECT_EQ(app_->store.Current()->name, "Anna");
    ASSERT_EQ(app_->profiles.popup, ProfilesPopupState::kChoosingData);
    Frames(3);
    Press(ImGuiKey_LeftArrow);
  }
  // Taken after the handle is closed but before another frame runs, so Ben hasn't been read yet.
  // His arrival redraws the profiles and may not move the player's focus in the popup.
  const ImGuiID chosen = ui::FocusedItem();
  Settle();
  Frames(5);
  EXPECT_EQ(ui::FocusedItem(), chosen);
  PressOnPopup("##keep_profile");
  Settle();
  EXPECT_EQ(app_->profiles.popup, ProfilesPopupState::kClosed);
  EXPECT_NE(app_->store.Find("Ben"), nullptr);
}

TEST_F(ProfilesTest, AFailedSwitchIsNone) {
  AddTwoProfiles();
  Load();
  std::filesystem::remove(store_ / "store.toml");
  // A folder that isn't empty can't be replaced by a file, so writing the new choice fails. Anna
  // has to stay current in memory, too, and no reading of Ben's games may begin.
  std::filesystem::create_directories(store_ / "store.toml" / "in the way");
  app_->SwitchProfile(*app_->store.Find("Ben"));
  EXPECT_EQ(app_->store.current, "Anna");
  EXPECT_FALSE(app_->profiles.games_read.valid());
  EXPECT_EQ(app_->play_notice, "The profile could not be saved: store.toml");
  EXPECT_TRUE(app_->play_notice_error);
  Open(kProfilesPage);  // where the player looks
  // The notice's wording is checked above; here it is enough that something on the page is drawn
  // in the colour for errors.
  const auto& drawn = ImGui::FindWindowByName("##launcher")->DrawList->VtxBuffer;
  EXPECT_TRUE(std::ranges::any_of(drawn, [](const ImDrawVert& vertex) { return vertex.col == ui::colours::kDanger; }));
  std::filesystem::remove_all(store_ / "store.toml");

  // Another launcher has deleted Ben.
  SetCurrent("Anna");
  // The app still has Ben in its list. Switching finds his folder gone, takes him off the list and
  // leaves Anna as she is.
  std::filesystem::remove_all(FolderOf("Ben"));
  app_->SwitchProfile(*app_->store.Find("Ben"));
  EXPECT_EQ(app_->store.current, "Anna");
  EXPECT_FALSE(app_->store.Find("Ben"));
  EXPECT_NE(Stored().find("\"Anna\""), std::string::npos);
}

TEST_F(ProfilesTest, WhomTheLauncherShowsPlays) {
  AddTwoProfiles();
  Load();
  app_->profiles_loaded = true;
  // The launcher shows Anna all the time, so starting writes her back over whatever the file says
  // by now. Otherwise the game would read another player, or none.
  for (const char* stored : {"current = \"Ben\"", "current = \"Be"}) {  // by another launcher, or damaged
    WriteBytes(store_ / "store.toml", stored);
    app_->request = kStartGame;
    EXPECT_TRUE(app_->MayStartGame());
    EXPECT_NE(Stored().find("\"Anna\""), std::string::npos);
  }
  // With saves of the installation's own the game would use nobody's profile.
  WriteBytes(user_data_ / kSave, "played without a profile");
  // The first folder of the save's path, made as a plain file: nothing can be created below it, so
  // copying the saves fails.
  const auto in_the_way = FolderOf("Anna") / *std::filesystem::path(kSave).begin();
  WriteBytes(in_the_way, "");
  // Two quick attempts are refused because the notice is new. The third comes when it has been up
  // for a second and may start the game despite the failed copy.
  for (const bool has_read : {false, false, true}) {  // not yet with a double click
    if (has_read) app_->play_notice_since -= std::chrono::seconds(1);
    app_->request = kStartGame;
    EXPECT_EQ(app_->MayStartGame(), has_read);
    EXPECT_NE(app_->play_notice.find("could not be copied"), std::string::npos);
  }
  std::filesystem::remove(in_the_way);
  EXPECT_TRUE(app_->MayStartGame());
  EXPECT_EQ(ReadBytes(FolderOf("Anna") / kSave), "played without a profile");

  WriteBytes(user_data_ / "achievements/5C2E7A19.info.toml", "achievements = [{id = 7}, {id = 8}]");
  WriteBytes(FolderOf("Anna") / "achievements/5C2E7A19.toml", "[unlocked.7]\nfiletime = 5\n");
  // The achievements read after the game have to be those of Anna, who played. Ben has unlocked
  // none, so a count of 1 tells the two apart.
  SetCurrent("Ben");  // in another launcher, while Anna plays
  app_->OnGameExited(0);
  Settle();
  ASSERT_TRUE(app_->achievements);
  EXPECT_EQ(app_->achievements->unlocked_count, 1);
}

TEST_F(ProfilesTest, WithoutAPlaceForProfilesTheGameCanBePlayed) {
  WriteBytes(store_, "a file where the folder should be");
  Load();
  Frames(2);
  Press(ImGuiKey_Escape);  // ends the typing, which has begun by itself
  app_->profiles.creation.name = "Rook";
  Frames(2);
  PressOnPopup("##create_profile");
  ASSERT_EQ(app_->profiles.popup, ProfilesPopupState::kCreating);
  EXPECT_FALSE(app_->profiles.creation.message.empty());
  EXPECT_TRUE(app_->store.profiles.empty());
  // Going back closes the popup here, unlike at the first start, because creating a profile has
  // failed and the player would be stuck.
  Press(ImGuiKey_GamepadFaceRight);
  EXPECT_EQ(app_->profiles.popup, ProfilesPopupState::kClosed);
  EXPECT_TRUE(app_->play_notice_error);
}

// ---- Their pages ----

TEST_F(ProfilesTest, ThePadSelectsAndOnlyAcceptingSwitches) {
  AddTwoProfiles();
  Load();
  Open(kProfilesPage);
  Press(ImGuiKey_GamepadDpadRight);
  EXPECT_EQ(app_->profiles.selected, "Ben");
  EXPECT_EQ(app_->store.current, "Anna");
  Press(ImGuiKey_GamepadFaceLeft);  // only who plays can be edited
  EXPECT_EQ(app_->page, kProfilesPage);
  Press(ImGuiKey_GamepadFaceDown);
  EXPECT_EQ(app_->store.current, "Ben");
  EXPECT_NE(Stored().find("\"Ben\""), std::string::npos);
  EXPECT_FALSE(AreGamesRead(*app_) && app_->profiles.games_read.valid()) << "another player's figures";
  Press(ImGuiKey_GamepadFaceDown);
  EXPECT_EQ(app_->page, kProfilePage);
}

TEST_F(ProfilesTest, ADoubleClickChoosesAndDeletesNothing) {
  AddTwoProfiles();
  Load();
  Open(kProfilesPage);
  const auto double_click = [&](ImVec2 position) {
    for (int click = 0; click < 2; ++click) Click(position);
  };
  double_click({808, 343});  // on "Create profile": there is an avatar on the next page
  EXPECT_EQ(app_->page, kProfileEditPage);
  EXPECT_EQ(AvatarKey(app_->profiles.form.avatar), std::string("skull"));
  app_->EditProfile();
  Frames(3);
  double_click({1180, 640});  // on "Delete profile"
  Frames(12);
  // The first click only armed the deletion. This one hits the confirming button before it accepts
  // clicks, so it stays armed and both profiles are still there.
  Click({1180, 578});  // where it asks, and sooner than that is read
  EXPECT_TRUE(app_->profiles.delete_armed);
  EXPECT_EQ(app_->store.profiles.size(), 2u);
}

TEST_F(ProfilesTest, ALongRowShowsWhoPlays) {
  // More players than fit side by side, with the current one at the far end. The row has to scroll
  // to that player however the page was opened.
  for (int number = 1; number <= 9; ++number) AddProfile("Player " + std::to_string(number), number);
  SetCurrent("Player 9");
  Load();
  for (const bool with_focus : {false, true}) {  // opened with the mouse, with a key
    app_->SetPage(kProfilesPage, with_focus);
    Frames(5);
    EXPECT_TRUE(Shows({"\nCurrent profile\n"})) << with_focus;
    SendMouse({640, 400});
    // Up leads to the start of the row, down to its end, and a sideways wheel back to the start.
    // The row may not jump back to the current player while the mouse moves it.
    for (const ImVec2 wheel : {ImVec2(0, 20), ImVec2(0, -20), ImVec2(20, 0)}) {
      ImGui::GetIO().AddMouseWheelEvent(wheel.x, wheel.y);
      Frames(20);
      EXPECT_EQ(Shows({"\nPlayer 1\n"}), wheel.y >= 0) << "the player looks at the others";
    }
    SendMouse({-1000, -1000});
    app_->SetPage(kPlayPage, false);
    Frames(2);
  }
}

TEST_F(ProfilesTest, GamesLevelsAndPins) {
  AddTwoProfiles();
  std::string list, unlocked;
  // Five achievements of 33 points each, four of them unlocked: 132 of 165 points, or 80 percent.
  for (int id = 1; id <= 5; ++id) {
    list += "[[achievements]]\nid = " + std::to_string(id) + "\ngamerscore = 33\nflags = 8\nlabel = {en = \"x\"}\n";
    if (id <= 4) unlocked += "[unlocked." + std::to_string(id) + "]\nfiletime = 0\n";
  }
  const auto add_game = [&](const char* id, int seen) {
    WriteBytes(store_ / "games" / id / "game.toml",
               "name = \"" + std::string(id) + "\"\nseen = " + std::to_string(seen) + "\n");
  };
  add_game("00000001", 9);
  add_game("00000002", 5);
  add_game("00000003", 9);
  WriteBytes(folder_ / "userdata/achievements/5C2E7A19.info.toml", list);
  WriteBytes(FolderOf("Anna") / "achievements/5C2E7A19.toml", unlocked);
  WriteBytes(user_data_ / "profile_migration.toml", "profile = \"Anna\"\n");
  constexpr int64_t kNoon = 1766232000, kHour = 3600;
  profile_store::AddTimePlayed(FolderOf("Anna"), kTitleId, kNoon, kNoon + 5 * kHour / 2, true);
  profile_store::AddTimePlayed(FolderOf("Anna"), 3, kNoon, kNoon + kHour, true);
  Load();
  ProfilesState& state = app_->profiles;
  std::vector<uint32_t> order;
  for (const ProfileGame& game : state.games) order.push_back(game.game.title_id);
  // The launcher's own game comes first, then those seen last. Games 1 and 3 were seen at the same
  // time and follow in the order of their names, which here are their ids; longer play doesn't put
  // 3 ahead.
  EXPECT_EQ(order, (std::vector<uint32_t>{kTitleId, 1, 3, 2}));
  EXPECT_EQ(ScoreOf(*app_, "Anna"), 132);
  // Each level takes 100 points, beginning with level 1. Anna's 132 are therefore level 2 with 32
  // of the next 100.
  EXPECT_EQ(LevelOf(99), 1);
  EXPECT_EQ(LevelOf(100), 2);
  EXPECT_EQ(ScoreOf(*app_, "Ben"), 0);
  EXPECT_EQ(CompletionOf(state.games[0].achievement_list), 80);

  Open(kProfilePage);
  EXPECT_TRUE(
      Shows({"Level 2\n32 / 100 XP\n", "\n4 / 5 achievements\n132 / 165 G\n3.5 h in 2 games\n80 % complete\n"}));
  state.section = ProfileSection::kMyGames;
  Frames(3);
  EXPECT_TRUE(Shows({"\nVelloran: Corvenna\n2.5 h played", "\n132 / 165 G\n", "\nPlay\n", "\n00000001\n0 h played",
                     "\nNot on this PC\n", "\n00000003\n1 h played", "\n00000002\n"}));

  // Three at most; the mouse pins with the star, the pad with the whole card.
  Open(kProfileGamePage);
  // A reference to the profile in the store, so that it shows each pin as soon as it is made.
  const auto& showcase = app_->store.Current()->showcase;
  constexpr ImVec2 kFirstCard{300, 244}, kFirstStar{590, 244}, kSecondStar{1194, 244}, kThirdStar{590, 324},
      kFourthStar{1194, 324};
  Click(kFirstCard);
  EXPECT_TRUE(showcase.empty());
  for (const ImVec2& star : {kFirstStar, kSecondStar, kThirdStar, kFourthStar}) Click(star);
  EXPECT_EQ(showcase, (std::vector<std::string>{"5C2E7A19:1", "5C2E7A19:2", "5C2E7A19:3"}));
  // The mouse leaves the window first, so that it doesn't hover over a card while the pad is used.
  SendMouse({-1000, -1000});
  Open(kProfileGamePage);
  Press(ImGuiKey_GamepadFaceDown);
  EXPECT_EQ(showcase, (std::vector<std::string>{"5C2E7A19:2", "5C2E7A19:3"}));
  EXPECT_NE(ReadBytes(FolderOf("Anna") / "profile.toml").find(R"(showcase = ["5C2E7A19:2", "5C2E7A19:3"])"),
            std::string::npos);
  Press(ImGuiKey_GamepadFaceLeft);  // those that are locked: the focused one isn't among them
  // The focused achievement is hidden by the filter. Without a new focus the pad would have
  // nothing to move from.
  EXPECT_NE(ui::FocusedItem(), 0u);

  state.section = ProfileSection::kSummary;
  Open(kProfilePage);
  EXPECT_TRUE(Shows({"\nShowcase\n", "\n33 G\nx\nVelloran: Corvenna\n33 G\nx\nVelloran: Corvenna\n"}));

  // A game without a list has only the way back.
  state.selected_game = 1;
  Open(kProfileGamePage);
  Press(ImGuiKey_GamepadFaceDown);
  EXPECT_EQ(app_->page, kProfilePage);
}

TEST_F(ProfilesTest, TheEditorSavesAPhotoAndDeletesInTwoSteps) {
  AddTwoProfiles();
  WriteBytes(user_data_ / kSave, "old");
  WriteBytes(user_data_ / "profile_migration.toml", "profile = \"Anna\"\n");
  Load();
  Open(kProfilePage);
  app_->EditProfile();
  Frames(3);
  ProfileForm& form = app_->profiles.form;
  EXPECT_EQ(form.name, "Anna");
  form.motto = "Louder";
  form.name = "Annika";
  // Blocks the temporary file, so saving fails. The form keeps the player's input and shows a
  // message, and the profile in memory keeps its old name.
  std::filesystem::create_directories(FolderOf("Anna") / "profile.toml.tmp" / "in the way");
  PressOn("##save_profile");
  EXPECT_FALSE(form.message.empty());
  EXPECT_EQ(app_->store.Current()->name, "Anna");
  std::filesystem::remove_all(FolderOf("Anna") / "profile.toml.tmp");
  constexpr ImVec2 kOwl{608, 343}, kUpload{1008, 343};
  Click(kOwl);
  EXPECT_EQ(AvatarKey(form.avatar), std::string("owl"));
  const auto file = folder_ / "photo.png";
  ASSERT_TRUE(WritePng(file.wstring(), {std::vector<uint8_t>(40 * 30 * 4, 200), 40, 30}));
  Click(kUpload);
  ChooseInDialog(file);
  // The picture is taken over while frames are drawn, some time after the dialog has closed, so
  // each try draws one.
  ASSERT_TRUE(Eventually([&] { return Frames(1), form.avatar == kPhotoAvatar; }));
  PressOn("##save_profile");
  EXPECT_EQ(app_->page, kProfilePage);
  const Profile& anna = *app_->store.Find("Anna");
  EXPECT_EQ(anna.avatar, "photo");
  EXPECT_TRUE(std::filesystem::exists(FolderOf("Anna") / "avatar.png"));
  EXPECT_NE(app_->ProfilePhoto(anna), nullptr);

  // Another profile takes over: the form is about that one.
  app_->EditProfile();
  Frames(2);
  app_->SwitchProfile(*app_->store.Find("Ben"));
  Frames(2);
  EXPECT_EQ(form.name, "Ben");
  app_->SwitchProfile(*app_->store.Find("Anna"));
  Settle();

  // The first press only asks for confirmation, the second deletes. Anna's folder goes and Ben,
  // who is left, becomes the current player.
  PressOn("##delete_profile");
  EXPECT_EQ(app_->store.profiles.size(), 2u);
  PressOn("##delete_profile");
  Settle();
  ASSERT_EQ(app_->store.profiles.size(), 1u);
  EXPECT_EQ(app_->store.current, "Ben");
  EXPECT_EQ(app_->page, kProfilesPage);
  EXPECT_FALSE(std::filesystem::exists(FolderOf("Anna")));
  // Who stays keeps playing as before, not with what this installation held long ago.
  const auto starts = profile_store::FindStartupProfile(user_data_);
  ASSERT_TRUE(starts);
  EXPECT_EQ(starts->name, "Ben");
  EXPECT_FALSE(std::filesystem::exists(FolderOf("Ben") / kSave));

  app_->EditProfile();
  Frames(3);
  PressOn("##delete_profile");
  EXPECT_FALSE(app_->profiles.delete_armed) << "the only one";
}

TEST(Completion, IsAveragedOverTheGamesThatHaveAScore) {
  std::vector<ProfileGame> games(4);
  const auto set = [&](size_t index, int32_t unlocked, int32_t total) {
    games[index].achievement_list.emplace();
    games[index].achievement_list->unlocked_gamerscore = unlocked;
    games[index].achievement_list->total_gamerscore = total;
  };
  // No game has a list yet: the average is 0 and nothing is divided by zero.
  EXPECT_EQ(AverageCompletion(games), 0);
  set(0, 33, 100);
  set(1, 0, 0);
  set(2, 131, 200);  // 65.5
  // The game without points and the one without a list don't count: 33 and 65.5 make 49.25, shown
  // as 49. Rounding 65.5 to 66 beforehand would give 49.5 and could end up as 50.
  EXPECT_EQ(AverageCompletion(games), 49);
}

TEST(Avatars, KeysRingsAndColours) {
  EXPECT_EQ(AvatarKey(AvatarIndex("skull")), std::string("skull"));
  EXPECT_EQ(AvatarKey(AvatarIndex("Fox")), std::string("fox"));
  EXPECT_EQ(AvatarIndex("photo"), kPhotoAvatar);
  EXPECT_EQ(ProfileColor(9), 0xFFB28AF2);  // pink
  // A negative number has to give a colour as well.
  EXPECT_EQ(ProfileColor(-3), 0xFFB5C14F);
  std::vector<float> rings;
  for (const float size : {47.0f, 48.0f, 95.0f, 96.0f}) rings.push_back(AvatarRingWidth(size));
  // The ring grows in steps: 2 below a size of 48, 3 from there on and 4 from 96. The sizes lie
  // right on both sides of each limit.
  EXPECT_EQ(rings, (std::vector<float>{2, 3, 3, 4}));
}

}  // namespace
