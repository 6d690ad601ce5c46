#include "formats/config_file.h"

#define TOML_EXCEPTIONS 0
#include <toml++/toml.hpp>

#include <cstdio>

namespace rex::formats {
namespace {

std::optional<std::string> AsText(const toml::node& value) {
  if (const auto* text = value.as_string()) return text->get();
  if (const auto* boolean = value.as_boolean()) return boolean->get() ? "true" : "false";
  if (const auto* integer = value.as_integer()) return std::to_string(integer->get());
  if (const auto* number = value.as_floating_point()) {
    char text[40];
    std::snprintf(text, sizeof text, "%.17g", number->get());
    return text;
  }
  return std::nullopt;
}

}  // namespace

std::optional<ConfigValues> ReadConfigValues(std::string_view toml, std::string* error) {
  const toml::parse_result parsed = toml::parse(toml);
  if (!parsed) {
    if (error) {
      *error = "line " + std::to_string(parsed.error().source().begin.line) + ": " +
               std::string(parsed.error().description());
    }
    return std::nullopt;
  }
  ConfigValues values;
  for (const auto& [key, value] : parsed.table()) {
    if (std::optional<std::string> text = AsText(value)) values.emplace_back(key.str(), std::move(*text));
  }
  return values;
}

}  // namespace rex::formats
