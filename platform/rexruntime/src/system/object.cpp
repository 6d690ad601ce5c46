#include <atomic>
#include <condition_variable>
#include <mutex>

#include "rex/system/kernel_state.h"

namespace rex::system {

struct XObject::State {
  std::atomic<uint32_t> references{1};
  std::mutex mutex;  // guards signalled
  std::condition_variable changed;
  bool signalled = false;
};

XObject::XObject() : state_(std::make_unique<State>()) {}
XObject::~XObject() = default;

void XObject::Retain() { ++state_->references; }
void XObject::Release() {
  if (--state_->references == 0) delete this;
}

void XObject::Signal() {
  std::lock_guard lock(state_->mutex);
  state_->signalled = true;
  state_->changed.notify_all();
}

bool XObject::Wait(uint32_t, uint32_t, uint32_t, std::optional<std::chrono::milliseconds> time_limit) {
  std::unique_lock lock(state_->mutex);
  const auto signalled = [&] { return state_->signalled; };
  if (time_limit) return state_->changed.wait_for(lock, *time_limit, signalled);
  state_->changed.wait(lock, signalled);
  return true;
}

}  // namespace rex::system
