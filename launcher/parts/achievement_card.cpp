/*
 * Draws achievements as cards and icons, and decides how much of a secret one is shown.
 * Throughout, an unlock time of 0 means locked, and a locked achievement without kShownWhileLocked
 * is secret until the caller says it is revealed. ShownAchievements gives the indexes to draw,
 * IconOf makes the texture for such an index when first asked, and DrawAchievementCard puts icon
 * and texts together. Text and icon follow the same test, so neither gives away what the other
 * hides.
 */
#include "launcher/parts/achievement_card.h"

#include <algorithm>

#include "launcher/texts/fill.h"
#include "launcher/texts/text_ids.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr uint32_t kCardColour = 0xFF1A1717;
constexpr uint32_t kSelectedColour = 0xFF211D1D;
constexpr float kRounding = 14.0f;
constexpr ui::TextStyle kTitle = {ui::kSemiBold, 17.0f};
constexpr ui::TextStyle kScore = {ui::kRegular, 14.0f};
constexpr ui::TextStyle kLetter = {ui::kDisplaySemiBold, 26.0f};

// Returns the height of the title, which is cut behind its second line.
float DrawTitle(const std::string& title, ImVec2 position, float width, uint32_t colour, bool draw) {
  constexpr float kSpacing = 1.25f;
  // Two lines are measured and not reckoned, so the limit follows the font and spacing. A short
  // title keeps its own smaller height.
  const float two_lines = ui::DrawWrappedText(kTitle, {}, width, kSpacing, 0, "A\nA", false);
  const float height = std::min(ui::DrawWrappedText(kTitle, {}, width, kSpacing, 0, title, false), two_lines);
  if (!draw) return height;
  // The whole title is laid out, and the clip hides what lies below the second line. It is
  // intersected with the clip already set, so a card partly scrolled out of sight doesn't draw
  // over its surroundings.
  ImGui::PushClipRect(position, position + ImVec2(width, height), true);
  ui::DrawWrappedText(kTitle, position, width, kSpacing, colour, title);
  ImGui::PopClipRect();
  return height;
}

void DrawCardText(const App& app, const Achievement& achievement, bool revealed, const ImRect& card) {
  constexpr float kGap = 5.0f;
  const bool unlocked = achievement.unlock_time != 0;
  // The icon starts 20 units in and is 56 wide, so 92 leaves a gap of 16, the same as the margin
  // on the right.
  const float x = card.Min.x + Scaled(92.0f), width = card.Max.x - Scaled(16.0f) - x;
  const std::string title = TextsOf(app, achievement, revealed).title;
  const float title_height = DrawTitle(title, {}, width, 0, false);
  float y = card.GetCenter().y - (title_height + Scaled(kGap) + ui::LineHeight(kScore)) * 0.5f;
  DrawTitle(title, {x, y}, width, unlocked ? colours::kText : colours::kDimText, true);

  // From here on y is the middle of the score's line and no longer a top edge, which is what the
  // text, badge and padlock below are placed by.
  y += title_height + Scaled(kGap) + ui::LineHeight(kScore) * 0.5f;
  const std::string score = std::to_string(achievement.gamerscore) + " G";
  const float end =
      ui::DrawTextOnLine(kScore, x, y, unlocked ? colours::kMutedText : colours::kDimText, score) + Scaled(8.0f);
  // The badge stays after unlocking, with its plain wording, because IsSecret is false by then.
  // Only one still locked but revealed gets the other wording, and the padlock is left to locked
  // ones that were never secret.
  if (!(achievement.flags & kShownWhileLocked)) {
    const bool shown = IsSecret(achievement) && revealed;
    ui::DrawBadge({end, y}, app.strings[shown ? text::kSecretRevealed : text::kSecret], false);
  } else if (!unlocked) {
    ui::DrawIcon(ui::kIconPadlock, {end, y - Scaled(7.0f)}, 14.0f, colours::kDimText, 2.0f);
  }
}

}  // namespace

