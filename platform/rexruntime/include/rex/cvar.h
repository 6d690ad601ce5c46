// Configuration flags: named settings that the command line, the environment and the configuration files set.
//
// A flag's value lives in a variable of the file that defines it; the registry knows how to read and write it as text.
// Flags register during static initialisation, so all of them exist before the program's entry runs.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace rex::cvar {

enum class ValueType : uint32_t { kBool = 0, kInt32 = 1, kUint32 = 2, kDouble = 5, kText = 6 };
enum class Lifecycle : uint32_t { kStartOnly = 0, kAnyTime = 1 };

struct FlagEntry {
  std::string name;
  ValueType type = ValueType::kBool;
  std::string category;
  std::string description;
  std::function<bool(std::string_view)> parse;  // stores the value; false refuses the text and changes nothing
  std::function<std::string()> format;
  std::function<void()> changed;  // after parse has stored another value
  Lifecycle lifecycle = Lifecycle::kAnyTime;
  std::optional<int64_t> minimum;
  std::optional<int64_t> maximum;
  std::vector<std::string> allowed;  // empty: any text that parse takes
  std::function<void()> unregistered;
  std::string default_text;
  uint8_t hidden = 0;
  uint32_t order = 0;
};

// A value means that the flag is registered; none, that the name is taken or empty.
std::optional<uint64_t> RegisterFlag(FlagEntry entry);
void UnregisterFlag(std::string_view name) noexcept;

// Any thread. A flag that does not exist gives the type's zero.
template <typename T>
T Query(std::string_view name);
template <>
bool Query<bool>(std::string_view name);
template <>
int32_t Query<int32_t>(std::string_view name);
template <>
uint32_t Query<uint32_t>(std::string_view name);
template <>
double Query<double>(std::string_view name);
template <>
std::string Query<std::string>(std::string_view name);

std::vector<FlagEntry> Flags();  // by name

std::string GetFlagByName(std::string_view name);  // "" for an unknown flag
bool HasNonDefaultValue(std::string_view name);
// Wins over every other source, the command line included: derived settings are set with it.
bool SetFlagByName(std::string_view name, std::string_view text);

// Gets the text as it was set, on the thread that sets it, and stays for the life of the process.
using ChangeCallback = std::function<void(std::string_view name, std::string_view text)>;
void RegisterChangeCallback(std::string_view name, ChangeCallback callback);

// Moves on with every change of any flag: lets a thread keep values until it does.
uint64_t Generation();

// Applies every `--name=value` (and `--name`, for a bool that becomes true); gives the other arguments, without the
// program's path.
std::vector<std::string> Init(int argument_count, char** utf8_arguments);
void ApplyEnvironment();  // QUOR_FLAG_<name>=value, below the command line
// TOML: top-level keys named like flags. A later file wins over an earlier one, the command line over both. A file that
// can't be parsed changes nothing.
bool LoadConfig(const std::filesystem::path& file);
void LoadConfigText(std::string_view toml, std::string_view origin);  // likewise, from no file

// Registers one flag for the life of a static object.
class FlagRegistrar {
 public:
  explicit FlagRegistrar(FlagEntry entry) {
    std::string name = entry.name;
    if (RegisterFlag(std::move(entry))) name_ = std::move(name);
  }
  FlagRegistrar(FlagRegistrar&& other) noexcept : name_(std::exchange(other.name_, {})) {}
  FlagRegistrar& operator=(FlagRegistrar&&) = delete;
  ~FlagRegistrar() {
    if (!name_.empty()) UnregisterFlag(name_);
  }

  FlagRegistrar&& allowed(std::initializer_list<std::string> texts) && {
    apply_([&](FlagEntry& entry) { entry.allowed.assign(texts); });
    return std::move(*this);
  }
  FlagRegistrar&& lifecycle(Lifecycle value) && {
    apply_([&](FlagEntry& entry) { entry.lifecycle = value; });
    return std::move(*this);
  }

 private:
  void apply_(const std::function<void(FlagEntry&)>& change);

  std::string name_;
};

}  // namespace rex::cvar
