// The form of quor.toml and quor_options.toml: flat lines of key = value, as the game and the launcher write them, and
// what each key means to the options.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "launcher/options/options.h"

namespace launcher {

// Key to value, the outer quotes gone and escapes as they stand.
using KeyValueMap = std::map<std::string, std::string, std::less<>>;

// Adds a file's pairs; a key that is there already takes the new value. False: some lines could not be understood.
bool ReadKeyValues(std::string_view file, KeyValueMap& map);

int32_t ValueAsInt(const KeyValueMap& map, std::string_view key, int32_t otherwise);
bool ValueAsBool(const KeyValueMap& map, std::string_view key, bool otherwise);
double ValueAsDouble(const KeyValueMap& map, std::string_view key, double otherwise);
std::string ValueAsString(const KeyValueMap& map, std::string_view key);  // without its escapes

// The settings that a map holds, and the defaults for the rest. `dpi` turns the window's size into device pixels.
StoredOptions ParseOptions(const KeyValueMap& map, int32_t dpi);

// The whole options file, with CR LF line ends.
std::string FormatOptions(const Options& options);
// Whether a record made of this file, once saved, leaves out something that the file holds.
bool LosesSettings(std::string_view file);
bool IsControlByte(char letter);
// The text without control bytes and damaged characters: the game refuses a file that holds them, and a line end would
// start a setting of its own.
std::string PlainText(std::string_view text);
// The same as it stands between the quotes of a value.
std::string EscapeQuoted(std::string_view text);

}  // namespace launcher
