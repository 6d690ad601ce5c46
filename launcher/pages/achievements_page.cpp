// The game's achievements: how many are unlocked, a grid of cards and a line on the selected one.
#include <algorithm>
#include <cmath>

#include "launcher/pages/achievement_icon.h"
#include "launcher/pages/achievements_page.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/text_ids.h"
#include "launcher/ui/kit.h"

namespace launcher {

namespace {

constexpr int32_t kShownWhileLocked = 8;
constexpr uint32_t kCardColour = 0xFF1A1717;
constexpr uint32_t kSelectedCardColour = 0xFF211D1D;
constexpr size_t kColumns = 4;

constexpr ui::TextStyle kTitle{ui::kDisplaySemiBold, 44.0f, 0.015f};
constexpr ui::TextStyle kNumber{ui::kSemiBold, 16.0f};
constexpr ui::TextStyle kTotal{ui::kRegular, 16.0f};
constexpr ui::TextStyle kEmptyTitle{ui::kSemiBold, 18.0f};
constexpr ui::TextStyle kBody{ui::kRegular, 15.0f};
constexpr ui::TextStyle kLabel{ui::kSemiBold, 17.0f};
constexpr ui::TextStyle kSmall{ui::kRegular, 14.0f};
constexpr ui::TextStyle kScore{ui::kDisplayMedium, 20.0f, 0.01f};
constexpr ui::TextStyle kLetter{ui::kDisplaySemiBold, 26.0f};

using enum AchievementFilter;
constexpr int32_t kFilterCount = 3;

// "Unlocked (%d)" without its count.
std::string StripCountPlaceholder(std::string text) {
  if (const size_t count = text.find("(%d)"); count != std::string::npos) text.erase(count, 4);
  while (text.ends_with(' ')) text.pop_back();
  return text;
}

// A line of text around a height; gives where it ends.
float DrawOnLine(const ui::TextStyle& style, float x, float middle, uint32_t colour, std::string_view text) {
  ui::DrawText(style, {x, middle - ui::LineHeight(style) / 2}, colour, text);
  return x + ui::MeasureText(style, text).x;
}

class AchievementsFrame {
 public:
  AchievementsFrame(App& app, const ImRect& rect)
      : app_(app),
        state_(app.achievements_page),
        rect_(rect),
        left_(rect.Min.x + ui::Scaled(56.0f)),
        right_(rect.Max.x - ui::Scaled(56.0f)),
        title_middle_(rect.Min.y + ui::Scaled(20.0f + 24.2f)) {}

  void Draw() {
    state_.focus_kind = FocusedSecret::kNone;
    const float title_end = DrawOnLine(kTitle, left_, title_middle_, ui::colours::kText, Text(text::kAchievements));
    if (!app_.achievements || app_.achievements->items.empty()) return DrawEmptyPage();
    DrawSummary(title_end + ui::Scaled(48.0f));
    DrawFilters();
    const std::vector<size_t> visible = VisibleCards();
    if (std::ranges::find(visible, state_.selected) == visible.end()) state_.selected = visible.empty() ? 0 : visible.front();
    if (visible.empty()) {
      const char* none = Text(text::kNoAchievementsInList);
      const float x = (left_ + right_ - ui::MeasureText(kBody, none).x) / 2;
      ui::DrawText(kBody, {x, rect_.Min.y + ui::Scaled(96.0f + 40.0f)}, ui::colours::kMutedText, none);
    } else {
      DrawGrid(visible);
    }
    DrawDetails(Items()[state_.selected]);
  }

 private:
  const char* Text(int32_t id) const { return app_.strings[id]; }
  const std::vector<Achievement>& Items() const { return app_.achievements->items; }
  bool IsRevealed(const Achievement& achievement) const { return state_.revealed.contains(achievement.id); }
  static bool IsSecret(const Achievement& achievement) {
    return !achievement.unlock_time && !(achievement.flags & kShownWhileLocked);
  }
  bool IsHidden(const Achievement& achievement) const { return IsSecret(achievement) && !IsRevealed(achievement); }

