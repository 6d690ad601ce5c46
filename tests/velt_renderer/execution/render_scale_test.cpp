/*
 * Checks two pure calculations against fixed tables: how much larger than the game's own picture
 * the renderer draws, and where a finished picture lies in a window of another shape. The first
 * may stretch width and height differently when the cameras can be widened, while the second keeps
 * the proportions and leaves bars. No window or device is needed.
 */
#include "velt_renderer/execution/render_scale.h"

#include <gtest/gtest.h>

#include "velt_renderer/execution/presenter.h"

namespace velt_renderer::renderer {
namespace {

TEST(RenderScale, FillsTheWindowWhereTheCamerasCanBeWidened) {
  const struct {
    const char* what;
    RenderScaleRequest request;
    float x, y;
  } cases[] = {
      {"wide window", {1280, 720, 2560, 1080, 0, 0, true, 16384}, 2.0f, 1.5f},
      {"wide window, narrow cameras", {1280, 720, 2560, 1080, 0, 0, false, 16384}, 1.5f, 1.5f},
      {"small window", {1280, 720, 640, 360, 0, 0, true, 16384}, 1, 1},
      {"too small a scale", {1280, 720, 1280, 720, 0, 0.1, true, 16384}, 0.25f, 0.25f},
      {"no known limit", {1280, 720, 2560, 1440, 0, 0, true, 0}, 1, 1},
      {"too large for a texture", {1280, 720, 2560, 1440, 0, 8, true, 5120}, 4, 4},
  };
  // With wide cameras 2560 / 1280 = 2 and 1080 / 720 = 1.5 are both kept; with narrow ones the
  // smaller serves for both. A requested 0.1 is raised to 0.25, and 8 falls to 4 because 5120 /
  // 1280 = 4.
  for (const auto& test : cases) {
    const RenderScale chosen = ChooseRenderScale(test.request);
    EXPECT_FLOAT_EQ(chosen.scale.x, test.x) << test.what;
    EXPECT_FLOAT_EQ(chosen.scale.y, test.y) << test.what;
    EXPECT_EQ(chosen.widened, test.x != test.y) << test.what;
  }
}

TEST(Letterbox, HasTheWholePictureInTheMiddle) {
  using Place = std::array<uint32_t, 4>;
  const auto place = [](uint32_t width, uint32_t height, uint32_t window_width, uint32_t window_height) {
    const BlitRect rect = Letterbox(width, height, window_width, window_height);
    return Place{uint32_t(rect.x), uint32_t(rect.y), rect.width, rect.height};
  };
  // Here the height decides: the scale is 1 and (2560 - 1920) / 2 = 320 is left at each side. In
  // the square window the width decides: 720 * 1000 / 1280 = 562.5 becomes 562, and (1000 - 562) /
  // 2 = 219.
  EXPECT_EQ(place(1920, 1080, 2560, 1080), (Place{320, 0, 1920, 1080}));
  EXPECT_EQ(place(1280, 720, 2560, 1440), (Place{0, 0, 2560, 1440}));
  EXPECT_EQ(place(1280, 720, 1000, 1000), (Place{0, 219, 1000, 562}));
}

}  // namespace
}  // namespace velt_renderer::renderer
