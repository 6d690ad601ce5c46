/*
 * Keeps the process's named settings in one table and lets the command line, the environment,
 * configuration files and the program write them as text. All of these end in Set, which ranks the
 * sources, so a weak one applied late doesn't undo a strong one. Texts from outside go through
 * SetAndReport, which logs refusals and keeps a text whose flag isn't registered yet; RegisterFlag
 * applies it once the flag appears. One mutex guards the table, and a generation counter tells
 * readers that something may have changed.
 */
#include "rex/cvar.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <map>
#include <mutex>
#include <ranges>

#include "config_files.h"
#include "environment.h"
#include "files/texts.h"
#include "files/toml_edit.h"
#include "formats/config_file.h"
#include "rex/filesystem.h"
#include "rex/flag.h"
#include "rex/logging.h"

extern "C" unsigned char RtlDllShutdownInProgress();  // the system's own

namespace rex::cvar {
namespace {

// Where a value came from; a weaker source never replaces what a stronger one has set.
enum class Source { kDefault, kConfigFile, kEnvironment, kCommandLine, kProgram };

struct Flag {
  FlagEntry entry;
  Source source = Source::kDefault;
};

struct EarlyText {
  std::string text;
  Source source = Source::kDefault;
};

struct Registry {
  // Recursive, because RegisterFlag calls Set while it holds the lock, and callbacks that run then
  // may come back into the registry.
  std::recursive_mutex mutex;  // guards the maps, and every change of a flag's variable through the registry
  std::map<std::string, Flag, std::less<>> flags;
  std::map<std::string, EarlyText, std::less<>> early;  // set before their flags exist, as those of key binds are
  std::multimap<std::string, ChangeCallback, std::less<>> callbacks;
  std::vector<std::filesystem::path> config_files;  // as they were read
  std::atomic<uint64_t> generation{1};
};

// Never destroyed: static objects of the programs unregister their flags until the very end.
Registry& registry() {
  static Registry& registry = *new Registry;
  return registry;
}

// An allowed text must match exactly, so case and spaces count; the bounds are inclusive and
// compared as doubles. An entry with both must pass both.
bool IsAllowed(const FlagEntry& entry, std::string_view text) {
  if (!entry.allowed.empty() && std::ranges::find(entry.allowed, text) == entry.allowed.end()) return false;
  if (!entry.minimum && !entry.maximum) return true;
  const double number = std::strtod(std::string(text).c_str(), nullptr);
  return (!entry.minimum || number >= static_cast<double>(*entry.minimum)) &&
         (!entry.maximum || number <= static_cast<double>(*entry.maximum));
}

// kSet also stands for a text that lost to a stronger source: nothing was wrong with it, so no
// warning is due.
enum class Outcome { kSet, kUnknown, kRefused };

Outcome Set(std::string_view name, std::string_view text, Source source) {
  std::vector<ChangeCallback> callbacks;
  std::function<void()> changed;
  {
    std::lock_guard lock(registry().mutex);
    const auto found = registry().flags.find(name);
    if (found == registry().flags.end()) return Outcome::kUnknown;
    Flag& flag = found->second;
    // Equal strength passes, so the later of two configuration files wins, while a file read after
    // the command line changes nothing.
    if (source < flag.source) return Outcome::kSet;
    const std::string old_text = flag.entry.format();
    // The limits come first because parse already changes the variable; a text outside them must
    // not get that far.
    if (!IsAllowed(flag.entry, text) || !flag.entry.parse(text)) return Outcome::kRefused;
    // Even a text equal to the present value claims the flag for its source, so weaker sources
    // can't change it afterwards.
    flag.source = source;
    if (text == old_text) return Outcome::kSet;
    ++registry().generation;
    // A text can differ from old_text and still mean the same value, as 1.0 and 1 may for a
    // number. Then `changed` stays empty, though the generation has risen and the callbacks still
    // run.
    if (flag.entry.format() != old_text) changed = flag.entry.changed;
    const auto [first, last] = registry().callbacks.equal_range(name);
    for (auto callback = first; callback != last; ++callback) callbacks.push_back(callback->second);
  }
  // Called from copies after this function has let go of the lock, so a slow callback doesn't hold
  // up other threads. When RegisterFlag is the caller, its own lock is still held.
  if (changed) changed();
  for (const ChangeCallback& callback : callbacks) callback(name, text);
  return Outcome::kSet;
}

void SetAndReport(std::string_view name, std::string_view text, Source source, std::string_view origin) {
  switch (Set(name, text, source)) {
    case Outcome::kSet:
      break;
    case Outcome::kUnknown: {
      log::Debug("{}: there is no flag {} yet", origin, name);
      std::lock_guard lock(registry().mutex);
      EarlyText& early = registry().early[std::string(name)];
      // A new entry starts at kDefault, so the first text gets in. After that a configuration file
      // can't displace a text from the command line, and between equals the last one stays.
      if (source >= early.source) early = {std::string(text), source};
      break;
    }
    case Outcome::kRefused:
      log::Warn("{}: {} can't be \"{}\"; it stays as it was", origin, name, text);
      break;
  }
}

// An unknown name gives an empty text and leaves `type` untouched, so the type that the caller
// preset holds.
std::string FormattedValue(std::string_view name, ValueType* type = nullptr) {
  std::lock_guard lock(registry().mutex);
  const auto found = registry().flags.find(name);
  if (found == registry().flags.end()) return {};
  if (type) *type = found->second.entry.type;
  return found->second.entry.format();
}

}  // namespace

std::optional<uint64_t> RegisterFlag(FlagEntry entry) {
  if (entry.name.empty() || !entry.parse || !entry.format) return std::nullopt;
  std::lock_guard lock(registry().mutex);
  const std::string name = entry.name;
  const auto [place, added] = registry().flags.try_emplace(name, Flag{std::move(entry)});
  if (!added) return std::nullopt;
  // Taken out of the map, so it is used once, and with its own source: a command line text given
  // before registration still outranks a configuration file read later.
  if (const auto early = registry().early.extract(name)) Set(name, early.mapped().text, early.mapped().source);
  return ++registry().generation;
}

// While the process ends, its other threads are gone, and one of them may have held the registry's lock.
void UnregisterFlag(std::string_view name) noexcept {
  if (RtlDllShutdownInProgress()) return;
  std::lock_guard lock(registry().mutex);
  const auto found = registry().flags.find(name);
  if (found == registry().flags.end()) return;
  // Must run before the erase, which destroys this function object along with the entry.
  if (found->second.entry.unregistered) found->second.entry.unregistered();
  registry().flags.erase(found);
  ++registry().generation;
}

void FlagRegistrar::apply_(const std::function<void(FlagEntry&)>& change) {
  std::lock_guard lock(registry().mutex);
  const auto found = registry().flags.find(name_);
  if (found != registry().flags.end()) change(found->second.entry);
}

// Copies in name order, so that ApplyEnvironment can set flags while it walks them.
std::vector<FlagEntry> Flags() {
  std::lock_guard lock(registry().mutex);
  std::vector<FlagEntry> entries;
  for (const auto& [name, flag] : registry().flags) entries.push_back(flag.entry);
  return entries;
}

template <>
std::string Query<std::string>(std::string_view name) {
  return FormattedValue(name);
}
template <>
bool Query<bool>(std::string_view name) {
  return ParseBool(FormattedValue(name));
}
template <>
double Query<double>(std::string_view name) {
  return std::strtod(FormattedValue(name).c_str(), nullptr);
}
template <>
int32_t Query<int32_t>(std::string_view name) {
  return static_cast<int32_t>(std::strtoll(FormattedValue(name).c_str(), nullptr, 10));
}
template <>
uint32_t Query<uint32_t>(std::string_view name) {
  return static_cast<uint32_t>(std::strtoll(FormattedValue(name).c_str(), nullptr, 10));
}

std::string GetFlagByName(std::string_view name) { return FormattedValue(name); }

// Goes by the value, not by its source: a flag set to its default text on the command line counts
// as default.
bool HasNonDefaultValue(std::string_view name) {
  std::lock_guard lock(registry().mutex);
  const auto found = registry().flags.find(name);
  return found != registry().flags.end() && found->second.entry.format() != found->second.entry.default_text;
}

// kProgram outranks the other sources, so false means an unknown flag or a refused text. Unlike
// SetAndReport, this keeps no text for a flag that comes later.
bool SetFlagByName(std::string_view name, std::string_view text) {
  return Set(name, text, Source::kProgram) == Outcome::kSet;
}

void RegisterChangeCallback(std::string_view name, ChangeCallback callback) {
  std::lock_guard lock(registry().mutex);
  registry().callbacks.emplace(name, std::move(callback));
}

uint64_t Generation() { return registry().generation.load(std::memory_order_relaxed); }

std::vector<std::string> Init(int argument_count, char** utf8_arguments) {
  std::vector<std::string> positional;
  for (int i = 1; i < argument_count; ++i) {
    const std::string_view argument = utf8_arguments[i];
    if (!argument.starts_with("--") || argument.size() == 2) {
      positional.emplace_back(argument);
      continue;
    }
    const std::string_view option = argument.substr(2);
    const size_t equals = option.find('=');
    const std::string_view name = option.substr(0, equals);
    ValueType type = ValueType::kText;
    // Leaves kText for a flag not registered yet, so such a flag is kept for later only as
    // --name=value; a plain --name gets the warning.
    FormattedValue(name, &type);
    if (equals != std::string_view::npos) {
      SetAndReport(name, option.substr(equals + 1), Source::kCommandLine, "command line");
    } else if (type == ValueType::kBool) {
      SetAndReport(name, "true", Source::kCommandLine, "command line");
    } else {
      log::Warn("command line: --{} needs a value", name);
    }
  }
  return positional;
}

void ApplyEnvironment() {
  for (const FlagEntry& flag : Flags()) {
    const std::optional<std::string> text = EnvironmentText("QUOR_FLAG_" + flag.name);
    if (text) SetAndReport(flag.name, *text, Source::kEnvironment, "environment");
  }
}

bool LoadConfig(const std::filesystem::path& file) {
  const std::string origin = path_to_utf8(file.filename());
  const std::optional<std::string> toml = ReadWholeFile(file);
  if (!toml) {
    log::Warn("{} can't be read", origin);
    return false;
  }
  if (files::IsMarkedUtf16(*toml)) {
    log::Warn("{} is not used: its text is UTF-16, not UTF-8", origin);
    return false;
  }
  LoadConfigText(*toml, origin);
  std::lock_guard lock(registry().mutex);
  registry().config_files.push_back(file);
  return true;
}

// Finds the file whose value for the flag wins over the one in `file`. With A, B and C read in
// that order and `file` being A, C is searched first, then B, and the walk stops at A. A `file`
// that was never read stops nothing, so the whole list is searched.
std::filesystem::path LaterConfigFile(const std::filesystem::path& file, std::string_view flag) {
  std::lock_guard lock(registry().mutex);
  for (const std::filesystem::path& later : registry().config_files | std::views::reverse) {
    if (later == file) break;
    if (files::HasTomlKey(ReadWholeFile(later).value_or(""), flag)) return later;
  }
  return {};
}

void LoadConfigText(std::string_view toml, std::string_view origin) {
  constexpr size_t kMostTold = 10;
  std::vector<std::string> faults;
  const formats::ConfigValues values = formats::ReadConfigValues(toml, &faults);
  for (size_t i = 0; i < std::min(faults.size(), kMostTold); ++i) log::Warn("{}, {}", origin, faults[i]);
  if (faults.size() > kMostTold) log::Warn("{}: {} more lines are not used", origin, faults.size() - kMostTold);
  for (const auto& [name, text] : values) SetAndReport(name, text, Source::kConfigFile, origin);
}

}  // namespace rex::cvar
