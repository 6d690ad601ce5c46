// The drawings of the line icons, as SVG elements on a grid of 24 units: strokes run from 3 to 21, ends and joins are
// round. Indexed by launcher::ui::Icon.
#pragma once

#include <array>

namespace launcher::art {

extern const std::array<const char*, 44> kIconDrawings;

}  // namespace launcher::art
