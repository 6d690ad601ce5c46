// What the player chooses for a profile becomes a profile: its name, its picture, its colour.
#include <windows.h>
#define SECURITY_WIN32
#include <security.h>

#include "files/texts.h"
#include "launcher/profiles/avatars.h"
#include "launcher/profiles/profiles.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "profile_store/files.h"

namespace launcher {
namespace {

constexpr int32_t kPhotoSize = 256;

// What Windows calls the player: the whole name where it knows one, else the one to sign in with.
std::string UserName() {
  wchar_t name[256] = L"";
  ULONG size = std::size(name);
  if (!GetUserNameExW(NameDisplay, name, &size) || size == 0 || !name[0]) {
    DWORD short_size = std::size(name);
    if (!GetUserNameW(name, &short_size)) return {};
  }
  return files::ToUtf8(name);
}

}  // namespace

void App::OpenProfileCreation() {
  ClearForm(*this, profiles.creation);
  profiles.creation.name = files::Utf8Prefix(profile_store::Trim(UserName()), kMostNameCharacters);
  profiles.popup = ProfilesPopupState::kCreating;
  profiles.popup_shown = false;
  profiles.first_profile = store.Writable();  // who can't have one must not be kept from playing
}

void ClearForm(App& app, ProfileForm& form) {
  ReleaseAfterFrame(app, form.photo_texture);
  form = {};
  app.profiles.photo_dialog.TakePath();  // a picture chosen for an earlier form
}

bool HasName(const ProfileForm& form) { return !profile_store::Trim(form.name).empty(); }

void LeadOnFromField(const ProfileForm& form, const char* name_field, const char* button) {
  if (!ui::HasEnterEndedTyping()) return;
  if (HasName(form))
    ui::RequestFocus(ImGui::GetID(button), true);
  else
    ui::Activate(ImGui::GetID(name_field));
}

void ChoosePhoto(App& app) {
  app.profiles.photo_dialog.ChooseFile(app.window, "JPG, PNG", "jpg;jpeg;png;bmp;gif;webp;heic");
}

void TakeChosenPhoto(App& app, ProfileForm& form) {
  const auto path = app.profiles.photo_dialog.TakePath();
  if (!path) return;
  auto photo = LoadImageScaled(files::FromUtf8(*path), kPhotoSize);
  if (!photo) {
    form.message = app.strings[text::kPhotoUnreadable];
    return;
  }
  form.message.clear();
  ReleaseAfterFrame(app, form.photo_texture);
  form.photo_texture = ui::CreateTexture(photo->pixels.data(), photo->width, photo->height);
  form.photo = std::move(photo);
  form.avatar = kPhotoAvatar;
}

bool SavePhoto(App& app, const profile_store::Profile& profile, const ProfileForm& form) {
  const bool saved = form.photo && WritePng(PhotoFile(profile), *form.photo);
  ForgetProfilePhoto(app, profile.id);
  return saved;
}

std::string NotCreatedText(const App& app) {
  return Fill(app.strings[text::kProfileNotSaved], profile_store::PathText(app.store.root).c_str());
}

profile_store::Profile* CreateProfile(App& app, ProfileForm& form) {
  // The photo can only be saved once the profile has its folder.
  profile_store::Profile* const profile =
      app.store.CreateProfile(form.name, AvatarKey(form.avatar), form.color, kLauncherVersion);
  if (!profile) {
    form.message = NotCreatedText(app);
    return nullptr;
  }
  profile->motto = files::Utf8Prefix(profile_store::Trim(form.motto), kMostMottoCharacters);
  if (form.avatar == kPhotoAvatar && SavePhoto(app, *profile, form)) profile->avatar = kPhotoKey;
  app.store.SaveProfile(*profile);
  ClearForm(app, form);
  app.RegisterThisGame();
  app.CheckMigration();
  app.LoadAchievements();
  app.LoadProfileGames();
  return profile;
}

}  // namespace launcher
