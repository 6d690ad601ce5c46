// A profile's name, motto, picture and colour, for a new one or for the current player's; and its end.
#include <algorithm>

#include "files/texts.h"
#include "launcher/content/content_folders.h"
#include "launcher/pages/profile_look.h"
#include "launcher/parts/page_title.h"
#include "launcher/profiles/avatars.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "profile_store/files.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using profile_store::Profile;
using ui::Scaled;

constexpr ui::TextStyle kSmall = {ui::kRegular, 14.0f};
constexpr ui::TextStyle kMessage = {ui::kMedium, 13.0f};
constexpr ui::ButtonStyle kSaveButton = {.kind = ui::kButtonPrimary,
                                         .glyph = 'A',
                                         .text = {ui::kDisplaySemiBold, 24.0f, 0.02f},
                                         .height = 56.0f,
                                         .padding = 28.0f,
                                         .rounding = 14.0f,
                                         .glyph_size = 26.0f,
                                         .glyph_gap = 12.0f};

constexpr ui::ButtonLook SmallButton(ui::ButtonKind kind) {
  return {.kind = kind, .text = {ui::kSemiBold, 16.0f}, .height = 44.0f, .padding = 20.0f, .rounding = 12.0f};
}

// The form has to be filled before this is called. `page` is read before SetPage, as it tells
// where to return to: to the profile page if the editor was opened there, else to the list of
// profiles. An empty `edited` stands for a new profile.
void Open(App& app, const std::string& edited) {
  app.profiles.edit_return_page = app.page == kProfilePage ? kProfilePage : kProfilesPage;
  app.profiles.edited = edited;
  app.profiles.delete_armed = false;
  app.SetPage(kProfileEditPage, true);
}

// Works on a copy and replaces `saved` only after the store has taken it. If that fails, the
// profile in memory stays as it was, the form shows why and the page stays open.
void Save(App& app, Profile& saved) {
  ProfileForm& form = app.profiles.form;
  Profile profile = saved;
  // Blanks at the ends go first, so they don't use up the limit, which counts characters and not
  // bytes.
  profile.name = files::Utf8Prefix(profile_store::Trim(form.name), kMostNameCharacters);
  profile.motto = files::Utf8Prefix(profile_store::Trim(form.motto), kMostMottoCharacters);
  profile.color = form.color;
  // Three cases: a ready-made picture is stored by its key; a newly chosen photo has to be saved
  // first; without a new one the profile must already have a photo. Where the photo can't be had,
  // the first ready-made picture takes its place, so the profile doesn't point to a photo that
  // isn't there.
  if (form.avatar != kPhotoAvatar)
    profile.avatar = AvatarKey(form.avatar);
  else if (form.photo ? !SavePhoto(app, profile, form) : !app.ProfilePhoto(profile))
    profile.avatar = AvatarKey(0);
  else
    profile.avatar = kPhotoKey;
  if (!app.store.SaveProfile(profile)) {
    form.message = Fill(app.strings[text::kProfileNotSaved], "profile.toml");
    return;
  }
  saved = std::move(profile);
  app.SetPage(app.profiles.edit_return_page, true);
}

void Create(App& app) {
  const Profile* const profile = CreateProfile(app, app.profiles.form);
  // Without a profile the page stays open and the form keeps what was typed.
  if (!profile) return;
  app.profiles.selected = profile->id;
  app.SetPage(kProfilesPage, true);
}

void Delete(App& app) {
  // A copy, since the id is still needed after the profile is gone.
  const std::string id = app.profiles.edited;
  app.profiles.delete_armed = false;
  // Has to come before the deletion, while the store still holds the profile with this id.
  profile_store::HandMigrationOn(UserDataFolder(app.exe_folder), app.store, id);
  const bool saved = app.store.DeleteProfile(id, kLauncherVersion);
  // The store itself tells whether the deletion worked, not the returned value. If the profile is
  // still there, nothing else is touched and the form says so; if it is gone but `saved` is false,
  // the steps below still run and a notice is shown.
  if (app.store.Find(id)) {
    app.profiles.form.message = app.strings[text::kDeleteProfileFailed];
    return;
  }
  if (!saved) app.ShowNotice(Fill(app.strings[text::kProfileNotSaved], "store.toml"), true);  // who plays instead
  ForgetProfilePhoto(app, id);
  app.CheckMigration();
  // Another profile may be the current one now, so what was loaded for the deleted one is loaded
  // anew before the list of profiles opens.
  app.LoadAchievements();
  app.LoadProfileGames();
  app.SetPage(kProfilesPage, true);
}

