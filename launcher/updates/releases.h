// The releases that the release service knows, read from its list.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "launcher/updates/versions.h"

namespace launcher {

struct Release {
  std::string tag;
  Version version;
  std::string name;
  std::string notes;      // Markdown
  std::string published;  // "2025-06-01T18:30:00Z"
  std::string page_url;
  std::string archive_name;  // empty: nothing to install
  std::string archive_url;
  uint64_t archive_size = 0;
  std::string sha256;        // of the archive, see AsSha256; empty: the list doesn't tell
  std::string checksum_url;  // of a file that does, may be empty
  bool is_prerelease = false;
};

std::string VersionName(const Release& release);  // its tag without the "v"

struct UpdateCheck {
  bool ok = false;
  bool rate_limited = false;
  std::string error;              // why it isn't ok
  std::vector<Release> releases;  // newest first

  // What to offer to someone who runs this version, or null.
  const Release* NewestRelease(const Version& running, bool prereleases) const;
  const Release* FindRelease(const Version& version) const;
};

UpdateCheck ReadReleaseList(std::string_view json);

// Asks the service. It blocks until the answer is there, the time is over, or `cancel` becomes true.
UpdateCheck FetchReleases(const std::string& address, const std::atomic<bool>* cancel = nullptr);

// 64 lower-case hexadecimal digits; "" for anything else.
std::string AsSha256(std::string_view text);

}  // namespace launcher
