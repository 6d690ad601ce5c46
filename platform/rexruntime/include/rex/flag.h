// How a source file defines its flags: a variable, and a static registrar made from it.
//
//   std::atomic<bool> skip_intro{false};
//   const rex::cvar::FlagRegistrar skip_intro_flag(
//       rex::cvar::Describe("quor_skip_intro", "QUOR", "Skip the intro movies", skip_intro));
//
// The variable's value at that moment is the default.
#pragma once

#include <atomic>
#include <mutex>

#include "rex/cvar.h"

namespace rex::cvar {

// The text rules of the value types. None when the text is refused.
bool ParseBool(std::string_view text);                     // "1", "yes" and "true" are true, all else is false
std::optional<int32_t> ParseInt32(std::string_view text);  // "-12fps" is -12
std::optional<double> ParseDouble(std::string_view text);  // the whole text must be one number, and finite
std::string FormatDouble(double value);                    // six decimals

// A text that one thread may change while others read it.
class TextFlag {
 public:
  TextFlag() = default;
  explicit TextFlag(std::string text) : text_(std::move(text)) {}
  std::string value() const {
    std::lock_guard lock(mutex_);
    return text_;
  }
  void set(std::string_view text) {
    std::lock_guard lock(mutex_);
    text_ = text;
  }

 private:
  mutable std::mutex mutex_;  // guards text_
  std::string text_;
};

FlagEntry Describe(std::string name, std::string category, std::string description, std::atomic<bool>& value);
FlagEntry Describe(std::string name, std::string category, std::string description, std::atomic<int32_t>& value);
FlagEntry Describe(std::string name, std::string category, std::string description, std::atomic<uint32_t>& value);
FlagEntry Describe(std::string name, std::string category, std::string description, std::atomic<double>& value);
FlagEntry Describe(std::string name, std::string category, std::string description, TextFlag& value);

}  // namespace rex::cvar

// The runtime's own flags that the program reads or writes in place.
std::string& FLAGS_game_data_root_storage_();
std::string& FLAGS_user_data_root_storage_();
std::string& FLAGS_update_data_root_storage_();
std::string& FLAGS_cache_root_storage_();
std::string& FLAGS_metadata_root_storage_();
std::string& FLAGS_profile_root_storage_();
std::string& FLAGS_profile_name_storage_();
int32_t& FLAGS_rexcrt_heap_size_mb_storage_();
