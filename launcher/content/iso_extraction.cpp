/*
 * Copies a disc image's files into a target folder on a worker thread, with progress kept under a
 * mutex and an atomic flag for cancelling. Start ends an earlier run and launches Run, which
 * drives one DiscCopy: open the image, lock the folder, create the subfolders, then copy file by
 * file. A file is written under a temporary name and moved into place when whole. A step that
 * returns false with an empty Failure means cancelled, and one with an error code means failed;
 * once the folder is locked, Run undoes the work in both cases.
 */
#include "launcher/content/iso_extraction.h"

#include <windows.h>

#include <algorithm>
#include <exception>
#include <filesystem>
#include <memory>
#include <vector>

#include "files/file_handle.h"
#include "files/files.h"
#include "launcher/content/disc_image.h"
#include "launcher/shell/error_text.h"
#include "launcher/shell/log.h"

namespace launcher {

using files::FileHandle;

namespace {

constexpr size_t kPiece = 1 << 20;  // larger ones fall out of the processor's cache on their way
constexpr wchar_t kLockName[] = L"\\.extracting";
constexpr wchar_t kPartName[] = L".part";

// Under this form a name such as "com1" is a plain file in its folder on every Windows.
std::wstring PlainPath(const std::wstring& path) {
  // The first call gives the room needed with the closing null, the second the length without it,
  // to which the string is cut. A share such as \\srv\data becomes \\?\UNC\srv\data, and C:\game
  // becomes \\?\C:\game.
  std::wstring full(GetFullPathNameW(path.c_str(), 0, nullptr, nullptr), L'\0');
  full.resize(GetFullPathNameW(path.c_str(), static_cast<DWORD>(full.size()), full.data(), nullptr));
  if (full.starts_with(L"\\\\?\\") || full.starts_with(L"\\\\.\\")) return full;
  return full.starts_with(L"\\\\") ? L"\\\\?\\UNC" + full.substr(1) : L"\\\\?\\" + full;
}

// Undoes PlainPath for messages and for create_directories: \\?\UNC\srv\data turns into \\srv\data
// again.
std::wstring WithoutPrefix(const std::wstring& path) {
  if (path.starts_with(L"\\\\?\\UNC\\")) return L'\\' + path.substr(7);
  return path.starts_with(L"\\\\?\\") ? path.substr(4) : path;
}

// An error of 0 stands for a cancelled run, so a step that really failed must put another code
// here.
struct Failure {
  DWORD error = 0;
  std::wstring path;
};

// Two launchers may be open. Windows removes the file with its holder.
FileHandle LockFolder(const std::wstring& target) {
  // Sharing of 0 makes a second launcher's attempt fail while this handle is open.
  return FileHandle(target + kLockName, GENERIC_WRITE, 0, CREATE_ALWAYS, FILE_FLAG_DELETE_ON_CLOSE);
}

std::wstring Destination(const std::wstring& target, const std::string& path) {
  std::wstring relative = FromUtf8(path);
  std::replace(relative.begin(), relative.end(), L'/', L'\\');
  return target + L'\\' + relative;
}

// One run's work below the target folder.
class DiscCopy {
 public:
  DiscCopy(const std::wstring& image_path, const DiscListing& listing, const std::wstring& target)
      : image_path_(image_path),
        listing_(listing),
        target_(PlainPath(target)),
        image_(FileHandle::ForReading(image_path, FILE_FLAG_SEQUENTIAL_SCAN)),
        image_error_(GetLastError()) {}

  bool Opened(Failure& failure) const {
    if (image_) return true;
    failure = {image_error_, image_path_};
    return false;
  }

  // False while another launcher works there: nothing may be touched then.
  bool TakeFolder(Failure& failure) {
    std::error_code ignored;
    std::filesystem::create_directories(WithoutPrefix(target_), ignored);
    lock_ = LockFolder(target_);
    if (!lock_) failure = {GetLastError(), WithoutPrefix(target_ + kLockName)};
    return static_cast<bool>(lock_);
  }

