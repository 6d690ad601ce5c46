// The launcher as a player meets it, with a stand-in for the game.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <regex>
#include <thread>

#include "tests/launcher/zip_writer.h"
#include "tests/support/eventually.h"
#include "tests/support/http_server.h"
#include "tests/support/windows_program.h"

namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

// The spaces are why the script in Start puts the name in quotes.
constexpr const char* kLauncher = "Velloran Corvenna Launcher.exe";

class LauncherProgram : public testing::Test {
 protected:
  LauncherProgram() {
    fs::copy_file(QUOR_STAND_IN, installation.folder() / "Quorvane.exe", fs::copy_options::overwrite_existing);
    // Starts in a window and without looking for updates, so that a test sees neither unless it
    // asks for them.
    WriteBytes(installation.folder() / "quor_options.toml",
               "launcher_ui_fullscreen = false\nlauncher_check_updates = false\n");
    const fs::path profiles = installation.folder().parent_path() / "profiles";
    // The store names the current profile by the id that is also its folder's name, so the two
    // have to match.
    WriteBytes(profiles / "store.toml", "schema = 1\ncurrent = \"0123456789ABCDEF\"\n");
    WriteBytes(profiles / "profiles" / "0123456789ABCDEF" / "profile.toml", "name = \"Player\"\n");
  }

  // Through a script: it hands on the arguments exactly as they are written.
  WindowsProgram Start(const std::string& arguments) {
    // The last line hands the launcher's exit code on, so that Wait returns it and not the
    // script's own.
    WriteBytes(installation.folder() / "launch.cmd",
               "@\"" + std::string(kLauncher) + "\" " + arguments + "\r\n@exit %ERRORLEVEL%\r\n");
    return WindowsProgram(installation, "cmd", {"/c", "launch.cmd"});
  }

  // Of the latest start.
  std::string Log() const { return ReadBytes(LogFile()); }
  fs::path LogFile() const {
    fs::path newest;
    std::error_code error;
    // With the error code, a logs folder that does not exist yet gives an empty path and no
    // exception, so Logs can begin to wait before the launcher has written anything.
    for (const auto& file : fs::directory_iterator(installation.folder() / "logs", error)) {
      // The greatest path is the newest log, because the numbers in the names have leading zeros:
      // launcher_032 sorts after launcher_031. Stall dumps have another ending and are passed
      // over.
      if (file.path().extension() == ".log") newest = std::max(newest, file.path());
    }
    return newest;
  }

  // Waits until the log holds all of these, in this order.
  testing::AssertionResult Logs(const std::vector<std::string>& lines,
                                std::chrono::seconds time_limit = kVeryLong) const {
    // Reads the whole log again every 50 ms. The time is checked after the search, so there is at
    // least one look, and a failure shows the very text that was searched.
    for (const auto end = std::chrono::steady_clock::now() + time_limit;;) {
      const std::string log = Log();
      size_t position = 0;
      const auto missing = std::ranges::find_if(lines, [&](const std::string& line) {
        // The position is kept from one line to the next, which is what enforces the order: each
        // search begins where the line before was found.
        position = log.find(line, position);
        return position == log.npos;
      });
      if (missing == lines.end()) return testing::AssertionSuccess();
      if (std::chrono::steady_clock::now() > end)
        return testing::AssertionFailure() << "no \"" << *missing << "\" in\n" << log;
      std::this_thread::sleep_for(50ms);
    }
  }

  size_t Count(const std::string& word) const {
    const std::string log = Log();
    size_t count = 0;
    // Moves on by a single character after a match, so overlapping ones would count as well.
    for (size_t position = log.find(word); position != log.npos; position = log.find(word, position + 1)) ++count;
    return count;
  }

  // X's list of visible windows knows whether the launcher has hidden.
  bool IsVisible() const {
    // The anchors demand the exact title, so a window that merely contains these words does not
    // count. An empty answer means that no such window is visible.
    return !display.Xdotool("search --onlyvisible --name '^Velloran Corvenna Launcher$'").empty();
  }

