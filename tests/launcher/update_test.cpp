// Requests and whole updates on Windows, against a web server on this machine. This program itself is the launcher that
// is replaced while it runs.
#include "launcher/updates/update.h"

#include <gtest/gtest.h>

#include <windows.h>

#include <map>
#include <optional>

#include "files/file_handle.h"
#include "launcher/updates/http.h"
#include "launcher/updates/installation.h"
#include "launcher/updates/release_files.h"
#include "launcher/updates/sha256.h"
#include "tests/launcher/zip_writer.h"
#include "tests/support/eventually.h"
#include "tests/support/http_server.h"
#include "tests/support/temporary_folder.h"

namespace launcher {
namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

// ---- Requests ----

void AnswerRequest(const std::string& head, const HttpServer::Send& send) {
  // The space after the path makes the match exact, query included: a request for "/files" is not
  // taken for "/file".
  const auto asks = [&](const char* path) { return head.starts_with("GET " + std::string(path) + " "); };
  if (asks("/list?per_page=20")) {
    // If a header is missing, the answer is the request's own head, so the failed comparison shows
    // what was really sent.
    const bool complete = head.find("Accept: a/b\r\n") != head.npos &&
                          head.find("X-GitHub-Api-Version: 2022-11-28\r\n") != head.npos &&
                          head.find("User-Agent: Velloran-Corvenna-Launcher/0.1.2\r\n") != head.npos;
    send(HttpAnswer(complete ? "whole" : head));
  } else if (asks("/limit")) {
    // This answer and the next differ only in the number of requests remaining. A 403 alone must
    // not count as a rate limit; 0 remaining must.
    send(HttpAnswer("", "403 Forbidden", "x-ratelimit-remaining: 0\r\n"));
  } else if (asks("/forbidden")) {
    send(HttpAnswer("", "403 Forbidden", "x-ratelimit-remaining: 12\r\n"));
  } else if (asks("/moved")) {
    send(HttpAnswer("", "302 Found", "Location: /file\r\n"));
  } else if (asks("/file")) {
    send(HttpAnswer(std::string(3000000, 'x')));
  } else if (asks("/open")) {
    // Without a Content-Length, the body ends where the connection closes, and the client cannot
    // know the total beforehand.
    send("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\nno length");
  } else if (asks("/early")) {
    // Promises 100 bytes and sends 10, so the client has to compare the two to notice the loss.
    send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n0123456789");
  } else if (asks("/endless")) {
    send("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n");
    // Goes on until send returns false; the answer has no end of its own.
    while (send(std::string(100000, 'x'))) {
    }
  } else if (asks("/slow")) {
    // One byte every 20 ms is about 50 bytes a second. The connection is never idle for long, so a
    // limit on silence alone would not end it. "/silent" below is the opposite case: not even a
    // status line comes.
    send("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n");
    while (send("x")) std::this_thread::sleep_for(20ms);
  } else if (asks("/silent")) {
    while (send("")) std::this_thread::sleep_for(20ms);
  } else {
    send(HttpAnswer("nothing here", "404 Not Found"));
  }
}

// Each test gets a new server, folder, cancel flag and error text, so nothing carries over from
// one test to another. Within a test they do carry over, which is why some tests reset them
// between downloads.
class Http : public testing::Test {
 protected:
  bool Download(const char* path, HttpLimits limits = {1 << 30, 1min}) {
    // Keeps only the latest report, so after a download it holds the final numbers.
    const auto progress = [this](uint64_t received, uint64_t total) { progress_ = {received, total}; };
    return HttpDownload(server_.Url(path), file_, progress, cancel_, error_, limits);
  }

