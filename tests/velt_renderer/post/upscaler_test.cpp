/*
 * Drives Upscaler with a runtime that copies, so that what it prepares and when it evaluates can
 * be checked by pixel values. The first test moves a camera through a known depth picture and
 * compares the motion vectors with ones worked out here by matrices. The second follows red values
 * through evaluation that runs a frame late. The last has no runtime and reads the log.
 */
#include "velt_renderer/post/upscaler.h"

#include <cmath>
#include <cstring>

#include "copying_upscaler.h"
#include "kit_test.h"
#include "tests/support/log_lines.h"

namespace velt_renderer {
namespace {

constexpr uint32_t kWidth = 32, kHeight = 16;
constexpr double kNear = 0.5, kFar = 100, kZoomX = 1, kZoomY = 2;

// Rows times a column vector, with w being the distance. Depth is kRatio * (z - kNear) / z, so 0
// at the near plane and 1 at the far one.
Matrix4 Projection() {
  constexpr double kRatio = kFar / (kFar - kNear);
  return {kZoomX, 0, 0, 0, 0, kZoomY, 0, 0, 0, 0, kRatio, -kNear * kRatio, 0, 0, 1, 0};
}
// A turn about the vertical axis, then a shift along the camera's own axes; `x` and `z` are
// therefore not its place in the world.
struct Camera {
  double turn, x, z;
  Matrix4 View() const {  // from the world's space
    const double c = std::cos(turn), s = std::sin(turn);
    return {c, 0, s, x, 0, 1, 0, 0, -s, 0, c, z, 0, 0, 0, 1};
  }
};
// Undoes the projection's depth: 0 gives 0.5, 0.9 gives 4.78, 1 gives 100.
double DistanceAt(double depth) { return kNear * kFar / (kFar - depth * (kFar - kNear)); }
float DepthAt(uint32_t row) { return 0.90f + 0.006f * float(row); }

class UpscalerTest : public KitTest {
 protected:
  UpscalerTest() { SetSuperResolutionRuntime(CreateCopyingUpscalers); }
  // The runtime is set for the whole program, so it has to be taken back after each test.
  ~UpscalerTest() override { SetSuperResolutionRuntime(nullptr); }

