/*
 * Reads TOML into the library's tables, gets integers out of its nodes and writes strings in
 * TOML's form. ParseToml first scans the raw text for a key with too many dots, and the library
 * sees the text only if there is none; both kinds of failure end in the same pair of line and
 * message. The scan knows just enough of the syntax to pass over strings and comments.
 */
#include "files/toml.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace files {
namespace {

// Behind the string that begins at a quote, be it of one line or of several.
size_t EndOfString(std::string_view text, size_t start) {
  const char quote = text[start];
  const bool many_lines = text.substr(start, 3) == std::string(3, quote);
  const std::string_view end = text.substr(start, many_lines ? 3 : 1);
  for (size_t at = start + end.size(); at < text.size(); ++at) {
    if (text.substr(at).starts_with(end)) return at + end.size();
    // An escaped quote doesn't end the string. Strings in single quotes have no escapes.
    if (quote == '"' && text[at] == '\\') ++at;
    // A string of one line that isn't closed ends before the line break, so that the caller still
    // sees the break and starts its count anew.
    if (!many_lines && at < text.size() && text[at] == '\n') return at;
  }
  return text.size();
}

// Each part of a dotted key is a table in a table, and the library frees them by recursion. Gives the place of a key
// that goes too far.
size_t FindEndlessKey(std::string_view text) {
  // A key of 33 parts passes; the 33rd dot is one too many.
  constexpr int kMostDots = 32;
  int dots = 0;
  for (size_t at = 0; at < text.size();) {
    if (text[at] == '"' || text[at] == '\'') {
      at = EndOfString(text, at);
      continue;
    }
    if (text[at] == '#') {
      at = std::min(text.find('\n', at), text.size());
      continue;
    }
    if (text[at] == '.' && ++dots > kMostDots) return at;
    // Each of these ends a key, so dots add up only within one: a.b.c = 1.5 counts two, then one.
    if (std::string_view("=,[]{}\n").find(text[at]) != std::string_view::npos) dots = 0;
    ++at;
  }
  return text.npos;
}

}  // namespace

std::optional<toml::table> ParseToml(std::string_view text, TomlError* error) {
  if (const size_t endless = FindEndlessKey(text); endless != text.npos) {
    if (error)
      *error = {1 + static_cast<size_t>(std::ranges::count(text.substr(0, endless), '\n')), "a key has too many parts"};
    return std::nullopt;
  }
  toml::parse_result parsed = toml::parse(text);
  if (parsed) return std::move(parsed).table();
  if (error) *error = {parsed.error().source().begin.line, std::string(parsed.error().description())};
  return std::nullopt;
}

std::optional<int64_t> AsInteger(const toml::node* value) {
  if (!value) return std::nullopt;
  if (const auto* integer = value->as_integer()) return integer->get();
  if (const auto* boolean = value->as_boolean()) return boolean->get() ? 1 : 0;
  if (const auto* number = value->as_floating_point()) {
    constexpr double kLimit = 9223372036854775808.0;  // 2^63
    const double whole = number->get();
    // 2^63 itself is one more than int64_t holds, while -2^63 just fits. 3.0 gives 3, 3.5 gives
    // nothing, and NaN fails the comparisons.
    if (whole >= -kLimit && whole < kLimit && whole == std::floor(whole)) return static_cast<int64_t>(whole);
  }
  return std::nullopt;
}

std::string TomlString(std::string_view text) {
  std::string result = "\"";
  for (const char byte : text) {
    switch (byte) {
      case '\t':
        result += "\\t";
        break;
      case '\n':
        result += "\\n";
        break;
      case '\r':
        result += "\\r";
        break;
      case '"':
        result += "\\\"";
        break;
      case '\\':
        result += "\\\\";
        break;
      default:
        // The cast keeps the bytes of UTF-8 from 0x80 up, negative in a signed char, out of this
        // branch: they are copied as they are.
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

}  // namespace files
