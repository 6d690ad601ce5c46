// Every widget of the kit in its states, and every icon.
//   gallery                          shows them; left and right shoulder, or Q and E, turn the page
//   gallery PICTURE PAGE SCALE       writes page 0 to 2 as a PNG file
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "launcher/ui/kit.h"
#include "tests/launcher/kit_window.h"

using namespace launcher::ui;

namespace {

constexpr float kWidth = 1280.0f;
constexpr float kHeight = 760.0f;
constexpr float kMargin = 40.0f;
constexpr int32_t kPages = 3;

// Set anew whenever Buttons draws, and 0 until then, so a frame has to be drawn before main can
// use it.
ImGuiID focus_sample = 0;  // the widget that has the focus in a saved picture

// Positions on the pages are in unscaled units and become pixels here; whatever comes back from
// the kit in pixels must be divided by Scale() before it is used with At.
ImVec2 At(float x, float y) { return {Scaled(x), Scaled(y)}; }

ImRect Box(float x, float y, float width, float height) { return {At(x, y), At(x + width, y + height)}; }

void Caption(float x, float y, const char* text) { DrawText({kSemiBold, 13.0f}, At(x, y), colours::kDimText, text); }

ButtonLook Look(ButtonKind kind, int32_t icon = kIconNone, bool after = false) {
  return {kind, {kSemiBold, 16.0f}, 48.0f, 24.0f, 12.0f, icon, 20.0f, 1.75f, false, after, 10.0f};
}

void Buttons(float x, float y) {
  Caption(x, y, "Buttons");
  y += 28.0f;
  constexpr const char* kLabels[] = {"Primary", "Secondary", "Danger", "Danger icon", "Inert"};
  float left = x;
  // The number is cast to ButtonKind, so the labels must follow the order of that enum.
  for (int32_t kind = 0; kind < 5; ++kind) {
    const ButtonLook look = Look(ButtonKind(kind), kind == kButtonDangerIcon ? kIconHeart : kIconNone);
    Button(kLabels[kind], At(left, y), look, kLabels[kind]);
    // ImGui's last item is still this button, so the line has to follow it directly.
    if (kind == kButtonSecondary) focus_sample = ImGui::GetItemID();
    // ButtonWidth gives pixels: at a scale of 2, a button of 240 pixels takes 120 units, and the
    // next one begins 136 units further on.
    left += ButtonWidth(look, kLabels[kind]) / Scale() + 16.0f;
  }
  y += 64.0f;
  left = x;
  const struct {
    const char* label;
    ButtonLook look;
    bool enabled;
  } buttons[] = {{"Disabled", Look(kButtonPrimary), false},
                 {"Check again", Look(kButtonSecondary, kIconRefresh), true},
                 {"Continue", Look(kButtonPrimary, kIconArrowRight, true), true},
                 {"", Look(kButtonSecondary, kIconPencil), true}};
  for (const auto& [label, look, enabled] : buttons) {
    // The buttons share the label "##button", so their ids are told apart by the left edge, which
    // grows with each one.
    ImGui::PushID(static_cast<int>(left));
    Button("##button", At(left, y), look, label, enabled);
    ImGui::PopID();
    left += ButtonWidth(look, label) / Scale() + 16.0f;
  }
}

void SheetButtons(float x, float y) {
  Caption(x, y, "Sheet buttons");
  const struct {
    ButtonKind kind;
    char glyph;
    const char* label;
    bool enabled;
  } buttons[] = {{kButtonPrimary, 'A', "Install", true},
                 {kButtonSecondary, 'B', "Cancel", true},
                 {kButtonDanger, 'X', "Remove", true},
                 {kButtonPrimary, 'A', "Wait", false}};
  for (const auto& [kind, glyph, label, enabled] : buttons) {
    const ButtonStyle style = {kind, glyph, {kSemiBold, 16.0f}, 48.0f, 22.0f, 12.0f, 22.0f, 10.0f};
    SheetButton(label, At(x, y + 28.0f), style, label, enabled);
    x += SheetButtonWidth(style, label) / Scale() + 12.0f;
  }
}

void Switches(float x, float y) {
  Caption(x, y, "Switches: on, off, partial, hovered, disabled");
  // Static, so that a switch keeps what the player has set from frame to frame.
  static bool on = true, off = false, partial = true;
  Toggle("##on", At(x, y + 28.0f), &on);
  Toggle("##off", At(x + 68.0f, y + 28.0f), &off);
  Toggle("##partial", At(x + 136.0f, y + 28.0f), &partial, true, true);
  // Drawn in a fixed state without being widgets, so the hovered and disabled looks can be seen
  // without a mouse.
  DrawSwitch(At(x + 204.0f, y + 28.0f), true, true, false, true);
  DrawSwitch(At(x + 272.0f, y + 28.0f), false, true, false, true);
  DrawSwitch(At(x + 340.0f, y + 28.0f), true, false, false, false);
}

void SmallWidgets(float x, float y) {
  Caption(x, y, "Badges, arrows, links");
  DrawBadge(At(x, y + 42.0f), "Installed", false);
  DrawBadge(At(x + 84.0f, y + 42.0f), "New", true);
  IconButton("##left", At(x + 150.0f, y + 28.0f), true, false);
  IconButton("##right", At(x + 182.0f, y + 28.0f), false, true);
  Link("##link", At(x + 240.0f, y + 31.0f), "Open the logs folder", 15.0f);
  Caption(x, y + 76.0f, "Progress: 0, 45 and 100 %");
  // The integer division i / 2 adds the last tenth only for the third bar: 0, 0.45, and 0.9 + 0.1
  // = 1.
  for (int32_t i = 0; i < 3; ++i)
    DrawProgress(Box(x + 140.0f * i, y + 104.0f, 120.0f, 8.0f), 0.45f * i + 0.1f * (i / 2), colours::kField,
                 colours::kAccent);
}

void Fields(float x, float y) {
  Caption(x, y, "Text fields");
  // The fields edit these strings in place, so they have to outlive the frame.
  static std::string empty, name = "Español";
  TextField("##empty", Box(x, y + 28.0f, 200.0f, 48.0f), empty, 15, "Your name");
  TextField("##name", Box(x + 216.0f, y + 28.0f, 200.0f, 48.0f), name, 15, "Your name");
}

void Shapes(float x, float y) {
  Caption(x, y, "Shapes");
  FillRect(Box(x, y + 28.0f, 92.0f, 60.0f), 0xFF211D1D, 12.0f);
  StrokeRect(Box(x + 108.0f, y + 28.0f, 92.0f, 60.0f), colours::kAccent, 12.0f, 2.0f);
  StrokeDashedPath(Box(x + 216.0f, y + 28.0f, 92.0f, 60.0f), colours::kDimText, 12.0f, 6.0f, 4.0f);
  FillRect(Box(x + 324.0f, y + 28.0f, 92.0f, 60.0f), colours::kSuccess, 12.0f, ImDrawFlags_RoundCornersTop);
}

void List(float x, float y) {
  Caption(x, y, "Scroll area");
  const ImRect area = Box(x, y + 28.0f, 416.0f, 176.0f);
  FillRect(area, 0xFF211D1D, 12.0f);
  BeginScrollArea("##list", area);
  // Read inside the scroll area, where the cursor moves with the scroll position, so rows placed
  // from it scroll along.
  const ImVec2 top = ImGui::GetCursorScreenPos();
  for (int32_t i = 0; i < 12; ++i) {
    const ImRect row({top.x, top.y + Scaled(44.0f * i)}, {top.x + Scaled(404.0f), top.y + Scaled(44.0f * (i + 1))});
    // All rows use the label "##row"; the index keeps their ids apart.
    ImGui::PushID(i);
    const uint32_t flags = ItemBehavior("##row", row);
    ImGui::PopID();
    if (flags & kItemFocused) HighlightRect(row, 10.0f);
    DrawIcon(kIconDisc, {row.Min.x + Scaled(14.0f), row.Min.y + Scaled(13.0f)}, 18.0f, colours::kMutedText, 1.75f);
    DrawText({kMedium, 15.0f}, {row.Min.x + Scaled(44.0f), row.Min.y}, colours::kSecondaryText,
             "Song " + std::to_string(i + 1), row.GetHeight());
  }
  // The rows are placed by hand, so this tells ImGui their whole height: 528 units in an area of
  // 176, which leaves something to scroll.
  ImGui::Dummy({1.0f, Scaled(44.0f * 12)});
  EndScrollArea();
}

void WidgetsPage() {
  Buttons(kMargin, 32.0f);
  SheetButtons(kMargin, 208.0f);
  Switches(kMargin, 320.0f);
  SmallWidgets(kMargin, 404.0f);
  Fields(kMargin, 560.0f);
  Shapes(780.0f, 32.0f);
  List(780.0f, 152.0f);
  Caption(780.0f, 396.0f, "Glyphs: Xbox, PlayStation, Nintendo, keyboard");
  for (int32_t family = 0; family < 4; ++family) {
    // The pad style is shared by the whole kit, so each family is set just before its row of
    // glyphs is drawn.
    SetPadStyle(PadFamily{family}, "View");
    for (const bool highlighted : {false, true}) {
      float left = highlighted ? 1030.0f : 780.0f;
      // Highlighted glyphs begin at 1030, to the right of the plain ones, and show only the first
      // four actions.
      for (int32_t action = 0; action < (highlighted ? 4 : kActionCount); ++action) {
        DrawGlyph(Action(action), At(left, 428.0f + 36.0f * family), 22.0f, highlighted);
        left += GlyphWidth(Action(action), 22.0f) / Scale() + 8.0f;
      }
    }
  }
  // Puts the style back, or whatever is drawn next would show the glyphs of the last family.
  SetPadStyle(kPadXbox, "View");
}

void TextPage() {
  DrawText({kDisplayBold, 120.0f, 0.01f}, At(kMargin - 4.0f, 24.0f), colours::kText, ToUpper("Velloran"),
           Scaled(120.0f));
  DrawText({kRegular, 18.0f}, At(kMargin, 152.0f), colours::kSecondaryText,
           "Native PC recompilation of the Xbox 360 game");
  constexpr const char* kSample = "Hamburgefonstiv 0123456789 ÄÖÜß éèêñ ¿¡ – “Quotes” 1920 × 1080 · 144 FPS";
  float y = 204.0f;
  for (int32_t face = 0; face < kFaceCount; ++face)
    for (const float size : {12.0f, 15.0f, 20.0f}) {
      DrawText({face, size}, At(kMargin, y), colours::kText, kSample);
      // The step follows the size: 19, 23.5 and 31 units, which makes 73.5 for each face.
      y += size * 1.5f + 1.0f;
    }
  constexpr const char* kLong =
      "The highway's speed stays the same while the perspective changes. A steeper view shows more of the notes to "
      "come, "
      "a flatter one is closer to the arcade machines.\n\nIt applies from the next song on.";
  const TextStyle body = {kRegular, 16.0f};
  float left = 820.0f;
  for (const float alignment : {0.0f, 0.5f, 1.0f}) {
    // Places the three blocks below each other: alignments 0, 0.5 and 1 give tops of 210, 380 and
    // 550.
    const float top = 210.0f + 170.0f * alignment * 2.0f;
    // The first call only measures. The box has to be painted before the text, or it would cover
    // it, and its height is not known until the text is wrapped.
    const float height = DrawWrappedText(body, At(left, top), Scaled(420.0f), 1.5f, 0, kLong, false);
    // The height is already in pixels, so it is added after the top has been scaled.
    FillRect({At(left, top), {Scaled(left + 420.0f), Scaled(top) + height}}, 0xFF211D1D, 4.0f);
    DrawWrappedText(body, At(left, top), Scaled(420.0f), 1.5f, colours::kSecondaryText, kLong, true, alignment);
  }
  DrawText({kDisplayMedium, 18.0f, 0.02f}, At(820.0f, 40.0f), colours::kText,
           Ellipsize({kDisplayMedium, 18.0f, 0.02f}, "Achievements of every player", Scaled(160.0f)));
}

void IconsPage() {
  constexpr int32_t kColumns = 11;
  // Starts at 1, as 0 stands for no icon. Icon 12 is the first of the second row: column 11 % 11 =
  // 0, row 11 / 11 = 1, so it lies at 40, 212.
  for (int32_t icon = 1; icon < kIconCount; ++icon) {
    const float x = kMargin + 110.0f * static_cast<float>((icon - 1) % kColumns);
    const float y = 32.0f + 180.0f * static_cast<float>((icon - 1) / kColumns);
    FillRect(Box(x, y, 100.0f, 164.0f), 0xFF211D1D, 12.0f);
    DrawIcon(icon, At(x + 30.0f, y + 16.0f), 40.0f, colours::kText, 1.75f);
    DrawIcon(icon, At(x + 14.0f, y + 76.0f), 24.0f, colours::kAccent, 1.9f);
    DrawIcon(icon, At(x + 66.0f, y + 79.0f), 18.0f, colours::kMutedText, 1.75f);
    DrawIcon(icon, At(x + 16.0f, y + 112.0f), 20.0f, colours::kSuccess, 2.0f);
    DrawIcon(icon, At(x + 67.0f, y + 114.0f), 16.0f, colours::kSecondaryText, 2.2f);
    DrawText({kMedium, 12.0f}, At(x + 14.0f, y + 138.0f), colours::kDimText, std::to_string(icon));
  }
}

void DrawPage(int32_t page) {
  // Lies outside the pages that the shoulder buttons go through, so only the command line reaches
  // it. It has no widgets and returns before the focus handling begins.
  if (page == 3) return DrawBackgroundArt(Box(0, 0, kWidth, kHeight), {0.75f, 0.3f}, 0.0f, 0, 1.0f);
  // Must come before the widgets, which register with it as they are drawn. The ring comes last,
  // so that it lies above them.
  BeginFocusFrame();
  page == 0 ? WidgetsPage() : page == 1 ? TextPage() : IconsPage();
  FirstFocusable();
  DrawFocusRing();
}

}  // namespace

