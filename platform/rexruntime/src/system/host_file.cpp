/*
 * Reads and writes an open file at offsets that come with each call, and turns errors of Windows
 * into the status codes the game gets.
 */
#include "system/host_file.h"

#include "system/status.h"

namespace rex::system {
namespace {

// Windows takes the offset in two halves: 0x123456789 becomes Offset 0x23456789 and OffsetHigh 1.
OVERLAPPED At(uint64_t offset) {
  OVERLAPPED place{};
  place.Offset = static_cast<DWORD>(offset);
  place.OffsetHigh = static_cast<DWORD>(offset >> 32);
  return place;
}

}  // namespace

std::optional<size_t> HostFile::Read(uint64_t offset, std::span<uint8_t> bytes) {
  OVERLAPPED place = At(offset);
  DWORD count = 0;
  // With an OVERLAPPED, a read that starts at the end of the file fails with ERROR_HANDLE_EOF.
  // That counts as zero bytes read, not as a failure.
  if (!ReadFile(file_.get(), bytes.data(), static_cast<DWORD>(bytes.size()), &count, &place) &&
      GetLastError() != ERROR_HANDLE_EOF) {
    return std::nullopt;
  }
  return count;
}

std::optional<size_t> HostFile::Write(uint64_t offset, std::span<const uint8_t> bytes) {
  OVERLAPPED place = At(offset);
  DWORD count = 0;
  if (!WriteFile(file_.get(), bytes.data(), static_cast<DWORD>(bytes.size()), &count, &place)) return std::nullopt;
  return count;
}

uint32_t StatusOf(DWORD error) {
  switch (error) {
    case ERROR_FILE_NOT_FOUND:
    case ERROR_PATH_NOT_FOUND:
      return kNoSuchFile;
    case ERROR_FILE_EXISTS:
      return kNameCollision;
    case ERROR_ACCESS_DENIED:
    case ERROR_SHARING_VIOLATION:
      return kAccessDenied;
    default:
      return kUnsuccessful;
  }
}

}  // namespace rex::system
