// What Windows says about an error, for the player.
#pragma once

#include <cstdint>
#include <string>

namespace launcher {

// UTF-8, without the dot at its end; "Error 12002" when Windows has no words for it. Knows WinHTTP's errors too.
std::string ErrorText(uint32_t code);

}  // namespace launcher
