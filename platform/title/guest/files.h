// Files, through the console's kernel.
#pragma once

#include "platform/title/guest/frame.h"

namespace title {

class File {
 public:
  enum Use : uint8_t { kRead, kWrite };
  File(Frame& frame, uint32_t path, Use use);  // the path is one of the title's texts
  ~File() noexcept(false);
  File(const File&) = delete;
  File& operator=(const File&) = delete;

  // The bytes read or written, at a guest address; 0 when the file did not open.
  uint32_t Read(uint32_t data, uint32_t size) { return Transfer(data, size, kRead); }
  uint32_t Write(uint32_t data, uint32_t size) { return Transfer(data, size, kWrite); }

 private:
  uint32_t Transfer(uint32_t data, uint32_t size, Use use);

  Frame& frame_;
  uint32_t handle_ = 0;
};

}  // namespace title
