#include "launcher/updates/installation.h"

#include <algorithm>
#include <ranges>
#include <sstream>

#include "files/files.h"
#include "files/folders.h"
#include "files/texts.h"
#include "launcher/shell/log.h"
#include "launcher/updates/release_files.h"

namespace launcher {
namespace {

// One file on its way into the installation.
struct Replacement {
  std::string path;
  std::string old_copy;  // where the file that stood there goes; empty: none did
};
using Journal = std::vector<Replacement>;

constexpr const char* kLeftovers = "update-leftovers.txt";
constexpr const char* kJournal = "update/journal.txt";
constexpr const char* kJournalHead = "# Written by the launcher while it replaces these files, for its next start.\n";

Folder JournalFile(const Folder& exe_folder) { return exe_folder / kJournal; }

Folder Inside(const Folder& folder, const std::string& path) { return folder / files::FromUtf8(path); }

using files::Exists;

bool WriteJournal(const Folder& exe_folder, const Journal& journal) {
  std::string text = kJournalHead;
  for (const Replacement& file : journal) text += file.path + '\t' + file.old_copy + '\n';
  return files::ReplaceWhole(JournalFile(exe_folder), text);
}

bool IsInside(const Replacement& file) {
  return IsSafeRelativePath(file.path) && (file.old_copy.empty() || IsSafeRelativePath(file.old_copy));
}

// Empty: nothing was being replaced.
Journal ParseJournal(const std::string& text) {
  Journal journal;
  std::istringstream lines(text.substr(std::min(text.find('\n') + 1, text.size())));
  for (std::string line; std::getline(lines, line);) {
    const size_t tab = line.find('\t');
    Replacement file{line.substr(0, tab), tab == line.npos ? "" : line.substr(tab + 1)};
    if (IsInside(file)) journal.push_back(std::move(file));
  }
  return journal;
}

// At once: what is in use is tried again another time. A file that may not be written can be deleted all the same, but
// Windows wants to be told so.
bool DeleteOldCopy(const Folder& copy) {
  const DWORD attributes = GetFileAttributesW(copy.c_str());
  if (attributes == INVALID_FILE_ATTRIBUTES) return true;
  if (attributes & FILE_ATTRIBUTE_READONLY) SetFileAttributesW(copy.c_str(), attributes & ~FILE_ATTRIBUTE_READONLY);
  std::error_code error;
  return std::filesystem::remove(copy, error);
}

// A name beside the file that nothing has, or only an older copy that is of no more use.
std::string FreeOldName(const Folder& exe_folder, const std::string& path) {
  std::string name = path + kOldCopyMark;
  for (int number = 2; !DeleteOldCopy(Inside(exe_folder, name)); ++number)
    name = path + kOldCopyMark + std::to_string(number);
  return name;
}

Journal PlanReplacement(const Folder& exe_folder, std::vector<std::string> paths) {
  std::ranges::stable_partition(paths, [](const std::string& path) { return path != kLauncherFile; });
  Journal journal;
  for (std::string& path : paths) {
    std::string old_copy = Exists(Inside(exe_folder, path)) ? FreeOldName(exe_folder, path) : std::string();
    journal.push_back({std::move(path), std::move(old_copy)});
  }
  return journal;
}

// A folder of the installation may lie on another disk.
bool MoveIn(const Folder& from, const Folder& to) {
  return files::Move(from, to) ||
         (GetLastError() == ERROR_NOT_SAME_DEVICE && files::Copy(from, to) && files::Flush(to));
}

// Between its last two moves there is no file of that name: nothing else happens there. The first one waits for
// scanners that still look into the new file, and would make that moment longer.
bool Replace(const Folder& exe_folder, const Replacement& file, ReplaceFailure& failure) {
  const Folder target = Inside(exe_folder, file.path), old_copy = Inside(exe_folder, file.old_copy);
  const Folder source = Inside(NewFilesFolder(exe_folder), file.path), ready = WorkFolder(exe_folder) / "next";
  std::error_code ignored;
  std::filesystem::create_directories(target.parent_path(), ignored);
  const bool is_ready = files::Move(source, ready);
  const bool made_way = is_ready && (file.old_copy.empty() || files::Move(target, old_copy));
  if (made_way && MoveIn(ready, target)) return true;
  failure = {file.path, GetLastError(), is_ready && !made_way};
  return false;
}

// From any state in between. A file that has its old copy beside it is new, or missing. A new one that a program has
// loaded can be neither deleted nor replaced, but it can make way: the work folder goes once nothing in it is in use.
bool PutBack(const Folder& exe_folder, const Replacement& file) {
  const Folder target = Inside(exe_folder, file.path), old_copy = Inside(exe_folder, file.old_copy);
  if (!file.old_copy.empty() && !Exists(old_copy)) return true;
  const Folder undone = Inside(exe_folder, FreeOldName(exe_folder, "update/undone"));
  if (Exists(target) && !files::Move(target, undone) && GetLastError() != ERROR_NOT_SAME_DEVICE) return false;
  return file.old_copy.empty() ? files::Remove(target) || !Exists(target) : files::Move(old_copy, target);
}

// Returns the file that can't be put back yet, if any.
std::string RollBack(const Folder& exe_folder, const Journal& journal) {
  std::string in_use;
  for (const Replacement& file : std::views::reverse(journal))
    if (!PutBack(exe_folder, file)) in_use = file.path;
  if (in_use.empty() && !files::Remove(JournalFile(exe_folder))) in_use = kJournal;
  return in_use;
}

// The last file is in its place, and so are the others.
bool IsComplete(const Folder& exe_folder, const Journal& journal) {
  const Replacement& last = journal.back();
  return Exists(Inside(exe_folder, last.path)) && (last.old_copy.empty() || Exists(Inside(exe_folder, last.old_copy)));
}

// The old copies are listed while the journal still knows them; from its end on they may go.
void Complete(const Folder& exe_folder, const Journal& journal) {
  std::string list;
  files::ReadWhole(exe_folder / kLeftovers, list);
  for (const Replacement& file : journal)
    if (!file.old_copy.empty()) list += file.old_copy + "\r\n";
  if (!list.empty()) files::ReplaceWhole(exe_folder / kLeftovers, list);
  if (files::Remove(JournalFile(exe_folder))) RemoveListedFiles(exe_folder);
}

}  // namespace

Folder WorkFolder(const Folder& exe_folder) { return exe_folder / "update"; }

Folder NewFilesFolder(const Folder& exe_folder) { return WorkFolder(exe_folder) / "files"; }

files::FileHandle LockInstallation(const Folder& exe_folder) {
  return {exe_folder / "update.lock", GENERIC_WRITE, 0, CREATE_ALWAYS, FILE_FLAG_DELETE_ON_CLOSE};
}

bool ReplaceFiles(const Folder& exe_folder, std::vector<std::string> files, ReplaceFailure& failure) {
  const Journal journal = PlanReplacement(exe_folder, std::move(files));
  if (!WriteJournal(exe_folder, journal)) {
    failure = {kJournal, GetLastError()};
    return false;
  }
  for (const Replacement& file : journal) {
    if (Replace(exe_folder, file, failure)) continue;
    RollBack(exe_folder, journal);
    return false;
  }
  Complete(exe_folder, journal);
  return true;
}

bool IsWhole(const Folder& exe_folder) { return !Exists(JournalFile(exe_folder)); }

Interrupted FinishInterruptedUpdate(const Folder& exe_folder, std::string* in_use) {
  const auto blocked_by = [in_use](const std::string& file) {
    Log("an update was ended before its end: the old version comes back when %s is no longer in use", file.c_str());
    if (in_use) *in_use = file;
    return Interrupted::kBlocked;
  };
  std::string text;
  const files::ReadResult read = files::ReadWhole(JournalFile(exe_folder), text);
  if (read == files::ReadResult::kMissing) return Interrupted::kNone;
  if (read == files::ReadResult::kUnreadable) return blocked_by(kJournal);
  const Journal journal = ParseJournal(text);
  if (journal.empty()) {  // it is damaged, and must not keep later updates from their work
    Log("an update's journal names no files: it is removed");
    return files::Remove(JournalFile(exe_folder)) ? Interrupted::kNone : blocked_by(kJournal);
  }
  if (IsComplete(exe_folder, journal)) {
    Complete(exe_folder, journal);
    Log("an update was ended before its end: the new version is complete");
    return Interrupted::kNewVersion;
  }
  if (const std::string file = RollBack(exe_folder, journal); !file.empty()) return blocked_by(file);
  Log("an update was ended before its end: the old version is back");
  return Interrupted::kOldVersion;
}

void RemoveWorkFolder(const Folder& exe_folder) {
  if (IsWhole(exe_folder)) files::RemoveTree(WorkFolder(exe_folder));
}

void RemoveListedFiles(const Folder& exe_folder) {
  std::string list, kept;
  if (files::ReadWhole(exe_folder / kLeftovers, list) != files::ReadResult::kRead) return;
  std::istringstream lines(list);
  for (std::string line; std::getline(lines, line);) {
    if (line.ends_with('\r')) line.pop_back();
    if (!IsSafeRelativePath(line)) continue;
    if (!DeleteOldCopy(Inside(exe_folder, line))) kept += line + "\r\n";
  }
  if (kept.empty())
    files::Remove(exe_folder / kLeftovers);
  else if (kept != list)
    files::ReplaceWhole(exe_folder / kLeftovers, kept);
}

Interrupted RemoveUpdateLeftovers(const Folder& exe_folder, std::string* in_use) {
  if (!Exists(WorkFolder(exe_folder)) && !Exists(exe_folder / kLeftovers)) return Interrupted::kNone;
  const files::FileHandle lock = LockInstallation(exe_folder);
  if (!lock) return Interrupted::kNone;  // another launcher is at it
  const Interrupted interrupted = FinishInterruptedUpdate(exe_folder, in_use);
  if (interrupted == Interrupted::kBlocked) return interrupted;
  RemoveWorkFolder(exe_folder);
  RemoveListedFiles(exe_folder);
  return interrupted;
}

}  // namespace launcher
