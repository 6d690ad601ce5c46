// Whose button glyphs the launcher shows.
#pragma once

#include <cstdint>

namespace launcher {

struct App;

void ShowGlyphsOf(uint32_t gamepad, App& app);

}  // namespace launcher
