/*
 * Sends the lines of up to 64 named loggers through one shared set of sinks, to which the console,
 * the log file and others are added. Until InitLogging runs, lines are also held in memory, and it
 * writes them to the new file ahead of later ones. One general level applies to the categories
 * without a level of their own, and a change is carried to the loggers that exist. One mutex
 * guards categories and levels, while a logger is fetched by its number without a lock. A second,
 * unbuffered handle on the log file takes last lines past all of this.
 */
#include "rex/logging.h"

#include <spdlog/details/log_msg_buffer.h>
#include <spdlog/details/os.h>
#include <spdlog/sinks/base_sink.h>
#include <spdlog/sinks/basic_file_sink.h>
#include <spdlog/sinks/dist_sink.h>
#include <spdlog/sinks/stdout_sinks.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <mutex>

#include "crash_handler.h"
#include "formats/config_file.h"
#include "rex/cvar.h"
#include "rex/filesystem.h"

namespace rex {
namespace {

constexpr char kPattern[] = "[%H:%M:%S.%e] [%t] [%n] [%^%l%$] %v";
constexpr size_t kMaxCategories = 64;
constexpr size_t kLogFilesKept = 20;

// Holds the lines written before there is a log file.
class EarlyLines final : public spdlog::sinks::base_sink<std::mutex> {
 public:
  void MoveTo(spdlog::sinks::sink& sink) {
    // The base class takes the same mutex for each line it logs, so none can be added while the
    // old ones are written and cleared.
    std::lock_guard lock(mutex_);
    for (const spdlog::details::log_msg_buffer& line : lines_) sink.log(line);
    lines_.clear();
  }

 private:
  void sink_it_(const spdlog::details::log_msg& line) override {
    // When it is full, the newest lines are dropped and the first 1000 stay. The buffer type keeps
    // a copy, because log_msg only points to text that may be gone after the call.
    if (lines_.size() < 1000) lines_.emplace_back(line);
  }
  void flush_() override {}
  std::vector<spdlog::details::log_msg_buffer> lines_;
};

// A word that is no level would switch the log off, and nobody would hear of a crash.
bool IsLevel(const std::string& text) { return text == "off" || spdlog::level::from_str(text) != spdlog::level::off; }

void WarnOfUnknownLevel(std::string_view name, const std::string& level) {
  if (!IsLevel(level)) log::Warn("{} can't be \"{}\": it counts as \"info\"", name, level);
}

struct Logging {
  // The loggers all hold this one sink, so what is added to it or removed from it also reaches
  // loggers made earlier.
  std::shared_ptr<spdlog::sinks::dist_sink_mt> sinks = std::make_shared<spdlog::sinks::dist_sink_mt>();
  std::shared_ptr<EarlyLines> early_lines = std::make_shared<EarlyLines>();

  std::mutex mutex;  // guards the creation of categories and their levels
  bool initialized = false;
  std::string level = "info";
  std::map<std::string, std::string> category_levels;
  uint32_t category_count = 0;
  // Filled from the front and not emptied again, so a pointer read here stays good. They are
  // atomic because GetLoggerRaw reads them without the mutex.
  std::array<std::atomic<spdlog::logger*>, kMaxCategories> loggers{};
  std::FILE* last_line_file = nullptr;  // without a buffer

  Logging() { sinks->add_sink(early_lines); }

