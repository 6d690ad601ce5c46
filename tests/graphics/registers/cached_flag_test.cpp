/*
 * Checks that a cached flag keeps its old value after being set by name, until InvalidateCvarCache
 * is called.
 */
#include "graphics/registers/cached_flag.h"

#include <gtest/gtest.h>

#include "rex/flag.h"

namespace rex::graphics {
namespace {

TEST(CachedFlag, ShowsAChangeFromTheNextFrameOn) {
  // Declared first, so that it outlives the registrar that refers to it.
  std::atomic<int32_t> variable{-5};
  const cvar::FlagRegistrar registrar(cvar::Describe("cached_flag_test", "Tests", "", variable));
  const CachedFlag<int32_t> cached("cached_flag_test");
  EXPECT_EQ(cached.value(), -5);  // before any frame

  ASSERT_TRUE(cvar::SetFlagByName("cached_flag_test", "7"));
  EXPECT_EQ(cached.value(), -5);
  InvalidateCvarCache();
  EXPECT_EQ(cached.value(), 7);
}

}  // namespace
}  // namespace rex::graphics
