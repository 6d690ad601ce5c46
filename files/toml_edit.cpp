/*
 * Edits TOML line by line as plain text, without parsing it. SetTomlValue copies the lines to a
 * new string and swaps or adds just one, so the others keep their bytes. Take and TakeLine move a
 * view along the text as they go. The top level ends where a line begins with '[', and a byte
 * order mark is set aside before the first line is looked at.
 */
#include "files/toml_edit.h"

#include <algorithm>

namespace files {
namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

std::string_view TrimStart(std::string_view text) {
  return text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
}

bool Take(std::string_view& text, std::string_view start) {
  if (!text.starts_with(start)) return false;
  text.remove_prefix(start.size());
  return true;
}

// A key without quotes has an empty quote here, which Take finds everywhere. Only blanks may stand
// between the key and '=', so "width" doesn't match a line for "width2".
bool IsLineOf(std::string_view line, std::string_view key) {
  line = TrimStart(line);
  const std::string_view quote =
      line.starts_with('"') || line.starts_with('\'') ? line.substr(0, 1) : std::string_view();
  return Take(line, quote) && Take(line, key) && Take(line, quote) && TrimStart(line).starts_with('=');
}

// Takes the first line off the text, with its end.
std::string_view TakeLine(std::string_view& text) {
  const std::string_view line = text.substr(0, std::min(text.find('\n'), text.size() - 1) + 1);
  text.remove_prefix(line.size());
  return line;
}

}  // namespace

std::string_view WithoutTomlComment(std::string_view line) {
  char quote = 0;
  for (size_t i = 0; i < line.size(); ++i) {
    if (quote == '"' && line[i] == '\\') {
      ++i;
    } else if (quote ? line[i] == quote : line[i] == '"' || line[i] == '\'') {
      quote = quote ? 0 : line[i];
    } else if (!quote && line[i] == '#') {
      return line.substr(0, i);
    }
  }
  return line;
}

bool HasTomlKey(std::string_view toml, std::string_view key) {
  Take(toml, kByteOrderMark);
  while (!toml.empty()) {
    if (IsLineOf(TakeLine(toml), key)) return true;
  }
  return false;
}

std::string SetTomlValue(std::string_view toml, std::string_view key, std::string_view value) {
  const std::string_view line_end = toml.find("\r\n") == std::string_view::npos ? "\n" : "\r\n";
  std::string setting(key);
  setting.append(" = ").append(value);
  std::string result(Take(toml, kByteOrderMark) ? kByteOrderMark : "");
  bool written = false;
  while (!toml.empty()) {
    const std::string_view line = TakeLine(toml);
    // Behind this line the setting would belong to a table, so it has to go in before.
    if (!written && TrimStart(line).starts_with('[')) {
      result.append(setting).append(line_end);
      written = true;
    }
    if (!written && IsLineOf(line, key)) {
      // The comment runs from '#' through the line's own end, so a line end is added only where
      // there is no comment.
      const std::string_view comment = line.substr(WithoutTomlComment(line).size());
      result += setting;
      if (!comment.empty()) result.append(" ").append(comment);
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

}  // namespace files
