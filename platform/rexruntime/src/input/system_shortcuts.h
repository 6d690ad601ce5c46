// Windows' shortcuts that held or repeated play keys would set off: Shift pressed five times, Num Lock held, Right
// Shift held. They are Windows' own settings, so they are given back when the game leaves the front.
#pragma once

namespace rex::input {

void HoldSystemShortcuts();
void ReleaseSystemShortcuts();  // nothing when they are not held; any thread

}  // namespace rex::input
