// The questions that the player answers with the controller, the keyboard or the mouse: whether to quit, and whether to
// accept an invitation. While one is open the game gets no input, nor does it see the press that opened or answered it.
#include <algorithm>
#include <array>
#include <atomic>
#include <mutex>

#include "rex/ui/app_context.h"
#include "rex/ui/dialogs.h"
#include "widgets.h"

namespace rex::ui {
namespace {

// Length of the per-user arrays below. The dialog polls users 0 to 3, and both filters let any
// higher user number through.
constexpr uint32_t kPlayers = 4;

// The heading and text are owned because the question reaches the UI thread after the caller has
// returned. The two labels are bare pointers and must outlive the dialog; both callers here pass
// literals.
struct Question {
  std::string heading;
  std::string text;
  const char* yes;
  const char* no;
};

// Lives from Prompt::Open until the answer callback or ShutDown destroys it, and keeps block_input
// switched on for exactly that span.
class PromptDialog final : public ImGuiDialog {
 public:
  PromptDialog(ImGuiDrawer* drawer, Question question, QuitPromptInput input, std::function<void(bool yes)> answer)
      : ImGuiDialog(drawer), question_(std::move(question)), input_(std::move(input)), answer_(std::move(answer)) {
    if (input_.block_input) input_.block_input(true);
    last_buttons_.fill(0xFFFF);  // what is held already answers nothing
  }
  ~PromptDialog() override {
    if (input_.block_input) input_.block_input(false);
  }
  bool TakesInput() const override { return true; }
  void Draw(ImGuiIO& io) override;

 private:
  uint16_t PressedButtons();
  bool Choice(const char* label, bool chosen);

