/*
 * Turns the player's flags and the game's profile into the picture features that run: upscaler,
 * reduced 3D view, ambient occlusion, mip bias, frame generation, antialiasing and window scaling.
 * StartPictureFeatures calls one step for each, and they pass their outcome on through
 * StartupState. The order matters, since later steps test what earlier ones managed to start, such
 * as upscaler_on and scene_scaling. A feature that can't run is left off, and the rest of the
 * start goes on without it.
 */
#include "velt_renderer/execution/view_startup.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "rex/logging.h"
#include "velt_renderer/flags.h"

namespace velt_renderer::renderer {
namespace {

using rex::log::Info;
using rex::log::Warn;

// The flag wins over the profile when it is "hooks" or "auto"; with any other value the profile
// decides.
bool HasViewHooks(const Profile& profile) {
  const std::string views = flags::views.value();
  return views == "hooks" || (views != "auto" && profile.views_by_hooks);
}
// Whether the view's end can be told, by hooks or by the copy that takes it out of EDRAM.
bool KnowsViews(const Profile& profile) { return HasViewHooks(profile) || profile.upscale_resolve_caller != 0; }

// Without hooks the view is found from the draws.
void FindViewsFromDraws(StartupState& state) {
  // Several steps call this, each for its own feature. Calling it again sets the same values, so
  // the steps need not know of each other. With hooks, auto_views and pause_view are left as they
  // are.
  if (HasViewHooks(*state.profile)) return;
  state.auto_views = true;
  state.pause_view = state.profile->view_pause_caller != 0;
}

// The view gets targets of its own size.
void ReduceView(RendererObjects& renderer, uint32_t width, uint32_t height) {
  StartupState& state = renderer.startup;
  const Profile& profile = *state.profile;
  state.reduced_view = true;
  // The scale is against the game's output size, not the render size. With an output of 1280x720,
  // a view of 960x540 gives 0.75, but one of 1920x1080 gives 1.5 although it may be smaller than
  // the rest of the frame. The render targets get the same scale, so the two must change together.
  state.reduced_view_scale = {static_cast<float>(width) / static_cast<float>(profile.output_width),
                              static_cast<float>(height) / static_cast<float>(profile.output_height)};
  renderer.targets.reduced_scale = state.reduced_view_scale;
}

// For an upscaler that enlarges, this reads reduced_view_scale, so ReduceView must have run
// before.
std::string DescribeUpscaler(const RendererObjects& renderer) {
  const Upscaler& upscaler = renderer.upscaler;
  const bool is_fsr = upscaler.mode().kind == Upscaler::Kind::kFsr;
  if (!upscaler.enlarges()) {
    return is_fsr ? "FSR 3.1 Native AA (AMD FSR 3.1 at the render resolution)"
                  : "DLAA (NVIDIA DLSS at the render resolution)";
  }
  const Scale scale = renderer.startup.reduced_view_scale;
  return fmt::format(
      "{} (experimental, D53): the 3D view drawn at {}x{} (scale {:.3f}x{:.3f}), upscaled to {}x{} by {}",
      upscaler.name(), upscaler.render_width(), upscaler.render_height(), scale.x, scale.y, upscaler.output_width(),
      upscaler.output_height(), is_fsr ? "FSR 3.1" : "DLSS");
}

// Logs only, and reads reduced_view, so it comes after the view's size is settled. An outer caller
// of 0 in the profile means that the copy is told by its size alone.
void DescribePausedView(const RendererObjects& renderer) {
  const Profile& profile = *renderer.startup.profile;
  const char* const name = renderer.upscaler.mode().kind == Upscaler::Kind::kFsr ? "FSR 3.1" : "DLSS";
  const std::string place = profile.upscale_resolve_outer_caller
                                ? fmt::format("at the copy from {:#x}", profile.upscale_resolve_outer_caller)
                                : "at the next copy of that size through it";
  Info(
      "[velt_renderer] {}: the main 3D view may span two frames (D159): the copy of the output's size returning to "
      "{:#x} from {:#x} pauses it, without {}, and the rest of that frame is drawn at the render scale; the next frame "
      "takes the view up with the same jitter{}, and {} runs once a pair, {}; its history, the draws' matching (D48) "
      "and the camera vote (D118) go from pair to pair; a frame the game draws whole is one view, as before",
      renderer.upscaler.name(), profile.upscale_resolve_caller, profile.view_pause_caller, name,
      renderer.startup.reduced_view ? " and the reduced targets" : "", name, place);
}

// True only when the upscaler has started and the view's end can be told. What frame generation
// and the DLSS model need is handed over before Initialize.
bool StartUpscaler(RendererObjects& renderer, Upscaler::Mode mode, HostSize render) {
  const StartupState& state = renderer.startup;
  Upscaler& upscaler = renderer.upscaler;
  if (flags::frame_generation) upscaler.KeepForFrameGeneration();
  if (mode.kind == Upscaler::Kind::kDlss) upscaler.SetDlssModel(flags::dlss_model.value(), flags::dlss_log);
  const bool started = upscaler.Initialize(renderer.device.render_device, render.width, render.height, mode);
  // Asked after Initialize, because enlarges() is only consulted for an upscaler that has started.
  // The late evaluation is for DLSS alone, and frame generation rules it out.
  if (flags::upscale_late) {
    const bool applies =
        started && mode.kind == Upscaler::Kind::kDlss && upscaler.enlarges() && !flags::frame_generation;
    if (applies) upscaler.EvaluateLate();
    Info("[velt_renderer] velt_renderer_upscale_late: {} (D164)",
         applies ? "DLSS's evaluation one frame late, first thing in the next frame"
                 : "not applied: it needs a DLSS mode that upscales (not DLAA), without frame generation");
  }
  // Without a known end of the view there is no point at which to upscale, so even a started
  // upscaler is reported as failed. The caller then leaves upscaler_on unset, and
  // SetUpAntialiasing picks SMAA.
  if (!started || KnowsViews(*state.profile)) return started;
  Warn("[velt_renderer] {}: the game marks no views and its profile names no upscale point (D119): SMAA instead",
       upscaler.name());
  return false;
}

void SetUpUpscaler(RendererObjects& renderer, HostSize render) {
  StartupState& state = renderer.startup;
  const std::optional<Upscaler::Mode> mode = Upscaler::ParseMode(flags::antialiasing.value());
  // A value that names no upscaler is no error: SetUpAntialiasing reads the same flag later.
  if (!mode) return;
  if (!StartUpscaler(renderer, *mode, render)) {
    Info("[velt_renderer] antialiasing: {} not available, SMAA instead", Upscaler::ModeName(*mode));
    return;
  }
  state.upscaler_on = true;
  state.object_motion = flags::object_motion;
  FindViewsFromDraws(state);
  // Views found from draws come without a hook's matrix, so the vote is on for them whatever the
  // flag says. This needs auto_views, hence the call before it.
  state.camera_vote = flags::camera_vote || state.auto_views;
  // Modes that work at the render resolution keep the full-size targets.
  if (renderer.upscaler.enlarges()) {
    ReduceView(renderer, renderer.upscaler.render_width(), renderer.upscaler.render_height());
  }
  const char* const camera = state.auto_views
                                 ? "; the main 3D view and the camera's motion found from the draws (D118, D119)"
                             : state.camera_vote ? "; the camera's motion from a vote of the main view's draws (D118)"
                                                 : "";
  Info("[velt_renderer] antialiasing: {}{}{}", DescribeUpscaler(renderer), camera,
       state.object_motion ? ", with the motion of objects that move on their own" : ", with the camera's motion only");
  state.jitter_after_upscale_point = state.profile->jitter_after_upscale_point;
  if (state.jitter_after_upscale_point) {
    Info(
        "[velt_renderer] {}: after the upscale point, a perspective draw of the output's size that tests depth against "
        "the main 3D view's depth gets the view's jitter (D161)",
        renderer.upscaler.name());
  }
  if (state.pause_view) DescribePausedView(renderer);
}

void SetUpSceneScale(RendererObjects& renderer, HostSize render) {
  StartupState& state = renderer.startup;
  const Profile& profile = *state.profile;
  const double wanted = flags::scene_scale;
  // Written as a negated range so that NaN is turned away too. From 0.999 up the view counts as
  // full size, and nothing is logged.
  if (!(wanted > 0 && wanted < 0.999)) return;
  // An upscaler already decides the view's size, and a second reduction would overwrite its scale.
  if (state.upscaler_on) {
    Info("[velt_renderer] velt_renderer_scene_scale ignored with {} (D174)", renderer.upscaler.name());
    return;
  }
  if (state.render_scale_below_1) {
    Info(
        "[velt_renderer] velt_renderer_scene_scale ignored: the whole image is below the game's resolution already "
        "(D175)");
    return;
  }
  if (!KnowsViews(profile)) {
    Warn(
        "[velt_renderer] velt_renderer_scene_scale: the game marks no views and its profile names no upscale point "
        "(D119): the 3D view at the render resolution");
    return;
  }
  // Only the lower end needs a limit, the upper one being checked above: 0.05 becomes 0.125.
  const double scale = std::max(0.125, wanted);
  // Rounds to the nearest pixel and never below 1. At 0.67, 1280x720 becomes 858x482 (from 857.6
  // and 482.4). Each side is rounded by itself, so the two scales can differ slightly, here 0.6703
  // and 0.6694 of those sizes.
  const auto size = [scale](uint32_t whole) {
    return static_cast<uint32_t>(std::max(1.0, std::floor(whole * scale + 0.5)));
  };
  const HostSize view = {size(render.width), size(render.height)};
  // SetUpAntialiasing and SetUpWindowScaling read this later: the first may smooth the reduced
  // image, the second stops sharpening.
  state.scene_scaling = true;
  FindViewsFromDraws(state);
  ReduceView(renderer, view.width, view.height);
  const Scaling::Filter filter = Scaling::ParseFilter(flags::scaling.value());
  renderer.view_scaling.Initialize(renderer.device.render_device, filter, flags::sharpness, "the 3D view (D174)");
  const std::string place =
      state.auto_views ? fmt::format("at the copy from {:#x} (the view found from the draws, D119{})",
                                     profile.upscale_resolve_caller, state.pause_view ? ", over two frames: D159" : "")
                       : "at the view's end (the game's view hooks)";
  Info(
      "[velt_renderer] the main 3D view drawn at {}x{} ({:.0f} % of the render resolution, scale {:.3f}x{:.3f}; "
      "velt_renderer_scene_scale, D174), scaled up to {}x{} by {} {}; the HUD and the game's effects at {}x{}",
      view.width, view.height, scale * 100, state.reduced_view_scale.x, state.reduced_view_scale.y, render.width,
      render.height, Scaling::FilterName(filter), place, render.width, render.height);
}

AmbientOcclusion::Settings OcclusionSettings(const Profile& profile) {
  AmbientOcclusion::Settings settings;
  settings.quality = AmbientOcclusion::ParseQuality(flags::ao.value());
  // Zero or a negative radius means the profile's own.
  settings.radius = flags::ao_radius > 0 ? static_cast<float>(flags::ao_radius) : profile.ambient_occlusion_radius;
  settings.strength = static_cast<float>(flags::ao_strength);
  settings.fade_luminance = static_cast<float>(flags::ao_bright);
  settings.debug = flags::ao_debug;
  const std::string resolution = flags::ao_resolution.value();
  settings.half_resolution = resolution == "half";
  if (resolution != "half" && resolution != "full") {
    Warn("[velt_renderer] velt_renderer_ao_resolution \"{}\" unknown: full", resolution);
  }
  // Out-of-range values are pulled in rather than refused: 9 passes become 4, and a blur of 0
  // becomes 0.05.
  settings.denoise_passes = std::clamp<int32_t>(flags::ao_denoise, 0, 4);
  settings.denoise_blur = std::clamp(static_cast<float>(flags::ao_denoise_blur), 0.05f, 10.0f);
  settings.noise_moves = flags::ao_noise_moves;
  settings.spare_translucent = flags::ao_spare_translucent;
  return settings;
}

void SetUpAmbientOcclusion(RendererObjects& renderer) {
  StartupState& state = renderer.startup;
  const AmbientOcclusion::Settings settings = OcclusionSettings(*state.profile);
  if (settings.quality == AmbientOcclusion::Quality::kOff) return;
  if (!KnowsViews(*state.profile)) {
    Warn(
        "[velt_renderer] velt_renderer_ao: the game marks no views and its profile names no upscale point (D119): off");
    return;
  }
  // When this fails, ambient_occlusion_on stays false, and the work before draws and at the view's
  // end is skipped.
  if (!renderer.ambient_occlusion.Initialize(renderer.device.render_device, settings)) return;
  state.ambient_occlusion_on = true;
  FindViewsFromDraws(state);
}

void SetUpMipBias(StartupState& state) {
  // The upscaler's share counts only when one is running. The sum is what matters: 0.5 and -0.5
  // cancel out and leave the feature off, while -3 and -2 make -5, which is held at -4.
  const double bias = flags::texture_lod_bias + (state.upscaler_on ? flags::upscaler_lod_bias.load() : 0);
  if (bias == 0) return;
  if (!KnowsViews(*state.profile)) {
    Warn(
        "[velt_renderer] the 3D view's mip bias: the game marks no views and its profile names no upscale point "
        "(D119): none");
    return;
  }
  state.mip_bias = static_cast<float>(std::clamp(bias, -4.0, 4.0));
  FindViewsFromDraws(state);
  Info("[velt_renderer] the main 3D view's textures with a mip bias of {:+.2f} (D178{}){}", state.mip_bias,
       state.upscaler_on ? ", with the upscaler's" : "",
       state.reduced_view ? ", added to the reduced targets' own (D49)" : "");
}

void SetUpFrameGeneration(RendererObjects& renderer) {
  if (!flags::frame_generation) return;
  if (!renderer.startup.upscaler_on) {
    Warn("[velt_renderer] frame generation needs DLSS or FSR 3.1 on (their 3D view and motion vectors): off");
    return;
  }
  // Returns before V-Sync is touched, so a failed load leaves the present mode as it was.
  if (!renderer.frame_generation.Load(renderer.device.render_device)) return;
  renderer.startup.frame_generation_on = true;
  // Set before the present mode is applied again, so that the change takes effect at once.
  renderer.device.force_vsync = true;
  renderer.device.ApplyPresentMode();
  Info("[velt_renderer] frame generation: AMD FSR 3.1's, a frame between each two of the game's, with V-Sync (D123)");
}

void SetUpAntialiasing(RendererObjects& renderer) {
  const StartupState& state = renderer.startup;
  const Profile& profile = *state.profile;
  const std::string wanted = flags::antialiasing.value();
  // A running upscaler smooths the edges itself, so the separate pass is off. If an upscaler was
  // asked for but isn't running, SMAA stands in; otherwise the flag's own mode holds.
  Antialiasing::Mode mode = state.upscaler_on             ? Antialiasing::Mode::kOff
                            : Upscaler::ParseMode(wanted) ? Antialiasing::Mode::kSmaa
                                                          : Antialiasing::ParseMode(wanted);
  if (mode != Antialiasing::Mode::kOff && profile.scene_resolve_caller == 0) {
    Info("[velt_renderer] antialiasing: off, the game's profile names no scene resolve");
    mode = Antialiasing::Mode::kOff;
  }
  renderer.antialiasing.Initialize(renderer.device.render_device, mode);
  // The second instance is for a view whose end is the very copy that the finished scene is taken
  // by. It also needs the view to be scaled by velt_renderer_scene_scale and found from draws; in
  // other cases only the first instance is set up.
  const bool ends_with_scene = profile.upscale_resolve_caller == profile.scene_resolve_caller;
  if (mode == Antialiasing::Mode::kOff || !state.scene_scaling || !state.auto_views || !ends_with_scene) return;
  renderer.view_antialiasing.Initialize(renderer.device.render_device, mode);
  Info("[velt_renderer] antialiasing ({}) on the main 3D view's reduced image, before it is scaled up (D174)",
       Antialiasing::ModeName(mode));
}

void SetUpWindowScaling(RendererObjects& renderer) {
  // With a 3D view that is scaled on its own, that one is sharpened.
  const bool is_plain = renderer.startup.scene_scaling;
  renderer.window_scaling.Initialize(
      renderer.device.render_device,
      is_plain ? Scaling::Filter::kBilinear : Scaling::ParseFilter(flags::scaling.value()),
      is_plain ? 0 : flags::sharpness.load(), "to the window");
}

}  // namespace

void StartPictureFeatures(RendererObjects& renderer) {
  StartupState& state = renderer.startup;
  // The size of the whole frame as drawn, from which the steps below derive the view's smaller
  // one.
  const HostSize render = ScaledSize(state.render_scale, state.profile->output_width, state.profile->output_height);
  SetUpUpscaler(renderer, render);
  // Comes after the upscaler, which takes precedence, and before the mip bias, whose message
  // mentions the reduced targets.
  SetUpSceneScale(renderer, render);
  SetUpAmbientOcclusion(renderer);
  SetUpMipBias(state);
  SetUpFrameGeneration(renderer);
  // Needs the outcome of both the upscaler and the scene scale, so it can't move above them.
  SetUpAntialiasing(renderer);
  SetUpWindowScaling(renderer);
}

}  // namespace velt_renderer::renderer
