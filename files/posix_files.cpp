// What the sanitizers' build needs of files. Nobody locks them here.
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <memory>

#include "files/files.h"

namespace files {
namespace {

struct Close {
  void operator()(FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<FILE, Close>;

// fflush has to come first: fsync only brings to the disk what has already left the stream's own
// buffer.
bool FlushOpen(FILE* file) { return std::fflush(file) == 0 && fsync(fileno(file)) == 0; }

bool Write(const Path& path, std::string_view bytes) {
  const File file(std::fopen(path.c_str(), "wb"));
  return file && std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size() && FlushOpen(file.get());
}

}  // namespace

// errno is looked at right after fopen, before another call can change it. After a failed read,
// `bytes` keeps what came before the failure.
ReadResult ReadWhole(const Path& path, std::string& bytes) {
  bytes.clear();
  const File file(std::fopen(path.c_str(), "rb"));
  if (!file) return errno == ENOENT ? ReadResult::kMissing : ReadResult::kUnreadable;
  char block[65536];
  while (const size_t size = std::fread(block, 1, sizeof block, file.get())) bytes.append(block, size);
  // fread gives 0 at the end as well as on an error; only ferror tells them apart.
  return std::ferror(file.get()) ? ReadResult::kUnreadable : ReadResult::kRead;
}

bool ReplaceWhole(const Path& file, std::string_view bytes) {
  std::error_code ignored;
  // A failure here needs no check, as the write into the missing folder then fails too.
  std::filesystem::create_directories(file.parent_path(), ignored);
  Path temporary = file;
  temporary += ".tmp";
  // The new bytes are flushed before the rename, so the name never leads to a file whose contents
  // haven't reached the disk. The temporary file lies in the same folder because rename can't
  // cross file systems.
  if (Write(temporary, bytes) && Move(temporary, file)) return true;
  std::filesystem::remove(temporary, ignored);
  return false;
}

bool Move(const Path& from, const Path& to) { return std::rename(from.c_str(), to.c_str()) == 0; }

bool Remove(const Path& file) { return std::remove(file.c_str()) == 0 || errno == ENOENT; }

bool Copy(const Path& from, const Path& to) {
  std::string bytes;
  return ReadWhole(from, bytes) == ReadResult::kRead && Write(to, bytes);
}

// Appending opens the file for writing without emptying it.
bool Flush(const Path& path) {
  const File file(std::fopen(path.c_str(), "ab"));
  return file && FlushOpen(file.get());
}

}  // namespace files
