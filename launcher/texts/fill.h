// A text with its printf placeholders filled, however long it becomes.
#pragma once

#include <cstdio>
#include <string>

namespace launcher {

template <typename... Values>
std::string Fill(const char* text, Values... values) {
  const int length = std::snprintf(nullptr, 0, text, values...);
  if (length < 0) return text;
  std::string filled(length + 1, '\0');
  std::snprintf(filled.data(), filled.size(), text, values...);
  filled.pop_back();
  return filled;
}

}  // namespace launcher
