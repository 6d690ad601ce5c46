#include "system/save_folder.h"

#include <atomic>
#include <set>

#include "files/files.h"
#include "files/folders.h"
#include "files/texts.h"
#include "rex/filesystem.h"
#include "rex/logging.h"
#include "system/host_file.h"
#include "system/status.h"

namespace rex::system {
namespace {

DWORD HostDisposition(Disposition disposition) {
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

class SaveFolder final : public Volume, public std::enable_shared_from_this<SaveFolder> {
 public:
  SaveFolder(std::filesystem::path folder, bool anew);

  object_ref<XFile> Open(const std::vector<std::string>& path, Disposition disposition, bool write,
                         uint32_t* status) override;
  void Close() override;

  // Of a handle to a file that is written anew.
  void NoteWrite(const std::string& name, uint64_t offset, size_t wanted, size_t written);
  bool CloseHandleOf(const std::string& name);

 private:
  struct NewFile {
    std::filesystem::path place, beside;
    files::FileHandle file;  // the game's handles are duplicates
    int handles = 0;
    std::optional<uint64_t> missing;  // where a write failed, as on a full disk
  };
  static NewFile CreateBeside(const std::filesystem::path& place);
  bool PutInPlace(const NewFile& file);

  const std::filesystem::path folder_;
  std::mutex mutex_;                          // guards what follows
  std::map<std::string, NewFile> new_files_;  // by their paths in this folder, in small letters
  std::set<std::string> replaced_;            // likewise: what the save held before, and the game doesn't see
  bool complete_ = true;                      // every new file is in its place
  bool has_new_ = false;                      // and there is one
};

// The files that the game holds open in their places: none of these can be replaced.
std::mutex held_mutex;
std::multiset<std::filesystem::path> held;

bool IsHeld(const std::filesystem::path& place) {
  std::lock_guard lock(held_mutex);
  return held.contains(place);
}

class SavedFile final : public HostFile {
 public:
  // `new_name`: its name in the folder while it is written anew; "" for one that lies in its place.
  SavedFile(files::FileHandle file, std::shared_ptr<SaveFolder> folder, std::filesystem::path place,
            std::string new_name)
      : HostFile(std::move(file)),
        folder_(std::move(folder)),
        place_(std::move(place)),
        new_name_(std::move(new_name)) {
    if (!new_name_.empty()) return;
    std::lock_guard lock(held_mutex);
    held.insert(place_);
  }
  ~SavedFile() override {
    if (!new_name_.empty()) return;
    std::lock_guard lock(held_mutex);
    held.erase(held.find(place_));
  }

  std::optional<size_t> Write(uint64_t offset, std::span<const uint8_t> bytes) override {
    written_ = true;
    const std::optional<size_t> count = HostFile::Write(offset, bytes);
    if (!new_name_.empty()) folder_->NoteWrite(new_name_, offset, bytes.size(), count.value_or(0));
    return count;
  }
  bool Close() override {
    if (!new_name_.empty()) return folder_->CloseHandleOf(new_name_);
    return !written_ || FlushFileBuffers(file_.get());
  }

 private:
  const std::shared_ptr<SaveFolder> folder_;
  const std::filesystem::path place_;
  const std::string new_name_;
  std::atomic<bool> written_ = false;
};

SaveFolder::SaveFolder(std::filesystem::path folder, bool anew) : folder_(std::move(folder)) {
  if (!anew) return;
  files::WalkTree(folder_, [this](const files::FolderEntry& entry, const std::filesystem::path& relative) {
    if (entry.kind == files::FolderEntry::Kind::kFile) replaced_.insert(files::ToLower(path_to_utf8(relative)));
    return true;
  });
}

// Nobody else writes it, be it a second game with the same player: each puts a whole file in its place.
SaveFolder::NewFile SaveFolder::CreateBeside(const std::filesystem::path& place) {
  NewFile file;
  file.place = place;
  file.beside = std::filesystem::path(place) += ".unfinished";
  for (int number = 2;; ++number) {
    file.file = files::FileHandle(file.beside, GENERIC_READ | GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_DELETE,
                                  CREATE_ALWAYS);
    if (file.file || GetLastError() != ERROR_SHARING_VIOLATION || number == 10) return file;
    file.beside = std::filesystem::path(place) += ".unfinished" + std::to_string(number);
  }
}

object_ref<XFile> SaveFolder::Open(const std::vector<std::string>& path, Disposition disposition, bool write,
                                   uint32_t* status) {
  std::filesystem::path relative;
  for (const std::string& part : path) relative /= to_path(part);
  const std::filesystem::path place = folder_ / relative;
  const std::string name = files::ToLower(path_to_utf8(relative));

  std::lock_guard lock(mutex_);
  auto file = new_files_.find(name);  // every other handle sees what is written too
  if (file == new_files_.end() && replaced_.contains(name)) {
    if (disposition == Disposition::kOpen) return *status = kNoSuchFile, nullptr;
    disposition = Disposition::kOverwriteOrCreate;
  }
  if (file == new_files_.end() && disposition == Disposition::kOverwriteOrCreate) {
    NewFile created = files::MayBeReplaced(place) ? CreateBeside(place) : NewFile();
    if (!created.file) {
      log::Error("the saved game's file {} can't be written", path_to_utf8(place));
      return complete_ = false, *status = kAccessDenied, nullptr;
    }
    file = new_files_.try_emplace(name, std::move(created)).first;
    replaced_.erase(name);
  }
  const bool is_new = file != new_files_.end();
  if (is_new && disposition == Disposition::kCreate) return *status = kNameCollision, nullptr;
  const DWORD access = GENERIC_READ | (write ? GENERIC_WRITE : 0);
  // A game that can't read its save begins anew, and saves that.
  files::FileHandle handle = is_new ? file->second.file.Duplicate(access)
                                    : files::FileHandle::Patiently(place, access, FILE_SHARE_READ | FILE_SHARE_WRITE,
                                                                   HostDisposition(disposition));
  if (!handle) {
    *status = StatusOf(GetLastError());
    if (is_new && file->second.handles == 0) {
      new_files_.erase(file);
      complete_ = false;
    }
    return nullptr;
  }
  if (is_new) {
    ++file->second.handles;
    if (disposition == Disposition::kOverwriteOrCreate) {
      FILE_END_OF_FILE_INFO empty{};
      SetFileInformationByHandle(file->second.file.get(), FileEndOfFileInfo, &empty, sizeof empty);
      file->second.missing.reset();
    }
  }
  *status = kSuccess;
  return object_ref<XFile>(new SavedFile(std::move(handle), shared_from_this(), place, is_new ? name : ""));
}

void SaveFolder::NoteWrite(const std::string& name, uint64_t offset, size_t wanted, size_t written) {
  std::lock_guard lock(mutex_);
  const auto file = new_files_.find(name);
  if (file == new_files_.end()) return;
  std::optional<uint64_t>& missing = file->second.missing;
  if (missing && offset <= *missing && *missing < offset + written) missing.reset();  // the game has tried again
  if (!missing && written < wanted) missing = offset + written;
}

bool SaveFolder::CloseHandleOf(const std::string& name) {
  std::lock_guard lock(mutex_);
  const auto file = new_files_.find(name);
  if (file == new_files_.end() || --file->second.handles > 0) return true;
  return PutInPlace(new_files_.extract(file).mapped());
}

bool SaveFolder::PutInPlace(const NewFile& file) {
  bool stored = !file.missing && FlushFileBuffers(file.file.get());
  // A file that the game itself still reads can't be replaced, but written over. Waiting for it would be no use.
  if (stored && (IsHeld(file.place) || !files::Move(file.beside, file.place))) {
    stored = files::Copy(file.beside, file.place) && files::Flush(file.place);
  }
  if (file.missing || stored) files::Remove(file.beside);
  if (!stored) log::Error("the saved game's file {} can't be written", path_to_utf8(file.place));
  complete_ = complete_ && stored;
  has_new_ = has_new_ || stored;
  return stored;
}

void SaveFolder::Close() {
  std::lock_guard lock(mutex_);
  for (const auto& [name, file] : std::exchange(new_files_, {})) PutInPlace(file);  // the game has never closed them
  for (const std::string& name : std::exchange(replaced_, {})) {
    if (complete_ && has_new_) files::Remove(folder_ / to_path(name));
  }
}

}  // namespace

std::shared_ptr<Volume> OpenSave(std::filesystem::path folder, bool anew) {
  return std::make_shared<SaveFolder>(std::move(folder), anew);
}

}  // namespace rex::system
