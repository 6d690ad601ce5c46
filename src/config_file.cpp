/*
 * Gives the runtime its default settings and then adds to the player's file those that it lacks.
 * MissingSettings walks through the default text line by line and collects each absent setting
 * with its comments, and EnsureRuntimeConfig appends the result. An absent file lacks them all and
 * so receives the whole text.
 */
#include "src/config_file.h"

#include <string>
#include <string_view>

#include "files/files.h"
#include "files/texts.h"
#include "files/toml_edit.h"
#include "rex/cvar.h"
#include "src/default_config.h"

namespace quor {
namespace {

// The settings of the default text that the existing one lacks, each with the comments in front of it.
std::string MissingSettings(std::string_view existing) {
  std::string missing;
  std::string comments;
  std::string_view rest = kDefaultConfigText;
  while (!rest.empty()) {
    // Relies on a line break at the end of the default text: without one, npos + 1 is 0 and the
    // loop would not advance.
    const size_t length = rest.find('\n') + 1;
    const std::string_view line = rest.substr(0, length);
    rest.remove_prefix(length);
    if (line.front() == '#') {
      comments += line;
      continue;
    }
    // The key ends at the first space: `log_level = "info"` gives log_level.
    const std::string_view key = line.substr(0, line.find(' '));
    if (!files::HasTomlKey(existing, key)) (missing += comments) += line;
    // Also after a setting that is already there, or its comments would end up above the next one
    // that is added.
    comments.clear();
  }
  return missing;
}

}  // namespace

void EnsureRuntimeConfig(const std::filesystem::path& path) {
  // Comes before the returns below, so the defaults hold even when the file can't be used.
  rex::cvar::LoadConfigText(kDefaultConfigText, "the defaults");
  std::string text;
  if (files::ReadWhole(path, text) == files::ReadResult::kUnreadable) return;
  // UTF-8 text appended to a UTF-16 file would make it unreadable.
  if (files::IsMarkedUtf16(text)) return;
  const std::string missing = MissingSettings(text);
  if (missing.empty()) return;
  // Otherwise the first added line would continue the file's last one.
  if (!text.empty() && text.back() != '\n') text += '\n';
  files::ReplaceWhole(path, text + missing);
}

}  // namespace quor
