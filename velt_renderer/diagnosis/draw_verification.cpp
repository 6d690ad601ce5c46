/*
 * Pairs draws seen by the state tracker with draws that the GPU performs, by the address of their
 * packets. OnFrameEnd moves the state from idle to capturing, to draining and back. OnDrawSnapshot
 * records calls during the capture alone, while ReceiveGpuDraw also takes draws during the drain,
 * because the GPU runs behind. Both work on recorded_ under the mutex, and a matched pair goes to
 * the comparison.
 */
#include "velt_renderer/diagnosis/draw_verification.h"

#include <algorithm>

#include "graphics/registers/target_registers.h"
#include "rex/logging.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {

using rex::system::DrawEvent;

namespace {

constexpr uint32_t kFramesToDrain = 8;
constexpr uint32_t kLongestCall = 0x10000;     // bytes of packets; more means that the write pointer went back
constexpr uint32_t kAssumedCall = 0x4000;      // bytes taken for such a call
constexpr uint32_t kNeighbourhood = 0x800000;  // around the recorded packets: still the same command buffer

// Stops at 0 instead of wrapping.
uint32_t Below(uint32_t address, uint32_t distance) { return address - std::min(address, distance); }

}  // namespace

void DrawVerification::OnFrameEnd(uint32_t frame) {
  State state;
  {
    std::lock_guard lock(mutex_);
    frame_ = frame + 1;
    state = state_;
    // With two frames and a start at the end of frame 99, frames 100 and 101 are captured, and
    // Finish runs at the end of frame 109.
    if (state == State::kCapturing && frame >= last_frame_) {
      state_ = State::kDraining;
      return;
    }
  }
  if (state == State::kIdle) {
    const int32_t at = flags::verify_at;
    const bool due = at > 0 && static_cast<uint32_t>(at) == frame + 1;
    // Asked just when idle, so a request made during a capture waits until it is over.
    if (requested_.exchange(false) || due) Start(frame);
  } else if (state == State::kDraining && frame >= last_frame_ + kFramesToDrain) {
    Finish();
  }
}

// The plugin is told without the lock: it may wait there for a call that is under way.
void DrawVerification::Start(uint32_t frame) {
  {
    // All of this must be ready before the observer is set: GPU draws may arrive at once, and in
    // the idle state they are dropped.
    std::lock_guard lock(mutex_);
    recorded_ = {};
    comparison_.Clear();
    first_frame_ = frame + 1;
    last_frame_ = frame + std::max<int32_t>(flags::verify_frames, 1);
    state_ = State::kCapturing;
  }
  if (graphics_.SetDrawObserver(OnGpuDraw, this)) {
    rex::log::Info("[velt_renderer] verify: capturing frames {}..{}", first_frame_, last_frame_);
    return;
  }
  rex::log::Warn("[velt_renderer] verify: the graphics system has no draw observer (SDK patch missing?)");
  std::lock_guard lock(mutex_);
  state_ = State::kIdle;
}

void DrawVerification::Finish() {
  // Done before locking: if the plugin waits here for a running ReceiveGpuDraw, which needs the
  // mutex, holding it would deadlock.
  graphics_.SetDrawObserver(nullptr, nullptr);
  std::lock_guard lock(mutex_);
  Report();
  recorded_ = {};
  comparison_.Clear();
  state_ = State::kIdle;
}

void DrawVerification::OnDrawSnapshot(const StateTracker::Snapshot& snapshot, const StateTracker& tracker) {
  std::lock_guard lock(mutex_);
  if (state_ != State::kCapturing) return;
  const rex::graphics::CallPackets& packets = *snapshot.packets;
  recorded_.incomplete_calls += !packets.complete;
  recorded_.indirect_buffer_count += packets.indirect_buffers.size();
  recorded_.loaded_vectors += packets.loaded_constants.size() / 4;
  for (const rex::graphics::IndirectBuffer& buffer : packets.indirect_buffers) {
    const auto is_same = [&](const Stretch& known) { return known.start == buffer.start && known.end == buffer.end; };
    if (std::ranges::none_of(recorded_.indirect_buffers, is_same)) {
      recorded_.indirect_buffers.push_back({buffer.start, buffer.end});
    }
  }
  recorded_.calls.push_back({{snapshot.start, snapshot.end}, snapshot.call_id});
  NoteStretch(snapshot.start, snapshot.end);
  if (!snapshot.draws) return;
  std::unique_ptr<RecordedDraw> draw = comparison_.Record(snapshot, tracker);
  draw->number = recorded_.draw_count++;
  draw->frame = frame_;
  // Keyed by the end of the packets for the lookup in ReceiveGpuDraw. When memory is reused and an
  // end comes up again, the newer draw replaces the older.
  recorded_.draws[snapshot.end] = std::move(draw);
}