  // Declared before the installation, which is built from it and is destroyed before it.
  VirtualDisplay display;
  Installation installation{display};
};

TEST_F(LauncherProgram, OpensLogsAndCloses) {
  const fs::path logs = installation.folder() / "logs";
  // The highest old number is 31, so the new log has to become 32. Of the logs, the two newest
  // stay; the older ones go along with the dump of number 10, while a file that is no log is left
  // alone.
  for (const char* old :
       {"launcher_005.log", "launcher_010.log", "launcher_010_stall.dmp", "launcher_031.log", "notes.txt"}) {
    WriteBytes(logs / old, "old");
  }
  WindowsProgram launcher = Start("-v --game_data_root=x");
  ASSERT_NE(display.WaitForWindow("Velloran Corvenna Launcher"), "");
  display.Key("F11");
  EXPECT_TRUE(Logs({"fullscreen on"}));
  display.Key("alt+F4");
  EXPECT_EQ(launcher.Wait(), 0);

  std::vector<std::string> names;
  for (const auto& file : fs::directory_iterator(logs)) names.push_back(file.path().filename().string());
  // Drops files that belong to the new log, such as a stall dump, because a slow machine may or
  // may not write one.
  std::erase_if(names, [](const std::string& name) { return name.starts_with("launcher_032_"); });  // of a busy machine
  std::ranges::sort(names);
  EXPECT_EQ(names, (std::vector<std::string>{"launcher_031.log", "launcher_032.log", "notes.txt"}));
  const std::string log = ReadBytes(logs / "launcher_032.log");
  // These are regular expressions, hence the escaped dots. Each has to follow a time and a thread
  // number in brackets. Z: is the drive under which Wine shows the Unix root.
  for (const char* line :
       {"Velloran Corvenna Launcher 3\\.44\\.0, Quorvane\\.exe 0\\.1\\.2, Windows 10\\.0\\.\\d+\n", "folder: Z:.*\n",
        "arguments: -v --game_data_root=x\n", "window \\d+x\\d+ on a 1280x800 work area at 100 %\n", "page: Play\n"}) {
    EXPECT_TRUE(std::regex_search(log, std::regex(std::string("\\[.*\\] \\[t\\d+\\] ") + line))) << line << "\n" << log;
  }
  size_t place = 0;  // in this order, with others between them
  for (const char* line : {"closing: the window was closed\n", "closing\n", "options saved\n",
                           "closing: ImGui and Direct3D done\n", "closed\n"}) {
    // Once a line is missing, place stays at npos and the later ones fail too, so the first
    // failure is the one to read.
    place = log.find(line, place);
    EXPECT_NE(place, log.npos) << line << "\n" << log;
  }
  // The options began with false, so F11 has changed the setting and closing has saved it.
  EXPECT_NE(ReadBytes(installation.folder() / "quor_options.toml").find("launcher_ui_fullscreen = true"),
            std::string::npos);
}

TEST_F(LauncherProgram, AHandheldIsAlwaysFullScreen) {
  // Just the value "1" marks a handheld. With "true" the logged line ends right after the
  // percentage and the window stays a window.
  installation.environment["SteamDeck"] = "true";
  WindowsProgram launcher = Start("--game_data_root=x");
  EXPECT_TRUE(Logs({"work area at 100 %\n", "focus back"}));
  display.Key("alt+F4");
  EXPECT_EQ(launcher.Wait(), 0);

  installation.environment["SteamDeck"] = "1";
  WindowsProgram handheld = Start("--game_data_root=x");
  EXPECT_TRUE(Logs({"work area at 100 %, fullscreen\n", "focus back"}));
  // Full screen is where a handheld starts, but the player can still leave it.
  display.Key("F11");
  EXPECT_TRUE(Logs({"fullscreen off"}));
  display.Key("alt+F4");
  EXPECT_EQ(handheld.Wait(), 0);
  EXPECT_NE(ReadBytes(installation.folder() / "quor_options.toml").find("launcher_ui_fullscreen = false"),
            std::string::npos);
}

