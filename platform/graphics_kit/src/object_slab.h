// Memory for thousands of objects of one class, side by side: the processor's caches hold more of them than of objects
// that lie between their own lists. Any thread.
#pragma once

#include <mutex>
#include <new>
#include <vector>

namespace Diligent {

template <class Object>
class ObjectSlab {
 public:
#ifdef __SANITIZE_ADDRESS__  // which tells of objects that are used when they are gone
  static void* Take() { return ::operator new(sizeof(Object), kAlignment); }
  static void Give(void* object) { ::operator delete(object, kAlignment); }
#else
  static void* Take() {
    ObjectSlab& slab = Get();
    std::lock_guard lock(slab.m_Mutex);
    if (slab.m_Free.empty()) slab.Grow();
    void* const object = slab.m_Free.back();
    slab.m_Free.pop_back();
    return object;
  }
  static void Give(void* object) {
    ObjectSlab& slab = Get();
    std::lock_guard lock(slab.m_Mutex);
    slab.m_Free.push_back(object);
  }
#endif

 private:
  static constexpr std::align_val_t kAlignment{alignof(Object)};
  static constexpr size_t kStep = 256;

  // Never destroyed: the last objects may go after everything else of the program.
  static ObjectSlab& Get() {
    static ObjectSlab& slab = *new ObjectSlab;
    return slab;
  }
  void Grow() {
    m_Count += kStep;
    m_Free.reserve(m_Count);  // so that giving one back needs no memory
    auto* const first = static_cast<char*>(::operator new(kStep * sizeof(Object), kAlignment));
    for (size_t i = kStep; i-- != 0;) m_Free.push_back(first + i * sizeof(Object));
  }

  std::mutex m_Mutex;  // guards the list
  std::vector<void*> m_Free;
  size_t m_Count = 0;
};

}  // namespace Diligent
