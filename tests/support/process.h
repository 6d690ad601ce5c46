// Starts a program from a test that runs on Windows itself.
#pragma once

#include <chrono>
#include <filesystem>
#include <optional>
#include <string>

struct ProcessResult {
  std::optional<unsigned> exit_code;  // none: it could not start, or was ended at the time limit
  std::string output;                 // standard output and error
};

ProcessResult RunProcess(const std::filesystem::path& program, const std::wstring& arguments,
                         const std::filesystem::path& working_folder = {},
                         std::chrono::milliseconds time_limit = std::chrono::minutes(5));