  // Depth grows from row to row, as stored from `first` at the near plane to `last` at the far one.
  RefPtr<ITexture> Depth(float first = 0, float last = 1) {
    std::vector<float> values;
    for (uint32_t i = 0; i < kWidth * kHeight; ++i) values.push_back(first + (last - first) * DepthAt(i / kWidth));
    const RefPtr<ITexture> texture = Target(kWidth, kHeight, TEX_FORMAT_R32_FLOAT);
    TextureSubResData data;
    data.pData = values.data();
    data.Stride = kWidth * sizeof(float);
    context->UpdateTexture(texture, 0, 0, {.MaxX = kWidth, .MaxY = kHeight}, data,
                           RESOURCE_STATE_TRANSITION_MODE_TRANSITION, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    return texture;
  }

  Upscaler::Inputs Inputs(const RefPtr<ITexture>& color, const RefPtr<ITexture>& depth,
                          const RefPtr<ITexture>& output) {
    Upscaler::Inputs inputs;
    inputs.color = color;
    inputs.depth = depth;
    inputs.depth_view = depth->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    inputs.output = output;
    return inputs;
  }

  template <typename Value>
  std::vector<Value> ReadValues(ITexture* texture) {
    const std::vector<uint8_t> bytes = ReadBytes(texture);
    std::vector<Value> values(bytes.size() / sizeof(Value));
    std::memcpy(values.data(), bytes.data(), bytes.size());
    return values;
  }
};

// Where a pixel of this frame was in the last one, by way of the world.
std::pair<double, double> ExpectedMotion(const Camera& now, const Camera& before, double x, double y, double depth) {
  const double distance = DistanceAt(depth);
  const double ndc_x = 2 * x / kWidth - 1, ndc_y = 1 - 2 * y / kHeight;
  // A point held in the first column of a matrix, so that Multiply can serve; its parts are
  // elements 0, 4, 8 and 12.
  const Matrix4 seen = {ndc_x * distance / kZoomX, 0, 0, 0, ndc_y * distance / kZoomY, 0, 0, 0, distance, 0, 0, 0, 1};
  const Matrix4 last = Multiply(Multiply(Projection(), before.View()), Multiply(*InvertMatrix4(now.View()), seen));
  return {(last[0] / last[12] + 1) * kWidth / 2 - x, (1 - last[4] / last[12]) * kHeight / 2 - y};
}

TEST_F(UpscalerTest, TellsWhereEachPixelWas) {
  Upscaler upscaler;
  upscaler.KeepForFrameGeneration();
  ASSERT_TRUE(upscaler.Initialize(device, kWidth, kHeight, {Upscaler::Kind::kDlss, 0}));
  const RefPtr<ITexture> color = Target(kWidth, kHeight), output = Target(kWidth, kHeight);
  // Start, standing still, a step sideways, a turn, a step in depth: each frame adds one kind of
  // motion.
  const Camera cameras[] = {{0, 0, 0}, {0, 0, 0}, {0, 0.4, 0}, {0.05, 0.4, 0}, {0.05, 0.4, -0.5}};
  for (size_t frame = 0; frame < std::size(cameras); ++frame) {
    upscaler.NextJitter();
    // Odd frames store depth the other way round, with 1 at the near plane. The depth handed on
    // must be the same either way.
    const bool is_reversed = frame % 2;
    const RefPtr<ITexture> depth = is_reversed ? Depth(1, 0) : Depth();
    Upscaler::Inputs inputs = Inputs(color, depth, output);
    inputs.depth_near = is_reversed;
    inputs.depth_far = !is_reversed;
    inputs.projection = Multiply(Projection(), cameras[frame].View());
    int drawn_objects = 0;
    inputs.draw_objects = [&](ITextureView*) { ++drawn_objects; };
    ASSERT_TRUE(upscaler.Apply(context, inputs));
    const TemporalView& view = upscaler.frame_generation_view();
    EXPECT_EQ(view.reset, frame == 0);
    // With no last frame there is no motion to draw, so the first frame must not call back; the
    // others do so once.
    EXPECT_EQ(drawn_objects, frame != 0);

    const std::vector<float> depths = ReadValues<float>(view.depth);
    const std::vector<_Float16> motion = ReadValues<_Float16>(view.motion);
    const Camera& before = cameras[frame == 0 ? 0 : frame - 1];
    // 37 is 5 more than the width, so the samples move across the columns as they go down the
    // rows.
    for (uint32_t pixel = 0; pixel < kWidth * kHeight; pixel += 37) {
      const uint32_t x = pixel % kWidth, y = pixel / kWidth;
      // The jitter is taken off the pixel's centre, as the picture was drawn shifted by it.
      const auto [right, down] =
          ExpectedMotion(cameras[frame], before, x + 0.5 - view.jitter_x, y + 0.5 - view.jitter_y, DepthAt(y));
      EXPECT_NEAR(depths[pixel], DepthAt(y), 1e-6);
      // Half floats grow coarser with their size, so the limit grows with the motion.
      EXPECT_NEAR(float(motion[2 * pixel]), right, 0.01 + std::abs(right) / 500) << frame << " at " << x << ", " << y;
      EXPECT_NEAR(float(motion[2 * pixel + 1]), down, 0.01 + std::abs(down) / 500) << frame << " at " << x << ", " << y;
    }
  }
}

TEST_F(UpscalerTest, MayWorkAFrameLate) {
  Upscaler upscaler;
  ASSERT_TRUE(upscaler.Initialize(device, kWidth, kHeight, {Upscaler::Kind::kDlss, 3}));
  ASSERT_EQ(upscaler.render_width(), kWidth / 2);
  upscaler.EvaluateLate();
  const RefPtr<ITexture> depth = Target(kWidth / 2, kHeight / 2, TEX_FORMAT_R32_FLOAT),
                         output = Target(kWidth, kHeight);
  const auto show = [&](uint8_t red) {
    const RefPtr<ITexture> color =
        Texture(kWidth / 2, kHeight / 2, std::vector<Pixel>(kWidth * kHeight / 4, Pixel{red, 0, 0, 255}));
    Upscaler::Inputs inputs = Inputs(color, depth, output);
    inputs.camera_motion = Matrix4{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    EXPECT_TRUE(upscaler.Apply(context, inputs));
    // Read before the flush: what a late evaluation shows is still the last frame's result, and
    // the flush then puts this frame's into the output for the next call.
    const uint8_t shown = Read(output)[0].r;
    upscaler.FlushLateEvaluation(context);
    upscaler.NextJitter();
    return shown;
  };
  EXPECT_EQ(show(10), 10);  // there is nothing to show before it
  EXPECT_EQ(show(20), 10);
  upscaler.RestartHistory();  // is no gap
  EXPECT_EQ(show(30), 20);
  // A second NextJitter without an Apply between makes a gap. The waiting 30 is then too old to
  // show, and 40 is evaluated at once.
  upscaler.NextJitter();  // a frame without the view
  EXPECT_EQ(show(40), 40);
  const Upscaler::Counts counts = upscaler.TakeCounts();
  EXPECT_EQ(counts.late, 2u);
  EXPECT_EQ(counts.at_once, 1u);
  // The first frame, the requested restart and the gap.
  EXPECT_EQ(counts.restarts, 3u);
  EXPECT_EQ(counts.requested_restarts, 1u);
}

TEST_F(UpscalerTest, SaysWhyThereIsNone) {
  SetSuperResolutionRuntime(nullptr);
  LogLines log;
  Upscaler upscaler;
  EXPECT_FALSE(upscaler.Initialize(device, kWidth, kHeight, {Upscaler::Kind::kDlss, 0}));
  EXPECT_EQ(log.Matching("DLSS: not available on this GPU or driver (0 other upscalers)").size(), 1u);
  // Empty, either case and a single letter are accepted without a word; the two after them are
  // each reported once.
  for (const char* model : {"", "TRANSFORMER", "cnn", "k"}) upscaler.SetDlssModel(model, false);
  EXPECT_TRUE(log.Matching("is not one").empty());
  for (const char* model : {"1", "xyz"}) upscaler.SetDlssModel(model, false);
  EXPECT_EQ(log.Matching("is not one: Transformer, NVIDIA's default").size(), 2u);
}

}  // namespace
}  // namespace velt_renderer
