// The microphone's panel: choosing the device, its channel and gain, and the level of what it records. A file is the
// microphone.
#include "launcher/controls/microphones.h"

#include <cmath>
#include <vector>

#include "launcher/ui/kit.h"
#include "tests/launcher/player_test.h"
#include "tests/support/eventually.h"

using namespace launcher;

namespace {

class MicrophoneTest : public PlayerTest {
 protected:
  // A fifth of a second, half as loud as can be.
  void SetUp() override {
    // 16384 of 32768 is half of full scale, which is the 0.5 that the meter has to show at a gain
    // of 0.
    const std::vector<int16_t> sound(9600, 16384);
    WriteBytes(folder_ / "sound.raw", {reinterpret_cast<const char*>(sound.data()), sound.size() * 2});
    // SDL picks its audio driver when the audio subsystem starts, so both hints are set before the
    // base class sets up the player.
    SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "disk");
    SDL_SetHint(SDL_HINT_AUDIO_DISK_INPUT_FILE, (folder_ / "sound.raw").string().c_str());
    PlayerTest::SetUp();
    app_->controls.chosen = Device::kMicrophone;
    Show(kControlsPage);
  }
  // The meter is stopped through app_, which therefore has to outlive the base's TearDown. Its
  // stream goes before the audio subsystem does, and quitting that lets the next case start with
  // hints of its own.
  void TearDown() override {
    PlayerTest::TearDown();
    app_->StopMicMeter();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
  }

  const MicrophoneMeter& meter() const { return app_->controls.microphone; }
  Options& options() { return app_->options; }

  // Names no device for one frame first, so that choosing the same device again counts as a
  // change. The level falls between two pieces of sound, so the largest one seen is kept. When
  // nothing loud arrives in time, that maximum is returned all the same and the caller's
  // comparison fails.
  float LoudestOf(const char* device, int32_t gain) {
    options().usb_microphone[0] = "";
    Frames(1);
    options().usb_microphone[0] = device;
    options().usb_microphone_gain[0] = gain;
    float loudest = 0;
    Eventually([&] {
      Frames(1);
      loudest = std::max(loudest, meter().level);
      return loudest > 0.4f;
    });
    return loudest;
  }

  // Steps the value of a row: accepted, left and right change it.
  void Step(size_t row, SDL_Scancode direction) {
    // The first entry of panel_rows is passed over, so row 0 is the second one; at() throws if the
    // panel has fewer.
    ui::Activate(app_->controls.panel_rows.at(row + 1).first);
    Frames(4);
    Press(direction);
    Press(SDL_SCANCODE_RETURN);
  }
};

TEST_F(MicrophoneTest, TheMeterShowsTheLoudestSampleAndFalls) {
  EXPECT_FLOAT_EQ(LoudestOf("default", 0), 0.5f);
  // 6 dB multiply by 10^(6/20) = 1.9953, and 0.5 times that is 0.9976, just below full scale.
  EXPECT_NEAR(LoudestOf("default", 6), 0.9976f, 0.001f);

  // The fall can only be measured while no new sound comes in. A piece that does raises the level,
  // the comparison fails, and the whole attempt starts again from a loud level.
  EXPECT_TRUE(Eventually([&] {  // unless a late piece of the file comes in between
    LoudestOf("default", 6);
    while (meter().level >= 0.9f) Frames(1);
    const MicrophoneMeter before = meter();
    Frames(5);
    // Taken from the meter's own time stamps, so slow frames don't matter. After 0.25 seconds the
    // factor is exp2(-1) = 0.5.
    const float seconds = std::chrono::duration<float>(meter().last_update - before.last_update).count();
    return before.level > 0.1f && std::abs(meter().level - before.level * std::exp2(-4.0f * seconds)) < 0.001f;
  })) << "half in every quarter of a second";

  app_->SetPage(kPlayPage, false);
  Frames(1);
  EXPECT_FALSE(meter().stream);
}

TEST_F(MicrophoneTest, RecordsOnlyWhileItsPanelIsInUse) {
  const auto records = [&] {
    Frames(1);
    return meter().stream != nullptr;
  };
  options().usb_microphone[0] = "default";
  EXPECT_TRUE(records());
  // Set once and not cleared here: the first frame after it must close the stream and the next one
  // open it again.
  app_->preparing_pipelines = true;  // their screen takes the page's place
  EXPECT_FALSE(records());
  EXPECT_TRUE(records());
  app_->OnGameStarted();  // the page still shows
  EXPECT_FALSE(records());
}

TEST_F(MicrophoneTest, LetsGoOfADeviceThatIsGone) {
  SDL_AudioDeviceID* const devices = SDL_GetAudioRecordingDevices(nullptr);
  const std::string device = options().usb_microphone[0] = SDL_GetAudioDeviceName(devices[0]);
  Frames(1);
  EXPECT_TRUE(meter().stream);
  // The event is made up here, with the id of the device that is open. The array is freed only
  // after the id was copied into it.
  SDL_Event removal{.adevice = {.type = SDL_EVENT_AUDIO_DEVICE_REMOVED, .which = devices[0], .recording = true}};
  SDL_PushEvent(&removal);
  SDL_free(devices);
  Frames(1);
  EXPECT_FALSE(meter().stream);
  // The choice itself stays, so the player still reads which device is missing.
  EXPECT_EQ(app_->MicrophoneStatus().text, device + " (not connected)");
}

TEST_F(MicrophoneTest, StepsThroughDevicesAndGains) {
  SDL_AudioDeviceID* const devices = SDL_GetAudioRecordingDevices(nullptr);
  const std::string device = SDL_GetAudioDeviceName(devices[0]);
  SDL_free(devices);
  options().usb_microphone_channel[0] = 2;
  // A step to the left wraps round to the end of the list. The channel was chosen for another
  // device, so it goes back from 2 to 0.
  Step(0, SDL_SCANCODE_LEFT);
  EXPECT_EQ(options().usb_microphone[0], device) << "the last one connected";
  EXPECT_EQ(options().usb_microphone_channel[0], 0);
  options().usb_microphone[0] = "Gone";
  EXPECT_EQ(app_->MicrophoneStatus().text, "Gone (not connected)");
  // A name that isn't in the list has no neighbours, so the step leads to the default device.
  Step(0, SDL_SCANCODE_RIGHT);
  EXPECT_EQ(options().usb_microphone[0], "default");

  // Step adds one to the row, hence 2 and not 1 is taken off to reach the last entry.
  const size_t gain = app_->controls.panel_rows.size() - 2;  // the last one
  options().usb_microphone_gain[0] = 6;
  // 6 is the highest gain that the panel offers and -24 the lowest, so one more step to the right
  // wraps round.
  Step(gain, SDL_SCANCODE_RIGHT);
  EXPECT_EQ(options().usb_microphone_gain[0], -24);
  options().usb_microphone_gain[0] = -9;
  Step(gain, SDL_SCANCODE_RIGHT);
  EXPECT_EQ(options().usb_microphone_gain[0], -6);
  // Works on the gain because Step has left that row selected.
  Press(SDL_SCANCODE_DELETE);
  EXPECT_EQ(options().usb_microphone_gain[0], 0);
}

}  // namespace
