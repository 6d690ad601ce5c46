// One line that the launcher reads while the pipelines are being prepared.
#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <string_view>

namespace velt_renderer {

class ProgressFile {
 public:
  explicit ProgressFile(std::filesystem::path path) : path_(std::move(path)) {}  // empty: nothing is written

  // "starting", "compiling", "saving" and "done", or "failed" with its reason.
  void Write(std::string_view state, uint64_t done, uint64_t total, std::string_view reason = {});
  void WriteSometimes(std::string_view state, uint64_t done, uint64_t total);  // unless the last line is quite new

 private:
  bool Replace(const std::string& line) const;

  const std::filesystem::path path_;
  std::chrono::steady_clock::time_point written_;
};

}  // namespace velt_renderer