  HttpServer server_{AnswerRequest};
  TemporaryFolder folder_;
  const fs::path file_ = folder_ / "file";
  // Atomic because a second thread sets it while a request is reading it.
  std::atomic<bool> cancel_ = false;
  std::pair<uint64_t, uint64_t> progress_;
  // A marker that no failure is expected to give. If it is still there afterwards, the download
  // did not touch the error text.
  std::string error_ = "as it was";
};

TEST_F(Http, GetsAnswersOfEveryKind) {
  EXPECT_EQ(HttpGet(server_.Url("/list?per_page=20"), "a/b").body, "whole");
  const HttpResult missing = HttpGet(server_.Url("/missing"));
  // A 404 is still an answer, with a status, a body and no error. Status 0 with an error text, as
  // in the loop below, means that no answer came at all.
  EXPECT_EQ(missing.status, 404);
  EXPECT_EQ(missing.body, "nothing here");
  EXPECT_EQ(missing.error, "");
  EXPECT_TRUE(HttpGet(server_.Url("/limit")).rate_limited);
  EXPECT_FALSE(HttpGet(server_.Url("/forbidden")).rate_limited);
  for (const char* wrong : {"", "no address", "http://127.0.0.1:1/"}) {
    EXPECT_EQ(HttpGet(wrong).status, 0) << wrong;
    EXPECT_NE(HttpGet(wrong).error, "") << wrong;
  }
}

TEST_F(Http, NeverWaitsOrReadsWithoutEnd) {
  // The limit is 1048576 bytes, which the server's eleventh piece of 100000 passes. The status is
  // then 0, although the server had already said 200.
  const HttpResult endless = HttpGet(server_.Url("/endless"), nullptr, nullptr, {1 << 20, 1min});
  EXPECT_EQ(endless.status, 0);
  EXPECT_EQ(endless.error, "the answer is too long");
  for (const char* path : {"/slow", "/silent"}) {
    // At about 50 bytes a second, "/slow" would need some 20 seconds to reach 1000 bytes, so it is
    // the limit of 500 ms that has to end both requests.
    const HttpResult slow = HttpGet(server_.Url(path), nullptr, nullptr, {1000, 500ms});
    EXPECT_EQ(slow.status, 0) << path;
    EXPECT_NE(slow.error, "") << path;
    // The flag is still set from the path before and would end the next request at once.
    cancel_ = false;
    // The thread is joined at the end of each pass, so it cannot set the flag again during the
    // next one.
    std::jthread cancel([this] { std::this_thread::sleep_for(200ms), cancel_ = true; });
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(HttpGet(server_.Url(path), nullptr, &cancel_).status, 0) << path;
    EXPECT_LT(std::chrono::steady_clock::now() - start, 100s) << path;  // not the two minutes that it may take
  }
}

TEST_F(Http, DownloadsWholeFilesOrNone) {
  EXPECT_TRUE(Download("/moved"));
  EXPECT_EQ(fs::file_size(file_), 3000000u);
  EXPECT_EQ(progress_, std::pair(uint64_t{3000000}, uint64_t{3000000}));
  EXPECT_TRUE(Download("/open"));
  // The file held 3000000 bytes from the download before. Reading just these nine shows that it
  // was replaced and not merely written over at its start.
  EXPECT_EQ(ReadBytes(file_), "no length");
  // A total of 0 stands for an unknown length.
  EXPECT_EQ(progress_.second, 0u);
  EXPECT_EQ(error_, "as it was");
  // Without this, the checks below would find the file of the last success instead of what a
  // failure leaves behind.
  fs::remove(file_);

  // "/file" announces 3000000 bytes against a limit of 1000. "/endless" announces nothing, so its
  // excess shows only by counting what arrives.
  const std::tuple<const char*, HttpLimits, const char*> failures[] = {
      {"/missing", {1000, 1min}, "HTTP 404"},
      {"/early", {1000, 1min}, "the download ended early (10 of 100 bytes)"},
      {"/file", {1000, 1min}, "the download is too large"},
      {"/endless", {1000000, 1min}, "the download is too large"}};
  for (const auto& [path, limits, error] : failures) {
    EXPECT_FALSE(Download(path, limits));
    EXPECT_EQ(error_, error);
    EXPECT_FALSE(fs::exists(file_)) << path;
  }
  error_ = "as it was";
  // Cancelling makes the download return false and leaves no file, but it is not an error: the
  // text stays as it was.
  std::jthread cancel([this] { std::this_thread::sleep_for(200ms), cancel_ = true; });
  EXPECT_FALSE(Download("/slow"));
  EXPECT_EQ(error_, "as it was");
  EXPECT_FALSE(fs::exists(file_));
}

TEST(HttpAddresses, ArePrivateWithHttpsOrOnThisMachine) {
  for (const char* address : {"https://a.example/x", "http://127.0.0.1:80/x", "http://localhost"})
    EXPECT_TRUE(IsPrivateAddress(address)) << address;
  // Two of these begin with localhost yet lead to another host: in one it is the start of a longer
  // name, in the other a user name before the @. Comparing the beginning of the text is therefore
  // not enough.
  for (const char* address : {"http://a.example/", "http://localhost.example/", "http://localhost@a.example/", "", "x"})
    EXPECT_FALSE(IsPrivateAddress(address)) << address;
}

// ---- Updates ----

constexpr const wchar_t* kInstallations = L"QUOR_TEST_INSTALLATIONS";  // see update_when_asked

using FileTexts = std::map<std::string, std::string>;

// The player's settings have no counterpart among the new files, so an update has to leave them
// alone. "data/new" is the reverse case, a file that only the new version brings.
const FileTexts kOldFiles = {{kGameProgramFile, "old game"},
                             {kLauncherFile, "old launcher"},
                             {"a.dll", "old a"},
                             {"data/b", "old b"},
                             {"quor.toml", "player's"}};
const FileTexts kNewFiles = {{kGameProgramFile, "new game"},
                             {kLauncherFile, "new launcher"},
                             {"a.dll", "new a"},
                             {"data/b", "new b"},
                             {"data/new", "new file"}};

void WriteFiles(const fs::path& folder, const FileTexts& files) {
  for (const auto& [name, text] : files) WriteBytes(folder / fs::path(name), text);
}

// Maps each file's path, relative to the folder and with forward slashes, to its content, so that
// the result compares directly with the tables above. Folders are left out: an empty one does not
// show.
FileTexts ReadFiles(const fs::path& folder) {
  FileTexts files;
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    if (entry.is_regular_file())
      files[entry.path().lexically_relative(folder).generic_string()] = ReadBytes(entry.path());
  }
  return files;
}

