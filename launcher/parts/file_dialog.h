// The system's dialogs that choose a file or a folder. They answer on a thread of their own, perhaps after the launcher
// has gone on: a page opens one and asks for the answer in its later frames.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>

struct SDL_Window;

namespace launcher {

class FileDialog {
 public:
  // The files offered: "png;jpg" for example, with the name that the dialog shows for them.
  void ChooseFile(SDL_Window* parent, const std::string& type_name, const std::string& extensions);
  void ChooseFolder(SDL_Window* parent);
  std::optional<std::string> TakePath();  // UTF-8; each choice is given once, and a cancelled dialog gives none

 private:
  struct DialogResult {
    std::mutex mutex;
    std::optional<std::string> path;  // guarded by the mutex
  };
  struct OpenDialog;
  static void OnResult(void* dialog, const char* const* files, int filter);

  std::shared_ptr<DialogResult> result_ = std::make_shared<DialogResult>();
};

}  // namespace launcher
