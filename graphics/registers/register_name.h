#pragma once

#include <cstdint>
#include <string>

namespace rex::graphics {

// A register as reports show it: "RB_SURFACE_INFO(2000)", or "2400" where it has no name.
std::string RegisterName(uint32_t number);

}  // namespace rex::graphics
