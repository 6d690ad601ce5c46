// A player's whole way, with the real programs: a profile made in the launcher, a song played in the built-in title,
// and what stays of it.
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>
#include <thread>

#include "tests/support/eventually.h"
#include "tests/support/windows_program.h"

namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

// Runs the installed programs on a virtual display and knows them only from outside: by their
// windows, their output and the files they write. What takes an unknown time is therefore awaited
// with Eventually instead of being checked at once.
class PlayersWay : public testing::Test {
 protected:
  PlayersWay() {
    installation_.environment["WEXMOTH_RECOMPS_DIR"] = "";  // the profiles lie where every player's do
    // A launcher in a window, which asks nobody for updates, so that a run doesn't depend on the
    // network.
    WriteBytes(installation_.folder() / "quor_options.toml",
               "launcher_ui_fullscreen = false\nlauncher_check_updates = false\n");
  }

  void Press(const std::string& key) const {
    display_.KeyDown(key);
    // Held for a while and followed by a pause, so that a program that looks at its keys once a
    // frame sees both the press and the release.
    std::this_thread::sleep_for(250ms);
    display_.KeyUp(key);
    std::this_thread::sleep_for(250ms);
  }

  // The only profile's, or an empty path.
  fs::path Profile() const {
    // With the error code a missing folder gives an empty range instead of an exception, as is the
    // case until the first profile is made.
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(profiles_ / "profiles", error)) return entry.path();
    return {};
  }
  std::string InProfile(const fs::path& file) const { return ReadBytes(Profile() / file); }
  void Look(const std::string& name) const {
    // Pictures are kept only if the environment names a folder for them.
    if (const char* pictures = std::getenv("QUOR_PICTURES"))
      display_.KeepScreenshot(std::string(pictures) + "/" + name);
  }

  // The order matters: the installation is built on the display, and the profiles' path comes from
  // the installation.
  VirtualDisplay display_;
  Installation installation_{display_};
  const fs::path profiles_ = installation_.RoamingFolder() / "Wexmoth Recomps";
};

TEST_F(PlayersWay, FromTheFirstProfileToItsFirstAchievement) {
  WindowsProgram launcher(installation_, "Velloran Corvenna Launcher.exe",
                          {"--mnk_mode=true", "--quor_skip_intro=true"});
  ASSERT_NE(display_.WaitForWindow("^Velloran Corvenna Launcher$"), "") << launcher.Output();
  ASSERT_TRUE(display_.WaitForCaret());
  display_.Type("Rook");
  Look("road_1_create.png");
  // The comma presses first and then looks. One press may come too early to count, so it is
  // repeated until the profile's file for the game is there.
  ASSERT_TRUE(Eventually([&] { return Press("Return"), fs::exists(profiles_ / "games/5C2E7A19/game.toml"); }));
  EXPECT_NE(InProfile("profile.toml").find("name = \"Rook\""), std::string::npos) << InProfile("profile.toml");

  // Whoever keeps pressing a fret hits a note.
  ASSERT_TRUE(Eventually([&] {
    Press("Return");
    // An empty answer means that no such window is visible yet.
    return !display_.Xdotool("search --onlyvisible --name '^Velloran: Corvenna$'").empty();
  }));
  ASSERT_NE(display_.WaitForWindow("^Velloran: Corvenna$"), "") << launcher.Output();
  ASSERT_TRUE(Eventually([&] {
    // Pressed again and again until the first achievement has reached the profile's file, which
    // shows that it is saved while the game still runs.
    Press("d");
    return InProfile("achievements/5C2E7A19.toml").find("[unlocked.1]") != std::string::npos;
  }));
  Look("road_2_game.png");

  // Every menu's last choice leads a step farther out.
  ASSERT_TRUE(Eventually([&] {
    std::this_thread::sleep_for(500ms);
    Press("Up");
    Press("Return");
    // Both are needed: the play must be recorded and the window gone. Hidden windows count here
    // too, as the search isn't limited to visible ones.
    return !InProfile("games/5C2E7A19.toml").empty() &&
           display_.Xdotool("search --name '^Velloran: Corvenna$'").empty();
  }));
  const std::string played = InProfile("games/5C2E7A19.toml");
  // The key that left the game may have come once more, and begun it again.
  EXPECT_TRUE(std::regex_search(played, std::regex("sessions = [1-9]"))) << played;
  // With a profile, saves and achievements must not go into the game's own folder.
  EXPECT_FALSE(fs::exists(installation_.folder() / "userdata" / "B13EBABEBABEBABE"));
  EXPECT_FALSE(fs::exists(installation_.folder() / "userdata/achievements/5C2E7A19.toml"));
  EXPECT_TRUE(Eventually([&] { return fs::exists(profiles_ / "games/5C2E7A19/achievements/5C2E7A19.info.toml"); }));
  std::this_thread::sleep_for(3s);
  for (const char* key : {"p", "Return", "e"}) {  // the profiles, the player's own page, their games
    display_.Key(key);
    std::this_thread::sleep_for(2s);
    Look(std::string("road_3_") + key + ".png");
  }
}

