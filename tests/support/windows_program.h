// One of the built Windows programs, started as a player starts it: in an installation folder of its own, under a
// Windows of its own, on the display that it is given.
#pragma once

#include <chrono>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "tests/support/eventually.h"
#include "tests/support/temporary_folder.h"
#include "tests/support/virtual_display.h"

// An installation: a copy of build/bin, a Windows of its own (so that focus, registry and named objects are not shared
// with other tests) and the programs' data. Programs started from it share them.
class Installation {
 public:
  explicit Installation(const VirtualDisplay& display);
  ~Installation();
  Installation(const Installation&) = delete;
  Installation& operator=(const Installation&) = delete;

  const std::filesystem::path& folder() const { return folder_; }  // where the programs lie
  std::filesystem::path RoamingFolder() const;                     // the user's %APPDATA% in its Windows
  std::string WindowsPath(const std::filesystem::path& path) const;
  std::map<std::string, std::string> environment;  // for every program started from now on

  // Programs started from now on have a graphics card that can be broken while they run: see vulkan_faults.cpp.
  void UseFragileGraphicsCard();
  void BreakGraphicsCard(const std::string& fault) const;

 private:
  friend class WindowsProgram;
  TemporaryFolder home_;
  std::filesystem::path folder_;
};

class WindowsProgram {
 public:
  WindowsProgram(const Installation& installation, const std::string& name,
                 const std::vector<std::string>& arguments = {});
  ~WindowsProgram();  // ends it when it still runs
  WindowsProgram(const WindowsProgram&) = delete;
  WindowsProgram& operator=(const WindowsProgram&) = delete;

  // The exit code's low 8 bits; none when it still runs at the time limit.
  std::optional<int> Wait(std::chrono::seconds time_limit = kVeryLong);
  bool Running();
  std::string Output() const;  // standard output and error so far

 private:
  // What the new process does.
  [[noreturn]] void Become(const Installation& installation, const std::string& name,
                           const std::vector<std::string>& arguments, const std::filesystem::path& waiting) const;

  int process_ = 0;
  std::optional<int> exit_code_;
  std::filesystem::path output_file_;
};
