/*
 * Makes uniquely named folders for tests, and reads and writes whole files in binary mode, so that
 * line breaks and zero bytes stay as they are.
 */
#include "tests/support/temporary_folder.h"

#include <atomic>
#include <chrono>
#include <fstream>
#include <sstream>

TemporaryFolder::TemporaryFolder() {
  // Starting from the clock keeps programs that run side by side apart; the atomic does so for
  // threads.
  static std::atomic<unsigned> next{static_cast<unsigned>(std::chrono::steady_clock::now().time_since_epoch().count())};
  do {
    path_ = std::filesystem::temp_directory_path() / ("quorvane_test_" + std::to_string(next++));
  } while (!std::filesystem::create_directories(path_));
}

TemporaryFolder::~TemporaryFolder() {
  // A destructor must not throw, so what can't be removed is left behind.
  std::error_code ignored;
  std::filesystem::remove_all(path_, ignored);
}

std::string ReadBytes(const std::filesystem::path& file) {
  std::ifstream stream(file, std::ios::binary);
  std::ostringstream bytes;
  bytes << stream.rdbuf();
  return bytes.str();
}

void WriteBytes(const std::filesystem::path& file, std::string_view bytes) {
  std::filesystem::create_directories(file.parent_path());
  std::ofstream stream(file, std::ios::binary | std::ios::trunc);
  stream.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
}
