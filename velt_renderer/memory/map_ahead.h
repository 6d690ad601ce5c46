// Reads all guest memory once, in the background: the renderer's copies of new data, such as a screen's textures, then
// find its pages mapped.
#pragma once

#include <atomic>
#include <cstdint>
#include <thread>

namespace velt_renderer {

class MapAhead {
 public:
  explicit MapAhead(const uint8_t* physical_memory);
  ~MapAhead();  // stops early
  MapAhead(const MapAhead&) = delete;

 private:
  void Run(const uint8_t* physical_memory);

  std::atomic<bool> stop_{false};
  std::thread thread_;
};

}  // namespace velt_renderer
