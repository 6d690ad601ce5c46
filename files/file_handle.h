// A file that is open on Windows, closed with its owner.
#pragma once

#include <windows.h>

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <utility>

namespace files {

class FileHandle {
 public:
  static constexpr DWORD kShareAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

  FileHandle() = default;
  FileHandle(const std::filesystem::path& path, DWORD access, DWORD sharing, DWORD creation,
             DWORD flags = FILE_ATTRIBUTE_NORMAL)
      : handle_(CreateFileW(path.c_str(), access, sharing, nullptr, creation, flags, nullptr)) {}
  FileHandle(FileHandle&& other) noexcept : handle_(std::exchange(other.handle_, INVALID_HANDLE_VALUE)) {}
  FileHandle& operator=(FileHandle&& other) noexcept {
    std::swap(handle_, other.handle_);
    return *this;
  }
  ~FileHandle() { Close(); }

  // Waits for whoever holds the file.
  static FileHandle Patiently(const std::filesystem::path& path, DWORD access, DWORD sharing, DWORD creation,
                              DWORD flags = FILE_ATTRIBUTE_NORMAL);
  // Likewise, and is in nobody's way: it may be written, replaced or deleted meanwhile.
  static FileHandle ForReading(const std::filesystem::path& path, DWORD flags = FILE_ATTRIBUTE_NORMAL);

  // Another handle to the same open file, which nobody has to share.
  FileHandle Duplicate(DWORD access) const {
    FileHandle copy;
    const HANDLE process = GetCurrentProcess();
    if (HANDLE handle; DuplicateHandle(process, handle_, process, &handle, access, FALSE, 0)) copy.handle_ = handle;
    return copy;
  }

  explicit operator bool() const { return handle_ != INVALID_HANDLE_VALUE; }
  HANDLE get() const { return handle_; }
  uint64_t Size() const {  // 0 when it can't be read
    LARGE_INTEGER size;
    return GetFileSizeEx(handle_, &size) ? size.QuadPart : 0;
  }
  bool Seek(uint64_t offset) const {
    LARGE_INTEGER distance;
    distance.QuadPart = static_cast<LONGLONG>(offset);
    return SetFilePointerEx(handle_, distance, nullptr, FILE_BEGIN);
  }
  // Both give how many bytes it was; GetLastError tells why they are fewer.
  size_t Read(void* bytes, size_t count) const {
    DWORD done = 0;
    return ReadFile(handle_, bytes, static_cast<DWORD>(count), &done, nullptr) ? done : 0;
  }
  size_t Write(const void* bytes, size_t count) const {
    DWORD done = 0;
    return WriteFile(handle_, bytes, static_cast<DWORD>(count), &done, nullptr) ? done : 0;
  }
  void Close() {
    if (*this) CloseHandle(std::exchange(handle_, INVALID_HANDLE_VALUE));
  }

 private:
  HANDLE handle_ = INVALID_HANDLE_VALUE;
};

}  // namespace files
