// One frame of the launcher: the page with its background, header and footer, what the buttons do on every page, and
// the layers above.
#include <SDL3/SDL.h>

#include <algorithm>
#include <utility>

#include "launcher/controls/controllers.h"
#include "launcher/controls/controls.h"
#include "launcher/profiles/profiles.h"
#include "launcher/shell/pad_look.h"
#include "launcher/shell/pages.h"
#include "launcher/shell/screen.h"
#include "launcher/texts/texts.h"
#include "launcher/ui/kit.h"
#include "profile_store/store.h"

namespace launcher {
namespace {

constexpr int32_t kFocusPatience = 30;  // frames that a page may take until it shows something to focus

// Until the player's input has told, the glyphs are those of the first controller. One that is gone takes its glyphs
// with it, also when it went while the game had the controllers.
void FollowFirstGamepad(App& app) {
  if (app.glyph_gamepad != 0 && !SDL_GamepadConnected(SDL_GetGamepadFromID(app.glyph_gamepad)))
    app.pad_input = app.pad_family_from_input = false;
  if (app.pad_family_from_input) return;
  int32_t count = 0;
  uint32_t* const gamepads = ListGamepads(count);
  if (gamepads && count > 0)
    ShowGlyphsOf(gamepads[0], app);
  else
    app.pad_family = ui::kPadKeyboard;
  SDL_free(gamepads);
}

void TakeFinishedWork(App& app) {
  app.PollProfiles();
  app.PollAchievements();
  app.PollProfileGames();
  app.PollUpdateCheck();
  app.PollDlc();
}

void BeginFullWindow(const char* name, ImVec2 display_size, ImGuiWindowFlags extra_flags) {
  ImGui::SetNextWindowPos(ImGui::GetMainViewport()->Pos);
  ImGui::SetNextWindowSize(display_size);
  ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, ImVec2(0.0f, 0.0f));
  ImGui::PushStyleVar(ImGuiStyleVar_WindowBorderSize, 0.0f);
  ImGui::PushStyleVar(ImGuiStyleVar_WindowRounding, 0.0f);
  ImGui::Begin(name, nullptr,
               ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoMove |
                   ImGuiWindowFlags_NoScrollbar | ImGuiWindowFlags_NoCollapse | ImGuiWindowFlags_NoBackground |
                   ImGuiWindowFlags_NoSavedSettings | extra_flags);
  ImGui::PopStyleVar(3);
}

void FadeWhenTheTabChanges(App& app) {
  const Page group = InfoOf(app.page).tab;
  if (group == app.tab_group) return;
  if (app.tab_group != kNoPage) ui::StartPageFade();
  app.tab_group = group;
}

// Down from the header the focus enters the page where the page begins. Elsewhere it goes between them when Dear ImGui
// finds nothing in the direction of a move. It begins anew in the page when what had it is gone.
void MoveBetweenPageAndHeader(const App& app) {
  const ImGuiID focused = ui::FocusedItem();
  const bool in_header = std::ranges::find(app.header_ids, focused) != app.header_ids.end();
  const bool enters_page = in_header && ui::RequestedMove() == ui::Move::kDown;
  if (ui::IsPopupOpen() || !(enters_page || ui::HasMoveFoundNone())) return;
  ImGuiID target = 0;
  if (!in_header && ui::RequestedMove() == ui::Move::kUp) target = app.header_focus;
  if (focused == 0 || enters_page) target = app.first_focusable;
  if (target == 0) return;
  ui::RequestFocus(target, true);
  ui::TakeMove();
}

void GoBack(App& app) {
  if (ui::IsEditingAny()) return ui::SetEditing(0);
  if (app.back_focus != 0 && app.back_focus != ui::FocusedItem()) return ui::RequestFocus(app.back_focus, true);
  if (app.page == kPlayPage) return app.AskQuit();
  const Page parent = app.ParentPage();
  if (app.page == kProfileGamePage) app.profiles.section = ProfileSection::kMyGames;  // where it was opened
  app.SetPage(parent, true);
}

// What the buttons do on every page. The first that applies is done.
void ActOnButtons(App& app) {
  if (ui::ActionPressed(ui::kActionBack)) return GoBack(app);
  // Nothing else leads out of there: letters belong to a name, and what was entered would be lost.
  if (app.page == kProfileEditPage) return;
  const bool previous = ui::ActionPressed(ui::kActionPrevious), next = ui::ActionPressed(ui::kActionNext);
  if (app.page == kProfilePage && (previous || next)) {
    ProfileSection& section = app.profiles.section;
    section = section == ProfileSection::kSummary ? ProfileSection::kMyGames : ProfileSection::kSummary;
    app.focus_request_next = true;
    return;
  }
  if (previous) return app.SwitchTab(-1);
  if (next) return app.SwitchTab(1);

  const profile_store::Profile* const profile = app.store.Current();
  if (ui::ButtonPressed(ImGuiKey_GamepadStart)) {
    app.request = kStartGame;
  } else if (ui::ActionPressed(ui::kActionView) && profile) {
    app.profiles.selected = profile->id;
    app.SetPage(kProfilesPage, true);
  }
}

// Not while something else takes the input: a popup, an assignment, or the press that ended one.
void HandleButtons(App& app) {
  if (!ui::AnyGamepadButtonDown()) app.controls.wait_for_release = false;
  const bool popup_open = ui::IsPopupOpen();
  const bool popup_was_open = std::exchange(app.popup_was_open, popup_open);
  if (!popup_open && !popup_was_open && !app.controls.Capturing() && !app.controls.wait_for_release) ActOnButtons(app);
}

// A and Enter do what the footer offers also while nothing shows where the focus is: after a mouse click for example.
void AcceptUnseen(App& app) {
  const ImGuiID default_button = std::exchange(app.default_button, 0);
  if (app.controls.Capturing() || app.controls.wait_for_release || !ui::IsAcceptUnseen()) return;
  ImGuiID pressed = ui::FocusedItem();
  if (!ui::IsPopupOpen()) {
    const bool in_header = std::ranges::find(app.header_ids, pressed) != app.header_ids.end();
    if (in_header) pressed = 0;
    if (default_button != 0) pressed = default_button;
  }
  if (pressed != 0)
    ui::Activate(pressed);
  else
    ui::RequestFocus(app.first_focusable, true);
}

void FocusNewPage(App& app, Page drawn_page) {
  if (!app.focus_request || app.page != drawn_page) return;
  if (app.first_focusable != 0) {
    const bool show_cursor = app.pad_input || SDL_HasGamepad();
    ui::RequestFocus(app.first_focusable, show_cursor);
    ui::ShowFocus(show_cursor);
  } else if (++app.focus_wait_frames <= kFocusPatience) {
    return;
  }
  app.focus_request = false;
  app.focus_wait_frames = 0;
}

void DrawPageInItsFrame(App& app, ImVec2 display_size) {
  if (!std::exchange(app.profiles_loaded, true)) app.LoadProfiles();
  if (app.page == kPlayPage)
    app.DrawBackground(display_size);
  else
    app.DrawFaintBackground(display_size);
  app.page_rect = PageRect(display_size);
  FadeWhenTheTabChanges(app);

  app.first_focusable = app.back_focus = 0;
  ui::BeginFocusablesOfPage();
  const Page drawn_page = app.page;
  (app.*InfoOf(drawn_page).draw)(app.page_rect);
  const ImGuiID first = ui::FirstFocusable();
  if (app.first_focusable == 0) app.first_focusable = first;

  app.DrawHeaderAndFooter(display_size);
  MoveBetweenPageAndHeader(app);
  HandleButtons(app);
  FocusNewPage(app, drawn_page);
}

void DrawFrame(App& app, ImVec2 display_size) {
  if (std::exchange(app.focus_request_next, false)) app.focus_request = true;
  ui::DropBlindClick();
  ui::BeginFocusFrame();
  AcceptUnseen(app);
  FollowFirstGamepad(app);
  ui::SetPadStyle(app.pad_family, app.view_button_label);
  TakeFinishedWork(app);

  BeginFullWindow("##launcher", display_size,
                  ImGuiWindowFlags_NoScrollWithMouse | ImGuiWindowFlags_NoBringToFrontOnFocus);
  if (app.preparing_pipelines || app.setup_page) {
    ui::BeginFocusablesOfPage();
    if (app.preparing_pipelines)
      app.PipelinesScreen(display_size);
    else
      app.GameFilesPage(display_size);
    app.first_focusable = ui::FirstFocusable();
    MoveBetweenPageAndHeader(app);
    ImGui::End();
    app.DrawConfirmSheet(display_size);
    return;
  }
  DrawPageInItsFrame(app, display_size);
  ImGui::End();

  app.ProfilesPopup(display_size);
  const bool info_open = app.info_sheet.open;  // then it draws the question above itself
  app.DrawInfoSheet(display_size);
  if (!info_open) app.DrawConfirmSheet(display_size);
  if (app.game_running) app.DrawStartingOverlay(display_size);
}

void DrawPageBackground(ImVec2 display_size, float opacity) {
  const ImVec2 corner = ImGui::GetMainViewport()->Pos;
  const ImRect rect(corner, corner + display_size);
  ui::FillRect(rect, ui::colours::kPage);
  ui::DrawBackgroundArt(rect, {0.75f, 0.3f}, 0.0f, 0, opacity);
}

}  // namespace

