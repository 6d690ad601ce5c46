/*
 * Carries out an update on a worker thread: download, checksum, unpacking into a work folder, then
 * replacing the installed files. Start ends the former worker and launches Run, which calls
 * PerformAlone for the lock and the work folder, and that calls Perform for the steps. The steps
 * fill a Progress of their own, and Run publishes the outcome at the end. The mutex guards what
 * other threads read and the agreement between HoldFiles and BeginInstalling about who may use the
 * installed files.
 */
#include "launcher/updates/update.h"

#include <windows.h>

#include <exception>
#include <vector>

#include "files/file_handle.h"
#include "files/texts.h"
#include "launcher/shell/log.h"
#include "launcher/updates/http.h"
#include "launcher/updates/installation.h"
#include "launcher/updates/release_files.h"
#include "launcher/updates/sha256.h"

namespace launcher {
namespace {

using Path = std::filesystem::path;

// The steps return whether they succeeded. One that was cancelled leaves no message.
bool Fail(Update::Progress& failure, std::string message, Update::FailureKind kind = Update::kOther,
          std::string file = {}) {
  failure.message = std::move(message);
  failure.kind = kind;
  failure.file = std::move(file);
  return false;
}

// Only a file that is still the old one can count as in use. Sharing violation 32 on "a.dll" gives
// "cannot replace a.dll (32)" with kInUse and the file's name, while any other code stays kOther.
bool Fail(Update::Progress& failure, const ReplaceFailure& reason) {
  const std::string what = reason.file + " (" + std::to_string(reason.code) + ")";
  if (!reason.old_file_stays) return Fail(failure, "cannot write " + what);
  const bool in_use = reason.code == ERROR_ACCESS_DENIED || reason.code == ERROR_SHARING_VIOLATION ||
                      reason.code == ERROR_LOCK_VIOLATION;
  return Fail(failure, "cannot replace " + what, in_use ? Update::kInUse : Update::kOther, reason.file);
}

bool PrepareWorkFolder(const Path& exe_folder) {
  if (FinishInterruptedUpdate(exe_folder) == Interrupted::kBlocked) return false;
  // Leftovers must go: WriteNewFile refuses a file that exists, and Unpack would then blame the
  // archive for having it twice.
  RemoveWorkFolder(exe_folder);
  std::error_code error;
  std::filesystem::create_directories(NewFilesFolder(exe_folder), error);
  return !error;
}

// From the release list, or else from the file that the release has for it.
std::string ExpectedSha256(const Release& release, const std::atomic<bool>& cancel) {
  // A digest in the list wins even when it is malformed; the result is then "" and the checksum
  // file isn't asked. From that file only the first 64 characters count, so a file name after the
  // digest does no harm.
  if (!release.sha256.empty() || release.checksum_url.empty()) return AsSha256(release.sha256);
  const HttpResult result = HttpGet(release.checksum_url, nullptr, &cancel);
  return result.status == 200 ? AsSha256(std::string_view(result.body).substr(0, 64)) : std::string();
}

bool Verify(const Release& release, const Path& archive, const std::atomic<bool>& cancel, Update::Progress& failure) {
  const std::string expected = ExpectedSha256(release, cancel);
  // A cancelled request also gives an empty digest. Returning without a message lets Run report
  // kCancelled instead of kNoChecksum.
  if (expected.empty() && cancel) return false;
  if (expected.empty()) return Fail(failure, "the release gives no SHA-256 for its archive", Update::kNoChecksum);
  // An archive that can't be read hashes to "", which never equals the digest, as that isn't empty
  // here. It is reported as a mismatch.
  if (Sha256OfFile(archive) == expected) return true;
  return Fail(failure, "the download does not match its SHA-256", Update::kChecksumMismatch);
}

// On disk when this returns. Windows itself tells whether two names mean the same file.
bool WriteNewFile(const Path& path, const std::vector<uint8_t>& bytes) {
  std::error_code ignored;
  std::filesystem::create_directories(path.parent_path(), ignored);
  // CREATE_NEW makes a second "A.dll" or "a.dll" fail rather than overwrite the first. A folder
  // that could not be made shows here too, which is why its error is ignored above.
  const files::FileHandle file(path, GENERIC_WRITE, 0, CREATE_NEW);
  return file && file.Write(bytes.data(), bytes.size()) == bytes.size() && FlushFileBuffers(file.get());
}

bool Unpack(const Path& archive_path, const Path& folder, std::vector<std::string>& paths, Update::Progress& failure) {
  ZipArchive archive;
  std::vector<ReleaseFile> files;
  if (!OpenZip(archive, archive_path, failure.message) || !ListReleaseFiles(archive, files, failure.message))
    return false;
  std::vector<uint8_t> bytes;
  for (const ReleaseFile& file : files) {
    if (!ExtractZipEntry(archive, *file.entry, bytes, failure.message)) return false;
    if (!WriteNewFile(folder / files::FromUtf8(file.path), bytes)) {
      const bool twice = GetLastError() == ERROR_FILE_EXISTS;
      return Fail(failure, (twice ? "the archive has two files named " : "cannot write ") + file.path);
    }
    paths.push_back(file.path);
  }
  return true;
}

// Everything is unpacked and its CRCs are checked before the first installed file is touched, so a
// damaged archive leaves the installation as it was.
bool Install(const Path& exe_folder, const Path& archive, Update::Progress& failure) {
  std::vector<std::string> paths;
  if (!Unpack(archive, NewFilesFolder(exe_folder), paths, failure)) return false;
  ReplaceFailure reason;
  return ReplaceFiles(exe_folder, std::move(paths), reason) || Fail(failure, reason);
}

}  // namespace

void Update::Start(const Release& release, const Path& exe_folder) {
  // The old worker has to be joined first: assigning to a running std::thread ends the program,
  // and clearing cancel_ too early would let the old worker go on.
  Stop();
  cancel_ = false;
  {
    std::lock_guard lock(mutex_);
    progress_ = {.state = kDownloading, .total = release.archive_size};
  }
  // The thread gets copies of the release and the path, since the caller's objects may be gone
  // while it still runs.
  worker_ = std::thread([=, this] { Run(release, exe_folder); });
}

void Update::Stop() {
  {
    std::lock_guard lock(mutex_);
    // Set under the mutex so that it can't fall between BeginInstalling's look at cancel_ and its
    // going to sleep. The notification would be lost then, and the join would wait forever.
    cancel_ = true;
  }
  files_released_.notify_all();
  if (worker_.joinable()) worker_.join();
}

Update::Progress Update::Snapshot() const {
  std::lock_guard lock(mutex_);
  return progress_;
}

void Update::SetState(State state) {
  std::lock_guard lock(mutex_);
  progress_.state = state;
}

// Refuses only while files are being replaced; during download and verification the hold succeeds
// and the update waits. It is a flag, not a count: one ReleaseFiles ends it, however often it was
// taken.
bool Update::HoldFiles() {
  std::lock_guard lock(mutex_);
  files_held_ = progress_.state != kInstalling;
  return files_held_;
}

void Update::ReleaseFiles() {
  {
    std::lock_guard lock(mutex_);
    files_held_ = false;
  }
  files_released_.notify_all();
}

bool Update::BeginInstalling() {
  std::unique_lock lock(mutex_);
  if (files_held_) Log("the update waits until the game has ended");
  // The wait gives up the mutex, so Snapshot and ReleaseFiles still work, and the state stays
  // kVerifying. A cancel counts only while the files are held; when they are free the installation
  // goes ahead and Stop waits for it.
  files_released_.wait(lock, [this] { return !files_held_ || cancel_; });
  if (files_held_) return false;
  // Set under the same lock as the check, so no HoldFiles can succeed between the two.
  progress_.state = kInstalling;
  return true;
}

bool Update::Perform(const Release& release, const Path& exe_folder, Progress& failure) {
  const Path archive = WorkFolder(exe_folder) / files::FromUtf8(release.archive_name);
  const auto show = [this](uint64_t received, uint64_t total) {
    std::lock_guard lock(mutex_);
    progress_.received = received;
    // A server that doesn't tell the size reports 0; the size from the release list, set in Start,
    // then stays.
    if (total != 0) progress_.total = total;
  };
  if (release.archive_url.empty() || !IsSafeRelativePath(release.archive_name))
    return Fail(failure, "the release has no archive");
  if (!HttpDownload(release.archive_url, archive, show, cancel_, failure.message)) return false;
  SetState(kVerifying);
  if (!Verify(release, archive, cancel_, failure)) return false;
  return BeginInstalling() && Install(exe_folder, archive, failure);
}

bool Update::PerformAlone(const Release& release, const Path& exe_folder, Progress& failure) {
  // Declared first and therefore released last, after the work folder is gone. No other holder of
  // this lock meets a half-made folder.
  const files::FileHandle lock = LockInstallation(exe_folder);
  if (!lock || !PrepareWorkFolder(exe_folder))
    return Fail(failure, "cannot write " + files::ToUtf8(WorkFolder(exe_folder).native()));
  const bool done = Perform(release, exe_folder, failure);
  RemoveWorkFolder(exe_folder);
  return done;
}

void Update::Run(const Release& release, const Path& exe_folder) {
  Log("updating to %s", release.tag.c_str());
  Progress failure;
  bool done = false;
  // An exception that left the thread's function would end the whole program, so it becomes a
  // failure with its text.
  try {
    done = PerformAlone(release, exe_folder, failure);
  } catch (const std::exception& error) {
    Fail(failure, error.what());
  }
  std::lock_guard lock(mutex_);
  // An empty message is what tells a cancelled update from a failed one, so each failing step has
  // to leave a text. The state is chosen before the message is moved away.
  progress_.state = done ? kDone : failure.message.empty() ? kCancelled : kFailed;
  progress_.message = std::move(failure.message);
  progress_.kind = failure.kind;
  progress_.file = std::move(failure.file);
  Log("the update %s%s",
      done                            ? "is installed"
      : progress_.state == kCancelled ? "was cancelled"
                                      : "failed: ",
      progress_.message.c_str());
}

}  // namespace launcher
