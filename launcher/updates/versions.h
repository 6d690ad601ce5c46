// Versions of the system as release tags write them: "v0.2.0-beta.1".
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace launcher {

struct Version {
  int32_t major = 0, minor = 0, patch = 0;
  bool valid = false;  // at least two numbers were there
  bool has_prerelease = false;
  std::string prerelease;  // "beta.1"

  bool operator==(const Version&) const = default;
};

Version ParseVersion(std::string_view text);

// Semantic versioning's order: 1.0.0-beta.2, 1.0.0-beta.11, 1.0.0.
bool VersionLess(const Version& a, const Version& b);

}  // namespace launcher
