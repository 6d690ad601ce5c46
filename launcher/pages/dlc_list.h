// The content page's list of packages and installed copies: groups that open and fold, with a switch for each row and
// one for the whole group. What the player changes is done at once.
#pragma once

#include <vector>

#include "launcher/app.h"
#include "launcher/pages/dlc_groups.h"
#include "launcher/ui/widgets.h"

namespace launcher {

// The small red buttons that remove copies.
inline constexpr ui::ButtonLook kRemoveLook = {
    .kind = ui::kButtonDanger, .text = {ui::kSemiBold, 14.0f}, .height = 34.0f, .padding = 16.0f, .rounding = 10.0f};

void DrawDlcList(App& app, const std::vector<DlcGroup>& groups, const ImRect& area);

}  // namespace launcher
