// The footer: the device in use, the version, and which button does what just now.
#include <SDL3/SDL.h>

#include <algorithm>

#include "launcher/controls/controllers.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/pages.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr ui::TextStyle kStyle = {ui::kRegular, 14.0f};
// These lengths are unscaled. Scaled turns them into pixels where they are used, but ui's glyph
// functions are handed kGlyph as it is, and what GlyphWidth returns is added to scaled lengths.
constexpr float kEdge = 28.0f;
constexpr float kGlyph = 22.0f;
constexpr float kGlyphGap = 8.0f;
constexpr float kHintGap = 28.0f;
constexpr float kShouldersGap = 4.0f;
constexpr float kArrowsWidth = 42.0f;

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
  // The list is this function's to free, so every case below must run on to SDL_free.
  uint32_t* const gamepads = ListGamepads(count);
  const auto has = [&](SDL_JoystickType type) {
    return std::any_of(gamepads, gamepads + count, [&](uint32_t id) { return JoystickTypeOf(id) == type; });
  };
  Device device = {ui::kIconController, colours::kSuccess, text::kControllerConnected};
  // This has to be the first case: has walks the list, which may be null here.
  if (!gamepads || count == 0)
    device = {ui::kIconKeyboard, 0xFF9C9393, text::kKeyboardAndMouse};
  else if (has(SDL_JOYSTICK_TYPE_GUITAR))
    device = kGuitar;
  else if (has(SDL_JOYSTICK_TYPE_DRUM_KIT))
    device = kDrums;
  SDL_free(gamepads);
  return device;
}

// Laid out from the left edge: icon, label, version. The version starts where the measured label
// ends, so a longer translation pushes it to the right instead of running into it.
void DrawDevice(const App& app, const ImRect& rect) {
  const Device device = ConnectedDevice();
  const char* const label = app.strings[device.label];
  float x = rect.Min.x + Scaled(kEdge);
  ui::DrawIcon(device.icon, {x, rect.GetCenter().y - Scaled(10.0f)}, 20.0f, device.colour, 1.75f);
  // The icon's width of 20 and a gap of 10.
  x += Scaled(20.0f + 10.0f);
  ui::DrawText(kStyle, {x, rect.Min.y}, colours::kMutedText, label, rect.GetHeight());
  x += ui::MeasureText(kStyle, label).x + Scaled(16.0f);
  ui::DrawText(kStyle, {x, rect.Min.y}, colours::kDimText, Fill(app.strings[text::kVersionOf], kProductVersion),
               rect.GetHeight());
}

// In pixels. Every glyph but kArrows and kShoulders is cast to ui::Action, here, in DrawHintGlyph
// and in DrawHints, so the values of the two enums must stay in step.
float HintGlyphWidth(HintGlyph glyph) {
  if (glyph == HintGlyph::kArrows) return Scaled(kArrowsWidth);
  if (glyph != HintGlyph::kShoulders) return ui::GlyphWidth(static_cast<ui::Action>(glyph), kGlyph);
  return ui::GlyphWidth(ui::kActionPrevious, kGlyph) + Scaled(kShouldersGap) + ui::GlyphWidth(ui::kActionNext, kGlyph);
}

// Must add up to what DrawHints draws for a hint: glyph, gap, label. Otherwise the row misses the
// right edge and the clickable areas don't fit their words.
float HintWidth(const App::Hint& hint) {
  return HintGlyphWidth(hint.glyph) + Scaled(kGlyphGap) + ui::MeasureText(kStyle, hint.label).x;
}

void DrawArrowsKey(ImVec2 position) {
  const ImRect key(position, position + ImVec2(Scaled(kArrowsWidth), Scaled(kGlyph)));
  const ImVec2 centre = key.GetCenter();
  const float top = centre.y - Scaled(7.0f);
  ui::FillRect(key, colours::kField, 11.0f);
  // Around the centre, the left icon reaches from -15 to -1 and the right one from 1 to 15, which
  // leaves 2 between them.
  ui::DrawIcon(ui::kIconChevronLeft, {centre.x - Scaled(15.0f), top}, 14.0f, colours::kMutedText, 2.2f);
  ui::DrawIcon(ui::kIconChevronRight, {centre.x + Scaled(1.0f), top}, 14.0f, colours::kMutedText, 2.2f);
}