  const Question question_;
  const QuitPromptInput input_;
  const std::function<void(bool)> answer_;
  std::array<uint16_t, kPlayers> last_buttons_;
  // Starts on the no side, so confirming straight away answers false.
  bool yes_chosen_ = false;
};

// Merges the new presses of all four users into one mask. Each call overwrites last_buttons_, so
// Draw calls it once a frame and keeps the result.
uint16_t PromptDialog::PressedButtons() {
  uint16_t pressed = 0;
  for (uint32_t user = 0; user < kPlayers; ++user) {
    input::Gamepad gamepad;
    if (!input_.read_gamepad || !input_.read_gamepad(user, &gamepad)) continue;
    // The stick becomes a direction button before the comparison below, so holding it over moves
    // the choice once and not in every frame.
    if (gamepad.left_x < -16000) gamepad.buttons |= input::kDpadLeft;
    if (gamepad.left_x > 16000) gamepad.buttons |= input::kDpadRight;
    // Keeps the bits that are down now and weren't before: 0x0010 followed by 0x0030 gives 0x0020.
    // After the fill with 0xFFFF, the first successful read gives 0 and stores the true state.
    pressed |= static_cast<uint16_t>(gamepad.buttons & ~std::exchange(last_buttons_[user], gamepad.buttons));
  }
  return pressed;
}

bool PromptDialog::Choice(const char* label, bool chosen) {
  const float scale = drawer_->scale();
  const ImVec4 accent = drawer_->style().accent;
  ImGui::PushStyleColor(ImGuiCol_Button, chosen ? accent : ImGui::GetStyleColorVec4(ImGuiCol_Button));
  // The hovered colour is set as well, so that the mouse passing over a button doesn't hide which
  // one is chosen.
  ImGui::PushStyleColor(ImGuiCol_ButtonHovered, chosen ? accent : ImGui::GetStyleColorVec4(ImGuiCol_ButtonHovered));
  ImGui::PushStyleColor(ImGuiCol_Text,
                        chosen ? ImVec4(0.08f, 0.08f, 0.10f, 1) : ImGui::GetStyleColorVec4(ImGuiCol_Text));
  ImGui::PushFont(drawer_->heading_font(), 19);
  const bool pressed = ImGui::Button(label, {200 * scale, 44 * scale});
  ImGui::PopFont();
  ImGui::PopStyleColor(3);
  return pressed;
}

void PromptDialog::Draw(ImGuiIO& io) {
  constexpr float kWidth = 460;
  const float scale = drawer_->scale();
  const uint16_t buttons = PressedButtons();
  // The false turns key repeat off, so a held arrow or Enter counts once.
  const auto key = [](ImGuiKey key) { return ImGui::IsKeyPressed(key, false); };
  if ((buttons & input::kDpadLeft) || key(ImGuiKey_LeftArrow)) yes_chosen_ = true;
  if ((buttons & input::kDpadRight) || key(ImGuiKey_RightArrow)) yes_chosen_ = false;
  if (key(ImGuiKey_Tab)) yes_chosen_ = !yes_chosen_;
  std::optional<bool> answer;
  // The choice has already moved, so left and kA in the same frame answer yes. The refusal on the
  // next line wins if both are pressed, and a mouse click further down overrides either.
  if ((buttons & (input::kA | input::kStart)) || key(ImGuiKey_Enter) || key(ImGuiKey_KeypadEnter)) answer = yes_chosen_;
  if ((buttons & (input::kB | input::kBack)) || key(ImGuiKey_Escape)) answer = false;

  Darken(0.55f);
  ImGui::SetNextWindowPos({io.DisplaySize.x / 2, io.DisplaySize.y / 2}, ImGuiCond_Always, {0.5f, 0.5f});
  ImGui::SetNextWindowSize({kWidth * scale, 0});
  ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, ImVec2(24 * scale, 22 * scale));
  // NoNav keeps ImGui's own keyboard and controller navigation out of this window, where
  // yes_chosen_ is the choice.
  ImGui::Begin("##prompt", nullptr,
               ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_AlwaysAutoResize |
                   ImGuiWindowFlags_NoNav);
  ImGui::PopStyleVar();
  Heading(*drawer_, question_.heading.c_str(), 26);
  ImGui::PushTextWrapPos(0);
  DimmedText(question_.text);
  ImGui::PopTextWrapPos();
  ImGui::Dummy({0, 10 * scale});
  if (Choice(question_.yes, yes_chosen_)) answer = true;
  ImGui::SameLine(0, 12 * scale);
  if (Choice(question_.no, !yes_chosen_)) answer = false;
  ImGui::End();
  if (buttons == 0) drawer_->RequestDraw();
  if (!answer) return;
  // Ending the dialog destroys answer_ too, so a copy on the stack carries the call. No member may
  // be touched after it.
  const std::function<void(bool)> tell = answer_;  // it ends this dialog
  tell(*answer);
}

// One question and who hears its answer. Its filter runs on the threads that read controllers.
class Prompt {
 public:
  void SetUp(ImGuiDrawer* drawer, WindowedAppContext& context, QuitPromptInput input) {
    std::lock_guard lock(mutex_);
    drawer_ = drawer;
    context_ = &context;
    input_ = std::move(input);
  }
  // A question that is still queued for the UI thread finds drawer_ null in Open and is answered
  // with false.
  void ShutDown() {
    dialog_.reset();
    open_ = false;
    std::lock_guard lock(mutex_);
    drawer_ = nullptr;
    context_ = nullptr;
    input_ = {};
  }

  // Any thread. False: there is nobody to ask, or a question is open.
  bool Ask(Question question, std::function<void(bool yes)> answer) {
    std::lock_guard lock(mutex_);
    // The context is tested first, so a call with nobody to ask doesn't leave open_ set. Once it
    // is set, Swallows holds input back, even before the dialog exists.
    if (!context_ || open_.exchange(true)) return false;
    context_->CallInUIThreadDeferred([this, question = std::move(question), answer = std::move(answer)]() mutable {
      Open(std::move(question), std::move(answer));
    });
    return true;
  }

  // True while the question is open, and then until the player has let go of all buttons.
  bool Swallows(uint32_t user, const input::Gamepad& gamepad) {
    if (user >= kPlayers) return false;
    // A button pressed while the question is open and held past the answer stays swallowed. The
    // first report with no buttons down clears the mark and goes through.
    if (open_) return swallows_[user] = true;
    if (gamepad.buttons == 0) swallows_[user] = false;
    return swallows_[user];
  }