// Windows keeps the main loop until the mouse button is let go.
TEST_F(LauncherProgram, ThePictureFollowsTheWindowsEdge) {
  WindowsProgram launcher = Start("--game_data_root=x");
  const std::string window = display.WaitForWindow("Velloran Corvenna Launcher");
  ASSERT_TRUE(Logs({"page: Play", "focus back"}));
  int x = 0, y = 0, width = 0, height = 0;
  const std::string geometry = display.WindowGeometry(window);
  // The window number is read but not stored, so four values are a full match.
  ASSERT_EQ(sscanf(geometry.c_str(), "WINDOW=%*d X=%d Y=%d WIDTH=%d HEIGHT=%d", &x, &y, &width, &height), 4)
      << geometry;

  // The red heart of the header's last button, in the last 150 pixels before the edge.
  const auto shows_heart = [&](int edge) {
    const Picture picture = display.Screenshot();
    for (int row = y; row < y + 100; ++row) {
      for (int column = edge - 150; column < edge; ++column) {
        const uint8_t* const pixel = picture.At(column, row);
        // Strong red with little green and blue: over 192, under 128 and under 112. That tells the
        // heart from the rest of the header.
        if (pixel[0] > 0xC0 && pixel[1] < 0x80 && pixel[2] < 0x70) return true;
      }
    }
    return false;
  };
  // Two pixels inside the right edge the pointer takes hold of the border, and halfway down it is
  // far from the corners, which would change the height as well.
  const int edge = x + width - 2, middle = y + height / 2;
  ASSERT_TRUE(Eventually([&] { return shows_heart(edge); }));
  display.MoveMouse(edge, middle);
  std::this_thread::sleep_for(300ms);
  display.Xdotool("mousedown 1");
  const auto start = std::chrono::steady_clock::now();
  for (const int distance : {50, 100, 150}) {
    display.MoveMouse(edge - distance, middle);
    std::this_thread::sleep_for(200ms);
  }
  // Checked while the button is still down: the heart has to have followed the edge 150 pixels to
  // the left, which needs frames drawn during the drag.
  EXPECT_TRUE(Eventually([&] { return shows_heart(edge - 150); }));
  std::this_thread::sleep_until(start +
                                5s);  // beyond what counts as a stall; a busy machine's ends with the button held
  // Each stall that was reported must also be reported as over. On a quick machine both counts are
  // simply 0.
  EXPECT_TRUE(Eventually([&] { return Count("has not come round") == Count("came round again"); })) << Log();
  display.Xdotool("mouseup 1");
}

