/*
 * Plays a player's changes to a controller's buttons and song controls against the text in which
 * they are stored, without a controller or a window. Pad keeps those texts, and each change reads
 * them, assigns one control and writes the entry for K back only if something changed. An entry
 * holds just what differs from the settings beneath it, so going back to those makes it vanish.
 * The last test reads and replaces entries under older keys.
 */
#include "launcher/controls/gamepad_bindings.h"

#include <gtest/gtest.h>

#include "launcher/controls/calibration.h"
#include "launcher/options/keyboard.h"

using namespace launcher;

namespace {

// The controller K, whose buttons the player assigns one after the other.
struct Pad {
  std::string remap;  // of all controllers and of types
  std::string device_remap;
  std::string song_binds;
  const char* type = "standard";

  const std::string& Press(controllers::RemapSlot slot, int32_t control) {
    GamepadRemap masks = ReadGamepadRemap(remap, device_remap, type, "K");
    // The assignment works against the base without the type's own entry, the writing against the
    // base with it, so that only what the type doesn't say is stored.
    if (AssignControl(masks, slot, control, ReadBaseRemap(remap, type, false)))
      device_remap = WriteDeviceRemap(device_remap, "K", masks, ReadBaseRemap(remap, type, true));
    return device_remap;
  }
  const std::string& Bind(controllers::SongAction action, int32_t binding, const char* control) {
    SongBinds binds = ReadSongBinds(song_binds, "K");
    if (AssignControl(binds, action, binding, control)) song_binds = WriteSongBinds(song_binds, "K", binds);
    return song_binds;
  }
};

constexpr int32_t kSouth = 0, kEast = 1, kWest = 2, kPaddle4 = 19;

TEST(GamepadBindings, ButtonsChangePlaces) {
  Pad pad;
  // East moves from b to a, and b gets a's south in exchange but keeps its paddle2. Choosing south
  // for a again restores everything, a's own paddle included, and the entry is empty.
  EXPECT_EQ(pad.Press(controllers::kSlotA, kEast), "K:a=east,b=south|paddle2");
  EXPECT_EQ(pad.Press(controllers::kSlotA, kSouth), "") << "the companions are back";
  EXPECT_EQ(pad.Press(controllers::kSlotLt, controllers::kRightTriggerControl), "K:lt=rt,rt=lt");

  Pad paddle;
  EXPECT_EQ(paddle.Press(controllers::kSlotX, kPaddle4), "K:a=south,x=paddle4") << "one button never presses two";
  EXPECT_EQ(paddle.Press(controllers::kSlotX, kWest), "");

  Pad shared{.remap = "*:a=south|paddle1,b=east|paddle1"};
  EXPECT_EQ(shared.Press(controllers::kSlotX, controllers::kLeftTriggerControl), "K:x=lt,lt=west")
      << "what the player shares stays";
}

TEST(GamepadBindings, ADevicesEntryIsWhatItsTypeDoesNotSay) {
  const std::string remap = "ps4:a=east,b=south";
  const auto reset = [&](const char* type) {
    return WriteDeviceRemap("K:x=lb; other ;J:a=", "k", ReadBaseRemap(remap, type, false),
                            ReadBaseRemap(remap, type, true));
  };
  // The key is found whatever its case, and the blanks around the other entries go. The type has
  // exchanged a and b, so a reset for this device must spell both out; a type without an entry
  // needs none.
  EXPECT_EQ(reset("ps4"), "other;J:a=;k:a=south|paddle4,b=east|paddle2");
  EXPECT_EQ(reset("xbox360"), "other;J:a=");
}

TEST(GamepadBindings, SongControlsHaveOnePlace) {
  EXPECT_EQ(Pad().Bind(controllers::kGreen, 1, "dpup"), "K:green=lt|dpup,star=back");
  // Red had lb, and a control serves one action only, so red is left with nothing.
  EXPECT_EQ(Pad().Bind(controllers::kGreen, 0, "lb"), "K:green=lb,red=");
  EXPECT_EQ(Pad().Bind(controllers::kGreen, 0, "lt"), "") << "it has it already";

  Pad pad{.song_binds = "K:green=SOUTH|dpleft"};
  // The whole dpad includes dpleft, which green therefore loses.
  EXPECT_EQ(pad.Bind(controllers::kStar, 0, "dpad"), "K:green=SOUTH,star=dpad");
  EXPECT_EQ(WriteSongBinds(pad.song_binds + ";J:red=", "K", kSongBindDefaults), "J:red=");
}

// Earlier versions kept a guitar's settings apart for every place that XInput had given it.
TEST(GamepadBindings, AnOlderKeysEntryIsReadAndReplaced) {
  // The two keys differ only in their fifth to eighth digits, a1b2 against 0000.
  const std::string old = "0300a1b25e0400008e02000000007806", key = "030000005e0400008e02000000007806";
  EXPECT_EQ(LookUpDeviceSubtype(old + "=8", key), DeviceKind::kDrumKit);
  EXPECT_EQ(SetDeviceEntry(old + "=8", key, DeviceKind::kGamepad), key + "=1");
  EXPECT_EQ(controllers::FindDeviceValue(old + "=zn3", key), "zn3");
  EXPECT_EQ(SetDeviceString(old + "=zn3", key, "guitar"), key + "=guitar");
  EXPECT_EQ(ReadSongBinds(old + ":green=lb", key)[controllers::kGreen][0], "lb");
  EXPECT_EQ(WriteSongBinds(old + ":green=lb", key, kSongBindDefaults), "");

  // At another place the player had set it up again; and there was a gamepad too.
  const std::string pad = "0300a1b25e0400008e02000000007801:red=rt;", other = "03003c4d5e0400008e02000000007806";
  const std::string binds = pad + old + ":green=lb,red=;" + other + ":green=rb,yellow=";
  // The later of the two old entries counts, and as a whole: red isn't in it and so has its
  // default, not the nothing that the earlier one says. Writing removes both, while the gamepad's
  // entry, whose key ends in 7801, stays.
  EXPECT_EQ(ReadSongBinds(binds, key)[controllers::kGreen][0], "rb");
  EXPECT_EQ(ReadSongBinds(binds, key)[controllers::kRed][0], "lb");
  EXPECT_EQ(WriteSongBinds(binds, key, kSongBindDefaults) + ';', pad);
}

}  // namespace
