// Checks for a few frames that the GPU state which the state tracker rebuilds is the one that the console's GPU would
// draw with. The reference is the GPU plugin: it executes the game's command buffer and tells of every draw packet.
//
// What the tracker rebuilt is recorded for each draw call of the verified frames. A draw packet belongs to the call
// that wrote it, found by its address in the command buffer; the two are compared, and at the end a report is logged.
#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "graphics/registers/primitive_registers.h"
#include "rex/system/graphics_system.h"
#include "velt_renderer/capture/state_tracker.h"
#include "velt_renderer/diagnosis/draw_comparison.h"

namespace velt_renderer {

class DrawVerification {
 public:
  // Both outlive the verification.
  DrawVerification(const Profile& profile, rex::system::IGraphicsSystem& graphics)
      : graphics_(graphics), comparison_(profile.device) {}

  void Request() { requested_ = true; }  // from the next frame on; any thread

  void OnDrawSnapshot(const StateTracker::Snapshot& snapshot, const StateTracker& tracker);
  void OnFrameEnd(uint32_t frame);

 private:
  enum class State { kIdle, kCapturing, kDraining };  // draining: the GPU plugin is still behind
  enum class GpuPhase { kBefore, kInside, kAfter };   // of the recorded packets
  struct Stretch {                                    // of the command buffer
    uint32_t start, end;
    bool Holds(uint32_t address) const { return address >= start && address < end; }
  };
  struct CallStretch : Stretch {
    uint8_t call_id;
  };
  struct GpuDraw {  // a draw packet that belongs to no recorded call
    uint32_t address;
    rex::graphics::DrawInitiator initiator;
    uint32_t surface_info, color_info, depth_info, mode;
    uint64_t vertex_hash, pixel_hash;
    uint32_t last_matched;  // address of the draw before it that did

    uint32_t primitive() const { return initiator.primitive_type(); }
    uint32_t count() const { return initiator.count(); }
  };
  struct Recorded {  // everything of one verification
    std::vector<CallStretch> calls;
    std::vector<Stretch> stretches;
    std::vector<Stretch> indirect_buffers;
    uint32_t lowest = UINT32_MAX, highest = 0;                // addresses that may belong to the recorded packets
    std::map<uint32_t, std::unique_ptr<RecordedDraw>> draws;  // by the end of their packets
    uint32_t draw_count = 0;
    GpuPhase phase = GpuPhase::kBefore;
    uint32_t last_matched = 0;
    std::vector<GpuDraw> unmatched, outside;
    uint64_t incomplete_calls = 0, indirect_buffer_count = 0, loaded_vectors = 0;
    uint64_t gpu_before = 0, gpu_inside = 0, gpu_after = 0, matched = 0;
  };

  static void OnGpuDraw(void* context, const rex::system::DrawEvent* event);
  void ReceiveGpuDraw(const rex::system::DrawEvent& event);
  void Start(uint32_t frame);
  void Finish();
  void NoteStretch(uint32_t start, uint32_t end);
  static GpuDraw Describe(const rex::system::DrawEvent& event, uint32_t last_matched);

  void Report();
  void ReportMatches();
  void ReportUnmatched();
  void ReportOutside();
  const CallStretch* CallAt(uint32_t address) const;  // null: no recorded call wrote there

  rex::system::IGraphicsSystem& graphics_;
  std::atomic<bool> requested_{false};

  std::mutex mutex_;  // guards all below
  State state_ = State::kIdle;
  uint32_t frame_ = 1, first_frame_ = 0, last_frame_ = 0;
  Recorded recorded_;
  DrawComparison comparison_;
};

}  // namespace velt_renderer
