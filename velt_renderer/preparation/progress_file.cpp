#include "velt_renderer/preparation/progress_file.h"

#include <fmt/format.h>

#include <fstream>
#include <system_error>
#include <thread>

namespace velt_renderer {

bool ProgressFile::Replace(const std::string& line) const {
  const std::filesystem::path temporary = std::filesystem::path(path_) += ".tmp";
  std::ofstream file(temporary, std::ios::binary | std::ios::trunc);
  file << line;
  file.close();
  std::error_code error;
  if (!file.fail()) std::filesystem::rename(temporary, path_, error);
  return !file.fail() && !error;
}

void ProgressFile::Write(std::string_view state, uint64_t done, uint64_t total, std::string_view reason) {
  if (path_.empty()) return;
  const std::string line = fmt::format("{} {} {}{}{}\n", state, done, total, reason.empty() ? "" : " ", reason);
  // A file that the launcher is just reading can't be replaced, and the last word must get there.
  constexpr int kAttempts = 100;
  for (int i = 0; i < kAttempts && !Replace(line); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  written_ = std::chrono::steady_clock::now();
}

void ProgressFile::WriteSometimes(std::string_view state, uint64_t done, uint64_t total) {
  if (std::chrono::steady_clock::now() - written_ > std::chrono::milliseconds(100)) Write(state, done, total);
}

}  // namespace velt_renderer
