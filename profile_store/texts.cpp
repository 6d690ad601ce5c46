#include <windows.h>

#include <cmath>
#include <cstdio>
#include <stdexcept>

#include "profile_store/files.h"

namespace profile_store {

namespace {

bool StartsCharacter(char byte) { return (static_cast<uint8_t>(byte) & 0xC0) != 0x80; }

std::string Convert(std::wstring_view text, DWORD flags) {
  const int length = static_cast<int>(text.size());
  const int size = WideCharToMultiByte(CP_UTF8, flags, text.data(), length, nullptr, 0, nullptr, nullptr);
  std::string result(size, '\0');
  WideCharToMultiByte(CP_UTF8, flags, text.data(), length, result.data(), size, nullptr, nullptr);
  return result;
}

}  // namespace

std::string ToUtf8(std::wstring_view text) {
  if (text.empty()) return {};
  std::string result = Convert(text, WC_ERR_INVALID_CHARS);
  if (result.empty()) throw std::range_error("not valid UTF-16");
  return result;
}

std::wstring FromUtf8(std::string_view text) {
  if (text.empty()) return {};
  const int length = static_cast<int>(text.size());
  const int size = MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, text.data(), length, nullptr, 0);
  if (size == 0) throw std::range_error("not valid UTF-8");
  std::wstring result(size, L'\0');
  MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, text.data(), length, result.data(), size);
  return result;
}

std::string PathText(const Path& path) { return path.empty() ? std::string() : Convert(path.native(), 0); }

std::string_view Utf8Prefix(std::string_view text, size_t characters) {
  size_t started = 0;
  for (size_t at = 0; at < text.size(); ++at) {
    if (StartsCharacter(text[at]) && ++started > characters) return text.substr(0, at);
  }
  return text;
}

size_t Utf8Length(std::string_view text) {
  size_t length = 0;
  for (char byte : text) length += StartsCharacter(byte);
  return length;
}

std::string_view Trim(std::string_view text) {
  constexpr std::string_view kSpace = " \t\r\n";
  const size_t first = text.find_first_not_of(kSpace);
  if (first == text.npos) return {};
  return text.substr(first, text.find_last_not_of(kSpace) - first + 1);
}

std::string TomlString(std::string_view text) {
  std::string result = "\"";
  for (char byte : text) {
    switch (byte) {
      case '\t': result += "\\t"; break;
      case '\n': result += "\\n"; break;
      case '\r': result += "\\r"; break;
      case '"': result += "\\\""; break;
      case '\\': result += "\\\\"; break;
      default:
        if (static_cast<uint8_t>(byte) < 0x20 || byte == 0x7F) {
          char escaped[8];
          std::snprintf(escaped, sizeof escaped, "\\u%04X", byte);
          result += escaped;
        } else {
          result += byte;
        }
    }
  }
  return result + '"';
}

std::string ReadText(const toml::table& table, std::string_view key, std::string_view default_text) {
  const toml::value<std::string>* text = table[key].as_string();
  return text ? text->get() : std::string(default_text);
}

std::optional<int64_t> AsInteger(const toml::node* value) {
  if (!value) return std::nullopt;
  if (auto* integer = value->as_integer()) return integer->get();
  if (auto* boolean = value->as_boolean()) return boolean->get() ? 1 : 0;
  if (auto* number = value->as_floating_point()) {
    constexpr double kLimit = 9223372036854775808.0;  // 2^63
    const double whole = number->get();
    if (whole >= -kLimit && whole < kLimit && whole == std::floor(whole)) return static_cast<int64_t>(whole);
  }
  return std::nullopt;
}

int64_t ReadInteger(const toml::table& table, std::string_view key, int64_t default_value) {
  return AsInteger(table.get(key)).value_or(default_value);
}

}  // namespace profile_store
