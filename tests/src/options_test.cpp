/*
 * Checks the settings that LoadLauncherOptions derives from others: the refresh rate, the backend,
 * the render scale and the letterbox. Each case sets the flags by name, lets the function work
 * with a given display rate and reads the results back as text.
 */
#include "src/options.h"

#include <gtest/gtest.h>

#include <map>

#include "rex/cvar.h"
#include "rex/flag.h"
#include "tests/support/temporary_folder.h"

namespace {

using rex::cvar::GetFlagByName;

// Of parts of the program that are not linked here.
std::atomic<int32_t> frame_rate{60};
std::atomic<bool> ultrawide{false}, renderer{false}, noise_moves{false};
rex::cvar::TextFlag backend("any");
// The options are set by name, so these flags have to be registered here for the names to exist.
// Each one refers to a variable above.
const rex::cvar::FlagRegistrar flags[] = {
    rex::cvar::FlagRegistrar(rex::cvar::Describe("quor_frame_rate", "", "", frame_rate)),
    rex::cvar::FlagRegistrar(rex::cvar::Describe("quor_ultrawide", "", "", ultrawide)),
    rex::cvar::FlagRegistrar(rex::cvar::Describe("velt_renderer", "", "", renderer)),
    rex::cvar::FlagRegistrar(rex::cvar::Describe("velt_renderer_ao_noise_moves", "", "", noise_moves)),
    rex::cvar::FlagRegistrar(rex::cvar::Describe("gpu_backend", "", "", backend)),
};

using Flags = std::map<std::string, std::string>;

}  // namespace

TEST(LauncherOptions, DeriveWhatFollowsFromThePlayersChoices) {
  // Flags belong to the whole process and keep what an earlier case derived, so every case begins
  // by setting all of these again.
  const Flags start{{"quor_frame_rate", "60"},
                    {"vblank_follows_display", "false"},
                    {"video_mode_refresh_rate", "60"},
                    {"velt_renderer_ao_noise_moves", "false"},
                    {"velt_renderer", "false"},
                    {"gpu_backend", "any"},
                    {"draw_resolution_scale_x", "1"},
                    {"draw_resolution_scale_y", "1"},
                    {"quor_xenos_render_scale", "false"},
                    {"quor_ultrawide", "false"},
                    {"present_letterbox", "true"}};
  // A chosen rate near the display's is replaced by one 0.25 percent below the display's: 143.856
  // * 0.9975 = 143.496360. At 165 Hz the choice of 144 stays, as it does with V-Sync, and the
  // console's 60 stays even on a display of 59.9. The scale returns to 1 unless the renderer draws
  // or scaling is asked for, and the letterbox goes only when the plugin draws ultrawide.
  const struct {
    const char* what;
    Flags chosen;
    // 0 means that the rate is unknown, and the chosen rate then stays as it is.
    double display;  // Hz
    Flags expected;
  } cases[] = {
      {"the console's rate",
       {},
       59.9,
       {{"video_mode_refresh_rate", "60.000000"}, {"velt_renderer_ao_noise_moves", "false"}}},
      {"near the display's",
       {{"quor_frame_rate", "144"}},
       143.856,
       {{"video_mode_refresh_rate", "143.496360"}, {"velt_renderer_ao_noise_moves", "true"}}},
      {"far from the display's", {{"quor_frame_rate", "144"}}, 165, {{"video_mode_refresh_rate", "144.000000"}}},
      {"unknown display", {{"quor_frame_rate", "144"}}, 0, {{"video_mode_refresh_rate", "144.000000"}}},
      {"with V-Sync",
       {{"quor_frame_rate", "120"}, {"vblank_follows_display", "true"}},
       119.9,
       {{"video_mode_refresh_rate", "120.000000"}}},
      {"the renderer draws",
       {{"velt_renderer", "true"},
        {"gpu_backend", "d3d12"},
        {"draw_resolution_scale_x", "2"},
        {"quor_ultrawide", "true"}},
       60,
       {{"gpu_backend", "vulkan"}, {"draw_resolution_scale_x", "2"}, {"present_letterbox", "true"}}},
      {"the plugin draws",
       {{"draw_resolution_scale_x", "2"}, {"quor_ultrawide", "true"}},
       60,
       {{"gpu_backend", "any"}, {"draw_resolution_scale_x", "1"}, {"present_letterbox", "false"}}},
      {"scaled on purpose",
       {{"draw_resolution_scale_y", "3"}, {"quor_xenos_render_scale", "true"}},
       60,
       {{"draw_resolution_scale_y", "3"}, {"present_letterbox", "true"}}},
  };
  TemporaryFolder folder;
  for (const auto& test : cases) {
    // The order matters: the case's own choices have to overwrite the starting values.
    for (const Flags& flags : {start, test.chosen}) {
      for (const auto& [name, text] : flags) ASSERT_TRUE(rex::cvar::SetFlagByName(name, text)) << name;
    }
    // The display rate comes from the callback, so the result doesn't depend on the screen of the
    // machine that runs the test.
    quor::LoadLauncherOptions(folder / "quor_options.toml", "kernel32.dll", [&](int32_t) { return test.display; });
    // Only the flags named in the case are compared. The others may change unnoticed.
    for (const auto& [name, text] : test.expected) EXPECT_EQ(GetFlagByName(name), text) << test.what << ": " << name;
  }
}
