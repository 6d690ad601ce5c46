// Turns the game's Direct3D calls into commands, on the game's render thread: what a call needs is written down, and
// the game goes on.
#pragma once

#include <unordered_set>

#include "velt_renderer/capture/command_ring.h"
#include "velt_renderer/capture/guest_texture.h"
#include "velt_renderer/capture/query_answers.h"
#include "velt_renderer/capture/state_tracker.h"
#include "velt_renderer/capture/view_events.h"

namespace velt_renderer {

class CallCapture {
 public:
  struct Options {
    bool measures_queries = false;
    QueryAnswers* query_answers = nullptr;  // null: the command processor's counts are the game's
    // How many swaps the game has asked for. Null: each frame is shown when the game presents it.
    uint64_t (*issued_swaps)() = nullptr;
    ViewEvents* view_events = nullptr;  // null: the game has no view hooks
  };

  // The profile and the ring outlive the capture.
  CallCapture(const Profile& profile, CommandRing& ring, const Options& options)
      : profile_(profile), ring_(ring), options_(options) {}

  // Before a tracked call.
  void CaptureCall(uint8_t id, const PPCContext& context, uint8_t* base, bool nested);
  // After it, with what it did.
  void CaptureDraw(const StateTracker::Snapshot& snapshot, StateTracker& tracker, uint8_t* base);
  void OnFrameEnd(uint32_t frame);
  // Before the game locks a texture: when a resolve has written it, its pixels are in guest memory at the return.
  void CaptureTextureLock(const PPCContext& context, uint8_t* base);

  uint32_t frame() const { return frame_; }  // the last that has ended

 private:
  struct Call {
    uint8_t id = 0xFF;
    std::array<uint32_t, 8> arguments{};
    double z = 0;
    uint32_t return_address = 0;
    uint32_t outer_return_address = 0;
  };

  Command& NewCommand(CommandKind kind);
  void AddEvent(const ViewEvents::Event& event);
  void RememberArguments(const PPCContext& context);
  void CaptureClear(const PPCContext& context, uint8_t* base);
  void CaptureBeginTiling(uint8_t* base);
  void CaptureGuestDraw(const StateTracker::Snapshot& snapshot, StateTracker& tracker, uint8_t* base);
  void CaptureResolve(const StateTracker::Snapshot& snapshot, uint8_t* base);
  void CaptureEndTiling(const StateTracker::Snapshot& snapshot, uint8_t* base);
  void CaptureQuery(const StateTracker::Snapshot& snapshot);
  void CapturePresent(StateTracker& tracker, uint8_t* base);
  void FillResolve(Command& command, const StateTracker::Snapshot& snapshot, uint32_t color, uint8_t* base);

  // `target`: as in Command::surfaces.
  void ReadSurface(GuestSurface& surface, uint8_t* base, uint32_t device, uint32_t target) const;
  uint32_t OuterReturnAddress(const PPCContext& context, uint8_t* base) const;

  const Profile& profile_;
  CommandRing& ring_;
  const Options options_;

  Call call_;                    // the last that may become a command
  GuestSurface tiling_source_;   // the colour surface at EndTiling
  bool begins_tiling_ = false;   // inside BeginTiling
  uint32_t frame_commands_ = 0;  // since the last frame end
  uint32_t frame_ = 0;
  uint64_t swap_number_ = 0;  // of the last Present

  std::unordered_set<uint32_t> resolved_pages_;  // of textures that a resolve wrote, not read back since
};

}  // namespace velt_renderer
