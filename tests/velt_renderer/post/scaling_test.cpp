/*
 * Checks the scaling filters by their pixels. Scale uploads nothing itself: it takes a picture
 * made by Upload, runs one filter into a rectangle of a larger float target, and returns all the
 * target's pixels, or none when the filter declined. On that rest three tests: that pictures don't
 * shift or spill, that useless or impossible sizes are declined, and that the NIS filter matches
 * known numbers. The steps of an enlargement are tested without a device.
 */
#include "velt_renderer/post/scaling.h"

#include <cmath>
#include <cstring>

#include "kit_test.h"

namespace velt_renderer {
namespace {

using Color = std::array<float, 4>;
using Filter = Scaling::Filter;

class ScalingTest : public KitTest {
 protected:
  ScalingTest() { EXPECT_TRUE(blitter.Initialize(device)); }
  ~ScalingTest() override { blitter = {}; }

  RefPtr<ITexture> Upload(uint32_t width, uint32_t height, const std::vector<Color>& pixels) {
    TextureDesc desc;
    desc.Name = "source";
    desc.Width = width;
    desc.Height = height;
    desc.Format = TEX_FORMAT_RGBA32_FLOAT;
    desc.BindFlags = BIND_SHADER_RESOURCE;
    TextureSubResData level;
    level.pData = pixels.data();
    level.Stride = uint64_t(width) * sizeof(Color);
    const TextureData all{&level, 1};
    return device->CreateTexture(desc, &all);
  }
  // Scales a picture into a rectangle of a target that is filled with 9s; nothing when the filter declines.
  std::vector<Color> Scale(Filter filter, double sharpness, ITexture* source, uint32_t target_width,
                           uint32_t target_height, const BlitRect& rect) {
    // A new object for each call, so nothing carries over from one filter or size to the next.
    Scaling scaling;
    scaling.Initialize(device, filter, sharpness, "here");
    const RefPtr<ITexture> target = Target(target_width, target_height, TEX_FORMAT_RGBA32_FLOAT);
    // The source pictures stay within 0 to 1, so a 9 can't be mistaken for something drawn.
    SetTarget(target, {9, 9, 9, 9});
    const TextureDesc& from = source->GetDesc();
    if (!scaling.Apply(context, blitter, source->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), from.Width, from.Height,
                       target->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), rect)) {
      return {};
    }
    const std::vector<uint8_t> bytes = ReadBytes(target);
    std::vector<Color> colors(bytes.size() / sizeof(Color));
    std::memcpy(colors.data(), bytes.data(), bytes.size());
    return colors;
  }
  Blitter blitter;
};

TEST(UpscaleStepsTest, EnlargeByTwoAtMost) {
  using Steps = std::vector<std::pair<uint32_t, uint32_t>>;
  // Three times the size is split into two equal steps of about 1.732, the root of 3: 1280 becomes
  // 2217 and 720 becomes 1247. Exactly twice the size needs one step. There are no steps for an
  // equal size, or when either side shrinks, as with 700 here.
  EXPECT_EQ(UpscaleSteps(1280, 720, 3840, 2160), (Steps{{2217, 1247}, {3840, 2160}}));
  EXPECT_EQ(UpscaleSteps(1280, 720, 2560, 1440), (Steps{{2560, 1440}}));
  EXPECT_EQ(UpscaleSteps(1280, 720, 1280, 720), Steps());
  EXPECT_EQ(UpscaleSteps(1280, 720, 3840, 700), Steps());
}

// A smooth picture stays where it is: a shift of half a pixel would show, and so would a pixel outside the rectangle.
TEST_F(ScalingTest, FiltersKeepThePictureInItsPlace) {
  std::vector<Color> pixels;
  for (int y = 0; y < 24; ++y) {
    // Red holds the column and green the row, so a drawn colour can be turned back into the place
    // in the source that it came from.
    for (int x = 0; x < 32; ++x) pixels.push_back({float(x) / 40 + 0.1f, float(y) / 40 + 0.1f, 0.5f, 1});
  }
  const RefPtr<ITexture> source = Upload(32, 24, pixels);
  // The widths of 64 and 96 are two and three times the source's, so the latter takes more than
  // one step. A width of 65 is no whole multiple, and 32 is the source's own size.
  const struct {
    Filter filter;
    double sharpness;
    BlitRect rect;
  } cases[] = {
      {Filter::kFsr1, 0, {5, 3, 64, 48}},       {Filter::kFsr1, -1, {5, 3, 96, 72}},
      {Filter::kNis, -1, {5, 3, 64, 48}},       {Filter::kNis, -1, {5, 3, 96, 72}},
      {Filter::kBilinear, 0.5, {5, 3, 64, 48}}, {Filter::kBilinear, 0.5, {5, 3, 65, 48}},
      {Filter::kBilinear, 0.5, {5, 3, 32, 24}}, {Filter::kFsr1, -1, {5, 3, 32, 24}},
  };
  for (const auto& [filter, sharpness, rect] : cases) {
    SCOPED_TRACE(testing::Message() << Scaling::FilterName(filter) << " " << sharpness << " to " << rect.width);
    const std::vector<Color> drawn = Scale(filter, sharpness, source, 110, 80, rect);
    ASSERT_FALSE(drawn.empty());
    int outside = 0;
    double shift_across = 0, shift_down = 0, worst = 0;  // in source pixels
    int inner = 0;
    for (int y = 0; y < 80; ++y) {
      for (int x = 0; x < 110; ++x) {
        const Color& color = drawn[size_t(y) * 110 + size_t(x)];
        const int column = x - rect.x, row = y - rect.y;
        if (column < 0 || row < 0 || column >= int(rect.width) || row >= int(rect.height)) {
          outside += color != Color{9, 9, 9, 9};
          continue;
        }
        // Where the centre of this pixel falls in the source. For column 20 of 64 that is 20.5 *
        // 32 / 64 - 0.5 = 9.75.
        const double across = (column + 0.5) * 32 / rect.width - 0.5, down = (row + 0.5) * 24 / rect.height - 0.5;
        // Near the border a filter runs out of neighbours and the slope is no longer even, so
        // those pixels would say nothing about a shift.
        if (across < 3 || across > 28 || down < 3 || down > 20) continue;
        // How far the colour's place is from where it should be. A red of 0.34375 gives (0.34375 -
        // 0.1) * 40 = 9.75, no shift for the column above.
        const double right = (color[0] - 0.1) * 40 - across, lower = (color[1] - 0.1) * 40 - down;
        shift_across += right;
        shift_down += lower;
        worst = std::max({worst, std::abs(right), std::abs(lower)});
        ++inner;
      }
    }
    EXPECT_EQ(outside, 0);
    // The mean shows a shift of the whole picture. Half a target pixel at three times the size is
    // 0.17 source pixels, still above the limit. Single pixels may stray further, as sharpening
    // bends the slope.
    EXPECT_NEAR(shift_across / inner, 0, 0.1);
    EXPECT_NEAR(shift_down / inner, 0, 0.1);
    EXPECT_LT(worst, 0.6);
  }
}