void DrawVerification::NoteStretch(uint32_t start, uint32_t end) {
  // A start of 0x9F000 with an end of 0x45000 becomes 0x41000.
  if (end < start || end - start > kLongestCall) start = Below(end, kAssumedCall);
  std::vector<Stretch>& stretches = recorded_.stretches;
  // After a stretch that starts at 0x40000, a call at 0x4F000 extends it and one at 0x50000 opens
  // a new one.
  if (!stretches.empty() && start >= stretches.back().start && start - stretches.back().start < kLongestCall) {
    stretches.back().end = end;
  } else {
    stretches.push_back({start, end});
  }
  recorded_.lowest = std::min(recorded_.lowest, Below(start, kNeighbourhood));
  recorded_.highest = std::max(recorded_.highest, end + kNeighbourhood);
}

void DrawVerification::OnGpuDraw(void* context, const DrawEvent* event) {
  static_cast<DrawVerification*>(context)->ReceiveGpuDraw(*event);
}

void DrawVerification::ReceiveGpuDraw(const DrawEvent& event) {
  std::lock_guard lock(mutex_);
  if (state_ == State::kIdle) return;
  const uint32_t address = event.packet_address;
  const auto holds = [&](const Stretch& stretch) { return stretch.Holds(address); };
  if (address < recorded_.lowest || address >= recorded_.highest ||
      std::ranges::any_of(recorded_.indirect_buffers, holds)) {
    if (recorded_.phase == GpuPhase::kInside) recorded_.outside.push_back(Describe(event, recorded_.last_matched));
    return;
  }
  const bool inside = std::ranges::any_of(recorded_.stretches, holds);
  // The phase moves forward only; once the GPU has left the stretches, later draws count as after,
  // even inside one.
  if (recorded_.phase == GpuPhase::kInside && !inside) recorded_.phase = GpuPhase::kAfter;
  if (recorded_.phase == GpuPhase::kBefore && inside) recorded_.phase = GpuPhase::kInside;
  if (recorded_.phase != GpuPhase::kInside) {
    ++(recorded_.phase == GpuPhase::kAfter ? recorded_.gpu_after : recorded_.gpu_before);
    return;
  }
  ++recorded_.gpu_inside;
  recorded_.last_matched = address;

  // Finds the first draw that ends beyond the address. With ends at 0x1100 and 0x1200, address
  // 0x1100 belongs to the second, provided that it doesn't lie before that draw's start.
  const auto found = recorded_.draws.upper_bound(address);
  RecordedDraw* const draw = found == recorded_.draws.end() ? nullptr : found->second.get();
  // When the write pointer went back, the start is no lower bound. Addresses up to 0x10000 below
  // the end are accepted instead: from 0x35000 for an end of 0x45000.
  const bool wrapped = draw && draw->start > draw->end;
  if (!draw || (wrapped ? address + kLongestCall < draw->end : address < draw->start)) {
    recorded_.unmatched.push_back(Describe(event, 0));
    return;
  }
  ++recorded_.matched;
  comparison_.Compare(*draw, event);
}

DrawVerification::GpuDraw DrawVerification::Describe(const DrawEvent& event, uint32_t last_matched) {
  const uint32_t* const registers = event.registers;
  return {.address = event.packet_address,
          .initiator = registers[rex::graphics::VGT_DRAW_INITIATOR],
          .surface_info = registers[rex::graphics::RB_SURFACE_INFO],
          .color_info = registers[rex::graphics::RB_COLOR_INFO],
          .depth_info = registers[rex::graphics::RB_DEPTH_INFO],
          .mode = rex::graphics::ModeControl(registers[rex::graphics::RB_MODECONTROL]).mode(),
          .vertex_hash = event.vertex_hash,
          .pixel_hash = event.pixel_hash,
          .last_matched = last_matched};
}

}  // namespace velt_renderer
