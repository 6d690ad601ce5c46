// The footer: the device in use, the version, and which button does what just now.
#include <SDL3/SDL.h>

#include <algorithm>
#include <initializer_list>

#include "launcher/app.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;
using Hints = std::vector<App::Hint>;

constexpr ui::TextStyle kStyle = {ui::kRegular, 14.0f};
constexpr float kEdge = 28.0f;
constexpr float kGlyph = 22.0f;
constexpr float kGlyphGap = 8.0f;
constexpr float kHintGap = 28.0f;
constexpr float kShouldersGap = 4.0f;
constexpr float kArrowsWidth = 42.0f;

// The glyphs of a hint: one action, or one of the two pairs.
constexpr int32_t kA = ui::kActionAccept, kB = ui::kActionBack, kX = ui::kActionX, kY = ui::kActionY;
constexpr int32_t kView = ui::kActionView, kShoulders = 7, kArrows = 8;

struct TextHint {
  int32_t glyph;
  text::Id label;
};

Hints Labelled(const App& app, std::initializer_list<TextHint> list) {
  Hints hints;
  for (const TextHint& hint : list) hints.push_back({hint.glyph, app.strings[hint.label]});
  return hints;
}

Hints PopupHints(const App& app) {
  if (app.profiles.popup == 2) return Labelled(app, {{kA, text::kHintSelect}});
  Hints hints = Labelled(app, {{kA, text::kCreateProfile}, {kArrows, text::kHintChoose}, {kB, text::kCancel}});
  if (app.profiles.first_profile) hints.pop_back();
  return hints;
}

Hints DiscImageHints(const App& app) {
  const bool has_result = !app.game_files.check.valid() && app.game_files.last_check;
  if (!has_result) return Labelled(app, {{kA, text::kBrowseForFile}, {kB, text::kSetupBack}});
  if (app.game_files.last_check->status != 0)
    return Labelled(app, {{kA, text::kChooseAnotherFile}, {kB, text::kSetupBack}});
  return Labelled(app, {{kA, text::kExtractAndInstall}, {kX, text::kBrowseForFile}, {kB, text::kSetupBack}});
}

Hints InstallationHints(const App& app) {
  switch (app.iso_extraction.Snapshot().state) {
    case IsoExtraction::kDone:
      return Labelled(app, {{kA, text::kContinue}});
    case IsoExtraction::kRunning:
      return Labelled(app, {{kB, text::kCancelInstallation}});
    default:
      return Labelled(app, {{kB, text::kSetupBack}});
  }
}

Hints SetupHints(const App& app) {
  switch (app.game_files.step) {
    case 0:
      return Labelled(app, {{kA, text::kContinue}, {kB, text::kQuit}});
    case 1:
      return DiscImageHints(app);
    case 2:
      return InstallationHints(app);
    default:
      return Labelled(app, {{kA, text::kTabPlay}, {kX, text::kReviewSettings}});
  }
}

Hints PlayHints(const App& app) {
  Hints hints =
      Labelled(app, {{kA, text::kHintPlay}, {kView, text::kHintProfile}, {kY, text::kHintUpdate}, {kB, text::kQuit}});
  if (!app.AvailableUpdate()) hints.erase(hints.begin() + 2);
  return hints;
}

