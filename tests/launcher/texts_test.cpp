#include "launcher/texts/texts.h"

#include <gtest/gtest.h>

namespace launcher {
namespace {

TEST(Language, FollowsWindowsUnlessChosen) {
  EXPECT_EQ(LanguageOfWindowsId(0x0807), kGerman);  // Switzerland
  EXPECT_EQ(LanguageOfWindowsId(0x080A), kSpanish);
  EXPECT_EQ(LanguageOfWindowsId(0x0C0C), kFrench);
  EXPECT_EQ(LanguageOfWindowsId(0x0410), kItalian);
  for (uint16_t other : {0x0416, 0x0408, 0x0411}) EXPECT_EQ(LanguageOfWindowsId(other), kEnglish) << other;

  for (int32_t ours : {1, 3, 4, 5, 6}) EXPECT_EQ(ResolveLanguage(ours, kSpanish), ours);
  for (int32_t other : {0, 2, 7, -1}) EXPECT_EQ(ResolveLanguage(other, kGerman), kGerman) << other;
  EXPECT_EQ(ResolveLanguage(2), WindowsLanguage());
}

}  // namespace
}  // namespace launcher
