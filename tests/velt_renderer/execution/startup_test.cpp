// How the renderer starts beside GPU plugins that can do more or less, and shows frames at their swaps.
#include "velt_renderer/execution/startup.h"

#include <gtest/gtest.h>
#include <windows.h>

#include "rex/cvar.h"
#include "rex/ui/app_context.h"
#include "tests/support/log_lines.h"
#include "tests/velt_renderer/capture/guest_device.h"
#include "tests/velt_renderer/execution/graphics_system.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {
namespace {

class StartupTest : public testing::Test {
 protected:
  // A real window is opened because the renderer is started on it. Both flags are set for each
  // test: the cases that name a lacking ability assume that the renderer and presenting with swaps
  // were asked for.
  void SetUp() override {
    ASSERT_TRUE(context.Initialize());
    window = rex::ui::Window::Create(context, "startup test");
    ASSERT_TRUE(window && window->Open());
    for (const char* flag : {"velt_renderer", "velt_renderer_present_with_swaps"})
      rex::cvar::SetFlagByName(flag, "true");
  }

  rex::ui::SDLWindowedAppContext context;
  std::unique_ptr<rex::ui::Window> window;
  GraphicsSystem graphics;
  LogLines log;
};

TEST_F(StartupTest, SaysWhatThePluginLacksAndDoesWithoutIt) {
  // Static, so that it outlives whatever keeps a pointer to it; the startup data holds the profile
  // by address.
  static const Profile profile = GuestDevice::MakeProfile();
  const struct {
    // A pointer to the member to turn off, or null for a plugin that can do everything.
    bool GraphicsSystem::*lacks;
    const char* line;
    const char* outcome;
  } cases[] = {
      {&GraphicsSystem::stops_drawing, "the graphics system cannot turn host rendering off", "the Xenos path draws"},
      {&GraphicsSystem::answers_queries, "occlusion queries not measured (SDK patch 0003",
       "executes their swaps (D86)"},
      {&GraphicsSystem::has_gate, "no signal gate (SDK patch 0006 missing)",
       "runs on the game's render thread; frames"},
      {&GraphicsSystem::counts_swaps, "does not count the guest's swaps (SDK patch 0008",
       "(D142); frames are shown when the game calls Present"},
      {&GraphicsSystem::has_precise_gate, "renderer on", "on a thread of its own (D71); frames are shown"},
      {nullptr, "renderer on", "waiting for what came before each (D142)"},
  };
  for (const auto& test : cases) {
    // Gives back all abilities and sets presenter_requests to 0, so the count below belongs to
    // this case alone.
    graphics = {};
    if (test.lacks) graphics.*test.lacks = false;
    log.Clear();
    // Only a plugin that goes on drawing itself makes Start fail. Each other lack still starts the
    // renderer, with a lesser way of working that the outcome line names.
    EXPECT_EQ(Start(profile, &graphics, window.get(), {}), graphics.stops_drawing) << test.line;
    EXPECT_EQ(log.Matching(test.line).size(), 1u) << test.line;
    EXPECT_EQ(log.Matching(test.outcome).size(), 1u) << test.outcome;
    EXPECT_EQ(graphics.presenter_requests, graphics.stops_drawing ? 0 : 1) << "the window goes back to the plugin";
    if (graphics.stops_drawing) {
      // Only a successful Start is paired with Stop, which must come before the next case starts
      // the renderer again.
      EXPECT_TRUE(Stop());
    }
  }
}

// It may have been started minimised: the game keeps its own shape until the program ends.
TEST_F(StartupTest, DoesNotFitTheGameToAWindowWithoutSize) {
  // Not const as in the other tests: the cameras and the output size are set so that a window with
  // a size could change the scale.
  static Profile profile = GuestDevice::MakeProfile();
  profile.cameras_widen = true;
  profile.output_width = 1280;
  profile.output_height = 720;
  // Must come before Start, which chooses the scale from the window's size. The scale then has to
  // be the default one.
  ShowWindow(static_cast<HWND>(window->native_handle()), SW_MINIMIZE);
  ASSERT_TRUE(Start(profile, &graphics, window.get(), {}));
  EXPECT_EQ(objects->startup.render_scale, Scale());
  EXPECT_TRUE(Stop());
}

TEST_F(StartupTest, ShowsTheNewestFrameWhoseSwapHasCome) {
  static const Profile profile = GuestDevice::MakeProfile();
  RendererObjects renderer;
  renderer.startup.profile = &profile;
  renderer.startup.window = window.get();
  renderer.startup.present_with_swaps = true;
  // The renderer is put together by hand, without Start, so no other thread shows frames
  // meanwhile. The device comes first since the blitter is initialised with its render device.
  ASSERT_TRUE(renderer.device.Create(window->native_handle(), false, 0));
  ASSERT_TRUE(renderer.blitter.Initialize(renderer.device.render_device));
  Presenter& presenter = renderer.presenter;
  const auto present = [&](uint64_t swap) {
    Command command;
    command.kind = CommandKind::kPresent;
    command.swap_number = swap;
    presenter.ExecutePresent(command);
  };

  Presenter::SwapCounters counters;
  uint64_t swap = 0;
  // The first round has swap = 10: frames 11 and 12 wait, swap 12 comes, and frame 13 is added.
  // Frame 12 is shown at its swap, 11 is overtaken by it, and 13 stays waiting. A round in which a
  // frame timed out is repeated with numbers 10 higher, until swap reaches 1000.
  do {  // until the machine is quick enough: a frame waits for its swap no longer than 100 ms
    presenter.OnSwapExecuted(swap += 10);
    // Shows what an earlier round left waiting, as its swap is now past. Taking the counters
    // afterwards throws that frame out of this round's count.
    presenter.PresentDue(false, false);
    presenter.TakeSwapCounters();
    present(swap + 1);
    present(swap + 2);
    presenter.OnSwapExecuted(swap + 2);
    present(swap + 3);
    counters = presenter.TakeSwapCounters();
  } while (counters.timed_out != 0 && swap < 1000);
  EXPECT_EQ(counters.at_their_swap, 1u);
  EXPECT_EQ(counters.overtaken, 1u);
  EXPECT_TRUE(presenter.HasWaitingFrames());
  // The swap of the frame still waiting, so PresentDue shows it and nothing is left. The count is
  // 1 and not 2 because taking the counters also resets them.
  presenter.OnSwapExecuted(swap + 3);
  presenter.PresentDue(false, false);
  EXPECT_EQ(presenter.TakeSwapCounters().at_their_swap, 1u);
  EXPECT_FALSE(presenter.HasWaitingFrames());
  // The GPU may still be working on the last frame, and the renderer's objects are destroyed at
  // the end of this scope.
  renderer.device.context->WaitForIdle();
}

}  // namespace
}  // namespace velt_renderer::renderer
