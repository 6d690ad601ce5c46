/*
 * Edits configuration text line by line instead of parsing and rewriting it, which is how
 * comments, order and spacing survive. SetConfigValue copies each line through until it meets the
 * key's own line or the first table header, and puts the setting there.
 */
#include "config_edit.h"

#include <algorithm>

namespace rex::formats {
namespace {

std::string_view TrimStart(std::string_view text) {
  return text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
}

bool IsLineOf(std::string_view line, std::string_view key) {
  line = TrimStart(line);
  // The equals sign must follow the key, so that "vol" doesn't match the line "volume = 1".
  return line.starts_with(key) && TrimStart(line.substr(key.size())).starts_with('=');
}

// Where the comment behind a one-line value begins; the line's length when it has none.
size_t FindComment(std::string_view line) {
  char quote = 0;
  for (size_t i = 0; i < line.size(); ++i) {
    // Only double-quoted TOML texts have escapes. In "a\"#b" the skipped quote doesn't end the
    // text, so the # isn't taken for a comment.
    if (quote == '"' && line[i] == '\\') {
      ++i;
    } else if (quote ? line[i] == quote : line[i] == '"' || line[i] == '\'') {
      quote = quote ? 0 : line[i];
    } else if (!quote && line[i] == '#') {
      return i;
    }
  }
  return line.size();
}

}  // namespace

std::string TomlText(std::string_view text) {
  std::string quoted = "\"";
  for (const char c : text) {
    constexpr std::string_view kDigits = "0123456789abcdef";
    const auto code = static_cast<unsigned char>(c);
    if (c == '"' || c == '\\') quoted += '\\';
    if (code < 0x20 || code == 0x7F) {
      quoted += "\\u00";
      quoted += kDigits[code >> 4];
      quoted += kDigits[code & 15];
    } else {
      quoted += c;
    }
  }
  return quoted + '"';
}

std::string SetConfigValue(std::string_view toml, std::string_view key, std::string_view value) {
  const std::string_view line_end = toml.find("\r\n") == std::string_view::npos ? "\n" : "\r\n";
  std::string setting(key);
  setting.append(" = ").append(value);
  std::string result;
  bool written = false;
  for (size_t start = 0; start < toml.size();) {
    const size_t end = std::min(toml.find('\n', start), toml.size() - 1) + 1;
    std::string_view line = toml.substr(start, end - start);
    start = end;
    // Below a header the key would belong to that table, so this is the last place at the top
    // level.
    if (!written && TrimStart(line).starts_with('[')) {
      result.append(setting).append(line_end);
      written = true;
    }
    if (!written && IsLineOf(line, key)) {
      std::string_view comment = line.substr(FindComment(line));
      result += setting;
      if (!comment.empty()) result.append(" ").append(comment);
      // A kept comment still carries the line's own ending; without one, the ending was cut off
      // with the old value.
      if (comment.empty()) result += line_end;
      written = true;
    } else {
      result += line;
    }
  }
  if (written) return result;
  if (!result.empty() && !result.ends_with('\n')) result += line_end;
  return result.append(setting).append(line_end);
}

}  // namespace rex::formats
