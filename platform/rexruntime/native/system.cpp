// What flags, logging, threads and clocks need of the system, where plain C++ code is built for this machine to be
// tested.
#include <chrono>
#include <cstdlib>

#include "crash_handler.h"
#include "environment.h"
#include "rex/filesystem.h"
#include "rex/thread.h"

extern "C" unsigned char RtlDllShutdownInProgress() { return 0; }

namespace rex {

void InstallCrashHandler() {}  // the sanitizers report

std::string path_to_utf8(const std::filesystem::path& path) { return path.native(); }
std::filesystem::path to_path(std::string_view utf8) { return utf8; }

std::filesystem::path filesystem::GetExecutableFolder() {
  return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}

std::optional<std::string> EnvironmentText(std::string_view name) {
  const char* const text = std::getenv(std::string(name).c_str());
  return text ? std::optional<std::string>(text) : std::nullopt;
}

void thread::set_current_thread_name(std::string_view) {}

std::recursive_mutex& thread::global_critical_region::mutex() {
  static std::recursive_mutex& mutex = *new std::recursive_mutex;
  return mutex;
}

uint64_t chrono::Clock::QueryHostUptimeMillis() {
  return std::chrono::steady_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
}

}  // namespace rex
