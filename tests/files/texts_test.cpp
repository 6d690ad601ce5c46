/*
 * Checks the conversion between UTF-8 and UTF-16, the search for damaged bytes and the cutting of
 * texts, with characters of one to four bytes.
 */
#include "files/texts.h"

#include <gtest/gtest.h>

using namespace files;

TEST(Texts, ConvertBothWaysAndMarkWhatIsDamaged) {
  const std::wstring wide = L"a\u00E9\u20AC\U0001F3B8";
  const std::string utf8 = "a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x8E\xB8";
  EXPECT_EQ(ToUtf8(wide), utf8);
  EXPECT_EQ(FromUtf8(utf8), wide);
  // Each half of a pair stands alone here, and each becomes U+FFFD, which is EF BF BD in UTF-8.
  // The literals are split because a b right behind \xBD would be read as another hex digit.
  EXPECT_EQ(ToUtf8(std::wstring{L'a', wchar_t(0xD83C), L'b', wchar_t(0xDFB8)}),
            "a\xEF\xBF\xBD"
            "b\xEF\xBF\xBD");
  EXPECT_EQ(FromUtf8("a\xFF"
                     "b\xC3"),
            L"a\uFFFDb\uFFFD");
}

TEST(Texts, KnowWhichBytesAreCharacters) {
  const struct {
    const char* text;
    const char* valid;
  } cases[] = {
      {"\xC3\xA9 \xE2\x82\xAC \xF0\x9F\x8E\xB8", "\xC3\xA9 \xE2\x82\xAC \xF0\x9F\x8E\xB8"},
      {"a\xC3", "a"},  // cut amid a character
      {"\xE2\x82"
       "b",
       "b"},
      {"\xC0\xAF\xE0\x80\xAF", ""},  // longer than need be
      {"\xED\xA0\x80", ""},          // half of a pair
      {"\xF4\x90\x80\x80"
       "c",
       "c"},  // beyond the last one
      {"K\xFCnstler", "Knstler"},
  };
  for (const auto& [text, valid] : cases) {
    EXPECT_EQ(WithoutInvalidUtf8(text), valid) << text;
    // A text is valid exactly when nothing had to be taken out of it.
    EXPECT_EQ(IsUtf8(text), std::string_view(text) == valid) << text;
  }
}

TEST(Texts, AreCutBetweenCharacters) {
  const std::string_view text =
      "a\xC3\xA9"
      "b\xE2\x82\xAC";
  // Four characters in 1 + 2 + 1 + 3 = 7 bytes. Utf8Prefix counts characters, Utf8Within counts
  // bytes.
  EXPECT_EQ(Utf8Length(text), 4u);
  EXPECT_EQ(Utf8Prefix(text, 2), "a\xC3\xA9");
  EXPECT_EQ(Utf8Prefix(text, 9), text);
  // The second character would end at byte 3, so a limit of 2 leaves just the first.
  EXPECT_EQ(Utf8Within(text, 2), "a");
  EXPECT_EQ(Utf8Within(text, 3), "a\xC3\xA9");
  EXPECT_EQ(Utf8Within(text, 6),
            "a\xC3\xA9"
            "b");
  EXPECT_EQ(Utf8Within(text, 7), text);
}
