/*
 * Decides which host target stands for a surface of the game, and writes targets by clears and
 * blits instead of draws. TargetFor asks KindFor for the scale that fits the surface now and gets
 * the target of that kind. The writes go to the record queue and run later in order, while the
 * bookkeeping on the target (its last write, its last clear) is updated at once. Because of that
 * gap the recorded calls hold their own references to the views.
 */
#include "velt_renderer/execution/host_targets.h"

#include <algorithm>
#include <cmath>

#include "rex/logging.h"
#include "velt_renderer/execution/view_end.h"

namespace velt_renderer::renderer {
namespace {

using namespace Diligent;

// Whether the surface is the output divided by a whole number.
bool IsScreenFraction(const Profile& profile, const GuestSurface& surface) {
  const int64_t width = surface.width, height = surface.height;
  const int64_t output_width = profile.output_width, output_height = profile.output_height;
  if (surface.address == 0 || width == 0 || height == 0) return false;
  if (output_height < 2 * height || output_width < 2 * width) return false;
  // Division rounded to the nearest. For an output of 1280x720, a surface of 426x240 gives (720 +
  // 120) / 240 = 3; 426 * 3 = 1278 is 2 short, less than the divisor, so sizes that were rounded
  // down still count.
  const int64_t divisor = (output_height + height / 2) / height;
  return divisor > 1 && std::abs(width * divisor - output_width) < divisor &&
         std::abs(height * divisor - output_height) < divisor;
}

// A surface becomes a shadow map at its first depth-only draw and stays one in shadow_maps. A
// look-up finds it there but can't add it. A use with colour is refused even for a known map,
// which is how one surface comes to have two copies.
bool IsShadowMap(RendererObjects& renderer, const GuestSurface& surface, TargetUse use) {
  const StartupState& startup = renderer.startup;
  if (!startup.shadow_scale_on || surface.address == 0 || !surface.depth || use == TargetUse::kWithColor) return false;
  const TargetKey key = RenderTargets::KeyFor(surface);
  if (renderer.shadow_maps.contains(key)) return true;
  if (use != TargetUse::kDepthOnly) return false;
  renderer.shadow_maps.insert(key);
  rex::log::Info(
      "[velt_renderer] shadow map: the {}x{} depth surface at EDRAM base {} (pitch {}), drawn with no color "
      "target, at the shadow scale {:.4f} (D92)",
      surface.width, surface.height, surface.edram_base(), surface.pitch(), startup.shadow_scale.x);
  return true;
}

// The order of the tests decides: the reduced view takes output-sized surfaces first, then come
// screen fractions, then shadow maps, and the rest is scaled. IsShadowMap has a side effect, so it
// is asked only when the surface is neither a fraction nor output-sized.
TargetKind KindFor(RendererObjects& renderer, const GuestSurface& surface, TargetUse use) {
  const StartupState& startup = renderer.startup;
  const bool output_sized = surface.address != 0 && startup.profile->HasOutputSize(surface.width, surface.height);
  if (output_sized && InReducedView(renderer)) return TargetKind::kReduced;
  const bool fraction =
      !output_sized && startup.profile->reduced_copies_unscaled && IsScreenFraction(*startup.profile, surface);
  const bool shadow = !fraction && !output_sized && IsShadowMap(renderer, surface, use);
  if (fraction && startup.unscaled_screen_fractions) return TargetKind::kNative;
  // Below a scale of 1 every surface smaller than the output keeps at least its own size.
  if (startup.render_scale_below_1 && surface.address != 0 && !output_sized && !shadow) return TargetKind::kNative;
  return shadow ? TargetKind::kShadow : TargetKind::kScaled;
}

// With a target 1280 wide, x 1200 and width 200 become x 1200 and width 80; x 1300 becomes x 1280
// and width 0. The sum is made in 64 bits, so that a huge width can't wrap round to a small end.
GuestRect ClampTo(const HostTarget& target, const GuestRect& rect) {
  const auto end = [](uint32_t start, uint32_t size, uint32_t limit) {
    return uint32_t(std::min<uint64_t>(uint64_t(start) + size, limit));
  };
  const uint32_t x = std::min(rect.x, target.guest_width), y = std::min(rect.y, target.guest_height);
  return {x, y, end(rect.x, rect.width, target.guest_width) - x, end(rect.y, rect.height, target.guest_height) - y};
}

bool IsWhole(const HostTarget& target, const GuestRect& rect) {
  return rect.x == 0 && rect.y == 0 && rect.width == target.guest_width && rect.height == target.guest_height;
}

void NoteStencilClear(HostTarget& target, const HostTarget::StencilClear& clear) {
  constexpr size_t kMost = 16;  // a game clears a target whole, or in a few parts
  std::vector<HostTarget::StencilClear>& clears = target.stencil_clears;
  const GuestRect& over = clear.rect;
  // An earlier clear that lies wholly under the new one no longer shows. Those that stick out stay
  // in the list, in order, and at 16 the oldest makes room.
  std::erase_if(clears, [&](const HostTarget::StencilClear& earlier) {
    const GuestRect& rect = earlier.rect;
    return rect.x >= over.x && rect.y >= over.y && rect.x + rect.width <= over.x + over.width &&
           rect.y + rect.height <= over.y + over.height;
  });
  if (clears.size() == kMost) clears.erase(clears.begin());
  clears.push_back(clear);
}

// For clears of a part, which the blitter fills. With two samples or more the fill is left out,
// and the log hears of the first case only.
bool FillableTarget(const HostTarget& target) {
  if (target.samples < 2) return true;
  static bool logged = false;
  if (!std::exchange(logged, true)) {
    rex::log::Warn("[velt_renderer] a clear of part of a {}x{} target with {} samples was skipped: not supported",
                   target.guest_width, target.guest_height, target.samples);
  }
  return false;
}

// One line for each of the two ways, with from_resolve as the index.
void LogCarried(const HostTarget& depth, const GuestSurface& surface, const HostTarget& color, bool from_resolve) {
  static bool logged[2] = {};
  if (std::exchange(logged[from_resolve], true)) return;
  rex::log::Info(
      "[velt_renderer] the {}x{} depth at EDRAM base {} takes the words a {}x{} k_8_8_8_8 color target drawn "
      "at the same base wrote: {} (D113)",
      depth.guest_width, depth.guest_height, surface.edram_base(), color.guest_width, color.guest_height,
      from_resolve ? "the depth of the resolve those words were read from" : "the words' depth, tile halves swapped");
}

}  // namespace

// Both edges are rounded and the size is their difference, so neighbours share an edge without gap
// or overlap. At a scale of 1.5, x 1 with width 1 becomes 2 to 3, and x 2 with width 1 becomes 3
// to 5.
BlitRect ScaleRect(const GuestRect& rect, Scale scale) {
  const auto pixel = [](float factor, uint64_t value) { return int32_t(std::floor(double(factor) * value + 0.5)); };
  const int32_t x = pixel(scale.x, rect.x), y = pixel(scale.y, rect.y);
  return {x, y, uint32_t(pixel(scale.x, uint64_t(rect.x) + rect.width) - x),
          uint32_t(pixel(scale.y, uint64_t(rect.y) + rect.height) - y)};
}

bool InReducedView(const RendererObjects& renderer) {
  const ViewState& view = renderer.view;
  return renderer.startup.reduced_view && view.IsOpen() && (view.is_expected || !renderer.startup.auto_views);
}

// A surface at least as large as one tile is taken to be a part of the whole pass: with tiles of
// 1280x256 in a pass of 1280x720, a surface of 1280x256 grows to 1280x720. Smaller surfaces keep
// their size, and so does one without an address.
GuestSurface GrowToTiledPass(const TiledPass& pass, GuestSurface surface) {
  if (!pass.open || surface.address == 0 || surface.width < pass.tile_width || surface.height < pass.tile_height) {
    return surface;
  }
  surface.width = std::max(surface.width, pass.width);
  surface.height = std::max(surface.height, pass.height);
  return surface;
}

HostTarget* FindOtherDepthCopy(RendererObjects& renderer, const GuestSurface& surface, const HostTarget& copy) {
  if (!surface.depth || !renderer.shadow_maps.contains(RenderTargets::KeyFor(surface))) return nullptr;
  const bool is_map = copy.kind == TargetKind::kShadow;
  // Asking KindFor with kWithColor gives the scale the surface has outside its role as a shadow
  // map, since that use is never a shadow map.
  return renderer.targets.Find(surface,
                               is_map ? KindFor(renderer, surface, TargetUse::kWithColor) : TargetKind::kShadow);
}

HostTarget* TargetFor(RendererObjects& renderer, const GuestSurface& surface, TargetUse use) {
  const TargetKind kind = KindFor(renderer, surface, use);
  HostTarget* target = renderer.targets.Get(surface, kind);
  // Only a look-up may switch to the other copy, when that was written later: a resolve or clear
  // is after the newest contents, while a draw needs the copy that fits its own use.
  if (target && kind == TargetKind::kShadow && use == TargetUse::kLookUp) {
    HostTarget* const other = FindOtherDepthCopy(renderer, surface, *target);
    if (other && other->last_write > target->last_write) return other;
  }
  // A target is listed and enters the view once, however many draws ask for it while it is in
  // view_targets.
  if (target && kind == TargetKind::kReduced) {
    const auto listed = [&](const ViewTarget& entry) { return entry.target == target; };
    if (std::none_of(renderer.view_targets.begin(), renderer.view_targets.end(), listed)) {
      renderer.view_targets.push_back({surface, target});
      EnterView(renderer, surface, *target);
    }
  }
  return target;
}

void RecordBlit(RendererObjects& renderer, ITextureView* source, BlitKind kind, const BlitRect& from,
                ITextureView* target, const BlitRect& to, const BlitOptions& options) {
  // The caller's views may be released before the queue gets to this call. The options hold plain
  // pointers, so stencil and ramp are captured a second time only to keep those two alive.
  renderer.device.record_queue->Call([&blitter = renderer.blitter, source = RefPtr<ITextureView>(source), kind, from,
                                      target = RefPtr<ITextureView>(target), to, options,
                                      stencil = RefPtr<ITextureView>(options.stencil),
                                      ramp = RefPtr<ITextureView>(options.ramp)](IDeviceContext* context) {
    blitter.Blit(context, source, kind, from, target, to, options);
  });
}

// There are two sources. If the colours were read from a resolved depth texture, that depth is
// copied straight across; otherwise the colour words themselves are turned back into depth.
// Without a colour target at the same base the depth stays as it is.
void CarryColorIntoDepth(RendererObjects& renderer, const GuestSurface& depth_surface, HostTarget& depth) {
  HostTarget* color = renderer.targets.FindNewestAtBase(depth_surface, depth.kind, depth.last_write);
  if (!color) return;
  GuestRect copied{0, 0, std::min(depth.guest_width, color->guest_width),
                   std::min(depth.guest_height, color->guest_height)};
  ResolvedTexture* resolved =
      color->read_resolve_address != 0 ? renderer.resolved_textures.FindNewest(color->read_resolve_address) : nullptr;
  // The address alone is not enough: the texture there must still carry the sequence that the
  // colour target noted when it was read, or it may hold another picture by now.
  const bool from_resolve = resolved && resolved->resolve_sequence == color->read_resolve_sequence &&
                            resolved->view_2d && resolved->key.kind != TargetKind::kShadow;
  if (from_resolve) {
    copied.width = std::min(copied.width, resolved->key.width);
    copied.height = std::min(copied.height, resolved->key.height);
    RecordBlit(renderer, resolved->view_2d, BlitKind::kDepthToDepth, ScaleRect(copied, resolved->scale),
               depth.target_view, ScaleRect(copied, depth.scale));
  } else {
    BlitOptions options;
    options.float24_depth = depth.float_depth;
    options.tile_scale = color->scale.x;
    RecordBlit(renderer, color->shader_view, BlitKind::kPackedToDepth, ScaleRect(copied, color->scale),
               depth.target_view, ScaleRect(copied, depth.scale), options);
  }
  renderer.NoteWrite(depth);
  // The blit goes past the draws' own record of what is bound, so the next draw has to bind its
  // state anew.
  renderer.draws.ForgetBoundState();
  LogCarried(depth, depth_surface, *color, from_resolve);
}

// A clear of the whole target uses the device's own clear and is remembered in last_clear, from
// which CopyClear can repeat it. A part is filled by the blitter in host pixels and leaves
// last_clear alone.
void ClearTargetColor(RendererObjects& renderer, HostTarget& target, const GuestRect& rect,
                      const std::array<float, 4>& color) {
  const GuestRect cleared = ClampTo(target, rect);
  const RefPtr<ITextureView> view(target.target_view);
  const uint64_t write = renderer.NoteWrite(target);
  if (IsWhole(target, cleared)) {
    target.last_clear = {.write = write, .color = color};
    renderer.device.record_queue->Call([view, color](IDeviceContext* context) {
      ITextureView* const views[] = {view};
      context->SetRenderTargets(1, views, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
      context->ClearRenderTarget(view, color.data(), RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    });
  } else if (cleared.width != 0 && cleared.height != 0 && FillableTarget(target)) {
    renderer.device.record_queue->Call(
        [&blitter = renderer.blitter, view, to = ScaleRect(cleared, target.scale), color](IDeviceContext* context) {
          blitter.FillColor(context, view, to, color);
        });
  }
}

void ClearTargetDepthStencil(RendererObjects& renderer, HostTarget& target, const GuestRect& rect,
                             const DepthStencilClear& clear) {
  const GuestRect cleared = ClampTo(target, rect);
  const RefPtr<ITextureView> view(target.target_view);
  const uint64_t write = renderer.NoteWrite(target);
  // Noted for parts as well, with the write's number and the clamped rectangle, unlike last_clear.
  if (clear.clear_stencil) NoteStencilClear(target, {write, cleared, clear.stencil});
  if (IsWhole(target, cleared)) {
    // With one of the two left out, the other's contents are unknown, and a single pair of values
    // could not describe the target.
    if (clear.clear_depth && clear.clear_stencil) {
      target.last_clear = {.write = write, .depth = clear.depth, .stencil = clear.stencil};
    }
    const auto flags = CLEAR_DEPTH_STENCIL_FLAGS((clear.clear_depth ? uint32_t(CLEAR_DEPTH_FLAG) : 0) |
                                                 (clear.clear_stencil ? uint32_t(CLEAR_STENCIL_FLAG) : 0));
    renderer.device.record_queue->Call([view, flags, clear](IDeviceContext* context) {
      context->SetRenderTargets(0, nullptr, view, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
      context->ClearDepthStencil(view, flags, clear.depth, clear.stencil, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    });
  } else if (cleared.width != 0 && cleared.height != 0 && FillableTarget(target)) {
    renderer.device.record_queue->Call([&blitter = renderer.blitter, view, to = ScaleRect(cleared, target.scale),
                                        clear](IDeviceContext* context) {
      blitter.FillDepthStencil(context, view, to, clear.clear_depth, clear.depth, clear.clear_stencil, clear.stencil);
    });
  }
}

// The last clear of the source must be a whole one of the same sort, depth or colour. The sizes
// may differ, since the clear covers all of the receiving target, whose own last_clear is then set
// too.
void CopyClear(RendererObjects& renderer, const HostTarget& from, HostTarget& to) {
  const HostTarget::Clear& clear = from.last_clear;
  const GuestRect whole = {0, 0, to.guest_width, to.guest_height};
  if (to.depth) return ClearTargetDepthStencil(renderer, to, whole, {true, clear.depth, true, clear.stencil});
  ClearTargetColor(renderer, to, whole, clear.color);
}

}  // namespace velt_renderer::renderer