TEST_F(ScalingTest, DeclinesWhatItCannotOrNeedNotDo) {
  const RefPtr<ITexture> source = Upload(8, 8, std::vector<Color>(64));
  const auto declines = [&](Filter filter, double sharpness, uint32_t width, uint32_t height) {
    return Scale(filter, sharpness, source, 32, 32, {0, 0, width, height}).empty();
  };
  // Bilinear is declined at a sharpness of -1, though it draws at 0.5 in the test above. The next
  // two would shrink one side. At the source's own size a sharpness of 0 leaves nothing to do,
  // while kFsr1 at -1 does draw there. The last rectangle has no width.
  EXPECT_TRUE(declines(Filter::kBilinear, -1, 16, 16));
  EXPECT_TRUE(declines(Filter::kFsr1, -1, 16, 7));
  EXPECT_TRUE(declines(Filter::kNis, -1, 7, 16));
  EXPECT_TRUE(declines(Filter::kFsr1, 0, 8, 8));
  EXPECT_TRUE(declines(Filter::kNis, 0, 8, 8));
  EXPECT_TRUE(declines(Filter::kFsr1, -1, 0, 8));
}

// Values of the filter's own description, in 1/255. Each takes another way through it.
TEST_F(ScalingTest, ImageScalingGivesItsKnownValues) {
  constexpr uint8_t kGrey[64] = {203, 150, 130, 112, 71,  68, 75, 115, 174, 109, 94,  84,  46,  66, 94,  91,
                                 148, 99,  55,  85,  96,  52, 65, 107, 134, 73,  98,  190, 158, 73, 49,  76,
                                 97,  65,  148, 190, 186, 95, 67, 88,  99,  96,  169, 172, 185, 44, 69,  104,
                                 88,  62,  169, 177, 121, 71, 97, 127, 100, 88,  89,  72,  79,  92, 129, 154};
  std::vector<Color> pixels;
  for (const uint8_t grey : kGrey) pixels.push_back({grey / 255.0f, grey / 255.0f, grey / 255.0f, 1});
  const RefPtr<ITexture> source = Upload(8, 8, pixels);
  struct Value {
    uint32_t x, y;
    double grey;
  };
  // The sizes enlarge the 8 by 8 picture by 2, 1.5 and 1. At 8 only sharpening is left: (4, 4)
  // goes from 186 to 226.35, while (2, 2) stays at 55.
  const std::pair<uint32_t, std::vector<Value>> cases[] = {
      {16,
       {{7, 13, 164.90},
        {7, 12, 202.82},
        {9, 10, 189.09},
        {10, 10, 46.73},
        {5, 3, 63.69},
        {14, 13, 135.14},
        {5, 6, 62.19},
        {14, 12, 124.84},
        {9, 5, 81.38},
        {10, 5, 34.08},
        {11, 6, 44.86},
        {10, 6, 51.95},
        {10, 3, 43.97},
        {5, 5, 51.22},
        {0, 0, 206.59},
        {0, 6, 157.89}}},
      {12, {{7, 5, 110.70}, {10, 6, 73.38}, {9, 7, 34.74}, {7, 9, 67.45}}},
      {8,
       {{3, 2, 51.11},
        {3, 6, 207.16},
        {4, 1, 23.00},
        {4, 4, 226.35},
        {6, 3, 24.50},
        {3, 3, 202.90},
        {5, 2, 27.51},
        {4, 3, 183.42},
        {6, 4, 52.13},
        {2, 2, 55.00},
        {5, 1, 66.00},
        {7, 2, 142.19}}},
  };
  for (const auto& [size, values] : cases) {
    const std::vector<Color> drawn = Scale(Filter::kNis, 0.5, source, size, size, {0, 0, size, size});
    ASSERT_FALSE(drawn.empty());
    for (const Value& value : values) {
      // The picture is grey, so red speaks for all three colours. The float target keeps the
      // fractions that a limit of 0.3 needs.
      EXPECT_NEAR(drawn[value.y * size + value.x][0] * 255, value.grey, 0.3)
          << size << ": " << value.x << ',' << value.y;
    }
  }
}

}  // namespace
}  // namespace velt_renderer
