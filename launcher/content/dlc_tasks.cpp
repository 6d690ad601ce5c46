// The background work for downloadable content, and what becomes of its results.
#include <algorithm>
#include <filesystem>
#include <utility>

#include "files/folders.h"
#include "files/texts.h"
#include "launcher/content/content_folders.h"
#include "launcher/content/dlc.h"
#include "launcher/shell/log.h"
#include "launcher/shell/task.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/focus.h"

namespace launcher {
namespace {

struct Copies {
  int32_t count = 0;
  uint64_t bytes = 0;
};

std::string SizeText(const App& app, uint64_t bytes) { return FormatSize(bytes, app.strings[text::kDecimalSeparator]); }

// One reading runs at a time. A request that comes amid one only sets library_reread, and
// TakeLibrary starts the next when the result is in; several such requests make one more reading.
void ReadLibrary(App& app) {
  if (app.dlc.library_task.valid()) {
    app.dlc.library_reread = true;
    return;
  }
  app.dlc.library_task = StartTask("the DLC folder could not be read",
                                   [folder = app.exe_folder] { return std::optional(ReadDlcLibrary(folder)); });
}

// An empty result leaves the library shown so far. A result that is to be read again is dropped,
// except while searching is set: then it is shown at once, and searching stays set until the last
// reading is in.
void TakeLibrary(App& app, std::optional<DlcLibrary> library) {
  // What the player has switched since then would be shown as it was, for a moment.
  const bool outdated = app.dlc.library_reread && !app.dlc.searching;
  if (library && !outdated) {
    const auto for_this_game = std::ranges::count(library->packages, true, &LibraryPackage::for_this_game);
    Log("DLC folder: %s, %d packages, %d for this game", files::ToUtf8(library->folder.native()).c_str(),
        static_cast<int>(library->packages.size()), static_cast<int>(for_this_game));
    app.dlc.library = std::move(library);
  }
  // The flag is cleared before ReadLibrary, which starts a task here since PollDlc has already
  // taken the finished one.
  if (std::exchange(app.dlc.library_reread, false)) {
    ReadLibrary(app);
  } else {
    app.dlc.searching = false;
  }
}

// The first listing is shown even if outdated, since there is none to keep in its place.
void TakeInstalled(App& app, std::optional<std::vector<InstalledDlc>> installed) {
  // What has been changed since then would be shown as it was, for a moment.
  const bool outdated = app.dlc.installed && app.dlc.installed_relist;
  if (installed && !outdated) app.dlc.installed = std::move(installed);
  if (std::exchange(app.dlc.installed_relist, false)) RequestInstalledDlcListing(app);
}

void TakeFreed(App& app, const std::optional<FreedDlc>& freed) {
  if (freed) {
    const int count = static_cast<int>(freed->count);
    Log("DLC: %d extracted copies deleted, %llu bytes", count, static_cast<unsigned long long>(freed->bytes));
    if (count > 0) app.dlc.status = Fill(app.strings[text::kCopiesDeleted], count, SizeText(app, freed->bytes).c_str());
  }
  // Both lists are read anew whatever the task gave, also when it gave nothing.
  StartDlc(app);
}

}  // namespace

// Below 1 GiB whole megabytes are given, at least 1, so 0 bytes read "1 MB". From there on it is
// gigabytes with one decimal: 1610612736 bytes are 1536 MB, thus "1.5 GB", or "1,5 GB" with a
// comma as separator, of which only the first character counts.
std::string FormatSize(uint64_t bytes, const char* separator) {
  const double megabytes = static_cast<double>(bytes) / (1 << 20);
  if (bytes < 1 << 30) return Fill("%.0f MB", std::max(megabytes, 1.0));
  std::string text = Fill("%.1f GB", megabytes / 1024);
  std::ranges::replace(text, '.', separator[0]);
  return text;
}

// While searching is set, TakeLibrary shows results at once and LookForDlcChanges asks for
// nothing.
void RequestDlcLibraryRead(App& app) {
  app.dlc.searching = true;
  ReadLibrary(app);
}

void RequestInstalledDlcListing(App& app) {
  if (app.dlc.installed_task.valid()) {
    app.dlc.installed_relist = true;
    return;
  }
  app.dlc.installed_task = StartTask("the installed DLC could not be listed",
                                     [folder = app.exe_folder] { return std::optional(ListInstalledDlc(folder)); });
}

void StartDlc(App& app) {
  app.dlc.started = true;
  RequestInstalledDlcListing(app);
  RequestDlcLibraryRead(app);
}

void LookForDlcChanges(App& app) {
  // Does nothing before StartDlc has run or amid a search. The reading below leaves searching
  // unset, so TakeLibrary drops its result if a switch has outdated it.
  if (!app.dlc.started || app.dlc.searching) return;
  RequestInstalledDlcListing(app);
  ReadLibrary(app);
}

// Needs a library that has been read, with indices into its packages. A reading under way is
// marked to be repeated, since ReadLibrary starts none beside it.
void SwitchPackages(App& app, std::span<const size_t> indices, bool on) {
  SetDlcPackagesOn(app.exe_folder, *app.dlc.library, indices, on);
  if (app.dlc.library_task.valid()) ReadLibrary(app);  // it may show them as they were
}

// Takes finished results over without waiting; those that come amid a click stay in their tasks
// until a later call.
void App::PollDlc() {
  if (!dlc.started) StartDlc(*this);
  if (const auto path = dlc.dialog.TakePath()) SetDlcFolder(*path);
  // Amid a click the rows stay where they are: it would switch another package than it was meant for.
  if (ImGui::IsMouseDown(ImGuiMouseButton_Left) || ImGui::IsMouseReleased(ImGuiMouseButton_Left)) return;
  if (IsReady(dlc.library_task)) TakeLibrary(*this, dlc.library_task.get());
  if (IsReady(dlc.installed_task)) TakeInstalled(*this, dlc.installed_task.get());
  if (IsReady(dlc.free_task)) TakeFreed(*this, dlc.free_task.get());
}

void App::SetDlcFolder(const std::string& path) {
  files::Path folder = files::FromUtf8(path);
  const files::FolderEntry::Kind kind = files::LookAt(folder).kind;
  // Given a file, it chooses the folder that the file lies in; a path of any other kind is taken
  // as it stands.
  const bool is_file = kind == files::FolderEntry::Kind::kFile || kind == files::FolderEntry::Kind::kOther;
  SetDlcFolderChoice(exe_folder, is_file ? folder.parent_path() : folder);
  RequestDlcLibraryRead(*this);
}

void AskDeleteCopies(App& app) {
  if (!app.dlc.library) return;
  Copies copies;
  // Only packages paired with a copy count; their sizes come from the scan and aren't measured
  // anew here.
  for (const LibraryPackage& package : app.dlc.library->packages) {
    if (package.copy.empty()) continue;
    ++copies.count;
    copies.bytes += package.copy_size;
  }
  const std::string size = SizeText(app, copies.bytes);
  const std::filesystem::path folder = std::filesystem::path(DlcContentFolder(app.exe_folder)).parent_path();
  // Those that the question speaks of, whatever is read until it is answered.
  const auto delete_copies = [&app, copies, size, library = *app.dlc.library] {
    // A second confirmation while a deletion runs starts nothing.
    if (app.dlc.free_task.valid()) return;
    Log("DLC: deleting %d extracted copies (%s), confirmed", copies.count, size.c_str());
    app.dlc.status.clear();
    ui::RequestFocus(app.dlc.columns.left, true);  // the button that asked goes
    app.dlc.free_task = StartTask("the DLC copies could not be deleted", [exe_folder = app.exe_folder, library] {
      return std::optional(DeleteDlcCopies(exe_folder, library));
    });
  };
  app.AskToDelete(
      app.strings[text::kAskDeleteCopies],
      Fill(app.strings[text::kAskDeleteCopiesText], copies.count, size.c_str(), files::ToUtf8(folder.native()).c_str()),
      app.strings[text::kDelete], delete_copies);
}

}  // namespace launcher
