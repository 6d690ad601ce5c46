// Tells whether a frame would look like the one on screen. Then it needn't be drawn: that costs far more than finding
// out, and the launcher shows the same picture most of the time.
#pragma once

#include <cstdint>

struct ImDrawData;

namespace launcher {

class LastPicture {
 public:
  // True when the frame must be drawn; it is then the last one.
  bool Takes(const ImDrawData& frame);
  void Forget() { seen_ = 0; }  // the window's content may be gone

 private:
  uint64_t seen_ = 0;
};

}  // namespace launcher
