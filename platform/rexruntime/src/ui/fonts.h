// The typefaces of the runtime's dialogs, built into the library.
#pragma once

#include <cstdint>
#include <span>

namespace rex::ui {

std::span<const uint8_t> RegularFont();
std::span<const uint8_t> SemiBoldFont();

}  // namespace rex::ui
