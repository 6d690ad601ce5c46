/*
 * Checks how the settings file comes to be and how it is completed. The tests run
 * quor::EnsureRuntimeConfig on a file in a temporary folder and compare the result with the
 * built-in default text, from which they also cut their inputs and expectations.
 */
#include "src/config_file.h"

#include <gtest/gtest.h>

#include "rex/cvar.h"
#include "src/default_config.h"
#include "tests/support/temporary_folder.h"

namespace {

const std::string kDefault = quor::kDefaultConfigText;

// Removes the first occurrence. The line has to be in the text, as erase throws when find comes
// back without a position.
std::string Without(std::string text, const std::string& line) { return text.erase(text.find(line), line.size()); }

std::string AfterEnsure(const std::string& existing) {
  TemporaryFolder folder;
  WriteBytes(folder / "quor.toml", existing);
  quor::EnsureRuntimeConfig(folder / "quor.toml");
  return ReadBytes(folder / "quor.toml");
}

}  // namespace

TEST(ConfigFile, IsCreatedWithEverySetting) {
  TemporaryFolder folder;
  quor::EnsureRuntimeConfig(folder / "quor.toml");
  const std::string text = ReadBytes(folder / "quor.toml");
  EXPECT_EQ(text, kDefault);
  EXPECT_EQ(text.size(), 8787u);
  EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 127);
}

TEST(ConfigFile, ItsDefaultsHoldWhereItCannotBeWritten) {
  // The flag must start with another value, or the check at the end would prove nothing.
  EXPECT_NE(rex::cvar::GetFlagByName("keybind_a"), "D");
  TemporaryFolder folder;
  quor::EnsureRuntimeConfig(folder / "missing" / "quor.toml");
  EXPECT_EQ(rex::cvar::GetFlagByName("keybind_a"), "D");
}

TEST(ConfigFile, GetsOnlyWhatItLacks) {
  // A missing setting is added along with the comment above it. This one is the first, so
  // everything from the top of the file belongs to it.
  const std::string log_level = kDefault.substr(0, kDefault.find("log_level")) + "log_level = \"info\"\n";
  const std::string aniso = "anisotropic_override = 5\n";
  const std::string aniso_block = [&] {
    const size_t start = kDefault.find("# Anisotropic filtering");
    return kDefault.substr(start, kDefault.find(aniso) + aniso.size() - start);
  }();
  const std::string rstick = "keybind_rstick_up = \"\"\n";
  const std::string others = Without(kDefault, aniso);
  const struct {
    std::string existing;
    std::string added;
  } cases[] = {
      {kDefault, ""},
      {"", kDefault},
      {Without(kDefault, rstick), rstick},
      {Without(kDefault, "log_level = \"info\"\n"), log_level},
      {others + "  anisotropic_override\t=3", ""},
      {others + "# anisotropic_override = 3", "\n" + aniso_block},
      {others + "anisotropic_override_extra = 3\n", aniso_block},
      {others + "ANISOTROPIC_OVERRIDE = 3\n", aniso_block},
      {{"\xFF\xFE#\0\n\0", 6}, ""},  // UTF-16
  };
  // Additions go to the end and the existing text stays untouched. A commented line, a longer key
  // or other capitals don't count as the setting.
  for (const auto& [existing, added] : cases) EXPECT_EQ(AfterEnsure(existing), existing + added);
}
