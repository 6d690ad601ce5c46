// An achievement as pages show it: its card, its picture, and what they say of it. One that is secret, and locked,
// stays hidden until the player looks at it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "launcher/app.h"

namespace launcher {

enum class AchievementFilter : int32_t { kAll = 0, kUnlocked = 1, kLocked = 2 };

// Positions in the list, the unlocked ones first, each group in the list's order.
std::vector<size_t> ShownAchievements(const AchievementList& list, AchievementFilter filter);

inline constexpr int32_t kShownWhileLocked = 8;  // among an achievement's flags; the others are secrets
bool IsSecret(const Achievement& achievement);   // still

struct AchievementTexts {
  std::string title;
  std::string description;
};
AchievementTexts TextsOf(const App& app, const Achievement& achievement, bool revealed = false);
std::string UnlockedText(const App& app, const Achievement& achievement);  // with the day, when it is known

struct AchievementCard {
  ui::Texture* icon = nullptr;
  bool revealed = false;  // a secret that the player looks at
  bool selected = false;
  bool hovered = false;
  bool focused = false;
};
void DrawAchievementCard(const App& app, const Achievement& achievement, const AchievementCard& card,
                         const ImRect& rect);

// The achievement's picture, made when it is first shown; null when it has none. `icons` has a place for each
// achievement.
ui::Texture* IconOf(AchievementList& list, std::vector<ui::Texture*>& icons, size_t index);

// The tile with an achievement's picture, dimmed while it is locked; a letter stands for a picture that is missing or
// not shown yet.
void DrawAchievementIcon(ui::Texture* texture, const ImRect& rect, bool unlocked, bool hidden);

}  // namespace launcher
