/*
 * Measures draws with host occlusion queries and turns each finished one into a guest sample
 * count, filed twice: as the latest count of its guest address and as the answer for one numbered
 * use. A query goes from active_ at Begin to pending_ at End, and CollectResults moves it on to
 * free_ for reuse. These three belong to the renderer's thread and are touched without regard to
 * the lock, while the answers, the awaited use and the statistics are shared between threads under
 * mutex_.
 */
#include "velt_renderer/device/occlusion_queries.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "rex/logging.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

constexpr uint32_t kMostInAFrame = 2048;
constexpr size_t kMostPending = 1024;
constexpr size_t kMostUses = 8192;  // kept, before those far behind the newest go
constexpr uint64_t kUsesKept = 4096;

// The scale is host samples per guest sample: at 4.0, 400 host samples give 100, and a single one
// rounds to 0 and is raised to 1.
uint64_t GuestSamples(uint64_t host_samples, double scale) {
  if (host_samples == 0 || scale == 1.0) return host_samples;
  return uint64_t(std::max(1ll, std::llround(double(host_samples) / scale)));  // what is seen never counts as hidden
}

}  // namespace

bool OcclusionQueries::Initialize(IRenderDevice* device) {
  device_ = device;
  if (device->GetDeviceInfo().Features.OcclusionQueries != DEVICE_FEATURE_STATE_ENABLED) {
    rex::log::Warn("[velt_renderer] the device has no occlusion queries: the guest's get the fake sample count");
    return false;
  }
  BufferDesc desc;
  desc.Name = "VeltRenderer render pass breaker";
  desc.Size = 16;
  desc.BindFlags = BIND_UNIFORM_BUFFER;
  render_pass_breaker_ = device->CreateBuffer(desc);
  return render_pass_breaker_ != nullptr;
}

// A query begins and ends between render passes: a transition ends the kit's current one.
void OcclusionQueries::BreakRenderPass(IDeviceContext* context) {
  StateTransitionDesc transition;
  // The state set last is remembered, so each call names a different one and there is a real
  // change to make: undefined to copy source at first, then copy dest, then back by turns.
  transition.pResource = render_pass_breaker_;
  transition.OldState = breaker_state_;
  transition.NewState =
      breaker_state_ == RESOURCE_STATE_COPY_SOURCE ? RESOURCE_STATE_COPY_DEST : RESOURCE_STATE_COPY_SOURCE;
  context->TransitionResourceStates(1, &transition);
  breaker_state_ = transition.NewState;
}

OcclusionQueries::Query OcclusionQueries::AcquireQuery() {
  if (free_.empty()) return device_->CreateQuery({"VeltRenderer occlusion query", QUERY_TYPE_OCCLUSION});
  Query query = std::move(free_.back());
  free_.pop_back();
  return query;
}

void OcclusionQueries::Begin(IDeviceContext* context) {
  if (active_) {  // the game began twice: the first measures nothing
    BreakRenderPass(context);
    context->EndQuery(active_);
    active_->Invalidate();
    free_.push_back(std::exchange(active_, nullptr));
  }
  // Past the budget active_ stays null, so the matching End files kNone for its use and a waiter
  // is released instead of sitting out its deadline.
  if (begun_this_frame_ >= kMostInAFrame) {
    std::lock_guard lock(mutex_);
    ++statistics_.over_budget;
    return;
  }
  active_ = AcquireQuery();
  if (!active_) return;
  BreakRenderPass(context);
  context->BeginQuery(active_);
  ++begun_this_frame_;
  // Kept apart because SetSampleScale may change the scale for the next query before this one
  // ends.
  active_sample_scale_ = sample_scale_;
  std::lock_guard lock(mutex_);
  ++statistics_.begun;
}

void OcclusionQueries::End(IDeviceContext* context, uint32_t guest_address, uint64_t use) {
  if (!active_) {
    std::lock_guard lock(mutex_);
    if (use != 0) SetUseAnswer(use, kNone);
    return;
  }
  BreakRenderPass(context);
  context->EndQuery(active_);
  pending_.push_back({std::exchange(active_, nullptr), guest_address, active_sample_scale_, use});
  std::lock_guard lock(mutex_);
  // The 1025th pending query pushes out the oldest. Its use gets kNone, since CollectResults will
  // no longer see it.
  if (pending_.size() > kMostPending) {
    Pending& oldest = pending_.front();
    if (oldest.use != 0) SetUseAnswer(oldest.use, kNone);
    oldest.query->Invalidate();
    free_.push_back(std::move(oldest.query));
    pending_.pop_front();
  }
  ++statistics_.ended;
}

