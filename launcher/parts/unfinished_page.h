// Stands in for the pages that are not built yet. It goes with the last of them.
#pragma once

#include "launcher/app.h"

namespace launcher {

void DrawUnfinishedPage(const App& app, const ImRect& rect);

}  // namespace launcher
