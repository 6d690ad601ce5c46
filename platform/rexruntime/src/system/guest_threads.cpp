/*
 * Runs each guest thread on a host thread of its own, with a stack and a thread block in guest
 * memory. Create prepares it suspended, Resume starts it, and Run executes its body until that
 * returns or throws GuestThreadExit. Ended threads are dropped from the list and their guest
 * memory freed at the next Create or in the destructor. At the title's end a flag and an event
 * shared by the whole process ask threads to leave, and title threads that don't are ended by
 * force.
 */
#include "system/guest_threads.h"

#include <process.h>
#include <xmmintrin.h>

#include <algorithm>
#include <atomic>

#include "rex/logging.h"
#include "rex/thread.h"
#include "system/functions.h"

namespace rex::system {
namespace {

constexpr uint32_t kMinimumStack = 0x10000;
constexpr uint32_t kMaximumStack = 0x1000000;
constexpr uint32_t kBlockSize = 0x1000;    // behind the stack: what r13 points to
constexpr uint32_t kThreadObject = 0x200;  // in that block
constexpr uint32_t kFreeBelowStackTop = 0x100;
constexpr unsigned kHostStack = 0x800000;  // reserved; translated functions need more than the game's
constexpr DWORD kPatienceMilliseconds = 300;
constexpr int kAttemptsInGame = 100;

// Set only while Run is at work; null tells ExitIfTitleEnds and EndTitle that the caller is no
// guest thread.
thread_local XThread* current_thread = nullptr;
std::atomic<bool> title_ends = false;

}  // namespace

struct XThread::ThreadState {
  PPCContext context{};
  uint32_t id = 0;
  uint32_t memory = 0;  // the stack, then the block
  std::string name;
  GuestThreads::Body body;
  std::atomic<bool> body_is_over = false;
  HANDLE host = nullptr;