void DrawHintGlyph(HintGlyph glyph, ImVec2 position) {
  if (glyph == HintGlyph::kArrows) return DrawArrowsKey(position);
  if (glyph != HintGlyph::kShoulders) return ui::DrawGlyph(static_cast<ui::Action>(glyph), position, kGlyph);
  ui::DrawGlyph(ui::kActionPrevious, position, kGlyph);
  // The same step as in HintGlyphWidth; change both together.
  position.x += ui::GlyphWidth(ui::kActionPrevious, kGlyph) + Scaled(kShouldersGap);
  ui::DrawGlyph(ui::kActionNext, position, kGlyph);
}

// What a page offers by a button alone, the mouse finds here. The rest it does in the page itself.
bool IsForTheMouse(HintGlyph glyph) {
  return !ui::IsPopupOpen() && (glyph == HintGlyph::kX || glyph == HintGlyph::kY || glyph == HintGlyph::kView);
}

}  // namespace

// Keeps the order of the list, which is the order from left to right in the footer.
Hints MakeHints(const App& app, std::initializer_list<TextHint> list) {
  Hints hints;
  for (const TextHint& hint : list) hints.push_back({hint.glyph, app.strings[hint.label]});
  return hints;
}

Hints EditingHints(const App& app) {
  return MakeHints(app, {{HintGlyph::kArrows, text::kHintChangeValue}, {HintGlyph::kA, text::kHintDone}});
}

Hints App::FooterHints() const {
  using enum HintGlyph;
  // A question lies above everything else, also above the info sheet that asked it.
  if (confirm_sheet.open && confirm_sheet.deletes) return {{kB, strings[text::kCancel]}};
  // The case before this one took the questions that delete: they name no button for the deed,
  // only the one that cancels.
  if (confirm_sheet.open) return {{kA, confirm_sheet.action_label.c_str()}, {kB, strings[text::kCancel]}};
  if (info_sheet.open) return MakeHints(*this, {{kB, text::kClose}});
  if (profiles.popup != ProfilesPopupState::kClosed) return ProfilesPopupHints(*this);
  // During the setup the page in the app's state doesn't matter.
  return setup_page ? GameFilesHints(*this) : InfoOf(page).hints(*this);
}

void App::DrawHints(const ImRect& rect, std::span<const Hint> hints) {
  ui::FillRect(rect, 0xF00D0A0A);
  ui::FillRect({rect.Min.x, rect.Min.y, rect.Max.x, rect.Min.y + ui::Snap(ui::Scale())}, colours::kHairline);
  DrawDevice(*this, rect);

  // The row ends at the right edge, so its start is found by going back from there. Each hint
  // takes off its width and one gap, but no gap follows the last, hence one is added first. With
  // hints 100 and 60 wide at scale 1 and a right edge of 1280: 1280 - 128 - 88 = 1064. They cover
  // 1064 to 1164 and 1192 to 1252, which is kEdge from the end.
  float x = rect.Max.x - Scaled(kEdge) + Scaled(kHintGap);
  for (const Hint& hint : hints) x -= HintWidth(hint) + Scaled(kHintGap);
  for (const Hint& hint : hints) {
    const float end = x + HintWidth(hint);
    const ImRect area(x, rect.Min.y, end, rect.Max.y);
    // The footer's child window takes no inputs, so the mouse is compared with the rectangle
    // itself. The area has the footer's full height, not just that of the words.
    const bool pointed_at = IsForTheMouse(hint.glyph) && ImGui::IsMouseHoveringRect(area.Min, area.Max);
    // One id does for all hints: the gaps keep their areas apart, so the mouse is over one at
    // most.
    if (pointed_at) ui::NoteClickable(ImGui::GetID("##hint"), area, hint.label);
    if (pointed_at) ImGui::SetMouseCursor(ImGuiMouseCursor_Hand);
    // A click counts as a press of the button shown, so the page needs no code of its own for the
    // mouse.
    if (pointed_at && ImGui::IsMouseClicked(ImGuiMouseButton_Left))
      ui::PressAction(static_cast<ui::Action>(hint.glyph));
    DrawHintGlyph(hint.glyph, {x, rect.GetCenter().y - Scaled(kGlyph) * 0.5f});
    ui::DrawText(kStyle, {x + HintGlyphWidth(hint.glyph) + Scaled(kGlyphGap), rect.Min.y},
                 pointed_at ? colours::kText : colours::kMutedText, hint.label, rect.GetHeight());
    x = end + Scaled(kHintGap);
  }
}

}  // namespace launcher
