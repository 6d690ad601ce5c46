// What the game's own hooks tell of its main 3D view, on its way to the renderer: from any thread, in order with what
// the game's render thread captures.
#pragma once

#include <array>
#include <atomic>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

#include "velt_renderer/capture/command.h"

namespace velt_renderer {

class ViewEvents {
 public:
  struct Event {
    CommandKind kind;
    bool camera_is_widened = false;                 // BeginView
    std::optional<std::array<float, 16>> matrix{};  // ViewMatrix
  };

  void Add(const Event& event);
  void RestartUpscaler() { restarts_upscaler_ = true; }

  // On the render thread, before each command: calls `deliver` with what has come since.
  template <typename Function>
  void Deliver(Function deliver) {
    if (!has_events_.load(std::memory_order_relaxed)) return;
    TakeEvents();
    for (const Event& event : taken_) deliver(event);
    taken_.clear();
  }
  bool TakeRestart() {
    return restarts_upscaler_.load(std::memory_order_relaxed) && restarts_upscaler_.exchange(false);
  }

 private:
  void TakeEvents();

  std::atomic<bool> has_events_{false};
  std::atomic<bool> restarts_upscaler_{false};
  std::mutex mutex_;  // guards events_
  std::vector<Event> events_;
  std::vector<Event> taken_;  // of the render thread
};

}  // namespace velt_renderer
