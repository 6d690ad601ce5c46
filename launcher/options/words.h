// Small readings of the texts in the options files.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "files/texts.h"

namespace launcher {

using files::EqualsIgnoringCase;
using files::Trim;
std::vector<std::string_view> SplitAtCommas(std::string_view text);
// As strtol reads it: "12abc" gives 12, "abc" gives `otherwise`; out of range gives the nearest number.
int32_t LeadingNumber(std::string_view text, int32_t otherwise = 0);

}  // namespace launcher