 private:
  // Runs on the UI thread.
  void Open(Question question, std::function<void(bool)> answer) {
    if (!drawer_ || !drawer_->CanDraw()) {  // nobody would see the question
      open_ = false;
      return answer(false);
    }
    dialog_ = std::make_unique<PromptDialog>(drawer_, std::move(question), input_,
                                             [this, answer = std::move(answer)](bool yes) {
                                               // The dialog goes first, which lifts block_input,
                                               // and open_ is cleared before the answer is told, so
                                               // the answer may ask the next question.
                                               dialog_.reset();
                                               open_ = false;
                                               answer(yes);
                                             });
  }

  std::mutex mutex_;  // guards the next three; the UI thread, which alone changes them, reads them without it
  ImGuiDrawer* drawer_ = nullptr;
  WindowedAppContext* context_ = nullptr;
  QuitPromptInput input_;
  std::unique_ptr<PromptDialog> dialog_;  // UI thread only
  std::atomic<bool> open_{false};
  std::array<std::atomic<bool>, kPlayers> swallows_{};
};

Prompt quit_prompt;
Prompt invite_prompt;

std::mutex quit_mutex;  // guards the next two
std::function<bool()> quit_condition;
std::function<void()> quit_action;
std::array<std::atomic<uint16_t>, kPlayers> last_buttons{};

// Calls a copy with the mutex released, so the condition may itself set a new one. With no
// condition set, quitting is allowed.
bool MayQuit() {
  std::function<bool()> condition;
  {
    std::lock_guard lock(quit_mutex);
    condition = quit_condition;
  }
  return !condition || condition();
}

// The action is looked up when the answer comes, not when the question is asked, so one that
// ShutDownPrompts has cleared is no longer run.
void AskWhetherToQuit() {
  quit_prompt.Ask({"Quit the game?", "What isn't saved is lost.", "Quit", "Keep playing"}, [](bool yes) {
    std::function<void()> quit;
    {
      std::lock_guard lock(quit_mutex);
      quit = quit_action;
    }
    if (yes && quit) quit();
  });
}

}  // namespace

void SetupQuitPrompt(ImGuiDrawer* drawer, WindowedAppContext& context, QuitPromptInput input,
                     std::function<void()> quit) {
  quit_prompt.SetUp(drawer, context, std::move(input));
  std::lock_guard lock(quit_mutex);
  quit_action = std::move(quit);
}

void SetQuitPromptCondition(std::function<bool()> condition) {
  std::lock_guard lock(quit_mutex);
  quit_condition = std::move(condition);
}

bool QuitPromptInputFilter(uint32_t user, const input::Gamepad& gamepad) {
  if (user >= kPlayers) return false;
  const uint16_t before = last_buttons[user].exchange(gamepad.buttons);
  const bool pressed = (gamepad.buttons & ~before) & input::kB;
  // Swallows is asked first, so a press during a question, or before all buttons are let go after
  // it, opens no new one. Ask sets open_ at once, which makes the call below swallow the opening
  // press as well.
  if (pressed && !quit_prompt.Swallows(user, gamepad) && MayQuit()) AskWhetherToQuit();
  return quit_prompt.Swallows(user, gamepad);
}

void SetupInvitePrompt(ImGuiDrawer* drawer, WindowedAppContext& context, QuitPromptInput input) {
  invite_prompt.SetUp(drawer, context, std::move(input));
}

// When the question can't be asked, reply runs at once on the caller's thread with false;
// otherwise it runs on the UI thread. Ask gets a copy of it, which leaves this one usable.
void ShowInvitePrompt(std::string_view text, std::function<void(bool accepted)> reply) {
  if (!invite_prompt.Ask({"Invitation", std::string(text), "Accept", "Decline"}, reply)) reply(false);
}

bool InvitePromptInputFilter(uint32_t user, const input::Gamepad& gamepad) {
  return invite_prompt.Swallows(user, gamepad);
}

void ShutDownPrompts() {
  quit_prompt.ShutDown();
  invite_prompt.ShutDown();
  std::lock_guard lock(quit_mutex);
  quit_action = nullptr;
}

}  // namespace rex::ui
