/*
 * Tells whether a name can stand for a single file or folder on Windows, by its length, its
 * letters, its ending and the reserved device names.
 */
#include "files/file_name.h"

#include <algorithm>

#include "files/texts.h"

namespace files {
namespace {

// Only what precedes the first dot counts, in any case: "NUL.tar.gz" is reserved, "com10" is not.
bool IsDeviceName(std::string_view name) {  // reserved with any extension
  constexpr std::string_view kDevices[] = {"con", "prn", "aux", "nul"};
  const std::string stem = ToLower(name.substr(0, name.find('.')));
  const bool numbered =
      stem.size() == 4 && (stem.starts_with("com") || stem.starts_with("lpt")) && stem[3] >= '0' && stem[3] <= '9';
  return numbered || std::ranges::find(kDevices, stem) != std::end(kDevices);
}

}  // namespace

// Refusing a final dot also rules out "." and "..", which would lead elsewhere.
bool IsFileName(std::string_view name) {
  if (name.empty() || name.size() > 255 || name.back() == '.' || name.back() == ' ' || IsDeviceName(name)) return false;
  return std::ranges::none_of(name, [](unsigned char letter) {
    return letter < 0x20 || std::string_view("<>:\"/\\|?*").find(static_cast<char>(letter)) != std::string_view::npos;
  });
}

}  // namespace files
