// The files that the game opens by paths such as "game:\songs\songs.dta".
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "files/content_package.h"
#include "rex/system/kernel_state.h"

namespace rex::system {

class XFile : public XObject {
 public:
  virtual uint64_t size() = 0;
  // The bytes read or written, which may be fewer at the file's end; none on failure.
  virtual std::optional<size_t> Read(uint64_t offset, std::span<uint8_t> bytes) = 0;
  virtual std::optional<size_t> Write(uint64_t offset, std::span<const uint8_t> bytes) = 0;
  virtual bool Close() { return true; }  // the game is done with it; false: what it wrote may be lost
  uint64_t position = 0;                 // where the next access without an offset begins
};

enum class Disposition : uint32_t { kOpen = 1, kCreate = 2, kOpenOrCreate = 3, kOverwriteOrCreate = 5 };

// What lies behind one root.
class Volume {
 public:
  virtual ~Volume() = default;
  // Null with the console's status in `status` on failure. `path` holds checked file names.
  virtual object_ref<XFile> Open(const std::vector<std::string>& path, Disposition disposition, bool write,
                                 uint32_t* status) = 0;
  virtual void Close() {}  // the game is done with it, also with files that it has left open
};

std::unique_ptr<Volume> OpenFolder(std::filesystem::path folder);           // to read from
std::unique_ptr<Volume> OpenPackage(const std::filesystem::path& package);  // null, with a log line, when it is damaged

// A package of this machine for as long as its reader lives.
std::optional<files::ContentPackage> ReadPackage(const std::filesystem::path& package, std::string* error);

class GuestFiles {
 public:
  void Mount(std::string_view root, std::shared_ptr<Volume> volume);  // in the place of what the root was before
  bool Unmount(std::string_view root);
  object_ref<XFile> Open(std::string_view guest_path, Disposition disposition, bool write, uint32_t* status);

 private:
  std::mutex mutex_;  // guards the roots
  std::map<std::string, std::shared_ptr<Volume>> roots_;
};

}  // namespace rex::system
