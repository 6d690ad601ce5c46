// The names that keys have in the options and key binds. Scancodes are the USB keyboard's usage numbers, as SDL's are.
#pragma once

#include <optional>
#include <string_view>

namespace controllers {

inline constexpr int kScancodeCount = 512;

std::string_view KeyName(int scancode);                  // "" for a key without a name
std::optional<int> FindScancode(std::string_view name);  // names are compared by letter case too

}  // namespace controllers
