// Reads one line of assembly from left to right. Every operation skips the white space before it.
#pragma once

#include <cctype>
#include <charconv>
#include <optional>
#include <string_view>

namespace microcode {

// Holds a view of the unread text and shortens it from the front, so the characters must outlive
// the reader. Accept compares only a prefix: "exec" also matches the start of "exece", so a caller
// has to try the longer word first or read it with Word. Word gives an empty view when no word
// character follows, and Peek gives '\0' at the end. A number that is malformed or out of range
// yields nothing and stays unread.
class LineReader {
 public:
  explicit LineReader(std::string_view text) : text_(text) {}

  bool AtEnd() {
    SkipSpace();
    return text_.empty();
  }
  char Peek() {
    SkipSpace();
    return text_.empty() ? '\0' : text_.front();
  }
  std::string_view Rest() {
    SkipSpace();
    return text_;
  }
  bool Accept(std::string_view expected) {
    SkipSpace();
    if (!text_.starts_with(expected)) return false;
    text_.remove_prefix(expected.size());
    return true;
  }
  std::string_view Word() {  // letters, digits, "_"
    SkipSpace();
    size_t size = 0;
    while (size < text_.size() && (std::isalnum(static_cast<unsigned char>(text_[size])) || text_[size] == '_')) ++size;
    return Take(size);
  }
  template <typename Number>
  std::optional<Number> Take() {
    SkipSpace();
    Number value{};
    const auto [end, error] = std::from_chars(text_.data(), text_.data() + text_.size(), value);
    if (error != std::errc()) return std::nullopt;
    text_.remove_prefix(static_cast<size_t>(end - text_.data()));
    return value;
  }

 private:
  void SkipSpace() {
    while (!text_.empty() && std::isspace(static_cast<unsigned char>(text_.front()))) text_.remove_prefix(1);
  }
  std::string_view Take(size_t size) {
    const std::string_view taken = text_.substr(0, size);
    text_.remove_prefix(size);
    return taken;
  }

  std::string_view text_;
};

}  // namespace microcode
