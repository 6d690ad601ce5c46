/*
 * Turns runtime variables into flag entries that can be set and read as text. Each Describe
 * overload picks a parser and a formatter for its type of variable and hands them to DescribeWith,
 * which binds them to the variable. Setting text runs the entry's parse, which says whether the
 * text was taken; reading runs format on the current value. The entry holds a reference, so the
 * variable must outlive it.
 */
#include "rex/flag.h"

#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace rex::cvar {
namespace {

// std::from_chars skips no spaces and takes no plus sign, so " 5" and "+5" give none, as does a
// number beyond the type's range. "20ms" gives 20.
template <typename Number>
std::optional<Number> ParseWhole(std::string_view text) {  // the digits at the start count, the rest is ignored
  Number number;
  const auto result = std::from_chars(text.data(), text.data() + text.size(), number);
  if (result.ec != std::errc()) return std::nullopt;
  return number;
}

template <typename Variable, typename Parse, typename Format>
FlagEntry DescribeWith(ValueType type, std::string name, std::string category, std::string description, Variable& value,
                       Parse parse, Format format) {
  FlagEntry entry;
  entry.name = std::move(name);
  entry.type = type;
  entry.category = std::move(category);
  entry.description = std::move(description);
  entry.format = [&value, format] { return format(value); };
  entry.parse = [&value, parse](std::string_view text) { return parse(value, text); };
  // Taken from the variable as it is now, so an entry has to be made before the default is
  // changed.
  entry.default_text = format(value);
  return entry;
}

// Text that can't be parsed leaves the old value in place and gives false.
template <typename Number>
bool StoreIfParsed(std::atomic<Number>& value, std::optional<Number> parsed) {
  if (parsed) value.store(*parsed, std::memory_order_relaxed);
  return parsed.has_value();
}

}  // namespace

// Case counts, and other text means false: "true" is true, "TRUE" is not.
bool ParseBool(std::string_view text) { return text == "1" || text == "yes" || text == "true"; }
std::optional<int32_t> ParseInt32(std::string_view text) { return ParseWhole<int32_t>(text); }

std::optional<double> ParseDouble(std::string_view text) {
  // strtod needs a closing zero, which a string_view need not have.
  const std::string copy(text);
  char* end = nullptr;
  const double number = std::strtod(copy.c_str(), &end);
  // Unlike with whole numbers, the text must be used up to its end: "1.5x" is refused. So are
  // "nan" and "1e999", which overflows to infinity.
  if (copy.empty() || end != copy.c_str() + copy.size() || !std::isfinite(number)) return std::nullopt;
  return number;
}

std::string FormatDouble(double value) {
  // This call only measures. The next one may write one byte more, for the closing zero, which
  // lands on the string's own: 0.5 gives "0.500000", 8 characters.
  std::string text(std::snprintf(nullptr, 0, "%f", value), '\0');
  std::snprintf(text.data(), text.size() + 1, "%f", value);
  return text;
}

// This parse takes whatever text it gets, so an unknown word switches the flag off and still
// counts as taken.
FlagEntry Describe(std::string name, std::string category, std::string description, std::atomic<bool>& value) {
  return DescribeWith(
      ValueType::kBool, std::move(name), std::move(category), std::move(description), value,
      [](std::atomic<bool>& to, std::string_view text) { return to = ParseBool(text), true; },
      [](const std::atomic<bool>& from) { return std::string(from ? "true" : "false"); });
}

FlagEntry Describe(std::string name, std::string category, std::string description, std::atomic<int32_t>& value) {
  return DescribeWith(
      ValueType::kInt32, std::move(name), std::move(category), std::move(description), value,
      [](std::atomic<int32_t>& to, std::string_view text) { return StoreIfParsed(to, ParseInt32(text)); },
      [](const std::atomic<int32_t>& from) { return std::to_string(from); });
}

FlagEntry Describe(std::string name, std::string category, std::string description, std::atomic<uint32_t>& value) {
  return DescribeWith(
      ValueType::kUint32, std::move(name), std::move(category), std::move(description), value,
      [](std::atomic<uint32_t>& to, std::string_view text) { return StoreIfParsed(to, ParseWhole<uint32_t>(text)); },
      [](const std::atomic<uint32_t>& from) { return std::to_string(from); });
}

FlagEntry Describe(std::string name, std::string category, std::string description, std::atomic<double>& value) {
  return DescribeWith(
      ValueType::kDouble, std::move(name), std::move(category), std::move(description), value,
      [](std::atomic<double>& to, std::string_view text) { return StoreIfParsed(to, ParseDouble(text)); },
      [](const std::atomic<double>& from) { return FormatDouble(from); });
}

FlagEntry Describe(std::string name, std::string category, std::string description, TextFlag& value) {
  return DescribeWith(
      ValueType::kText, std::move(name), std::move(category), std::move(description), value,
      [](TextFlag& to, std::string_view text) { return to.set(text), true; },
      [](const TextFlag& from) { return from.value(); });
}

}  // namespace rex::cvar