  ~ThreadState() { CloseHandle(host); }
};

XThread::XThread(std::unique_ptr<ThreadState> state) : thread_state_(std::move(state)) {}
XThread::~XThread() = default;
XThread* XThread::GetCurrentThread() { return current_thread; }
PPCContext& XThread::context() { return thread_state_->context; }
uint32_t XThread::thread_id() const { return thread_state_->id; }

// The count is that of ResumeThread: 1 means that the thread was suspended and runs now, 0 that it
// was running already.
uint32_t XThread::Resume(uint32_t* previous_suspend_count) {
  const DWORD previous = ResumeThread(thread_state_->host);
  if (previous_suspend_count) *previous_suspend_count = previous;
  return 0;
}

HANDLE GuestThreads::title_end_event() {
  // A manual-reset event: once set it wakes all who wait and stays set, until the next
  // GuestThreads object resets it.
  static const HANDLE event = CreateEventW(nullptr, TRUE, FALSE, nullptr);
  return event;
}

void GuestThreads::ExitIfTitleEnds() {
  // Throws, so that the thread's stack is unwound up to Run. On a thread that Run didn't start
  // nothing would catch the exception, hence the second test.
  if (title_ends.load(std::memory_order_relaxed) && current_thread) throw GuestThreadExit{};
}

void XThread::ExitIfTitleEnds() { GuestThreads::ExitIfTitleEnds(); }

GuestThreads::GuestThreads(memory::Memory& memory) : memory_(memory) {
  title_ends = false;
  ResetEvent(title_end_event());
}

// Title threads are ended first. Host threads are only resumed, in case they never ran, and waited
// for without limit, so their bodies must return once the title ends. This can't run on one of
// these threads, as it would wait for itself. Guest memory is freed after the wait because the
// thread uses it until then.
GuestThreads::~GuestThreads() {
  EndTitle();
  for (Thread& thread : threads_) {
    thread.object->Resume();
    WaitForSingleObject(thread.object->thread_state_->host, INFINITE);
    FreeMemory(*thread.object.get());
  }
}

object_ref<XThread> GuestThreads::Create(Kind kind, std::string_view name, uint32_t stack_size,
                                         uint32_t hardware_thread, Body body) {
  // Clamped, then rounded up to whole blocks of 0x1000: a request of 0x10001 bytes becomes
  // 0x11000.
  stack_size = (std::clamp(stack_size, kMinimumStack, kMaximumStack) + 0xFFF) & ~0xFFFu;
  std::lock_guard lock(mutex_);
  ForgetEnded();
  const uint32_t memory = memory_.AllocateVirtual(stack_size + kBlockSize, 0x10000);
  if (!memory) return nullptr;

  auto state = std::make_unique<XThread::ThreadState>();
  state->id = next_id_++;
  state->memory = memory;
  state->name = name;
  state->body = std::move(body);

  uint8_t* base = memory_.virtual_membase();
  // Stack and block are one allocation. With memory at 0x30000000 and a stack of 0x10000, the
  // block and r13 are at 0x30010000 and r1 starts at 0x3000FF00, as the stack grows down.
  const uint32_t block = memory + stack_size;
  guest::Store<uint32_t>(base, block + 0x70, block);   // the stack's first address, from above
  guest::Store<uint32_t>(base, block + 0x74, memory);  // and its last
  guest::Store<uint32_t>(base, block + 0x100, block + kThreadObject);
  guest::Store<uint8_t>(base, block + 0x10C, hardware_thread < 6 ? hardware_thread : state->id % 6);
  guest::Store<uint32_t>(base, block + kThreadObject + 0x14C, state->id);
  state->context.r1.u64 = block - kFreeBelowStackTop;
  state->context.r13.u64 = block;

  object_ref<XThread> thread(new XThread(std::move(state)));
  // Run takes over this reference without adding one, so the object lives until the thread is done
  // with it. If no thread comes about, it has to be released here.
  thread->Retain();  // for the thread itself
  // Started suspended, so the host handle is stored before any code of the thread can run. The
  // flag for the stack makes the size a reservation, not memory committed at once.
  thread->thread_state_->host = reinterpret_cast<HANDLE>(_beginthreadex(
      nullptr, kHostStack, Run, thread.get(), CREATE_SUSPENDED | STACK_SIZE_PARAM_IS_A_RESERVATION, nullptr));
  if (!thread->thread_state_->host) {
    thread->Release();
    memory_.Free(memory);
    return nullptr;
  }
  threads_.push_back({kind, thread});
  return thread;
}

unsigned __stdcall GuestThreads::Run(void* pointer) {
  const object_ref<XThread> thread(static_cast<XThread*>(pointer));
  current_thread = thread.get();
  XThread::ThreadState& state = *thread->thread_state_;
  thread::set_current_thread_name(state.name);
  state.context.fpscr = _mm_getcsr();
  uint32_t exit_code = 0;
  try {
    // A thread first resumed after the title's end leaves here, before its body begins. EndTitle
    // counts on this when it resumes threads that never ran.
    ExitIfTitleEnds();
    exit_code = state.body(*thread.get());
  } catch (const GuestThreadExit& exit) {
    exit_code = exit.code;
  }
  // Set before the clean-up, which may take host locks. EndByForce leaves the thread alone from
  // here on.
  state.body_is_over = true;
  state.body = nullptr;
  current_thread = nullptr;
  thread->SetSignalled(true);
  return exit_code;
}

// The address is cleared as it is taken, so a later call doesn't pass the old one again.
void GuestThreads::FreeMemory(XThread& thread) { memory_.Free(std::exchange(thread.thread_state_->memory, 0)); }

// The caller holds the mutex. A wait of zero milliseconds only asks whether the host thread is
// over; until it is, its stack must stay.
void GuestThreads::ForgetEnded() {
  std::erase_if(threads_, [&](const Thread& thread) {
    if (WaitForSingleObject(thread.object->thread_state_->host, 0) != WAIT_OBJECT_0) return false;
    FreeMemory(*thread.object.get());
    return true;
  });
}

void GuestThreads::EndTitle() {
  // The flag comes before the event, so a thread woken by the event finds it set.
  title_ends = true;
  SetEvent(title_end_event());
  std::vector<object_ref<XThread>> title_threads;
  {
    std::lock_guard lock(mutex_);
    for (const Thread& thread : threads_) {
      // References are copied so that the waiting below happens without the lock. The calling
      // thread is left out, as it would wait for itself.
      if (thread.kind == Kind::kTitle && thread.object.get() != current_thread) title_threads.push_back(thread.object);
    }
  }
  for (const object_ref<XThread>& thread : title_threads) thread->Resume();  // one that never ran ends at once
  const uint64_t deadline = chrono::Clock::QueryHostUptimeMillis() + kPatienceMilliseconds;
  for (const object_ref<XThread>& thread : title_threads) {
    const uint64_t now = chrono::Clock::QueryHostUptimeMillis();
    // The 300 milliseconds are shared by all threads: if the first takes 200, the second has 100
    // left. After the deadline a thread is only asked whether it has ended.
    const DWORD patience = now < deadline ? static_cast<DWORD>(deadline - now) : 0;
    if (WaitForSingleObject(thread->thread_state_->host, patience) != WAIT_OBJECT_0) EndByForce(*thread.get());
  }
}

// A thread that computes without end is stopped inside a translated function, where it holds none of the host's locks.
// If it is never met in one, its place in the program has to do, and at last no place at all.
void GuestThreads::EndByForce(XThread& thread) {
  const HANDLE host = thread.thread_state_->host;
  log::Debug("the game's thread {} \"{}\" is ended by force", thread.thread_id(), thread.thread_state_->name);
  for (int attempt = 0; attempt < 600; ++attempt) {
    // It ends by itself now, but takes the host's locks on its way out and must not die with them.
    if (thread.thread_state_->body_is_over) return;
    if (attempt == kAttemptsInGame) log::Debug("thread {} is met in none of the game's functions", thread.thread_id());
    // From here to ResumeThread nothing may log or allocate: the stopped thread may hold the lock
    // that this would need, and both would hang.
    if (SuspendThread(host) == static_cast<DWORD>(-1)) break;  // it has ended
    CONTEXT context{};
    context.ContextFlags = CONTEXT_CONTROL;
    DWORD64 module = 0;
    const RUNTIME_FUNCTION* function =
        GetThreadContext(host, &context) ? RtlLookupFunctionEntry(context.Rip, &module, nullptr) : nullptr;
    // The module must be the executable itself, so a thread met inside a system library is not
    // ended there.
    const bool in_program = function && module == reinterpret_cast<DWORD64>(GetModuleHandleW(nullptr));
    // The first 100 attempts accept only a translated function, recognised by its start address.
    // The later ones accept any function of the program.
    const bool may_end =
        in_program && (attempt >= kAttemptsInGame || runtime::IsTranslatedFunction(module + function->BeginAddress));
    if (may_end) TerminateThread(host, 0);
    ResumeThread(host);
    // Otherwise the thread runs on for up to a millisecond and is tried again, in the hope of
    // meeting it elsewhere.
    if (may_end || WaitForSingleObject(host, 1) == WAIT_OBJECT_0) break;
  }
  // This is the last resort after 600 attempts, and has no effect on a thread that has already
  // ended.
  TerminateThread(host, 0);
  // A thread ended by force never reaches the end of Run, so whoever waits for the object is
  // released from here.
  thread.SetSignalled(true);
}

}  // namespace rex::system
