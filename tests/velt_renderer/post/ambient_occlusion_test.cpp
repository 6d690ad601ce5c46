/*
 * Computes depth pictures of simple scenes on the processor, lets AmbientOcclusion darken a
 * painted picture by them, and reads the pixels back. A test calls Start, then See for depth and
 * camera and Paint for colour, then Apply, which draws into the painted picture itself; a further
 * Apply therefore needs a fresh Paint. Depth and camera come from the same DepthMapping, so that
 * one scene can be shown under several depth conventions and has to look the same.
 */
#include "velt_renderer/post/ambient_occlusion.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "kit_test.h"

namespace velt_renderer {
namespace {

constexpr uint32_t kWidth = 160, kHeight = 90;
constexpr double kTanY = 0.35, kTanX = kTanY * 16 / 9;
constexpr double kSky = 1e30;

// How far the first surface lies before the camera along a ray of these slopes (y up); kSky: there is none.
using Scene = std::function<double(double x, double y)>;

Scene Plane(double slope_x, double slope_y) {  // of the distance
  return [=](double x, double y) { return 20 / (1 - slope_x * x - slope_y * y); };
}

// A floor two below the camera, that ends at a distance of 60, with a box on it.
double FloorAndBox(double x, double y) {
  // A ray of slope y meets the floor at -2 / y: at -0.1 that is 20, while at -0.03 it would be 67,
  // past the end, and so sky.
  double nearest = y < 0 && -2 / y < 60 ? -2 / y : kSky;
  const double front = 14;
  if (std::abs(x * front) <= 3 && y * front >= -2 && y * front <= 2) nearest = std::min(nearest, front);
  return nearest;
}

struct DepthMapping {
  double near_plane = 0.1, far_plane = 1000;
  bool reversed = false;
  float depth_min = 0, depth_max = 1;
  float cleared = 1;
};

ViewCamera CameraOf(const DepthMapping& mapping) {
  // Gives a depth of ratio + offset / z, which is 0 at the near plane and 1 at the far plane;
  // reversing turns it into one minus that. See computes its depths by the same formula, so the
  // two must change together.
  double ratio = mapping.far_plane / (mapping.far_plane - mapping.near_plane), offset = -mapping.near_plane * ratio;
  if (mapping.reversed) {
    ratio = 1 - ratio;
    offset = -offset;
  }
  const Matrix4 projection{1 / kTanX, 0, 0, 0, 0, 1 / kTanY, 0, 0, 0, 0, ratio, offset, 0, 0, 1, 0};
  return ViewFromProjection(projection).value();
}

class AmbientOcclusionTest : public KitTest {
 protected:
  void Start(AmbientOcclusion::Settings settings) {
    settings.quality = AmbientOcclusion::Quality::kHigh;
    settings.radius = 3;
    ASSERT_TRUE(occlusion.Initialize(device, settings));
    targets = occlusion.TargetsFor(kWidth, kHeight);
    ASSERT_TRUE(targets);
  }

  void See(const Scene& scene, const DepthMapping& mapping = {}) {
    std::vector<float> depths;
    view.camera = CameraOf(mapping);
    for (uint32_t row = 0; row < kHeight; ++row) {
      for (uint32_t column = 0; column < kWidth; ++column) {
        // Slopes through the pixel's centre. Rows count downwards and y upwards, hence the
        // opposite signs.
        const double x = ((column + 0.5) / kWidth * 2 - 1) * kTanX, y = (1 - (row + 0.5) / kHeight * 2) * kTanY;
        const double distance = scene(x, y), n = mapping.near_plane, f = mapping.far_plane;
        double depth = f / (f - n) * (1 - n / distance);
        if (mapping.reversed) depth = 1 - depth;
        // The sky gets the cleared value as it is, without the viewport's range. Through the
        // formula, a distance of 1e30 would come out slightly beyond the far plane.
        depths.push_back(distance == kSky ? mapping.cleared
                                          : float(mapping.depth_min + depth * (mapping.depth_max - mapping.depth_min)));
      }
    }
    view.depth_min = mapping.depth_min;
    view.depth_max = mapping.depth_max;
    TextureDesc desc;
    desc.Name = "depth";
    desc.Width = kWidth;
    desc.Height = kHeight;
    desc.Format = TEX_FORMAT_R32_FLOAT;
    desc.BindFlags = BIND_SHADER_RESOURCE;
    TextureSubResData level;
    level.pData = depths.data();
    level.Stride = kWidth * sizeof(float);
    const TextureData data{&level, 1};
    view.depth = device->CreateTexture(desc, &data)->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  }
  void Paint(const std::function<Pixel(uint32_t x, uint32_t y)>& color) {
    std::vector<Pixel> pixels;
    for (uint32_t y = 0; y < kHeight; ++y) {
      for (uint32_t x = 0; x < kWidth; ++x) pixels.push_back(color(x, y));
    }
    picture = Target(kWidth, kHeight);
    const TextureSubResData data{.pData = pixels.data(), .Stride = kWidth * sizeof(Pixel)};
    context->UpdateTexture(picture, 0, 0, {.MaxX = kWidth, .MaxY = kHeight}, data,
                           RESOURCE_STATE_TRANSITION_MODE_TRANSITION, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    view.color = picture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    view.color_target = picture->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET);
  }
  std::vector<Pixel> Apply(const AmbientOcclusion::Moment& moment = {}) {
    occlusion.Apply(context, *targets, view, moment);
    // Taking the count also resets it: tests that apply several times after one Start still expect
    // one each time.
    EXPECT_EQ(occlusion.TakeApplications(), 1u);
    return Read(picture);
  }

