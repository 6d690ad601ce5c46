/*
 * Converts between wide text and UTF-8, and cuts, trims, compares and splits texts. Decode is the
 * one judge of valid UTF-8: conversion puts a replacement character where it refuses a byte, while
 * the filter drops that byte. The functions that give string views point into the caller's text,
 * which has to outlive them.
 */
#include "files/texts.h"

#include <algorithm>
#include <cstdint>

namespace files {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

bool IsSurrogate(char32_t unit, char32_t first) { return unit >= first && unit < first + 0x400; }

// How many bytes the text's first character takes; 0: its first byte belongs to none.
size_t Decode(std::string_view text, char32_t& character) {
  // The least value that needs each length. Longer spellings are refused: C0 80 would decode to 0,
  // which is below 0x80.
  constexpr char32_t kLeast[] = {0, 0, 0x80, 0x800, 0x10000};
  const auto first = static_cast<uint8_t>(text[0]);
  const size_t length = first < 0x80   ? 1
                        : first < 0xC0 ? 0
                        : first < 0xE0 ? 2
                        : first < 0xF0 ? 3
                        : first < 0xF8 ? 4
                                       : 0;
  if (length == 0 || length > text.size()) return 0;
  // Keeps the first byte's payload: the mask is 0x1F for two bytes, 0x0F for three, 0x07 for four.
  character = length == 1 ? first : first & (0x7F >> length);
  for (const char byte : text.substr(1, length - 1)) {
    if ((byte & 0xC0) != 0x80) return 0;
    character = character << 6 | (byte & 0x3F);
  }
  const bool valid =
      character >= kLeast[length] && character <= 0x10FFFF && (character < 0xD800 || character >= 0xE000);
  return valid ? length : 0;
}

void Append(std::string& text, char32_t character) {
  const int more = character < 0x80 ? 0 : character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
  constexpr uint8_t kHeads[] = {0, 0xC0, 0xE0, 0xF0};
  // U+20AC takes two more bytes: E2 holds the top bits, then 82 and AC six bits each.
  text += static_cast<char>(kHeads[more] | character >> 6 * more);
  for (int left = more - 1; left >= 0; --left) text += static_cast<char>(0x80 | (character >> 6 * left & 0x3F));
}

bool StartsCharacter(char byte) { return (byte & 0xC0) != 0x80; }

// Changes ASCII letters only, whatever the locale, so the bytes of longer UTF-8 characters stay
// intact.
char Lower(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + ('a' - 'A')) : letter; }

}  // namespace

std::string ToUtf8(std::wstring_view text) {
  std::string utf8;
  for (size_t i = 0; i < text.size(); ++i) {
    char32_t character = text[i];
    // D83D DE00 becomes 0x1F600, and `++i` uses up the second half. A half without its partner is
    // replaced below.
    if (IsSurrogate(character, 0xD800) && i + 1 < text.size() && IsSurrogate(text[i + 1], 0xDC00)) {
      character = 0x10000 + ((character - 0xD800) << 10) + (text[++i] - 0xDC00);
    } else if (IsSurrogate(character, 0xD800) || IsSurrogate(character, 0xDC00)) {
      character = kReplacement;
    }
    Append(utf8, character);
  }
  return utf8;
}

std::wstring FromUtf8(std::string_view text) {
  std::wstring wide;
  while (!text.empty()) {
    char32_t character = 0;
    const size_t length = Decode(text, character);
    if (length == 0) character = kReplacement;
    // A refused byte is skipped alone, so decoding picks up again at the very next one and the
    // loop always moves on.
    text.remove_prefix(std::max<size_t>(length, 1));
    if (sizeof(wchar_t) == 2 && character >= 0x10000) {
      wide += static_cast<wchar_t>(0xD800 + ((character - 0x10000) >> 10));
      // Subtracting 0x10000 wouldn't change the low ten bits, so they are taken directly.
      character = 0xDC00 + (character & 0x3FF);
    }
    wide += static_cast<wchar_t>(character);
  }
  return wide;
}

std::string WithoutInvalidUtf8(std::string_view text) {
  std::string valid;
  char32_t character = 0;
  while (!text.empty()) {
    const size_t length = Decode(text, character);
    valid += text.substr(0, length);
    text.remove_prefix(std::max<size_t>(length, 1));
  }
  return valid;
}

// Filtering only ever drops bytes, so an equal size means that nothing was invalid.
bool IsUtf8(std::string_view text) { return WithoutInvalidUtf8(text).size() == text.size(); }

bool IsMarkedUtf16(std::string_view text) { return text.starts_with("\xFF\xFE") || text.starts_with("\xFE\xFF"); }

size_t Utf8Length(std::string_view text) { return std::ranges::count_if(text, StartsCharacter); }

// Stops at the start of the first character too many, so the last one kept has all its bytes.
std::string_view Utf8Prefix(std::string_view text, size_t characters) {
  size_t started = 0;
  const auto end =
      std::ranges::find_if(text, [&](char byte) { return StartsCharacter(byte) && ++started > characters; });
  return text.substr(0, end - text.begin());
}

std::string_view Utf8Within(std::string_view text, size_t bytes) {
  // Also makes sure that `text[bytes]`, the first byte left out, exists below. If it continues a
  // character, the cut moves back to that character's start.
  if (text.size() <= bytes) return text;
  while (bytes > 0 && !StartsCharacter(text[bytes])) --bytes;
  return text.substr(0, bytes);
}

std::string_view Trim(std::string_view text, std::string_view blanks) {
  const size_t first = text.find_first_not_of(blanks);
  if (first == text.npos) return {};
  return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

bool EqualsIgnoringCase(std::string_view a, std::string_view b) { return std::ranges::equal(a, b, {}, Lower, Lower); }

std::string ToLower(std::string_view text) {
  std::string lower(text);
  std::ranges::transform(lower, lower.begin(), Lower);
  return lower;
}

// Empty lines are left out, so positions in the result aren't line numbers of the text.
std::vector<std::string_view> Lines(std::string_view text) {
  std::vector<std::string_view> lines;
  while (!text.empty()) {
    std::string_view line = text.substr(0, text.find('\n'));
    // The last line may have no line feed to remove.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    while (line.ends_with('\r')) line.remove_suffix(1);
    if (!line.empty()) lines.push_back(line);
  }
  return lines;
}

}  // namespace files
