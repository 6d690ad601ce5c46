/*
 * Backs each kernel object with a reference count and a Windows event that holds its signalled
 * state. Wait also watches for the title's end on the runtime's own threads, and leaves them by an
 * exception.
 */
#include <windows.h>
#include <winternl.h>

#include <atomic>

#include "rex/system/kernel_state.h"
#include "system/guest_threads.h"

extern "C" {  // the documented calls don't tell the previous state
NTSTATUS NTAPI NtSetEvent(HANDLE event, LONG* previous_state);
NTSTATUS NTAPI NtResetEvent(HANDLE event, LONG* previous_state);
}

namespace rex::system {

struct XObject::State {
  // The first reference belongs to whoever creates the object.
  std::atomic<uint32_t> references{1};
  HANDLE event = nullptr;
};

XObject::XObject(Reset reset, bool signalled) : state_(std::make_unique<State>()) {
  state_->event = CreateEventW(nullptr, reset == Reset::kByHand, signalled, nullptr);
}
XObject::~XObject() { CloseHandle(state_->event); }

void XObject::Retain() { ++state_->references; }
void XObject::Release() {
  // The last Release deletes the object, so it must have been made with new.
  if (--state_->references == 0) delete this;
}

bool XObject::SetSignalled(bool signalled) {
  LONG previous = 0;
  signalled ? NtSetEvent(state_->event, &previous) : NtResetEvent(state_->event, &previous);
  return previous != 0;
}

bool XObject::Wait(uint32_t, uint32_t, uint32_t, std::optional<std::chrono::milliseconds> time_limit) {
  const DWORD milliseconds = time_limit ? static_cast<DWORD>(time_limit->count()) : INFINITE;
  if (!XThread::GetCurrentThread()) return WaitForSingleObject(state_->event, milliseconds) == WAIT_OBJECT_0;
  // When both are signalled, Windows reports the lower index, so the title's end wins over the
  // object.
  const HANDLE events[] = {GuestThreads::title_end_event(), state_->event};
  const DWORD result = WaitForMultipleObjects(2, events, FALSE, milliseconds);
  if (result == WAIT_OBJECT_0) throw GuestThreadExit{};
  return result == WAIT_OBJECT_0 + 1;
}

}  // namespace rex::system
