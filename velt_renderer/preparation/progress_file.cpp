#include "velt_renderer/preparation/progress_file.h"

#include <fmt/format.h>

#include <fstream>
#include <system_error>
#include <thread>

namespace velt_renderer {

bool ProgressFile::Replace(const std::string& line) const {
  if (path_.empty()) return true;
  const std::filesystem::path temporary = std::filesystem::path(path_) += ".tmp";
  std::ofstream file(temporary, std::ios::binary | std::ios::trunc);
  file << line;
  file.close();
  std::error_code error;
  if (!file.fail()) std::filesystem::rename(temporary, path_, error);
  return !file.fail() && !error;
}

void ProgressFile::Write(std::string_view state, uint64_t done, uint64_t total, std::string_view reason) {
  // A file that the launcher is just reading can't be replaced, and the last word must get there.
  constexpr int kAttempts = 100;
  const std::string line = fmt::format("{} {} {}{}{}\n", state, done, total, reason.empty() ? "" : " ", reason);
  for (int i = 0; i < kAttempts && !Replace(line); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

void ProgressFile::WriteSometimes(std::string_view state, uint64_t done, uint64_t total) {
  const auto now = std::chrono::steady_clock::now();
  if (now - written_ <= std::chrono::milliseconds(100)) return;
  Replace(fmt::format("{} {} {}\n", state, done, total));  // the next one will do if this fails
  written_ = now;
}

}  // namespace velt_renderer
