/*
 * Creates the call trace and the draw verification when their flags ask for them, binds a key to
 * each and logs what that key will do. A start function that returns null does so before it
 * allocates or binds anything. The objects are plain `new` results that nothing here deletes: the
 * caller and the key handler share the pointer, and stopping removes the key binds alone.
 */
#include "velt_renderer/diagnosis/start.h"

#include "rex/logging.h"
#include "rex/ui/dialogs.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {
namespace {

constexpr const char* kTraceBind = "bind_velt_renderer_trace";
constexpr const char* kVerifyBind = "bind_velt_renderer_verify";

// Frames count from 1, so 0 or a negative setting gives an empty string and the log line ends
// without the addition. With frame 120, ", automatically from frame {}" becomes ", automatically
// from frame 120".
std::string FromFrame(const char* text, int32_t frame) {
  return frame >= 1 ? fmt::format(fmt::runtime(text), frame) : std::string();
}

}  // namespace

CallTrace* StartCallTrace(const Profile& profile) {
  if (!flags::trace) return nullptr;
  auto* const trace = new CallTrace(profile);
  rex::ui::RegisterBind(
      kTraceBind, "F9", "VeltRenderer: dump the next frame's D3D calls", [trace] { trace->RequestDump(); }, false);
  rex::log::Info("[velt_renderer] trace on: summary every {} frames, F9 ({}) dumps {} frame(s){}",
                 flags::trace_interval.load(), kTraceBind, flags::trace_dump_frames.load(),
                 FromFrame(", automatic dump at frame {}", flags::trace_dump_at));
  return trace;
}

DrawVerification* StartDrawVerification(const Profile& profile, rex::system::IGraphicsSystem* graphics) {
  if (!flags::verify) return nullptr;
  if (!graphics) {
    rex::log::Warn("[velt_renderer] verify: needs the graphics system; off");
    return nullptr;
  }
  if (!DeviceLayoutComplete(profile.device, "verify")) return nullptr;
  auto* const verification = new DrawVerification(profile, *graphics);
  rex::ui::RegisterBind(
      kVerifyBind, "F10", "VeltRenderer: verify the next frames' draws", [verification] { verification->Request(); },
      false);
  rex::log::Info("[velt_renderer] verify on: F10 ({}) verifies {} frame(s){}", kVerifyBind, flags::verify_frames.load(),
                 FromFrame(", automatically from frame {}", flags::verify_at));
  return verification;
}

void StopDiagnostics() {
  rex::ui::UnregisterBind(kTraceBind);
  rex::ui::UnregisterBind(kVerifyBind);
}

}  // namespace velt_renderer
