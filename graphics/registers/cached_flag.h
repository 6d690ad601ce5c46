// Configuration flags that are read for every draw or texture: a read costs one comparison. A change of a flag shows
// from the next frame on.
#pragma once

#include <atomic>
#include <string>

#include "rex/cvar.h"

namespace rex::graphics {

// Once a frame, on the thread that draws: lets the cached flags be read again when any flag has changed.
void InvalidateCvarCache();

namespace cached_flags {
extern std::atomic<uint32_t> generation;  // 1 at first
}

// Any thread. A bool or an int32_t.
template <typename Value>
class CachedFlag {
 public:
  constexpr explicit CachedFlag(const char* name) : name_(name) {}

  Value value() const {
    const uint32_t generation = cached_flags::generation.load(std::memory_order_relaxed);
    uint64_t cached = cached_.load(std::memory_order_relaxed);
    if (cached >> 32 != generation) [[unlikely]] {
      cached = uint64_t{generation} << 32 | static_cast<uint32_t>(cvar::Query<Value>(name_));
      cached_.store(cached, std::memory_order_relaxed);
    }
    return static_cast<Value>(static_cast<uint32_t>(cached));
  }

 private:
  const char* name_;
  mutable std::atomic<uint64_t> cached_{0};  // the generation it was read in, and the value
};

inline const CachedFlag<bool> kAllowInvalidFetchConstants("gpu_allow_invalid_fetch_constants");
inline const CachedFlag<bool> kHalfPixelOffset("half_pixel_offset");

std::string DumpShadersFolder();  // empty: shaders are not written

}  // namespace rex::graphics
