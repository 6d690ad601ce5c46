/*
 * Runs Fsr and FrameGeneration against the noting runtime and checks two things: what they told
 * it, by the descriptors in Notes(), and what came out, by reading pixels back. The fixture
 * supplies depth, motion, jitter and camera as one TemporalView, plus plain green pictures as
 * colour. The tests steer the runtime through `answer` and `refuses_contexts` to see how the
 * classes bear failure. For generated frames the order matters: Prepare, Generate, then Advance,
 * once for each frame of the game.
 */
#include <thread>

#include "fidelityfx_notes.h"
#include "kit_test.h"
#include "velt_renderer/post/frame_generation.h"
#include "velt_renderer/post/fsr.h"

namespace velt_renderer {
namespace {

class FidelityFxTest : public KitTest {
 protected:
  FidelityFxTest() {
    // The notes belong to the library and outlive a test, so an `answer` or refusal set by one
    // test would otherwise reach the next.
    Notes() = {};
    view.depth = Target(64, 36, TEX_FORMAT_R32_FLOAT);
    view.motion = Target(64, 36, TEX_FORMAT_RG16_FLOAT);
    view.jitter_x = 0.25f;
    view.jitter_y = -0.5f;
    // The third number must arrive as the vertical field of view.
    view.camera = {0.5f, 300, 0.75f};
    for (ITexture* texture : {view.depth.Get(), view.motion.Get()}) SetTarget(texture);
  }
  RefPtr<ITexture> Picture(uint32_t width, uint32_t height, TEXTURE_FORMAT format = TEX_FORMAT_RGBA8_UNORM) {
    const RefPtr<ITexture> picture = Target(width, height, format);
    // 0.4 of 255 is 102, the green that the tests look for.
    SetTarget(picture, {0, 0.4f, 0, 1});
    return picture;
  }
  // Unordered access lets a compute shader write the picture.
  RefPtr<ITexture> Output(TEXTURE_FORMAT format = TEX_FORMAT_RGBA8_UNORM, uint32_t width = 128) {
    return Target(width, 72, format, BIND_UNORDERED_ACCESS | BIND_SHADER_RESOURCE);
  }
  TemporalView view;
};

TEST(FsrTest, GivesSizesAndJitterByQuality) {
  using Size = std::pair<uint32_t, uint32_t>;
  // The sides are divided by 1, 1.5, 1.7, 2 and 3, and fractions are dropped: 1920 / 1.7 = 1129.4
  // gives 1129.
  constexpr Size kSizes[] = {{1920, 1080}, {1280, 720}, {1129, 635}, {960, 540}, {640, 360}};
  for (int quality = 0; quality < 5; ++quality) EXPECT_EQ(Fsr::RenderSize(1920, 1080, quality), kSizes[quality]);
  // A quality past the five above must still give a size of at least one pixel.
  EXPECT_EQ(Fsr::RenderSize(2, 2, 9), Size(1, 1));
  // Eight phases times the square of the enlargement: 8 * 1.5 * 1.5 = 18.
  EXPECT_EQ(Fsr::JitterPhaseCount(1280, 1920), 18u);
  EXPECT_EQ(Fsr::JitterPhaseCount(1920, 1920), 8u);
}

TEST_F(FidelityFxTest, UpscalesWithAContextForEachSizeAndKindOfColour) {
  Fsr fsr;
  ASSERT_TRUE(fsr.Load(device));
  const RefPtr<ITexture> hdr = Picture(64, 36, TEX_FORMAT_RGBA16_FLOAT), ldr = Picture(64, 36);
  const RefPtr<ITexture> output = Output(), larger = Output(TEX_FORMAT_RGBA8_UNORM, 160);
  EXPECT_TRUE(fsr.Dispatch(context, hdr, view, output));
  EXPECT_TRUE(fsr.Dispatch(context, hdr, view, output));
  EXPECT_TRUE(fsr.Dispatch(context, ldr, view, output));
  // Longer than the 100 ms that the fourth dispatch is expected to report, which shows that the
  // time is capped.
  std::this_thread::sleep_for(std::chrono::milliseconds(120));
  EXPECT_TRUE(fsr.Dispatch(context, ldr, view, output));
  EXPECT_TRUE(fsr.Dispatch(context, ldr, view, larger));
  // Column 100 of the top row lies beyond the source's 64 columns, so the picture must have been
  // enlarged.
  EXPECT_EQ(Read(output)[100], (Pixel{0, 102, 0, 255}));
  EXPECT_EQ(Read(larger)[100], (Pixel{0, 102, 0, 255}));

  const struct {
    bool reset;
    float milliseconds;  // 0: whatever passed
    // One row for each dispatch. A new context, in rows 0, 2 and 4, resets the history and reports
    // 16.7 ms, as there is no earlier frame to measure from.
    uint32_t flags;
  } expected[] = {{true, 16.7f, 0}, {false, 0, 0}, {true, 16.7f, 2}, {false, 100, 2}, {true, 16.7f, 2}};
  ASSERT_EQ(Notes().upscales.size(), std::size(expected));
  for (size_t i = 0; i < std::size(expected); ++i) {
    const ffxDispatchDescUpscale& noted = Notes().upscales[i];
    EXPECT_EQ(noted.reset, expected[i].reset) << i;
    // Where 0 is expected the value is compared with itself, which leaves the limit below as its
    // check.
    EXPECT_FLOAT_EQ(noted.frameTimeDelta, expected[i].milliseconds ? expected[i].milliseconds : noted.frameTimeDelta);
    EXPECT_GE(noted.frameTimeDelta, 1);
    EXPECT_EQ(noted.flags, expected[i].flags) << i;
  }
  const ffxDispatchDescUpscale& noted = Notes().upscales[0];
  EXPECT_EQ(noted.renderSize, (FfxApiDimensions2D{64, 36}));
  EXPECT_EQ(noted.upscaleSize, (FfxApiDimensions2D{128, 72}));
  EXPECT_FLOAT_EQ(noted.jitterOffset.y, -0.5f);
  EXPECT_FLOAT_EQ(noted.cameraFovAngleVertical, 0.75f);
  EXPECT_EQ(noted.depth.description.format, 28u);
  EXPECT_EQ(noted.motionVectors.description.format, 18u);

  ASSERT_EQ(Notes().upscalers.size(), 3u);
  EXPECT_EQ(Notes().upscalers[0].flags, 0x21u);
  EXPECT_EQ(Notes().upscalers[1].flags, 0x100u);
  EXPECT_EQ(Notes().upscalers[2].maxUpscaleSize.width, 160u);
  // The change of colour format and the change of size each replaced a context; the third still
  // lives.
  EXPECT_EQ(Notes().destroyed, 2);
}

TEST_F(FidelityFxTest, RefusesWhatTheUpscalerCannotTake) {
  Fsr fsr;
  const RefPtr<ITexture> color = Picture(64, 36), output = Output();
  EXPECT_FALSE(fsr.Dispatch(context, color, view, output));  // not loaded
  ASSERT_TRUE(fsr.Load(device));
  EXPECT_FALSE(fsr.Dispatch(context, color, {}, output));
  EXPECT_FALSE(fsr.Dispatch(context, color, view, Picture(128, 72, TEX_FORMAT_R8_UNORM)));
  // None of the three refusals above may get as far as creating a context.
  EXPECT_TRUE(Notes().upscalers.empty());
  // Here the context is made, and it is the runtime's failed dispatch that must come back as
  // false.
  Notes().answer = 3;
  EXPECT_FALSE(fsr.Dispatch(context, color, view, output));
}

class FrameGenerationTest : public FidelityFxTest {
 protected:
  FrameGenerationTest() { EXPECT_TRUE(generation.Load(device)); }