TEST_F(LauncherProgram, StartsTheGameOnceHidesAndComesBack) {
  fs::copy_file(QUOR_XINPUT, installation.folder() / "xinput1_4.dll");
  // Makes Wine load the XInput library copied in above instead of its own, and turns off the two
  // components that it would otherwise offer to install.
  installation.environment["WINEDLLOVERRIDES"] = "mscoree,mshtml=;xinput1_4=n";
  // Quotes, a space and a hexadecimal number show whether the command line reaches the game
  // unchanged, which the comparison with starts.txt at the end checks.
  const std::string arguments =
      R"(--game_data_root="a b" -v --window=real --window_waits --runs --exit_code=0xC0000005)";
  // The options that begin with --launcher_ are for the launcher alone and must not appear among
  // the game's.
  WindowsProgram launcher = Start("--launcher_ --launcher_some=1 " + arguments);
  ASSERT_NE(display.WaitForWindow("Velloran Corvenna Launcher"), "");
  display.Key("Return");
  EXPECT_TRUE(Logs({"Play: starting", "the game runs"}));
  // The game runs but waits for the file "show" before it opens its window. The launcher must
  // still be visible a second later.
  std::this_thread::sleep_for(1s);
  EXPECT_TRUE(IsVisible());  // until the game can be seen
  WriteBytes(installation.folder() / "show", "");
  EXPECT_TRUE(Logs({"the game's window is on screen: the launcher hides"}));
  EXPECT_TRUE(Eventually([&] { return !IsVisible(); }));
  display.Type("keys for the game");
  // Written before the file that ends the game, so the button is already down when the launcher
  // returns. Taken as a new press, it would start the game again, and the count of starts below
  // would be 2.
  WriteBytes(installation.folder() / "pad.txt", "1 0 4096 0 1");  // A, which has ended it, is held a while longer
  WriteBytes(installation.folder() / "end", "");
  EXPECT_TRUE(Logs({"the game exited (code 0xC0000005) after", "back: in front"}));
  EXPECT_TRUE(Eventually([&] { return IsVisible(); }));
  std::this_thread::sleep_for(1s);
  EXPECT_EQ(Count("Play: starting"), 1u);

  const std::string folder = installation.WindowsPath(installation.folder());
  EXPECT_EQ(ReadBytes(installation.folder() / "starts.txt"),
            "\"" + folder + "\\Quorvane.exe\" " + arguments + " | " + folder + "\n");
}

TEST_F(LauncherProgram, CompilesThePipelinesAndThenStartsTheGameByItself) {
  WriteBytes(installation.folder() / "5C2E7A19.pipelines.list", "list");
  WindowsProgram launcher = Start("--game_data_root=x --window=real --runs");
  ASSERT_NE(display.WaitForWindow("Velloran Corvenna Launcher"), "");
  // One press is enough for both steps: the launcher compiles first and then starts the game
  // without being asked again.
  display.Key("Return");
  EXPECT_TRUE(Logs({"pipelines: no preparation stamp yet", "pipelines: compiling them first",
                    "pipelines: compiled after", "Play: starting", "the game's window is on screen"}));
  WriteBytes(installation.folder() / "end", "");
  EXPECT_TRUE(Logs({"the game exited", "back: in front"}));
  // Gives a repeated start or compilation time to show up in the log before they are counted.
  std::this_thread::sleep_for(1s);
  EXPECT_EQ(Count("Play: starting"), 1u);
  EXPECT_EQ(Count("compiling them first"), 1u);
}

// A tool window is not taken for the game's real one, so the launcher has to stay visible although
// the game runs and shows something.
TEST_F(LauncherProgram, StaysForToolWindowsAndTakesTheGameWithIt) {
  WindowsProgram launcher = Start("--game_data_root=x --window=tool --runs --grandchild");
  ASSERT_NE(display.WaitForWindow("Velloran Corvenna Launcher"), "");
  display.Key("Return");
  EXPECT_TRUE(Logs({"the game runs"}));
  ASSERT_NE(display.WaitForWindow("Stand-in game"), "");
  const auto life = [&] { return ReadBytes(installation.folder() / "life.txt"); };  // of what the game has started
  EXPECT_TRUE(Eventually([&] { return !life().empty(); }));
  std::this_thread::sleep_for(1s);
  EXPECT_TRUE(IsVisible());
  // Ends the launcher by force, so none of its closing code can run. The game and the process it
  // has started must go all the same.
  WindowsProgram(installation, "taskkill", {"/f", "/im", kLauncher}).Wait();
  EXPECT_TRUE(Eventually([&] { return display.Xdotool("search --name 'Stand-in game'").empty(); }));
  // The file changes for as long as the game's own child lives. Two equal readings a second apart
  // mean that it has ended too.
  EXPECT_TRUE(Eventually([&] {
    const std::string last = life();
    std::this_thread::sleep_for(1s);
    return life() == last;
  }));
}

