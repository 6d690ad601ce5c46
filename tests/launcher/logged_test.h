// For tests that look at what the launcher writes into its log.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <string_view>

#include "launcher/shell/log.h"
#include "tests/support/eventually.h"
#include "tests/support/temporary_folder.h"

// With a log of its own: there is one for each process, and each case runs in its own.
class Logged : public testing::Test {
 protected:
  Logged() { launcher::StartLogging(folder_.path()); }
  std::string Log() const { return ReadBytes(folder_ / "logs" / "launcher_001.log"); }
  size_t Count(std::string_view word) const {
    const std::string log = Log();
    size_t count = 0;
    for (size_t at = log.find(word); at != log.npos; at = log.find(word, at + 1)) ++count;
    return count;
  }
  bool Logs(std::string_view word, size_t times = 1) const {
    return Eventually([&] { return Count(word) >= times; }) && Count(word) == times;
  }

  // The log stays open: its folder is left to the system.
  const TemporaryFolder& folder_ = *new TemporaryFolder;
};