  void CreateFolders() {
    // CreateDirectoryW makes one level at a time, so parents must come before their subfolders in
    // the listing.
    for (const std::string& folder : listing_.folders) CreateDirectoryW(Destination(folder).c_str(), nullptr);
  }

  // `copied` hears of every piece and gives false to stop; the failure then stays empty.
  template <typename Copied>
  bool CopyFile(const DiscEntry& file, const Copied& copied, Failure& failure) {
    const std::wstring destination = Destination(file.path);
    temporary_ = destination + kPartName;
    FileHandle part(temporary_, GENERIC_WRITE, 0, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL | FILE_FLAG_SEQUENTIAL_SCAN);
    if (!part) {
      failure = {GetLastError(), WithoutPrefix(destination)};
      // Nothing was created, so Undo must find nothing to delete.
      temporary_.clear();
      return false;
    }
    if (!image_.Seek(file.offset)) {
      failure = {GetLastError(), image_path_};
      return false;
    }
    for (uint64_t left = file.size; left > 0;) {
      const size_t piece = static_cast<size_t>(std::min<uint64_t>(left, kPiece));
      if (!copied(0)) return false;
      // A read that ends early at the image's end sets no error. Clearing the old code first lets
      // that show as 0, which is then replaced by ERROR_HANDLE_EOF, since 0 would pass for a
      // cancelled run.
      SetLastError(0);
      if (image_.Read(buffer_.data(), piece) != piece) {
        const DWORD error = GetLastError();
        failure = {error ? error : ERROR_HANDLE_EOF, image_path_};
        return false;
      }
      if (part.Write(buffer_.data(), piece) != piece) {
        const DWORD error = GetLastError();
        failure = {error ? error : ERROR_DISK_FULL, WithoutPrefix(destination)};
        return false;
      }
      copied(piece);
      left -= piece;
    }
    // The file was opened without sharing, so it must be closed before it can be flushed by name
    // and moved.
    part.Close();
    // Holds only until the first file is in place: a run that stops before this point leaves the
    // old executable where it was.
    if (finished_.empty() && !RemoveOldExecutable(failure)) return false;
    if (IsGameExecutable(file.path) && !FlushAll(copied, failure)) return false;
    if (!files::Move(temporary_, destination)) {
      failure = {GetLastError(), WithoutPrefix(destination)};
      return false;
    }
    temporary_.clear();
    finished_.push_back(destination);
    return true;
  }

  // Goes through the folders backwards, so that subfolders go before their parents.
  // RemoveDirectoryW refuses a folder that isn't empty, so those with other files in them stay.
  void Undo() const {
    if (!temporary_.empty()) DeleteFileW(temporary_.c_str());
    for (const std::wstring& file : finished_) DeleteFileW(file.c_str());
    for (auto folder = listing_.folders.rbegin(); folder != listing_.folders.rend(); ++folder) {
      RemoveDirectoryW(Destination(*folder).c_str());
    }
  }

 private:
  // Once the executable is there, so is the rest, even when the power goes.
  template <typename Copied>
  bool FlushAll(const Copied& copied, Failure& failure) const {
    const auto flush = [&](const std::wstring& file) {
      if (!copied(0)) return false;
      if (files::Flush(file)) return true;
      failure = {GetLastError(), WithoutPrefix(file)};
      return false;
    };
    // The last copied(0) is the final chance to cancel before the executable is moved into place.
    return flush(temporary_) && std::ranges::all_of(finished_, flush) && copied(0);
  }

  // From the first file on the folder is no game data, until the new executable is in place.
  bool RemoveOldExecutable(Failure& failure) const {
    const std::wstring executable = Destination("default.xex");
    if (files::Remove(executable)) return true;
    failure = {GetLastError(), WithoutPrefix(executable)};
    return false;
  }

  std::wstring Destination(const std::string& path) const { return launcher::Destination(target_, path); }

