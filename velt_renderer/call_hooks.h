// Who hears of the game's Direct3D calls. The wrappers around the game's functions call OnCallBegin and OnCallEnd
// (velt_renderer.h) on whatever guest thread makes the call.
#pragma once

#include "velt_renderer/capture/call_capture.h"
#include "velt_renderer/capture/state_tracker.h"
#include "velt_renderer/diagnosis/call_trace.h"
#include "velt_renderer/diagnosis/draw_verification.h"

namespace velt_renderer {

// Whatever is not on is null.
struct HookedParts {
  StateTracker* tracker = nullptr;  // with the capture or the verification
  CallCapture* capture = nullptr;
  QueryAnswers* query_answers = nullptr;  // with the capture
  CallTrace* trace = nullptr;
  DrawVerification* verification = nullptr;
};

// Once, before the game's first thread runs: from here on the wrappers report every call, if there is a listener.
void HookCalls(const HookedParts& parts);
// The wrappers report no further calls. Those under way go on in the parts, which must stay.
void UnhookCalls();

}  // namespace velt_renderer
