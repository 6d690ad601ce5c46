// What the player has to settle before anything else: who they are, when there is no profile yet, and which saves they
// keep, when this installation and their profile both have some.
#include <algorithm>

#include "files/texts.h"
#include "launcher/parts/sheet.h"
#include "launcher/profiles/avatars.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/pages.h"
#include "launcher/shell/screen.h"
#include "launcher/texts/fill.h"
#include "launcher/ui/kit.h"
#include "profile_store/files.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

// ---- The new profile ----

class CreationCard {
 public:
  // Lives for one frame, while the form it edits stays in App::profiles. "first" is true only in
  // the frame in which the popup appears.
  CreationCard(App& app, bool first) : app_(app), form_(app.profiles.creation), first_(first) {}

  void Draw(const ImRect& dimmed) {
    const bool has_message = !form_.message.empty();
    const float message = has_message ? ui::LineHeight(kMessage) + Scaled(12.0f) : 0.0f;
    const float label = ui::LineHeight(kLabel);
    // The card is centred, so its height is needed before anything is drawn. The sum repeats each
    // step the pen takes below: 406 fixed units, plus the head, three labels and the message. A
    // gap changed in one place has to be changed in the other.
    const float height = HeadHeight() + 3.0f * label + message +
                         Scaled(2.0f * kPadding + 28.0f + 8.0f + kField + 26.0f + 12.0f + kAvatars.tile + 26.0f +
                                12.0f + kColors.tile + 30.0f + kButton.height);
    const ImRect card = CentredCard(dimmed, {Scaled(kWidth + 2.0f * kPadding), height});
    DrawSheetCard(card);

    ImVec2 pen = card.Min + ImVec2(Scaled(kPadding), Scaled(kPadding));
    DrawHead(pen);
    pen.y += HeadHeight() + Scaled(28.0f);
    DrawName(pen);
    pen.y += label + Scaled(8.0f + kField + 26.0f);
    DrawFieldLabel(pen, Scaled(kWidth), Text(text::kChooseAvatar));
    pen.y += label + Scaled(12.0f);
    // The picker's answer goes straight to ChooseAvatar, which takes a negative tile as no choice.
    ChooseAvatar(AvatarPicker("##avatars", pen, kAvatars, form_.avatar, form_.photo_texture, Text(text::kUploadPhoto)));
    pen.y += Scaled(kAvatars.tile + 26.0f);
    DrawFieldLabel(pen, Scaled(kWidth), Text(text::kProfileColor));
    pen.y += label + Scaled(12.0f);
    const int32_t color = ColorPicker("##colors", pen, kColors, form_.color);
    // A negative answer means that no colour was picked in this frame, so the form keeps the one
    // it has.
    if (color >= 0) form_.color = color;
    pen.y += Scaled(kColors.tile + 30.0f);
    if (has_message) {
      // The pen already stands 30 units below the colours, so the message starts 16 below them.
      // With the 12 units counted into its height, 26 remain between it and the button.
      ui::DrawText(kMessage, {pen.x, pen.y - Scaled(14.0f)}, colours::kDanger,
                   ui::Ellipsize(kMessage, form_.message, Scaled(kWidth)));
    }
    pen.y += message;
    // Comes last, because creating can change the form and the popup's state, which the drawing
    // above still reads.
    if (DrawButton(pen)) Create();
  }

 private:
  static constexpr float kWidth = 536.0f, kPadding = 32.0f, kField = 48.0f, kPicture = 72.0f, kTextLeft = 92.0f;
  static constexpr PickerLook kAvatars = {64.0f, 20.0f}, kColors = {36.0f, 20.0f};
  static constexpr ui::TextStyle kTitle = {ui::kDisplayMedium, 30.0f, 0.015f}, kIntro = {ui::kRegular, 15.0f},
                                 kLabel = {ui::kSemiBold, 15.0f}, kMessage = {ui::kMedium, 13.0f},
                                 kHint = {ui::kRegular, 14.0f};
  static constexpr ui::ButtonStyle kButton = {.kind = ui::kButtonPrimary,
                                              .glyph = 'A',
                                              .text = {ui::kDisplaySemiBold, 22.0f, 0.02f},
                                              .height = 52.0f,
                                              .padding = 26.0f,
                                              .rounding = 14.0f,
                                              .glyph_size = 26.0f,
                                              .glyph_gap = 12.0f};

