// Downloadable content, as the launcher has it at hand: what its background tasks have found last, and what its page
// keeps. UI thread only.
#pragma once

#include <cstddef>
#include <cstdint>
#include <future>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "launcher/content/dlc_copies.h"
#include "launcher/content/dlc_library.h"
#include "launcher/parts/columns.h"
#include "launcher/parts/file_dialog.h"

namespace launcher {

// What the focus is on, for the footer.
enum class DlcFocus : int32_t { kOther = 0, kGroup = 1, kPackage = 2, kCopy = 3 };

struct DlcState {
  // A task that failed gives nothing, and what was found before it stays.
  std::future<std::optional<DlcLibrary>> library_task;
  std::optional<DlcLibrary> library;
  bool library_reread = false;  // once more when the running task is done
  bool searching = false;       // the player waits for the folder's packages; until then they can't be switched
  std::future<std::optional<std::vector<InstalledDlc>>> installed_task;
  std::optional<std::vector<InstalledDlc>> installed;
  bool installed_relist = false;
  std::future<std::optional<FreedDlc>> free_task;  // removes extracted copies
  bool started = false;
  std::string status;  // how the last removal went
  FileDialog dialog;

  std::map<uint64_t, bool> open_groups;  // those that the player opened or folded
  std::string remove_armed;              // the copy that the next press removes
  DlcFocus focus_kind = DlcFocus::kOther;
  bool focus_all_on = false;  // every package of the focused group is on
  Columns columns;            // the folder, and the list beside it
  ptrdiff_t focus_place = 0;  // among the list's rows
};

// Each starts its task, or has it run once more when it runs already.
void RequestDlcLibraryRead(App& app);
void RequestInstalledDlcListing(App& app);

void StartDlc(App& app);           // reads and lists all anew
void LookForDlcChanges(App& app);  // the same unnoticed: the player may have changed the folders in another program
void SwitchPackages(App& app, std::span<const size_t> indices, bool on);
void AskDeleteCopies(App& app);  // and deletes them, when the player agrees

// "12 MB", "2.1 GB"
std::string FormatSize(uint64_t bytes, const char* separator);

}  // namespace launcher
