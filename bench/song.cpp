/*
 * Runs the title on its own thread and feeds its Direct3D calls to the renderer, with no display
 * involved. Each overridden call goes to the bench's OnDirect3DCall, which hands it to Call for
 * the hooks around the title's function; the resulting commands pass through the ring to the
 * bench's execute function. OnPresent holds the game back to the renderer's pace, counts the
 * pictures and tells the game to quit after the last. That count also drives the game's clock, so
 * a run doesn't depend on real time. Play sets up the runtime first, then the renderer, and only
 * then lets the title run.
 */
#include "song.h"

#include <algorithm>
#include <utility>

#include "empty_recording.h"
#include "platform/title/direct3d/device.h"
#include "platform/title/game/game.h"
#include "rex/filesystem.h"
#include "rex/runtime.h"
#include "rex/thread.h"
#include "src/direct3d_functions.h"
#include "src/guest_functions.h"
#include "src/renderer_profile.h"
#include "velt_renderer/call_hooks.h"
#include "velt_renderer/call_table.h"
#include "velt_renderer/execution/command_processor.h"
#include "velt_renderer/execution/startup.h"

using namespace title;

namespace song {
namespace {

uint32_t pictures_shown = 0, last_picture = 0;

// The id is the position in kCallTable. A name that isn't in the table raises no error but gives
// the table's size.
uint8_t CallId(std::string_view name) {
  const auto found =
      std::ranges::find(velt_renderer::kCallTable, name, [](const auto& call) { return std::string_view(call.name); });
  return static_cast<uint8_t>(found - velt_renderer::kCallTable.begin());
}

// The game is one picture ahead of the renderer.
void OnPresent(uint8_t* base) {
  static uint64_t last_commands = 0;
  velt_renderer::CommandRing& ring = velt_renderer::renderer::objects->ring;
  // Waits for the mark of the present before and leaves the current one for the next. With 500
  // commands committed at the first present and 900 at the second, the first waits for 0, the
  // second for 500 and the third for 900.
  ring.WaitUntil(std::exchange(last_commands, ring.committed()));
  if (++pictures_shown == last_picture) GameOf(base).quits = 1;
}

bool StartRenderer(const Settings& settings, const uint8_t* physical_memory) {
  using namespace velt_renderer;
  const Profile& profile = quor::GetRendererProfile();
  // Nothing deletes the objects: they last until the process ends, so the benches can still use
  // them while the ring drains.
  auto* const renderer = new renderer::RendererObjects;
  renderer->startup.profile = &profile;
  renderer->startup.cache_folder = settings.cache_folder;
  Device& device = renderer->device;
  if (!device.Create(nullptr, false, 0) || !renderer->blitter.Initialize(device.render_device)) return false;
  if (settings.leaves_out_recording) LeaveOutRecording(device.render_device);
  renderer->targets.Initialize(device.render_device, renderer->startup.render_scale);
  renderer->resolved_textures.Initialize(device.render_device);
  // Has to be set before the ring starts, as Execute finds the renderer through this pointer.
  renderer::objects = renderer;
  renderer::PrepareFirstPictures(*renderer);
  renderer->ring.Start(true, settings.execute, &renderer::OnRendererIdle);
  HookCalls({.tracker = new StateTracker(
                 profile, {.keeps_writes = true, .skips_unchanged_calls = true, .physical_memory = physical_memory}),
             .capture = new CallCapture(profile, renderer->ring, {.measures_queries = true})});
  return true;
}

}  // namespace

uint32_t pictures() { return pictures_shown; }
bool Waits(uint8_t id) { return id == velt_renderer::call::kPresent; }

void Call(uint8_t id, PPCFunc& function, PPCContext& context, uint8_t* base) {
  velt_renderer::OnCallBegin(id, context, base);
  // The hooks hear of a present too; only the title's function is left out.
  if (!Waits(id)) function(context, base);
  velt_renderer::OnCallEnd(id, context, base);
}

void Execute(velt_renderer::Command& command) {
  velt_renderer::renderer::RendererObjects& renderer = *velt_renderer::renderer::objects;
  ExecuteCommand(renderer, command);
  if (command.kind != velt_renderer::CommandKind::kFrameEnd) return;
  ++renderer.device.frames_recorded;
  renderer.device.EndFrameWithoutPresent();
}

bool Play(const Settings& settings) {
  // Set before the title's thread runs, since OnPresent compares with it there.
  last_picture = settings.pictures;
  const std::filesystem::path user = std::filesystem::temp_directory_path() / "song";
  rex::Runtime runtime(rex::to_path(TITLE_ASSETS), user, "", user / "cache", "");
  rex::RuntimeConfig config;
  config.kernel_initializer = rex::kernel::InitializeKernel;
  const rex::PPCImageInfo image = {0x821D0000, 0x816778, 0x82000000, 0xB90000, kGuestFunctionTable, 0, nullptr, 0, 1};
  // Both calls give a nonzero status on failure, and the image is loaded only once the setup has
  // succeeded.
  if (runtime.Setup(image, std::move(config)) || runtime.LoadXexImage("game:\\default.xex")) return false;
  if (!StartRenderer(settings, runtime.memory()->physical_membase())) return false;
  const auto thread = runtime.PrepareModuleLaunch();
  thread->Resume();
  thread->Wait(0, 0, 0);
  // The title can end with commands still in the ring. They are executed before the runtime, whose
  // memory the tracker was given, goes away on return.
  velt_renderer::renderer::objects->ring.Drain();
  return true;
}

}  // namespace song

// The lookup by name happens at the first call only. OnPresent comes after the call, so that it
// reads the ring's mark once the hooks are through with the present.
#define HEAR_CALL(NAME, ADDRESS)                                    \
  GUEST_OVERRIDE(ADDRESS) {                                         \
    static const uint8_t id = song::CallId(#NAME);                  \
    OnDirect3DCall(id, __imp__sub_##ADDRESS, context, base);        \
    if (id == velt_renderer::call::kPresent) song::OnPresent(base); \
  }
DIRECT3D_CALLS(HEAR_CALL)

// The GPU has always done everything, and nobody waits for a picture.
GUEST_OVERRIDE(826665D8) { context.r3.u64 = static_cast<uint32_t>(At<d3d::Device>(base, context.r3.u32).next_fence); }

// The game's time goes on with its pictures, not with the clock.
uint64_t rex::chrono::Clock::QueryGuestTickCount() { return song::pictures() * 50000000ull / 60; }

// The controller: it presses A until the song begins.
GUEST_OVERRIDE(829D54B4) {
  std::memset(guest::At(base, context.r5.u32), 0, 16);
  // Pressed in frames 20, 60, 100 and so on of a screen, for one frame each: the release in
  // between makes each a new press.
  const bool presses =
      GameOf(base).screen != static_cast<uint32_t>(ScreenId::kSong) && GameOf(base).screen_frames % 40 == 20;
  guest::Store<uint16_t>(base, context.r5.u32 + 4, presses ? 0x1000 : 0);
  // r3 brings the controller's number and takes the result back: only number 0 is there.
  context.r3.u64 = context.r3.u32 == 0 ? 0 : 0x48F;
}