// A short play's pipelines are listed. With that list another player's launcher has them compiled before the first
// play.
TEST_F(PlayersWay, CompilesThePipelinesBeforeTheFirstPlayAlone) {
  const fs::path folder = installation_.folder(), cache = folder / "userdata/cache/velt_renderer",
                 storage = cache / "5C2E7A19.pipelines";
  {
    // The block ends the first game before its storage is read by the next program.
    WindowsProgram game(installation_, "Quorvane.exe", {"--velt_renderer=true", "--quor_skip_intro=true"});
    ASSERT_NE(display_.WaitForWindow("^Velloran: Corvenna$"), "") << game.Output();
    constexpr size_t kSomePipelines = 1000;  // bytes
    // Waits until enough has been stored to make a list of; closing the game earlier could leave
    // the list with nothing in it.
    EXPECT_TRUE(Eventually([&] { return ReadBytes(storage).size() > kSomePipelines; })) << game.Output();
    display_.Key("alt+F4");
    EXPECT_EQ(game.Wait(), 0);
  }
  // Turns the stored pipelines into a list. Its relative name puts it into the installation's
  // folder, where the launcher looks for it.
  WindowsProgram lister(installation_, "Quorvane.exe",
                        {"--velt_renderer_make_pipeline_list=5C2E7A19.pipelines.list",
                         "--velt_renderer_pipeline_list_inputs=" + installation_.WindowsPath(storage)});
  EXPECT_EQ(lister.Wait(), 0);
  ASSERT_TRUE(fs::exists(folder / "5C2E7A19.pipelines.list")) << lister.Output();
  // Takes away all that the first game left, so the launcher starts with the list alone, like on
  // another player's computer.
  fs::remove_all(cache);

  // A profile that is already chosen, so that the launcher doesn't begin with the making of one.
  WriteBytes(profiles_ / "store.toml", "schema = 1\ncurrent = \"0123456789ABCDEF\"\n");
  WriteBytes(profiles_ / "profiles/0123456789ABCDEF/profile.toml", "name = \"Player\"\n");
  WindowsProgram launcher(installation_, "Velloran Corvenna Launcher.exe", {});
  const auto logged = [&](const std::string& text) {  // how often
    const std::string log = ReadBytes(folder / "logs/launcher_001.log");
    size_t count = 0;
    // The search goes on one character after each find, or it would find the same place for ever.
    for (size_t place = 0; (place = log.find(text, place)) != log.npos; ++place) ++count;
    return count;
  };
  // The first round waits for the launcher to have the focus, the second for its return after the
  // game; a key pressed earlier could be lost.
  const char* ready = "focus back";
  for (const size_t play : {1, 2}) {
    ASSERT_TRUE(Eventually([&] { return logged(ready) >= 1; }));
    ready = "back: in front";
    display_.Key("Return");
    // The log covers both rounds, so the count has to equal the number of the play: 1, then 2.
    ASSERT_TRUE(Eventually([&] { return logged("the launcher hides") == play; }));
    display_.WaitForWindow("^Velloran: Corvenna$");
    display_.Key("alt+F4");
  }
  const std::string log = ReadBytes(folder / "logs/launcher_001.log");
  // Once in two plays: the second found the stamp of the first and compiled nothing.
  EXPECT_EQ(logged("pipelines: compiling them first"), 1u) << log;
  EXPECT_EQ(logged("pipelines: compiled after"), 1u) << log;
  EXPECT_TRUE(fs::exists(cache / "5C2E7A19.prepared"));
}

}  // namespace