  // One of the game's frames. True when a generated one comes before it.
  bool Frame(bool has_view = true, uint32_t width = 128) {
    if (has_view) generation.Prepare(context, view, 128, 72);
    const bool generated = generation.Generate(context, Picture(width, 72), nullptr, {4, 0, 120, 72});
    // Moves on to the next frame number. It must come after both calls above, which have to share
    // one.
    generation.Advance();
    return generated;
  }
  FrameGeneration generation;
};

TEST_F(FrameGenerationTest, GivesEachFrameOneNumberInAllCalls) {
  // The runtime is asked to generate here too, but with a reset, and the result isn't shown. That
  // is why there are three generations below but only two counted as generated.
  EXPECT_FALSE(Frame());  // has none before it
  EXPECT_TRUE(Frame());
  EXPECT_TRUE(Frame());
  ASSERT_EQ(Notes().generations.size(), 3u);
  for (uint64_t i = 0; i < 3; ++i) {
    EXPECT_EQ(Notes().prepares[i].frameID, i);
    EXPECT_EQ(Notes().configurations[i].frameID, i);
    EXPECT_EQ(Notes().generations[i].frameID, i);
    EXPECT_EQ(Notes().generations[i].reset, i == 0);
  }
  EXPECT_EQ(Notes().configurations[0].HUDLessColor.resource, nullptr);
  EXPECT_EQ(Notes().generations[0].generationRect, (FfxApiRect2D{4, 0, 120, 72}));
  const std::vector<Pixel> frame = Read(generation.frame()->GetTexture());
  // Column 4 lies in the runtime's magenta bar of 8 columns, column 60 in the game's own picture.
  EXPECT_EQ(frame[4], (Pixel{255, 0, 255, 255}));
  EXPECT_EQ(frame[60], (Pixel{0, 102, 0, 255}));
  const FrameGeneration::Counts counts = generation.TakeCounts();
  EXPECT_EQ(counts.generated, 2u);
  EXPECT_EQ(counts.skipped, 1u);
}

// A frame without a generated one before it. Where the runtime has not seen it, the next frame starts again, too.
TEST_F(FrameGenerationTest, StartsAgainAfterAGap) {
  const struct {
    const char* name;
    // `is_seen` says that the runtime got the frame in full, so the one after it can be generated
    // at once.
    bool is_seen, has_view;
    uint32_t width;
    bool reset;
    uint32_t answer;
  } gaps[] = {
      {"no 3D view", false, false, 128, false, 0},
      {"another size than the window's", false, true, 100, false, 0},
      {"the runtime fails", false, true, 128, false, 7},
      {"the game's history starts again", true, true, 128, true, 0},
  };
  Frame();
  EXPECT_TRUE(Frame());
  for (const auto& gap : gaps) {
    SCOPED_TRACE(gap.name);
    // Empties the counts, so that each gap is counted by itself. Every round ends with a generated
    // frame, which gives the next gap a running history to break.
    generation.TakeCounts();
    view.reset = gap.reset;
    Notes().answer = gap.answer;
    EXPECT_FALSE(Frame(gap.has_view, gap.width));
    view.reset = false;
    Notes().answer = 0;
    EXPECT_EQ(Frame(), gap.is_seen);
    EXPECT_TRUE(Frame());
    // When seen, the gap alone is skipped; otherwise the frame after it is as well, as that one
    // starts the history anew.
    EXPECT_EQ(generation.TakeCounts().skipped, gap.is_seen ? 1u : 2u);
  }
}

TEST_F(FrameGenerationTest, AsksOnceForAContextThatIsRefused) {
  Frame();
  // Another depth size calls for another context, and this is the one that gets refused.
  view.depth = Target(32, 18, TEX_FORMAT_R32_FLOAT);
  SetTarget(view.depth);
  Notes().refuses_contexts = true;
  for (int frame = 0; frame < 3; ++frame) EXPECT_FALSE(Frame());
  EXPECT_EQ(Notes().refused, 1);
  Notes().refuses_contexts = false;
  view.depth = Target(64, 36, TEX_FORMAT_R32_FLOAT);  // another size is asked for again
  SetTarget(view.depth);
  EXPECT_FALSE(Frame());
  EXPECT_TRUE(Frame());
}

}  // namespace
}  // namespace velt_renderer
