// What the Achievements page keeps while the launcher runs.
#pragma once

#include <cstddef>
#include <cstdint>
#include <set>

#include "launcher/parts/achievement_card.h"

namespace launcher {

// Whether the focus is on a secret achievement, for the footer.
enum class FocusedSecret : int32_t { kNone = 0, kHidden = 1, kRevealed = 2 };

struct AchievementsPageState {
  AchievementFilter filter = AchievementFilter::kAll;
  size_t selected = SIZE_MAX;   // none yet: the first one that is shown
  std::set<uint32_t> revealed;  // ids of secrets that the player looked at
  FocusedSecret focus_kind = FocusedSecret::kNone;
};

}  // namespace launcher
