// Logging by categories. The program logs to "core", translated code to "cpu", console-graphics code to "gpu".
#pragma once

#include <spdlog/logger.h>

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace rex {

struct LogConfig {
  std::string application_name;      // names the log files
  std::filesystem::path log_folder;  // empty: no log file
  std::string level;                 // "trace", "debug", "info", "warn", "error", "critical", "off"
  std::map<std::string, std::string> category_levels;
};

void InitLoggingEarly();  // to standard error only, until InitLogging
// Levels by category: top-level keys `log_level_<category>`.
std::map<std::string, std::string> ParseCategoryLevelsFromConfig(const std::filesystem::path& config_file);
LogConfig BuildLogConfig(std::string level, std::map<std::string, std::string> category_levels);
void ApplyLogCvarOverrides(LogConfig& config);
void InitLogging(const LogConfig& config);
void RegisterLogLevelCallback();  // from now on a change of the flag `log_level` takes effect at once
void AddSink(std::shared_ptr<spdlog::sinks::sink> sink);  // to every logger, later ones too
void FlushLogging();

uint32_t RegisterLogCategory(std::string_view name);  // any thread; the same name gives the same id
spdlog::logger* GetLoggerRaw(uint32_t category);      // null: lines are not written

enum class MessageBoxType { kHelp, kWarning, kError };
void ShowSimpleMessageBox(MessageBoxType type, std::string_view text);  // modal

// Lines of category "core". The text is only formatted when the level is on.
namespace log {
template <typename... Arguments>
void Write(spdlog::level::level_enum level, fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  static const uint32_t category = RegisterLogCategory("core");
  spdlog::logger* logger = GetLoggerRaw(category);
  if (logger && logger->should_log(level)) logger->log(level, text, std::forward<Arguments>(arguments)...);
}
template <typename... Arguments>
void Debug(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  Write(spdlog::level::debug, text, std::forward<Arguments>(arguments)...);
}
template <typename... Arguments>
void Info(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  Write(spdlog::level::info, text, std::forward<Arguments>(arguments)...);
}
template <typename... Arguments>
void Warn(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  Write(spdlog::level::warn, text, std::forward<Arguments>(arguments)...);
}
template <typename... Arguments>
void Error(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  Write(spdlog::level::err, text, std::forward<Arguments>(arguments)...);
}
}  // namespace log

}  // namespace rex
