// How many samples the game's draws passed, measured with the host's queries and answered to its two readers: the
// command processor, which writes the latest count of a query into guest memory, and the game itself, which asks for
// the count of one use of a query.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "graphics_kit/render_device.h"

namespace velt_renderer {

enum class UseAnswer : uint8_t {
  kArrived = 0,
  kNotArrived = 1,
  kNoCount = 2,  // and none will come
};

enum class AnswerKind : uint8_t { kAtOnce, kAfterWaiting, kNotReady, kLeftToCommandProcessor };

struct QueryStatistics {
  uint32_t begun = 0;
  uint32_t ended = 0;
  uint32_t results = 0;
  uint32_t answered_to_command_processor = 0;
  uint32_t before_any_result = 0;
  uint32_t over_budget = 0;  // begun by the game, but not measured
  uint32_t most_in_a_frame = 0;
  uint32_t answers[4] = {};  // to the game, by AnswerKind
  uint32_t waits = 0;
  double waited_ms = 0;
  double longest_wait_ms = 0;
  std::unordered_map<uint32_t, uint64_t> most_samples;  // by guest address
};

class OcclusionQueries {
 public:
  using Deadline = std::chrono::steady_clock::time_point;

  bool Initialize(Diligent::IRenderDevice* device);  // false: the device has none

  // On the renderer's thread. The scale of the next query: host samples per guest sample.
  void SetSampleScale(double scale) { sample_scale_ = scale; }
  void Begin(Diligent::IDeviceContext* context);
  void End(Diligent::IDeviceContext* context, uint32_t guest_address, uint64_t use);  // use 0: none
  bool is_measuring() const { return active_ != nullptr; }
  void CollectResults();  // waits for nothing
  void EndFrame();

  // On the game's thread.
  UseAnswer LookUpUse(uint64_t use, uint64_t& count);
  // `wake` gets the renderer's thread to look for results; it may be null.
  UseAnswer WaitForUse(uint64_t use, Deadline deadline, uint64_t& count, void (*wake)());
  void CountAnswer(AnswerKind kind, double waited_ms);  // negative: it did not wait

  // Any thread.
  bool TakeWaitRequest(uint64_t& use, Deadline& deadline);  // what the game waits for
  bool AnswerCommandProcessor(uint32_t guest_address, uint64_t& count);
  QueryStatistics TakeStatistics();

 private:
  using Query = Diligent::RefPtr<Diligent::IQuery>;
  struct Pending {
    Query query;
    uint32_t address;
    double sample_scale;
    uint64_t use;
  };
  static constexpr int64_t kNone = -1;  // no count will come

  void BreakRenderPass(Diligent::IDeviceContext* context);
  Query AcquireQuery();
  void SetUseAnswer(uint64_t use, int64_t count);  // with the mutex held
  UseAnswer LookUp(uint64_t use, uint64_t& count) const;

  Diligent::IRenderDevice* device_ = nullptr;
  Diligent::RefPtr<Diligent::IBuffer> render_pass_breaker_;
  Diligent::RESOURCE_STATE breaker_state_ = Diligent::RESOURCE_STATE_UNDEFINED;
  Query active_;
  std::vector<Query> free_;
  std::deque<Pending> pending_;
  uint32_t begun_this_frame_ = 0;
  double sample_scale_ = 1.0;
  double active_sample_scale_ = 1.0;

  std::mutex mutex_;  // guards what follows
  std::condition_variable arrived_;
  std::unordered_map<uint32_t, uint64_t> latest_by_address_;
  std::unordered_map<uint64_t, int64_t> count_by_use_;
  uint64_t highest_use_ = 0;
  uint64_t awaited_use_ = 0;  // 0: none
  Deadline awaited_until_;
  QueryStatistics statistics_;
};

}  // namespace velt_renderer