void OcclusionQueries::CollectResults() {
  while (!pending_.empty()) {
    Pending& oldest = pending_.front();
    QueryDataOcclusion data;
    // Results are taken strictly in the order of End: a query that is not ready holds back those
    // behind it. So for two queries at one address the later one is written last and stays as the
    // latest count.
    if (!oldest.query->GetData(&data, sizeof data)) break;
    const uint64_t count = GuestSamples(data.NumSamples, oldest.sample_scale);
    {
      std::lock_guard lock(mutex_);
      latest_by_address_[oldest.address] = count;
      if (oldest.use != 0) SetUseAnswer(oldest.use, int64_t(count));
      ++statistics_.results;
      uint64_t& most = statistics_.most_samples[oldest.address];
      most = std::max(most, count);
    }
    // The query is moved out before pop_front, which destroys the element that `oldest` refers to.
    free_.push_back(std::move(oldest.query));
    pending_.pop_front();
  }
}

void OcclusionQueries::EndFrame() {
  {
    std::lock_guard lock(mutex_);
    statistics_.most_in_a_frame = std::max(statistics_.most_in_a_frame, begun_this_frame_);
  }
  begun_this_frame_ = 0;
  CollectResults();
}

void OcclusionQueries::SetUseAnswer(uint64_t use, int64_t count) {
  count_by_use_[use] = count;
  highest_use_ = std::max(highest_use_, use);
  // kNone wakes the waiter as well, because WaitForUse only asks whether the use has an entry.
  if (use == awaited_use_) arrived_.notify_all();
  if (count_by_use_.size() <= kMostUses) return;
  // With highest_use_ at 10000, uses below 5904 go. Adding on the left avoids the wrap that a
  // subtraction would give while highest_use_ is still below kUsesKept.
  std::erase_if(count_by_use_, [&](const auto& entry) { return entry.first + kUsesKept < highest_use_; });
}

// Needs the mutex held. `count` is written only for kArrived.
UseAnswer OcclusionQueries::LookUp(uint64_t use, uint64_t& count) const {
  const auto found = count_by_use_.find(use);
  if (found == count_by_use_.end()) return UseAnswer::kNotArrived;
  if (found->second == kNone) return UseAnswer::kNoCount;
  count = uint64_t(found->second);
  return UseAnswer::kArrived;
}

UseAnswer OcclusionQueries::LookUpUse(uint64_t use, uint64_t& count) {
  std::lock_guard lock(mutex_);
  return LookUp(use, count);
}

UseAnswer OcclusionQueries::WaitForUse(uint64_t use, Deadline deadline, uint64_t& count, void (*wake)()) {
  std::unique_lock lock(mutex_);
  awaited_use_ = use;
  awaited_until_ = deadline;
  if (wake) {
    // `wake` runs unlocked, so that it or the thread it rouses can take the mutex in
    // TakeWaitRequest. An answer that arrives in this gap is not lost: wait_until tests the
    // condition before it sleeps.
    lock.unlock();
    wake();
    lock.lock();
  }
  arrived_.wait_until(lock, deadline, [&] { return count_by_use_.contains(use); });
  awaited_use_ = 0;
  // After a timeout there is no entry, and this gives kNotArrived.
  return LookUp(use, count);
}

bool OcclusionQueries::TakeWaitRequest(uint64_t& use, Deadline& deadline) {
  std::lock_guard lock(mutex_);
  use = awaited_use_;
  deadline = awaited_until_;
  return use != 0;
}

void OcclusionQueries::CountAnswer(AnswerKind kind, double waited_ms) {
  std::lock_guard lock(mutex_);
  ++statistics_.answers[size_t(kind)];
  if (waited_ms < 0) return;
  ++statistics_.waits;
  statistics_.waited_ms += waited_ms;
  statistics_.longest_wait_ms = std::max(statistics_.longest_wait_ms, waited_ms);
}

bool OcclusionQueries::AnswerCommandProcessor(uint32_t guest_address, uint64_t& count) {
  std::lock_guard lock(mutex_);
  const auto found = latest_by_address_.find(guest_address);
  const bool has_result = found != latest_by_address_.end();
  // Without a result yet the answer is still given, as 0, and tallied in before_any_result.
  count = has_result ? found->second : 0;
  ++(has_result ? statistics_.answered_to_command_processor : statistics_.before_any_result);
  return true;
}

QueryStatistics OcclusionQueries::TakeStatistics() {
  std::lock_guard lock(mutex_);
  return std::exchange(statistics_, {});
}

}  // namespace velt_renderer
