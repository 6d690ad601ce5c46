/*
 * Runs an Xvfb server as a child process and drives it from outside. The constructor learns the
 * server's name and keeps it in name_; keyboard, mouse and window calls put it into DISPLAY of an
 * xdotool command run by the shell. Pictures come from the file that Xvfb keeps in screen_folder_,
 * without an X connection. WaitForCaret and KeyAndSee build on those pictures: they compare one
 * screenshot with another to tell when a program has reacted. xdotool's errors are thrown away, so
 * input that fails goes unnoticed here.
 */
#include "tests/support/virtual_display.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <stdexcept>
#include <thread>
#include <vector>

#include "tests/support/eventually.h"
#include "tests/support/temporary_folder.h"

namespace {

// Gives what the shell command prints, less the newlines at its end. The exit status is dropped: a
// command that can't start and one that prints nothing both give "".
std::string Output(const std::string& command) {
  std::string output;
  if (FILE* pipe = popen(command.c_str(), "r")) {
    char block[1024];
    while (size_t size = std::fread(block, 1, sizeof block, pipe)) output.append(block, size);
    pclose(pipe);
  }
  while (!output.empty() && output.back() == '\n') output.pop_back();
  return output;
}

void Pause(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

}  // namespace

VirtualDisplay::VirtualDisplay(int width, int height) {
  int ends[2];
  if (pipe(ends) != 0) throw std::runtime_error("no pipe for Xvfb");
  const std::string screen = std::to_string(width) + "x" + std::to_string(height) + "x24";
  // The child inherits the write end under the same number, so the number itself can go to
  // -displayfd as text.
  const std::string display_end = std::to_string(ends[1]);
  process_ = fork();
  if (process_ == 0) {
    close(ends[0]);
    const int nowhere = open("/dev/null", O_RDWR);
    dup2(nowhere, 0);
    dup2(nowhere, 1);
    dup2(nowhere, 2);
    // Without -noreset it starts anew when its only client leaves, and turns away who comes meanwhile.
    execlp("Xvfb", "Xvfb", "-displayfd", display_end.c_str(), "-screen", "0", screen.c_str(), "-fbdir",
           screen_folder_.path().c_str(), "-nocursor", "-r", "-nolisten", "tcp", "-noreset", nullptr);
    // Reached only when execlp fails. _exit leaves out the exit handlers and the unwritten output
    // that fork copied from the test.
    _exit(127);
  }
  // The child must hold the only write end: with this copy open, the read below would wait for
  // ever for an Xvfb that died.
  close(ends[1]);
  name_ = ":";
  // Xvfb writes its display number and a newline when it is ready: "7\n" makes the name ":7". End
  // of file before a digit leaves ":", which is the failure below.
  char letter = 0;
  while (read(ends[0], &letter, 1) == 1 && letter != '\n') name_ += letter;
  close(ends[0]);
  if (name_ == ":") throw std::runtime_error("Xvfb does not start");
}

VirtualDisplay::~VirtualDisplay() {
  kill(process_, SIGTERM);
  // The server has to be gone before screen_folder_, a member, is removed after this body.
  waitpid(process_, nullptr, 0);
}

// The words reach the shell as they are, so an argument with spaces needs quotes of its own.
std::string VirtualDisplay::Xdotool(const std::string& words) const {
  return Output("DISPLAY=" + name_ + " xdotool " + words + " 2>/dev/null");
}

std::string VirtualDisplay::WaitForWindow(const std::string& title, std::chrono::seconds time_limit) const {
  const auto end = std::chrono::steady_clock::now() + time_limit;
  while (std::chrono::steady_clock::now() < end) {
    std::string id = Xdotool("search --onlyvisible --name '" + title + "'");
    if (!id.empty()) {
      // Several windows may match, one id on a line; the first is taken. For a single id find
      // gives npos, and substr keeps the whole.
      id = id.substr(0, id.find('\n'));
      Xdotool("windowfocus --sync " + id);
      return id;
    }
    Pause(100);
  }
  return "";
}

std::string VirtualDisplay::WindowTitle(const std::string& id) const { return Xdotool("getwindowname " + id); }
std::string VirtualDisplay::WindowGeometry(const std::string& id) const {
  return Xdotool("getwindowgeometry --shell " + id);
}
void VirtualDisplay::Key(const std::string& key) const { Xdotool("key --delay 60 " + key); }

// A picture is noted only when it differs from the one noted before. A caret that goes off and on
// gives A, B, A, and the third equals the first; a single change, A then B, isn't enough.
bool VirtualDisplay::WaitForCaret() const {
  std::vector<Picture> seen;  // an earlier picture comes back
  return Eventually([&] {
    const Picture now = Screenshot();
    if (seen.empty() || Difference(seen.back(), now) > 0) seen.push_back(now);
    return seen.size() > 2 && Difference(seen[seen.size() - 3], now) == 0;
  });
}

// Presses the key up to three times, until a picture differs from the one before the first press.
// Then it waits for two successive pictures that are equal. It returns in the same way when no
// press had an effect.
void VirtualDisplay::KeyAndSee(const std::string& key) const {
  using namespace std::chrono_literals;
  const Picture before = Screenshot();
  Picture now;
  for (int attempt = 0; attempt < 3; ++attempt) {
    Xdotool("key --delay 0 " + key);  // a key that is held for long repeats
    if (Eventually([&] { return Difference(before, now = Screenshot()) > 0; }, 30s)) break;
  }
  Eventually(
      [&] {
        Pause(100);
        // Each round compares with the round before, not with the picture from before the key.
        const Picture last = std::move(now);
        return Difference(last, now = Screenshot()) == 0;
      },
      2s);
}

void VirtualDisplay::KeyDown(const std::string& key) const { Xdotool("keydown " + key); }
void VirtualDisplay::KeyUp(const std::string& key) const { Xdotool("keyup " + key); }
void VirtualDisplay::Type(const std::string& text) const { Xdotool("type --delay 30 '" + text + "'"); }
void VirtualDisplay::MoveMouse(int x, int y) const {
  Xdotool("mousemove " + std::to_string(x) + " " + std::to_string(y));
}

void VirtualDisplay::Click(int x, int y, int button) const {  // a bare click gets lost now and then
  MoveMouse(x, y);
  Pause(300);
  Xdotool("mousedown " + std::to_string(button));
  Pause(100);
  Xdotool("mouseup " + std::to_string(button));
}

// X has the wheel as buttons, 4 for up and 5 for down: Wheel(-3) clicks button 5 three times.
void VirtualDisplay::Wheel(int steps) const {
  Xdotool("click --repeat " + std::to_string(std::abs(steps)) + " --delay 30 " + (steps > 0 ? "4" : "5"));
}

// Xvfb keeps the screen in a file: numbers of 32 bits with the highest byte first, a list of colours, and the pixels as
// blue, green, red and a byte of nothing.
Picture VirtualDisplay::Screenshot() const {
  Pause(50);  // who looks all the time takes the time that the program needs
  const std::string file = ReadBytes(screen_folder_ / "Xvfb_screen0");
  // Reads the index-th number of the header. Past the end of the file it gives 0, so a file that
  // is empty or cut short leads to the size check below.
  const auto number = [&](size_t index) {
    uint32_t value = 0;
    if (file.size() >= 4 * index + 4) std::memcpy(&value, &file[4 * index], 4);
    return __builtin_bswap32(value);
  };
  constexpr size_t kHeaderSize = 0, kWidth = 4, kHeight = 5, kBytesInRow = 12, kColours = 19, kColourSize = 12;
  // The pixels lie behind the header and 12 bytes for each colour: a header of 160 bytes and 256
  // colours put them at 160 + 12 * 256 = 3232.
  const size_t start = number(kHeaderSize) + kColourSize * number(kColours), row_size = number(kBytesInRow);
  Picture picture{static_cast<int>(number(kWidth)), static_cast<int>(number(kHeight)), {}};
  if (file.empty() || file.size() < start + row_size * picture.height) return {};
  picture.pixels.reserve(3 * size_t{number(kWidth)} * number(kHeight));
  for (int y = 0; y < picture.height; ++y) {
    // Rows are row_size bytes apart, which may be more than 4 * width.
    const char* pixel = &file[start + row_size * y];
    for (int x = 0; x < picture.width; ++x, pixel += 4) {
      picture.pixels.insert(picture.pixels.end(), {static_cast<uint8_t>(pixel[2]), static_cast<uint8_t>(pixel[1]),
                                                   static_cast<uint8_t>(pixel[0])});
    }
  }
  return picture;
}

void VirtualDisplay::KeepScreenshot(const std::string& png_file) const {
  Output("DISPLAY=" + name_ + " import -window root '" + png_file + "' 2>/dev/null");
}