  const char* Text(text::Id id) const { return app_.strings[id]; }

  // With draw false it only measures, and the position doesn't matter. Layout and drawing share
  // this call so that the measured height is the drawn one.
  float DrawIntro(ImVec2 position, bool draw) const {
    return ui::DrawWrappedText(kIntro, position, Scaled(kWidth - kTextLeft), 1.5f, colours::kMutedText,
                               Text(text::kProfileIntro), draw);
  }

  float HeadTextHeight() const { return ui::LineHeight(kTitle) + Scaled(4.0f) + DrawIntro({}, false); }
  // At least as high as the picture; an intro that wraps to more lines makes the head, and with it
  // the card, grow.
  float HeadHeight() const { return std::max(Scaled(kPicture), HeadTextHeight()); }

  // Picture and text are each centred on the head's middle, so whichever is lower sits in the
  // middle of the other.
  void DrawHead(ImVec2 corner) const {
    const float middle = corner.y + HeadHeight() * 0.5f;
    // A photo has its own key, since kPhotoAvatar is not one of the avatars that AvatarKey looks
    // up.
    const char* const key = form_.avatar == kPhotoAvatar ? kPhotoKey : AvatarKey(form_.avatar);
    DrawAvatar({corner.x, middle - Scaled(kPicture * 0.5f)}, kPicture, key, form_.photo_texture, form_.color);
    const ImVec2 text(corner.x + Scaled(kTextLeft), middle - HeadTextHeight() * 0.5f);
    ui::DrawText(kTitle, text, colours::kText, Text(text::kCreateYourProfile));
    DrawIntro(text + ImVec2(0.0f, ui::LineHeight(kTitle) + Scaled(4.0f)), true);
  }

  void DrawName(ImVec2 position) {
    // Counted in characters and not bytes, to match the limit: a name such as "Zoë" is 3
    // characters but takes 4 bytes.
    const int length = static_cast<int>(files::Utf8Length(form_.name));
    DrawFieldLabel(position, Scaled(kWidth), Text(text::kProfileName), Fill("%d / %d", length, kMostNameCharacters));
    // The same label height and gap as in the step that Draw takes past this field.
    const float top = position.y + ui::LineHeight(kLabel) + Scaled(8.0f);
    if (first_) {  // typing begins at once
      // Only in the first frame: asking every time would hold the focus in the field and keep the
      // pad from the rest of the card. The id must be the one the field below uses.
      ui::RequestFocus(ImGui::GetID("##profile_name"), true);
      ui::Activate(ImGui::GetID("##profile_name"));
    }
    ui::TextField("##profile_name", {position.x, top, position.x + Scaled(kWidth), top + Scaled(kField)}, form_.name,
                  kMostNameCharacters, Text(text::kProfileNameHint));
    // The second id is that of the button in DrawButton, so renaming it there means renaming it
    // here.
    LeadOnFromField(form_, "##profile_name", "##create_profile");
  }

  // A press on the photo tile takes up the photo already loaded if another avatar was chosen
  // meanwhile. With no photo, or with the photo already chosen, it asks for a new one, so a second
  // press replaces it.
  void ChooseAvatar(int32_t tile) {
    if (tile < 0) return;
    if (tile != kPhotoTile)
      form_.avatar = tile;
    else if (form_.photo && form_.avatar != kPhotoAvatar)
      form_.avatar = kPhotoAvatar;
    else
      ChoosePhoto(app_);
  }

