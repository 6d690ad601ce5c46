// Starts the diagnostics that the flags ask for. They live until the process ends: a call of the game may be under way
// in them at any moment.
#pragma once

#include "velt_renderer/diagnosis/call_trace.h"
#include "velt_renderer/diagnosis/draw_verification.h"

namespace velt_renderer {

// Null: not asked for, or not possible. On the UI thread, once.
CallTrace* StartCallTrace(const Profile& profile);
DrawVerification* StartDrawVerification(const Profile& profile, rex::system::IGraphicsSystem* graphics);
void StopDiagnostics();  // they hear of no further keys

}  // namespace velt_renderer
