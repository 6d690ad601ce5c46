// The threads of the running title.
#pragma once

#include <windows.h>

#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "rex/memory.h"
#include "rex/system/kernel_state.h"

namespace rex::system {

class GuestThreads {
 public:
  // Whether the title's end has a say in when the thread ends, or only its owner.
  enum class Kind { kTitle, kHost };
  using Body = std::function<uint32_t(XThread& thread)>;  // gives the exit code

  explicit GuestThreads(memory::Memory& memory);
  ~GuestThreads();  // ends the title, then waits for every thread
  GuestThreads(const GuestThreads&) = delete;

  // A suspended thread; null without memory for its stack. Hardware threads are 0 to 5; any other number lets us
  // choose.
  object_ref<XThread> Create(Kind kind, std::string_view name, uint32_t stack_size, uint32_t hardware_thread,
                             Body body);

  // Every wait of the title's threads ends, and they with it. A thread that never waits is ended by force.
  void EndTitle();

  static HANDLE title_end_event();  // for waits
  static void ExitIfTitleEnds();    // called by what the game calls: throws GuestThreadExit

 private:
  struct Thread {
    Kind kind;
    object_ref<XThread> object;
  };
  static unsigned __stdcall Run(void* thread);
  static void EndByForce(XThread& thread);
  void ForgetEnded();
  void FreeMemory(XThread& thread);

  memory::Memory& memory_;
  std::mutex mutex_;  // guards what follows
  std::vector<Thread> threads_;
  uint32_t next_id_ = 1;
};

}  // namespace rex::system
