/*
 * Opens the system's dialogs and brings their answer back through a DialogResult, which the
 * FileDialog and its open dialogs own together, so that a late answer still finds its place.
 */
#include "launcher/parts/file_dialog.h"

#include <SDL3/SDL.h>

#include <utility>

namespace launcher {

// What the system reads until the dialog closes.
struct FileDialog::OpenDialog {
  std::shared_ptr<DialogResult> result;
  std::string type_name;
  std::string extensions;
  SDL_DialogFileFilter filter{};
};

void FileDialog::OnResult(void* dialog, const char* const* files, int) {
  // Takes back what ChooseFile or ChooseFolder released, so a cancelled dialog frees it too.
  const std::unique_ptr<OpenDialog> open(static_cast<OpenDialog*>(dialog));
  if (!files || !files[0]) return;
  std::lock_guard lock(open->result->mutex);
  open->result->path = files[0];
}

void FileDialog::ChooseFile(SDL_Window* parent, const std::string& type_name, const std::string& extensions) {
  auto* const open = new OpenDialog{result_, type_name, extensions};
  // Set only now, as the filter points into the strings at their final place.
  open->filter = {open->type_name.c_str(), open->extensions.c_str()};
  SDL_ShowOpenFileDialog(OnResult, open, parent, &open->filter, 1, nullptr, false);
}

void FileDialog::ChooseFolder(SDL_Window* parent) {
  SDL_ShowOpenFolderDialog(OnResult, new OpenDialog{result_, {}, {}}, parent, nullptr, false);
}

std::optional<std::string> FileDialog::TakePath() {
  std::lock_guard lock(result_->mutex);
  return std::exchange(result_->path, std::nullopt);
}

}  // namespace launcher
