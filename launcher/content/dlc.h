// Downloadable content: what its page keeps.
#pragma once

#include <cstdint>
#include <future>
#include <vector>

#include "launcher/parts/file_dialog.h"

namespace launcher {

struct DlcLibrary {};
struct InstalledDlc {};
struct FreedDlc {};

// What the focus is on, for the footer.
enum class DlcFocus : int32_t { kOther = 0, kGroup = 1, kPackage = 2, kRemovablePackage = 3 };

struct DlcState {
  std::future<DlcLibrary> library_task;
  std::future<std::vector<InstalledDlc>> installed_task;
  std::future<FreedDlc> free_task;  // removes extracted copies
  bool free_requested = false;      // its dialog is open
  DlcFocus focus_kind = DlcFocus::kOther;
  bool focus_all_on = false;  // every package of the focused group is on
  FileDialog dialog;
};

}  // namespace launcher
