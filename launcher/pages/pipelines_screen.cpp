// "Compiling shaders": the screen that stands in place of the pages while the game's pipelines are prepared.
#include <algorithm>

#include "launcher/app.h"
#include "launcher/content/pipeline_preparation.h"
#include "launcher/content/pipeline_stamp.h"
#include "launcher/parts/page_title.h"
#include "launcher/texts/text_ids.h"
#include "launcher/ui/kit.h"

namespace launcher {

namespace {

constexpr ui::TextStyle kTitle{ui::kDisplaySemiBold, 60.0f, 0.015f};
constexpr ui::TextStyle kBody{ui::kRegular, 17.0f};
constexpr ui::TextStyle kLabel{ui::kSemiBold, 15.0f};
constexpr ui::TextStyle kNote{ui::kRegular, 14.0f};
constexpr ui::ButtonStyle kSkipButton{
    ui::kButtonSecondary, 'B', {ui::kSemiBold, 16.0f}, 48.0f, 22.0f, 12.0f, 22.0f, 10.0f};
constexpr float kTitleSpacing = 1.05f;
constexpr float kBodySpacing = 1.55f;

// `position` is the top left corner of a box of 20 by 20 units, so the centre lies one radius
// further in both directions. The full ring is the track on which the spinner runs.
void DrawRingAndSpinner(ImVec2 position) {
  constexpr float kRadius = 10.0f, kThickness = 2.5f;
  const ImVec2 centre = position + ImVec2(1.0f, 1.0f) * ui::Scaled(kRadius);
  ImGui::GetWindowDrawList()->AddCircle(centre, ui::Scaled(kRadius), ui::colours::kField, 32, ui::Scaled(kThickness));
  ui::DrawSpinner(centre, kRadius, kThickness, 1.9f, 16);
}

}  // namespace

// Returns true when it has begun the preparation. It then takes back the request, and
// PipelinesScreen makes it again once the preparation has ended. Returns false when nothing stands
// in the way of the start.
bool App::PreparePipelinesFirst(const std::wstring& game_arguments) {
  // Reads and clears the flag in one step, so one start passes without another look at
  // NeedsPipelinePreparation. After a skipped preparation that check could still say yes, and the
  // launcher would go round in a circle.
  if (std::exchange(pipelines_just_prepared, false)) return false;
  if (!options.velt_renderer || !NeedsPipelinePreparation(exe_folder)) return false;
  pipeline_preparation.Start(exe_folder, game_arguments);
  preparing_pipelines = true;
  request = kNoRequest;
  return true;
}

void App::PipelinesScreen(ImVec2 display_size) {
  DrawBackground(display_size);  // it stays on the screen while the game is being started
  // One snapshot serves the whole frame, so the state tested here and the numbers drawn below
  // belong together.
  const PipelinePreparation::Progress progress = pipeline_preparation.Snapshot();
  // Every state but kRunning ends the screen in the same way, and the game starts whatever the
  // outcome was. The flag has to be set along with the request, since PreparePipelinesFirst looks
  // at it when the start is tried again.
  if (progress.state != PipelinePreparation::kRunning) {
    preparing_pipelines = false;
    pipelines_just_prepared = true;
    pipeline_preparation.Reset();
    request = kStartGame;
    return;
  }

  const ImGuiViewport* viewport = ImGui::GetMainViewport();
  const char* title = strings[text::kCompilingShaders];
  const char* body = strings[text::kCompilingShadersText];
  const float width = std::min(display_size.x - ui::Scaled(2.0f * kPageMargin), ui::Scaled(500.0f));
  const float title_width = std::max(ui::Scaled(520.0f), width);
  const float x = viewport->Pos.x + ui::Scaled(kPageMargin);
  // Both texts are only measured here, with the last argument false, because centring the block
  // needs its whole height before the first line is drawn.
  const float title_height = ui::DrawWrappedText(kTitle, {}, title_width, kTitleSpacing, 0, title, false);
  const float body_height = ui::DrawWrappedText(kBody, {}, width, kBodySpacing, 0, body, false);
  // The bar of 8 units, a gap of 10, the line with the count and 40 units down to the button. The
  // spinner gets the same room, so the button stays in place when the total becomes known.
  const float progress_height = ui::Scaled(8.0f + 10.0f) + ui::LineHeight(kLabel) + ui::Scaled(40.0f);
  const float height =
      title_height + ui::Scaled(16.0f) + body_height + ui::Scaled(30.0f) + progress_height + ui::Scaled(48.0f);
  // Centred, but at least 40 units below the top edge when the block is taller than the window.
  float y = ui::Snap(viewport->Pos.y + std::max((display_size.y - height) / 2, ui::Scaled(40.0f)));

  ui::DrawWrappedText(kTitle, {x, y}, title_width, kTitleSpacing, ui::colours::kText, title);
  y += title_height + ui::Scaled(16.0f);
  ui::DrawWrappedText(kBody, {x, y}, width, kBodySpacing, ui::colours::kSecondaryText, body);
  y += body_height + ui::Scaled(30.0f);
  // A total of 0 would be a division by zero, so the spinner is shown until there is one. With 150
  // of 600 done the fraction is 0.25.
  if (progress.total > 0) {
    const float fraction = static_cast<float>(progress.done) / static_cast<float>(progress.total);
    ui::DrawProgress({x, y, x + width, y + ui::Scaled(8.0f)}, fraction, ui::colours::kField, ui::colours::kAccent);
    char count[64];
    ImFormatString(count, sizeof count, strings[text::kProgressOf], static_cast<int>(progress.done),
                   static_cast<int>(progress.total));
    ui::DrawText(kLabel, {x, y + ui::Scaled(18.0f)}, ui::colours::kSecondaryText, count);
  } else {
    DrawRingAndSpinner({x, y});
  }
  y += progress_height;

  const ImVec2 button(x + ui::Scaled(2.0f), y);
  const bool clicked =
      ui::SheetButton("##skip_compiling", button, kSkipButton, strings[text::kSkip]) & ui::kItemPressed;
  ImGui::SetItemDefaultFocus();
  const float note_x = button.x + ui::SheetButtonWidth(kSkipButton, strings[text::kSkip]) + ui::Scaled(16.0f);
  const float note_width = std::max(x + width + ui::Scaled(120.0f) - note_x, ui::Scaled(200.0f));
  ui::DrawWrappedText(kNote, {note_x, y + ui::Scaled(4.0f)}, note_width, 1.4f, ui::colours::kDimText,
                      strings[text::kCompilingSkipped]);
  // This only asks for the end. The screen goes on being drawn until a later snapshot no longer
  // says kRunning, and the branch at the top then starts the game.
  if (clicked || ui::ActionPressed(ui::kActionBack) || ImGui::IsKeyPressed(ImGuiKey_Escape, false)) {
    pipeline_preparation.RequestSkip();
  }
}

}  // namespace launcher
