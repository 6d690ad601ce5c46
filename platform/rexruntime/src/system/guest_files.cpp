/*
 * Resolves guest paths to open files. GuestFiles maps each root to a volume, and the volume opens
 * the names that follow the root. The two volumes here are for reading only: one serves a host
 * folder, the other the files inside a content package. Failures are reported as a null file with
 * a status. The mutex covers just the map, so volumes are opened and closed outside it.
 */
#include "system/guest_files.h"

#include <algorithm>

#include "formats/guest_path.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "system/host_file.h"
#include "system/status.h"

namespace rex::system {
namespace {

// The game's own files and what it has downloaded: they stay as they are.
class Folder final : public Volume {
 public:
  explicit Folder(std::filesystem::path folder) : folder_(std::move(folder)) {}

  object_ref<XFile> Open(const std::vector<std::string>& path, Disposition disposition, bool write,
                         uint32_t* status) override {
    // Anything but opening an existing file to read is refused before the disk is touched. The
    // comma expression sets the status and returns null.
    if (write || disposition != Disposition::kOpen) return *status = kAccessDenied, nullptr;
    std::filesystem::path file = folder_;
    for (const std::string& name : path) file /= to_path(name);
    files::FileHandle handle(file, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE, OPEN_EXISTING);
    // The error code has to be read right after the failed open, as a later system call may
    // replace it.
    if (!handle) return *status = StatusOf(GetLastError()), nullptr;
    *status = kSuccess;
    return object_ref<XFile>(new HostFile(std::move(handle)));
  }

 private:
  const std::filesystem::path folder_;
};

// One file inside a package. The reference to its entry points into the package's own list, so the
// shared pointer is needed to keep that list alive when the volume goes before the file.
class PackagedFile final : public XFile {
 public:
  PackagedFile(std::shared_ptr<const files::ContentPackage> package, const files::PackageFile& file)
      : package_(std::move(package)), file_(file) {}
  uint64_t size() override { return file_.size; }
  std::optional<size_t> Read(uint64_t offset, std::span<uint8_t> bytes) override {
    return package_->Read(file_, offset, bytes);
  }
  std::optional<size_t> Write(uint64_t, std::span<const uint8_t>) override { return std::nullopt; }

 private:
  const std::shared_ptr<const files::ContentPackage> package_;
  const files::PackageFile& file_;
};

class PackageVolume final : public Volume {
 public:
  explicit PackageVolume(files::ContentPackage package)
      : package_(std::make_shared<files::ContentPackage>(std::move(package))) {}

  object_ref<XFile> Open(const std::vector<std::string>& path, Disposition disposition, bool write,
                         uint32_t* status) override {
    if (write || disposition != Disposition::kOpen) return *status = kAccessDenied, nullptr;
    // Letter case is ignored, name by name. The paths must have the same number of names, so
    // "songs" doesn't match "songs\a".
    const auto same_name = [](const std::string& a, const std::string& b) {
      return formats::ToLower(a) == formats::ToLower(b);
    };
    for (const files::PackageFile& file : package_->files()) {
      // Folder entries are skipped, so opening a folder ends in kNoSuchFile.
      if (file.is_folder || !std::ranges::equal(file.path, path, same_name)) continue;
      *status = kSuccess;
      return object_ref<XFile>(new PackagedFile(package_, file));
    }
    return *status = kNoSuchFile, nullptr;
  }

 private:
  const std::shared_ptr<const files::ContentPackage> package_;
};

}  // namespace

std::unique_ptr<Volume> OpenFolder(std::filesystem::path folder) { return std::make_unique<Folder>(std::move(folder)); }

// `error` must point to a string, since it is written without a check when the file can't be
// opened.
std::optional<files::ContentPackage> ReadPackage(const std::filesystem::path& package, std::string* error) {
  files::FileHandle handle(package, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE, OPEN_EXISTING);
  if (!handle) {
    *error = "it can't be opened";
    return std::nullopt;
  }
  const object_ref<XFile> file(new HostFile(std::move(handle)));
  // The lambda holds its own reference to the file, which therefore stays open as long as a copy
  // of the lambda exists. A short read counts as a failure here, unlike in XFile::Read, where
  // fewer bytes are allowed.
  const auto read = [file](uint64_t offset, std::span<uint8_t> bytes) {
    return file->Read(offset, bytes) == bytes.size();
  };
  return files::ContentPackage::Open(read, file->size(), error);
}

std::unique_ptr<Volume> OpenPackage(const std::filesystem::path& package) {
  std::string error;
  std::optional<files::ContentPackage> content = ReadPackage(package, &error);
  if (content) return std::make_unique<PackageVolume>(std::move(*content));
  log::Warn("the package {} is not used: {}", path_to_utf8(package), error);
  return nullptr;
}

void GuestFiles::Mount(std::string_view root, std::shared_ptr<Volume> volume) {
  {
    std::lock_guard lock(mutex_);
    // The swap leaves the former volume in the parameter, or null for a new root. It is closed
    // after the lock is released, so a slow Close doesn't hold up other threads. Roots are stored
    // in lower case, and Unmount converts its argument likewise.
    roots_[formats::ToLower(root)].swap(volume);
  }
  if (volume) volume->Close();
}

bool GuestFiles::Unmount(std::string_view root) {
  std::shared_ptr<Volume> volume;
  {
    std::lock_guard lock(mutex_);
    // Taking the entry out under the lock means that of two threads unmounting the same root only
    // one gets the volume and closes it.
    if (const auto found = roots_.extract(formats::ToLower(root))) volume = found.mapped();
  }
  if (volume) volume->Close();
  return volume != nullptr;
}

object_ref<XFile> GuestFiles::Open(std::string_view guest_path, Disposition disposition, bool write, uint32_t* status) {
  const std::optional<formats::GuestPath> path = formats::ParseGuestPath(guest_path);
  std::shared_ptr<Volume> volume;
  if (path) {
    std::lock_guard lock(mutex_);
    const auto root = roots_.find(path->root);
    // The copied pointer keeps the volume alive while it opens the file, even if another thread
    // unmounts the root meanwhile.
    if (root != roots_.end()) volume = root->second;
  }
  // A path that can't be parsed, an unknown root and a root mounted with null all end in
  // kNoSuchFile below.
  if (volume) return volume->Open(path->names, disposition, write, status);
  *status = kNoSuchFile;
  return nullptr;
}

}  // namespace rex::system