// The stand-in reads its arguments out of its folder's name: a launcher is started without any.
TEST_F(LauncherProgram, AnotherGamesLauncherTakesItsPlace) {
  const fs::path home = installation.folder().parent_path(), other = home / "Other game --window=real --runs";
  // Plain text under the name of a program, so that opening it fails and the error page can be
  // tested.
  WriteBytes(home / "Broken/launcher.exe", "no program");
  WriteBytes(other / "its launcher.exe", ReadBytes(QUOR_STAND_IN));
  const auto add_game = [&](const std::string& title, const std::string& name, const fs::path& program, int seen) {
    // The launcher's path stands in single quotes, which in TOML keep the backslashes as they are.
    WriteBytes(home / "profiles/games" / title / "game.toml", "name = \"" + name + "\"\nlauncher = '" +
                                                                  installation.WindowsPath(program) +
                                                                  "'\nseen = " + std::to_string(seen) + "\n");
  };
  add_game("00000001", "Broken", home / "Broken/launcher.exe", 9);
  add_game("00000002", "Other", other / "its launcher.exe", 5);
  WindowsProgram launcher = Start("--game_data_root=x");
  ASSERT_NE(display.WaitForWindow("Velloran Corvenna Launcher"), "");
  for (const char* const key : {"p", "Return", "e"}) display.KeyAndSee(key);  // who plays, their page, their games
  for (int row = 0; row < 2; ++row) display.KeyAndSee("Down");                // this game's, then the next one's
  display.Key("Return");
  // The failed start leaves the launcher running. Return closes the message, and one step down
  // leads to the game that can be opened.
  ASSERT_TRUE(Logs({"error shown: The launcher of Broken could not be opened."}));
  display.KeyAndSee("Return");
  display.KeyAndSee("Down");
  display.Key("Return");
  // It ends by itself here, without a key to close it, once the other program is running.
  EXPECT_EQ(launcher.Wait(), 0);
  EXPECT_NE(display.WaitForWindow("Stand-in game"), "") << "it lives on";
  // Nothing stands between the quoted program and the bar: it was started without arguments and in
  // its own folder.
  EXPECT_EQ(ReadBytes(other / "starts.txt"), "\"" + installation.WindowsPath(other / "its launcher.exe") + "\" | " +
                                                 installation.WindowsPath(other) + "\n");
}

// A guitar of the Xbox 360 is known without GameInput, before it comes and afterwards.
TEST_F(LauncherProgram, InstallsGameInput) {
  const fs::path folder = installation.folder();
  fs::copy_file(QUOR_XINPUT, folder / "xinput1_4.dll");
  // Has Wine prefer the msiexec.exe placed below over its built-in one.
  installation.environment["WINEDLLOVERRIDES"] = "mscoree,mshtml=;xinput1_4,msiexec.exe=n";
  installation.environment["QUOR_PAD_SUBTYPE"] = "6";
  WriteBytes(folder / "GameInputRedist.msi", "");
  const fs::path msiexec = folder.parent_path() / "wine/drive_c/windows/system32/msiexec.exe";
  // Removed first, because writing through the link would change the file for the other tests.
  fs::remove(msiexec);  // a link that all tests share
  fs::copy_file(QUOR_STAND_IN, msiexec);
  WindowsProgram launcher = Start("--game_data_root=x");
  ASSERT_TRUE(Logs({"GameInput 3: gameinput.dll not found", "; its installer is beside the launcher\n",
                    "controllers at the start: 1. ", ", guitar, ", "focus back"}));
  for (const char* const key : {"q", "q", "Down", "Down", "Down", "Return"}) display.KeyAndSee(key);
  // Put there before the key that starts the installer, so that the library is found as soon as
  // the installer has ended.
  fs::copy_file(QUOR_GAMEINPUT, folder / "gameinput.dll");  // what the installer brings
  display.Key("Return");
  EXPECT_TRUE(Logs({"GameInput's installer started\n", "GameInput's installer ended: 0\n", "GameInput 3: on ",
                    "controllers after GameInput's installer: 1. ", ", guitar, "}));
  const std::string windows_folder = installation.WindowsPath(folder);
  // Searches for the arguments alone, as the path of msiexec in front of them does not matter
  // here.
  EXPECT_NE(ReadBytes(folder / "starts.txt")
                .find(" /i \"" + windows_folder + "\\GameInputRedist.msi\" /passive /norestart | "),
            std::string::npos)
      << ReadBytes(folder / "starts.txt");
}