void App::Draw(ImVec2 display_size) {
  DrawFrame(*this, display_size);
  if (controls.microphone.frame != ImGui::GetFrameCount()) StopMicMeter();  // only its page keeps it running
  if (game_running) return;
  ui::DrawPageFade(page_rect, ui::colours::kPage);
  ui::DrawFocusRing();
}

void App::DrawBackground(ImVec2 display_size) { DrawPageBackground(display_size, 1.0f); }

void App::DrawFaintBackground(ImVec2 display_size) { DrawPageBackground(display_size, 0.04f); }

void App::DrawHeaderAndFooter(ImVec2 display_size) {
  header_ids.clear();
  const ImRect header = HeaderRect(display_size), footer = FooterRect(display_size);
  constexpr ImGuiWindowFlags kFlags =
      ImGuiWindowFlags_NoScrollbar | ImGuiWindowFlags_NoScrollWithMouse | ImGuiWindowFlags_NoBackground;

  ImGui::SetCursorScreenPos(header.Min);
  ImGui::BeginChild("##header", header.GetSize(), ImGuiChildFlags_NavFlattened, kFlags);
  const bool on_form = page == kProfileEditPage;  // the focus stays there: what was entered would be lost
  if (on_form) ui::ForgetFocusHere();
  ImGui::PushItemFlag(ImGuiItemFlags_NoNav, on_form);
  DrawHeader(header);
  ImGui::PopItemFlag();
  if (on_form) header_focus = 0;
  ImGui::EndChild();

  ImGui::SetCursorScreenPos(footer.Min);
  ImGui::BeginChild("##footer", footer.GetSize(), 0, kFlags | ImGuiWindowFlags_NoInputs);
  DrawHints(footer, FooterHints());
  ImGui::EndChild();
}

void App::DrawStartingOverlay(ImVec2 display_size) {
  BeginFullWindow("##starting", display_size, ImGuiWindowFlags_NoInputs);
  const ImVec2 corner = ImGui::GetMainViewport()->Pos;
  ui::FillRect({corner, corner + display_size}, ui::WithAlpha(ui::colours::kPage, 0.88f));

  const ImVec2 centre = corner + display_size * 0.5f - ImVec2(0.0f, ui::Scaled(28.0f));
  constexpr float kRadius = 18.0f, kThickness = 3.0f;
  ImGui::GetWindowDrawList()->AddCircle(centre, ui::Scaled(kRadius), 0xFF302A2A, 48, ui::Scaled(kThickness));
  ui::DrawSpinner(centre, kRadius, kThickness, 1.9f, 24);

  constexpr ui::TextStyle kStyle = {ui::kSemiBold, 18.0f};
  const char* const words = strings[text::kStartingGame];
  const float left = centre.x - ui::MeasureText(kStyle, words).x * 0.5f;
  ui::DrawText(kStyle, ui::Snap(ImVec2(left, centre.y + ui::Scaled(kRadius + 22.0f))), ui::colours::kText, words);
  ImGui::End();
}

}  // namespace launcher
