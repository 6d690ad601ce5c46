/*
 * Brackets each wrapped library call between OnCallBegin and OnCallEnd and passes it to the parts
 * that are on. The begin tells the trace, the state tracker and the capture of the call; the end
 * asks the tracker for a snapshot of what the call did and delivers that to the verification and
 * the capture. A record per thread counts the depth, which tells outermost calls from nested ones,
 * so every begin needs its end on the same thread. The end of an outermost Present closes the
 * frame.
 */
#include "velt_renderer/call_hooks.h"

#include <spdlog/details/os.h>
#ifdef _WIN32
#include <windows.h>
#endif

#include <atomic>

#include "velt_renderer/call_table.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {

// OnCallBegin and OnCallEnd don't test this, so a call under way when it is cleared still ends and
// brings its thread's depth back down.
std::atomic<bool> hooks_active{false};

namespace {

// Read without a lock on the game's threads, so it must be filled before they run.
HookedParts parts;
bool lean_setters = false;  // the capture alone doesn't need to hear of setters that write no packets

std::atomic<size_t> render_thread{0};  // that presented last; 0: none yet
std::atomic<uint32_t> frame_count{0};

// The outermost call sets all but the depth. Nested calls and the ends go by what it set.
struct ThreadCalls {
  int depth = 0;            // hooked calls under way, one inside the other
  bool is_tracked = false;  // the outermost one
  bool is_lean = false;     // the outermost one is a setter that has written nothing yet, as far as is known
  uint32_t lean_device = 0;
  uint32_t lean_position = 0;
};
thread_local ThreadCalls thread_calls;

#ifdef _WIN32
// The compiler's thread-local variables cost ten times as much as the system's slots, at every call of the game.
const DWORD slot = TlsAlloc();

// A thread's first call finds null in the slot and stores its record's address there for the later
// ones.
ThreadCalls& ThisThreadsCalls() {
  if (void* const known = TlsGetValue(slot)) return *static_cast<ThreadCalls*>(known);
  TlsSetValue(slot, &thread_calls);
  return thread_calls;
}
#else
ThreadCalls& ThisThreadsCalls() { return thread_calls; }
#endif

size_t CurrentThread() { return spdlog::details::os::thread_id(); }
bool OnRenderThread() { return render_thread.load(std::memory_order_relaxed) == CurrentThread(); }

// The verification goes first, before CaptureDraw calls the tracker's TakeWrites.
void DeliverDraw(const StateTracker::Snapshot& snapshot, uint8_t* base) {
  if (parts.verification) parts.verification->OnDrawSnapshot(snapshot, *parts.tracker);
  if (parts.capture) parts.capture->CaptureDraw(snapshot, *parts.tracker, base);
}

// The end of a draw whose vertices the game wrote itself is no call of the library. It is told of as one.
void DeliverInlineDraw(PPCContext& context, uint8_t* base) {
  const StateTracker::Snapshot* const draw = parts.tracker->TakeCommittedInlineDraw(base);
  if (!draw) return;
  const PPCRegister first_argument = context.r3;
  // EndVertices expects the device in r3. The real call that is about to run still needs its own
  // r3, so it is put back at the end.
  context.r3.u64 = draw->device;
  if (parts.trace) {
    parts.trace->BeforeCall(call::kEndVertices, context, base, false, false);
    parts.trace->AfterCall(call::kEndVertices, context, base);
  }
  // Sets the id that CaptureDraw compares with the snapshot's. Without it the draw would be
  // dropped.
  if (parts.capture) parts.capture->CaptureCall(call::kEndVertices, context, base, false);
  DeliverDraw(*draw, base);
  context.r3 = first_argument;
}

void EndFrame() {
  render_thread = CurrentThread();
  const uint32_t frame = ++frame_count;
  if (parts.trace) parts.trace->OnFrameEnd(frame);
  if (parts.verification) parts.verification->OnFrameEnd(frame);
  if (parts.capture) parts.capture->OnFrameEnd(frame);
}

}  // namespace

void HookCalls(const HookedParts& hooked) {
  parts = hooked;
  // The trace and the verification want to hear of setters in full, so the short path needs the
  // capture as the sole listener.
  lean_setters = parts.capture && !parts.verification && !parts.trace && flags::lean_setters;
  // Set last, so that the parts are in place once the wrappers see it.
  hooks_active = parts.trace || parts.verification || parts.capture;
}

void UnhookCalls() { hooks_active = false; }

void OnCallBegin(uint8_t id, PPCContext& context, uint8_t* base) {
  ThreadCalls& calls = ThisThreadsCalls();
  const CallInfo& info = kCallTable[id];
  const bool nested = calls.depth++ > 0;
  const uint32_t first_argument = context.r3.u32;
  if (!nested) {
    // QueryIssue takes no device, but is tracked for its kind.
    calls.is_tracked = info.takes_device || (info.kind & kQueryIssue);
    if (calls.is_tracked && parts.tracker) DeliverInlineDraw(context, base);
    if (lean_setters && (info.kind & kSetState)) {
      calls.is_lean = true;
      calls.lean_device = first_argument;
      calls.lean_position = parts.tracker->BeginLeanSetter(first_argument, base);
      return;
    }
  } else if (calls.is_lean) {
    // A call inside a lean setter makes the setter an ordinary call: the tracker reads what it has
    // written so far, and its end goes through EndCall.
    calls.is_lean = false;
    parts.tracker->ReadLeanSetterSoFar(calls.lean_device, calls.lean_position);
  }

  if (parts.trace) {
    const bool other_thread = render_thread != 0 && !OnRenderThread();
    parts.trace->BeforeCall(id, context, base, nested, other_thread);
  }
  // Neither call is tracked, so both must be handled before the return below.
  if (parts.capture && !nested && (id == call::kTextureLock || id == call::kQueryGetData) && OnRenderThread()) {
    if (id == call::kTextureLock && flags::read_back_locks) parts.capture->CaptureTextureLock(context, base);
    if (id == call::kQueryGetData && parts.query_answers) parts.query_answers->BeforeGetData(context);
  }
  // The outermost call decides: inside a tracked call, even calls without a device are passed on.
  if (!calls.is_tracked) return;
  if (parts.tracker) parts.tracker->OnCall(id, first_argument, base, nested);
  if (parts.capture) parts.capture->CaptureCall(id, context, base, nested);
}

void OnCallEnd(uint8_t id, PPCContext& context, uint8_t* base) {
  ThreadCalls& calls = ThisThreadsCalls();
  const bool nested = --calls.depth > 0;
  if (id == call::kQueryGetData && !nested && parts.query_answers) {
    parts.query_answers->AfterGetData(context, base, parts.capture->frame(), flags::query_wait_ms);
  }
  // The flag is cleared for the thread's next call. It is set just when the capture is on, so
  // parts.capture isn't null here.
  if (!nested && std::exchange(calls.is_lean, false)) {
    const StateTracker::Snapshot* const snapshot =
        parts.tracker->EndLeanSetter(id, calls.lean_device, calls.lean_position, base);
    if (snapshot) parts.capture->CaptureDraw(*snapshot, *parts.tracker, base);
    return;
  }
  if (parts.trace) parts.trace->AfterCall(id, context, base);
  if (parts.tracker && calls.is_tracked) {
    if (const StateTracker::Snapshot* const snapshot = parts.tracker->EndCall(id, base, nested)) {
      DeliverDraw(*snapshot, base);
    }
  }
  // Comes after the snapshot's delivery, so the Present's own command precedes the frame end.
  if (id == call::kPresent && !nested) EndFrame();
}

}  // namespace velt_renderer