// The editor for a single frame. Drawing only notes which buttons were pressed, and Act carries
// that out at the very end, because saving, leaving or deleting changes the profile and the page
// that the drawing still reads. What has to last longer than a frame is in the form and the state
// that it refers to.
class EditFrame {
 public:
  EditFrame(App& app, Profile* profile, const ImRect& rect)
      : app_(app), state_(app.profiles), form_(app.profiles.form), profile_(profile), rect_(rect) {}

  void Draw() {
    // A photo just chosen goes before the saved one. This has to be settled first, as both the
    // preview and the avatar picker show it; it stays null when there is neither.
    photo_ = form_.photo_texture;
    if (!photo_ && profile_) photo_ = app_.ProfilePhoto(*profile_);
    DrawPreview();
    DrawForm();
    Act();
  }

 private:
  const char* Text(text::Id id) const { return app_.strings[id]; }
  bool HasName() const { return launcher::HasName(form_); }

  // ---- How it will look ----

  void DrawPreview() const {
    constexpr ui::TextStyle kName = {ui::kDisplayMedium, 38.0f, 0.015f}, kMotto = {ui::kRegular, 15.0f},
                            kLevel = {ui::kSemiBold, 14.0f};
    constexpr float kAvatar = 176.0f;
    // The texts reach 172 units to each side of the middle, from 56 to 400, and so stay clear of
    // the divider at 432.
    const float middle = rect_.Min.x + Scaled(228.0f), width = Scaled(344.0f);
    const float divider = rect_.Min.x + Scaled(432.0f);
    ui::FillRect({divider, rect_.Min.y + Scaled(28.0f), divider + ui::Snap(ui::Scale()), rect_.Max.y - Scaled(20.0f)},
                 colours::kHairline);
    const char* const key = form_.avatar == kPhotoAvatar ? kPhotoKey : AvatarKey(form_.avatar);
    DrawAvatar({middle - Scaled(kAvatar * 0.5f), rect_.Min.y + Scaled(48.0f)}, kAvatar, key, photo_, form_.color);

    const std::string name = HasName() ? std::string(profile_store::Trim(form_.name)) : Text(text::kProfileNameEmpty);
    // Only a new profile gets the sample motto. In an existing one an empty motto is the player's
    // choice and stays empty.
    const std::string motto = profile_ || !form_.motto.empty() ? form_.motto : Text(text::kProfileMottoNew);
    // A new profile has no score yet, so its level is that of 0.
    const int32_t level = LevelOf(profile_ ? ScoreOf(app_, profile_->id) : 0);
    float y = rect_.Min.y + Scaled(250.0f);
    ui::DrawCentredText(kName, {middle, y}, HasName() ? colours::kText : colours::kMutedText,
                        ui::Ellipsize(kName, name, width));
    y += ui::LineHeight(kName) + Scaled(2.0f);
    ui::DrawCentredText(kMotto, {middle, y}, colours::kMutedText, ui::Ellipsize(kMotto, motto, width));
    y += ui::LineHeight(kMotto) + Scaled(18.0f);
    ui::DrawCentredText(kLevel, {middle, y}, colours::kSecondaryText, Fill(Text(text::kLevelNumber), level));
    const float note = rect_.Max.y - Scaled(48.0f) - ui::LineHeight(kSmall);
    ui::DrawCentredText(kSmall, {middle, note}, colours::kDimText, Text(text::kProfileEditorText));
  }

  // ---- What can be changed ----

  void DrawForm() {
    const ImRect form(rect_.Min.x + Scaled(472.0f), rect_.Min.y, InsideMargins(rect_).Max.x, rect_.Max.y);
    const auto at = [&](float top) { return ImVec2(form.Min.x, form.Min.y + Scaled(top)); };
    ui::DrawText(profile_look::kTitle, at(20.0f), colours::kText,
                 Text(profile_ ? text::kEditProfile : text::kProfilesCreate), Scaled(profile_look::kTitleHeight));
    // The two fields share the width with a gap of 20 units: a form of 820 gives each 400.
    const float width = (form.GetWidth() - Scaled(20.0f)) * 0.5f;
    if (!profile_ && app_.focus_request)  // typing begins at once
      ui::Activate(ImGui::GetID("##edit_name"));
    DrawTextRow("##edit_name", at(104.0f), width, {text::kProfileName, text::kProfileNameHint}, form_.name,
                kMostNameCharacters);
    DrawTextRow("##edit_motto", at(104.0f) + ImVec2(width + Scaled(20.0f), 0.0f), width,
                {text::kProfileMotto, text::kProfileMottoHint}, form_.motto, kMostMottoCharacters);

    // The height of a field's label and the gap under it; the pickers start this far below the
    // line that their label is placed on.
    const ImVec2 below_label(0.0f, ui::LineHeight({ui::kSemiBold, 15.0f}) + Scaled(14.0f));
    DrawFieldLabel(at(202.0f), form.GetWidth(), Text(text::kChooseAvatar));
    ChooseAvatar(AvatarPicker("##edit_avatars", at(202.0f) + below_label, {72.0f, 28.0f}, form_.avatar, photo_,
                              Text(text::kUploadPhoto)));
    DrawFieldLabel(at(348.0f), form.GetWidth(), Text(text::kRingColor));
    const int32_t color = ColorPicker("##edit_colors", at(348.0f) + below_label, {36.0f, 20.0f}, form_.color);
    // A negative result means that no colour was picked in this frame, and the form keeps its own.
    if (color >= 0) form_.color = color;
    DrawButtons(form);
  }

