// An open file, closed with its owner.
#pragma once

#include <windows.h>

#include <cstddef>
#include <cstdint>
#include <string>
#include <utility>

namespace launcher {

// INVALID_HANDLE_VALUE, which CreateFileW gives on failure, stands for no file. The constructor
// doesn't throw, so callers must test the object before use.
class FileHandle {
 public:
  FileHandle(const std::wstring& path, DWORD access, DWORD sharing, DWORD creation, DWORD flags)
      : handle_(CreateFileW(path.c_str(), access, sharing, nullptr, creation, flags, nullptr)) {}
  // The source is left without a handle, so only the new owner closes it. Declaring this also
  // rules out copies.
  FileHandle(FileHandle&& other) noexcept : handle_(std::exchange(other.handle_, INVALID_HANDLE_VALUE)) {}
  FileHandle& operator=(FileHandle&&) = delete;
  ~FileHandle() { Close(); }

  // Others may read the file meanwhile but not open it for writing; if one already has it open for
  // writing, this fails.
  static FileHandle ForReading(const std::wstring& path, DWORD flags) {
    return FileHandle(path, GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING, flags);
  }

  explicit operator bool() const { return handle_ != INVALID_HANDLE_VALUE; }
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
    // The handle is given up as it is closed, so the destructor after an explicit Close does
    // nothing.
    if (*this) CloseHandle(std::exchange(handle_, INVALID_HANDLE_VALUE));
  }

 private:
  HANDLE handle_;
};

}  // namespace launcher
