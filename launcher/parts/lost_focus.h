// For pages whose lists change under the focus: another filter is chosen, or a controller goes.
#pragma once

#include "launcher/app.h"

namespace launcher {

// At the page's end. Where what had the focus is gone, the focus begins anew in the page.
void FindLostFocus(const App& app);

}  // namespace launcher
