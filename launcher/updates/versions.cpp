/*
 * Reads release tags into numbers and a prerelease text, and puts versions in order. The Take
 * functions cut what they recognise off the front of the text they are given, and ParseVersion
 * calls them one after another. VersionLess compares the three numbers first and goes through the
 * prerelease identifiers only when those are equal.
 */
#include "launcher/updates/versions.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <tuple>

namespace launcher {
namespace {

constexpr int32_t kLargestToExtend = 99999;

bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }

bool TakeLetter(std::string_view& text, char letter) {
  if (!text.starts_with(letter)) return false;
  text.remove_prefix(1);
  return true;
}

std::optional<int32_t> TakeNumber(std::string_view& text) {
  if (text.empty() || !IsDigit(text[0])) return std::nullopt;
  int32_t number = 0;
  // Stops before the number can overflow: 99999 may still grow to 999999, but "1234567" ends at
  // 123456. The "7" left over is no dot, so ParseVersion takes no further number.
  for (; !text.empty() && IsDigit(text[0]) && number <= kLargestToExtend; text.remove_prefix(1))
    number = number * 10 + (text[0] - '0');
  return number;
}

std::string_view TakeIdentifier(std::string_view& text) {
  const std::string_view identifier = text.substr(0, text.find('.'));
  // The last identifier has no dot behind it, so the cut is limited to what is left.
  text.remove_prefix(std::min(identifier.size() + 1, text.size()));
  return identifier;
}

std::optional<int32_t> AsNumber(std::string_view identifier) {
  // Nine digits reach 999999999, which fits an int32_t, so from_chars can't overflow. Longer ones
  // are compared as text.
  constexpr size_t kMostDigits = 9;
  if (identifier.empty() || identifier.size() > kMostDigits || !std::ranges::all_of(identifier, IsDigit))
    return std::nullopt;
  int32_t number = 0;
  std::from_chars(identifier.data(), identifier.data() + identifier.size(), number);
  return number;
}

// Below 0: a is older.
int CompareIdentifiers(std::string_view a, std::string_view b) {
  const std::optional<int32_t> number_a = AsNumber(a), number_b = AsNumber(b);
  if (number_a && number_b) return *number_a < *number_b ? -1 : *number_a > *number_b;
  // A number is older than a word: "1" comes before "beta".
  if (number_a || number_b) return number_a ? -1 : 1;
  return a.compare(b);
}

// How many identifiers there are counts only where the others are equal.
bool PrereleaseLess(std::string_view a, std::string_view b) {
  // Counted beforehand, as an empty rest can't tell the end from an empty identifier. "beta" has 1
  // and "beta.1" has 2; after the equal "beta" only the second has one left, so the first is
  // older.
  size_t left_a = std::ranges::count(a, '.') + 1, left_b = std::ranges::count(b, '.') + 1;
  for (; left_a > 0 && left_b > 0; --left_a, --left_b) {
    if (const int order = CompareIdentifiers(TakeIdentifier(a), TakeIdentifier(b)); order != 0) return order < 0;
  }
  return left_b > 0;
}

}  // namespace

Version ParseVersion(std::string_view text) {
  Version version;
  if (!TakeLetter(text, 'v')) TakeLetter(text, 'V');
  int numbers = 0;
  for (int32_t* const part : {&version.major, &version.minor, &version.patch}) {
    const std::optional<int32_t> number = TakeNumber(text);
    if (!number) break;
    *part = *number;
    ++numbers;
    if (!TakeLetter(text, '.')) break;
  }
  // "v1.2" is valid with patch 0, "v1" is not. VersionLess doesn't look at this flag, so callers
  // have to.
  version.valid = numbers >= 2;
  version.has_prerelease = TakeLetter(text, '-');
  if (version.has_prerelease) version.prerelease = text.substr(0, text.find('+'));
  return version;
}

bool VersionLess(const Version& a, const Version& b) {
  const auto numbers = [](const Version& version) { return std::tuple(version.major, version.minor, version.patch); };
  if (numbers(a) != numbers(b)) return numbers(a) < numbers(b);
  if (a.has_prerelease != b.has_prerelease) return a.has_prerelease;
  return a.has_prerelease && PrereleaseLess(a.prerelease, b.prerelease);
}

}  // namespace launcher
