// Files, folders and texts of the profile store. Nothing here logs; a failure is a result.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "files/files.h"
#include "files/folders.h"
#include "files/texts.h"
#include "files/toml.h"

namespace profile_store {

// As the store's own sources call them.
using files::AsInteger;
using files::Exists;
using files::FolderEntry;
using files::IsFolder;
using files::IsRegularFile;
using files::ListFolder;
using files::Path;
using files::ReadResult;
using files::RemoveTree;
using files::TomlString;
using files::Utf8Length;
using files::Utf8Prefix;
using files::WalkTree;

// Now, without waiting for its end. GetLastError tells why it can't be read.
bool IsHeld(const Path& file);

// The file's top-level table; none when it can't be read or is not valid TOML, which `read` tells apart.
std::optional<toml::table> ParseFile(const Path& file, ReadResult& read);
std::optional<toml::table> ParseFile(const Path& file);

inline bool WriteFileAtomically(const Path& file, std::string_view bytes) { return files::ReplaceWhole(file, bytes); }
// Refuses what could not be read back, such as a text that was cut amid a character.
bool WriteTomlFile(const Path& file, std::string_view toml);

// Values of other types give the default, but for those that AsInteger takes.
std::string ReadText(const toml::table& table, std::string_view key, std::string_view default_text = "");
int64_t ReadInteger(const toml::table& table, std::string_view key, int64_t default_value = 0);

inline std::string_view Trim(std::string_view text) { return files::Trim(text, " \t\r\n"); }
std::string ToUtf8(std::wstring_view text);    // throws std::range_error on an unpaired surrogate
std::wstring FromUtf8(std::string_view text);  // throws std::range_error on invalid bytes
std::string PathText(const Path& path);        // for messages: what can't be converted is replaced

// A folder (links followed) that holds a regular file somewhere below it.
bool HasFiles(const Path& folder);
// The same for a folder that is about to be replaced: one that can't be looked through counts as holding files.
bool MayHaveFiles(const Path& folder);

// Counts the copied files on; `error` says what failed.
bool CopyTree(const Path& source, const Path& target, int32_t& copied_files, std::string& error);
// Every regular file of `source` lies in `copy` byte for byte, and no power cut takes it any more.
bool VerifyCopy(const Path& source, const Path& copy, std::string& error);

}  // namespace profile_store
