// What the Play page tells the player.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "launcher/app.h"

namespace launcher {

// The line at the top, empty when there is nothing to tell.
struct PlayNotice {
  bool is_error = false;
  std::string text;
  const char* link = nullptr;
  Page page = kNoPage;  // that the link opens; none: the folder with the logs
};

PlayNotice CurrentNotice(const App& app);

// A part of the bar at the bottom.
struct SummaryPart {
  int32_t icon;
  std::string text;
  Page page = kNoPage;  // that a click opens
};

std::vector<SummaryPart> SummaryParts(const App& app);

}  // namespace launcher
