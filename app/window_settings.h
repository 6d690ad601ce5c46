// How the window's flags and sizes are read.
#pragma once

#include <cstdint>
#include <string_view>

namespace rex {

// "2", "0x2", "2h" and "-1"; 0 when no number can be read.
int32_t ReadInteger(std::string_view text);

// A length in pixels as it would be at the base DPI, rounded up. A DPI of 0 is not known and taken for the base.
uint32_t ToLogicalLength(uint32_t pixels, uint32_t dpi);

}  // namespace rex
