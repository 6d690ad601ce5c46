/*
 * Checks the launcher's text tables in five languages: a language id must lead to a usable table,
 * texts must stand in just the places expected, and translations must keep the placeholders of the
 * English. Some tests look texts up by id, others walk the raw lists of id and text in step. Small
 * helpers turn a text or a set of bindings into one string that can be compared. The tests share
 * no changing state, so they can run in any order.
 */
#include "launcher/texts/texts.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <regex>
#include <string>
#include <vector>

#include "launcher/options/game_settings.h"
#include "launcher/texts/binding_labels.h"
#include "launcher/texts/game_setting_texts.h"
#include "launcher/texts/text_tables.h"

namespace launcher {
namespace {

// A Windows language id holds the language in its low ten bits and the region above them: 0x0807 &
// 0x3FF is 0x07, German in whatever country.
TEST(Language, FollowsWindowsUnlessChosen) {
  EXPECT_EQ(LanguageOfWindowsId(0x0807), kGerman);  // Switzerland
  EXPECT_EQ(LanguageOfWindowsId(0x080A), kSpanish);
  EXPECT_EQ(LanguageOfWindowsId(0x0C0C), kFrench);
  EXPECT_EQ(LanguageOfWindowsId(0x0410), kItalian);
  for (uint16_t other : {0x0416, 0x0408, 0x0411}) EXPECT_EQ(LanguageOfWindowsId(other), kEnglish) << other;

  // A number that names a language wins over the fallback given second. The next loop passes
  // numbers that name none, among them 2, which lies in the gap between those in use, and expects
  // the fallback.
  for (int32_t ours : {1, 3, 4, 5, 6}) EXPECT_EQ(ResolveLanguage(ours, kSpanish), ours);
  for (int32_t other : {0, 2, 7, -1}) EXPECT_EQ(ResolveLanguage(other, kGerman), kGerman) << other;
  EXPECT_EQ(ResolveLanguage(2), WindowsLanguage());
}

// Both ends of a range belong to it, so {328, 328} is a single id.
bool Within(int id, std::initializer_list<std::pair<int, int>> ranges) {
  return std::ranges::any_of(ranges, [id](auto range) { return id >= range.first && id <= range.second; });
}

TEST(Texts, FillEveryPlaceInUse) {
  for (int32_t language : {kEnglish, kGerman, kFrench, kSpanish, kItalian}) {
    const Strings& strings = StringsFor(language);
    for (int id = 0; id < text::kCount; ++id) {
      // A reserved place holds an empty text, not null. Giving it a text, or leaving a used place
      // empty, fails here until the ranges match again.
      const bool reserved =
          Within(id, {{328, 328}, {427, 427}, {454, 464}, {644, 689}, {725, 725}, {732, 765}, {767, 782}, {807, 894}});
      // This has to end the test on null, as the next line reads through the pointer.
      ASSERT_NE(strings[id], nullptr) << id;
      EXPECT_EQ(*strings[id] == 0, reserved) << language << ": " << id;
    }
    const game::Texts& texts = game::TextsFor(language);
    for (int id = 0; id < game::slot::kCount; ++id) {
      // The game's table marks its gaps with null instead of an empty text. Of the places below
      // 133, only 130 is filled.
      const bool none = Within(id, {{0, 129}, {131, 132}});
      EXPECT_EQ(texts[id] == nullptr, none) << language << ": " << id;
    }
  }
  for (int32_t other : {0, 2, 7}) {
    // Addresses are compared, so an unknown language must get the English table itself.
    EXPECT_EQ(&StringsFor(other), &StringsFor(kEnglish));
    EXPECT_EQ(&game::TextsFor(other), &game::TextsFor(kEnglish));
  }
}

// What printf reads in a text: its placeholders in order, and a "!" for a percent sign that would confuse it.
std::string Placeholders(const std::string& text) {
  // "%d of 100%%" gives "%d %% ".
  static const std::regex placeholder("%(%|[0-9.]*[a-z])");
  std::string found;
  for (std::sregex_iterator match(text.begin(), text.end(), placeholder), end; match != end; ++match) {
    found += match->str() + " ";
  }
  // A percent sign left over matters only beside a real placeholder: "50% of %d" gives "%d !",
  // while "50 %" alone gives an empty string.
  const bool stray = std::regex_replace(text, placeholder, "").find('%') != std::string::npos;
  return found.empty() || !stray ? found : found + "!";
}

TEST(Texts, AreTranslatedWithTheSamePlaceholders) {
  const auto compare = [](std::span<const Text> english, std::span<const Text> translated) {
    ASSERT_EQ(english.size(), translated.size());
    for (size_t i = 0; i < english.size(); ++i) {
      const std::string original = english[i].text;
      // The lists are walked in step, so they need the same ids in the same order. A failed ASSERT
      // leaves only this lambda, and the remaining tables are still compared.
      ASSERT_EQ(translated[i].id, english[i].id);
      EXPECT_EQ(Placeholders(translated[i].text), Placeholders(original)) << translated[i].text;
      // Short texts may stay the same, since a name or a single word can be alike in two
      // languages.
      if (original.size() > 40) {
        EXPECT_NE(translated[i].text, original);
      }
    }
  };
  for (const LanguageTables* language : {&kGermanTexts, &kFrenchTexts, &kSpanishTexts, &kItalianTexts}) {
    compare(kEnglishTexts.strings, language->strings);
    compare(kEnglishTexts.game, language->game);
  }
}

TEST(Texts, OfTheGamesSettingsAreTranslated) {
  const auto compare = [](const char* key) {
    const game::SettingTexts& english = game::TextsOf(key, kEnglish);
    for (int32_t language : {kGerman, kFrench, kSpanish, kItalian}) {
      const game::SettingTexts& translated = game::TextsOf(key, language);
      // A name only has to be there, because it may equal the English one, as "Autoplay" does
      // below.
      EXPECT_TRUE(translated.name) << key;
      EXPECT_STRNE(translated.description, english.description) << key;
      EXPECT_STRNE(translated.help, english.help) << key;
      for (size_t value = 0; value < english.values.size(); ++value) {
        // The two negations compare presence only: a value has a translated text exactly where it
        // has an English one.
        EXPECT_EQ(!translated.values[value], !english.values[value]) << key;
      }
    }
  };
  for (const game::Toggle& setting : game::kToggles) compare(setting.key);
  for (const game::Choice& setting : game::kChoices) compare(setting.key);
  EXPECT_STREQ(game::TextsOf("quor_autoplay", kGerman).name, "Autoplay");
}

TEST(Texts, HoldWhatCodeTakesApart) {
  for (int32_t language : {kEnglish, kGerman, kFrench, kSpanish, kItalian}) {
    const Strings& strings = StringsFor(language);
    const std::string days = strings[text::kWeekDays];
    // Seven names with six commas and no spaces: "a,b,c,d,e,f,g" fits, while "a, b" or an empty
    // name between two commas does not.
    EXPECT_TRUE(std::regex_match(days, std::regex("([^, ]+,){6}[^, ]+"))) << days;
    EXPECT_STREQ(strings[text::kDecimalSeparator], language == kEnglish ? "." : ",");
  }
}

// Gives the label of the first slot with this binding, or an empty string if there is none.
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
