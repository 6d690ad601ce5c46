/*
 * Executes the game's resolves: copies a rectangle of a render target into a resolved texture,
 * then clears the target where the flags ask for it. ExecuteResolve first finds out whether the
 * copy ends or pauses the 3D view, as an ending view must be upscaled before its target is looked
 * up. Copy picks the destination, then the source, which may be another target over the same
 * EDRAM, and records the blit. A colour copy may then go on to FinishScene, a depth copy to
 * CopyPackedDepth. Clearing and pausing come after the copy, which still needs the old pixels.
 */
#include "velt_renderer/execution/resolves.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <optional>
#include <utility>

#include "graphics/textures/texture_layout.h"
#include "rex/logging.h"
#include "velt_renderer/execution/host_targets.h"
#include "velt_renderer/execution/view_end.h"

namespace velt_renderer::renderer {
namespace {

using namespace Diligent;
using rex::graphics::TextureDimension;
using rex::graphics::TextureFetchConstant;

constexpr uint32_t kDepthSource = 4;  // of the flags' source; 0 to 3 are the colour targets

// The low three bits name the source, and bits 4 to 7 are a mask of samples, of which the lowest
// one set is read. Flags of 0x40 give a mask of 4 and so sample 2; an empty mask gives -1.
struct ResolveFlags {
  explicit ResolveFlags(uint32_t flags)
      : is_depth((flags & 7) == kDepthSource),
        sample((flags >> 4 & 0xF) != 0 ? std::countr_zero(flags >> 4 & 0xF) : -1),
        clears_color(flags & kResolveClearsColor),
        clears_depth(flags & kResolveClearsDepth) {}
  bool is_depth;
  int32_t sample;  // the one to read; -1: the mean of all
  bool clears_color;
  bool clears_depth;
};

// Where the pixels lie that a resolve reads: the surface's own target, or one that the game drew over the same EDRAM
// with another sample layout.
struct Source {
  HostTarget* target;
  GuestRect rect;  // in the target
  bool is_alias = false;
};

// Where the pixels go: one slice of a texture, with x and y in guest texels that Copy scales
// later. A Destination from FindDestination has both texture and view set.
struct Destination {
  ResolvedTexture* texture;
  ITextureView* view;
  uint32_t slice;
  uint32_t x, y;
};

// Expects `own` to be non-null, which Copy has checked, and a rectangle already clipped to it. The
// factors turn the surface's coordinates into those of the alias.
Source FindSource(RendererObjects& renderer, const GuestSurface& surface, HostTarget* own, const GuestRect& rect,
                  const ResolveFlags& flags) {
  uint32_t x_factor = 1, y_factor = 1;
  HostTarget* alias = renderer.targets.FindResolveSource(surface, x_factor, y_factor);
  // The target written last holds what the EDRAM would hold now. With own at write 10 and the
  // alias at 12 the alias is read; on a tie it is the own target.
  if (!alias || alias == own || alias->last_write <= own->last_write) return {own, rect};
  const auto scaled = [](uint32_t corner, uint32_t factor, uint32_t limit) {
    return uint32_t(std::min<uint64_t>(uint64_t(corner) * factor, limit));
  };
  GuestRect in_alias{scaled(rect.x, x_factor, alias->guest_width), scaled(rect.y, y_factor, alias->guest_height), 0, 0};
  // Both corners are scaled and limited before the size is taken, so the rectangle can't leave the
  // alias. With a factor of 2 and an alias 1280 wide, x = 600 and width = 100 give 1200 to 1280,
  // so a width of 80.
  in_alias.width = scaled(rect.x + rect.width, x_factor, alias->guest_width) - in_alias.x;
  in_alias.height = scaled(rect.y + rect.height, y_factor, alias->guest_height) - in_alias.y;

  static bool logged[2] = {};
  if (!std::exchange(logged[flags.is_depth], true)) {
    rex::log::Info(
        "[velt_renderer] a {} resolve through a {}x{} surface with {}x MSAA reads the {}x{} target drawn at "
        "the same EDRAM (base {}): {} ({})",
        flags.is_depth ? "depth" : "color", surface.width, surface.height, 1 << surface.multisample(),
        alias->guest_width, alias->guest_height, surface.edram_base(),
        flags.is_depth ? "one sample of each pixel" : "its samples averaged", flags.is_depth ? "D112" : "D95");
  }
  static bool logged_sample = false;
  if (!flags.is_depth && flags.sample >= 0 && !std::exchange(logged_sample, true)) {
    rex::log::Warn("[velt_renderer] a resolve of one sample through an aliased MSAA surface: averaged instead");
  }
  return {alias, in_alias, true};
}

// Gives nothing, and so skips the copy, when there is no texture, a mip level other than 0, a
// dimension other than 2D or cube, or no texture or view to be had.
std::optional<Destination> FindDestination(RendererObjects& renderer, const Command& resolve,
                                           const HostTarget& source) {
  if (!resolve.has_texture || resolve.arguments[arguments::kResolveLevel] != 0) return std::nullopt;
  const TextureFetchConstant texture{resolve.texture};
  if (texture.dimension() != TextureDimension::k2D && texture.dimension() != TextureDimension::kCube) {
    static bool logged = false;
    if (!std::exchange(logged, true)) {
      rex::log::Warn("[velt_renderer] resolve to a texture of dimension {}: not supported yet",
                     uint32_t(texture.dimension()));
    }
    return std::nullopt;
  }
  ResolveKey key;
  const auto extent = rex::graphics::texture_layout::DecodeFetchExtent(texture);
  key.address = texture.physical_base_address();
  key.format = texture.format();
  key.width = extent.width_minus_1 + 1;
  key.height = extent.height_minus_1 + 1;
  key.layers = extent.depth_minus_1 + 1;
  key.cube = texture.dimension() == TextureDimension::kCube;
  // Of the reduced targets only the view itself is kept so.
  const bool is_enlarged =
      source.kind == TargetKind::kReduced && !renderer.startup.profile->HasOutputSize(key.width, key.height);
  // A reduced source that goes to a texture of another size than the output is kept as kScaled.
  // NeedsScaling then sees the two kinds differ and asks for a scaled blit.
  key.kind = is_enlarged ? TargetKind::kScaled : source.kind;
  Destination found{renderer.resolved_textures.GetOrCreate(key, renderer.targets.ScaleOf(key.kind)), nullptr,
                    resolve.arguments[arguments::kResolveSlice], 0, 0};
  if (resolve.has_destination_point) {
    found.x = resolve.destination_point[0];
    found.y = resolve.destination_point[1];
  }
  found.view = found.texture ? found.texture->LevelView(found.slice) : nullptr;
  return found.view ? std::optional(found) : std::nullopt;
}

// Sizes are unsigned: 10 - 12 would wrap to a huge number, where this gives 0.
uint32_t Remaining(uint32_t size, uint32_t start) { return size > start ? size - start : 0; }

// What a rectangle keeps of its size in a texture.
void ClampSize(BlitRect& rect, uint32_t width, uint32_t height) {
  // The corner stays where it is and only the size shrinks; a corner at or past the edge leaves a
  // size of 0.
  rect.width = std::min(rect.width, Remaining(width, uint32_t(rect.x)));
  rect.height = std::min(rect.height, Remaining(height, uint32_t(rect.y)));
}

// Scaling is asked first and says nothing of samples, which fits since Copy turns down scaled
// sources with more than one sample.
BlitKind KindOf(bool scaled, bool depth, uint32_t samples) {
  if (scaled) return depth ? BlitKind::kDepthScaled : BlitKind::kBox;
  if (samples > 1) return depth ? BlitKind::kDepthMsaa : BlitKind::kColorMsaa;
  return depth ? BlitKind::kDepth : BlitKind::kColor;
}

BlitOptions OptionsFor(const RendererObjects& renderer, const Command& resolve, const GuestSurface& surface,
                       const HostTarget& source, const ResolveFlags& flags) {
  using enum rex::graphics::ColorFormat;
  const rex::graphics::CopyDestinationInfo destination = resolve.copy_destination_info;
  BlitOptions options;
  options.samples = int32_t(source.samples);
  options.sample = flags.sample;
  options.swap_red_blue = destination.swaps_red_and_blue();
  // The exponent bias becomes a factor for the colour: 2 gives 4.0, and -1 gives 0.5.
  options.color_factor = std::ldexp(1.0f, destination.exponent_bias());
  options.guest_range = !surface.depth && (surface.format() == k_2_10_10_10_FLOAT ||
                                           surface.format() == k_2_10_10_10_FLOAT_AS_16_16_16_16);
  options.alpha_2bit = !renderer.startup.float_alpha_kept;
  return options;
}

// An alias always counts as scaled, since its rectangle may differ in size from the destination's.
// For the rest the scales decide, and then the kinds: a reduced source needs scaling into any
// other kind even if the scales are equal.
bool NeedsScaling(const HostTarget& source, const ResolvedTexture& texture, bool is_alias) {
  if (is_alias || source.scale != texture.scale) return true;
  return source.kind == TargetKind::kReduced && texture.key.kind != TargetKind::kReduced;
}

// Depth and stencil as one word a pixel, for draws that read the texture so.
void CopyPackedDepth(RendererObjects& renderer, const Destination& destination, const HostTarget& source,
                     const BlitRect& from, const BlitRect& to) {
  ResolvedTexture& texture = *destination.texture;
  const bool has_output_size = renderer.startup.profile->HasOutputSize(texture.key.width, texture.key.height);
  // The packed copy costs a second blit, so it's made only for a texture marked as wanting it, for
  // a reduced one, or for one of output size when views can pause.
  const bool wanted = texture.packed_wanted || texture.key.kind == TargetKind::kReduced ||
                      (has_output_size && renderer.startup.pause_view);
  if (!wanted || texture.key.cube || !source.stencil_view) return;
  ITextureView* packed = texture.PackedTexture(renderer.device.render_device, destination.slice);
  if (!packed) return;
  BlitOptions options;
  options.stencil = source.stencil_view;
  options.float24_depth = source.float_depth;
  RecordBlit(renderer, source.shader_view, BlitKind::kDepthStencilPacked, from, packed, to, options);
  texture.packed_ready = true;
}

// The copy that holds the finished scene is kept and smoothed before the HUD is drawn over it.
void FinishScene(RendererObjects& renderer, const Command& resolve, const Destination& destination) {
  const Profile& profile = *renderer.startup.profile;
  const ResolveKey& key = destination.texture->key;
  ViewState& view = renderer.view;
  if (!resolve.is_scene_resolve || destination.slice != 0 || !profile.HasOutputSize(key.width, key.height)) return;
  // The scene is kept before any of the returns below, so the presenter gets it also when
  // antialiasing is off or left out for this copy.
  renderer.presenter.KeepScene(*destination.texture);
  if (renderer.antialiasing.mode() == Antialiasing::Mode::kOff) return;
  // The flag is used up here: it stands for one copy whose smoothing the scaling already did, and
  // a later copy is judged anew.
  if (std::exchange(view.antialiased_by_scene_scaling, false)) {
    view.antialiased = true;
    return;
  }
  const auto& middle = profile.middle_resolve_callers;
  // A copy from one of these callers is only counted and leaves view.antialiased as it was, so it
  // doesn't use up the one smoothing a frame. An address of 0 matches none.
  if (resolve.outer_return_address != 0 &&
      std::find(std::begin(middle), std::end(middle), resolve.outer_return_address) != std::end(middle)) {
    ++renderer.statistics.copies_in_mid_scene;
    return;
  }
  if (profile.antialias_once_a_frame && view.antialiased) {
    ++renderer.statistics.copies_after_the_first;
    return;
  }
  RecordQueue& queue = *renderer.device.record_queue;
  const PassTimer::Scope pass(renderer.pass_timer, PassKind::kAntialiasing, queue);
  // The work may run later on the record thread, so the lambda holds the view by a counted
  // reference. The antialiasing object is taken by plain reference, as the renderer's objects stay
  // until the process ends.
  queue.Call([&antialiasing = renderer.antialiasing, picture = destination.texture->texture,
              output = RefPtr<ITextureView>(destination.view)](IDeviceContext* context) {
    antialiasing.Apply(context, picture, output);
  });
  view.antialiased = true;
}

// False: skipped.
bool Copy(RendererObjects& renderer, const Command& resolve, const GuestSurface& surface, HostTarget* own,
          const GuestRect& rect, const ResolveFlags& flags) {
  if (!own) return false;
  const std::optional<Destination> destination = FindDestination(renderer, resolve, *own);
  if (!destination) return false;
  ResolvedTexture& texture = *destination->texture;
  GuestRect copied = rect;
  // Limited by the rectangle, the source target and the texture, in guest pixels. A width of 1280
  // into a texture 1024 wide at x = 256 leaves 768.
  copied.width =
      std::min({rect.width, Remaining(own->guest_width, rect.x), Remaining(texture.key.width, destination->x)});
  copied.height =
      std::min({rect.height, Remaining(own->guest_height, rect.y), Remaining(texture.key.height, destination->y)});
  const Source source = FindSource(renderer, surface, own, copied, flags);
  const bool scaled = NeedsScaling(*source.target, texture, source.is_alias);
  // KindOf has no blit that both scales and resolves samples, so such a resolve is skipped.
  if (scaled && source.target->samples > 1) return false;

  BlitRect from = ScaleRect(source.rect, source.target->scale);
  BlitRect to = ScaleRect({destination->x, destination->y, copied.width, copied.height}, texture.scale);
  ClampSize(from, source.target->host_width, source.target->host_height);
  ClampSize(to, texture.host_width, texture.host_height);
  // Without scaling one pixel goes to one pixel, so both rectangles must have the same size: the
  // smaller of the two after clamping.
  if (!scaled) {
    from.width = to.width = std::min(from.width, to.width);
    from.height = to.height = std::min(from.height, to.height);
  }
  RecordBlit(renderer, source.target->shader_view, KindOf(scaled, flags.is_depth, source.target->samples), from,
             destination->view, to, OptionsFor(renderer, resolve, surface, *source.target, flags));
  // The blit has just made an earlier packed copy stale. Only CopyPackedDepth sets this again, so
  // it must come after this line.
  texture.packed_ready = false;
  if (flags.is_depth && !scaled) CopyPackedDepth(renderer, *destination, *source.target, from, to);
  if (!flags.is_depth) FinishScene(renderer, resolve, *destination);
  const auto guest = rex::graphics::texture_layout::ComputeBaseLayout(TextureFetchConstant{resolve.texture});
  renderer.resolved_textures.NoteResolve(texture, guest.size);
  return true;
}

// Runs also when the copy was skipped, since the game counts on the clear either way. The colour
// arrives as raw bits of four floats.
void ClearAfterwards(RendererObjects& renderer, const Command& resolve, HostTarget* source, const GuestRect& rect,
                     const ResolveFlags& flags) {
  if (flags.clears_color && source && !source->depth && resolve.has_color && !flags.is_depth) {
    ClearTargetColor(renderer, *source, rect, std::bit_cast<std::array<float, 4>>(resolve.color));
  }
  if (!flags.clears_depth) return;
  const GuestSurface surface = GrowToTiledPass(renderer.tiled_pass, resolve.surfaces[Command::kDepthStencil]);
  // A depth resolve clears the target it read. A colour resolve has to look up the depth surface
  // bound beside it, and clears nothing if there is none.
  HostTarget* depth = flags.is_depth ? source : TargetFor(renderer, surface, TargetUse::kLookUp);
  if (!depth || !depth->depth) return;
  ClearTargetDepthStencil(renderer, *depth, rect, {true, float(resolve.z), true, resolve.stencil_clear});
}

// Whether the game calls from there to copy a finished picture, and that for one of these reasons.
enum class ViewCopy : uint8_t { kNone, kEnds, kPauses };
// Only a colour resolve of output size from the profile's upscale caller can be more than kNone; a
// caller of 0 in the profile turns this off.
ViewCopy ViewCopyOf(const StartupState& startup, const Command& resolve, const GuestSurface& surface,
                    const ResolveFlags& flags) {
  const Profile& profile = *startup.profile;
  if (flags.is_depth || !profile.HasOutputSize(surface.width, surface.height) || profile.upscale_resolve_caller == 0 ||
      resolve.return_address != profile.upscale_resolve_caller) {
    return ViewCopy::kNone;
  }
  // Asked before the end of the view: with an outer caller of 0 in the profile every such copy
  // counts as an end, and a pause would be taken for one.
  if (startup.pause_view && resolve.outer_return_address == profile.view_pause_caller) return ViewCopy::kPauses;
  const bool is_end =
      profile.upscale_resolve_outer_caller == 0 || profile.upscale_resolve_outer_caller == resolve.outer_return_address;
  return startup.auto_views && is_end ? ViewCopy::kEnds : ViewCopy::kNone;
}

}  // namespace

void ExecuteResolve(RendererObjects& renderer, const Command& resolve) {
  const ResolveFlags flags(resolve.arguments[arguments::kResolveFlags]);
  const GuestSurface surface = GrowToTiledPass(renderer.tiled_pass, resolve.surfaces[0]);
  const ViewCopy view_copy = ViewCopyOf(renderer.startup, resolve, surface, flags);
  // Has to come before TargetFor, so that the lookup below finds the targets as the upscaling
  // leaves them.
  if (view_copy == ViewCopy::kEnds) {
    TakeUpPausedView(renderer, surface);
    UpscaleScene(renderer);
  }
  HostTarget* source = TargetFor(renderer, surface, TargetUse::kLookUp);
  if (renderer.pass_timer.on()) {
    renderer.pass_timer.SwitchTo(renderer.pass_timer.NamePass(PassKind::kResolve, source ? source->host_width : 0,
                                                              source ? source->host_height : 0),
                                 *renderer.device.record_queue);
  }
  GuestRect rect{0, 0, surface.width, surface.height};
  if (resolve.has_rect) {
    const auto [left, top, right, bottom] = resolve.rect;
    // A rectangle whose right or bottom lies before its left or top gets a size of 0 instead of
    // wrapping around.
    rect = {left, top, Remaining(right, left), Remaining(bottom, top)};
  }
  const bool copied = Copy(renderer, resolve, surface, source, rect, flags);
  ++(copied ? renderer.statistics.frame.resolves : renderer.statistics.frame.resolves_skipped);
  ClearAfterwards(renderer, resolve, source, rect, flags);
  // The view is paused last, when its picture has been copied and the clears of this resolve have
  // gone to its targets.
  if (view_copy == ViewCopy::kPauses) PauseView(renderer);
}

}  // namespace velt_renderer::renderer
