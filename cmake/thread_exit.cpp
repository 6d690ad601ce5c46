// Lets threads destroy their thread_local objects while these still have their memory.
//
// The cross compiler's runtime frees the memory of a thread's objects and runs their destructors from two lists, in the
// order in which the process made them. The memory's list is made with the first thread_local object, so the
// destructors' list is made here, before any other code runs.
extern "C" int __cxa_thread_atexit(void (*destructor)(void*), void* object, void* library) noexcept;

namespace {
struct MakeList {
  MakeList() {
    __cxa_thread_atexit([](void*) {}, nullptr, nullptr);
  }
};
__attribute__((init_priority(101))) MakeList make_list;
}  // namespace
