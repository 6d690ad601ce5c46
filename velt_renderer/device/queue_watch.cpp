#include "velt_renderer/device/queue_watch.h"

#include <utility>

namespace velt_renderer {

bool QueueWatch::FindsLoss(uint64_t next, uint64_t completed) {
  constexpr uint64_t kLostBehind = 64;  // submissions; a frame may have more, where each query is one
  constexpr uint32_t kPatience = 4;     // frames
  frames_ = completed == std::exchange(completed_, completed) ? frames_ + 1 : 0;
  if (is_lost_ || frames_ < kPatience || next <= completed + kLostBehind) return false;
  return is_lost_ = true;
}

}  // namespace velt_renderer
