/*
 * Moves the flags' shared generation on when the configuration has changed, so that each cached
 * value is queried again at its next use.
 */
#include "graphics/registers/cached_flag.h"

namespace rex::graphics {

std::atomic<uint32_t> cached_flags::generation{1};

void InvalidateCvarCache() {
  static std::atomic<uint64_t> seen{0};
  const uint64_t now = cvar::Generation();
  if (seen.exchange(now, std::memory_order_relaxed) != now) {
    cached_flags::generation.fetch_add(1, std::memory_order_relaxed);
  }
}

std::string DumpShadersFolder() {
  thread_local uint32_t generation = 0;
  // Each thread has its own copy, since a string can't be kept in an atomic.
  thread_local std::string folder;
  const uint32_t now = cached_flags::generation.load(std::memory_order_relaxed);
  if (generation != now) {
    generation = now;
    folder = cvar::Query<std::string>("dump_shaders");
  }
  return folder;
}

}  // namespace rex::graphics
