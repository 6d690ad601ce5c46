/*
 * Measures GPU time with queries that are read only when their slot in a ring comes round again,
 * so that nothing waits for the GPU. FrameTimer spans a frame with one duration query, from
 * AfterPresent to the next BeforePresent. PassTimer writes timestamps between StartFrame and
 * CloseFrame, one at each change of pass, and charges the time between two of them to the pass
 * that ended. Results gather in a report, which TakeReport hands out and resets. A timer without
 * slots is off, and its calls do nothing.
 */
#include "velt_renderer/device/gpu_timers.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "rex/logging.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

constexpr size_t kFrameSlots = 4;

// The frequency must not be 0, which both Read methods check first. 25,000 ticks at 10,000,000 a
// second are 2.5 ms.
double Milliseconds(uint64_t ticks, uint64_t frequency) { return double(ticks) * 1000.0 / double(frequency); }

}  // namespace

void FrameTimer::Initialize(IRenderDevice* device) {
  if (device->GetDeviceInfo().Features.DurationQueries != DEVICE_FEATURE_STATE_ENABLED) return;
  // Filled aside and moved in only when complete: a query that can't be made leaves slots_ empty,
  // which means off.
  std::vector<Slot> slots(kQueries);
  for (Slot& slot : slots) {
    slot.query = device->CreateQuery({"VeltRenderer frame time", QUERY_TYPE_DURATION});
    if (!slot.query) return;
  }
  slots_ = std::move(slots);
}

void FrameTimer::BeforePresent(IDeviceContext* context) {
  // Nothing is open before the first AfterPresent, nor when the timer is off.
  if (!open_) return;
  context->EndQuery(slots_[current_].query);
  slots_[current_].ended = true;
  current_ = (current_ + 1) % slots_.size();
  open_ = false;
}

void FrameTimer::AfterPresent(IDeviceContext* context) {
  if (slots_.empty()) return;
  Slot& slot = slots_[current_];
  // The slot holds the frame of 32 turns ago. Its result must be read before BeginQuery starts the
  // query anew, and clearing the mark keeps it from being read twice.
  if (std::exchange(slot.ended, false)) Read(slot);
  context->BeginQuery(slot.query);
  open_ = true;
}

void FrameTimer::Read(Slot& slot) {
  QueryDataDuration data;
  const bool done = slot.query->GetData(&data, sizeof data) && data.Frequency != 0;
  std::lock_guard lock(mutex_);
  if (!done) {
    // A result that is still missing is given up, since the query is needed for the frame about to
    // begin.
    slot.query->Invalidate();
    ++report_.late;
    return;
  }
  const double ms = Milliseconds(data.Duration, data.Frequency);
  report_.sum_ms += ms;
  report_.longest_ms = std::max(report_.longest_ms, ms);
  ++report_.frames;
  // The first result is taken as it is; later ones move the average by a tenth of the difference,
  // so 20 ms after an average of 10 gives 11. TakeReport doesn't reset it.
  smoothed_ms_ = smoothed_ms_ <= 0 ? ms : smoothed_ms_ + (ms - smoothed_ms_) * 0.1;
}

FrameTimer::Report FrameTimer::TakeReport() {
  std::lock_guard lock(mutex_);
  return std::exchange(report_, {});
}

double FrameTimer::smoothed_ms() const {
  std::lock_guard lock(mutex_);
  return smoothed_ms_;
}

void PassTimer::Initialize(IRenderDevice* device) {
  if (!flags::gpu_passes) return;
  if (device->GetDeviceInfo().Features.TimestampQueries != DEVICE_FEATURE_STATE_ENABLED) {
    rex::log::Warn("[velt_renderer] velt_renderer_gpu_passes: the device has no timestamp queries");
    return;
  }
  std::vector<Slot> slots(kFrameSlots);
  for (Slot& slot : slots) {
    slot.passes.resize(kTimestamps);
    for (uint32_t i = 0; i < kTimestamps; ++i) {
      slot.timestamps.push_back(device->CreateQuery({"VeltRenderer pass time", QUERY_TYPE_TIMESTAMP}));
      if (!slot.timestamps.back()) return;
    }
  }
  slots_ = std::move(slots);
  // Must follow the filling of slots_, since NamePass does nothing while off. It makes the first
  // entry in report_.passes, so that pass_ is a valid index from the start.
  pass_ = NamePass(PassKind::kFrameStart);
  rex::log::Info(
      "[velt_renderer] GPU time per pass on (velt_renderer_gpu_passes): up to {} timestamps a frame, read {} "
      "frames later; the DiligentCore calls recorded on the renderer's thread (no record thread, D154)",
      kTimestamps, kFrameSlots);
}

uint32_t PassTimer::NamePass(PassKind kind, uint32_t width, uint32_t height, uint32_t flags, uint64_t pixel_shader_hash,
                             TEXTURE_FORMAT format) {
  if (!on()) return 0;
  static constexpr const char* kNames[] = {"frame start",      "draws",        "clears",
                                           "resolve",          "antialiasing", "upscaler",
                                           "uploads",          "present",      "upscaler's motion draws",
                                           "ambient occlusion"};
  static constexpr std::pair<uint32_t, const char*> kFlagNames[] = {
      {kPassDepth, " depth"}, {kPassReduced, " reduced"}, {kPassShadow, " shadow"},       {kPassNative, " native"},
      {kPassRects, " rects"}, {kPassInView, " in-view"},  {kPassAfterView, " after-view"}};
  constexpr uint64_t kSizeMask = 0xFFFFFF;
  // The kind takes bits 56 to 63, the flags 48 to 55, the width 24 to 47 and the height the rest:
  // draws of 1280x720 with kPassDepth give 0x01010005000002D0.
  const Key key{uint64_t(kind) << 56 | uint64_t(flags & 0xFF) << 48 | (width & kSizeMask) << 24 | (height & kSizeMask),
                pixel_shader_hash ^ uint64_t(format) << 56};
  // A new id is the index of the entry pushed below, so ids_ and report_.passes must grow
  // together.
  const auto [entry, is_new] = ids_.try_emplace(key, uint32_t(report_.passes.size()));
  if (!is_new) return entry->second;
  std::string name = kNames[size_t(kind)];
  if (width != 0 && height != 0) name += fmt::format(" {}x{}", width, height);
  for (const auto& [flag, text] : kFlagNames) {
    if (flags & flag) name += text;
  }
  if (format != TEX_FORMAT_UNKNOWN) name += fmt::format(" {}", GetTextureFormatAttribs(format).Name);
  if (pixel_shader_hash != 0) name += fmt::format(" ps {:016x}", pixel_shader_hash);
  report_.passes.push_back({std::move(name)});
  return entry->second;
}

