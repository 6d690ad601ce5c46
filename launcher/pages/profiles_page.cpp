// "Who's playing?": a card for each profile and one that makes a new one. The pad's focus selects a profile, and the
// buttons below say what can be done with it; only accepting changes who plays.
#include <algorithm>
#include <cmath>

#include "launcher/pages/profile_look.h"
#include "launcher/parts/page_title.h"
#include "launcher/profiles/avatars.h"
#include "launcher/profiles/profiles.h"
#include "launcher/profiles/time_texts.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using profile_store::Profile;
using ui::Scaled;

// These lengths are in units at scale 1; Scaled() turns them into pixels where they are used, so
// adding a constant to a pixel value without it goes wrong at other scales.
constexpr float kCardTop = 156.0f, kCardHeight = 290.0f, kCardGap = 24.0f;
constexpr float kWidestCard = 240.0f, kNarrowestCard = 148.0f;  // with more of them than fit, the row scrolls
constexpr float kCardRounding = 18.0f;
constexpr float kAvatarTop = 30.0f;
constexpr ui::TextStyle kName = {ui::kDisplayMedium, 34.0f, 0.015f};
constexpr ui::TextStyle kSmall = {ui::kRegular, 14.0f};
constexpr ui::TextStyle kLabel = {ui::kSemiBold, 14.0f};

// Built anew for each frame by App::ProfilesPage, so whatever has to last, such as the selection
// and how far the row has been shown, is kept in App::profiles and not here.
class ProfilesFrame {
 public:
  // Whether the store can be written is asked once, so the card count, the creation card and the
  // buttons agree within a frame.
  ProfilesFrame(App& app, const ImRect& rect)
      : app_(app), state_(app.profiles), rect_(rect), writable_(app.store.Writable()) {}

  void Draw() {
    // The selected id may name no profile, for instance before anything was selected; the
    // selection then falls back to the profile that plays.
    if (!app_.store.Find(state_.selected)) state_.selected = app_.store.current;
    const float middle = rect_.GetCenter().x;
    ui::DrawCentredText(profile_look::kTitle, {middle, rect_.Min.y + Scaled(24.0f)}, colours::kText,
                        Text(text::kProfilesTitle), Scaled(profile_look::kTitleHeight));
    ui::DrawCentredText({ui::kRegular, 15.0f}, {middle, rect_.Min.y + Scaled(82.0f)}, colours::kMutedText,
                        Text(text::kProfilesText));
    const float row_start = DrawCards();
    // Looked up only after the cards, because drawing them can move the selection to the focused
    // card or switch profiles. The buttons are left out if the id finds nothing.
    const Profile* const selected = app_.store.Find(state_.selected);
    if (selected) DrawButtons(*selected, {row_start, rect_.Min.y + Scaled(kCardTop + kCardHeight + 34.0f)});
    // Y creates a profile wherever the focus is, under the same condition as the creation card.
    if (writable_ && ui::PageActionPressed(ui::kActionY)) app_.NewProfile();
    DrawNote();
  }

 private:
  const char* Text(text::Id id) const { return app_.strings[id]; }
  // Compares addresses and not ids, so the profile must be the store's own element; a copy of it
  // would not count as the current one.
  bool IsCurrent(const Profile& profile) const { return &profile == app_.store.Current(); }