  void DrawEmptyPage() const {
    const float middle = (left_ + right_) / 2;
    const float wrap = ui::Scaled(520.0f);
    const char* text = Text(text::kNoAchievementsYetHelp);
    const float text_height = ui::DrawWrappedText(kBody, {}, wrap, 1.5f, 0, text, false);
    const float height = ui::Scaled(40.0f + 18.0f + 8.0f) + ui::LineHeight(kEmptyTitle) + text_height;
    float y = (rect_.Min.y + rect_.Max.y - height) / 2;
    ui::DrawIcon(ui::kIconTrophy, {middle - ui::Scaled(20.0f), y}, 40.0f, ui::colours::kDimText, 1.6f);
    y += ui::Scaled(40.0f + 18.0f);
    const char* title = Text(text::kNoAchievementsYet);
    ui::DrawText(kEmptyTitle, {middle - ui::MeasureText(kEmptyTitle, title).x / 2, y}, ui::colours::kText, title);
    y += ui::LineHeight(kEmptyTitle) + ui::Scaled(8.0f);
    ui::DrawWrappedText(kBody, {middle - wrap / 2, y}, wrap, 1.5f, ui::colours::kMutedText, text, true, 0.5f);
  }

  void DrawSummary(float x) const {
    const AchievementList& list = *app_.achievements;
    const float gap = ui::Scaled(20.0f);
    const auto pair = [&](int32_t number, const std::string& total) {
      x = DrawOnLine(kNumber, x, title_middle_, ui::colours::kText, std::to_string(number));
      x = DrawOnLine(kTotal, x, title_middle_, ui::colours::kMutedText, " / " + total) + gap;
    };
    pair(list.unlocked_count, std::to_string(list.items.size()));
    pair(list.unlocked_gamerscore, std::to_string(list.total_gamerscore) + " G");
    const float fraction =
        list.total_gamerscore ? static_cast<float>(list.unlocked_gamerscore) / static_cast<float>(list.total_gamerscore) : 0.0f;
    const float half = ui::Scaled(3.0f);
    ui::DrawProgress({x, title_middle_ - half, x + ui::Scaled(200.0f), title_middle_ + half}, fraction, ui::colours::kField,
                     ui::colours::kAccent);
    DrawOnLine(kTotal, x + ui::Scaled(200.0f) + gap, title_middle_, ui::colours::kMutedText, Fill("%ld %%", std::lround(fraction * 100)));
  }

  void DrawFilters() {
    const int32_t unlocked = app_.achievements->unlocked_count;
    const struct {
      std::string label;
      std::string count;
    } tabs[kFilterCount] = {
        {Text(text::kFilterAll), ""},
        {StripCountPlaceholder(Text(text::kAchievementsUnlockedCount)), std::to_string(unlocked)},
        {StripCountPlaceholder(Text(text::kAchievementsLockedCount)), std::to_string(Items().size() - unlocked)},
    };
    const auto count_width = [](const std::string& count) {
      return count.empty() ? 0.0f : ui::Scaled(6.0f) + ui::MeasureText(kTotal, count).x;
    };
    float end = right_;
    for (int32_t index = kFilterCount - 1; index >= 0; --index) {
      const auto& [label, count] = tabs[index];
      const float start = end - ui::MeasureText(kNumber, label).x - count_width(count);
      const ImRect tab(start, title_middle_ - ui::Scaled(18.0f), end, title_middle_ + ui::Scaled(18.0f));
      ImGui::PushID(index);
      ImGui::PushItemFlag(ImGuiItemFlags_NoNav, true);
      const uint32_t item = ui::ItemBehavior("##filter", tab);
      ImGui::PopItemFlag();
      ImGui::PopID();
      if (item & ui::kItemPressed) state_.filter = AchievementFilter{index};
      const bool current = state_.filter == AchievementFilter{index};
      const uint32_t colour = current                     ? ui::colours::kText
                              : item & ui::kItemHovered   ? ui::colours::kSecondaryText
                                                          : ui::colours::kMutedText;
      const float label_end = DrawOnLine(kNumber, start, title_middle_, colour, label);
      if (!count.empty()) DrawOnLine(kTotal, label_end + ui::Scaled(6.0f), title_middle_, ui::colours::kDimText, count);
      if (current) {
        ui::FillRect({tab.Min.x, tab.Max.y - ui::Scaled(3.0f), tab.Max.x, tab.Max.y}, ui::colours::kAccent, 3.0f,
                     ImDrawFlags_RoundCornersTop);
      }
      end = start - ui::Scaled(28.0f);
    }
    if (!ImGui::IsPopupOpen("", ImGuiPopupFlags_AnyPopupId) && ui::ActionPressed(ui::kActionX)) {
      state_.filter = AchievementFilter{(static_cast<int32_t>(state_.filter) + 1) % kFilterCount};
    }
  }

