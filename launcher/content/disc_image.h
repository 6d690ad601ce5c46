// The player's disc image: is it the right disc, and is there a game already?
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "launcher/content/disc_volume.h"

namespace launcher {

inline constexpr uint32_t kTitleId = 0x5C2E7A19;
inline constexpr const char* kGameTitle = "Velloran: Corvenna";

bool IsGameExecutable(std::string_view path);  // "default.xex" at the root, in any case
DiscResult OpenDiscImage(const std::wstring& image_path, DiscListing& listing);
bool ReadDiscFile(const std::wstring& image_path, const DiscEntry& entry, std::vector<uint8_t>& bytes);

struct IsoCheck {
  enum Status : int32_t {
    kExpectedDisc = 0,
    kUnreadable = 1,
    kNoDiscImage = 2,
    kNoExecutable = 3,
    kOtherGame = 4,
    kOtherVersion = 5,
  };
  int32_t status = kUnreadable;
  std::wstring image_path;
  int64_t file_size = 0;  // -1: not known
  DiscListing listing;
  uint32_t title_id = 0;
  uint32_t xex_crc = 0;
};

extern const uint32_t kExpectedExecutableCrc;  // of the version that the game program was made from

IsoCheck CheckIso(const std::wstring& image_path, uint32_t expected_crc = kExpectedExecutableCrc);  // may take seconds

// The folder with the game's files that belongs to the launcher in `exe_folder`; "" when there is none.
std::wstring DefaultGameDataRoot(const std::wstring& exe_folder);
bool HasGameDataRoot(const std::wstring& exe_folder);  // also when the command line names a folder
uint64_t FreeSpace(const std::wstring& folder);        // for this user, in bytes; 0: not known

}  // namespace launcher
