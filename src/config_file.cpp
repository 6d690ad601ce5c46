#include "src/config_file.h"

#include <cstdio>
#include <optional>
#include <string>
#include <string_view>

#include "rex/filesystem.h"
#include "src/default_config.h"

namespace quor {
namespace {

void Write(const std::filesystem::path& path, const char* mode, std::string_view text) {
  FILE* file = rex::filesystem::OpenFile(path, mode);
  if (!file) return;
  std::fwrite(text.data(), 1, text.size(), file);
  std::fclose(file);
}

constexpr bool IsBlank(char c) { return c == ' ' || c == '\t'; }

// Whether a line of the text sets this key. Only blanks may stand around it: a key in a comment is not set.
bool HasKey(std::string_view text, std::string_view key) {
  for (size_t at = text.find(key); at != text.npos; at = text.find(key, at + key.size())) {
    size_t before = at;
    while (before > 0 && IsBlank(text[before - 1])) --before;
    size_t behind = at + key.size();
    while (behind < text.size() && IsBlank(text[behind])) ++behind;
    if ((before == 0 || text[before - 1] == '\n') && behind < text.size() && text[behind] == '=') return true;
  }
  return false;
}

// The settings of the default text that the existing one lacks, each with the comments in front of it.
std::string MissingSettings(std::string_view existing) {
  std::string missing;
  std::string comments;
  std::string_view rest = kDefaultConfigText;
  while (!rest.empty()) {
    const size_t length = rest.find('\n') + 1;
    const std::string_view line = rest.substr(0, length);
    rest.remove_prefix(length);
    if (line.front() == '#') {
      comments += line;
      continue;
    }
    const std::string_view key = line.substr(0, line.find(' '));
    if (!HasKey(existing, key)) (missing += comments) += line;
    comments.clear();
  }
  return missing;
}

}  // namespace

void EnsureRuntimeConfig(const std::filesystem::path& path) {
  std::error_code error;
  if (std::filesystem::status(path, error).type() == std::filesystem::file_type::not_found) {
    Write(path, "wb", kDefaultConfigText);
    return;
  }
  const std::optional<std::string> text = rex::ReadWholeFile(path);
  if (!text) return;
  std::string missing = MissingSettings(*text);
  if (missing.empty()) return;
  if (!text->empty() && text->back() != '\n') missing.insert(0, 1, '\n');
  Write(path, "ab", missing);
}

}  // namespace quor
