// The options file as the game program reads it: every flag there takes the value that the launcher means.
#include <gtest/gtest.h>

#include "launcher/options/options_file.h"
#include "rex/flag.h"
#include "tests/support/temporary_folder.h"

namespace {

template <typename T>
struct Flag {
  explicit Flag(const char* name) : registrar(rex::cvar::Describe(name, "Test", "", value)) {}
  std::atomic<T> value{};
  rex::cvar::FlagRegistrar registrar;
};

TEST(OptionsFile, LoadsIntoTheGamesFlags) {
  Flag<double> scale("velt_renderer_resolution_scale"), sharpness("velt_renderer_sharpness"), aspect("velt_renderer_aspect");
  Flag<int32_t> frame_rate("quor_frame_rate"), strum("quor_strum_leniency_ms");
  rex::cvar::TextFlag hit_window;
  const rex::cvar::FlagRegistrar hit_window_flag(rex::cvar::Describe("quor_hit_window", "Test", "", hit_window));

  launcher::Options options;
  static_cast<launcher::StoredOptions&>(options) = launcher::ParseOptions({}, 96);
  options.resolution_lines = 1440;
  options.sharpness_index = 3;
  options.aspect = 2.3889;
  options.usb_microphone_gain[0] = -6;
  options.frame_rate = 144;
  options.game_language = 4;
  options.game_choices[3] = 2;
  options.audio_output_device = R"(A "loud" C:\device # é)";
  options.gamepad_device_subtypes = "A\\1=8\n";
  const TemporaryFolder folder;
  WriteBytes(folder / "quor_options.toml", FormatOptions(options));
  ASSERT_TRUE(rex::cvar::LoadConfig(folder / "quor_options.toml"));

  EXPECT_EQ(scale.value, 2);
  EXPECT_EQ(sharpness.value, 1);
  EXPECT_EQ(aspect.value, 2.3889);
  EXPECT_EQ(rex::cvar::Query<int32_t>("usb_microphone_1_gain"), -6);
  EXPECT_EQ(frame_rate.value, 144);
  EXPECT_EQ(strum.value, 60);
  EXPECT_EQ(rex::cvar::Query<uint32_t>("user_language"), 6u);
  EXPECT_TRUE(rex::cvar::Query<bool>("vblank_follows_display"));
  EXPECT_EQ(hit_window.value(), "jesmoor");
  EXPECT_EQ(rex::cvar::Query<std::string>("audio_output_device"), options.audio_output_device);
}

}  // namespace
