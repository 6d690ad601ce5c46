/*
 * Draws a small picture through DisplayGamma and compares the pixels with the power curves the
 * ramp was built from. SetRamp writes the same three curves into both forms of the ramp,
 * RampSource hands them out, and the fixture draws either straight into a window or by way of a
 * texture that is then copied. Both ways must agree with each other and with the curves. The
 * second test covers the refusals that leave the caller to show the picture without gamma.
 */
#include "velt_renderer/post/display_gamma.h"

#include <cmath>

#include "kit_test.h"

namespace velt_renderer {
namespace {

// A graphics system that knows only a ramp.
class RampSource final : public rex::system::IGraphicsSystem {
 public:
  rex::system::DisplayGammaRamp ramp{};
  bool has_ramp = true;

  // Copies the ramp out and says true; without a ramp it says false and leaves `out` as it was.
  bool GetDisplayGammaRamp(rex::system::DisplayGammaRamp* out) override {
    return has_ramp ? (*out = ramp, true) : false;
  }
  uint32_t Setup(rex::ui::WindowedAppContext*) override { return 0; }
  rex::ui::Presenter* GetPresenter() override { return nullptr; }
  rex::system::GraphicsProvider* GetProvider() override { return nullptr; }
  void InitializeShaderStorage(const std::filesystem::path&, uint32_t, bool) override {}
  bool SetHostRendering(bool) override { return false; }
  bool SetOcclusionQueryCallback(OcclusionQueryCallback, void*) override { return false; }
  bool SetSignalGate(SignalGate, void*) override { return false; }
  bool SetPreciseSignalGate(SignalCount, PreciseSignalGate, void*) override { return false; }
  bool SetDrawObserver(DrawObserver, void*) override { return false; }
  bool EnableSwapCounting(uint64_t*, uint64_t*) override { return false; }
  void SetSwapCallback(SwapCallback, void*) override {}
};

// Darker than linear, and each colour in its own way.
void SetRamp(rex::system::DisplayGammaRamp& ramp, double red, double green, double blue) {
  // Rounds to the nearest step by adding a half before the cast cuts off the fraction.
  const auto level = [](double input, double gamma, double scale) {
    return uint32_t(std::pow(input, gamma) * scale + 0.5);
  };
  for (uint32_t i = 0; i < 256; ++i) {
    const double input = i / 255.0;
    // Ten bits a colour: red from bit 20, green from bit 10, blue from bit 0.
    ramp.table[i] = level(input, red, 1023) << 20 | level(input, green, 1023) << 10 | level(input, blue, 1023);
  }
  const double gammas[] = {red, green, blue};
  // A segment spans 8 of 1023 input steps and holds its start in the low half and its rise in the
  // high half. For red with power 2, segment 1 starts at 4 and the next at 16, so it is stored as
  // 4 | 12 << 16. The last one would end at 1024 / 1023, hence the limit to 1.
  for (uint32_t s = 0; s < 128; ++s) {
    for (int c = 0; c < 3; ++c) {
      const uint32_t base = level(s * 8 / 1023.0, gammas[c], 65472);
      const uint32_t next = level(std::min(1.0, (s + 1) * 8 / 1023.0), gammas[c], 65472);
      ramp.pwl[s][c] = base | (next - base) << 16;
    }
  }
  // A new number for each change lets a reader that remembers the last one notice it.
  ++ramp.version;
}

class DisplayGammaTest : public KitTest {
 protected:
  DisplayGammaTest() {
    EXPECT_TRUE(blitter.Initialize(device));
    std::vector<Pixel> pixels;
    // The colours run differently, so that swapped channels would show. Blue wraps at 256: pixel
    // 40 gets 280 - 256 = 24. The alpha of 77 must not reach the window, where the test wants 255.
    for (int i = 0; i < 256; ++i) pixels.push_back({uint8_t(i), uint8_t(255 - i), uint8_t(i * 7), 77});
    picture = Texture(64, 4, pixels);
    SetRamp(source.ramp, 2.0, 1.5, 0.7);
  }
  ~DisplayGammaTest() override {
    gamma = {};
    blitter = {};
    picture = nullptr;
  }
  FrontBuffer Buffer(uint32_t format) {
    return {picture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), 64, 4, format, kIdentitySwizzle};
  }
  std::vector<Pixel> InOnePass(uint32_t format) {
    const RefPtr<ITexture> window = Target(64, 4);
    EXPECT_TRUE(
        gamma.ApplyToWindow(context, blitter, Buffer(format), window->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET)));
    return Read(window);
  }
  std::vector<Pixel> InTwoPasses(uint32_t format) {
    const RefPtr<ITexture> window = Target(64, 4);
    ITextureView* after = gamma.Apply(context, blitter, Buffer(format));
    EXPECT_TRUE(after);
    // Both rectangles are the whole picture, so the copy doesn't scale.
    const BlitRect all{0, 0, 64, 4};
    blitter.Blit(context, after, BlitKind::kColor, all, window->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), all);
    return Read(window);
  }

  RampSource source;
  Blitter blitter;
  DisplayGamma gamma;
  RefPtr<ITexture> picture;
};

TEST_F(DisplayGammaTest, GivesTheGamesRampByEitherWay) {
  ASSERT_TRUE(gamma.Initialize(device, &source));
  for (const uint32_t format : {6u, 7u}) {  // through the table, and through the segments
    SCOPED_TRACE(format);
    const std::vector<Pixel> drawn = InOnePass(format);
    EXPECT_EQ(drawn, InTwoPasses(format));
    for (int i = 0; i < 256; i += 5) {
      // For pixel 50 this wants red 9.8 from 50, green 183.8 from 205, and blue 126.8 from 94,
      // which is 350 wrapped.
      const auto want = [](int value, double power) { return std::pow(value / 255.0, power) * 255; };
      EXPECT_NEAR(drawn[size_t(i)].r, want(i, 2.0), 1.1) << i;
      EXPECT_NEAR(drawn[size_t(i)].g, want(255 - i, 1.5), 1.1) << i;
      EXPECT_NEAR(drawn[size_t(i)].b, want(uint8_t(i * 7), 0.7), 1.1) << i;
      EXPECT_EQ(drawn[size_t(i)].a, 255);
    }
  }
  const std::vector<Pixel> before = InOnePass(6);
  // The ramp changes after Initialize, so a DisplayGamma that kept its first one would draw the
  // same picture again and fail here.
  SetRamp(source.ramp, 1.0, 1.0, 1.0);
  EXPECT_NE(InOnePass(6), before);
}

TEST_F(DisplayGammaTest, SaysWhenThePictureMustBeShownWithoutIt) {
  ASSERT_TRUE(gamma.Initialize(device, &source));
  EXPECT_FALSE(gamma.Apply(context, blitter, {}));
  // A target for which no pipeline can be made.
  const RefPtr<ITexture> depth = Target(64, 4, TEX_FORMAT_D32_FLOAT, BIND_DEPTH_STENCIL);
  EXPECT_FALSE(gamma.ApplyToWindow(context, blitter, Buffer(6), depth->GetDefaultView(TEXTURE_VIEW_DEPTH_STENCIL)));
  EXPECT_FALSE(TakeMessages().empty());

  DisplayGamma without_ramp;
  source.has_ramp = false;
  // After a failed Initialize the object must still take calls and decline them.
  EXPECT_FALSE(without_ramp.Initialize(device, &source));
  const RefPtr<ITexture> window = Target(64, 4);
  EXPECT_FALSE(
      without_ramp.ApplyToWindow(context, blitter, Buffer(6), window->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET)));
}

}  // namespace
}  // namespace velt_renderer