  // Returns whether it was pressed.
  bool DrawButton(ImVec2 left_top) const {
    // The button can't be used until there is a name, and the hint to its left says why.
    const bool has_name = HasName(form_);
    const char* const label = Text(text::kCreateProfile);
    const float left = left_top.x + Scaled(kWidth) - ui::SheetButtonWidth(kButton, label);
    const float hint = left - Scaled(14.0f) - ui::MeasureText(kHint, Text(text::kProfileNameNeeded)).x;
    // The hint is dropped when it would stick out on the left. At scale 1, a button of 200 and a
    // hint of 330 need 544 of the 536 units with the gap of 14, so only the button is drawn.
    if (!has_name && hint >= left_top.x) {
      ui::DrawText(kHint, {hint, left_top.y}, colours::kMutedText, Text(text::kProfileNameNeeded),
                   Scaled(kButton.height));
    }
    return ui::SheetButton("##create_profile", {left, left_top.y}, kButton, label, has_name) & ui::kItemPressed;
  }

  void Create() {
    // Closing has to come before CreateProfile: a state set in there, such as the choice between
    // saves, would otherwise be overwritten.
    app_.profiles.popup = ProfilesPopupState::kClosed;  // what belongs to the new profile may ask the next question
    if (CreateProfile(app_, form_)) return;
    // On failure the form opens again as it is. Clearing first_profile also brings back the Cancel
    // hint and lets the Back button close the popup.
    app_.profiles.popup = ProfilesPopupState::kCreating;
    app_.profiles.first_profile = false;  // the game can be played without one
  }

  App& app_;
  ProfileForm& form_;
  const bool first_;
};

// ---- The choice between two sets of saves ----

void DrawChoiceCard(App& app, const ImRect& dimmed, bool first) {
  constexpr ui::TextStyle kTitle = {ui::kDisplayMedium, 28.0f, 0.015f}, kText = {ui::kRegular, 15.0f};
  constexpr ui::ButtonLook kProfile = {
      .kind = ui::kButtonPrimary, .text = {ui::kBold, 15.0f}, .height = 46.0f, .padding = 18.0f, .rounding = 12.0f};
  constexpr ui::ButtonLook kInstallation = {.kind = ui::kButtonSecondary,
                                            .text = {ui::kSemiBold, 14.0f},
                                            .height = 46.0f,
                                            .padding = 18.0f,
                                            .rounding = 12.0f};
  const float padding = Scaled(28.0f), width = Scaled(504.0f), gap = Scaled(12.0f);
  const std::string title = Fill(app.strings[text::kSavesConflict], kGameName);
  // Title and text each have one function that measures or draws, so the height reckoned for the
  // card uses the same width and spacing as what is drawn.
  const auto draw_title = [&](ImVec2 position, bool draw) {
    return ui::DrawWrappedText(kTitle, position, width, 1.15f, colours::kText, title, draw);
  };
  const auto draw_text = [&](ImVec2 position, bool draw) {
    return ui::DrawWrappedText(kText, position, width, 1.5f, colours::kMutedText, app.strings[text::kSavesConflictText],
                               draw);
  };
  const float title_height = draw_title({}, false), text_height = draw_text({}, false);
  // The three paddings are those above the title, between the text and the buttons, and below the
  // buttons.
  const float height = 3.0f * padding + title_height + gap + text_height + Scaled(kProfile.height);
  const ImRect card = CentredCard(dimmed, {width + 2.0f * padding, height});
  DrawSheetCard(card);
  const ImVec2 corner = card.Min + ImVec2(padding, padding);
  draw_title(corner, true);
  draw_text({corner.x, corner.y + title_height + gap}, true);

  const char* const profile = app.strings[text::kKeepProfileSaves];
  const char* const installation = app.strings[text::kKeepInstallationSaves];
  // The buttons are placed from the card's right edge inwards, as their widths depend on the
  // language.
  const float top = card.Max.y - padding - Scaled(kProfile.height);
  const float profile_left = card.Max.x - padding - ui::ButtonWidth(kProfile, profile);
  const float installation_left = profile_left - Scaled(10.0f) - ui::ButtonWidth(kInstallation, installation);
  // The focus starts on keeping the profile's saves, and only in the first frame, so that the
  // player can then move it.
  if (first) ui::RequestFocus(ImGui::GetID("##keep_profile"), true);
  // Both buttons are drawn before either result is looked at; a test in between would leave one
  // out for a frame.
  const bool keep_installation =
      ui::Button("##keep_installation", {installation_left, top}, kInstallation, installation);
  const bool keep_profile = ui::Button("##keep_profile", {profile_left, top}, kProfile, profile);
  if (!keep_profile && !keep_installation) return;
  // Closed before the saves are moved, so a state set during that step would stand.
  app.profiles.popup = ProfilesPopupState::kClosed;
  const auto answer = keep_profile ? profile_store::Conflict::KeepProfile : profile_store::Conflict::KeepInstallation;
  // The answer is filed under the id of the profile that plays now, so it holds for that profile
  // alone.
  app.profiles.saves_answers[app.store.current] = answer;
  MigrateIntoProfile(app, answer);
}