  struct RowTexts {
    text::Id label;
    text::Id hint;
  };

  void DrawTextRow(const char* id, ImVec2 position, float width, const RowTexts& texts, std::string& value,
                   int32_t maximum) const {
    // Counts characters, not bytes: "é" takes two bytes in UTF-8 but adds 1 to the number beside
    // the label, which is also how Save cuts the text.
    const int length = static_cast<int>(files::Utf8Length(value));
    DrawFieldLabel(position, width, Text(texts.label), Fill("%d / %d", length, maximum));
    const float top = position.y + ui::LineHeight({ui::kSemiBold, 15.0f}) + Scaled(8.0f);
    ui::TextField(id, {position.x, top, position.x + width, top + Scaled(48.0f)}, value, maximum, Text(texts.hint));
    LeadOnFromField(form_, "##edit_name", "##save_profile");
  }

  // A negative tile means no choice. The photo tile does two things: it selects a photo that is
  // there but not in use, and it opens the file choice when there is none or when the photo is
  // already selected, so a second press replaces it.
  void ChooseAvatar(int32_t tile) {
    if (tile < 0) return;
    if (tile != kPhotoTile)
      form_.avatar = tile;
    else if (photo_ && form_.avatar != kPhotoAvatar)
      form_.avatar = kPhotoAvatar;
    else
      ChoosePhoto(app_);
  }

  // ---- What becomes of it ----

  void DrawButtons(const ImRect& form) {
    const ImVec2 corner(form.Min.x, form.Max.y - Scaled(96.0f));
    const char* const save = Text(profile_ ? text::kSave : text::kProfilesCreate);
    save_ = ui::SheetButton("##save_profile", corner, kSaveButton, save, HasName()) & ui::kItemPressed;
    // GetItemID has to follow the Save button directly, or another item would become the default.
    app_.default_button = ImGui::GetItemID();
    float x = corner.x + ui::SheetButtonWidth(kSaveButton, save) + Scaled(18.0f);
    if (!HasName()) {
      const char* const needed = Text(text::kProfileNameNeeded);
      ui::DrawText(kSmall, {x, corner.y}, colours::kMutedText, needed, Scaled(kSaveButton.height));
      x += ui::MeasureText(kSmall, needed).x + Scaled(18.0f);
    }
    constexpr ui::ButtonLook kCancel = SmallButton(ui::kButtonSecondary);
    const char* const cancel = Text(text::kCancel);
    // Save is 56 units high and the small buttons are 44, so 6 units down puts them on the same
    // middle line.
    const float top = corner.y + Scaled(6.0f);
    // A new profile has no Delete button, so Cancel takes the right end. Otherwise it follows
    // Save, or the note about the missing name, and the right end belongs to Delete.
    if (!profile_) x = form.Max.x - ui::ButtonWidth(kCancel, cancel);
    cancel_ = ui::Button("##cancel_profile", {x, top}, kCancel, cancel);
    const float cancel_end = x + ui::ButtonWidth(kCancel, cancel);
    if (profile_) DrawDeleteButton({form.Max.x, top}, cancel_end + Scaled(12.0f), form.GetWidth());
    if (!form_.message.empty()) {
      ui::DrawText(kMessage, {form.Min.x, corner.y - Scaled(12.0f) - ui::LineHeight(kMessage)}, colours::kDanger,
                   ui::Ellipsize(kMessage, form_.message, form.GetWidth()));
    }
  }