  // Returns where the row begins.
  float DrawCards() {
    const std::vector<Profile>& profiles = app_.store.profiles;
    // The creation card counts as one more card when the store is writable. The count is at least
    // 1, as App::ProfilesPage draws this only with a profile, so the division below is sound.
    const float count = static_cast<float>(profiles.size()) + (writable_ ? 1.0f : 0.0f);
    const float gaps = Scaled(kCardGap) * (count - 1.0f);
    const float room = rect_.GetWidth() - Scaled(80.0f);
    // The cards share the room evenly within the two limits. At scale 1 with 1200 of room, five
    // cards get (1200 - 96) / 5 = 220.8, floored to 220. Eight would get 129, are held at 148 and
    // make a row of 1352, which scrolls.
    const float width = std::floor(std::clamp((room - gaps) / count, Scaled(kNarrowestCard), Scaled(kWidestCard)));
    const float row = width * count + gaps;
    const float left = ui::Snap(rect_.GetCenter().x - std::min(row, room) * 0.5f);
    const float top = rect_.Min.y + Scaled(kCardTop);

    constexpr float kScrollBar = 16.0f;
    // The cards are placed by hand, so ImGui is told how wide the content is. It applies this to
    // the next window that begins, hence the call before the scroll area.
    ImGui::SetNextWindowContentSize({row, 0.0f});
    const float right = left + std::min(row, room) + Scaled(1.0f);  // the last card's outline lies on its edge
    ui::BeginScrollArea("##profiles", {left, top, right, top + Scaled(kCardHeight + kScrollBar)},
                        row > room ? ImGuiWindowFlags_HorizontalScrollbar : 0);
    // 0 means that the selected card has yet to be brought into sight, so opening the page again
    // scrolls to it.
    if (ImGui::IsWindowAppearing()) state_.shown_in = 0;
    if (row > room) ScrollWithTheWheel();
    // The cursor's screen position already includes the scroll offset, so the cards built from
    // this corner move with the row.
    ImVec2 corner = ImGui::GetCursorScreenPos();
    const ImVec2 size(width, Scaled(kCardHeight)), step(width + Scaled(kCardGap), 0.0f);
    // Switching or editing changes what is drawn: it waits until everything is.
    const Profile* pressed = nullptr;
    for (const Profile& profile : profiles) {
      if (DrawProfileCard(profile, {corner, corner + size})) pressed = &profile;
      // Tested after the card is drawn, because a card that has just got the focus selects itself
      // there and resets shown_in. A changed room differs from the stored one as well, so resizing
      // brings the selected card back into sight.
      if (profile.id == state_.selected && state_.shown_in != room) GoTo({corner, corner + size}, room);
      corner += step;
    }
    // After the loop the corner is one step past the last profile, which is the place counted for
    // this card.
    const bool create = writable_ && DrawCreationCard({corner, corner + size});
    ui::EndScrollArea();
    if (pressed) Choose(*pressed);
    if (create) app_.NewProfile();
    return left;
  }

  // Until it is in sight: from then on the player scrolls.
  void GoTo(const ImRect& card, float room) {
    // ImGui returns how far the row still has to scroll and scrolls just enough to show the card.
    // While that isn't 0 nothing is stored and the next frame asks again; at 0 the room's width is
    // stored and the row is left to the player.
    const ImVec2 way = ImGui::ScrollToRectEx(ImGui::GetCurrentWindow(), card, ImGuiScrollFlags_KeepVisibleEdgeX);
    if (way.x == 0.0f) state_.shown_in = room;
  }

  // An upright wheel moves the sideways row: one notch is 120 units, and turning it up goes left.
  // ImGui keeps the scroll target within the content, so no limits are checked here.
  static void ScrollWithTheWheel() {
    const float wheel = ImGui::GetIO().MouseWheel;
    if (wheel != 0.0f && ImGui::IsWindowHovered()) ImGui::SetScrollX(ImGui::GetScrollX() - wheel * Scaled(120.0f));
  }

  // The focused card calls this every frame, so shown_in is reset only when the id really changes.
  // Resetting it each time would pull the row back to that card and undo the player's scrolling.
  void Select(const Profile& profile) {
    if (std::exchange(state_.selected, profile.id) != profile.id) state_.shown_in = 0;
  }

  // A press on the card of whoever plays opens their profile, and on another card it switches to
  // that one. Selecting comes first, as the pressed card need not be the selected one.
  void Choose(const Profile& profile) {
    Select(profile);
    if (IsCurrent(profile)) return OpenProfile();
    app_.SwitchProfile(profile);
  }

  void OpenProfile() {
    // Both the current card and the button below come through here, so the profile page starts at
    // its summary whatever section was seen last.
    state_.section = ProfileSection::kSummary;
    app_.SetPage(kProfilePage, ui::IsLeftMouseUp());
  }

