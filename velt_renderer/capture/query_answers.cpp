#include "velt_renderer/capture/query_answers.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "velt_renderer/device/elapsed_time.h"

namespace velt_renderer {
namespace {

struct GetData {  // the arguments of the call under way on this thread
  bool under_way = false;
  uint32_t query = 0, data = 0, size = 0;
};
thread_local GetData get_data;

constexpr uint32_t kReady = 0, kNotReady = 1;  // what the call returns

}  // namespace

uint64_t QueryAnswers::OnQueryEnd(uint32_t query, uint32_t frame) {
  last_uses_[query] = {++use_count_, frame};
  return use_count_;
}

void QueryAnswers::BeforeGetData(const PPCContext& context) {
  get_data = {true, context.r3.u32, context.r4.u32, context.r5.u32};
}

void QueryAnswers::AfterGetData(PPCContext& context, uint8_t* base, uint32_t frame, double longest_wait) {
  if (!std::exchange(get_data.under_way, false)) return;
  const auto found = last_uses_.find(get_data.query);
  if (found == last_uses_.end()) return;
  // Within the frame that drew for the query, the count can't be there yet.
  if (found->second.frame >= frame) return counts_.note_answer(QueryCounts::Answer::kLeftToCommandProcessor, -1);

  const uint64_t use = found->second.number;
  uint64_t count = 0;
  double waited = -1;
  QueryCounts::State state = counts_.look_up(use, count);
  if (state == QueryCounts::State::kNotArrived && longest_wait > 0) {
    const auto start = std::chrono::steady_clock::now();
    state = counts_.wait_for(use, longest_wait, count);
    waited = MillisecondsSince(start);
  }
  // A game that asks until it gets the count would ask for ever: it keeps the answer of its own function.
  if (state == QueryCounts::State::kNone) {
    return counts_.note_answer(QueryCounts::Answer::kLeftToCommandProcessor, waited);
  }
  if (state == QueryCounts::State::kNotArrived) {
    context.r3.u64 = kNotReady;
    return counts_.note_answer(QueryCounts::Answer::kNotReady, waited);
  }
  if (get_data.data != 0 && get_data.size >= 8) {
    guest::Store<uint64_t>(base, get_data.data, count);
  } else if (get_data.data != 0 && get_data.size >= 4) {
    guest::Store<uint32_t>(base, get_data.data, static_cast<uint32_t>(std::min<uint64_t>(count, UINT32_MAX)));
  }
  context.r3.u64 = kReady;
  counts_.note_answer(waited < 0 ? QueryCounts::Answer::kAtOnce : QueryCounts::Answer::kAfterWaiting, waited);
}

}  // namespace velt_renderer