  // Unlocked ones first, each group in the list's order.
  std::vector<size_t> VisibleCards() const {
    std::vector<size_t> cards;
    for (const bool unlocked : {true, false}) {
      if (state_.filter == (unlocked ? kLocked : kUnlocked)) continue;
      for (size_t index = 0; index < Items().size(); ++index) {
        if ((Items()[index].unlock_time != 0) == unlocked) cards.push_back(index);
      }
    }
    return cards;
  }

  void DrawGrid(const std::vector<size_t>& visible) {
    const float gap = ui::Scaled(16.0f);
    const float width = std::floor((right_ - left_ - 3 * gap) / kColumns);
    const float height = ui::Scaled(100.0f);
    const float pitch = height + gap;
    ui::BeginScrollArea("##achievements",
                        {left_, rect_.Min.y + ui::Scaled(96.0f), right_ + gap, rect_.Max.y - ui::Scaled(92.0f)});
    const ImVec2 origin = ImGui::GetCursorScreenPos();
    for (size_t card = 0; card < visible.size(); ++card) {
      const ImVec2 corner = origin + ImVec2((card % kColumns) * (width + gap), (card / kColumns) * pitch);
      DrawCard(visible[card], {corner, corner + ImVec2(width, height)});
    }
    const size_t rows = (visible.size() + kColumns - 1) / kColumns;
    ImGui::SetCursorScreenPos(origin);
    ImGui::Dummy({width, rows * pitch - gap});
    ui::EndScrollArea();
  }

  void DrawCard(size_t index, const ImRect& card) {
    const Achievement& achievement = Items()[index];
    ImGui::PushID(static_cast<int>(achievement.id));
    const ImGuiID id = ImGui::GetID("##card");
    const uint32_t item = ui::ItemBehavior(id, card);
    ImGui::PopID();
    const bool pressed = item & ui::kItemPressed;
    const bool focused = item & ui::kItemFocused;
    const bool was_selected = state_.selected == index;
    // A mouse button that goes down gives the card Dear ImGui's focus too: only one that shows selects it.
    if (pressed || focused) state_.selected = index;

    if (state_.selected == index) {
      app_.first_focusable = id;
      // The mouse selects a secret card first; a press on the focused card reveals it at once.
      if (IsSecret(achievement) && pressed && (was_selected || ui::IsLeftMouseUp())) ToggleSecret(achievement);
      if (IsSecret(achievement) && focused) state_.focus_kind = IsHidden(achievement) ? FocusedSecret::kHidden : FocusedSecret::kRevealed;
      ui::FillRect(card, kSelectedCardColour, 14.0f);
    } else {
      ui::FillRect(card, item & ui::kItemHovered ? ui::Lighten(kCardColour) : kCardColour, 14.0f);
    }
    if (focused) ui::HighlightRect(card, 14.0f);
    const ImVec2 icon(card.Min.x + ui::Scaled(20.0f), card.GetCenter().y - ui::Scaled(28.0f));
    DrawAchievementIcon(app_.AchievementIcon(index), {icon, icon + ImVec2(1, 1) * ui::Scaled(56.0f)},
                        achievement.unlock_time != 0, IsHidden(achievement));
    DrawCardText(achievement, card);
  }

  void ToggleSecret(const Achievement& achievement) {
    if (!state_.revealed.erase(achievement.id)) state_.revealed.insert(achievement.id);
  }