  // What it asks before the second press may need more room than there is beside the others: then it goes above them.
  void DrawDeleteButton(ImVec2 top_right, float left_limit, float form_width) {
    constexpr ui::TextStyle kNote = {ui::kRegular, 13.0f};
    // The last profile can't be deleted; the button is then inert and a note below gives the
    // reason.
    const bool possible = app_.store.profiles.size() >= 2;
    const ui::ButtonLook look = SmallButton(possible ? ui::kButtonDanger : ui::kButtonInert);
    const char* const label = Text(state_.delete_armed ? text::kDeleteProfileConfirm : text::kDeleteProfile);
    ImVec2 corner(top_right.x - ui::ButtonWidth(look, label), top_right.y);
    // With the right end at 900, a button 300 wide would begin at 600. If Cancel and its gap reach
    // to 620, it moves up by its own height and 18 units more.
    if (corner.x < left_limit) corner.y -= Scaled(look.height + 18.0f);
    delete_ = ui::Button("##delete_profile", corner, look, label, possible);
    if (possible) return;
    const std::string note = ui::Ellipsize(kNote, Text(text::kDeleteProfileOnly), form_width * 0.5f);
    ui::DrawText(kNote, {top_right.x - ui::MeasureText(kNote, note).x, top_right.y + Scaled(52.0f)}, colours::kDimText,
                 note);
  }

  // At the end, since it may take away what was drawn.
  void Act() {
    // Each branch returns, so at most one of the actions happens in a frame.
    if (save_) return profile_ ? Save(app_, *profile_) : Create(app_);
    if (cancel_) return app_.SetPage(state_.edit_return_page, ui::IsLeftMouseUp());
    // Who clicks on as fast as for a double click hasn't seen what the button asks.
    if (delete_ && std::exchange(state_.delete_armed, true) && !ui::IsQuickClick()) Delete(app_);
  }

  App& app_;
  ProfilesState& state_;
  ProfileForm& form_;
  Profile* const profile_;  // null: a new one
  const ImRect rect_;
  ui::Texture* photo_ = nullptr;
  bool save_ = false;
  bool cancel_ = false;
  // The first press only arms the deletion and changes the label to a question. A later one
  // deletes, unless it comes as quickly as a double click; the deletion then stays armed and the
  // next slower press counts.
  bool delete_ = false;
};

}  // namespace

// Fills the form from the current profile and opens the page. ClearForm has to come first, as it
// would wipe what is copied in. Without a profile, or with a store that can't be written, nothing
// happens.
void App::EditProfile() {
  const profile_store::Profile* const profile = store.Current();
  if (!profile || !store.Writable()) return;
  ClearForm(*this, profiles.form);
  profiles.form.name = profile->name;
  profiles.form.motto = profile->motto;
  profiles.form.avatar = AvatarIndex(profile->avatar);
  profiles.form.color = profile->color;
  Open(*this, profile->id);
}

void App::NewProfile() {
  constexpr const char* kFirstChoice = "skull";
  if (!store.Writable()) return;
  ClearForm(*this, profiles.form);
  profiles.form.avatar = AvatarIndex(kFirstChoice);
  // The number of profiles picks the colour, so profiles made one after the other start with
  // different ones. When there are as many profiles as colours it begins again at 0.
  profiles.form.color = static_cast<int32_t>(store.profiles.size()) % kProfileColorCount;
  Open(*this, {});
}

Hints ProfileEditHints(const App& app) {
  using enum HintGlyph;
  const text::Id accept = app.profiles.edited.empty() ? text::kProfilesCreate : text::kSave;
  return MakeHints(app, {{kA, accept}, {kArrows, text::kHintChoose}, {kB, text::kCancel}});
}

void App::ProfileEditPage(const ImRect& rect) {
  Profile* const current = store.Current();
  const bool is_new = profiles.edited.empty();
  // Nothing can be edited without a store that takes changes, and an existing profile needs a
  // current one. A new profile gets by without, as there may be none yet.
  if (!store.Writable() || (!is_new && !current)) return SetPage(current ? kProfilesPage : kPlayPage, false);
  // The current player has changed while the page was open. The form is filled again from the new
  // one, so that Save can't write one player's entries into another's profile; drawing goes on
  // with a later frame.
  if (!is_new && current->id != profiles.edited) return EditProfile();
  // While the popup is creating a profile, a chosen photo isn't taken here.
  if (profiles.popup != ProfilesPopupState::kCreating) TakeChosenPhoto(*this, profiles.form);
  EditFrame(*this, is_new ? nullptr : current, rect).Draw();
}

}  // namespace launcher
