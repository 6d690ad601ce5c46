/*
 * Cuts up the command line as one string, with quotes tracked but no escapes resolved.
 * PassedArguments skips the program's name with WithoutProgramName and then takes one argument
 * after another with FirstArgument, while ArgumentValue searches the whole string by itself. The
 * views returned point into the caller's text, which has to outlive them.
 */
#include "launcher/shell/command_line.h"

#include <algorithm>

namespace launcher {
namespace {

bool IsBlank(wchar_t letter) { return letter == L' ' || letter == L'\t'; }

// The argument at the beginning: up to the first blank outside quotes.
std::wstring_view FirstArgument(std::wstring_view text) {
  bool quoted = false;
  size_t length = 0;
  // Blanks end the argument only outside quotes: `--a="b c" d` gives the nine characters `--a="b
  // c"`, quotes kept. After an unclosed quote the rest belongs to it.
  for (; length < text.size() && (quoted || !IsBlank(text[length])); ++length) {
    if (text[length] == L'"') quoted = !quoted;
  }
  return text.substr(0, length);
}

}  // namespace

std::wstring_view WithoutProgramName(std::wstring_view command_line) {
  if (command_line.starts_with(L'"')) {
    const size_t end = command_line.find(L'"', 1);
    return end == command_line.npos ? std::wstring_view() : command_line.substr(end + 1);
  }
  return command_line.substr(std::min(command_line.find_first_of(L" \t"), command_line.size()));
}

std::wstring PassedArguments(std::wstring_view command_line, std::span<const std::wstring_view> dropped_prefixes) {
  std::wstring passed;
  std::wstring_view rest = WithoutProgramName(command_line);
  while (true) {
    // With nothing but blanks left the search gives npos, which min turns into the whole length.
    rest.remove_prefix(std::min(rest.find_first_not_of(L" \t"), rest.size()));
    if (rest.empty()) return passed;
    const std::wstring_view argument = FirstArgument(rest);
    rest.remove_prefix(argument.size());
    const auto begins = [&](std::wstring_view prefix) { return argument.starts_with(prefix); };
    if (std::ranges::none_of(dropped_prefixes, begins)) (passed += L' ') += argument;
  }
}

std::wstring_view ArgumentValue(std::wstring_view command_line, std::wstring_view prefix) {
  const size_t found = command_line.find(prefix);
  if (found == command_line.npos) return {};
  const std::wstring_view value = command_line.substr(found + prefix.size());
  // For `"a b" c` the closing quote is at 4, so 4 - 1 = 3 characters are taken: `a b`. Without a
  // closing quote or a blank the value runs to the end.
  return value.starts_with(L'"') ? value.substr(1, value.find(L'"', 1) - 1) : value.substr(0, value.find(L' '));
}

}  // namespace launcher
