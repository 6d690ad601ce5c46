/*
 * Turns the option list of a fetch instruction into bits of its three words. Two tables say where
 * each option lies and how its text is read; EncodeOptions walks the list, ValueOf converts a
 * value and SetBits stores it. Fields that the text doesn't name keep what the caller put into the
 * words, so defaults have to be there before the call.
 */
#include "tools/microcode/fetches.h"

#include <cmath>
#include <cstdlib>
#include <span>

#include "tools/microcode/opcodes.h"

namespace microcode {
namespace {

constexpr std::array<NamedValue, 2> kBool = {{{"false", 0}, {"true", 1}}};
constexpr std::array<NamedValue, 2> kNumberFormats = {{{"normalized", 0}, {"integer", 1}}};

struct Option {
  std::string_view name;
  uint8_t word, first_bit, width;
  std::span<const NamedValue> names;  // empty: a number
  bool is_signed = false;
  double units = 1;  // stored for each 1 of the text
  int bias = 0;      // taken from the text's value
};

const Option kVertexOptions[] = {
    {"RoundIndex", 1, 15, 1, kBool},
    {"ExpAdjust", 1, 24, 6, {}, true},
    {"Offset", 2, 8, 23, {}, true},
    {"DataFormat", 1, 16, 6, kVertexFormats},
    {"Stride", 2, 0, 8, {}},
    {"Signed", 1, 12, 1, kBool},
    {"NumFormat", 1, 13, 1, kNumberFormats},
    {"SignedFraction", 1, 14, 1, kBool},
    {"PrefetchCount", 0, 27, 3, {}, false, 1, 1},
};

// LODBias is stored in sixteenths, so its seven signed bits hold -4 to 3.9375; the offsets are
// stored in halves, so five signed bits hold -8 to 7.5.
const Option kTextureOptions[] = {
    {"FetchValidOnly", 0, 19, 1, kBool},      {"UnnormalizedTextureCoords", 0, 25, 1, kBool},
    {"MagFilter", 1, 12, 2, kFilters},        {"MinFilter", 1, 14, 2, kFilters},
    {"MipFilter", 1, 16, 2, kFilters},        {"AnisoFilter", 1, 18, 3, kAnisotropicFilters},
    {"VolMagFilter", 1, 24, 2, kFilters},     {"VolMinFilter", 1, 26, 2, kFilters},
    {"UseComputedLOD", 1, 28, 1, kBool},      {"UseRegisterLOD", 1, 29, 1, kBool},
    {"UseRegisterGradients", 2, 0, 1, kBool}, {"LODBias", 2, 2, 7, {}, true, 16},
    {"OffsetX", 2, 16, 5, {}, true, 2},       {"OffsetY", 2, 21, 5, {}, true, 2},
    {"OffsetZ", 2, 26, 5, {}, true, 2},
};

std::string_view Trim(std::string_view text) {
  const size_t first = text.find_first_not_of(" \t\r");
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

// PrefetchCount=8 gives 8 * 1 - 1 = 7, below the limit of 8, while 0 gives -1 and is refused.
// LODBias=-1.5 gives -24, of which SetBits keeps the low seven bits, 0x68.
std::optional<uint32_t> ValueOf(const Option& option, const std::string& text) {
  // Named values skip the range check below, so those in a table must fit the option's width.
  if (!option.names.empty()) return Find(option.names, text);
  char* end = nullptr;
  const double value = std::strtod(text.c_str(), &end) * option.units - option.bias;
  const double limit = std::ldexp(1.0, option.width - (option.is_signed ? 1 : 0));
  // Refuses trailing characters, NaN and fractions of a unit, such as OffsetX=0.25, which would be
  // stored as 0.5.
  const bool whole = end != text.c_str() && *end == '\0' && value == std::floor(value);
  if (!whole || value >= limit || value < (option.is_signed ? -limit : 0)) return std::nullopt;
  // The step through int32_t matters: converting a negative double directly to an unsigned type is
  // undefined.
  return static_cast<uint32_t>(static_cast<int32_t>(value));
}

std::optional<std::string> EncodeOptions(std::span<const Option> options, std::string_view text,
                                         InstructionWords* words) {
  while (!Trim(text).empty()) {
    const size_t comma = text.find(',');
    const std::string_view item = Trim(text.substr(0, comma));
    // A comma at the end of the list is accepted, but an empty item before another option fails
    // the lookup.
    text.remove_prefix(comma == std::string_view::npos ? text.size() : comma + 1);
    const size_t equals = item.find('=');
    const std::string_view name = Trim(item.substr(0, equals));
    const std::string value(equals == std::string_view::npos ? "" : Trim(item.substr(equals + 1)));
    const Option* found = nullptr;
    for (const Option& option : options) {
      if (option.name == name) found = &option;
    }
    if (!found) return "no such option: " + std::string(name);
    const std::optional<uint32_t> bits = ValueOf(*found, value);
    if (!bits) return std::string(name) + " can't be " + value;
    // A repeated option replaces the earlier value. When a later item is refused, the options
    // before it are already stored.
    SetBits((*words)[found->word], found->first_bit, found->width, *bits);
  }
  return std::nullopt;
}

}  // namespace

std::optional<std::string> EncodeVertexFetchOptions(std::string_view text, InstructionWords* words) {
  return EncodeOptions(kVertexOptions, text, words);
}

std::optional<std::string> EncodeTextureFetchOptions(std::string_view text, InstructionWords* words) {
  return EncodeOptions(kTextureOptions, text, words);
}

}  // namespace microcode
