/*
 * Opens, reads, writes and closes files by calling the kernel with a small record on the guest
 * stack. The constructor gets the handle, Transfer uses it for both directions, and the destructor
 * closes it.
 */
#include "platform/title/guest/files.h"

#include <exception>

#include "platform/title/guest/kernel.h"

namespace title {
namespace {

constexpr uint32_t kReadAccess = 0x80000000, kWriteAccess = 0x40000000, kOpen = 1, kOverwrite = 5;

// The first three fields form the counted text of the path, and the next three describe the object
// to open, with name pointing back at length. Their order and sizes are the kernel's and must
// stay.
struct Request {  // what the kernel takes and gives in memory
  U16 length, capacity;
  U32 text;
  U32 root, name, flags;
  U32 handle;
  U32 status[2];  // the second: bytes
};

}  // namespace

File::File(Frame& frame, uint32_t path, Use use) : frame_(frame) {
  Frame inner(frame.context, frame.base, sizeof(Request));
  Request& request = inner.LocalAs<Request>();
  request.length = request.capacity =
      static_cast<uint16_t>(std::strlen(reinterpret_cast<const char*>(guest::At(frame.base, path))));
  request.text = path;
  request.root = request.flags = 0;
  request.name = AddressOf(frame.base, &request.length);
  const uint32_t failed =
      inner.Call(kernel::NtCreateFile, AddressOf(frame.base, &request.handle),
                 use == kWrite ? kWriteAccess : kReadAccess, AddressOf(frame.base, &request.root),
                 AddressOf(frame.base, request.status), 0, 0, 0, use == kWrite ? kOverwrite : kOpen);
  // After a failure the handle stays 0, which makes Transfer return 0 and the destructor skip the
  // close.
  if (!failed) handle_ = request.handle;
}

File::~File() noexcept(false) {
  // The title's end may throw out of any call, but not on the way out.
  if (handle_ && !std::uncaught_exceptions()) frame_.Call(kernel::NtClose, handle_);
}

uint32_t File::Transfer(uint32_t data, uint32_t size, Use use) {
  if (!handle_) return 0;
  Frame inner(frame_.context, frame_.base, sizeof(Request));
  Request& request = inner.LocalAs<Request>();
  const uint32_t failed = inner.Call(use == kWrite ? kernel::NtWriteFile : kernel::NtReadFile, handle_, 0, 0, 0,
                                     AddressOf(frame_.base, request.status), data, size, 0);
  // The count may be less than the size asked for, and a failed call looks the same as 0 bytes.
  return failed ? 0 : request.status[1];
}

}  // namespace title
