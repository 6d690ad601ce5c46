// The title's achievements. Their names, texts and icons: image/achievements.cpp.
#pragma once

#include <cstdint>

namespace title {

enum class AchievementId : uint32_t {
  kFirstNote = 1,
  kFirstSong,
  kStreak10,
  kStreak50,
  kHammerOns,
  kLongSustain,
  kNoMiss,
  kChord,
  kAutoplayer,
  kSinger,
  kPause,
  kBackstage,
};
constexpr uint32_t kAchievements = 12;

}  // namespace title