TEST_F(LauncherProgram, RepairsAnInstallationThatLacksItsLibraries) {
  const fs::path library = installation.folder() / "libstdc++-6.dll";
  // Leaves the folder as an update that broke off halfway would: the library has its old name put
  // aside, and nothing new is in its place.
  fs::rename(library, library.string() + ".old-update");
  // Each line pairs a file with the name its old version was given, parted by a tab. The launcher
  // is listed too, although it has not been moved yet.
  WriteBytes(installation.folder() / "update/journal.txt",
             "# An update that was ended here.\nlibstdc++-6.dll\tlibstdc++-6.dll.old-update\n" +
                 std::string(kLauncher) + "\t" + kLauncher + ".old-update\n");
  WindowsProgram launcher = Start("--game_data_root=x");
  EXPECT_TRUE(Logs({"the old version is back", "focus back"}));
  EXPECT_TRUE(fs::exists(library));
  display.Key("alt+F4");
  EXPECT_EQ(launcher.Wait(), 0);
}

// Offers a new version, and hands it out when it may.
class NewVersion {
 public:
  // Bytes after the end of a Windows program are ignored when it is loaded, so this copy runs like
  // the present one and can still be told apart from it.
  explicit NewVersion(const Installation& installation)
      : launcher(ReadBytes(installation.folder() / kLauncher) + "the new version"),
        archive_(installation.folder().parent_path() / "release.zip") {
    WriteBytes(archive_, WriteZip({{"Quorvane/" + std::string(kLauncher), launcher},
                                   {"Quorvane/Quorvane.exe", "new game", true}}));
    // Writes the checksum file that is offered beside the archive.
    EXPECT_EQ(std::system(("sha256sum '" + archive_.string() + "' > '" + archive_.string() + ".sha256'").c_str()), 0);
  }
  std::string Argument() const { return "--launcher_update_url=" + server_.Url("/list"); }

  const std::string launcher;
  // Lets a test hold the download back and release it later. Atomic, because the server's answers
  // read it while the test changes it.
  std::atomic<bool> may_come = true;

 private:
  void Answer(const std::string& head, const HttpServer::Send& send) const {
    // The address comes from the request itself, so that the download links lead back to this
    // server whatever port it has. The 6 skips "Host: ".
    const size_t host_start = head.find("Host: ") + 6;
    const std::string host = head.substr(host_start, head.find("\r\n", host_start) - host_start);
    const auto asset = [&host](const std::string& name) {
      return R"({"name": ")" + name + R"(", "browser_download_url": "http://)" + host + "/" + name + R"("})";
    };
    if (head.starts_with("GET /list ")) {
      send(HttpAnswer(R"([{"tag_name": "v0.2.0", "assets": [)" + asset("release.zip") + ", " +
                      asset("release.zip.sha256") + "]}]"));
      return;
    }
    // The list above is answered at once; just the downloads wait here.
    EXPECT_TRUE(Eventually([this] { return may_come.load(); }));
    // Cuts the file name out of the request line. In "GET /release.zip HTTP/1.1" it starts at 5
    // and the next space is at 16, which leaves 11 characters.
    send(HttpAnswer(ReadBytes(archive_.parent_path() / head.substr(5, head.find(' ', 5) - 5))));
  }

  const fs::path archive_;
  // Declared last, so that it starts after the members its answers use and stops before they are
  // destroyed.
  HttpServer server_{[this](const std::string& head, const HttpServer::Send& send) { Answer(head, send); }};
};

