#pragma once

#include <string>
#include <string_view>

namespace rex::string {

// A text that grows piece by piece and can be used again.
class StringBuffer {
 public:
  void Reset() { text_.clear(); }
  void Append(std::string_view text) { text_ += text; }
  void Append(char letter) { text_ += letter; }
  const std::string& to_string() const { return text_; }

 private:
  std::string text_;
};

}  // namespace rex::string
