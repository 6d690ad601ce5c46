/*
 * Moves events to the render thread by swapping vectors, with the flag changed under the same
 * lock.
 */
#include "velt_renderer/capture/view_events.h"

namespace velt_renderer {

void ViewEvents::Add(const Event& event) {
  const std::lock_guard lock(mutex_);
  events_.push_back(event);
  has_events_ = true;
}

void ViewEvents::TakeEvents() {
  const std::lock_guard lock(mutex_);
  events_.swap(taken_);
  has_events_ = false;
}

}  // namespace velt_renderer
