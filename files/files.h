// Whole files that another program may hold for a moment, and that must never be lost half-written.
//
// Virus scanners look into every new file, backups hold one while they copy it, and the launcher and the game read each
// other's. Whatever fails for such a reason is tried again for two seconds.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace files {

using Path = std::filesystem::path;

// The difference between "is not there" and "can't be read now" decides whether a file may be written anew.
// On Windows, GetLastError tells why it can't.
enum class ReadResult { kRead, kMissing, kUnreadable };
ReadResult ReadWhole(const Path& file, std::string& bytes);

// Readers see the old file or the whole new one, whenever the writer ends, be it with the power; writers of one file
// take turns. Missing folders are made. False: the old file is as it was.
bool ReplaceWhole(const Path& file, std::string_view bytes);

// A file takes the place of another one, a folder only goes where nothing is. On Windows, GetLastError tells why not.
bool Move(const Path& from, const Path& to);

bool Remove(const Path& file);  // also when there is none

// Takes the place of an older copy.
bool Copy(const Path& from, const Path& to);
// Until this returns, the power may still take what was written.
bool Flush(const Path& file);

// Leaves a copy beside the file, "name.old" or the next free number; true when there is nothing to copy as well.
bool KeepCopy(const Path& file);

}  // namespace files
