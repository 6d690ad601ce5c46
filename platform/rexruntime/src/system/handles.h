// What the game's handles stand for.
#pragma once

#include <mutex>
#include <unordered_map>

#include "rex/system/kernel_state.h"

namespace rex::system {

class Handles {
 public:
  // The number is raised before use, so the first handle is 0xF8000004 and the second 0xF8000008.
  // Close doesn't give a number back to the next Add.
  uint32_t Add(object_ref<XObject> object) {
    std::lock_guard lock(mutex_);
    next_ += 4;
    objects_[next_] = std::move(object);
    return next_;
  }
  // Null for an unknown handle, and likewise for one whose object isn't a T.
  template <typename T = XObject>
  object_ref<T> Get(uint32_t handle) {
    std::lock_guard lock(mutex_);
    const auto found = objects_.find(handle);
    T* object = found == objects_.end() ? nullptr : dynamic_cast<T*>(found->second.get());
    // The new object_ref takes over this reference. It is added under the lock, before Close can
    // drop the map's own.
    if (object) object->Retain();
    return object_ref<T>(object);
  }
  bool Close(uint32_t handle) {
    object_ref<XObject> closed;  // released after the lock
    std::lock_guard lock(mutex_);
    const auto found = objects_.find(handle);
    if (found == objects_.end()) return false;
    closed = std::move(found->second);
    objects_.erase(found);
    return true;
  }

 private:
  std::mutex mutex_;
  std::unordered_map<uint32_t, object_ref<XObject>> objects_;
  uint32_t next_ = 0xF8000000;
};

}  // namespace rex::system
