// Texts as files hold them: UTF-8.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

namespace files {

// Between UTF-8 and Windows' UTF-16; what can't be converted becomes U+FFFD.
std::string ToUtf8(std::wstring_view text);
std::wstring FromUtf8(std::string_view text);

bool IsUtf8(std::string_view text);
bool IsMarkedUtf16(std::string_view text);              // as Windows PowerShell writes it
std::string WithoutInvalidUtf8(std::string_view text);  // the bytes that belong to no character are gone
size_t Utf8Length(std::string_view text);               // in characters
std::string_view Utf8Prefix(std::string_view text, size_t characters);
std::string_view Utf8Within(std::string_view text, size_t bytes);  // the whole characters that have room there

inline constexpr std::string_view kWhiteSpace = " \t\n\v\f\r";
std::string_view Trim(std::string_view text, std::string_view blanks = kWhiteSpace);  // without them around it

// Calls `take` with every piece between separators that holds more than white space, trimmed.
template <typename Take>
void ForEachPiece(std::string_view text, char separator, Take take) {
  while (!text.empty()) {
    const size_t end = std::min(text.find(separator), text.size());
    if (const std::string_view piece = Trim(text.substr(0, end)); !piece.empty()) take(piece);
    text.remove_prefix(std::min(end + 1, text.size()));
  }
}

bool EqualsIgnoringCase(std::string_view a, std::string_view b);  // of ASCII letters
std::string ToLower(std::string_view text);                       // the same letters

// Those that aren't empty, without their ends, whichever these are.
std::vector<std::string_view> Lines(std::string_view text);

}  // namespace files
