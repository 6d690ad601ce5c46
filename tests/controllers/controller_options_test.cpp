/*
 * Checks the option texts for controllers: which item wins, what is ignored, and what remains when
 * nothing fits. Most inputs mix valid items with broken ones, so a case often covers several rules
 * at once.
 */
#include "controllers/controller_options.h"

#include <gtest/gtest.h>

#include "controllers/ps3_guitar.h"

using namespace controllers;

namespace {

// Controls in the words of the options.
ButtonMask Controls(std::string_view names) { return ReadBaseRemap("*:a=" + std::string(names), "", false)[kSlotA]; }

TEST(ControllerOptions, Remap) {
  const struct {
    const char *remap, *device_remap;
    RemapSlot slot;
    ButtonMask expected;
  } kCases[] = {
      {"", "", kSlotA, Controls("south|paddle4")},
      {" * : A = South | Paddle4 | nonsense ", "", kSlotA, Controls("south|paddle4")},
      {"*:guide=guide|touchpad;ps4:a=east,b=south", "", kSlotB, Controls("south")},
      {"xboxone:a=east", "", kSlotA, Controls("south|paddle4")},  // another type
      {"ps4:a=west;*:a=north", "", kSlotA, Controls("west")},     // a type wins over all
      {"ps4:a=west", "my:pad:a=east", kSlotA, Controls("east")},  // a device wins over its type
      {"", "MY:PAD:a=east,a=,zz=west", kSlotA, 0},                // the last item counts; none leaves no button
      {"", "my:pad", kSlotA, Controls("south|paddle4")},
      {"", ";;,,=;:;my:pad:=x,a", kSlotA, Controls("south|paddle4")},
  };
  for (const auto& test : kCases) {
    // The device's name contains a colon itself, so a reader that splits at the first colon would
    // miss its items.
    EXPECT_EQ(ReadGamepadRemap(test.remap, test.device_remap, "ps4", "my:pad")[test.slot], test.expected)
        << test.remap << " / " << test.device_remap;
  }
}

TEST(ControllerOptions, SongBinds) {
  using Pair = std::array<std::string, 2>;
  const SongBinds binds =
      ReadSongBinds("K2:red=rt;k1:green=lt|foo|lb|rb,red=SOUTH|LSTICK,star=|dpad,whammy=rstick,open=", "K1");
  EXPECT_EQ(binds[kGreen], (Pair{"lt", "lb"}));  // two at most
  EXPECT_EQ(binds[kRed], (Pair{"SOUTH", ""}));
  EXPECT_EQ(binds[kStar], (Pair{"dpad", ""}));
  EXPECT_EQ(binds[kWhammy], (Pair{"rstick", ""}));
  EXPECT_EQ(binds[kOpenNote], Pair());
  EXPECT_EQ(binds[kBlue], (Pair{"rt", ""}));
}

TEST(ControllerOptions, DeviceLists) {
  // The unknown word "other" does not undo the earlier ZN3, while in the next line the later
  // "guitar" does. The last argument is the answer for a device that the list does not name.
  EXPECT_TRUE(DevicePlaysZn3Layout("abcd=ZN3, abcd=other", "ABCD", false));
  EXPECT_FALSE(DevicePlaysZn3Layout("abcd=zn3,abcd=guitar", "abcd", true));
  EXPECT_TRUE(DevicePlaysZn3Layout("other=guitar", "abcd", true));
  EXPECT_EQ(ReadSubtype("keyboard=1, Pad = 8:1 ", "pad"), 8);
  EXPECT_EQ(ReadSubtype("pad=8,pad=01x", "pad"), 1);
  EXPECT_EQ(ReadSubtype("pad=88,=1", "pad"), 0);

  // Only the first item may count: it gives 32768 / 65535, about 0.5, at 0, whereas a range of 0
  // to 1 would give 0 there.
  const auto whammy = ReadCalibration("k=rx:-32768:32767 and more,k=rx:5:5,k=rX:0:1,k=lx:1,k=gip:0:99999999999", "K");
  ASSERT_TRUE(whammy);
  EXPECT_EQ(whammy->input, AnalogueInput::kRx);
  EXPECT_FLOAT_EQ(whammy->Fraction(32767), 1.0f);
  EXPECT_NEAR(whammy->Fraction(0), 0.5f, 0.001f);
  // The range runs downwards and the value lies on the other side of its start, so the fraction is
  // held at 0. The distance of 4,147,483,647 does not fit into 32 signed bits.
  EXPECT_FLOAT_EQ(ReadCalibration("k=ry:-2000000000:-2147483648", "k")->Fraction(2147483647), 0.0f);
}

TEST(Ps3Guitar, HasYellowAndBlueInPlace) {
  // Only x and y trade their buttons. A mapping that is already right gives no result, and an
  // empty one is replaced by a whole mapping.
  EXPECT_EQ(CorrectPs3GuitarMapping("03,Guitar,a:b1,x:b2,y:b3,", "03"), "03,Guitar,a:b1,x:b3,y:b2,");
  EXPECT_EQ(CorrectPs3GuitarMapping("03,Guitar,a:b1,x:b3,y:b2,", "03"), std::nullopt);
  EXPECT_TRUE(CorrectPs3GuitarMapping("", "03")->starts_with("03,PS3 Zarnith guitar,a:b1,"));
}

}  // namespace