  AmbientOcclusion occlusion;
  std::shared_ptr<AmbientOcclusion::Targets> targets;
  ViewSurfaces view;
  RefPtr<ITexture> picture;
};

// The odd alpha shows whether the effect leaves that channel alone.
constexpr Pixel kGrey{100, 100, 100, 77};
Pixel Grey(uint32_t, uint32_t) { return kGrey; }

size_t At(uint32_t x, uint32_t y) { return size_t(y) * kWidth + x; }

// A flipped axis would make the surface hide itself.
TEST_F(AmbientOcclusionTest, LeavesAPlaneAsItIsHoweverItTilts) {
  Start({});
  for (const auto& [x, y] : {std::pair{0.0, 0.0}, {0.7, 0.0}, {-0.7, 0.0}, {0.0, 1.0}, {0.0, -1.0}}) {
    See(Plane(x, y));
    Paint(Grey);
    const std::vector<Pixel> drawn = Apply();
    const auto [darkest, brightest] =
        std::minmax_element(drawn.begin(), drawn.end(), [](const Pixel& a, const Pixel& b) { return a.r < b.r; });
    // The plus turns the byte into an int, so that a failure prints a number and not a character.
    EXPECT_GE(+darkest->r, 95) << x << ' ' << y;
    EXPECT_LE(+brightest->r, 100);
  }
}

// The box's front covers columns 53 to 107 and rows 27 to 62; its lower edge touches the floor.
TEST_F(AmbientOcclusionTest, DarkensWhereABoxTouchesTheFloorAndNothingElse) {
  // In the last mapping the two reversals cancel out: 1 + (1 - d) * (0 - 1) is d again, so the
  // stored depths run as in the first although projection and viewport are both reversed.
  const DepthMapping mappings[] = {
      {},
      {.far_plane = 20000},                                         // coarse towards the far plane
      {.near_plane = 0.5, .depth_min = 0.25f, .depth_max = 0.75f},  // cleared beyond the viewport's range
      {.reversed = true, .cleared = 0},
      {.reversed = true, .depth_min = 1, .depth_max = 0},
  };
  std::vector<Pixel> full;
  for (const bool half : {false, true}) {
    Start({.half_resolution = half});
    for (const DepthMapping& mapping : mappings) {
      SCOPED_TRACE(testing::Message() << "half " << half << ", far " << mapping.far_plane << ", from "
                                      << mapping.depth_min << " to " << mapping.depth_max);
      See(FloorAndBox, mapping);
      Paint(Grey);
      const std::vector<Pixel> drawn = Apply();
      for (uint32_t x = 56; x < 104; ++x) {
        // Row 62 is the last one of the box, 1.9 below the camera's height. Row 35 lies about 3
        // above the floor and row 75 more than 5 before the box, both beyond the radius of 3.
        ASSERT_LT(+drawn[At(x, 62)].r, 90) << x;  // the contact
        ASSERT_GE(+drawn[At(x, 35)].r, 97) << x;  // the box above it
        ASSERT_GE(+drawn[At(x, 75)].r, 97) << x;  // the floor before it
      }
      int changed_sky = 0;
      for (uint32_t x = 0; x < kWidth; ++x) {
        // Compares whole pixels, alpha included. These rows lie above the box and the floor's far
        // end, so they show only sky.
        for (uint32_t y = 0; y < 26; ++y) changed_sky += !(drawn[At(x, y)] == kGrey);
      }
      EXPECT_EQ(changed_sky, 0);
      // The first picture, at full resolution with the plain mapping, is the measure for the other
      // nine.
      if (full.empty()) full = drawn;
      int different = 0;
      for (size_t i = 0; i < drawn.size(); ++i) different += std::abs(drawn[i].r - full[i].r) > 15;
      EXPECT_LT(different, 60);  // of 14400: along the contact
    }
  }
}

TEST_F(AmbientOcclusionTest, ShowsTheMultiplierForDebugging) {
  const auto blue = [](uint32_t, uint32_t) { return Pixel{0, 0, 100, 77}; };
  std::vector<Pixel> drawn[2];
  for (const bool debug : {false, true}) {
    Start({.debug = debug});
    See(FloorAndBox);
    Paint(blue);
    // The flag serves as the index: 0 holds the picture, 1 the multiplier.
    drawn[debug] = Apply();
  }
  for (const size_t i : {At(80, 62), At(80, 60), At(80, 40), At(5, 5)}) {
    const Pixel &picture = drawn[0][i], &multiplier = drawn[1][i];
    // A multiplier of 204 stands for 0.8 and has to leave 80 of the 100.
    EXPECT_NEAR(picture.b, 100 * multiplier.r / 255.0, 1);
    EXPECT_EQ(picture.r, 0);
    EXPECT_EQ(picture.a, 77);
    EXPECT_EQ(multiplier, (Pixel{multiplier.r, multiplier.r, multiplier.r, 255}));
  }
}

TEST_F(AmbientOcclusionTest, SparesLightInFrontOfASurface) {
  const auto glowing = [](uint32_t x, uint32_t) { return x < 80 ? kGrey : Pixel{180, 180, 180, 77}; };
  const size_t plain = At(70, 62), lit = At(90, 62);  // both on the contact
  for (const bool half : {false, true}) {
    Start({.fade_luminance = 1, .half_resolution = half});
    See(FloorAndBox);
    Paint(Grey);
    occlusion.CopySurfaces(context, *targets, view.color, view.depth, true);
    Paint(glowing);
    // What was solid before keeps the colour that it had.
    occlusion.CopySurfaces(context, *targets, view.color, view.depth, false);
    const std::vector<Pixel> spared = Apply({.surfaces_copied = true});
    EXPECT_LT(+spared[plain].r, 90);
    // Only the 100 that the surface had is darkened, and the 80 of light on top stays whole. If
    // the plain side falls from 100 to 80, the lit side falls from 180 to 160.
    EXPECT_NEAR(180 - spared[lit].r, 100 - spared[plain].r, 6);

    Paint(glowing);
    // Without the copied surfaces the whole 180 is darkened, in that example to 144. The picture
    // is painted anew first because Apply had already darkened it.
    EXPECT_LT(+Apply()[lit].r, spared[lit].r - 8);
  }
}

TEST_F(AmbientOcclusionTest, StaysOffWithoutAQualityOrARadius) {
  using Quality = AmbientOcclusion::Quality;
  EXPECT_EQ(AmbientOcclusion::ParseQuality("ultra"), Quality::kUltra);
  EXPECT_EQ(AmbientOcclusion::ParseQuality(""), Quality::kOff);
  EXPECT_EQ(AmbientOcclusion::ParseQuality("High"), Quality::kOff);
  // Being off counts as success, whereas a quality together with a radius that is not a number is
  // refused.
  EXPECT_TRUE(occlusion.Initialize(device, {}));
  EXPECT_FALSE(occlusion.Initialize(device, {.quality = Quality::kLow, .radius = std::nanf("")}));
  Start({.denoise_passes = 4});
  EXPECT_TRUE(targets->blur_2);
  EXPECT_EQ(occlusion.TargetsFor(kWidth, kHeight), targets);
  // The test still holds the old targets, so new ones cannot have the same address by chance.
  EXPECT_NE(occlusion.TargetsFor(kWidth + 1, kHeight), targets);
}

}  // namespace
}  // namespace velt_renderer