// Without a profile, since none can be saved.
void CancelCreation(App& app) {
  app.profiles.popup = ProfilesPopupState::kClosed;
  // The notice's text is fetched before the form is cleared.
  app.ShowNotice(NotCreatedText(app), true);
  ClearForm(app, app.profiles.creation);
}

}  // namespace

Hints ProfilesPopupHints(const App& app) {
  using enum HintGlyph;
  // The choice between saves has no Cancel: the popup stays until one of the two buttons is
  // pressed.
  if (app.profiles.popup == ProfilesPopupState::kChoosingData) return MakeHints(app, {{kA, text::kHintSelect}});
  Hints hints = MakeHints(app, {{kA, text::kCreateProfile}, {kArrows, text::kHintChoose}, {kB, text::kCancel}});
  // Cancel has to stay last in the list above, because this removes the last hint. ProfilesPopup
  // ignores the Back button under the same condition.
  if (app.profiles.first_profile) hints.pop_back();
  return hints;
}

void App::ProfilesPopup(ImVec2 display_size) {
  // A copy, because drawing can change the popup's state. Creating a profile may lead to the
  // choice between saves, and that card is then drawn from the next frame on.
  const ProfilesPopupState state = profiles.popup;
  if (state == ProfilesPopupState::kClosed) return;
  const bool creating = state == ProfilesPopupState::kCreating;
  // Done before anything is drawn, so a photo that has arrived shows in this frame.
  if (creating) TakeChosenPhoto(*this, profiles.creation);
  // ImGui wants EndPopup only after a popup has really begun, so this return skips it, and no
  // later path may.
  if (!BeginSheet("##profiles", display_size)) return;
  const bool first = !std::exchange(profiles.popup_shown, true);
  const ImRect dimmed = DimmedRect(display_size);
  ui::FillRect(dimmed, kSheetDim);
  DrawHints(FooterRect(display_size), FooterHints());
  if (creating)
    CreationCard(*this, first).Draw(dimmed);
  else
    DrawChoiceCard(*this, dimmed, first);
  // A Back press in the frame in which the popup appears isn't taken, nor any while the first
  // profile is being asked for.
  if (creating && !first && !profiles.first_profile && ui::ActionPressed(ui::kActionBack)) CancelCreation(*this);
  // Reads the live state and not the copy, so it catches a profile created, a choice made and a
  // cancellation alike. If creating led to the next question, the sheet stays open.
  if (profiles.popup == ProfilesPopupState::kClosed) {
    ImGui::CloseCurrentPopup();
    focus_request_next = true;  // the page below may never have had it
  }
  ImGui::EndPopup();
}

}  // namespace launcher