class LauncherUpdate : public LauncherProgram {
 protected:
  // Presses Update, once the launcher knows of the new version.
  void Update() {
    ASSERT_NE(display.WaitForWindow("Velloran Corvenna Launcher"), "");
    EXPECT_TRUE(Logs({"page: Play", "focus back"}));
    // The launcher saves the time of its check in the options, so this entry shows that it has
    // asked for the list. Before that, the page might not offer the update yet.
    EXPECT_TRUE(Eventually([&] {
      return ReadBytes(installation.folder() / "quor_options.toml").find("last_update_check") != std::string::npos;
    }));
    display.Key("r");
    ASSERT_TRUE(Logs({"page: Settings: Updates"}));
    display.Key("Return");
  }

  // The order of these two matters, as the arguments contain the address of the server inside
  // new_version.
  NewVersion new_version{installation};
  const std::string arguments = new_version.Argument() + " --game_data_root=x";
};

TEST_F(LauncherUpdate, EndsInTheNewVersion) {
  // Replaces the fixture's options, which had turned the search for updates off.
  WriteBytes(installation.folder() / "quor_options.toml", "launcher_ui_fullscreen = false\n");
  WindowsProgram launcher = Start(arguments);
  Update();

  // The log of the new one.
  ASSERT_TRUE(Logs({"--game_data_root=x --launcher_updated_from=0.1.2\n", "page: Play\n", "focus back"}));
  // Both programs have been exchanged, and the update folder has been cleared away afterwards.
  EXPECT_EQ(ReadBytes(installation.folder() / kLauncher), new_version.launcher);
  EXPECT_EQ(ReadBytes(installation.folder() / "Quorvane.exe"), "new game");
  EXPECT_FALSE(fs::exists(installation.folder() / "update"));
  if (const char* const pictures = std::getenv("QUOR_PICTURES"))
    display.KeepScreenshot(std::string(pictures) + "/updated.png");
  display.Key("alt+F4");
  EXPECT_EQ(launcher.Wait(), 0);
}

TEST_F(LauncherUpdate, WaitsForTheGameThatThePlayerStartsMeanwhile) {
  WriteBytes(installation.folder() / "quor_options.toml", "launcher_ui_fullscreen = false\n");
  WriteBytes(installation.folder() / "5C2E7A19.pipelines.list", "list");
  WindowsProgram launcher = Start(arguments + " --compiles --window=real --runs");
  // Has to come before Update, so that the download is still under way when the player goes back
  // and starts the game.
  new_version.may_come = false;
  Update();
  display.Key("Escape");  // to the categories
  display.Key("Escape");
  ASSERT_TRUE(Logs({"page: Settings: Updates", "page: Play"}));
  display.Key("Return");
  ASSERT_TRUE(Logs({"pipelines: compiling them first"}));
  // The download can now finish while the pipelines are being compiled, and the installation has
  // to wait for the game as well.
  new_version.may_come = true;
  EXPECT_TRUE(Logs({"the update waits until the game has ended"}));
  WriteBytes(installation.folder() / "compiled", "");
  EXPECT_TRUE(Logs({"pipelines: compiled after", "Play: starting", "the game's window is on screen"}));
  // The old game is still in place while it runs.
  EXPECT_NE(ReadBytes(installation.folder() / "Quorvane.exe"), "new game");
  // Kept now, because LogFile leads to the new launcher's log once that has started, and the
  // message about the installation is in this one.
  const fs::path first_log = LogFile();
  WriteBytes(installation.folder() / "end", "");
  EXPECT_TRUE(Logs({"--launcher_updated_from=0.1.2\n", "page: Play\n", "focus back"}));
  EXPECT_NE(ReadBytes(first_log).find("the update is installed"), std::string::npos);
  display.Key("alt+F4");
  EXPECT_EQ(launcher.Wait(), 0);
}

}  // namespace