  spdlog::level::level_enum LevelOf(const std::string& category) const {
    const auto own = category_levels.find(category);
    // An empty entry counts as none. With a general level of "info" and "debug" for gpu, gpu gets
    // "debug" and core gets "info".
    const std::string& text = own != category_levels.end() && !own->second.empty() ? own->second : level;
    // spdlog answers "off" for words it doesn't know, too. IsLevel tells the two apart, so that a
    // misspelt level becomes "info".
    return IsLevel(text) ? spdlog::level::from_str(text) : spdlog::level::info;
  }
  // The caller holds the mutex, which keeps the count and the levels steady during the loop.
  void ApplyLevels() {
    for (uint32_t i = 0; i < category_count; ++i) loggers[i].load()->set_level(LevelOf(loggers[i].load()->name()));
  }
};

// Never destroyed: static objects may log until the very end.
Logging& logging() {
  static Logging& logging = *new Logging;
  return logging;
}

std::filesystem::path NewLogFile(const std::filesystem::path& folder, const std::string& application) {
  std::error_code error;
  std::vector<std::filesystem::path> old_files;
  // The forms with an error code don't throw: a folder that can't be read just ends the search.
  for (std::filesystem::directory_iterator file(folder, error), end; !error && file != end; file.increment(error)) {
    const std::string name = path_to_utf8(file->path().filename());
    if (name.starts_with(application + "_") && name.ends_with(".log")) old_files.push_back(file->path());
  }
  // The time in the names runs from the year down to the second, so for one application sorting by
  // name puts the oldest first.
  std::ranges::sort(old_files);
  // Leaves room for the file about to be made: of 20 old files one goes, and the new one makes it
  // 20 again.
  for (size_t i = 0; i + kLogFilesKept <= old_files.size(); ++i) std::filesystem::remove(old_files[i], error);

  const std::tm now = spdlog::details::os::localtime();
  char time[32];
  std::strftime(time, sizeof time, "%Y%m%d_%H%M%S", &now);
  // The process number keeps apart two runs that start within the same second.
  return folder / to_path(fmt::format("{}_{}_{}.log", application, time, spdlog::details::os::pid()));
}

}  // namespace

void InitLoggingEarly() {
  InstallCrashHandler();
  AddSink(std::make_shared<spdlog::sinks::stderr_sink_mt>());
}

std::map<std::string, std::string> ParseCategoryLevelsFromConfig(const std::filesystem::path& config_file) {
  std::map<std::string, std::string> levels;
  const std::optional<std::string> toml = ReadWholeFile(config_file);
  constexpr std::string_view kPrefix = "log_level_";
  // A file that can't be read counts as an empty one and gives no levels. The key log_level_gpu
  // becomes the entry gpu.
  for (const auto& [key, level] : formats::ReadConfigValues(toml.value_or(""))) {
    if (key.starts_with(kPrefix)) levels[key.substr(kPrefix.size())] = level;
  }
  return levels;
}

LogConfig BuildLogConfig(std::string level, std::map<std::string, std::string> category_levels) {
  LogConfig config;
  config.level = std::move(level);
  config.category_levels = std::move(category_levels);
  return config;
}

// Category levels of the command line and the environment win over those of the file.
void ApplyLogCvarOverrides(LogConfig& config) {
  for (const char* category : {"core", "cpu", "gpu"}) {
    const std::string level = cvar::GetFlagByName(std::string("log_level_") + category);
    // An empty flag leaves the file's entry as it was.
    if (!level.empty()) config.category_levels[category] = level;
  }
}

void InitLogging(const LogConfig& config) {
  {
    // The lock ends with this block, before anything is logged. The mutex is not recursive, so
    // registering a category while holding it would block for ever.
    std::lock_guard lock(logging().mutex);
    logging().initialized = true;
    logging().level = config.level;
    logging().category_levels = config.category_levels;
    logging().ApplyLevels();
  }
  if (!config.log_folder.empty()) {
    try {
      std::filesystem::create_directories(config.log_folder);
      const std::filesystem::path path = NewLogFile(config.log_folder, config.application_name);
      const auto file = std::make_shared<spdlog::sinks::basic_file_sink_mt>(path.native(), true);
      // Opened after the sink has emptied the file. Append mode puts each write at the file's end,
      // behind what the sink wrote, and without a buffer nothing is left waiting in this process.
      if (std::FILE*& last = logging().last_line_file;
          !spdlog::details::os::fopen_s(&last, path.native(), SPDLOG_FILENAME_T("ab")))
        std::setvbuf(last, nullptr, _IONBF, 0);
      file->set_pattern(kPattern);
      // Done after the pattern is set, as the lines get their form now, and before the sink is
      // shared, so that they stand first in the file.
      logging().early_lines->MoveTo(*file);
      logging().sinks->add_sink(file);
    } catch (const std::exception& error) {
      log::Warn("there is no log file: {}", error.what());
    }
  }
  logging().sinks->remove_sink(logging().early_lines);
  // The warnings come once the file has joined the sinks, so they can be read there as well.
  WarnOfUnknownLevel("log_level", config.level);
  for (const auto& [category, level] : config.category_levels) {
    if (!level.empty()) WarnOfUnknownLevel("log_level_" + category, level);
  }
}

void KeepEarlyLines() {
  // After InitLogging the held lines have been dealt with, and a second file would add nothing.
  // The call below sets the flag, so this runs once at most.
  if (logging().initialized) return;
  LogConfig config = BuildLogConfig("info", {});
  config.application_name = "early";
  config.log_folder = filesystem::GetExecutableFolder() / "logs";
  InitLogging(config);
}

void RegisterLogLevelCallback() {
  cvar::RegisterChangeCallback("log_level", [](std::string_view name, std::string_view level) {
    {
      std::lock_guard lock(logging().mutex);
      logging().level = level;
      // Categories with a level of their own keep it; the others follow the new one.
      logging().ApplyLevels();
    }
    WarnOfUnknownLevel(name, std::string(level));
  });
}

void AddSink(std::shared_ptr<spdlog::sinks::sink> sink) {
  sink->set_pattern(kPattern);
  logging().sinks->add_sink(std::move(sink));
}

// Goes around the loggers and their locks, so it doesn't wait for a thread that is stopped while
// logging. The text is written as it comes: the caller brings the form and the line's end. Without
// a log file nothing happens.
void WriteLastLine(std::string_view line) {
  if (logging().last_line_file) std::fwrite(line.data(), 1, line.size(), logging().last_line_file);
}

void FlushLogging() { logging().sinks->flush(); }

uint32_t RegisterLogCategory(std::string_view name) {
  Logging& state = logging();
  std::lock_guard lock(state.mutex);
  for (uint32_t i = 0; i < state.category_count; ++i) {
    // A name that is known gives its old number, so several places may register the same category.
    if (state.loggers[i].load()->name() == name) return i;
  }
  // This number lies outside the table, and GetLoggerRaw turns it into null.
  if (state.category_count == kMaxCategories) return kMaxCategories;
  auto* logger = new spdlog::logger(std::string(name), state.sinks);
  logger->set_level(state.LevelOf(logger->name()));
  logger->flush_on(spdlog::level::info);  // a program that ends by force loses none of these
  // Stored last, when the level is set, so a thread that reads the table without the lock finds a
  // finished logger.
  state.loggers[state.category_count] = logger;
  return state.category_count++;
}

spdlog::logger* GetLoggerRaw(uint32_t category) {
  // A number below the limit that nobody has registered yet gives null, too.
  return category < kMaxCategories ? logging().loggers[category].load(std::memory_order_acquire) : nullptr;
}

}  // namespace rex