  // Returns whether it was pressed.
  bool DrawProfileCard(const Profile& profile, const ImRect& card) {
    const bool current = IsCurrent(profile);
    // Every card uses the same item name, so the profile's id is what tells them apart for ImGui.
    // Two profiles with one id would share focus and presses.
    ImGui::PushID(profile.id.c_str());
    // When the store can't be written, only the current profile's card stays usable: pressing it
    // opens a page, while the others would switch the profile.
    const uint32_t flags = ui::ItemBehavior("##card", card, writable_ || current);
    const ImGuiID id = ImGui::GetItemID();
    ImGui::PopID();
    // Comes before the selection is read, so a newly focused card is drawn as selected in this
    // very frame.
    if (flags & ui::kItemFocused) Select(profile);
    const bool selected = profile.id == state_.selected;
    if (selected) app_.default_button = app_.first_focusable = id;
    const uint32_t colour = selected ? 0xFF211D1D : flags & ui::kItemHovered ? ui::Lighten(0xFF1A1717) : 0xFF1A1717;
    ui::FillRect(card, colour, kCardRounding);
    if (flags & ui::kItemFocused) ui::HighlightRect(card, kCardRounding);

    const float avatar = AvatarSize(card), middle = card.GetCenter().x, width = card.GetWidth() - Scaled(24.0f);
    DrawAvatar({middle - Scaled(avatar * 0.5f), card.Min.y + Scaled(kAvatarTop)}, avatar, profile.avatar,
               app_.ProfilePhoto(profile), profile.color);
    float y = card.Min.y + Scaled(kAvatarTop + avatar + 18.0f);
    ui::DrawCentredText(kName, {middle, y}, colours::kText, ui::Ellipsize(kName, profile.name, width));
    y += ui::LineHeight(kName) + Scaled(2.0f);
    ui::DrawCentredText(kSmall, {middle, y}, colours::kDimText, ui::Ellipsize(kSmall, StatusOf(profile), width));
    DrawCardLabel(card, current);
    return flags & ui::kItemPressed;
  }

  // Returned in units and not pixels, so callers have to scale it. A card of 240 units gets the
  // full 120, and one of 148 gets 108, which leaves 20 on either side.
  static float AvatarSize(const ImRect& card) { return std::min(card.GetWidth() / ui::Scale() - 40.0f, 120.0f); }

  std::string StatusOf(const Profile& profile) const {
    const std::string used =
        IsCurrent(profile) ? Text(text::kProfileInUse) : Capitalized(app_.DayText(profile.last_used));
    // The level is worked out from the profile's score each time and isn't read from the profile
    // itself.
    return Fill(Text(text::kLevelNumber), LevelOf(ScoreOf(app_, profile.id))) + " · " + used;
  }

  void DrawCardLabel(const ImRect& card, bool current) const {
    constexpr float kDot = 4.0f, kAfterDot = 16.0f;
    const char* const label = Text(current ? text::kProfileCurrent : text::kProfileSwitch);
    const float indent = current ? Scaled(kAfterDot) : 0.0f;
    // The dot and the text are centred as one. With a card centre at 120 and a label 60 wide, at
    // scale 1, the pair starts at 82, the dot's centre is at 86 and the text runs from 98 to 158.
    const float left = card.GetCenter().x - (indent + ui::MeasureText(kLabel, label).x) * 0.5f;
    const float middle = card.Max.y - Scaled(24.0f) - ui::LineHeight(kLabel) * 0.5f;
    if (current) {
      ImGui::GetWindowDrawList()->AddCircleFilled({left + Scaled(kDot), middle}, Scaled(kDot), colours::kAccent, 12);
    }
    ui::DrawTextOnLine(kLabel, left + indent, middle, colours::kSecondaryText, label);
  }

  // Returns whether it was pressed.
  bool DrawCreationCard(const ImRect& card) {
    const uint32_t flags = ui::ItemBehavior("##create", card);
    if (flags & ui::kItemHovered) ui::FillRect(card, ui::WithAlpha(0xFFFFFFFF, 0.03f), kCardRounding);
    ui::StrokeDashedPath(card, flags & ui::kItemHovered ? colours::kDimText : colours::kBorder, kCardRounding, 6.0f,
                         4.0f);
    if (flags & ui::kItemFocused) ui::HighlightRect(card, kCardRounding);

    // The same measures as in DrawProfileCard, so the disc, name and small line stand level with
    // those of the other cards; change both together.
    const float avatar = AvatarSize(card), middle = card.GetCenter().x, width = card.GetWidth() - Scaled(24.0f);
    const ImVec2 disc(middle, card.Min.y + Scaled(kAvatarTop + avatar * 0.5f));
    ImGui::GetWindowDrawList()->AddCircleFilled(disc, Scaled(avatar * 0.5f), colours::kField, 64);
    ui::DrawIcon(ui::kIconPlus, disc - ImVec2(1.0f, 1.0f) * Scaled(20.0f), 40.0f, colours::kMutedText, 1.75f);
    float y = card.Min.y + Scaled(kAvatarTop + avatar + 18.0f);
    ui::DrawCentredText(kName, {middle, y}, colours::kSecondaryText,
                        ui::Ellipsize(kName, Text(text::kProfilesCreate), width));
    y += ui::LineHeight(kName) + Scaled(2.0f);

    constexpr float kGlyph = 20.0f, kGap = 8.0f;
    const float indent = ui::GlyphWidth(ui::kActionY, kGlyph) + Scaled(kGap);
    // The button's glyph stands before this text, so its width and gap are taken off the room
    // before the text is cut.
    const std::string label = ui::Ellipsize(kSmall, Text(text::kNewPlayer), width - indent);
    const float left = middle - (indent + ui::MeasureText(kSmall, label).x) * 0.5f;
    const float line = y + ui::LineHeight(kSmall) * 0.5f;
    ui::DrawGlyph(ui::kActionY, {left, line - Scaled(kGlyph * 0.5f)}, kGlyph);
    ui::DrawTextOnLine(kSmall, left + indent, line, colours::kDimText, label);
    return flags & ui::kItemPressed;
  }

