// When the launcher draws. It draws every pass while something moves, and hardly ever while nothing does.
#pragma once

#include <cstdint>
#include <unordered_map>

union SDL_Event;

namespace launcher {

inline constexpr int32_t kIdleWait = 250;  // ms

class Pacing {
 public:
  // Whether the event is a reason to draw: noise of sticks and sensors is not.
  bool IsActivity(const SDL_Event& event);

  // Nothing has happened for a while: the loop may sleep until the next event.
  bool MaySleep() const { return quiet_passes_ > kPassesAfterActivity; }
  void EndEvents(bool activity) { quiet_passes_ = activity ? 0 : quiet_passes_ + 1; }
  // Time in ms. `slept`: this pass waited for events.
  bool IsTimeToDraw(bool slept, bool activity, uint64_t now) const {
    return !slept || activity || now - last_draw_ >= kIdleWait;
  }
  void Drawn(uint64_t now) { last_draw_ = now; }
  void Wake() { quiet_passes_ = 0; }

 private:
  static constexpr int32_t kPassesAfterActivity = 30;

  int32_t quiet_passes_ = 0;
  uint64_t last_draw_ = 0;
  std::unordered_map<uint64_t, bool> deflected_;  // by axis
};

}  // namespace launcher
