/*
 * Gives a test a Wine prefix of its own and runs the built Windows programs in it. Installation
 * sets up the prefix and the programs' folder inside a temporary folder and collects the variables
 * that programs get. WindowsProgram forks, and its child applies those variables and turns into
 * run_program.sh. The parent goes on once a waiting file has disappeared or the child has ended.
 * The environment is read at the fork, so changes to it reach only programs started afterwards.
 */
#include "tests/support/windows_program.h"

#include <pwd.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <stdexcept>
#include <thread>

namespace {

const std::filesystem::path kBuild = std::filesystem::path(QUOR_ROOT) / "build";

int Run(const std::string& command) { return std::system(command.c_str()); }

// Keeps a path with spaces one word for the shell; the path must not hold a single quote itself.
std::string Quoted(const std::filesystem::path& path) { return "'" + path.string() + "'"; }

}  // namespace

Installation::Installation(const VirtualDisplay& display) {
  folder_ = home_ / "Quorvane";
  const auto prefix = home_ / "wine";
  // Linked, not copied: the system's files are never written. The registry is: into the same file where it has two
  // names.
  const std::string system = Quoted(kBuild / "wine"), copy = Quoted(prefix);
  // Other tests' files come and go there: what counts is that one which always stays has come.
  const std::string has_come = "; test -e " + copy + "/drive_c/windows/system32/kernel32.dll";
  // The semicolon before the test drops the status of the copying, so that kernel32.dll alone
  // decides. The registry files are copied before the rest is linked.
  const std::string link = "mkdir " + copy + " && cd " + system + " && cp -a *.reg .update-timestamp " + copy +
                           " && cp -al dosdevices drive_c " + copy + " 2>/dev/null" + has_come;
  // Hard links can't reach into another file system; then the whole prefix is copied instead.
  if (Run(link + " || { cp -a " + system + "/. " + copy + " 2>/dev/null" + has_come + "; }") != 0 ||
      Run("cp -a " + Quoted(kBuild / "bin") + " " + Quoted(folder_)) != 0) {
    throw std::runtime_error(
        "the installation can't be copied; build the programs and start a test through ./test first");
  }
  environment = {{"DISPLAY", display.name()},
                 {"WINEPREFIX", prefix.string()},
                 {"WINEPATH", ""},
                 {"WEXMOTH_RECOMPS_DIR", WindowsPath(home_ / "profiles")}};
  // Wine's services start first, with nothing of ours to hold on to, and then what keeps its desktop.
  Run("export WINEPREFIX=" + Quoted(prefix) + " DISPLAY=" + display.name() +
      "; wine cmd /c exit >/dev/null 2>&1 </dev/null; { wine " + Quoted(kBuild / "windows/tools/hold_desktop.exe") +
      " 2>/dev/null </dev/null & } | head -n 1 >/dev/null");
}

// wineserver -w waits until the server has gone, so that nothing writes into home_ while it is
// being removed.
Installation::~Installation() {
  const std::string prefix = "WINEPREFIX=" + Quoted(home_ / "wine");
  Run(prefix + " wineserver -k >/dev/null 2>&1; " + prefix + " wineserver -w >/dev/null 2>&1");
}

void Installation::UseFragileGraphicsCard() {
  environment["VK_ADD_LAYER_PATH"] = kBuild / "native/tests/support/vulkan_layers";
  environment["VK_INSTANCE_LAYERS"] = "VK_LAYER_QUOR_faults";
  environment["QUOR_VULKAN_FAULTS"] = home_ / "faults";
}

// The file's name is the fault, its content doesn't matter. The running layer sees it at its next
// call.
void Installation::BreakGraphicsCard(const std::string& fault) const { WriteBytes(home_ / "faults" / fault, ""); }

std::filesystem::path Installation::RoamingFolder() const {
  return home_ / "wine/drive_c/users" / getpwuid(getuid())->pw_name / "AppData/Roaming";
}

// Wine shows the root folder as drive Z:, so /tmp/a becomes Z:\tmp\a. The path has to be absolute.
std::string Installation::WindowsPath(const std::filesystem::path& path) const {
  std::string text = "Z:" + path.string();
  std::replace(text.begin(), text.end(), '/', '\\');
  return text;
}

WindowsProgram::WindowsProgram(const Installation& installation, const std::string& name,
                               const std::vector<std::string>& arguments) {
  // Counted over the whole test process, so that two programs of one installation don't share an
  // output file.
  static std::atomic<int> next{1};
  output_file_ = installation.home_ / ("output_" + std::to_string(next++) + ".txt");
  const std::filesystem::path waiting = output_file_.string() + ".waiting";
  // Written before the fork: otherwise the loop below could find no file and go on before the
  // program is there.
  WriteBytes(waiting, "");
  process_ = fork();
  if (process_ == 0) Become(installation, name, arguments, waiting);
  while (std::filesystem::exists(waiting) && Running()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

void WindowsProgram::Become(const Installation& installation, const std::string& name,
                            const std::vector<std::string>& arguments, const std::filesystem::path& waiting) const {
  // 126 and 127 are the codes a shell uses for what can't be run and what isn't found. Wait gives
  // them to the test like a program's own.
  if (chdir(installation.folder_.c_str()) != 0) _exit(126);
  for (const auto& [variable, value] : installation.environment) setenv(variable.c_str(), value.c_str(), 1);
  setenv("QUOR_WAITING", ("Z:" + waiting.string()).c_str(), 1);
  setenv("QUOR_OUTPUT", output_file_.c_str(), 1);
  const std::string script = std::string(QUOR_ROOT) + "/tests/support/run_program.sh";
  const std::string runner = kBuild / "windows/tests/support/run_program.exe";
  // The list only points into the strings, which live until execv replaces the process. execv
  // needs the null at the end.
  std::vector<const char*> words = {script.c_str(), runner.c_str(), name.c_str()};
  for (const auto& argument : arguments) words.push_back(argument.c_str());
  words.push_back(nullptr);
  execv(script.c_str(), const_cast<char**>(words.data()));
  _exit(127);
}

WindowsProgram::~WindowsProgram() {
  // Running collects a child that has ended; after that its number may belong to another process
  // and must not get a signal.
  if (!Running()) return;
  kill(process_, SIGTERM);
  waitpid(process_, nullptr, 0);
}

// waitpid gives a child's status only once, so it is kept in exit_code_ and not asked for again. A
// program ended by a signal gets 128 more than its number: SIGTERM, 15, gives 143.
bool WindowsProgram::Running() {
  if (exit_code_) return false;
  int status = 0;
  if (waitpid(process_, &status, WNOHANG) != process_) return true;
  exit_code_ = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
  return false;
}

std::optional<int> WindowsProgram::Wait(std::chrono::seconds time_limit) {
  const auto end = std::chrono::steady_clock::now() + time_limit;
  // Running is asked first, so even a limit of zero notices a program that has ended. One that
  // still runs is left running.
  while (Running() && std::chrono::steady_clock::now() < end) {
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }
  return exit_code_;
}

std::string WindowsProgram::Output() const { return ReadBytes(output_file_); }