// One place stays free for the frame's last timestamp.
void PassTimer::Write(IDeviceContext* context, uint32_t most) {
  Slot& slot = slots_[slot_];
  if (slot.count >= most) {
    slot.overflowed = true;
    return;
  }
  context->EndQuery(slot.timestamps[slot.count]);
  slot.passes[slot.count++] = pass_;
}

void PassTimer::SwitchTo(uint32_t pass, RecordQueue& queue) {
  if (!on() || pass == pass_) return;
  // Written before pass_ changes, so that the timestamp carries the pass that ends here. Once 383
  // are used, switches write none, and the time up to CloseFrame's timestamp goes to the pass
  // current at the close.
  Write(RecordQueue::Direct(queue).context(), kTimestamps - 1);
  pass_ = pass;
}

void PassTimer::CountDraw() {
  if (on()) ++report_.passes[pass_].draws;
}

void PassTimer::MarkUpscaled() {
  if (on()) slots_[slot_].upscaled = true;
}

void PassTimer::CloseFrame(IDeviceContext* context, double cpu_ms, double spacing_ms) {
  if (!on()) return;
  slots_[slot_].cpu_ms = cpu_ms;
  slots_[slot_].spacing_ms = spacing_ms;
  Write(context, kTimestamps);
  slot_ = (slot_ + 1) % slots_.size();
}

void PassTimer::StartFrame(IDeviceContext* context) {
  if (!on()) return;
  Slot& slot = slots_[slot_];
  // Fewer than two timestamps enclose no time, as in a slot that hasn't been used yet.
  if (slot.count > 1) Read(slot);
  slot.count = 0;
  slot.overflowed = slot.upscaled = false;
  pass_ = NamePass(PassKind::kFrameStart);
  Write(context, kTimestamps);
}

void PassTimer::Read(Slot& slot) {
  std::vector<uint64_t> counters(slot.count);
  uint64_t frequency = 0;
  for (uint32_t i = 0; i < slot.count; ++i) {
    QueryDataTimestamp data;
    if (!slot.timestamps[i]->GetData(&data, sizeof data) || data.Frequency == 0) {
      for (; i < slot.count; ++i) slot.timestamps[i]->Invalidate();
      ++report_.late;
      // This frame's end is unknown, so the next frame read must not measure an interval from an
      // older one.
      last_counter_ = 0;
      return;
    }
    counters[i] = data.Counter;
    frequency = data.Frequency;
  }
  // The first timestamp only opens the frame. With the three at 0, 3 and 5 ms, the second ending
  // the frame start and the third draws, the frame start gets 3 ms and the draws 2.
  for (uint32_t i = 1; i < slot.count; ++i) {
    Pass& pass = report_.passes[slot.passes[i]];
    pass.ms += Milliseconds(counters[i] - counters[i - 1], frequency);
    ++pass.count;
  }
  ++report_.frames;
  report_.overflowed += slot.overflowed;
  FrameKind& kind = report_.frame_kinds[slot.upscaled];
  const double gpu_ms = Milliseconds(counters.back() - counters.front(), frequency);
  ++kind.frames;
  kind.gpu_ms += gpu_ms;
  kind.longest_gpu_ms = std::max(kind.longest_gpu_ms, gpu_ms);
  kind.cpu_ms += slot.cpu_ms;
  if (slot.spacing_ms > 0) {
    kind.spacing_ms += slot.spacing_ms;
    ++kind.spacings;
  }
  // The comparison keeps the unsigned difference from wrapping. The interval counts for the kind
  // of the earlier frame, at whose end it begins.
  if (last_counter_ != 0 && last_counter_ < counters.back()) {
    const double interval = Milliseconds(counters.back() - last_counter_, frequency);
    FrameKind& last = report_.frame_kinds[last_kind_];
    ++last.intervals;
    last.interval_ms += interval;
    last.interval_ms_squared += interval * interval;
  }
  last_counter_ = counters.back();
  last_kind_ = slot.upscaled;
}

PassTimer::Report PassTimer::TakeReport() {
  Report taken = report_;
  for (Pass& pass : report_.passes) pass = {std::move(pass.name)};  // the passes keep their ids
  report_.frame_kinds = {};
  report_.frames = report_.late = report_.overflowed = 0;
  return taken;
}

// Reads the current pass before switching, so that scopes can nest: each destructor goes back to
// the pass its constructor found.
PassTimer::Scope::Scope(PassTimer& timer, PassKind kind, RecordQueue& queue)
    : timer_(timer), queue_(queue), before_(timer.pass_) {
  timer.SwitchTo(timer.NamePass(kind), queue);
}

PassTimer::Scope::~Scope() { timer_.SwitchTo(before_, queue_); }

}  // namespace velt_renderer
