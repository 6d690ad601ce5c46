/*
 * Judges an image by what is in it: the file is wrapped as a byte source, ListDiscVolume lists its
 * files, and the executable from that list is read whole for its title id and checksum. CheckIso
 * takes these steps in order and stops at the first that fails, with the status telling which.
 * Listing and reading each open the image anew, so no handle is kept between calls. The rest tells
 * whether game files are at hand and how much room a folder has.
 */
#include "launcher/content/disc_image.h"

#include <windows.h>

#include <algorithm>
#include <cwchar>
#include <filesystem>

#include "default_xex_crc32.h"
#include "files/file_handle.h"

namespace launcher {

using files::FileHandle;

const uint32_t kExpectedExecutableCrc = kDefaultXexCrc32;

namespace {

constexpr size_t kMostBytesAtOnce = 64 << 20;
constexpr uint64_t kMostFileBytes = 256 << 20;

DiscSource MakeSource(const FileHandle& image) {
  // The closure refers to the caller's handle, so a source must not outlive it. Long reads go in
  // pieces: 150 MiB are read as 64, 64 and 22, and one short piece fails the whole read.
  return {image.Size(), [&image](uint64_t offset, void* bytes, size_t count) {
            if (!image.Seek(offset)) return false;
            for (auto* to = static_cast<uint8_t*>(bytes); count > 0;) {
              const size_t piece = std::min(count, kMostBytesAtOnce);
              if (image.Read(to, piece) != piece) return false;
              to += piece;
              count -= piece;
            }
            return true;
          }};
}

bool SameWithoutCase(std::string_view a, std::string_view b) {
  const auto lower = [](char letter) { return letter >= 'A' && letter <= 'Z' ? letter + 32 : letter; };
  return std::ranges::equal(a, b, {}, lower, lower);
}

}  // namespace

// The whole path is compared, so "DEFAULT.XEX" matches and "sub/default.xex" does not.
bool IsGameExecutable(std::string_view path) { return SameWithoutCase(path, "default.xex"); }

DiscResult OpenDiscImage(const std::wstring& image_path, DiscListing& listing) {
  listing = {};
  const FileHandle image = FileHandle::ForReading(image_path, FILE_FLAG_RANDOM_ACCESS);
  return image ? ListDiscVolume(MakeSource(image), listing) : kDiscUnreadable;
}

bool ReadDiscFile(const std::wstring& image_path, const DiscEntry& entry, std::vector<uint8_t>& bytes) {
  const FileHandle image = FileHandle::ForReading(image_path, FILE_FLAG_RANDOM_ACCESS);
  if (!image || entry.size > kMostFileBytes) return false;
  const DiscSource source = MakeSource(image);
  // Subtracting only after the first comparison avoids the sum of offset and size, which could
  // overflow.
  if (entry.offset > source.size || entry.size > source.size - entry.offset) return false;
  bytes.assign(entry.size, 0);
  return source.read(entry.offset, bytes.data(), bytes.size());
}

IsoCheck CheckIso(const std::wstring& image_path, uint32_t expected_crc) {
  IsoCheck check;
  check.image_path = image_path;
  std::error_code error;
  const uintmax_t size = std::filesystem::file_size(image_path, error);
  check.file_size = error ? -1 : static_cast<int64_t>(size);
  const DiscResult opened = OpenDiscImage(image_path, check.listing);
  if (opened != kDiscListed) {
    check.status = opened == kDiscNoVolume ? IsoCheck::kNoDiscImage : IsoCheck::kUnreadable;
    return check;
  }
  const auto executable = std::ranges::find_if(check.listing.files, IsGameExecutable, &DiscEntry::path);
  if (executable == check.listing.files.end()) {
    check.status = IsoCheck::kNoExecutable;
    return check;
  }
  std::vector<uint8_t> bytes;
  // The status is still its initial kUnreadable here, although the listing is filled.
  if (!ReadDiscFile(image_path, *executable, bytes)) return check;
  check.title_id = XexTitleId(bytes);
  check.xex_crc = Crc32(bytes.data(), bytes.size(), 0);
  // The title is compared first, since the checksum only tells versions of the same game apart.
  check.status = check.title_id != kTitleId      ? IsoCheck::kOtherGame
                 : check.xex_crc == expected_crc ? IsoCheck::kExpectedDisc
                                                 : IsoCheck::kOtherVersion;
  return check;
}

std::wstring DefaultGameDataRoot(const std::wstring& exe_folder) {
  std::error_code ignored;
  const std::filesystem::path assets = std::filesystem::path(exe_folder) / L"assets";
  // The folder counts only with the executable in it, and an error while looking counts as none.
  return std::filesystem::exists(assets / L"default.xex", ignored) ? assets.wstring() : std::wstring();
}

bool HasGameDataRoot(const std::wstring& exe_folder) {
  return !DefaultGameDataRoot(exe_folder).empty() || std::wcsstr(GetCommandLineW(), L"--game_data_root");
}

uint64_t FreeSpace(const std::wstring& folder) {
  ULARGE_INTEGER free_bytes;
  // This result is what the calling user may still fill, which a quota can make less than the
  // disk's free space.
  return GetDiskFreeSpaceExW(folder.c_str(), &free_bytes, nullptr, nullptr) ? free_bytes.QuadPart : 0;
}

}  // namespace launcher
