// The two modal layers above the pages: a panel with more information, and a question. Each is a Dear ImGui popup over
// the whole window, so that nothing underneath reacts.
#include <SDL3/SDL.h>

#include <algorithm>
#include <string_view>

#include "launcher/app.h"
#include "launcher/parts/page_title.h"
#include "launcher/parts/sheet.h"
#include "launcher/shell/screen.h"
#include "launcher/texts/fill.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"

namespace launcher {
namespace {

namespace colours = ui::colours;
using ui::Scaled;

constexpr float kPadding = 28.0f;
constexpr ui::TextStyle kHeadingStyle = {ui::kDisplayMedium, 28.0f, 0.015f};
constexpr float kHeadingSpacing = 1.15f;
constexpr float kBodySpacing = 1.5f;

// True just in the frame in which the left button goes down, so a drag that starts on the card and
// ends beside it doesn't count.
bool ClickedOutside(const ImRect& card) { return ImGui::IsMouseClicked(0) && !card.Contains(ImGui::GetMousePos()); }

// Up and down scroll the text; the focus goes to a link below it only from the text's end, and back from its beginning.
void ScrollWithUpAndDown() {
  constexpr float kPixelsPerSecond = 900.0f;
  const auto any_down = [](std::initializer_list<ImGuiKey> keys) {
    return std::any_of(keys.begin(), keys.end(), [](ImGuiKey key) { return ImGui::IsKeyDown(key); });
  };
  // The difference of two bools: 1 for down, -1 for up, and 0 when neither or both are held.
  const int direction = any_down({ImGuiKey_DownArrow, ImGuiKey_GamepadDpadDown, ImGuiKey_GamepadLStickDown}) -
                        any_down({ImGuiKey_UpArrow, ImGuiKey_GamepadDpadUp, ImGuiKey_GamepadLStickUp});
  // The first frame after a pause counts as one frame.
  const float seconds = std::min(ImGui::GetIO().DeltaTime, 1.0f / 30.0f);
  const float scroll = ImGui::GetScrollY();
  // At 60 frames a second this moves 900 / 60 = 15 units a frame; the cap above limits a slow
  // frame to 30.
  if (direction != 0) ImGui::SetScrollY(scroll + direction * Scaled(kPixelsPerSecond) * seconds);
  // Judged by the position from before this frame's step, so the step that reaches the end still
  // keeps the move from the focus.
  const bool text_left = direction > 0 ? scroll < ImGui::GetScrollMaxY() : scroll > 0.0f;
  const ui::Move move = ui::RequestedMove();
  // Taking the move uses it up; otherwise the focus would leave for a link while there is still
  // text to scroll.
  if (text_left && (move == ui::Move::kUp || move == ui::Move::kDown)) ui::TakeMove();
}

// Returns the height of the paragraph and the bullet lines.
float DrawInfoText(const App::InfoSheet& sheet, ImVec2 position, float width) {
  constexpr ui::TextStyle kNoteStyle = {ui::kRegular, 16.0f}, kLineStyle = {ui::kRegular, 15.0f};
  float y = position.y;
  // An empty note takes no room, not even its gap.
  if (!sheet.note.empty()) {
    y += ui::DrawWrappedText(kNoteStyle, {position.x, y}, width, kBodySpacing, colours::kSecondaryText, sheet.note);
    y += Scaled(18.0f);
  }
  for (const std::string& line : sheet.lines) {
    ImGui::GetWindowDrawList()->AddCircleFilled({position.x + Scaled(5.0f), y + Scaled(12.0f)}, Scaled(3.0f),
                                                colours::kDimText, 12);
    // The width shrinks by the same 20 units as the indent, so bullet lines end at the same right
    // edge as the note.
    y += ui::DrawWrappedText(kLineStyle, {position.x + Scaled(20.0f), y}, width - Scaled(20.0f), kBodySpacing,
                             colours::kMutedText, line);
    y += Scaled(14.0f);
  }
  return y - position.y;
}

void DrawInfoBody(App& app, const ImRect& area, float width, bool first) {
  const float ring_room = Scaled(12.0f);  // around a focused link
  // Not where the last sheet was left.
  if (first) ImGui::SetNextWindowScroll({-1.0f, 0.0f});
  // The area starts ring_room further left and the content is moved back by as much. The text
  // keeps its place, and a focus ring at its left edge isn't clipped.
  ui::BeginScrollArea("##info_body", {area.Min - ImVec2(ring_room, 0.0f), area.Max});
  const ImVec2 top = ImGui::GetCursorScreenPos() + ImVec2(ring_room, 0.0f);
  float height = 0.0f;
  // The history comes first, and its height decides where the note and the lines start.
  if (app.info_sheet.release_notes) height = app.ReleaseHistorySheet(top, width, true);
  height += DrawInfoText(app.info_sheet, {top.x, top.y + height}, width);
  // Back to the top for a single item as tall as everything drawn, which tells ImGui how far the
  // area can scroll.
  ImGui::SetCursorScreenPos(top);
  ImGui::Dummy({width, height + (app.info_sheet.release_notes ? ring_room : 0.0f)});
  // While a question lies above, Up and Down belong to that one.
  if (!app.confirm_sheet.open) ScrollWithUpAndDown();
  ui::EndScrollArea();
}

bool DrawCloseButton(const App& app, const ImRect& card, bool first) {
  constexpr ui::ButtonLook kLook = {.kind = ui::kButtonSecondary,
                                    .text = {ui::kSemiBold, 14.0f},
                                    .height = 34.0f,
                                    .padding = 16.0f,
                                    .rounding = 10.0f};
  const char* const label = app.strings[text::kClose];
  // Placed from the right edge by the label's width, which changes with the language.
  const ImVec2 position(card.Max.x - Scaled(23.0f) - ui::ButtonWidth(kLook, label), card.Min.y + Scaled(23.0f));
  // Requested on the first frame alone, or the focus could never leave the button. The ID has to
  // be the same string that the button gets below.
  if (first) ui::RequestFocus(ImGui::GetID("##info_close"), app.pad_input || SDL_HasGamepad());
  return ui::Button("##info_close", position, kLook, label);
}

// Draws the card and returns whether its button closes it.
bool DrawInfoCard(App& app, const ImRect& card, bool first) {
  constexpr ui::TextStyle kCaptionStyle = {ui::kSemiBold, 14.0f};
  const App::InfoSheet& sheet = app.info_sheet;
  DrawSheetCard(card, 0xFF211D1D);
  const bool close = DrawCloseButton(app, card, first);

  const float x = card.Min.x + Scaled(kPadding), width = card.GetWidth() - 2.0f * Scaled(kPadding);
  float y = card.Min.y + Scaled(kPadding);
  ui::DrawText(kCaptionStyle, {x, y}, colours::kMutedText, sheet.title);
  y += ui::LineHeight(kCaptionStyle) + Scaled(6.0f);
  // Wraps 70 units earlier than the body, to leave room for the close button in the corner.
  y += ui::DrawWrappedText(kHeadingStyle, {x, y}, width - Scaled(70.0f), kHeadingSpacing, colours::kText, sheet.text);
  y += Scaled(14.0f);
  DrawInfoBody(app, {x, y, x + width + Scaled(10.0f), card.Max.y - Scaled(24.0f)}, width, first);
  return close;
}

constexpr ui::ButtonStyle ConfirmButton(ui::ButtonKind kind, char glyph) {
  return {.kind = kind,
          .glyph = glyph,
          .text = {ui::kSemiBold, 16.0f},
          .height = 48.0f,
          .padding = 22.0f,
          .rounding = 12.0f,
          .glyph_size = 22.0f,
          .glyph_gap = 10.0f};
}

struct Answer {
  bool confirmed = false;
  bool cancelled = false;
};

// Lays the two buttons out from right to left, so that the action ends at the given corner and
// cancel stands 12 units before it, however long the labels are. The three looks share one height,
// so one top fits them all.
Answer DrawConfirmButtons(const App& app, ImVec2 bottom_right, bool first) {
  constexpr ui::ButtonStyle kCancel = ConfirmButton(ui::kButtonSecondary, 'B'),
                            kAction = ConfirmButton(ui::kButtonPrimary, 'A'),
                            kDelete = ConfirmButton(ui::kButtonDanger, 0);
  const bool deletes = app.confirm_sheet.deletes;
  const ui::ButtonStyle& action_style = deletes ? kDelete : kAction;
  const std::string& action_label = app.confirm_sheet.action_label;
  const char* const cancel_label = app.strings[text::kCancel];
  const float top = bottom_right.y - Scaled(kAction.height);
  const float action_left = bottom_right.x - ui::SheetButtonWidth(action_style, action_label);
  const float cancel_left = action_left - Scaled(12.0f) - ui::SheetButtonWidth(kCancel, cancel_label);

  // A question about deleting starts on cancel, so that a hasty press deletes nothing; other
  // questions start on their action.
  if (first) ui::RequestFocus(ImGui::GetID(deletes ? "##confirm_cancel" : "##confirm_action"), true);
  const uint32_t cancel = ui::SheetButton("##confirm_cancel", {cancel_left, top}, kCancel, cancel_label);
  const uint32_t action = ui::SheetButton("##confirm_action", {action_left, top}, action_style, action_label);
  return {(action & ui::kItemPressed) != 0, (cancel & ui::kItemPressed) != 0};
}

// Draws the question in the middle of the dimmed area. The card's rectangle is handed back.
Answer DrawConfirmCard(const App& app, const ImRect& dimmed, bool first, ImRect& card) {
  constexpr ui::TextStyle kTextStyle = {ui::kRegular, 15.0f};
  const App::ConfirmSheet& sheet = app.confirm_sheet;
  const float padding = Scaled(kPadding), width = Scaled(sheet.deletes ? 600.0f : 520.0f) - 2.0f * padding;
  // This and draw_text each run twice, first to measure and then to draw. Sharing style and width
  // keeps the measured height true to what is drawn.
  const auto draw_title = [&](ImVec2 position, bool draw) {
    return ui::DrawWrappedText(kHeadingStyle, position, width, kHeadingSpacing, colours::kText, sheet.title, draw);
  };
  const auto draw_text = [&](ImVec2 position, bool draw) {
    return ui::DrawWrappedText(kTextStyle, position, width, kBodySpacing, colours::kMutedText, sheet.text, draw);
  };
  const float title_height = draw_title({}, false), text_height = draw_text({}, false);
  const float text_gap = text_height > 0.0f ? Scaled(12.0f) : 0.0f;
  // The three paddings lie above the title, between text and buttons, and below the buttons. The
  // 48 is the button height from ConfirmButton and has to change with it.
  const ImVec2 size(width + 2.0f * padding, 3.0f * padding + title_height + text_gap + text_height + Scaled(48.0f));
  card = CentredCard(dimmed, size);

  DrawSheetCard(card);
  const ImVec2 content = card.Min + ImVec2(padding, padding);
  draw_title(content, true);
  draw_text({content.x, content.y + title_height + text_gap}, true);
  return DrawConfirmButtons(app, card.Max - ImVec2(padding, padding), first);
}

// At most so many bytes, without a broken character at the end.
std::string Shorten(std::string text, size_t bytes) {
  // Past this check text[bytes] exists: it is the first byte to be cut off. While it is a UTF-8
  // continuation byte, the cut would split a character, so it moves back to that character's lead
  // byte. An "a" followed by a two-byte letter, limited to 2 bytes, becomes just "a".
  if (text.size() <= bytes) return text;
  while (bytes > 0 && (text[bytes] & 0xC0) == 0x80) --bytes;
  text.resize(bytes);
  return text;
}

// The result is a view into the caller's string and must not outlive it. At most one slash is
// taken off the end.
std::string_view WithoutScheme(std::string_view address) {
  for (const std::string_view scheme : {"https://", "http://"})
    if (address.starts_with(scheme)) address.remove_prefix(scheme.size());
  if (address.ends_with('/')) address.remove_suffix(1);
  return address;
}

}  // namespace

// Replaces whatever sheet was there. It appears with the next call of DrawInfoSheet.
void App::ShowInfo(std::string title, std::string text, std::string note, std::vector<std::string> lines) {
  info_sheet = {true, false, std::move(title), std::move(text), std::move(note), std::move(lines), false};
}

void App::DrawInfoSheet(ImVec2 display_size) {
  if (!info_sheet.open) return;
  // Read before anything is drawn, so a question that opens or closes later in this call doesn't
  // change who gets this frame's buttons.
  const bool question_open = confirm_sheet.open;
  if (BeginSheet("##info", display_size)) {
    // True once for each sheet. The press that opened the sheet may still count in that frame, so
    // back and outside clicks are ignored until the next.
    const bool first = !std::exchange(info_sheet.shown, true);
    const ImRect dimmed = DimmedRect(display_size);
    ui::FillRect(dimmed, kSheetDim);
    const float right = dimmed.Max.x - Scaled(kPageMargin);
    const ImRect card(right - Scaled(info_sheet.release_notes ? 600.0f : 400.0f), dimmed.Min.y + Scaled(84.0f), right,
                      dimmed.Max.y - Scaled(12.0f));
    bool close = DrawInfoCard(*this, card, first);
    const bool back = ui::ActionPressed(ui::kActionBack) || ui::ActionPressed(ui::kActionY);
    // Clicks outside the dimmed area, such as on the footer, don't close the sheet.
    const bool clicked_beside = ClickedOutside(card) && dimmed.Contains(ImGui::GetMousePos());
    // A question asked from here lies above: it takes the buttons.
    close |= !first && !question_open && (back || clicked_beside);
    DrawHints(FooterRect(display_size), FooterHints());
    // Has to come before EndPopup: the question is then a popup nested in this one, and both stay
    // open.
    DrawConfirmSheet(display_size);
    // The sheet is cleared last, as the drawing above still reads it. This also resets `shown` for
    // the next sheet.
    if (close) {
      info_sheet = {};
      ImGui::CloseCurrentPopup();
    }
    ImGui::EndPopup();
  }
}

// A question that is already open stays, and the new one is dropped along with its action. The
// action runs from DrawConfirmSheet, and only after a yes.
void App::Ask(std::string title, std::string text, std::string action_label, std::function<void()> action) {
  if (confirm_sheet.open) return;
  confirm_sheet = {true, false, std::move(title), std::move(text), std::move(action_label), std::move(action)};
}

void App::AskToDelete(std::string title, std::string text, std::string action_label, std::function<void()> action) {
  // Ask would refuse silently, and the line that sets `deletes` would then turn the open question
  // into one about deleting.
  if (confirm_sheet.open) return;
  Ask(std::move(title), std::move(text), std::move(action_label), std::move(action));
  confirm_sheet.deletes = true;
}

// The shown text is shortened, but the action opens the full address. It holds a copy, because the
// answer comes in a later frame, when the caller's string may be gone.
void App::AskOpenUrl(const std::string& address) {
  constexpr size_t kLongestText = 511;
  const std::string shown_address(WithoutScheme(address));
  Ask(strings[text::kAskBrowser], Shorten(Fill(strings[text::kAskBrowserText], shown_address.c_str()), kLongestText),
      strings[text::kAskBrowserOpen], [address] { ShellOpenUtf8(address); });
}

// Quitting is just a request that is left in the app's state; nothing closes inside the popup.
void App::AskQuit() {
  Ask(strings[text::kAskQuit], strings[text::kAskQuitText], strings[text::kQuit], [this] { request = kClose; });
}

// Draws the open question and acts on its answer. The action is moved out before the sheet is
// cleared and runs after EndPopup. Ask refuses while a question is open, so an action that asks
// the next one depends on this order.
void App::DrawConfirmSheet(ImVec2 display_size) {
  if (!confirm_sheet.open) return;
  std::function<void()> action;
  if (BeginSheet("##confirm", display_size)) {
    const bool first = !std::exchange(confirm_sheet.shown, true);
    const ImRect dimmed = DimmedRect(display_size);
    ui::FillRect(dimmed, kSheetDim);
    ImRect card;
    const Answer answer = DrawConfirmCard(*this, dimmed, first, card);
    const bool back =
        ImGui::IsKeyPressed(ImGuiKey_Escape, false) || ImGui::IsKeyPressed(ImGuiKey_GamepadFaceRight, false);
    // The first frame takes no answer, or the press that opened the question could also settle it.
    if (!first && (answer.confirmed || answer.cancelled || back || ClickedOutside(card))) {
      if (answer.confirmed) action = std::move(confirm_sheet.action);
      confirm_sheet = {};
      ImGui::CloseCurrentPopup();
    }
    ImGui::EndPopup();
  }
  if (action) action();  // it may ask the next question
}

}  // namespace launcher