// The new files laid over the old ones: six in all, five with new content and "quor.toml"
// unchanged.
FileTexts Updated() {
  FileTexts files = kOldFiles;
  for (const auto& [name, text] : kNewFiles) files[name] = text;
  return files;
}

std::vector<ZipItem> Items(const FileTexts& files) {
  std::vector<ZipItem> items;
  for (const auto& [name, text] : files) items.push_back({name, text, true});
  return items;
}

// Gives each test an installation with the old files and a server that offers one archive. A test
// builds a release with Offer, passes it to Run and compares the folder with kOldFiles or Updated.
// The archive is written to a folder of its own, since it would otherwise count as a file of the
// installation.
class UpdateRun : public testing::Test {
 protected:
  UpdateRun() { WriteFiles(folder_.path(), kOldFiles); }

  // The file on disk serves only to work out the checksum; the server sends archive_ from memory.
  // Each call replaces what the server sends, so a release from an earlier call no longer matches
  // unless the items were the same. Nothing locks archive_, so don't call this during a download.
  Release Offer(const std::vector<ZipItem>& items) {
    archive_ = WriteZip(items);
    WriteBytes(archive_folder_ / "a.zip", archive_);
    checksum_ = Sha256OfFile(archive_folder_ / "a.zip");
    Release release;
    release.archive_name = "a.zip";
    release.archive_url = server_.Url("/a.zip");
    release.archive_size = archive_.size();
    release.sha256 = checksum_;
    return release;
  }

  // Start returns while the update is still going on, so this polls until it has ended, whether
  // well or badly.
  Update::Progress Run(const Release& release) {
    update_.Start(release, folder_.path());
    EXPECT_TRUE(Eventually([this] { return !update_.Snapshot().IsRunning(); }));
    return update_.Snapshot();
  }

