/*
 * Turns the renderer on and takes it down again. Start checks what it was given, takes the window
 * from the GPU plugin, creates the device and has the plugin stop drawing; a failure on that
 * stretch gives the window back through Fail. The steps after it settle the shared StartupState
 * and build on the device, and their order counts: the render scale comes first because the shadow
 * scale and the resolves are worked out from it. The global pointer is set before the ring starts,
 * since the ring's handler reads it. Stop goes the other way, first ending the ring and then
 * releasing what its thread used.
 */
#include "velt_renderer/execution/startup.h"

#include <algorithm>
#include <cmath>

#include "rex/cvar.h"
#include "rex/logging.h"
#include "rex/system/kernel_state.h"
#include "velt_renderer/capture/register_recorder.h"
#include "velt_renderer/execution/command_execution.h"
#include "velt_renderer/execution/command_processor.h"
#include "velt_renderer/execution/render_scale.h"
#include "velt_renderer/execution/view_startup.h"
#include "velt_renderer/flags.h"

namespace velt_renderer::renderer {

// Null until Start is past its last failure exit, and Stop reads null as nothing to stop. Stop
// leaves it set, so a thread still inside a command keeps the objects it works with.
RendererObjects* objects = nullptr;

namespace {

using rex::log::Error;
using rex::log::Info;
using rex::log::Warn;

// An offset of -1 or a bit width of 0 stands for a field that the profile does not give, and one
// of them is enough to keep the renderer off. An offset of 0 passes as a real position.
bool ObjectLayoutComplete(const Profile::ObjectLayout& layout) {
  const int32_t offsets[] = {layout.texture_fetch_constant, layout.surface_info, layout.surface_target_info,
                             layout.surface_size};
  if (std::ranges::find(offsets, -1) == std::end(offsets) && layout.width_bits != 0 && layout.height_bits != 0) {
    return true;
  }
  Warn("[velt_renderer] renderer: the profile's object layout lacks the texture or surface fields; off");
  return false;
}

uint32_t LargestTexture(const Device& device) { return device.render_device->GetAdapterInfo().MaxTexture2DDimension; }

// Needs the device, for the window's size and the texture limit. Its results must be in the
// startup state before SetShadowScale and SetResolves run.
void SetRenderScale(RendererObjects& renderer) {
  StartupState& state = renderer.startup;
  const Profile& profile = *state.profile;
  // A window without a size is described by a default SwapChainDesc, whose width and height are 0,
  // and ChooseRenderScale gets those zeros as the output size.
  const Diligent::SwapChainDesc window =
      renderer.device.WindowHasSize() ? renderer.device.swap_chain->GetDesc() : Diligent::SwapChainDesc{};
  const RenderScale chosen = ChooseRenderScale({.guest_width = profile.output_width,
                                                .guest_height = profile.output_height,
                                                .output_width = window.Width,
                                                .output_height = window.Height,
                                                .aspect = flags::aspect,
                                                .resolution_scale = flags::resolution_scale,
                                                .may_widen = profile.cameras_widen && flags::fill_screen,
                                                .largest_texture = LargestTexture(renderer.device)});
  state.render_scale = chosen.scale;
  state.camera_widening = chosen.camera_widening;
  // One axis below 1 is enough. SetShadowScale then asks for a scale of at least 1, whatever its
  // flag says.
  state.render_scale_below_1 = chosen.scale.x < 1 || chosen.scale.y < 1;
  const HostSize drawn = ScaledSize(chosen.scale, profile.output_width, profile.output_height);
  Info("[velt_renderer] render scale {:.4f} x {:.4f} ({}{}): the game's {}x{} rendered at {}x{}, for a {}x{} output",
       chosen.scale.x, chosen.scale.y,
       flags::resolution_scale > 0 ? "velt_renderer_resolution_scale" : "from the output",
       chosen.widened ? fmt::format(", filling it: the game's cameras widened by {:.4f}", chosen.camera_widening)
                      : std::string(),
       profile.output_width, profile.output_height, drawn.width, drawn.height, window.Width, window.Height);
  // The targets take the render scale here, so it must be final by now. The shadow scale reaches
  // them separately, in SetShadowScale.
  renderer.targets.Initialize(renderer.device.render_device, state.render_scale);
  renderer.resolved_textures.Initialize(renderer.device.render_device);
  if (state.render_scale_below_1) {
    Info(
        "[velt_renderer] the render scale is below 1 (D175): the targets of the game's {}x{} output at {}x{}, every "
        "smaller one at least at its own size (scale 1), the shadow maps at least at scale 1",
        profile.output_width, profile.output_height, drawn.width, drawn.height);
  }
}

void SetShadowScale(RendererObjects& renderer) {
  constexpr double kLargestMap = 2048;  // in guest pixels
  StartupState& state = renderer.startup;
  const double largest = LargestTexture(renderer.device);
  const double requested = std::max(flags::shadow_scale.load(), state.render_scale_below_1 ? 1.0 : 0.0);
  // The cap lets a map of 2048 guest pixels still fit the largest texture: with a limit of 16384
  // it is 16384 / 2048 = 8, so a request for 10 becomes 8. Where the device reports a limit of 0,
  // the cap is 1.
  const double scale = std::min(largest > 0 ? largest / kLargestMap : 1.0, requested);
  // Has to exceed the larger axis of the render scale. With a render scale of 2 x 2 a request for
  // 1.5 leaves it off; with 0.75 x 0.75 and the flag at 0 the request is raised to 1, which turns
  // it on.
  state.shadow_scale_on = scale > std::max(state.render_scale.x, state.render_scale.y);
  if (!state.shadow_scale_on) return;
  state.shadow_scale = {static_cast<float>(scale), static_cast<float>(scale)};
  renderer.targets.shadow_scale = state.shadow_scale;
  const HostSize map = ScaledSize(state.shadow_scale, 1024, 1024);
  Info(
      "[velt_renderer] shadow maps at scale {:.4f} (velt_renderer_shadow_scale; the render scale is {:.4f} x {:.4f}): "
      "a 1024x1024 map is {}x{} on the host",
      scale, state.render_scale.x, state.render_scale.y, map.width, map.height);
}

// Runs after SetRenderScale. Each of the two settings needs both the profile's consent for the
// game and its own flag.
void SetResolves(StartupState& state) {
  const Profile& profile = *state.profile;
  state.float_alpha_kept = profile.precise_2_10_10_10_float_alpha && flags::float_7e3_full_alpha;
  if (state.float_alpha_kept) {
    Info("[velt_renderer] resolves of 2_10_10_10_FLOAT targets keep their alpha at the host's precision (D137)");
  }
  // At exactly 1 x 1 the reduced copies are at the game's resolution already, so the setting stays
  // off. A single axis other than 1 is enough to allow it.
  state.unscaled_screen_fractions = profile.reduced_copies_unscaled && flags::unscaled_screen_fractions &&
                                    (state.render_scale.x != 1 || state.render_scale.y != 1);
  if (state.unscaled_screen_fractions) {
    const uint32_t width = profile.output_width, height = profile.output_height;
    Info(
        "[velt_renderer] reduced copies of the screen at the game's resolution (D127): the surfaces of the {}x{} "
        "output divided by a whole number ({}x{}, {}x{}...) and the textures resolved through them at scale 1",
        width, height, width / 2, height / 2, width / 4, height / 4);
  }
}

// Settles three steps that build on each other: measured, answered per use, submitted at each
// query's end. An early return leaves the remaining ones false, so a later one is not on without
// those before it.
void StartQueries(RendererObjects& renderer) {
  StartupState& state = renderer.startup;
  // An empty string is taken to mean that the SDK has no such flag. The query for its value is
  // then skipped, and measuring is tried as if it were on.
  const bool is_known = !rex::cvar::GetFlagByName("occlusion_query_enable").empty();
  if (is_known && !rex::cvar::Query<bool>("occlusion_query_enable")) {
    Info(
        "[velt_renderer] occlusion queries not measured (occlusion_query_enable = false): the command processor's fake "
        "sample count, as on the Xenos path");
    return;
  }
  // The callback is installed only after the query objects were made; if they could not be, it is
  // not installed at all.
  state.queries_measured = renderer.queries.Initialize(renderer.device.render_device) && InstallQueryCallback(renderer);
  if (!state.queries_measured) {
    Warn("[velt_renderer] occlusion queries not measured (SDK patch 0003 missing, or no device support)");
    return;
  }
  state.queries_per_use = state.profile->queries_per_use && flags::queries_per_use;
  state.query_submit = state.queries_per_use && flags::query_submit;
  if (!state.queries_per_use) return;
  Info(
      "[velt_renderer] occlusion queries answered per use (D192): Query GetData gives each use its own count, waiting "
      "up to {} ms for the GPU, else \"not ready\"; {}",
      flags::query_wait_ms.load(),
      state.query_submit ? "each query's end submits the commands so far (D193)"
                         : "the frame's commands submitted at its Present");
}

// Prepares 14 pairs of blit kind and target format: 3 color kinds by 3 formats, 3 depth kinds with
// one format, and 2 kinds for the window's own format.
void PrepareBlits(RendererObjects& renderer) {
  using enum BlitKind;
  Blitter& blitter = renderer.blitter;
  for (const BlitKind kind : {kColor, kColorMsaa, kBox}) {
    for (const auto format :
         {Diligent::TEX_FORMAT_RGBA8_UNORM, Diligent::TEX_FORMAT_RGB10A2_UNORM, Diligent::TEX_FORMAT_RGBA16_FLOAT}) {
      blitter.Prepare(kind, format);
    }
  }
  for (const BlitKind kind : {kDepth, kDepthMsaa, kDepthScaled}) blitter.Prepare(kind, Diligent::TEX_FORMAT_R32_FLOAT);
  // The last two kinds need the format of the window's buffers, which is known only from a swap
  // chain.
  if (!renderer.device.swap_chain) return;
  for (const BlitKind kind : {kScaled, kGamma}) {
    blitter.Prepare(kind, renderer.device.swap_chain->GetDesc().ColorBufferFormat);
  }
}

// Until the draws' copy of guest memory watches it: the game's writes into resolved textures are noticed.
void WatchResolvedTextures(RendererObjects& renderer) {
  // Without a kernel state or its memory the resolved textures are given no guest memory, and
  // nothing is watched.
  rex::system::KernelState* const kernel = rex::system::kernel_state();
  rex::memory::Memory* const memory = kernel ? kernel->memory() : nullptr;
  if (!memory) return;
  renderer.resolved_textures.SetGuestMemory({.memory = memory,
                                             .mark_resolved =
                                                 [memory](uint32_t address, uint32_t size) {
                                                   // Called with the range of a resolved texture. The
                                                   // lambda holds a bare pointer to the memory, which
                                                   // Stop drops by handing over an empty description.
                                                   memory->EnablePhysicalMemoryAccessCallbacks(address, size, true,
                                                                                               false);
                                                 },
                                             .unmark_resolved = [](uint32_t, uint32_t) {}});
}

// The fallbacks are settled before the ring starts, and the signal gate and the swap callback are
// installed once it runs.
void StartThread(RendererObjects& renderer) {
  StartupState& state = renderer.startup;
  rex::system::IGraphicsSystem& graphics = *state.graphics_system;
  bool own_thread = flags::thread;
  // Called with null only to learn whether the command processor has a gate; the renderer's own is
  // installed after the ring has started. Without one, a separate thread is given up.
  if (own_thread && !graphics.SetSignalGate(nullptr, nullptr)) {
    Warn(
        "[velt_renderer] the command processor has no signal gate (SDK patch 0006 missing): the renderer runs on the "
        "game's render thread");
    own_thread = false;
  }
  // Tests the thread as it was settled above, so a missing signal gate also rules out showing
  // frames with the swaps.
  if (flags::present_with_swaps && !own_thread) {
    Warn(
        "[velt_renderer] velt_renderer_present_with_swaps needs the renderer's own thread: frames are shown when the "
        "game calls Present");
  } else if (flags::present_with_swaps) {
    // Done before the ring starts, so that the counts and the choice are in place before a command
    // can run.
    state.present_with_swaps = graphics.EnableSwapCounting(&state.swap_counts[0], &state.swap_counts[1]);
    if (!state.present_with_swaps) {
      Warn(
          "[velt_renderer] the command processor does not count the guest's swaps (SDK patch 0008 missing): frames are "
          "shown when the game calls Present");
    }
  }
  // The handler reaches the renderer through the global pointer, not a capture, so Start must have
  // set it before this call.
  renderer.ring.Start(
      own_thread, [](Command& command) { ExecuteCommand(*objects, command); }, OnRendererIdle,
      rex::system::XThread::ExitIfTitleEnds);
  // InstallSignalGate also returns the words with which the log says where the renderer runs.
  const char* const where = own_thread ? InstallSignalGate(renderer) : "on the game's render thread";
  if (state.present_with_swaps) InstallSwapCallback(renderer);
  Info(
      "[velt_renderer] renderer on: the SDK runs the command buffer for synchronization only; the renderer runs {}; "
      "frames are shown {}",
      where,
      state.present_with_swaps ? "when the command processor executes their swaps (D86)"
                               : "when the game calls Present");
}

// The GPU plugin gets the window back.
bool Fail(RendererObjects* renderer, const char* reason) {
  // Both pointers are copied out first, because they live in the startup state that the delete
  // destroys. The delete comes before SetPresenter, so the renderer's device is gone when the
  // plugin's presenter gets the window.
  rex::ui::Window* const window = renderer->startup.window;
  rex::system::IGraphicsSystem* const graphics = renderer->startup.graphics_system;
  delete renderer;
  window->SetPresenter(graphics->GetPresenter());
  Error("[velt_renderer] renderer: {}; the Xenos path draws", reason);
  return false;
}

void TurnOffShaderStorage() {
  // A flag that is already off, or that cannot be set, is passed over without a message, and Start
  // goes on either way.
  if (!rex::cvar::Query<bool>("store_shaders") || !rex::cvar::SetFlagByName("store_shaders", "false")) return;
  Info("[velt_renderer] store_shaders set to false: the SDK's shader storage is for the Xenos path");
}

}  // namespace

bool Start(const Profile& profile, rex::system::IGraphicsSystem* graphics_system, rex::ui::Window* window,
           const std::filesystem::path& cache_folder) {
  if (!flags::enabled) return false;
  if (!DeviceLayoutComplete(profile.device, "renderer") || !ObjectLayoutComplete(profile.objects)) return false;
  if (!window || !window->native_handle() || !graphics_system) {
    Error("[velt_renderer] renderer: needs the graphics system and the game's window; off");
    return false;
  }
  auto* const renderer = new RendererObjects;
  // Only the address is kept, so the caller's profile must outlive the renderer.
  renderer->startup.profile = &profile;
  renderer->startup.cache_folder = cache_folder;
  renderer->startup.window = window;
  renderer->startup.graphics_system = graphics_system;

  // From here on the window has no presenter, so a failure must leave through Fail, which restores
  // the plugin's. The exits above come before this and have nothing to undo.
  window->SetPresenter(nullptr);
  Device& device = renderer->device;
  // Settled before the device is made, because Create takes it. Any value that begins with fsr
  // counts, also with more text after it.
  const bool wants_fsr = flags::antialiasing.value().starts_with("fsr");
  if (!device.Create(window->native_handle(), wants_fsr, 0) || !renderer->blitter.Initialize(device.render_device)) {
    return Fail(renderer, "no host device");
  }
  // The last step that can make Start fail. It waits for the device and the blitter, so that the
  // plugin keeps drawing if either is missing.
  if (!graphics_system->SetHostRendering(false)) {
    return Fail(renderer, "the graphics system cannot turn host rendering off (SDK patch missing?)");
  }
  TurnOffShaderStorage();

  SetRenderScale(*renderer);
  SetShadowScale(*renderer);
  SetResolves(renderer->startup);
  StartQueries(*renderer);
  renderer->display_gamma.Initialize(device.render_device, graphics_system);
  // Not a reason to fail: the game is drawn all the same, only without the SDK's dialogs.
  if (!renderer->overlay.Initialize(device.render_device, device.swap_chain->GetDesc().ColorBufferFormat)) {
    Warn("[velt_renderer] the SDK's dialogs cannot be drawn (no overlay pipeline)");
  }
  StartPictureFeatures(*renderer);
  renderer->frame_timer.Initialize(device.render_device);
  renderer->pass_timer.Initialize(device.render_device);
  WatchResolvedTextures(*renderer);
  // Must come before StartThread, whose ring handler dereferences it. The pictures are prepared in
  // between, while no renderer thread is there to execute commands alongside.
  objects = renderer;
  PrepareFirstPictures(*renderer);
  StartThread(*renderer);
  return true;
}

void PrepareFirstPictures(RendererObjects& renderer) {
  PrepareBlits(renderer);
  // The draws are set up only where a kernel state exists; the blits above do not depend on it.
  if (rex::system::kernel_state()) renderer.draws.SetUp();
}

bool Stop() {
  if (!objects) return true;
  objects->device.is_stopping = true;  // a draw may wait longer for its pipeline than the ring for a command
  // The result is kept rather than returned at once, because the overlay and the callbacks are
  // detached even when the thread has not ended.
  const bool stopped = objects->ring.Stop();
  objects->overlay.Detach();
  RemoveCallbacks(*objects);
  // A thread that has not ended is inside a command. It ends with the process, and keeps what it works with until then.
  if (!stopped) return false;
  // The thread has ended, so its objects can be taken apart from here. The GPU is waited for
  // before the swap chain is let go, since it may still be working on the window's buffers.
  objects->draws.Stop();
  objects->resolved_textures.SetGuestMemory({});
  objects->device.record_queue->SetThread(false);
  objects->device.context->WaitForIdle();
  objects->device.swap_chain = nullptr;
  return true;
}

}  // namespace velt_renderer::renderer
