/*
 * Checks that ScissorInPixels scales a rectangle to pixels, rounds it outwards and keeps it inside
 * the target.
 */
#include "velt_renderer/post/overlay.h"

#include <gtest/gtest.h>

namespace velt_renderer {
namespace {

TEST(OverlayScissor, CoversWhatItTouches) {
  using Diligent::Rect;
  constexpr float kNotANumber = std::numeric_limits<float>::quiet_NaN();
  // 20.8 and 21.2 round down to 20 and 21; 40.4 and 41.8 round up to 41 and 42.
  EXPECT_EQ(ScissorInPixels(10.4f, 10.6f, 20.2f, 20.9f, 2, 2, 200, 200), (Rect{20, 21, 41, 42}));
  EXPECT_EQ(ScissorInPixels(-5, -5, 500, 500, 1, 1, 200, 100), (Rect{0, 0, 200, 100}));
  EXPECT_EQ(ScissorInPixels(20, 10, 20, 50, 1, 1, 200, 200), Rect{});
  // A left edge that is not a number counts as 0.
  EXPECT_EQ(ScissorInPixels(kNotANumber, 0, 9, 9, 1, 1, 200, 200), (Rect{0, 0, 9, 9}));
}

}  // namespace
}  // namespace velt_renderer