  void ExpectUntouched(const std::string& message) {
    EXPECT_EQ(ReadFiles(folder_.path()), kOldFiles) << message;
    // Checked separately because ReadFiles would not show an "update" folder that was left empty.
    EXPECT_FALSE(fs::exists(folder_ / "update")) << message;
  }

  // The order of these members matters. They are destroyed from the last to the first: update_
  // goes before the server and the folders it works with, and the server before the strings that
  // its answers use.
  TemporaryFolder folder_, archive_folder_;
  std::string archive_, checksum_;
  HttpServer server_{[this](const std::string& head, const HttpServer::Send& send) {
    // A path starting with "/sum" gets a checksum file: the sum, two spaces and the archive's
    // name. Any other path gets the archive.
    send(HttpAnswer(head.starts_with("GET /sum") ? checksum_ + "  a.zip\n" : archive_));
  }};
  Update update_;
};

TEST_F(UpdateRun, ReplacesEveryFileWhileTheLauncherRuns) {
  wchar_t program[MAX_PATH];
  GetModuleFileNameW(nullptr, program, MAX_PATH);
  const fs::path launcher = folder_ / kLauncherFile;
  // The installed launcher becomes a copy of this test program, so that a real process can run
  // from the file being replaced.
  fs::copy_file(program, launcher, fs::copy_options::overwrite_existing);
  STARTUPINFOW startup{};
  startup.cb = sizeof startup;
  PROCESS_INFORMATION process{};
  // The child takes over the environment as it is when it is created, so the variable is set just
  // before and cleared just after. It sends the child into update_when_asked, where it sleeps
  // instead of running the tests.
  SetEnvironmentVariableW(kInstallations, L"none");  // it runs until it is ended
  ASSERT_TRUE(
      CreateProcessW(launcher.c_str(), nullptr, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup, &process));
  SetEnvironmentVariableW(kInstallations, nullptr);

  SetFileAttributesW((folder_ / "a.dll").c_str(), FILE_ATTRIBUTE_READONLY);  // it goes all the same
  Release release = Offer(Items(kNewFiles));
  // With no checksum in the release itself, the update has to fetch it from checksum_url.
  release.sha256.clear();
  release.checksum_url = server_.Url("/sum");
  EXPECT_EQ(Run(release).state, Update::kDone) << update_.Snapshot().message;
  // Windows lets the file of a running program be renamed but not deleted. The old launcher is
  // therefore moved aside under this name and listed for a later cleanup.
  const std::string aside = std::string(kLauncherFile) + ".old-update";
  EXPECT_EQ(ReadBytes(folder_ / "update-leftovers.txt"), aside + "\r\n");
  EXPECT_TRUE(fs::exists(folder_ / aside));
  RemoveUpdateLeftovers(folder_.path());
  EXPECT_TRUE(fs::exists(folder_ / aside)) << "the old launcher still runs";
  TerminateProcess(process.hProcess, 0);
  WaitForSingleObject(process.hProcess, INFINITE);
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  // Each try cleans up and then looks, as the file may stay locked for a moment after its process
  // has ended. The comparison below also proves that the list of leftovers is gone, since
  // ReadFiles would include it.
  EXPECT_TRUE(Eventually([&] { return RemoveUpdateLeftovers(folder_.path()), !fs::exists(folder_ / aside); }));
  EXPECT_EQ(ReadFiles(folder_.path()), Updated());
}

TEST_F(UpdateRun, PutsEverythingBackWhenAFileIsInUse) {
  for (const std::string file : {kGameProgramFile, kLauncherFile, "data/b"}) {
    // Share mode 0 keeps everyone else from opening the file, which Windows reports as error 32.
    // The handle closes at the end of each pass, so only one file is blocked at a time.
    const files::FileHandle holder(folder_ / file, GENERIC_READ, 0, OPEN_EXISTING);
    ASSERT_TRUE(holder);
    const Update::Progress progress = Run(Offer(Items(kNewFiles)));
    EXPECT_EQ(progress.kind, Update::kInUse) << progress.message;
    EXPECT_EQ(progress.file, file);
    EXPECT_EQ(progress.message, "cannot replace " + file + " (32)");
  }
  // Files replaced before the blocked one was reached must have their old content again, after all
  // three attempts.
  ExpectUntouched("in use");
}

