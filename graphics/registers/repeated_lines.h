// Keeps the log readable: what fails in one frame mostly fails in the next as well.
#pragma once

#include <string_view>

namespace rex::graphics {

// What the next line of that text ends with: " (not logged again)" on the last one, and null when there were enough.
// Any thread.
const char* RepeatedLineEnd(std::string_view text);

}  // namespace rex::graphics