// Two passes put the unlocked ones first, each group in the list's order. Unlock times 0, 5, 0, 9
// give the indexes 1, 3, 0, 2, and with the kLocked filter just 0, 2.
std::vector<size_t> ShownAchievements(const AchievementList& list, AchievementFilter filter) {
  std::vector<size_t> shown;
  for (const bool unlocked : {true, false}) {
    if (filter == (unlocked ? AchievementFilter::kLocked : AchievementFilter::kUnlocked)) continue;
    for (size_t index = 0; index < list.items.size(); ++index)
      if ((list.items[index].unlock_time != 0) == unlocked) shown.push_back(index);
  }
  return shown;
}

bool IsSecret(const Achievement& achievement) {
  return !achievement.unlock_time && !(achievement.flags & kShownWhileLocked);
}

AchievementTexts TextsOf(const App& app, const Achievement& achievement, bool revealed) {
  if (IsSecret(achievement) && !revealed)
    return {app.strings[text::kSecretAchievement], app.strings[text::kSecretAchievementHelp]};
  // A locked one that isn't secret shows its own description for that state, if it has one.
  // Revealing shows the full description instead, and so does an empty text.
  const bool locked = !achievement.unlock_time && !revealed && !achievement.unachieved_description.empty();
  return {achievement.label, locked ? achievement.unachieved_description : achievement.description};
}

std::string UnlockedText(const App& app, const Achievement& achievement) {
  const std::string date = FormatDate(achievement.unlock_time, app.language);
  // Without a date to show, the text just says that it is unlocked.
  return date.empty() ? app.strings[text::kAchievementUnlocked] : Fill(app.strings[text::kUnlockedOn], date.c_str());
}

void DrawAchievementCard(const App& app, const Achievement& achievement, const AchievementCard& card,
                         const ImRect& rect) {
  const uint32_t colour = card.selected ? kSelectedColour : card.hovered ? ui::Lighten(kCardColour) : kCardColour;
  ui::FillRect(rect, colour, kRounding);
  if (card.focused) ui::HighlightRect(rect, kRounding);
  const ImVec2 icon(rect.Min.x + Scaled(20.0f), rect.GetCenter().y - Scaled(28.0f));
  DrawAchievementIcon(card.icon, {icon, icon + ImVec2(1.0f, 1.0f) * Scaled(56.0f)}, achievement.unlock_time != 0,
                      IsSecret(achievement) && !card.revealed);
  DrawCardText(app, achievement, card.revealed, rect);
}

// The texture is made on first use and kept in icons, which runs parallel to the list's items and
// must not be longer. The pixels are emptied afterwards even if no texture came of them, so a
// failure isn't repeated every frame.
ui::Texture* IconOf(AchievementList& list, std::vector<ui::Texture*>& icons, size_t index) {
  if (index >= icons.size()) return nullptr;
  Achievement& achievement = list.items[index];
  if (!icons[index] && !achievement.icon_pixels.empty()) {
    icons[index] = ui::CreateTexture(achievement.icon_pixels.data(), achievement.icon_width, achievement.icon_height);
    achievement.icon_pixels = {};
  }
  return icons[index];
}

void DrawAchievementIcon(ui::Texture* texture, const ImRect& rect, bool unlocked, bool hidden) {
  constexpr float kIconRounding = 12.0f;
  // A locked icon is drawn at 0x73 of 0xFF, about 45% opacity. Without a texture, or while the
  // achievement is hidden, a letter on a plain field takes its place.
  if (texture && !hidden) return ui::DrawImageRounded(texture, rect, kIconRounding, unlocked ? 0xFFFFFFFF : 0x73FFFFFF);
  ui::FillRect(rect, colours::kField, kIconRounding);
  const char* const letter = hidden ? "?" : "G";
  const ImVec2 centre = rect.GetCenter();
  ui::DrawTextOnLine(kLetter, centre.x - ui::MeasureText(kLetter, letter).x * 0.5f, centre.y, colours::kDimText,
                     letter);
}

}  // namespace launcher
