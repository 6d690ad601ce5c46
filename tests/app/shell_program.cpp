// The shell around a game of two functions, without sound or GPU. The flag `end` says how the game ends: "itself", or
// "window" when its window is closed while it runs. Another guest thread asks for the controller all the time. With
// `change_fullscreen` the game first sets that flag to several texts and logs the window's width.
#include "app/rex_app.h"
#include "rex/flag.h"
#include "rex/kernel/exports.h"

namespace {

rex::cvar::TextFlag end_by("itself");
const rex::cvar::FlagRegistrar end_flag(rex::cvar::Describe("end", "", "How the game ends", end_by));

std::atomic<bool> change_fullscreen{false};
const rex::cvar::FlagRegistrar change_flag(rex::cvar::Describe("change_fullscreen", "", "Change the window's flag",
                                                               change_fullscreen));

// Set in OnRuntimeConstructed. The guest functions use both pointers without a check, so they must
// be set before a guest thread runs.
rex::ui::Window* window = nullptr;
rex::input::InputSystem* input_system = nullptr;

constexpr uint32_t kMainThread = 0x821D0B10;
constexpr uint32_t kInputThread = 0x821D0B14;

void SleepOneMillisecond(PPCContext& context, uint8_t* base) {
  // The interval is put just below the guest's stack pointer. It counts in units of 100
  // nanoseconds and a negative one is relative, so -10,000 means one millisecond from now.
  const uint32_t time = context.r1.u32 - 16;
  guest::Store<int64_t>(base, time, -10'000);
  context.r3.u64 = context.r4.u64 = 0;
  context.r5.u64 = time;
  __imp__KeDelayExecutionThread(context, base);
}

void ChangeFullscreen(PPCContext& context, uint8_t* base) {
  for (const char* text : {"yes", "on"}) {
    // Read before the flag is set, as the window may change at once. The loop below ends only when
    // the width differs, so a text that changes nothing would keep the program here for good.
    const uint32_t old_width = window->client_width();
    rex::cvar::SetFlagByName("fullscreen", text);
    while (window->client_width() == old_width) SleepOneMillisecond(context, base);
    rex::log::Info("{}: {}", text, window->client_width() > old_width ? "wider" : "narrower");
  }
}

// Never returns; the pause after each hundred queries lets other threads run.
void AskForInput(PPCContext& context, uint8_t* base) {
  for (rex::input::GamepadState state;; SleepOneMillisecond(context, base)) {
    for (int times = 0; times < 100; ++times) input_system->GetState(0, &state);
  }
}

void RunGame(PPCContext& context, uint8_t* base) {
  const auto thread = rex::system::kernel_state()->CreateThread(kInputThread, 0, 0x10000, 2, "input");
  thread->Resume();
  // At least 20 milliseconds in which the input thread can get going before the game ends.
  for (int times = 0; times < 20; ++times) SleepOneMillisecond(context, base);
  if (change_fullscreen) ChangeFullscreen(context, base);
  // Returning from the main thread's function is how the game ends by itself.
  if (end_by.value() == "itself") return;
  // The request is handed to the UI thread, while this thread sleeps on so that the game is still
  // running when its window closes.
  window->app_context().CallInUIThread([] { window->RequestClose(); });
  for (;;) SleepOneMillisecond(context, base);
}

// Guest addresses and the host functions that stand for them: CreateThread is given kInputThread
// and so reaches AskForInput. The row of zeros closes the table.
const PPCFuncMapping kFunctions[] = {{kMainThread, reinterpret_cast<uint64_t>(&RunGame)},
                                     {kInputThread, reinterpret_cast<uint64_t>(&AskForInput)},
                                     {0, 0}};
const rex::PPCImageInfo kImage{0x821D0000, 0x816778, 0x82000000, 0xB90000, kFunctions, 0, nullptr, 0, 1};

class Shell final : public rex::ReXApp {
 public:
  explicit Shell(rex::ui::WindowedAppContext& context) : ReXApp(context, "shell", kImage, "") {}
  // shell_test looks for this line to tell an orderly end from a hard exit, which skips the
  // destructor.
  ~Shell() override { rex::log::Info("destroyed"); }

 protected:
  void ConfigureLogging(rex::LogConfig& config) override { config.log_folder.clear(); }
  void ConfigureRuntime(rex::RuntimeConfig& config) override { config.audio_system_factory = nullptr; }
  void OnRuntimeConstructed() override {
    ::window = ReXApp::window();
    input_system = runtime()->input_system();
  }
};

}  // namespace

rex::ui::AppCreator rex::ui::GetAppCreator() {
  return [](WindowedAppContext& context) -> std::unique_ptr<WindowedApp> { return std::make_unique<Shell>(context); };
}
