#include "system/guest_files.h"

#include <windows.h>

#include <algorithm>

#include "formats/guest_path.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "system/status.h"

namespace rex::system {
namespace {

class HostFile final : public XFile {
 public:
  explicit HostFile(HANDLE file) : file_(file) {}
  ~HostFile() override { CloseHandle(file_); }

  uint64_t size() override {
    LARGE_INTEGER size{};
    GetFileSizeEx(file_, &size);
    return static_cast<uint64_t>(size.QuadPart);
  }
  std::optional<size_t> Read(uint64_t offset, std::span<uint8_t> bytes) override {
    OVERLAPPED place = At(offset);
    DWORD count = 0;
    if (!ReadFile(file_, bytes.data(), static_cast<DWORD>(bytes.size()), &count, &place) &&
        GetLastError() != ERROR_HANDLE_EOF) {
      return std::nullopt;
    }
    return count;
  }
  std::optional<size_t> Write(uint64_t offset, std::span<const uint8_t> bytes) override {
    OVERLAPPED place = At(offset);
    DWORD count = 0;
    if (!WriteFile(file_, bytes.data(), static_cast<DWORD>(bytes.size()), &count, &place)) return std::nullopt;
    return count;
  }

 private:
  static OVERLAPPED At(uint64_t offset) {
    OVERLAPPED place{};
    place.Offset = static_cast<DWORD>(offset);
    place.OffsetHigh = static_cast<DWORD>(offset >> 32);
    return place;
  }
  const HANDLE file_;
};

HANDLE OpenHostFile(const std::filesystem::path& file, bool write, DWORD disposition) {
  return CreateFileW(file.c_str(), GENERIC_READ | (write ? GENERIC_WRITE : 0), FILE_SHARE_READ | FILE_SHARE_WRITE,
                     nullptr, disposition, FILE_ATTRIBUTE_NORMAL, nullptr);
}

uint32_t StatusOf(DWORD error) {
  switch (error) {
    case ERROR_FILE_NOT_FOUND:
    case ERROR_PATH_NOT_FOUND:
      return kNoSuchFile;
    case ERROR_FILE_EXISTS:
      return kNameCollision;
    case ERROR_ACCESS_DENIED:
    case ERROR_SHARING_VIOLATION:
      return kAccessDenied;
    default:
      return kUnsuccessful;
  }
}

class Folder final : public Volume {
 public:
  Folder(std::filesystem::path folder, bool writable) : folder_(std::move(folder)), writable_(writable) {}

  object_ref<XFile> Open(const std::vector<std::string>& path, Disposition disposition, bool write,
                         uint32_t* status) override {
    std::filesystem::path file = folder_;
    for (const std::string& name : path) file /= to_path(name);
    if ((write || disposition != Disposition::kOpen) && !writable_) return *status = kAccessDenied, nullptr;
    const HANDLE handle = OpenHostFile(file, write, HostDisposition(disposition));
    if (handle == INVALID_HANDLE_VALUE) return *status = StatusOf(GetLastError()), nullptr;
    *status = kSuccess;
    return object_ref<XFile>(new HostFile(handle));
  }

 private:
  static DWORD HostDisposition(Disposition disposition) {
    switch (disposition) {
      case Disposition::kCreate:
        return CREATE_NEW;
      case Disposition::kOpenOrCreate:
        return OPEN_ALWAYS;
      case Disposition::kOverwriteOrCreate:
        return CREATE_ALWAYS;
      default:
        return OPEN_EXISTING;
    }
  }
  const std::filesystem::path folder_;
  const bool writable_;
};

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
    const auto same_name = [](const std::string& a, const std::string& b) {
      return formats::ToLower(a) == formats::ToLower(b);
    };
    for (const files::PackageFile& file : package_->files()) {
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

std::unique_ptr<Volume> OpenFolder(std::filesystem::path folder, bool writable) {
  return std::make_unique<Folder>(std::move(folder), writable);
}

std::optional<files::ContentPackage> ReadPackage(const std::filesystem::path& package, std::string* error) {
  const HANDLE handle = OpenHostFile(package, false, OPEN_EXISTING);
  if (handle == INVALID_HANDLE_VALUE) {
    *error = "it can't be opened";
    return std::nullopt;
  }
  const object_ref<XFile> file(new HostFile(handle));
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
  std::lock_guard lock(mutex_);
  roots_[formats::ToLower(root)] = std::move(volume);
}

bool GuestFiles::Unmount(std::string_view root) {
  std::lock_guard lock(mutex_);
  return roots_.erase(formats::ToLower(root)) > 0;
}

object_ref<XFile> GuestFiles::Open(std::string_view guest_path, Disposition disposition, bool write, uint32_t* status) {
  const std::optional<formats::GuestPath> path = formats::ParseGuestPath(guest_path);
  std::shared_ptr<Volume> volume;
  if (path) {
    std::lock_guard lock(mutex_);
    const auto root = roots_.find(path->root);
    if (root != roots_.end()) volume = root->second;
  }
  if (volume) return volume->Open(path->names, disposition, write, status);
  *status = kNoSuchFile;
  return nullptr;
}

}  // namespace rex::system
