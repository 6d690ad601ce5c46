// Threads, events and time.
#include <windows.h>

#include "kernel/call.h"
#include "rex/logging.h"
#include "rex/thread.h"

using rex::system::XObject;
using rex::system::XThread;

namespace {

// Gives the handle lookups of NtSetEvent and NtClearEvent a type to ask for. The signal and the
// way it is reset belong to XObject.
class Event final : public XObject {
 public:
  Event(Reset reset, bool signalled) : XObject(reset, signalled) {}
};

// A time limit of the game in microseconds from now; none for ever.
std::optional<uint64_t> Microseconds(const rex::kernel::Call& call, uint32_t address) {
  if (!address) return std::nullopt;
  const int64_t time = call.Load<int64_t>(address);
  if (time <= 0) return static_cast<uint64_t>(-(time + 1)) / 10;
  FILETIME now;
  GetSystemTimeAsFileTime(&now);
  // The high half must be widened before the shift, since 32 bits can't be shifted by 32. The sum
  // counts steps of 100 nanoseconds since 1601.
  const auto absolute = static_cast<int64_t>(uint64_t{now.dwHighDateTime} << 32 | now.dwLowDateTime);
  // A moment that has passed gives 0, no wait. One that lies 25000 steps ahead gives 2500
  // microseconds.
  return time > absolute ? static_cast<uint64_t>(time - absolute) / 10 : 0;
}

uint32_t HardwareThread(uint32_t flags) {  // its mask lies in the flags' highest byte
  const uint32_t mask = flags >> 24 & 0x3F;
  // The lowest set bit wins: flags of 0x04000000 give the mask 4 and so thread 2. Without a mask
  // the result is 6, which no mask can give, as only bits 0 to 5 count.
  return mask ? static_cast<uint32_t>(std::countr_zero(mask)) : 6;
}

std::optional<std::chrono::milliseconds> Milliseconds(std::optional<uint64_t> microseconds) {
  if (!microseconds) return std::nullopt;
  // Rounded up, so that a short limit doesn't turn into no wait: 1 microsecond becomes 1
  // millisecond, 1500 become 2. The cap stays one below 0xFFFFFFFF, which Windows takes for a wait
  // without end.
  return std::chrono::milliseconds(std::min<uint64_t>((*microseconds + 999) / 1000, 0xFFFFFFFE));
}

}  // namespace

KERNEL_EXPORT(ExCreateThread) {
  const uint32_t start = call[4];
  const auto thread = call.kernel.CreateThread(start, call[5], call[1], HardwareThread(call[6]),
                                               fmt::format("Game thread {:08X}", start));
  if (!thread) return rex::system::kNoMemory;
  call.Store<uint32_t>(call[0], call.kernel.handles().Add(thread));
  call.Store<uint32_t>(call[2], thread->thread_id());
  // Comes after the handle and the number are stored, so the game finds both by the time the
  // thread runs. With the lowest flag bit set, the start is left to NtResumeThread.
  if (!(call[6] & 1)) thread->Resume();
  return 0;
}

// Leaves by an exception that carries the exit code, so control doesn't return to the guest code
// that called.
KERNEL_EXPORT(ExTerminateThread) { throw rex::system::GuestThreadExit{call[0]}; }

KERNEL_EXPORT(NtResumeThread) {
  const auto thread = call.kernel.handles().Get<XThread>(call[0]);
  if (!thread) return rex::system::kInvalidHandle;
  uint32_t previous = 0;
  thread->Resume(&previous);
  call.Store<uint32_t>(call[1], previous);
  return 0;
}

KERNEL_EXPORT(NtCreateEvent) {
  // As in Windows, type 0 stays signalled until somebody clears it, and type 1 is reset by the
  // wait that it ends.
  const XObject::Reset reset = call[2] ? XObject::Reset::kByWaiting : XObject::Reset::kByHand;
  call.Store<uint32_t>(call[0],
                       call.kernel.handles().Add(rex::system::object_ref<XObject>(new Event(reset, call[3] != 0))));
  return 0;
}

KERNEL_EXPORT(NtSetEvent) {
  const auto event = call.kernel.handles().Get<Event>(call[0]);
  if (!event) return rex::system::kInvalidHandle;
  call.Store<uint32_t>(call[1], event->SetSignalled(true));
  return 0;
}

KERNEL_EXPORT(NtClearEvent) {
  const auto event = call.kernel.handles().Get<Event>(call[0]);
  if (!event) return rex::system::kInvalidHandle;
  event->SetSignalled(false);
  return 0;
}

KERNEL_EXPORT(NtWaitForSingleObjectEx) {
  const auto object = call.kernel.handles().Get(call[0]);
  if (!object) return rex::system::kInvalidHandle;
  // Without an address for the limit both conversions hand on an empty value, and the wait has no
  // time limit.
  const bool signalled = object->Wait(0, call[1], call[2], Milliseconds(Microseconds(call, call[3])));
  return signalled ? 0 : rex::system::kTimeout;
}

KERNEL_EXPORT(NtClose) {
  // Looked up before the handle is closed, as the handle no longer leads to the file afterwards.
  const auto file = call.kernel.handles().Get<rex::system::XFile>(call[0]);
  if (!call.kernel.handles().Close(call[0])) return rex::system::kInvalidHandle;
  // Objects that are no files succeed here. For a file, its own Close decides, and a failure is
  // reported although the handle is already gone.
  return !file || file->Close() ? 0 : rex::system::kUnsuccessful;
}

KERNEL_EXPORT(KeDelayExecutionThread) {
  const uint64_t delay = Microseconds(call, call[2]).value_or(UINT64_MAX);
  const auto start = std::chrono::steady_clock::now();
  constexpr uint64_t kPrecisePart = 2000;  // the wait before it can be cut short by the title's end
  if (delay > kPrecisePart) {
    // A delay of 10000 microseconds waits 8 milliseconds here and leaves the rest to the precise
    // sleep. A delay without limit is cut to INFINITE, so only the title's end wakes the thread.
    const auto wait = static_cast<DWORD>(std::min<uint64_t>((delay - kPrecisePart) / 1000, INFINITE));
    WaitForSingleObject(rex::system::GuestThreads::title_end_event(), wait);
    rex::system::GuestThreads::ExitIfTitleEnds();
  }
  const auto passed = std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - start);
  // Subtracts the time that really passed. The minimum keeps a wait that took too long from
  // wrapping to a huge rest.
  const uint64_t left = delay - std::min<uint64_t>(delay, passed.count());
  left ? rex::thread::PreciseSleep(left) : static_cast<void>(SwitchToThread());
  return 0;
}

// Between the two the console delivers no asynchronous calls to the thread; here there are none.
KERNEL_EXPORT(KeEnterCriticalRegion) { return 0; }
KERNEL_EXPORT(KeLeaveCriticalRegion) { return 0; }

KERNEL_EXPORT(KeQuerySystemTime) {
  FILETIME now;
  GetSystemTimeAsFileTime(&now);
  // The same clock that Microseconds compares absolute limits with, so the game can add to this
  // value to name a moment.
  call.Store<uint64_t>(call[0], uint64_t{now.dwHighDateTime} << 32 | now.dwLowDateTime);
  return 0;
}

// Ticks in a second: 50000 of them make one millisecond.
KERNEL_EXPORT(KeQueryPerformanceFrequency) { return 50000000; }
