// Files, folders and texts of the profile store. Nothing here logs; a failure is a result.
#pragma once

#define TOML_EXCEPTIONS 0
#include <toml++/toml.hpp>

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace profile_store {

using Path = std::filesystem::path;

// The difference between "is not there" and "can't be read now" decides whether a file may be written anew.
enum class FileState { kMissing, kUnreadable, kRead };
FileState ReadWholeFile(const Path& file, std::string& bytes);

// The file's top-level table; none when it can't be read or is not valid TOML.
std::optional<toml::table> ParseFile(const Path& file);
// The same, telling whether the file exists but could not be read.
std::optional<toml::table> ParseFile(const Path& file, FileState& state);

// Readers see the old file or the whole new one, whenever the writer ends. False when the bytes are not in place: also
// when another program writes the same file at that moment.
bool WriteFileAtomically(const Path& file, std::string_view bytes);

// Values of other types give the default, but for whole floating-point numbers and booleans read as integers.
std::string ReadText(const toml::table& table, std::string_view key, std::string_view default_text = "");
std::optional<int64_t> AsInteger(const toml::node* value);
int64_t ReadInteger(const toml::table& table, std::string_view key, int64_t default_value = 0);

std::string TomlString(std::string_view text);
std::string ToUtf8(std::wstring_view text);    // throws std::range_error on an unpaired surrogate
std::wstring FromUtf8(std::string_view text);  // throws std::range_error on invalid bytes
std::string PathText(const Path& path);        // for messages: what can't be converted is replaced
std::string_view Utf8Prefix(std::string_view text, size_t characters);
size_t Utf8Length(std::string_view text);
std::string_view Trim(std::string_view text);

struct FolderEntry {
  enum class Kind { kFile, kFolder, kOther, kUnknown };  // of what a link leads to; unknown: it leads nowhere
  Path path;
  Kind kind = Kind::kUnknown;
  bool link = false;  // a symbolic link or junction
  uint32_t error = 0;  // why the kind is unknown
};

// Both give a Windows error code, 0 when the end was reached. Links to folders are listed, never entered.
uint32_t ListFolder(const Path& folder, std::vector<FolderEntry>& entries);
// Parents before their contents, until `visit` gives false.
uint32_t WalkTree(const Path& folder, const std::function<bool(const FolderEntry& entry, const Path& relative)>& visit);

// A folder (links followed) that holds a regular file somewhere below it.
bool HasFiles(const Path& folder);
// The same for a folder that is about to be replaced: one that can't be looked through counts as holding files.
bool MayHaveFiles(const Path& folder);

// Adds the files copied to `files`; `error` says what failed.
bool CopyTree(const Path& source, const Path& target, int32_t& files, std::string& error);
// Every regular file of `source` lies in `copy` byte for byte.
bool VerifyCopy(const Path& source, const Path& copy, std::string& error);
// As far as it goes; links are removed, not what they lead to.
void RemoveTree(const Path& folder);
bool Exists(const Path& path);
bool IsFolder(const Path& path);  // links followed
bool IsRegularFile(const Path& path);
bool MoveItem(const Path& from, const Path& to);

}  // namespace profile_store