int main(int argument_count, char** arguments) {
  // Needs exactly three arguments after the program's name; with any other number the window opens
  // for the player.
  const bool save = argument_count == 4;
  const float scale = save ? std::strtof(arguments[3], nullptr) : 1.0f;
  int32_t page = save ? std::atoi(arguments[2]) : 0;
  KitWindow window(static_cast<int32_t>(kWidth * scale), static_cast<int32_t>(kHeight * scale), scale,
                   save ? KitWindow::Input::kNone : KitWindow::Input::kPlayer);
  if (!window.IsReady()) return 1;

  if (save) {
    // On page 0 this point lies in the first row of buttons, which goes from 60 to 108, so the
    // picture also shows a hovered one.
    SendMouse(At(90.0f, 90.0f));
    // The first frame gives focus_sample its id. Only then can the focus be requested, and the
    // three frames after it let the request take effect before the picture is saved.
    window.InWindow([&] { DrawPage(page); });
    RequestFocus(focus_sample, true);
    for (int frame = 0; frame < 3; ++frame) window.InWindow([&] { DrawPage(page); });
    return window.SavePicture(arguments[1]) ? 0 : 1;
  }
  while (window.TakeEvents()) {
    window.InWindow([&] { DrawPage(page); });
    // Adding kPages keeps the sum from going below zero: back from page 0 gives (0 - 1 + 3) % 3 =
    // 2.
    page = (page + ActionPressed(kActionNext) - ActionPressed(kActionPrevious) + kPages) % kPages;
    window.Show();
  }
  return 0;
}
