/*
 * Reads the top-level values of a TOML text as plain texts, ready to be parsed again by whoever
 * owns the setting. The text is parsed as a whole first; only if that fails does each line get a
 * parse of its own, so one bad line doesn't cost the player the others.
 */
#include "formats/config_file.h"

#include <algorithm>
#include <cstdio>

#include "files/texts.h"
#include "files/toml.h"

namespace rex::formats {
namespace {

std::optional<std::string> AsText(const toml::node& value) {
  if (const auto* text = value.as_string()) return text->get();
  if (const auto* boolean = value.as_boolean()) return boolean->get() ? "true" : "false";
  if (const auto* integer = value.as_integer()) return std::to_string(integer->get());
  if (const auto* number = value.as_floating_point()) {
    char text[40];
    // 17 significant digits bring back exactly the same double, though 0.1 then reads
    // 0.10000000000000001.
    std::snprintf(text, sizeof text, "%.17g", number->get());
    return text;
  }
  return std::nullopt;
}

void AddValues(const toml::table& table, ConfigValues& values) {
  for (const auto& [key, value] : table) {
    // Arrays, tables and dates have no text form here and are passed over without a fault.
    if (std::optional<std::string> text = AsText(value))
      values.insert_or_assign(std::string(key.str()), std::move(*text));
  }
}

// The line is given separately, because an error from a single parsed line doesn't know its place
// in the file.
std::string Describe(size_t line, const files::TomlError& error) {
  return "line " + std::to_string(line) + ": " + error.what;
}

ConfigValues ReadLineByLine(std::string_view toml, std::vector<std::string>* faults) {
  ConfigValues values;
  for (size_t number = 1; !toml.empty(); ++number) {
    const size_t end = std::min(toml.find('\n'), toml.size());
    const std::string_view line = files::Trim(toml.substr(0, end));
    // The last line may lack a line feed; the limit keeps the cut within the text, and the loop
    // ends.
    toml.remove_prefix(std::min(end + 1, toml.size()));
    files::TomlError error;
    if (const std::optional<toml::table> table = files::ParseToml(line, &error)) {
      if (line.starts_with('[')) break;  // what follows lies in a table
      AddValues(*table, values);
    } else if (faults) {
      faults->push_back(Describe(number, error));
    }
  }
  return values;
}

}  // namespace

ConfigValues ReadConfigValues(std::string_view toml, std::vector<std::string>* faults) {
  files::TomlError error;
  const std::optional<toml::table> table = files::ParseToml(toml, &error);
  ConfigValues values;
  if (table) {
    AddValues(*table, values);
  } else {
    values = ReadLineByLine(toml, faults);
    // Lines that are sound one by one, such as a key that stands there twice.
    if (faults && faults->empty()) faults->push_back(Describe(error.line, error));
  }
  return values;
}

}  // namespace rex::formats