  // The pad doesn't stop at them: the cards and the buttons that the footer names do the same.
  void DrawButtons(const Profile& selected, ImVec2 position) {
    // Must be popped again below, so nothing may return between the two calls.
    ImGui::PushItemFlag(ImGuiItemFlags_NoNav, true);
    // Presses are only gathered while drawing and acted on once the item flag is popped, since
    // they can change the profile being drawn.
    bool use = false, see = false, edit = false;
    if (!IsCurrent(selected)) {
      use = ui::SheetButton("##use", position, profile_look::kLargeButton,
                            Fill(Text(text::kUseProfileOf), selected.name.c_str()), writable_) &
            ui::kItemPressed;
    } else {
      constexpr ui::ButtonStyle kEdit = profile_look::StandardButton(ui::kButtonSecondary, 'X');
      const char* const label = Text(text::kSeeMyProfile);
      see = ui::SheetButton("##see", position, profile_look::kLargeButton, label) & ui::kItemPressed;
      position += ImVec2(ui::SheetButtonWidth(profile_look::kLargeButton, label) + Scaled(24.0f), Scaled(6.0f));
      edit = ui::SheetButton("##edit", position, kEdit, Text(text::kEditProfile), writable_) & ui::kItemPressed;
      // X follows the same condition as the edit button and is read only in this branch, so it
      // does nothing while another profile is selected.
      edit |= writable_ && ui::PageActionPressed(ui::kActionX);
    }
    ImGui::PopItemFlag();
    if (use) app_.SwitchProfile(selected);
    if (see) OpenProfile();
    if (edit) app_.EditProfile();
  }

  // Why a choice has had no effect, else what holds for every profile.
  void DrawNote() const {
    constexpr float kIcon = 16.0f, kTextLeft = 24.0f;
    // An error needs both the flag and a text; a notice that isn't an error leaves the general
    // note in place.
    const bool failed = app_.play_notice_error && !app_.play_notice.empty();
    // The icon's room is taken off as well, so icon and text together keep 40 units free on each
    // side.
    const std::string note = ui::Ellipsize(kSmall, failed ? app_.play_notice : Text(text::kProfilesShared),
                                           rect_.GetWidth() - Scaled(80.0f + kTextLeft));
    const uint32_t colour = failed ? colours::kDanger : colours::kDimText;
    const float left = rect_.GetCenter().x - (Scaled(kTextLeft) + ui::MeasureText(kSmall, note).x) * 0.5f;
    const float middle = rect_.Max.y - Scaled(32.0f) - ui::LineHeight(kSmall) * 0.5f;
    ui::DrawIcon(failed ? ui::kIconWarning : ui::kIconInfo, {left, middle - Scaled(kIcon * 0.5f)}, kIcon, colour, 1.8f);
    ui::DrawTextOnLine(kSmall, left + Scaled(kTextLeft), middle, colour, note);
  }

  App& app_;
  ProfilesState& state_;
  const ImRect rect_;
  const bool writable_;
};

}  // namespace

Hints ProfilesHints(const App& app) {
  using enum HintGlyph;
  // A presses the focused card, while X and Y are read by ProfilesFrame itself; a change to what
  // they do there has to be made here too.
  return MakeHints(
      app, {{kA, text::kHintUseProfile}, {kX, text::kEdit}, {kY, text::kProfilesCreate}, {kB, text::kHintBack}});
}

// With no profiles there is nobody to choose, so the page gives way to the play page.
void App::ProfilesPage(const ImRect& rect) {
  if (!store.profiles.empty())
    ProfilesFrame(*this, rect).Draw();
  else
    SetPage(kPlayPage, false);
}

}  // namespace launcher
