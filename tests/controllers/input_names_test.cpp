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

}  // namespace
