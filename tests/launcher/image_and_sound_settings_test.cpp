// The Graphics and Audio settings: what they offer follows the renderer, the screen and the devices.
#include <SDL3/SDL_timer.h>

#include "launcher/settings/page_state.h"
#include "tests/launcher/setting_rows.h"

using namespace launcher;

namespace {

class ImageAndSoundSettingsTest : public SettingRowsTest {
 protected:
  // Tests start with Vulkan present and one screen of 1920 × 1080, and change from there what they
  // are about.
  void SetUp() override {
    SettingRowsTest::SetUp();
    app_->options.vulkan_present = true;
    SetScreen({1920, 1080});
  }

  void SetScreen(Size size) {
    app_->options.monitors.resize(1);
    app_->options.monitors[0].size = size;
  }

  // Builds the rows anew from the options each time. A row kept in a variable shows the options as
  // they were then, so tests ask again after a change.
  SettingRow Graphics(const std::string& key) { return Find(Rows(AddGraphicsRows), key); }

  // "[Image] aa sharpness": the rows of Graphics by their keys, under their headings.
  std::string Outline() {
    std::string outline;
    for (const SettingRow& row : Rows(AddGraphicsRows))
      outline += (row.heading.empty() ? " " : "[" + row.heading + "] ") + row.key;
    return outline;
  }
};

TEST_F(ImageAndSoundSettingsTest, GraphicsRowsFollowTheRenderer) {
  Options& options = app_->options;
  EXPECT_EQ(Outline(),
            "[Renderer] renderer gpu[Upscaling] scaling internal[Image] aa sharpness anisotropic ambient_occlusion");
  Graphics("scaling").apply(1);
  EXPECT_EQ(Outline(),
            "[Renderer] renderer gpu[Upscaling] scaling quality internal"
            "[Image] aa sharpness anisotropic ambient_occlusion");
  // The other renderer has no upscaling: that group goes, the internal resolution moves under
  // Image, and the choice of an API appears.
  Graphics("renderer").apply(1);
  EXPECT_EQ(Outline(), "[Renderer] renderer api gpu[Image] internal anisotropic ambient_occlusion");
  options.ambient_occlusion = AmbientOcclusion::kHigh;
  // The stored kHigh doesn't apply to this renderer, so the row shows what is really drawn.
  EXPECT_EQ(Graphics("ambient_occlusion").DisplayText(), "Original");
  EXPECT_EQ(Texts(Graphics("api")), (ChoiceTexts{"DirectX 12", "Vulkan"}));

  options.vulkan_present = false;
  const SettingRow renderer = Graphics("renderer");
  EXPECT_TRUE(renderer.disabled);
  EXPECT_EQ(renderer.DisplayText(), "Xenos");
  EXPECT_TRUE(renderer.help.starts_with("Needs Vulkan, which was not found"));
  EXPECT_EQ(Texts(Graphics("api")), ChoiceTexts{"DirectX 12"});
}

TEST_F(ImageAndSoundSettingsTest, UpscalersBringMediumSharpness) {
  constexpr int32_t kOff = 0, kMedium = 2, kHigh = 3;
  // Medium sharpness comes with the step from no upscaler to one, and goes with the step back, but
  // only in place of off and medium respectively. High is the player's own choice and stays, and
  // so does off between two upscalers.
  const struct {
    int32_t from, to, sharpness, expected;
  } changes[] = {
      {0, 1, kOff, kMedium}, {0, 2, kHigh, kHigh}, {2, 1, kOff, kOff}, {1, 0, kMedium, kOff}, {1, 0, kHigh, kHigh}};
  Options& options = app_->options;
  for (const auto& [from, to, sharpness, expected] : changes) {
    options.scaling = Scaling{from};
    options.sharpness_index = sharpness;
    Graphics("scaling").apply(to);
    EXPECT_EQ(options.scaling, Scaling{to});
    EXPECT_EQ(options.sharpness_index, expected) << from << " to " << to << " with " << sharpness;
  }
}

TEST_F(ImageAndSoundSettingsTest, ResolutionsFollowTheScreen) {
  Options& options = app_->options;
  options.scaling = Scaling::kTemporalOfTheCard;  // no longer offered, like the screen's own lines
  options.resolution_lines = 1080;
  // Building the rows also replaces the scaling that is no longer offered, as the next check
  // shows. The stored 1080 lines are left alone and merely shown as automatic.
  EXPECT_EQ(Texts(Graphics("internal")),
            (ChoiceTexts{"Automatic (1920 × 1080)", "1600 × 900", "1280 × 720 (original)"}));
  EXPECT_EQ(options.scaling, Scaling::kBilinear);
  EXPECT_EQ(Graphics("internal").index, 0);
  EXPECT_EQ(options.resolution_lines, 1080) << "lost while its monitor was away";
  Graphics("internal").apply(2);
  EXPECT_EQ(options.resolution_lines, 720);

  SetScreen({3840, 2160});
  options.upscaling_quality = UpscalingQuality::kUltraPerformance;
  Graphics("scaling").apply(1);
  EXPECT_EQ(Graphics("quality").choices.size(), 5u);
  // Ultra Performance draws a third of each side: 3840 / 3 = 1280 and 2160 / 3 = 720.
  EXPECT_EQ(Graphics("internal").DisplayText(), "1280 × 720");
  SetScreen({1920, 1080});
  SettingRow quality = Graphics("quality");
  // On the smaller screen a third would be 360 lines. Only the qualities that draw at least 720
  // lines are offered, and Quality, 1080 / 1.5 = 720, takes the place of the stored one.
  EXPECT_EQ(Texts(quality), (ChoiceTexts{"Ultra Quality", "Quality"}));
  EXPECT_EQ(quality.CurrentDescription(), "Drawn at 1280 × 720");
  quality.apply(0);
  // Ultra Quality divides by 1.3: 1920 / 1.3 = 1476.9 and 1080 / 1.3 = 830.8, both rounded.
  EXPECT_EQ(Graphics("quality").CurrentDescription(), "Drawn at 1477 × 831");
  // With an upscaler the quality decides the resolution, so this row only reports it.
  EXPECT_TRUE(Graphics("internal").disabled);
  EXPECT_EQ(Graphics("internal").DisplayText(), "1477 × 831");

  options.velt_renderer = false;
  // This renderer draws whole multiples of 1280 × 720, whatever the screen. Automatic takes 2×,
  // the first that isn't smaller than 1080 lines.
  EXPECT_EQ(Texts(Graphics("internal")), (ChoiceTexts{"Automatic (2560 × 1440 (2×))", "1280 × 720 (original)",
                                                      "2560 × 1440 (2×)", "3840 × 2160 (3×)"}));
}

TEST_F(ImageAndSoundSettingsTest, AMissingDeviceStaysChosen) {
  Options& options = app_->options;
  options.adapters = {{"Card A", "10DE:2684"}, {"Card B", "1002:744C"}};
  options.gpu_adapter = "8086:4680";
  // An id that no card has is added as the last choice, so that opening the page doesn't change
  // it. Once another card is chosen, it is gone from the list.
  EXPECT_EQ(Texts(Graphics("gpu")), (ChoiceTexts{"Automatic", "Card A", "Card B", "8086:4680 (not connected)"}));
  EXPECT_EQ(Graphics("gpu").index, 3);
  Graphics("gpu").apply(2);
  EXPECT_EQ(options.gpu_adapter, "1002:744C");
  EXPECT_EQ(Graphics("gpu").choices.size(), 3u);

  std::vector<std::string> connected = {"Speakers"};
  // The function refers to the local list, so the headset added below is found the next time the
  // devices are asked for.
  app_->settings_page.playback_devices = PlaybackDevices([&] { return connected; });
  options.audio_output_device = "Headset";
  const auto output = [&] { return Find(Rows(AddAudioRows), "audio_output"); };
  EXPECT_EQ(Texts(output()), (ChoiceTexts{"Windows default", "Speakers", "Headset (not connected)"}));
  EXPECT_EQ(output().index, 2);
  connected.push_back("Headset");
  // The devices are not asked for anew with every row, so the test waits until the known list is
  // out of date.
  SDL_Delay(2000);
  EXPECT_EQ(output().DisplayText(), "Headset");
  output().apply(0);
  EXPECT_EQ(options.audio_output_device, "");
}

TEST_F(ImageAndSoundSettingsTest, TheVolumeIsShownInStepsOfTen) {
  int32_t& volume = app_->options.audio_volume;
  const auto row = [&] { return Find(Rows(AddAudioRows), "audio_volume"); };
  // Rounded to the nearest ten: 95 is shown as 100 and 4 as 0. A choice's index is its tenth, so 7
  // stores 70.
  for (const auto& [stored, shown] : {std::pair{95, "100 %"}, {4, "0 %"}, {200, "200 %"}}) {
    volume = stored;
    EXPECT_EQ(row().DisplayText(), shown);
  }
  row().apply(7);
  EXPECT_EQ(volume, 70);
}

}  // namespace
