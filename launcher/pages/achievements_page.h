// What the Achievements page keeps while the launcher runs.
#pragma once

#include <cstddef>
#include <cstdint>
#include <set>

namespace launcher {

enum class AchievementFilter : int32_t { kAll = 0, kUnlocked = 1, kLocked = 2 };

// Whether the focus is on a secret achievement, for the footer.
enum class FocusedSecret : int32_t { kNone = 0, kHidden = 1, kRevealed = 2 };

struct AchievementsPageState {
  AchievementFilter filter = AchievementFilter::kAll;
  size_t selected = 0;
  std::set<uint32_t> revealed;  // ids of secrets that the player looked at
  FocusedSecret focus_kind = FocusedSecret::kNone;
};

}  // namespace launcher