TEST_F(UpdateRun, TouchesNothingUnlessTheArchiveIsProvedAndWhole) {
  const Release good = Offer(Items(kNewFiles));
  const auto expect = [this](const Release& release, const std::string& message,
                             Update::FailureKind kind = Update::kOther) {
    const Update::Progress progress = Run(release);
    EXPECT_EQ(progress.state, Update::kFailed);
    EXPECT_EQ(progress.message, message);
    EXPECT_EQ(progress.kind, kind);
    ExpectUntouched(message);
  };
  Release release = good;
  // Changing one digit to another keeps the checksum well formed, so only the comparison with the
  // archive can fail.
  release.sha256[0] = release.sha256[0] == '0' ? '1' : '0';
  expect(release, "the download does not match its SHA-256", Update::kChecksumMismatch);
  // There is no checksum_url either, so nothing is left to prove the archive with.
  release.sha256.clear();
  expect(release, "the release gives no SHA-256 for its archive", Update::kNoChecksum);
  // No name at all, a path from the root, one with a drive and one that climbs out of its folder.
  for (const char* name : {"", "/a.zip", "c:a.zip", "../a.zip"}) {
    release = good;
    release.archive_name = name;
    expect(release, "the release has no archive");
  }
  // Adds one entry to an otherwise complete release, so that only this entry can be the reason for
  // the refusal.
  const auto with = [](const char* name) {
    std::vector<ZipItem> items = Items(kNewFiles);
    items.push_back({name, "once more"});
    return items;
  };
  expect(Offer(with("../x")), "unsafe path in the archive: ../x");
  // Windows file names ignore case, so "DATA/B" and "data/b" would be written to the same file.
  expect(Offer(with("DATA/B")), "the archive has two files named DATA/B");
  // "data/b" is already a file and cannot also be the folder that holds "c".
  expect(Offer(with("data/b/c")), "cannot write data/b/c");
  expect(Offer({{kGameProgramFile, "new"}}), "the archive is not a release of this game");
}

TEST_F(UpdateRun, WaitsUntilNothingRunsFromTheFiles) {
  // While the files are held, the update may download and check, but it stays at kVerifying and
  // replaces nothing until ReleaseFiles is called. The half second gives a wrong replacement time
  // to show.
  ASSERT_TRUE(update_.HoldFiles());
  update_.Start(Offer(Items(kNewFiles)), folder_.path());
  EXPECT_TRUE(Eventually([this] { return update_.Snapshot().state == Update::kVerifying; }));
  std::this_thread::sleep_for(500ms);
  EXPECT_TRUE(IsWhole(folder_.path()));
  EXPECT_EQ(ReadBytes(folder_ / kGameProgramFile), "old game");
  update_.ReleaseFiles();
  EXPECT_TRUE(Eventually([this] { return update_.Snapshot().state == Update::kDone; }));
  EXPECT_EQ(ReadFiles(folder_.path()), Updated());

  ASSERT_TRUE(update_.HoldFiles());
  update_.Start(Offer(Items(kOldFiles)), folder_.path());
  EXPECT_TRUE(Eventually([this] { return update_.Snapshot().state == Update::kVerifying; }));
  // The files are still held here, so Stop has to end the wait by itself. The offer was the old
  // version: a single file replaced would differ from Updated.
  update_.Stop();
  EXPECT_EQ(update_.Snapshot().state, Update::kCancelled);
  EXPECT_EQ(ReadFiles(folder_.path()), Updated());
}

