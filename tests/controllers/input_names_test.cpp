// What keys and controllers are called in the options: the launcher writes the names, the game looks for them.
#include <gtest/gtest.h>

#include "controllers/device_key.h"
#include "controllers/key_names.h"

using namespace controllers;

namespace {

TEST(KeyNames, EveryNameIsFound) {
  int named = 0;
  for (int scancode = 0; scancode < kScancodeCount; ++scancode) {
    if (KeyName(scancode).empty()) continue;
    ++named;
    EXPECT_EQ(FindScancode(KeyName(scancode)), scancode);
  }
  EXPECT_EQ(named, 105 + 1 + 6);  // the keyboard's, Escape and the modifiers
  EXPECT_EQ(KeyName(39), "0");
  EXPECT_EQ(KeyName(-1), "");
}

TEST(DeviceKey, IsTheSerialNumberUnlessThatWouldBreakTheListsItIsWrittenInto) {
  for (const char* const serial : {"A1B2", "d0-27-88-01", "00:1f:e2", "with space inside", "M\xC3\xBCller"})
    EXPECT_EQ(DeviceKey(serial, "guid"), serial);
  for (const char* const serial : {"", "AB;CD", "A,B", "A=B", "AB ", "\tAB", "say \"AB\"", "A\\B", "A\nB", "A\x7F"})
    EXPECT_EQ(DeviceKey(serial, "guid"), "guid") << serial;
}

// SDL's GUIDs of one guitar at two places of XInput, and of a controller that another driver reads.
TEST(DeviceKey, IsTheSameAtEveryPlaceOfXInput) {
  constexpr const char *kFirst = "0300a1b25e0400008e02000000007806", *kSecond = "03003c4d5e0400008e02000000007806",
                       *kOther = "03003c4d5e0400008e02000000006800";
  const std::string key = DeviceKey("", kFirst);
  EXPECT_EQ(key, "030000005e0400008e02000000007806");
  EXPECT_EQ(DeviceKey("", kSecond), key);
  EXPECT_EQ(DeviceKey("", kOther), kOther);
  EXPECT_TRUE(IsSameDevice(kFirst, key));
  EXPECT_FALSE(IsSameDevice(kOther, DeviceKey("", "0300a1b25e0400008e02000000006800")));
}

}  // namespace
