// New versions of the launcher and the game: the releases that the release service knows, and the update to one.
#pragma once

#include <cstdint>
#include <future>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace launcher {

struct Version {
  int32_t major = 0, minor = 0, patch = 0;
  bool valid = false;
  bool has_prerelease = false;
  std::string prerelease;
};

struct Release {
  std::string tag;
  Version version;
  std::string name;
  std::string notes;
  std::string published;
  std::string page_url;
  std::string archive_name;
  std::string archive_url;
  uint64_t archive_size = 0;
  std::string sha256;
  std::string checksum_url;
  bool is_prerelease = false;
};

struct UpdateCheck {
  bool ok = false;
  bool rate_limited = false;
  std::string error;
  std::vector<Release> releases;  // newest first

  const Release* NewestRelease(const Version& running, bool prereleases) const;
};

class Update {
 public:
  enum State : int32_t { kIdle, kDownloading, kVerifying, kInstalling, kDone, kFailed, kCancelled };
  struct Progress {
    State state = kIdle;
    uint64_t received = 0;
    uint64_t total = 0;
  };
  Progress Snapshot() const { return {}; }
};

struct UpdatesState {
  std::string update_url;    // of the release list
  std::string updated_from;  // the version that installed this one, or empty
  std::future<UpdateCheck> update_check;
  std::optional<UpdateCheck> last_check;
  Update update;
};

Version ParseVersion(std::string_view text);
UpdateCheck FetchReleases(const std::string& address);  // blocks; failure is in the result
void RemoveUpdateLeftovers(const std::wstring& exe_folder);

}  // namespace launcher
