// Answers the game's QueryGetData with the count that belongs to that very use of the query. The console's GPU only
// tells the latest count of a query's memory, which may be that of another frame.
#pragma once

#include <cstdint>
#include <functional>
#include <unordered_map>

#include "rex/ppc_context.h"

namespace velt_renderer {

// What the counts' owner answers and wants to know.
struct QueryCounts {
  enum class State {
    kArrived,
    kNotArrived,
    kNone  // there will be no count for this use
  };
  enum class Answer { kAtOnce, kAfterWaiting, kNotReady, kLeftToCommandProcessor };

  std::function<State(uint64_t use, uint64_t& count)> look_up;
  // Until the count arrives, or for so many milliseconds.
  std::function<State(uint64_t use, double milliseconds, uint64_t& count)> wait_for;
  std::function<void(Answer answer, double waited)> note_answer;  // milliseconds; negative: it did not wait
};

class QueryAnswers {
 public:
  explicit QueryAnswers(QueryCounts counts) : counts_(std::move(counts)) {}

  // The game ends a query. Gives the number of this use, by which its count is known. Frames are those of the commands.
  uint64_t OnQueryEnd(uint32_t query, uint32_t frame);

  // Around the game's own QueryGetData, on the thread that calls it.
  void BeforeGetData(const PPCContext& context);
  void AfterGetData(PPCContext& context, uint8_t* base, uint32_t frame, double longest_wait);

 private:
  struct Use {
    uint64_t number = 0;
    uint32_t frame = 0;
  };

  const QueryCounts counts_;
  std::unordered_map<uint32_t, Use> last_uses_;  // by the query's address
  uint64_t use_count_ = 0;
};

}  // namespace velt_renderer
