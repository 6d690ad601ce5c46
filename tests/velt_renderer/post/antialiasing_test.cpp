/*
 * Runs one picture without edges and one with a steep diagonal through each antialiasing mode. The
 * first has to come back unchanged to the last bit; the second has to gain intermediate shades
 * along its edge and keep everything farther away, alpha included.
 */
#include "velt_renderer/post/antialiasing.h"

#include "kit_test.h"

namespace velt_renderer {
namespace {

class AntialiasingTest : public KitTest, public testing::WithParamInterface<Antialiasing::Mode> {
 protected:
  static constexpr uint32_t kSize = 64;

  std::vector<Pixel> Smooth(const std::vector<Pixel>& pixels) {
    const RefPtr<ITexture> picture = Target(kSize, kSize);
    TextureSubResData data;
    data.pData = pixels.data();
    data.Stride = kSize * sizeof(Pixel);
    context->UpdateTexture(picture, 0, 0, {.MaxX = kSize, .MaxY = kSize}, data,
                           RESOURCE_STATE_TRANSITION_MODE_TRANSITION, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    Antialiasing antialiasing;
    EXPECT_TRUE(antialiasing.Initialize(device, GetParam()));
    antialiasing.Apply(context, picture, picture->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET));
    EXPECT_EQ(antialiasing.TakeApplications(), 1u);
    return Read(picture);
  }
};

TEST_P(AntialiasingTest, LeavesFlatPicturesAndSoftensDiagonals) {
  std::vector<Pixel> flat, edge;
  for (uint32_t y = 0; y < kSize; ++y) {
    for (uint32_t x = 0; x < kSize; ++x) {
      // Red rises by one every eight columns, from 100 to 107, too little to count as an edge.
      // Alpha wraps around at 256 and changes sharply, so a mode that took it for a picture or
      // overwrote it would fail.
      flat.push_back({uint8_t(100 + x / 8), 120, 90, uint8_t(x * y)});
      // In row 8 white begins at column 13, as 26 is more than 24; the edge moves one column every
      // two rows.
      edge.push_back(2 * x > y + 16 ? Pixel{255, 255, 255, uint8_t(x)} : Pixel{0, 0, 0, uint8_t(x)});
    }
  }
  EXPECT_EQ(Smooth(flat), flat);

  const std::vector<Pixel> smoothed = Smooth(edge);
  int between = 0, far_changes = 0;
  for (uint32_t y = 8; y < kSize - 8; ++y) {
    for (uint32_t x = 0; x < kSize; ++x) {
      const Pixel& pixel = smoothed[y * kSize + x];
      // Counted in half pixels: up to 4 is within two columns of the edge, and more than 8 is over
      // four columns away.
      const int distance = std::abs(int(2 * x) - int(y + 16));
      if (distance <= 4) between += pixel.r > 16 && pixel.r < 239;
      if (distance > 8) far_changes += !(pixel == edge[y * kSize + x]);
    }
  }
  // Out of the 48 rows looked at.
  EXPECT_GT(between, 40);  // nearly a pixel a row
  EXPECT_EQ(far_changes, 0);
}

INSTANTIATE_TEST_SUITE_P(Modes, AntialiasingTest, testing::Values(Antialiasing::Mode::kFxaa, Antialiasing::Mode::kSmaa),
                         [](const auto& info) { return Antialiasing::ModeName(info.param); });

}  // namespace
}  // namespace velt_renderer
