/*
 * Builds the achievement list and the icons that make_title puts into the title's image. A table
 * holds a row for each achievement; Achievements turns the rows into image records with English
 * and German texts and has Icon paint a picture for each. Both kinds of icon are painted on a
 * Picture in memory and come back as PNG bytes, so no picture files are read.
 */
#include "platform/title/image/achievements.h"

#include <cmath>
#include <string_view>

#include "platform/title/achievements.h"
#include "platform/title/image/picture.h"

namespace title::image {
namespace {

constexpr uint32_t kShownWhileLocked = 8;

// The text arrays hold English first and German second, and Achievements relies on that order. The
// assertion below the table checks the number of rows only, not that each id has its own.
struct Row {
  AchievementId id;
  uint32_t gamerscore;
  bool secret;
  const char* sign;     // on the icon
  const char* name[2];  // English, German
  const char* description[2];
};
// clang-format off
const Row kRows[] = {
    {AchievementId::kFirstNote, 10, false, "1", {"First Note", "Erste Note"}, {"Hit a note", "Eine Note getroffen"}},
    {AchievementId::kFirstSong, 50, false, "END", {"Curtain Call", "Vorhang"},
     {"Finish the song", "Das Lied zu Ende gespielt"}},
    {AchievementId::kStreak10, 20, false, "10", {"Warm Fingers", "Warme Finger"},
     {"Hit 10 notes in a row", "10 Noten in Folge getroffen"}},
    {AchievementId::kStreak50, 80, false, "50", {"Hot Fingers", "Heiße Finger"},
     {"Hit 50 notes in a row", "50 Noten in Folge getroffen"}},
    {AchievementId::kHammerOns, 30, false, "H", {"No Pick Needed", "Ohne Anschlag"},
     {"Hammer 10 notes on in one song", "10 Noten in einem Lied ohne Anschlag gespielt"}},
    {AchievementId::kLongSustain, 20, false, "=", {"Let It Ring", "Ausklingen lassen"},
     {"Hold a note to its end", "Eine Note bis zum Ende gehalten"}},
    {AchievementId::kNoMiss, 150, false, "*", {"Spotless", "Makellos"},
     {"Finish the song without a miss", "Das Lied ohne Fehler gespielt"}},
    {AchievementId::kChord, 10, false, "2X", {"Two at Once", "Zwei auf einmal"},
     {"Hit a chord", "Einen Akkord getroffen"}},
    {AchievementId::kAutoplayer, 5, true, "A", {"Leaning Back", "Zurückgelehnt"},
     {"Let the guitar play by itself", "Die Gitarre von selbst spielen lassen"}},
    {AchievementId::kSinger, 30, false, "V", {"In Tune", "Gut gestimmt"},
     {"Reach 1000 vocal points", "1000 Punkte beim Gesang erreicht"}},
    {AchievementId::kPause, 5, true, "II", {"Deep Breath", "Durchatmen"}, {"Pause the song", "Das Lied angehalten"}},
    {AchievementId::kBackstage, 15, true, "?", {"Backstage", "Hinter der Bühne"},
     {"Look at the counters", "Die Zähler angesehen"}},
};
// clang-format on
static_assert(std::size(kRows) == kAchievements);

// Paints a shaded disc with a bright ring and writes the sign over its middle.
std::vector<uint8_t> Icon(const char* sign, uint32_t number) {
  Picture picture(64, 64);
  // Spreads the ids around the colour circle: with 12 achievements, id 3 gives 3 / 12 of a turn,
  // about 1.57.
  const float hue = static_cast<float>(number) / kAchievements * 6.2832f;
  picture.Paint([&](float x, float y) {
    const float distance = std::hypot(x - 0.5f, y - 0.5f) * 2;
    // The distance is 1 at the middle of the icon's edges. Beyond 0.95 it is dark, from 0.84 on
    // lies the ring, and inside it the light falls with y, by 0.45 over the icon's height.
    const float light = distance > 0.95f ? 0.12f : distance > 0.84f ? 0.95f : 0.75f - 0.45f * y;
    return Argb(1, light * (0.6f + 0.4f * std::cos(hue)), light * (0.6f + 0.4f * std::cos(hue - 2.1f)),
                light * (0.6f + 0.4f * std::cos(hue + 2.1f)));
  });
  // A letter is 5 pixels wide with 1 between letters, times the size. "END" gets size 2, so it is
  // 17 * 2 = 34 wide and starts at 32 - 17 = 15.
  const int length = static_cast<int>(std::string_view(sign).size()), size = length > 2 ? 2 : 3;
  picture.Text(sign, 32 - (6 * length - 1) * size / 2, 32 - 7 * size / 2, size, 0xFFFFFFFFu);
  return Png(picture);
}

}  // namespace

std::vector<rex::system::ImageAchievement> Achievements() {
  std::vector<rex::system::ImageAchievement> achievements;
  for (const Row& row : kRows) {
    const auto texts = [](const char* const(&both)[2]) {
      return rex::system::LocalizedText{{"en", both[0]}, {"de", both[1]}};
    };
    rex::system::ImageAchievement achievement;
    achievement.id = static_cast<uint32_t>(row.id);
    achievement.gamerscore = row.gamerscore;
    // A secret row gets no flag, so its entry isn't shown before it is earned.
    achievement.flags = row.secret ? 0 : kShownWhileLocked;
    achievement.label = texts(row.name);
    achievement.description = texts(row.description);
    achievement.unachieved_description = achievement.description;
    achievement.icon = Icon(row.sign, achievement.id);
    achievements.push_back(std::move(achievement));
  }
  return achievements;
}

std::vector<uint8_t> TitleIcon() {
  Picture picture(128, 128);
  picture.Paint([](float x, float y) {
    const float lane = std::floor(x * 5), middle = std::abs(x * 5 - lane - 0.5f);
    // The gem's middle lies at y = 0.75 in lane 2, 0.63 beside it and 0.51 in the outer lanes, so
    // the five form a V. The factor 5 measures y in lane widths, as `middle` is, which keeps the
    // gems round.
    const float gem = std::hypot(middle, (y - 0.75f + 0.12f * std::abs(lane - 2)) * 5);
    return gem < 0.38f ? Argb(1, 1, 0.75f, 0.2f) : Argb(1, 0.10f + 0.25f * y, 0.08f, 0.20f + 0.2f * (1 - middle));
  });
  return Png(picture);
}

}  // namespace title::image