  void DrawCardText(const Achievement& achievement, const ImRect& card) const {
    constexpr float kSpacing = 1.25f;
    const bool unlocked = achievement.unlock_time != 0;
    const float x = card.Min.x + ui::Scaled(92.0f);
    const float width = card.Max.x - ui::Scaled(16.0f) - x;
    const std::string title = IsHidden(achievement) ? Text(text::kSecretAchievement) : achievement.label;
    const float two_lines = ui::DrawWrappedText(kLabel, {}, width, kSpacing, 0, "A\nA", false);
    const float title_height = std::min(ui::DrawWrappedText(kLabel, {}, width, kSpacing, 0, title, false), two_lines);
    float y = card.GetCenter().y - (title_height + ui::Scaled(5.0f) + ui::LineHeight(kSmall)) / 2;
    ImGui::PushClipRect({x, y}, {x + width, y + title_height}, true);
    ui::DrawWrappedText(kLabel, {x, y}, width, kSpacing, unlocked ? ui::colours::kText : ui::colours::kDimText, title);
    ImGui::PopClipRect();
    y += title_height + ui::Scaled(5.0f) + ui::LineHeight(kSmall) / 2;
    const float end = DrawOnLine(kSmall, x, y, unlocked ? ui::colours::kMutedText : ui::colours::kDimText,
                                 std::to_string(achievement.gamerscore) + " G") + ui::Scaled(8.0f);
    if (!(achievement.flags & kShownWhileLocked)) {
      const bool revealed = IsSecret(achievement) && IsRevealed(achievement);
      ui::DrawBadge({end, y}, Text(revealed ? text::kSecretRevealed : text::kSecret), false);
    } else if (!unlocked) {
      ui::DrawIcon(ui::kIconPadlock, {end, y - ui::Scaled(7.0f)}, 14.0f, ui::colours::kDimText, 2.0f);
    }
  }

  std::string StatusOf(const Achievement& achievement) const {
    if (!achievement.unlock_time) return Text(text::kStillLocked);
    const std::string date = FormatDate(achievement.unlock_time, app_.language);
    return date.empty() ? Text(text::kAchievementUnlocked) : Fill(Text(text::kUnlockedOn), date.c_str());
  }

  std::string DescriptionOf(const Achievement& achievement) const {
    if (IsHidden(achievement)) return Text(text::kSecretAchievementHelp);
    const bool locked = !achievement.unlock_time && !IsRevealed(achievement);
    return locked && !achievement.unachieved_description.empty() ? achievement.unachieved_description : achievement.description;
  }

  void DrawDetails(const Achievement& achievement) const {
    const float top = rect_.Max.y - ui::Scaled(68.0f);
    const float middle = top + ui::Scaled(28.0f);
    ui::FillRect({left_, top, right_, top + std::floor(ui::Scale() + 0.5f)}, ui::colours::kHairline);
    const std::string score = std::to_string(achievement.gamerscore) + " G";
    const float score_x = right_ - ui::MeasureText(kScore, score).x;
    DrawOnLine(kScore, score_x, middle, ui::colours::kSecondaryText, score);
    const std::string status = StatusOf(achievement);
    const float status_x = score_x - ui::Scaled(18.0f) - ui::MeasureText(kSmall, status).x;
    DrawOnLine(kSmall, status_x, middle, ui::colours::kDimText, status);
    const std::string title = IsHidden(achievement) ? Text(text::kSecretAchievement) : achievement.label;
    const float x = DrawOnLine(kLabel, left_, middle, ui::colours::kText, ui::Ellipsize(kLabel, title, 0.45f * (status_x - left_))) +
                    ui::Scaled(16.0f);
    DrawOnLine(kBody, x, middle, ui::colours::kMutedText,
               ui::Ellipsize(kBody, DescriptionOf(achievement), status_x - ui::Scaled(24.0f) - x));
  }

  App& app_;
  AchievementsPageState& state_;
  const ImRect rect_;
  const float left_;
  const float right_;
  const float title_middle_;
};

}  // namespace

void DrawAchievementIcon(ui::Texture* texture, const ImRect& rect, bool unlocked, bool hidden) {
  if (texture && !hidden) {
    ui::DrawImageRounded(texture, rect, 12.0f, unlocked ? 0xFFFFFFFF : 0x73FFFFFF);
    return;
  }
  ui::FillRect(rect, ui::colours::kField, 12.0f);
  const char* letter = hidden ? "?" : "G";
  DrawOnLine(kLetter, rect.GetCenter().x - ui::MeasureText(kLetter, letter).x / 2, rect.GetCenter().y, ui::colours::kDimText, letter);
}

Hints AchievementsHints(const App& app) {
  using enum HintGlyph;
  Hints hints = MakeHints(app, {{kA, text::kRevealSecret}, {kX, text::kFilter}, {kB, text::kHintBack}});
  if (app.achievements_page.focus_kind == FocusedSecret::kRevealed) hints[0].label = app.strings[text::kHideAgain];
  if (app.achievements_page.focus_kind == FocusedSecret::kNone) hints.erase(hints.begin());
  return hints;
}

void App::AchievementsPage(const ImRect& rect) { AchievementsFrame(*this, rect).Draw(); }

}  // namespace launcher
