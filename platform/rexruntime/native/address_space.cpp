/*
 * Reserves the guest's address range and its physical memory, and passes write faults on to a
 * handler. One memory file holds the physical memory: Map shows it once on its own and three more
 * times inside the guest range, so what is written through one view is seen through the others.
 * The rest of the guest range has no access until Commit opens it. SetWritable can take write
 * access from pages, and the handler given to HandleWriteFaults is then asked about the SIGSEGV
 * that a write there raises.
 */
#include "memory/address_space.h"

#include <signal.h>
#include <sys/mman.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstring>

#include "rex/logging.h"

namespace rex::memory {
namespace {

constexpr int kReadWrite = PROT_READ | PROT_WRITE;

class NativeAddressSpace final : public AddressSpace {
 public:
  ~NativeAddressSpace() override {
    // Map may have stopped half way, so each part is released only if it was made. Unmapping the
    // guest range also removes the three views inside it.
    if (guest) munmap(guest, kGuestSize);
    if (physical) munmap(physical, kPhysicalSize);
    if (file_ >= 0) close(file_);
  }

  bool Map() {
    file_ = memfd_create("guest memory", MFD_CLOEXEC);
    if (file_ < 0 || ftruncate(file_, kPhysicalSize) != 0) return false;
    physical = Keep(mmap(nullptr, kPhysicalSize, kReadWrite, MAP_SHARED, file_, 0));
    guest = Keep(mmap(nullptr, kGuestSize, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0));
    if (!physical || !guest) return false;
    for (size_t view = 0; view < 3; ++view) {
      uint8_t* start = guest + kPhysicalViews + view * kPhysicalSize;
      // MAP_FIXED replaces this part of the reservation above, which therefore has to exist first.
      if (mmap(start, kPhysicalSize, kReadWrite, MAP_SHARED | MAP_FIXED, file_, 0) == MAP_FAILED) return false;
    }
    return true;
  }

  bool Commit(uint8_t* start, size_t size) override { return mprotect(start, size, kReadWrite) == 0; }
  void Decommit(uint8_t* start, size_t size) override {
    // Private pages lose their contents here, so a later Commit finds them zeroed.
    madvise(start, size, MADV_DONTNEED);
    mprotect(start, size, PROT_NONE);
  }

 private:
  static uint8_t* Keep(void* mapping) { return mapping == MAP_FAILED ? nullptr : static_cast<uint8_t*>(mapping); }
  int file_ = -1;
};

std::atomic<WriteFaultHandler> write_fault_handler;
struct sigaction earlier_action;

void OnSegmentationFault(int signal, siginfo_t* info, void* context) {
  const WriteFaultHandler handler = write_fault_handler;
  // After a true result the faulting instruction runs again, so the handler must have made the
  // page writable by then.
  if (handler && handler(static_cast<uint8_t*>(info->si_addr))) return;
  // Whoever was asked before, such as the sanitizers, reports it.
  if (earlier_action.sa_flags & SA_SIGINFO) return earlier_action.sa_sigaction(signal, info, context);
  // With the earlier action back in place, the instruction faults again on return and that action
  // gets the signal.
  sigaction(SIGSEGV, &earlier_action, nullptr);
}

}  // namespace

std::unique_ptr<AddressSpace> AddressSpace::Create() {
  auto space = std::make_unique<NativeAddressSpace>();
  if (space->Map()) return space;
  log::Error("the address space of the game can't be reserved: {}", std::strerror(errno));
  return nullptr;
}

uint32_t page_size() { return static_cast<uint32_t>(sysconf(_SC_PAGESIZE)); }

void SetWritable(uint8_t* start, size_t length, bool is_writable) {
  mprotect(start, length, is_writable ? kReadWrite : PROT_READ);
}

void HandleWriteFaults(WriteFaultHandler handler) {
  static bool is_installed = false;
  write_fault_handler = handler;
  if (!handler || is_installed) return;
  // A second installation would save OnSegmentationFault as its own earlier action, and an
  // unhandled fault would call it without end.
  is_installed = true;
  struct sigaction action {};
  action.sa_sigaction = OnSegmentationFault;
  // SA_NODEFER leaves SIGSEGV unblocked, so a fault inside the handler is delivered too.
  action.sa_flags = SA_SIGINFO | SA_NODEFER;
  sigaction(SIGSEGV, &action, &earlier_action);
}

}  // namespace rex::memory
