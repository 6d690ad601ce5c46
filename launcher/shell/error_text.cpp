/*
 * Takes Windows' own words for a code and, without them, falls back to the bare number.
 */
#include "launcher/shell/error_text.h"

#include "files/windows_error.h"

namespace launcher {

std::string ErrorText(uint32_t code) {
  std::string text = files::WindowsErrorText(code);
  if (text.empty()) return "Error " + std::to_string(code);
  if (text.ends_with('.')) text.pop_back();
  return text;
}

}  // namespace launcher
