// The content page's list of packages and installed copies: groups that open and fold, with a switch for each row and
// one for the whole group. What the player changes is done at once.
#pragma once

#include <vector>

#include "launcher/app.h"
#include "launcher/pages/dlc_groups.h"

namespace launcher {

void DrawDlcList(App& app, const std::vector<DlcGroup>& groups, const ImRect& area);

}  // namespace launcher
