// Shows the title's counters over the picture.
#pragma once

#include "platform/title/guest/frame.h"

namespace title {

void DrawDebugPanel(Frame& frame);

}  // namespace title