  // Both are references: the path and the listing must outlive this object, as Run's do.
  const std::wstring& image_path_;
  const DiscListing& listing_;
  const std::wstring target_;
  const FileHandle image_;
  // Members are initialised in the order of declaration, so the code is read right after image_ is
  // opened.
  const DWORD image_error_;
  FileHandle lock_;
  std::vector<uint8_t> buffer_ = std::vector<uint8_t>(kPiece);
  std::wstring temporary_;
  std::vector<std::wstring> finished_;
};

}  // namespace

void IsoExtraction::Start(const std::wstring& image_path, const DiscListing& listing,
                          const std::wstring& target_folder) {
  // Joins the earlier worker, so cancel_ can be reset without reviving it.
  Cancel();
  cancel_ = false;
  {
    std::lock_guard lock(mutex_);
    progress_ = {};
    progress_.state = kRunning;
    progress_.total = listing.total_bytes;
  }
  // The arguments are captured by value, as the worker may outlast the caller's. An exception
  // leaving a thread would end the process, hence the catch.
  worker_ = std::thread([=, this] {
    try {
      Run(image_path, listing, target_folder);
    } catch (const std::exception& error) {
      std::lock_guard lock(mutex_);
      progress_.state = kFailed;
      progress_.error = error.what();
      progress_.error_path = ToUtf8(target_folder);
    }
  });
}

void IsoExtraction::Cancel() {
  cancel_ = true;
  if (worker_.joinable()) worker_.join();
}

IsoExtraction::Progress IsoExtraction::Snapshot() const {
  std::lock_guard lock(mutex_);
  return progress_;
}

void IsoExtraction::Run(const std::wstring& image_path, DiscListing listing, const std::wstring& target_folder) {
  // The image is read from front to back, but for the executable.
  std::ranges::stable_sort(listing.files, {},
                           [](const DiscEntry& file) { return std::pair(IsGameExecutable(file.path), file.offset); });
  const auto update = [this](auto change) {
    std::lock_guard lock(mutex_);
    change(progress_);
  };
  const auto copied = [&](size_t bytes) {
    if (bytes) update([&](Progress& progress) { progress.done += bytes; });
    return !cancel_;
  };
  Failure failure;
  auto copy = std::make_unique<DiscCopy>(image_path, listing, target_folder);
  const bool begun = copy->Opened(failure) && copy->TakeFolder(failure);
  if (begun) copy->CreateFolders();
  bool complete = begun;
  for (auto file = listing.files.begin(); complete && file != listing.files.end(); ++file) {
    update([&](Progress& progress) { progress.current_file = file->path; });
    complete = copy->CopyFile(*file, copied, failure);
  }
  if (complete) {
    // Closes the image and gives up the folder's lock before the state says that the run is over.
    copy.reset();
    update([](Progress& progress) {
      progress.current_file.clear();
      progress.state = kDone;
    });
  } else if (failure.error == 0) {
    copy->Undo();
    copy.reset();
    update([](Progress& progress) { progress.state = kCancelled; });
  } else {
    update([&](Progress& progress) {
      progress.state = kFailed;
      progress.error = ErrorText(failure.error);
      progress.error_path = ToUtf8(failure.path);
    });
    // Without the lock the folder may be in another launcher's hands, so nothing in it is deleted.
    if (begun) copy->Undo();
  }
}

void RemoveExtractionLeftovers(const DiscListing& listing, const std::wstring& target_folder) {
  const std::wstring target = PlainPath(target_folder);
  const FileHandle lock = LockFolder(target);
  // The lock comes first, so that no other launcher can begin between this check and the
  // deletions. Taking it also fails when the target folder doesn't exist.
  if (!lock || GetFileAttributesW(Destination(target, "default.xex").c_str()) != INVALID_FILE_ATTRIBUTES) return;
  // A run that was cut off leaves finished files under their own names and one perhaps under its
  // temporary name. Which is which isn't known here, so both names are tried for each file.
  for (const DiscEntry& file : listing.files) {
    const std::wstring destination = Destination(target, file.path);
    DeleteFileW(destination.c_str());
    DeleteFileW((destination + kPartName).c_str());
  }
}

}  // namespace launcher
