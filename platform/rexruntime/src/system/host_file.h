// A file of this machine that the game has open.
#pragma once

#include "files/file_handle.h"
#include "system/guest_files.h"

namespace rex::system {

class HostFile : public XFile {
 public:
  explicit HostFile(files::FileHandle file) : file_(std::move(file)) {}

  uint64_t size() override { return file_.Size(); }
  std::optional<size_t> Read(uint64_t offset, std::span<uint8_t> bytes) override;
  std::optional<size_t> Write(uint64_t offset, std::span<const uint8_t> bytes) override;

 protected:
  const files::FileHandle file_;
};

uint32_t StatusOf(DWORD error);  // what the game hears of an error of Windows

}  // namespace rex::system
