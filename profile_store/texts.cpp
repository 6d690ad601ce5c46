/*
 * Converts between UTF-8 and UTF-16 and reads TOML values with a default to fall back on. ToUtf8
 * and FromUtf8 throw std::range_error for invalid text, so ids and folder names survive the way
 * there and back; PathText does not check, which suits messages.
 */
#include <stdexcept>

#include "profile_store/files.h"

namespace profile_store {

std::string ToUtf8(std::wstring_view text) {
  std::string utf8 = files::ToUtf8(text);
  // Text that does not survive the round trip, such as half a surrogate pair, shows up here.
  if (files::FromUtf8(utf8) != text) throw std::range_error("not valid UTF-16");
  return utf8;
}

std::wstring FromUtf8(std::string_view text) {
  if (!files::IsUtf8(text)) throw std::range_error("not valid UTF-8");
  return files::FromUtf8(text);
}

std::string PathText(const Path& path) { return files::ToUtf8(path.native()); }

std::string ReadText(const toml::table& table, std::string_view key, std::string_view default_text) {
  const toml::value<std::string>* text = table[key].as_string();
  // Null for a missing key and also for a value of another type, so both give the default.
  return text ? text->get() : std::string(default_text);
}

int64_t ReadInteger(const toml::table& table, std::string_view key, int64_t default_value) {
  return AsInteger(table.get(key)).value_or(default_value);
}

}  // namespace profile_store
