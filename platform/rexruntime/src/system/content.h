// Downloadable content and saved games.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "rex/system/kernel_state.h"
#include "system/data_folders.h"
#include "system/guest_files.h"

namespace rex::system {

enum class ContentType : uint32_t { kSavedGame = 1, kDownloaded = 2 };

struct Content {
  ContentType type = ContentType::kDownloaded;
  std::string name;  // of its folder or package
  std::u16string display_name;
};

// The name by which the game knows content. It has room for 42 bytes; a longer name gets a shorter one of its own.
std::string GameName(const std::string& name);

class ContentStore final : public ContentManager {
 public:
  void SetTitle(uint32_t title_id, DataFolders folders);

  // Copies the package's files into the user data. Nothing of it stays when that fails.
  uint32_t InstallContent(const std::filesystem::path& package) override;

  // Extracted content, and packages that are used where they lie.
  std::vector<Content> List(ContentType type);
  bool Exists(const Content& content) const;
  std::shared_ptr<Volume> Open(const Content& content);        // null when there is none
  std::shared_ptr<Volume> CreateSave(const Content& content);  // empty, also in the place of an older one; null: failed

 private:
  struct ListedPackage {
    std::filesystem::path file;
    std::string name;  // no other content has it
  };

  std::filesystem::path TypeFolder(ContentType type) const;
  std::filesystem::path HeaderFile(const Content& content) const;
  bool WriteHeader(const Content& content) const;
  const std::vector<ListedPackage>& ListedPackages();

  uint32_t title_id_ = 0;
  DataFolders folders_;
  std::once_flag list_read_;  // there may be thousands, and the game opens each
  std::vector<ListedPackage> listed_;
};

}  // namespace rex::system
