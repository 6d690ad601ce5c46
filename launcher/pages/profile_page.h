// The two sections of the Profile page.
#pragma once

#include "launcher/app.h"

namespace launcher {

void DrawProfileSummary(App& app, const ImRect& section);
void DrawProfileGames(App& app, const ImRect& section);

}  // namespace launcher
