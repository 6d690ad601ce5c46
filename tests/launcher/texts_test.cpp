#include "launcher/texts/texts.h"

#include <gtest/gtest.h>

#include <string>

#include "launcher/texts/binding_labels.h"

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

std::string LabelOf(const std::vector<BindingGroup>& groups, int32_t binding) {
  for (const BindingGroup& group : groups) {
    for (const BindingSlot& slot : group.slots) {
      if (slot.binding == binding) return slot.label;
    }
  }
  return {};
}

TEST(BindingLabels, NameThePartsOfAnInstrument) {
  for (int32_t language : {kEnglish, kGerman, kFrench, kSpanish, kItalian}) {
    EXPECT_EQ(LabelOf(DrumBindingGroups(language, true), 23), "Orvaline");
    EXPECT_EQ(LabelOf(GuitarBindingGroups(language), 23), "Orvaline");
    EXPECT_EQ(LabelOf(GuitarBindingGroups(language), 9), "");
  }
  for (int32_t other : {0, 2, 7}) EXPECT_EQ(LabelOf(GuitarBindingGroups(other), 13), "Yellow fret");
  EXPECT_EQ(LabelOf(DrumBindingGroups(kItalian, false), 14), "Pedale della cassa");
}

}  // namespace
}  // namespace launcher