// As a failing disk leaves it.
TEST_F(UpdateRun, IsNotStoppedByADamagedJournal) {
  // An empty journal, one of zero bytes only and one cut off in its first line. Each lies beside
  // new files, as if an update had been broken off, and the next update must still succeed.
  for (const std::string& journal : {std::string(), std::string(200, '\0'), std::string("# Written by the laun")}) {
    WriteFiles(NewFilesFolder(folder_.path()), kNewFiles);
    WriteBytes(folder_ / "update/journal.txt", journal);
    EXPECT_EQ(Run(Offer(Items(kNewFiles))).state, Update::kDone) << update_.Snapshot().message;
    EXPECT_EQ(ReadFiles(folder_.path()), Updated());
  }
}

TEST_F(UpdateRun, IsAloneInItsInstallation) {
  // Holds the lock until the test ends. Meanwhile neither an update nor the cleanup may touch the
  // other launcher's files.
  const files::FileHandle other = LockInstallation(folder_.path());
  WriteBytes(folder_ / "update/files/x", "another launcher's");
  EXPECT_EQ(Run(Offer(Items(kNewFiles))).state, Update::kFailed);
  RemoveUpdateLeftovers(folder_.path());
  EXPECT_TRUE(fs::exists(folder_ / "update/files/x"));
}

TEST(UpdateLeftovers, AreOnlyWhatTheListNamesSafely) {
  TemporaryFolder folder;
  WriteFiles(folder.path(), {{"a", ""}, {"b/c", ""}, {"d", ""}, {"update/x", ""}, {"kept", ""}});
  // "kept" must survive three lines: one that leaves the folder, one that comes back to it through
  // "..", and one that still ends in a carriage return after its line end is taken off. These
  // lines, the empty one and the missing "gone" are dropped from the list.
  WriteBytes(folder / "update-leftovers.txt", "a\nb/c\r\n\r\n../kept\r\nb\\..\\kept\r\nd\r\nkept\r\r\ngone\r\n");
  {
    const files::FileHandle holder(folder / "d", GENERIC_READ, 0, OPEN_EXISTING);
    EXPECT_EQ(RemoveUpdateLeftovers(folder.path()), Interrupted::kNone);
    // Only "d" stays listed, because it is in use; the next call can then delete it and the list.
    EXPECT_EQ(ReadBytes(folder / "update-leftovers.txt"), "d\r\n");
  }
  RemoveUpdateLeftovers(folder.path());
  EXPECT_EQ(ReadFiles(folder.path()), (FileTexts{{"kept", ""}}));
}

// ---- Ended by force ----

constexpr int kInstallationCount = 16;

// In a process of its own, which the test ends: updates many installations at once, so that it is at many places.
[[maybe_unused]] const bool update_when_asked = [] {
  // Runs while the globals are being built, before any test. It must stay below kNewFiles, since
  // the globals of one source file are built in the order they are written.
  wchar_t folder[MAX_PATH];
  // Without the variable this is an ordinary test run, which goes on as usual.
  if (GetEnvironmentVariableW(kInstallations, folder, MAX_PATH) == 0) return false;
  std::vector<std::string> names;
  for (const auto& [name, text] : kNewFiles) names.push_back(name);
  std::vector<std::jthread> threads;
  for (int i = 0; i < kInstallationCount; ++i) {
    // The number is copied because the loop changes it; the rest may be referred to, as the
    // threads are joined before it goes away.
    threads.emplace_back([&, i] {
      ReplaceFailure failure;
      ReplaceFiles(fs::path(folder) / std::to_string(i), names, failure);
    });
  }
  // Destroying the threads waits for them, so the sleep starts only when every installation has
  // been dealt with. The process then stays until the test ends it.
  threads.clear();
  Sleep(INFINITE);
  return true;
}();

