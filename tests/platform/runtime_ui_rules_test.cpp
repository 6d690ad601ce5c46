/*
 * Checks the rules for keys, guitars and mixing as plain calculations, with no device, window or
 * real clock. Held keys and button samples go in by hand, and the buttons that the game would see
 * come out. The guitar tests depend on when things happen: samples reach a PlayerSource at times
 * the test chooses, separately from the game's looks, so a press can start and end between two
 * looks. Mixing gets its sound from memory and has its output compared with known values.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <vector>

#include "audio/rules/mixing.h"
#include "input/rules/key_list.h"
#include "input/rules/player_source.h"

using namespace rex::input;

namespace {

// Controls in the words of the options.
ButtonMask Controls(std::string_view names) {
  // Borrows the parser of the remap option, so that tests can write "lt|south"; whatever would be
  // mapped to slot A is the mask.
  const std::string item = "*:a=" + std::string(names);
  return controllers::ReadBaseRemap(item, "", false)[kSlotA];
}

TEST(Keys, ListsAndModifiers) {
  const int up = 82, space = 44, left_shift = 225, right_shift = 229, left_ctrl = 224, right_ctrl = 228;
  KeyBindings bindings;
  // A control's place in this list is its digit in the result. The second one has blanks, an empty
  // entry and an unknown name, which must not spoil its Shift+Up.
  const char* const kControls[] = {"Up", " Shift+Up ,, Nonsense", "Space,LMB", "LCtrl", "Control+Space"};
  for (size_t i = 0; i < std::size(kControls); ++i) bindings.Assign(i, ParseKeyList(kControls[i]));
  const auto pressed = [&](std::initializer_list<int> keys) {
    HeldKeys held;
    for (const int key : keys) held.set(key);
    std::string controls;
    for (size_t i = 0; i < std::size(kControls); ++i) {
      if (bindings.IsPressed(i, held)) controls += static_cast<char>('0' + i);
    }
    return controls;
  };
  EXPECT_EQ(pressed({up}), "0");
  EXPECT_EQ(pressed({up, left_shift}), "1");
  // Shift takes Up over to the second control, but leaves Space alone, since no control here wants
  // Shift with it.
  EXPECT_EQ(pressed({up, right_shift, space}), "12");
  EXPECT_EQ(pressed({kLeftMouseButton}), "2");
  EXPECT_EQ(pressed({left_ctrl, space}), "23") << "a key that is a control is no modifier";
  // Right Control is no control by itself, so here it is a modifier, and plain Space gives way.
  EXPECT_EQ(pressed({right_ctrl, space}), "4");
  EXPECT_TRUE(bindings.Uses(left_ctrl));
  EXPECT_FALSE(bindings.Uses(right_ctrl));
}

class GuitarTest : public testing::Test {
 protected:
  GuitarTest() {
    profile.remap = controllers::ReadBaseRemap("", "", false);
    profile.song_binds = ControlsOf(controllers::kSongBindDefaults);
    profile.subtype = kSubtypeGuitar;
  }
  uint16_t Step(uint64_t milliseconds, std::string_view controls, bool in_song = true) {
    Change(milliseconds, controls, in_song);
    return source.Read(now).buttons;
  }
  void Change(uint64_t milliseconds, std::string_view controls, bool in_song) {  // the game doesn't look
    now += milliseconds * 1000;
    PadSample sample;
    sample.buttons = controls.empty() ? 0 : Controls(controls);
    // Triggers are named like buttons but reach the source as axes: "lt|south" becomes a full left
    // trigger and the South bit.
    for (const auto& [control, input] :
         {std::pair(kLeftTriggerControl, AnalogueInput::kLt), std::pair(kRightTriggerControl, AnalogueInput::kRt)}) {
      if (sample.buttons & ControlBit(control)) sample.analogue[static_cast<size_t>(input)] = 32767;
      sample.buttons &= ~ControlBit(control);
    }
    source.SetProfile(profile, taps);
    source.Update(now, sample, in_song);
  }

  PadProfile profile;
  TapRule taps;
  PlayerSource source;
  uint64_t now = 1'000'000;
};

TEST_F(GuitarTest, FretsWithoutAStrumPlayAsChords) {
  profile.zn3_layout = true;
  EXPECT_EQ(Step(0, "lt", false), 0) << "the menus keep the controller's buttons";
  Step(10, "", false);
  EXPECT_EQ(Step(10, "lt"), 0);
  EXPECT_EQ(Step(10, "lt|south"), 0) << "still the same chord";
  // At 22 ms after lt and 12 ms after south both frets sound with one strum; 17 ms later the strum
  // is gone while the frets stay.
  EXPECT_EQ(Step(12, "lt|south"), kA | kLeftShoulder | kDpadDown);
  EXPECT_EQ(Step(2, "lt|south"), kA | kLeftShoulder | kDpadDown) << "the same frame sees the same strum";
  EXPECT_EQ(Step(15, "lt|south"), kA | kLeftShoulder);
  EXPECT_EQ(Step(15, "lt"), kA) << "letting go never strums";
  // A press that is over before the game looks still plays, and the D-pad is not a strum here.
  Step(1, "lb");
  EXPECT_EQ(Step(5, ""), 0);
  EXPECT_EQ(Step(20, ""), kB | kDpadDown);
  EXPECT_EQ(Step(15, "dpdown"), kBack);
  // The open note strums without frets.
  Step(15, "rb|east");
  EXPECT_EQ(Step(21, "rb|east"), kY | kDpadDown) << "together with a fret it is that fret's strum";
  Step(15, "rb");
  // Pressed anew while the fret stays down, it plays open: the strum comes without the fret's
  // button.
  Step(15, "rb|east");
  EXPECT_EQ(Step(21, "rb|east"), kDpadDown);
}

TEST_F(GuitarTest, PressesBetweenTwoLooksAreSeenOnceInMenus) {
  profile.zn3_layout = true;
  Change(0, "", false);
  Change(10, "south", false);
  Change(10, "", false);
  // South went down and up before this look, which gets it all the same; the look 17 ms later no
  // longer does.
  EXPECT_EQ(Step(10, "", false), kA);
  EXPECT_EQ(Step(2, "", false), kA) << "the same frame";
  EXPECT_EQ(Step(15, "", false), 0);
  EXPECT_EQ(Step(15, "start", false), kStart);
  EXPECT_EQ(Step(15, "", false), 0) << "seen while it was held";
  Change(10, "south", true);
  Change(10, "", true);
  EXPECT_EQ(Step(10, "", false), 0) << "what was played in a song is no choice in the menu behind it";
}

TEST_F(GuitarTest, TapsOnlyWhenTheyAreWantedAndOnlyInASong) {
  EXPECT_EQ(Step(0, "south"), kA);
  EXPECT_EQ(Step(30, "south"), kA);
  taps = {.sources = ParsePadButtons("a, b,y,x,lb"), .target = ParsePadButtons("dpad_down")};
  Step(15, "");
  EXPECT_EQ(Step(15, "south", false), kA);
  EXPECT_EQ(Step(30, "south", false), kA);
  Step(15, "south|start");
  EXPECT_EQ(Step(30, "south|start"), kA | kStart);
  // The first fret, with no other held, was no tap. Adding east while south is down is one, and
  // its D-pad press shows at the later look.
  EXPECT_EQ(Step(0, "south|east|start"), kA | kStart);
  EXPECT_EQ(Step(30, "south|east|start"), kA | kB | kStart | kDpadDown);
}

TEST_F(GuitarTest, WhammyBarsFindTheirRest) {
  const auto whammy = [&](int32_t right_x, uint64_t milliseconds = 0) {
    now += milliseconds * 1000;
    PadSample sample;
    sample.analogue[static_cast<size_t>(AnalogueInput::kRx)] = right_x;
    source.SetProfile(profile, taps);
    source.Update(now, sample, true);
    return source.Read(now).right_x;
  };
  EXPECT_EQ(whammy(0), -32768) << "a stick rests in its centre";
  // The result runs from -32768 at rest to 32767 fully pressed. From a rest in the centre the low
  // end counts as fully pressed; after 1100 ms there it becomes the rest, and the high end is the
  // far one.
  EXPECT_EQ(whammy(-32768), 32767);
  EXPECT_EQ(whammy(-32768, 1100), -32768) << "an adapter's bar rests at its end";
  EXPECT_EQ(whammy(32767), 32767);

  source = {};
  profile.instrument = true;
  EXPECT_EQ(whammy(0), -32768) << "a guitar's bar has not moved yet";
  // Once moved, even by 1, the bar is taken to rest at the axis' low end, so its middle is half
  // pressed.
  EXPECT_NEAR(whammy(1), 0, 2);
  profile.whammy = AnalogueRange{AnalogueInput::kRx, 128, 32767};
  EXPECT_EQ(whammy(128), -32768);
}

TEST(Mixing, Blocks) {
  using namespace rex::audio;
  std::vector<uint8_t> planar(kBlockSamples * kBlockChannels * 4);
  const auto set = [&](size_t channel, float value) {
    uint32_t bits;
    std::memcpy(&bits, &value, 4);
    bits = __builtin_bswap32(bits);
    // Big-endian floats, one whole channel after the other, so sample 0 of channel 5 starts at
    // byte 20 * kBlockSamples.
    for (size_t i = 0; i < kBlockSamples; ++i) std::memcpy(&planar[4 * (channel * kBlockSamples + i)], &bits, 4);
  };
  set(0, 0.5f);
  set(5, NAN);
  std::vector<float> mixed(kBlockSamples * 6);
  // 0.5 at twice the volume is 1; the NaN has to come out as silence in channel 5 and spoil no
  // other.
  MixBlock(planar.data(), SpeakerLayout::kSurround, 2.0f, mixed);
  EXPECT_EQ(std::vector(mixed.begin(), mixed.begin() + 6), (std::vector<float>{1, 0, 0, 0, 0, 0}));
  MixBlock(planar.data(), SpeakerLayout::kStereo, 1.0f, mixed);
  EXPECT_GT(mixed[0], 0.25f);
  EXPECT_EQ(mixed[1], 0.0f);
  MixBlock(planar.data(), SpeakerLayout::kMono, 1.0f, mixed);
  EXPECT_EQ(mixed[510], mixed[511]);
  EXPECT_EQ(ChooseLayout("auto", 8), SpeakerLayout::kSurround);
  EXPECT_EQ(ChooseLayout("stereo", 8), SpeakerLayout::kStereo);

  const int16_t frames[] = {1000, -200, 30000, 30000};
  int16_t voice[2];
  MixVoice(frames, 2, 0, 2.0f, voice);
  // The mean of 1000 and -200 is 400, doubled 800; the second frame would reach 60000 and is held
  // at 32767.
  EXPECT_EQ(voice[0], 800);
  EXPECT_EQ(voice[1], 32767);
  MixVoice(frames, 2, 7, 1.0f, voice);
  EXPECT_EQ(voice[0], -200);
}

}  // namespace
