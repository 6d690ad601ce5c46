/*
 * Feeds the TOML parser damaged and deeply nested texts, which must come back as errors with a
 * message, and then harmless ones that look similar. The other half concerns writing: TomlString
 * has to escape a text so that the parser gives it back unchanged, and SetTomlValue has to change
 * one setting and leave the player's other lines as they are.
 */
#include "files/toml.h"

#include <gtest/gtest.h>

#include "files/toml_edit.h"

using namespace files;

namespace {

std::string Repeated(std::string_view text, int times) {
  std::string result;
  for (int i = 0; i < times; ++i) result += text;
  return result;
}

}  // namespace

// Each of these once ended the program.
TEST(Toml, DamageIsAnError) {
  // Thousands of levels would use up the stack of a parser that calls itself for each of them, so
  // depth has to be refused before that.
  const std::string texts[] = {"[= 1]\n",
                               "[\n",
                               "a = 1\n[=",
                               "a." + Repeated("b.", 15000) + "c = 1",
                               "[" + Repeated("a.", 15000) + "b]",
                               "a = {" + Repeated("b = {", 15000),
                               Repeated("[", 15000),
                               "a = " + Repeated("[", 15000)};
  for (const std::string& text : texts) {
    TomlError error;
    EXPECT_FALSE(ParseToml(text, &error)) << text.substr(0, 20);
    EXPECT_NE(error.what, "");
  }
  TomlError error;
  EXPECT_FALSE(ParseToml("a = 1\nb = '...'\n" + Repeated("c.", 40) + "d = 1", &error));
  EXPECT_EQ(error.line, 3u);
}

TEST(Toml, DotsInValuesAreNoKeys) {
  // More dots than a key may have, put into strings, behind an escaped quote, into numbers and
  // into a comment. None of them nests anything.
  const std::string dots(100, '.');
  for (const std::string& value :
       {"\"\\\"" + dots + "\"", "'" + dots + "'", "\"\"\"\"" + dots + "\n\"\"\"", "[" + Repeated("1.5,", 100) + "]"}) {
    EXPECT_TRUE(ParseToml("a = " + value + " # " + dots + "\nb = 1")) << value;
  }
}

TEST(Toml, TextsReadBackAsTheyWere) {
  std::string text = "\xC3\xA9 # ";
  // Adds the bytes 1 to 0x7E, among them quotes, the backslash, # and line breaks; 0x7F follows by
  // itself. Zero is left out.
  for (char byte = 1; byte > 0 && byte < 0x7F; ++byte) text += byte;
  text += '\x7F';
  EXPECT_EQ((*ParseToml("a = " + TomlString(text)))["a"].value_or(std::string()), text);
  EXPECT_EQ(TomlString("\t\"\\\x1F\x7F"), "\"\\t\\\"\\\\\\u001F\\u007F\"");
}

TEST(Toml, OneSettingChanges) {
  // The key is sought above the first table, so the a in [table] stays 5 and a new a goes in front
  // of the table. Comments, line ends and a byte order mark survive, ab isn't taken for a, and a
  // quoted 'c' is found as c.
  const struct {
    const char* toml;
    const char* key;
    const char* changed;
  } cases[] = {
      {"# mine\n  a\t= 1 # why\nb = \"#\"\nab = 3", "a", "# mine\na = 2 # why\nb = \"#\"\nab = 3"},
      {"b = \"\\\"#\"\r\nc = 1\r\n", "b", "b = 2\r\nc = 1\r\n"},
      {"ab = 3", "a", "ab = 3\na = 2\n"},
      {"x = 1\n[table]\na = 5\n", "a", "x = 1\na = 2\n[table]\na = 5\n"},
      {"\xEF\xBB\xBF"
       "a = 1\n\"b\" = 1\n'c' = 1\n",
       "a",
       "\xEF\xBB\xBF"
       "a = 2\n\"b\" = 1\n'c' = 1\n"},
      {"\"b\" = 1\n'c' = 1\n", "c", "\"b\" = 1\nc = 2\n"},
      {"", "a", "a = 2\n"},
  };
  for (const auto& [toml, key, changed] : cases) EXPECT_EQ(SetTomlValue(toml, key, "2"), changed);
}
