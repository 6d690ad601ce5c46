// What Windows says about an error.
#pragma once

#include <cstdint>
#include <string>

namespace files {

// UTF-8, in one line; empty when Windows has no words for it. Knows WinHTTP's errors too.
std::string WindowsErrorText(uint32_t code);

}  // namespace files
