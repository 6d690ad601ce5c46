/*
 * Carries out captured commands one at a time. ExecuteCommand lets waiting frames be presented,
 * applies the command's register writes, and then dispatches on its kind, so the handlers find the
 * registers as the command left them. Clears, tiling and queries are handled here; the other kinds
 * go to the units that own them. What outlasts a command is kept in RendererObjects: beginning a
 * tiled pass opens tiled_pass, which clears and draws use to grow their surfaces until the pass is
 * ended.
 */
#include "velt_renderer/execution/command_execution.h"

#include <bit>
#include <utility>

#include "rex/logging.h"
#include "velt_renderer/execution/frame_end.h"
#include "velt_renderer/execution/host_targets.h"
#include "velt_renderer/execution/read_back.h"
#include "velt_renderer/execution/resolves.h"
#include "velt_renderer/execution/view_draws.h"

namespace velt_renderer::renderer {
namespace {

// Falls back to the whole target when the command has no rectangle, and also for a tiling clear
// inside an open tiled pass, where the target stands for the full tiled area.
GuestRect RectOf(const RendererObjects& renderer, const Command& clear, const HostTarget& target) {
  if (!clear.has_rect || (clear.is_tiling && renderer.tiled_pass.open)) {
    return {0, 0, target.guest_width, target.guest_height};
  }
  const auto [left, top, right, bottom] = clear.rect;
  // An inverted rectangle becomes an empty one: left 64 and right 32 give a width of 0, not a
  // difference below zero.
  return {left, top, right > left ? right - left : 0, bottom > top ? bottom - top : 0};
}

// A depth surface can have two host copies, one used with colour targets and one without. Clearing
// one alone would leave old depth for draws that use the other. The rectangle is worked out anew
// because it can depend on the size of the target.
void ClearOtherDepthCopy(RendererObjects& renderer, const Command& clear, const GuestSurface& surface,
                         const HostTarget& cleared, const DepthStencilClear& values) {
  HostTarget* const other = FindOtherDepthCopy(renderer, surface, cleared);
  if (!other) return;
  ClearTargetDepthStencil(renderer, *other, RectOf(renderer, clear, *other), values);
  static bool logged = false;
  if (!std::exchange(logged, true)) {
    rex::log::Info(
        "[velt_renderer] shadow map: the {}x{} depth surface at EDRAM base {} is also drawn into with a color "
        "target; its two host copies cleared together (D173)",
        surface.width, surface.height, surface.edram_base());
  }
}

void ExecuteClear(RendererObjects& renderer, const Command& clear) {
  renderer.pass_timer.SwitchTo(renderer.pass_timer.NamePass(PassKind::kClears), *renderer.device.record_queue);
  const uint32_t flags = clear.arguments[arguments::kClearFlags];
  bool any_color = false;
  for (uint32_t i = 0; i < Command::kDepthStencil; ++i) {
    // Noted before the skip below, because a colour surface that is bound but not cleared still
    // decides which depth copy is used.
    any_color |= clear.surfaces[i].address != 0;
    // Bit i of the flags stands for colour surface i.
    if (!(flags >> i & 1) || !clear.has_color) continue;
    const GuestSurface surface = GrowToTiledPass(renderer.tiled_pass, clear.surfaces[i]);
    if (HostTarget* target = TargetFor(renderer, surface, TargetUse::kWithColor)) {
      // The colour's bits are taken as four floats, without converting their values.
      ClearTargetColor(renderer, *target, RectOf(renderer, clear, *target),
                       std::bit_cast<std::array<float, 4>>(clear.color));
    }
  }
  const DepthStencilClear values{(flags & kClearsDepth) != 0, float(clear.z), (flags & kClearsStencil) != 0,
                                 uint8_t(clear.arguments[arguments::kClearStencil])};
  if (values.clear_depth || values.clear_stencil) {
    const GuestSurface surface = GrowToTiledPass(renderer.tiled_pass, clear.surfaces[Command::kDepthStencil]);
    // The same rule as in DrawExecution::FindTargets, so that the clear reaches the depth copy
    // that draws with these surfaces use.
    const TargetUse use = any_color ? TargetUse::kWithColor : TargetUse::kDepthOnly;
    if (HostTarget* target = TargetFor(renderer, surface, use)) {
      ClearTargetDepthStencil(renderer, *target, RectOf(renderer, clear, *target), values);
      ClearOtherDepthCopy(renderer, clear, surface, *target, values);
    }
  }
  ++renderer.statistics.frame.clears;
}

void ExecuteBeginTiling(RendererObjects& renderer, const Command& begin) {
  TiledPass& pass = renderer.tiled_pass;
  // Compared before the pass is overwritten. The extent outlives the end of a pass, so a pass
  // repeated at the same size logs nothing.
  const bool is_new_extent = pass.width != begin.tile_extent[0] || pass.height != begin.tile_extent[1];
  pass = {true, begin.arguments[arguments::kTileWidth], begin.arguments[arguments::kTileHeight], begin.tile_extent[0],
          begin.tile_extent[1]};
  if (is_new_extent) {
    rex::log::Info("[velt_renderer] a tiled pass of {} tiles: drawn once, into targets of {}x{}", begin.tile_count,
                   pass.width, pass.height);
  }
}

void ExecuteEndTiling(RendererObjects& renderer, const Command& end) {
  if (end.has_texture) {
    static bool logged = false;
    if (!std::exchange(logged, true)) {
      rex::log::Info(
          "[velt_renderer] EndTiling resolves the tiles into its destination: one copy of the tiled area "
          "(D167)");
    }
    ExecuteResolve(renderer, end);
  }
  // Closed after the resolve, which still has to find the pass open. Width and height stay for the
  // comparison in ExecuteBeginTiling.
  renderer.tiled_pass.open = false;
}

void ExecuteQuery(RendererObjects& renderer, const Command& query) {
  const uint32_t flags = query.arguments[arguments::kQueryFlags];
  if (!renderer.startup.queries_measured || !(flags & (kQueryBegins | kQueryEnds))) return;
  const RecordQueue::Direct context(*renderer.device.record_queue);
  if (flags & kQueryBegins) {
    const StartupState& startup = renderer.startup;
    const Scale scale = InReducedView(renderer) ? startup.reduced_view_scale : startup.render_scale;
    // Host samples grow with the area: a scale of 2 by 2 gives a factor of 4. It is set before the
    // query begins, and follows the reduced view if the query starts inside one.
    renderer.queries.SetSampleScale(double(scale.x) * double(scale.y));
    renderer.queries.Begin(context.context());
    // A command with both flags set counts as a beginning.
    return;
  }
  renderer.queries.End(context.context(), query.sample_address, query.query_use);
  // Flushes just for an end that carries a use number, and with query_submit on.
  if (query.query_use == 0 || !renderer.startup.query_submit) return;
  context->Flush();
  ++renderer.statistics.query_submissions;
}

}  // namespace

void ExecuteCommand(RendererObjects& renderer, Command& command) {
  constexpr uint64_t kTimeOutInterval = 16;  // commands
  if (renderer.presenter.HasWaitingFrames()) {
    // The last argument is true for one command in 16, when the executed count is 15, 31, 47 and
    // so on.
    renderer.presenter.PresentDue(false, renderer.ring.executed() % kTimeOutInterval == kTimeOutInterval - 1);
  }
  renderer.draws.BeforeCommand();
  command.writes.Apply(renderer.registers);
  if (command.restart_upscaler) renderer.upscaler.RestartHistory();
  const bool is_draw = command.kind == CommandKind::kDraw;
  if (!is_draw) {
    // Another kind of command may bind state of its own, so the next draw cannot rely on what the
    // last draw bound.
    renderer.draws.ForgetBoundState();  // draws follow what they have set themselves
    // Closes the stretch of work that a run of draws has left open, so that this command is
    // measured apart from it.
    renderer.statistics.EndWork();
  }
  renderer.statistics.BeginWork();
  switch (command.kind) {
    case CommandKind::kDraw:
      renderer.draws.Execute(command);
      break;
    case CommandKind::kClear:
      ExecuteClear(renderer, command);
      break;
    case CommandKind::kResolve:
      ExecuteResolve(renderer, command);
      break;
    case CommandKind::kBeginTiling:
      ExecuteBeginTiling(renderer, command);
      break;
    case CommandKind::kEndTiling:
      ExecuteEndTiling(renderer, command);
      break;
    case CommandKind::kQuery:
      ExecuteQuery(renderer, command);
      break;
    case CommandKind::kPresent:
      renderer.presenter.ExecutePresent(command);
      break;
    case CommandKind::kReadBack:
      ExecuteReadBack(renderer, command);
      break;
    case CommandKind::kViewMatrix:
    case CommandKind::kEndViewGeometry:
    case CommandKind::kBeginView:
      ExecuteViewEvent(renderer, command);
      break;
    case CommandKind::kFrameEnd:
      ExecuteFrameEnd(renderer, command);
      break;
    case CommandKind::kNone:
      break;
  }
  // A draw with another command queued behind it leaves its stretch open, so draws that follow
  // each other closely are measured as one.
  if (!is_draw || !renderer.ring.Queued(1)) renderer.statistics.EndWork();
  renderer.device.record_queue->OnCommand();
}

}  // namespace velt_renderer::renderer