Hints DlcHints(const App& app) {
  switch (app.dlc.focus_kind) {
    case 1: {
      const text::Id turn_all = app.dlc.focus_all_on ? text::kHintTurnAllOff : text::kHintTurnAllOn;
      return Labelled(app,
                      {{kA, text::kHintOpenOrClose}, {kX, turn_all}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
    }
    case 2:
      return Labelled(app, {{kA, text::kHintTurnOnOrOff}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
    case 3:
      return Labelled(
          app, {{kA, text::kHintTurnOnOrOff}, {kX, text::kRemove}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
    default:
      return Labelled(app, {{kA, text::kHintSelect}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
  }
}

Hints AchievementsHints(const App& app) {
  switch (app.achievements_focus_kind) {
    case 1:
      return Labelled(app, {{kA, text::kRevealSecret}, {kX, text::kFilter}, {kB, text::kHintBack}});
    case 2:
      return Labelled(app, {{kA, text::kHideAgain}, {kX, text::kFilter}, {kB, text::kHintBack}});
    default:
      return Labelled(app, {{kX, text::kFilter}, {kB, text::kHintBack}});
  }
}

Hints EditingHints(const App& app) { return Labelled(app, {{kArrows, text::kHintChangeValue}, {kA, text::kHintDone}}); }

Hints SettingsHints(const App& app) {
  if (ui::IsEditingAny()) return EditingHints(app);
  return Labelled(app, {{kA, text::kHintChange}, {kX, text::kHintReset}, {kY, text::kMoreInfo}, {kB, text::kHintBack}});
}

Hints ControlsHints(const App& app) {
  if (ui::IsEditingAny()) return EditingHints(app);
  const text::Id accept = app.controls.row_changes_value ? text::kHintChangeValue : text::kReassign;
  return Labelled(app, {{kA, accept}, {kX, text::kClear}, {kY, text::kHintTips}, {kB, text::kHintBack}});
}

Hints UpdatesHints(const App& app) {
  const text::Id check = app.last_check ? text::kCheckAgain : text::kCheckForUpdates;
  const text::Id accept = app.AvailableUpdate() ? text::kUpdateButton : check;
  return Labelled(app, {{kA, accept}, {kY, text::kReleaseNotes}, {kB, text::kHintBack}});
}

Hints ProfileHints(const App& app) {
  Hints hints = Labelled(app, {{kA, text::kHintSelect}, {kX, text::kEditProfile}, {kB, text::kHintBack}});
  if (app.profiles.section == 0) hints.erase(hints.begin());
  return hints;
}

Hints EditorHints(const App& app) {
  const text::Id accept = app.profiles.edited.empty() ? text::kProfilesCreate : text::kSave;
  return Labelled(app, {{kA, accept}, {kArrows, text::kHintChoose}, {kB, text::kCancel}});
}

Hints PageHints(const App& app) {
  switch (app.page) {
    case kPlayPage:
      return PlayHints(app);
    case kDlcPage:
      return DlcHints(app);
    case kAchievementsPage:
      return AchievementsHints(app);
    case kModsHighwayPage:
    case kModsGameplayPage:
    case kModsStagePage:
    case kModsSoundPage:
    case kModsToolsPage:
    case kSettingsDisplayPage:
    case kSettingsGraphicsPage:
    case kSettingsEffectsPage:
    case kSettingsAudioPage:
    case kSettingsGamePage:
      return SettingsHints(app);
    case kControlsPage:
      return ControlsHints(app);
    case kSettingsUpdatesPage:
      return UpdatesHints(app);
    case kProfilesPage:
      return Labelled(
          app, {{kA, text::kHintUseProfile}, {kX, text::kEdit}, {kY, text::kProfilesCreate}, {kB, text::kHintBack}});
    case kProfilePage:
      return ProfileHints(app);
    case kProfileGamePage:
      return Labelled(app, {{kA, text::kHintPin}, {kX, text::kFilter}, {kB, text::kBackToGames}});
    case kProfileEditPage:
      return EditorHints(app);
    default:
      return Labelled(app, {{kA, text::kHintSelect}, {kB, text::kHintBack}});
  }
}

struct Device {
  int32_t icon;
  uint32_t colour;
  text::Id label;
};

// Guitars before drums before other controllers.
Device ConnectedDevice() {
  constexpr Device kGuitar = {ui::kIconGuitar, colours::kSuccess, text::kGuitarConnected};
  constexpr Device kDrums = {ui::kIconDrum, colours::kSuccess, text::kDrumKitConnected};
  int32_t count = 0;
  uint32_t* const gamepads = ListGamepads(count);
  const auto has = [&](SDL_JoystickType type) {
    return std::any_of(gamepads, gamepads + count, [&](uint32_t id) { return SDL_GetJoystickTypeForID(id) == type; });
  };
  Device device = {ui::kIconController, colours::kSuccess, text::kControllerConnected};
  if (!gamepads || count == 0)
    device = {ui::kIconKeyboard, 0xFF9C9393, text::kKeyboardAndMouse};
  else if (has(SDL_JOYSTICK_TYPE_GUITAR))
    device = kGuitar;
  else if (has(SDL_JOYSTICK_TYPE_DRUM_KIT))
    device = kDrums;
  SDL_free(gamepads);
  return device;
}

void DrawDevice(const App& app, const ImRect& rect) {
  const Device device = ConnectedDevice();
  const char* const label = app.strings[device.label];
  float x = rect.Min.x + Scaled(kEdge);
  ui::DrawIcon(device.icon, {x, rect.GetCenter().y - Scaled(10.0f)}, 20.0f, device.colour, 1.75f);
  x += Scaled(20.0f + 10.0f);
  ui::DrawText(kStyle, {x, rect.Min.y}, colours::kMutedText, label, rect.GetHeight());
  x += ui::MeasureText(kStyle, label).x + Scaled(16.0f);
  ui::DrawText(kStyle, {x, rect.Min.y}, colours::kDimText, Fill(app.strings[text::kVersionOf], kProductVersion),
               rect.GetHeight());
}

float HintGlyphWidth(int32_t glyph) {
  if (glyph == kArrows) return Scaled(kArrowsWidth);
  if (glyph != kShoulders) return ui::GlyphWidth(glyph, kGlyph);
  return ui::GlyphWidth(ui::kActionPrevious, kGlyph) + Scaled(kShouldersGap) + ui::GlyphWidth(ui::kActionNext, kGlyph);
}

float HintWidth(const App::Hint& hint) {
  return HintGlyphWidth(hint.glyph) + Scaled(kGlyphGap) + ui::MeasureText(kStyle, hint.label).x;
}

void DrawArrowsKey(ImVec2 position) {
  const ImRect key(position, position + ImVec2(Scaled(kArrowsWidth), Scaled(kGlyph)));
  const ImVec2 centre = key.GetCenter();
  const float top = centre.y - Scaled(7.0f);
  ui::FillRect(key, colours::kField, 11.0f);
  ui::DrawIcon(ui::kIconChevronLeft, {centre.x - Scaled(15.0f), top}, 14.0f, colours::kMutedText, 2.2f);
  ui::DrawIcon(ui::kIconChevronRight, {centre.x + Scaled(1.0f), top}, 14.0f, colours::kMutedText, 2.2f);
}

void DrawHintGlyph(int32_t glyph, ImVec2 position) {
  if (glyph == kArrows) return DrawArrowsKey(position);
  if (glyph != kShoulders) return ui::DrawGlyph(glyph, position, kGlyph);
  ui::DrawGlyph(ui::kActionPrevious, position, kGlyph);
  position.x += ui::GlyphWidth(ui::kActionPrevious, kGlyph) + Scaled(kShouldersGap);
  ui::DrawGlyph(ui::kActionNext, position, kGlyph);
}

}  // namespace

Hints App::FooterHints() const {
  // A question lies above everything else, also above the info sheet that asked it.
  if (confirm_sheet.open) return {{kA, confirm_sheet.action_label.c_str()}, {kB, strings[text::kCancel]}};
  if (info_sheet.open) return Labelled(*this, {{kB, text::kClose}});
  if (profiles.popup != 0) return PopupHints(*this);
  return setup_page ? SetupHints(*this) : PageHints(*this);
}

void App::DrawHints(const ImRect& rect, std::span<const Hint> hints) {
  ui::FillRect(rect, 0xF00D0A0A);
  ui::FillRect({rect.Min.x, rect.Min.y, rect.Max.x, rect.Min.y + ui::Snap(ui::Scale())}, colours::kHairline);
  DrawDevice(*this, rect);

  float x = rect.Max.x - Scaled(kEdge) + Scaled(kHintGap);
  for (const Hint& hint : hints) x -= HintWidth(hint) + Scaled(kHintGap);
  for (const Hint& hint : hints) {
    DrawHintGlyph(hint.glyph, {x, rect.GetCenter().y - Scaled(kGlyph) * 0.5f});
    ui::DrawText(kStyle, {x + HintGlyphWidth(hint.glyph) + Scaled(kGlyphGap), rect.Min.y}, colours::kMutedText,
                 hint.label, rect.GetHeight());
    x += HintWidth(hint) + Scaled(kHintGap);
  }
}

}  // namespace launcher