// The next launcher finds a program running that has loaded one of the new files.
TEST(InterruptedUpdate, LeavesTheOldVersionOrTheNewOne) {
  const char* const asked = std::getenv("QUOR_TEST_ROUNDS");
  const int rounds = asked ? std::atoi(asked) : 8;
  wchar_t program[MAX_PATH], library[MAX_PATH];
  GetModuleFileNameW(nullptr, program, MAX_PATH);
  // A real library is needed, as the test loads "a.dll" below. The words added at its end lie
  // outside what Windows maps, so the two versions differ and both still load.
  GetModuleFileNameW(GetModuleHandleW(L"libwinpthread-1.dll"), library, MAX_PATH);
  FileTexts old_files = kOldFiles, new_files = kNewFiles, updated = Updated();
  old_files["a.dll"] = ReadBytes(library) + "old";
  updated["a.dll"] = new_files["a.dll"] = ReadBytes(library) + "new";
  std::map<Interrupted, int> outcomes;
  int without_launcher = 0;
  for (int round = 0; round < rounds; ++round) {
    TemporaryFolder home;
    for (int i = 0; i < kInstallationCount; ++i) {
      WriteFiles(home / std::to_string(i), old_files);
      WriteFiles(NewFilesFolder(home / std::to_string(i)), new_files);
    }
    SetEnvironmentVariableW(kInstallations, home.path().c_str());
    STARTUPINFOW startup{};
    startup.cb = sizeof startup;
    PROCESS_INFORMATION process{};
    ASSERT_TRUE(CreateProcessW(program, nullptr, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup, &process));
    // Early in one round, late in another: when so many new files have come.
    const int awaited = 1 + round * (kInstallationCount - 1) / rounds;
    // With 8 rounds, awaited is 1, 2, 4, 6, 8, 10, 12 and 14 of the 16 installations. "data/new"
    // exists only in the new version, so its presence shows how far an installation has come.
    const auto has_come = [&] {
      int come = 0;
      for (int i = 0; i < kInstallationCount; ++i) come += fs::exists(home / std::to_string(i) / "data/new");
      return come >= awaited;
    };
    EXPECT_TRUE(Eventually(has_come));
    TerminateProcess(process.hProcess, 1);
    // TerminateProcess only starts the ending. Until it is complete, the process may still hold
    // files that the checks below need.
    WaitForSingleObject(process.hProcess, INFINITE);
    CloseHandle(process.hThread);
    CloseHandle(process.hProcess);

    for (int i = 0; i < kInstallationCount; ++i) {
      const fs::path folder = home / std::to_string(i);
      // Counted before the cleanup, which may put a launcher back.
      without_launcher += !fs::exists(folder / kLauncherFile);
      // The launcher found here decides the outcome: if it is the new one, the update must be
      // completed, otherwise everything must go back to the old version. A mixture is wrong in
      // both cases.
      const bool launcher_is_new = ReadBytes(folder / kLauncherFile) == "new launcher";
      const FileTexts& expected = launcher_is_new ? updated : old_files;
      // Maps the library without running its code or loading what it depends on. While it is
      // mapped, Windows refuses to delete the file.
      const HMODULE loaded = LoadLibraryExW((folder / "a.dll").c_str(), nullptr, DONT_RESOLVE_DLL_REFERENCES);
      const Interrupted outcome = RemoveUpdateLeftovers(folder);
      ++outcomes[outcome];
      // "a.dll" must be right even while it is loaded. The whole folder is compared only after
      // FreeLibrary and a second cleanup, because the loaded copy may have had to stay until then.
      EXPECT_TRUE(ReadBytes(folder / "a.dll") == expected.at("a.dll")) << "round " << round;
      FreeLibrary(loaded);
      RemoveUpdateLeftovers(folder);
      EXPECT_TRUE(ReadFiles(folder) == expected) << "round " << round;
      if (outcome == Interrupted::kNone) continue;
      EXPECT_EQ(outcome, launcher_is_new ? Interrupted::kNewVersion : Interrupted::kOldVersion);
    }
  }
  SetEnvironmentVariableW(kInstallations, nullptr);
  std::printf(
      "ended before or after it %d times, back to the old version %d, on to the new one %d; no launcher %d times\n",
      outcomes[Interrupted::kNone], outcomes[Interrupted::kOldVersion], outcomes[Interrupted::kNewVersion],
      without_launcher);
  // If no installation went back to the old version, no process was ended in the middle of its
  // work, and the rounds proved little.
  EXPECT_GT(outcomes[Interrupted::kOldVersion], 0);
}

}  // namespace
}  // namespace launcher
