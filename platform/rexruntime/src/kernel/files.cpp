// Files.
#include <algorithm>

#include "kernel/call.h"

using rex::kernel::Call;
using rex::system::Disposition;
using rex::system::XFile;

namespace {

constexpr uint32_t kWriteAccess = 0x50000000 | 0x2 | 0x4;  // generic write or all, write data, append data
constexpr uint32_t kChunk = 0x100000;

// The arguments of both directions are (handle, event, 0, 0, -> state, buffer, length, offset). `move` gets the file,
// an offset, a guest address and a length of at most a chunk.
template <typename Move>
uint32_t Transfer(const Call& call, Move move) {
  const auto file = call.kernel.handles().Get<XFile>(call[0]);
  if (!file) return rex::system::kInvalidHandle;
  const uint64_t start = call[7] ? call.Load<uint64_t>(call[7]) : file->position;
  const uint32_t length = call[6];
  uint32_t done = 0;
  uint32_t status = 0;
  while (done < length) {
    const uint32_t wanted = std::min(kChunk, length - done);
    const std::optional<size_t> count = move(*file.get(), start + done, call[5] + done, wanted);
    if (!count) status = rex::system::kUnsuccessful;
    done += static_cast<uint32_t>(count.value_or(0));
    if (count != wanted) break;
  }
  if (status == 0 && done == 0 && length > 0) status = rex::system::kEndOfFile;
  file->position = start + done;
  call.Store<uint32_t>(call[4], status);
  if (call[4]) call.Store<uint32_t>(call[4] + 4, done);
  if (const auto event = call.kernel.handles().Get(call[1])) event->SetSignalled(true);
  return status;
}

}  // namespace

KERNEL_EXPORT(NtCreateFile) {
  const uint32_t name = call.Load<uint32_t>(call[2] + 4);
  const std::string path = call.Text(call.Load<uint32_t>(name + 4), call.Load<uint16_t>(name));
  uint32_t status;
  const auto file =
      call.kernel.files().Open(path, static_cast<Disposition>(call[7]), (call[1] & kWriteAccess) != 0, &status);
  call.Store<uint32_t>(call[0], file ? call.kernel.handles().Add(file) : 0);
  call.Store<uint32_t>(call[3], status);
  if (call[3]) call.Store<uint32_t>(call[3] + 4, file ? 1 : 0);
  return status;
}

// The system can't write into watched pages, but a copy can.
KERNEL_EXPORT(NtReadFile) {
  std::vector<uint8_t> bytes(std::min(kChunk, call[6]));
  return Transfer(call, [&](XFile& file, uint64_t offset, uint32_t address, uint32_t length) {
    const std::optional<size_t> count = file.Read(offset, std::span(bytes).first(length));
    std::copy_n(bytes.begin(), count.value_or(0), call.Buffer(address, static_cast<uint32_t>(count.value_or(0))));
    return count;
  });
}

KERNEL_EXPORT(NtWriteFile) {
  return Transfer(call, [&](XFile& file, uint64_t offset, uint32_t address, uint32_t length) {
    return file.Write(offset, {guest::At(call.base, address), length});
  });
}

// Class 34, all that a file's opener wants to know: {i64 times[4], u64 allocation, u64 size, u32 attributes, u32 0}.
KERNEL_EXPORT(NtQueryInformationFile) {
  const auto file = call.kernel.handles().Get<XFile>(call[0]);
  if (!file) return rex::system::kInvalidHandle;
  if (call[4] != 34 || call[3] < 56) return rex::system::kInvalidParameter;
  std::fill_n(call.Buffer(call[2], 56), 56, uint8_t{0});
  call.Store<uint64_t>(call[2] + 32, (file->size() + 4095) / 4096 * 4096);
  call.Store<uint64_t>(call[2] + 40, file->size());
  call.Store<uint32_t>(call[2] + 48, 0x80);
  call.Store<uint32_t>(call[1], 0);
  if (call[1]) call.Store<uint32_t>(call[1] + 4, 56);
  return 0;
}
