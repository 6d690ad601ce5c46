/*
 * Turns the command packets of outermost calls into register writes, shader programs and a
 * snapshot. OnCall notes the write position and, for draws, the dirty marks; EndCall parses what
 * lies between that position and the new one and passes it to the recorder. The stack of calls
 * lets a nested segment switch read the outer call's packets early. An inline draw whose end is
 * known is captured at its begin call but handed out later by TakeCommittedInlineDraw, which
 * relies on packets_ and snapshot_ still being those of that draw.
 */
#include "velt_renderer/capture/state_tracker.h"

#include <atomic>

#include "graphics/registers/physical_address.h"
#include "rex/logging.h"
#include "velt_renderer/call_table.h"

namespace velt_renderer {
namespace {

constexpr uint32_t kLongestStretch = 0x3FFFFF;   // bytes of packets that one call may write
constexpr uint32_t kLongestInlineDraw = 0xFFFF;  // bytes up to its end, and of what may follow before the next call

bool SwitchesSegment(uint8_t id) { return id == call::kKickSegment || id == call::kNewSegment; }
bool BeginsInlineDraw(uint8_t id) { return kCallTable[id].kind & kBeginInlineDraw; }

}  // namespace

StateTracker::StateTracker(const Profile& profile, const Options& options)
    : layout_(profile.device),
      options_(options),
      memory_{nullptr, options.physical_memory},
      recorder_(profile.device) {}

// The device holds the address of the last word written.
uint32_t StateTracker::WritePosition(uint32_t device) const {
  return guest::Load<uint32_t>(memory_.base, device + layout_.command_buffer_write) + 4;
}

DirtyConstants StateTracker::ReadDirtyConstants(uint32_t device) const {
  const auto read = [&](int32_t offset) { return guest::Load<uint64_t>(memory_.base, device + offset); };
  return {read(layout_.vs_constants_dirty), read(layout_.ps_constants_dirty), read(layout_.fetch_constants_dirty)};
}

// Pushes an entry even for calls it does not track, because EndCall pops one each time. Packets of
// a nested call need no record of their own: they fall within the outer call's range.
void StateTracker::OnCall(uint8_t id, uint32_t device, uint8_t* base, bool nested) {
  memory_.base = base;
  Call& call = calls_.emplace_back();
  if (nested) {
    if (SwitchesSegment(id)) ReadBeforeSegmentSwitch();
    return;
  }
  const CallInfo& info = kCallTable[id];
  // Query issues are tracked on the last device seen; other calls that take no device are passed
  // over.
  if (info.takes_device) {
    last_device_ = device;
  } else if (!(info.kind & kQueryIssue)) {
    return;
  }
  if (SwitchesSegment(id) || last_device_ == 0) return;

  call.is_tracked = true;
  call.draws = info.kind & kDraw;
  call.device = last_device_;
  call.start = call.parsed = WritePosition(call.device);
  if (call.draws || BeginsInlineDraw(id)) call.dirty = ReadDirtyConstants(call.device);
  if (BeginsInlineDraw(id)) {
    inline_draw_ = {.pending = true, .device = call.device, .end = 0, .dirty = call.dirty};
  } else if ((info.kind & kEndInlineDraw) && inline_draw_.pending) {
    // Still pending only where the begin call found no end, as TakeCommittedInlineDraw, run before
    // OnCall, clears the rest. The marks from the begin call count, not any read just now.
    call.dirty = inline_draw_.dirty;
    inline_draw_.pending = false;
  }
  packets_.Clear();
}

// The outer call's packets are read before the device goes on in other memory. That of its shaders may be used again.
void StateTracker::ReadBeforeSegmentSwitch() {
  Call& outer = calls_.front();
  if (!outer.is_tracked) return;
  // Leaves out the current call, which is last. If one around it has switched already, the outer
  // packets have been read, and that call's EndCall sets the new position.
  for (size_t i = 1; i + 1 < calls_.size(); ++i) {
    if (calls_[i].switched_segment) return;
  }
  calls_.back().switched_segment = true;
  ReadPackets(outer, WritePosition(outer.device), true);
}

void StateTracker::ReadPackets(Call& call, uint32_t end, bool copy_microcode) {
  // On a stretch that runs backwards or is too long, parsed stays where it is and only the
  // complete flag tells of it.
  if (end < call.parsed || end - call.parsed > kLongestStretch) {
    packets_.complete = false;
    return;
  }
  rex::graphics::ParsePackets(memory_, call.parsed, end,
                              {.skip_constants = call.draws,
                               .filter = call.draws ? &recorder_.draw_filter() : nullptr,
                               .copy_microcode = copy_microcode},
                              packets_);
  call.parsed = end;
}

const StateTracker::Snapshot* StateTracker::EndCall(uint8_t id, uint8_t* base, bool nested) {
  memory_.base = base;
  const Snapshot* snapshot = nullptr;
  if (calls_.back().switched_segment) {
    // Parsing of the outer call resumes in the new memory, so the gap between the segments is not
    // taken for packets.
    calls_.front().parsed = WritePosition(calls_.front().device);
  } else if (!nested && calls_.back().is_tracked) {
    snapshot = ReadCall(calls_.back(), id);
  }
  calls_.pop_back();
  return snapshot;
}

const StateTracker::Snapshot* StateTracker::ReadCall(Call& call, uint8_t id) {
  uint32_t end = WritePosition(call.device);
  const bool held = BeginsInlineDraw(id) && FindInlineDrawEnd(call, end);
  // Set before ReadPackets, which skips constants and filters registers for draws.
  if (held) call.draws = true;
  // The end alone is not enough: packets read before a segment switch show only in parsed.
  const bool wrote_nothing = end == call.start && call.parsed == call.start;
  if (!call.draws && options_.skips_unchanged_calls && wrote_nothing && recorder_.has_baseline()) return nullptr;

  ReadPackets(call, end, false);
  Capture(call, id, call.draws);
  snapshot_ = {id, call.draws, call.device, PhysicalOfGuest(call.start), PhysicalOfGuest(end), &packets_};
  return held ? nullptr : &snapshot_;
}

// The draw's packets are there already, with a place for its vertices among them. The write pointer will be moved
// behind them once the game has filled it in.
bool StateTracker::FindInlineDrawEnd(const Call& call, uint32_t& position) {
  if (layout_.inline_draw_end == -1 || !inline_draw_.pending) return false;
  const uint32_t end = guest::Load<uint32_t>(memory_.base, call.device + layout_.inline_draw_end);
  if (end < position || end - position > kLongestInlineDraw) return false;
  inline_draw_.end = end;
  // The end is the address of the last word, so with an end of 0x1000 parsing stops at 0x1004.
  position = end + 4;
  return true;
}

const StateTracker::Snapshot* StateTracker::TakeCommittedInlineDraw(uint8_t* base) {
  if (!inline_draw_.pending || inline_draw_.end == 0) return nullptr;
  memory_.base = base;
  // Taking off the 4 that WritePosition adds gives the last word's address, which can be compared
  // with end.
  const uint32_t end = inline_draw_.end, written = WritePosition(inline_draw_.device) - 4;
  inline_draw_.pending = false;
  inline_draw_.end = 0;
  if (written < end || written - end > kLongestInlineDraw) {
    static std::atomic<bool> logged{false};
    if (!logged.exchange(true)) {
      rex::log::Warn("[velt_renderer] an inline draw was not committed before the next device call: dropped (D77)");
    }
    return nullptr;
  }
  if (written > end) {
    static std::atomic<bool> logged{false};
    if (!logged.exchange(true)) {
      rex::log::Info(
          "[velt_renderer] an inline draw was followed by {} bytes of the game's own packets before the next "
          "device call: drawn (D88)",
          written - end);
    }
  }
  // Everything else in the snapshot dates from the begin call.
  snapshot_.call_id = call::kEndVertices;
  return &snapshot_;
}

uint32_t StateTracker::BeginLeanSetter(uint32_t device, uint8_t* base) {
  memory_.base = base;
  last_device_ = device;
  return WritePosition(device);
}

void StateTracker::ReadLeanSetterSoFar(uint32_t device, uint32_t position) {
  Call& call = calls_.emplace_back();
  call.is_tracked = true;
  call.device = device;
  call.start = call.parsed = position;
  packets_.Clear();
}

const StateTracker::Snapshot* StateTracker::EndLeanSetter(uint8_t id, uint32_t device, uint32_t position,
                                                          uint8_t* base) {
  // Without a baseline even a setter that wrote nothing goes on to Record, which is given the
  // device.
  if (WritePosition(device) == position && recorder_.has_baseline()) return nullptr;
  ReadLeanSetterSoFar(device, position);
  return EndCall(id, base, false);
}

void StateTracker::Capture(const Call& call, uint8_t id, bool draws) {
  recorder_.Record(guest::At(memory_.base, call.device), call.dirty, packets_, draws);
  LoadPrograms(id);
  if (options_.keeps_registers) {
    recorder_.writes.Apply(registers_, applied_);
    // Close makes the next write start a run with its own header. Were it to join the last run,
    // applied_ would point at a value instead of a header.
    applied_ = recorder_.writes.Close();
  }
  if (!options_.keeps_writes) {
    recorder_.writes.Clear();
    applied_ = 0;
  }
}

void StateTracker::LoadPrograms(uint8_t id) {
  for (const rex::graphics::ShaderLoad& load : packets_.shaders) {
    if (load.type > 1) continue;
    // Microcode copied at a segment switch is taken from the copy; otherwise it is read where the
    // packet points.
    const void* const microcode = load.copy != rex::graphics::ShaderLoad::kNotCopied
                                      ? static_cast<const void*>(packets_.microcode.data() + load.copy)
                                      : memory_.Data(load.address);
    programs_[load.type] = program_cache_.Find(load, microcode, id);
  }
}

}  // namespace velt_renderer
