// Tells a lost device from a slow one, by how far the GPU's queue has come. The renderer lets the GPU fall two frames
// behind and no further: while frames go on ending, a queue that stands still has nobody who works on it.
#pragma once

#include <cstdint>

namespace velt_renderer {

class QueueWatch {
 public:
  // At every frame's end, with the values of the next submission and of the last one that is done. True once: when the
  // device is lost.
  bool FindsLoss(uint64_t next, uint64_t completed);

 private:
  uint64_t completed_ = 0;
  uint32_t frames_ = 0;  // that ended since the queue came on
  bool is_lost_ = false;
};

}  // namespace velt_renderer
