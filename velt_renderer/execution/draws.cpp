/*
 * Runs the game's draws: finds the host targets for a command's surfaces, fills draw_ with
 * programs, targets and data copies, and hands it to DrawPath. The path is created by the first
 * draw; if that fails, or after Stop, draws are skipped. Targets and what is derived from them are
 * kept from draw to draw until the surfaces or the view differ. Guest data for queued draws is
 * uploaded in batches: UploadAhead, called back by the path, records which commands are covered,
 * Execute asks that record, and BeforeCommand ends the batch once its commands are done.
 */
#include "velt_renderer/execution/draws.h"

#include <fmt/format.h>

#include <algorithm>

#include "graphics/registers/physical_address.h"
#include "graphics/registers/primitive_registers.h"
#include "rex/logging.h"
#include "rex/system/kernel_state.h"
#include "velt_renderer/execution/host_targets.h"
#include "velt_renderer/execution/renderer_objects.h"
#include "velt_renderer/execution/view_draws.h"
#include "velt_renderer/flags.h"

namespace velt_renderer::renderer {

using namespace rex::graphics;

namespace {

// A target counts as steady from the 17th frame of its run on; a frame number up to 4 past the
// last one continues the run.
constexpr uint32_t kSteadyRun = 17, kLongestGap = 4;  // frames

// Counts the frames in a row that draw into the target.
void CountRun(HostTarget& target, uint32_t frame) {
  // Counts a frame once, however often it draws into the target. A count of zero means no run yet,
  // and then run_frame may equal the frame by chance.
  if (target.run_frame == frame && target.run_count != 0) return;
  // Last drawn in frame 10, a target continues its run in frame 14 and starts again at 1 in frame
  // 15.
  target.run_count = frame - target.run_frame > kLongestGap ? 1 : target.run_count + 1;
  target.run_frame = frame;
}

uint32_t PassFlags(const HostTarget& target, bool is_rectangle, const ViewState& view) {
  const std::pair<bool, uint32_t> flags[] = {
      {target.depth, kPassDepth},
      {target.kind == TargetKind::kReduced, kPassReduced},
      {target.kind == TargetKind::kShadow, kPassShadow},
      {target.kind == TargetKind::kNative, kPassNative},
      {is_rectangle, kPassRects},
      {view.IsOpen(), kPassInView},
      {view.stage == ViewStage::kOver, kPassAfterView},
  };
  uint32_t result = 0;
  for (const auto& [is_set, flag] : flags) result |= is_set ? flag : 0;
  return result;
}

}  // namespace

// Gives an empty path without a cache folder or with storage turned off. Otherwise each title has
// a folder named by its id in eight hex digits: 0x1A2B becomes 00001A2B.
std::filesystem::path DrawExecution::StorageBase() const {
  const StartupState& startup = renderer_.startup;
  if (startup.cache_folder.empty() || !flags::pipeline_storage) return {};
  return startup.cache_folder / "velt_renderer" / fmt::format("{:08X}", startup.profile->title_id);
}

void DrawExecution::SetUp() {
  // Set-up is tried once. A failure is remembered, so that later draws neither repeat the attempt
  // nor log the error again.
  if (path_ || has_failed_) return;
  rex::system::KernelState* const kernel = rex::system::kernel_state();
  rex::memory::Memory* const memory = kernel ? kernel->memory() : nullptr;
  if (memory) {
    path_ = std::make_unique<DrawPath>(renderer_.device, renderer_.registers, *memory, renderer_.resolved_textures,
                                       renderer_.startup.render_scale);
  }
  if (!path_ || !path_->Initialize(StorageBase())) {
    rex::log::Error("[velt_renderer] could not set up the draw path; draws are skipped");
    // Execute tests nothing but path_, so a path that failed to initialize must not stay behind.
    path_.reset();
    has_failed_ = true;
    return;
  }
  path_->SetProfile(*renderer_.startup.profile);
  path_->upload_ahead = [this] { UploadAhead(); };
}

// Draws mostly go where the last one went. What changes a surface's target in between are other commands, the view that
// begins with this draw, and copies made for it.
bool DrawExecution::HasTargetsOf(const Command& command) const {
  const auto is_same = [](const GuestSurface& a, const GuestSurface& b) {
    // Address zero marks an empty slot, and two empty slots match whatever their other fields
    // hold.
    return a.address == b.address && (a.address == 0 || a == b);
  };
  return has_targets_ && targets_are_in_view_ == renderer_.view.IsOpen() &&
         std::ranges::equal(surfaces_, command.surfaces, is_same);
}

void DrawExecution::FindTargets(const Command& command) {
  const auto has_surface = [](const GuestSurface& surface) { return surface.address != 0; };
  const auto colors = std::span(command.surfaces).first(Command::kDepthStencil);
  const TargetUse use = std::ranges::any_of(colors, has_surface) ? TargetUse::kWithColor : TargetUse::kDepthOnly;
  for (size_t i = 0; i < command.surfaces.size(); ++i) {
    const GuestSurface& surface = command.surfaces[i];
    // An empty slot gets a null target, so a target left over from the draw before cannot remain.
    draw_.targets[i] =
        has_surface(surface) ? TargetFor(renderer_, GrowToTiledPass(renderer_.tiled_pass, surface), use) : nullptr;
  }
  if (HostTarget* depth = draw_.targets[GuestDraw::kDepth]) {
    CarryColorIntoDepth(renderer_, command.surfaces[Command::kDepthStencil], *depth);
  }
  // Kept as the command gives them, before they grow to the tiled pass, because HasTargetsOf
  // compares them with the next command's own surfaces.
  surfaces_ = command.surfaces;
  targets_are_in_view_ = renderer_.view.IsOpen();
  has_targets_ = true;
}

// The draws behind it, into the same targets, change nothing about which one was written last.
void DrawExecution::NoteTargets() {
  const uint32_t frame = renderer_.frame_end.frames_executed;
  for (HostTarget* target : draw_.targets) {
    if (!target) continue;
    renderer_.NoteWrite(*target);
    CountRun(*target, frame);
  }
  const HostTarget* const main_target = MainTarget();
  const bool is_offscreen =
      main_target && !renderer_.startup.profile->HasOutputSize(main_target->guest_width, main_target->guest_height);
  draw_.is_in_steady_pass = is_offscreen && flags::skip_steady_passes && main_target->run_count >= kSteadyRun;
  // The two never hold together. With both flags on, an offscreen target's draws wait for their
  // pipelines up to run count 16, and from 17 on the pass is steady instead. With
  // skip_steady_passes off, the waiting goes on for the whole run.
  draw_.waits_for_pipeline = is_offscreen && flags::wait_offscreen_pipelines && !draw_.is_in_steady_pass;
}

// The first one.
const HostTarget* DrawExecution::MainTarget() const {
  const auto found = std::ranges::find_if(draw_.targets, [](const HostTarget* target) { return target != nullptr; });
  return found != draw_.targets.end() ? *found : nullptr;
}

void DrawExecution::TimePass(const Command& command) {
  PassTimer& timer = renderer_.pass_timer;
  // With the timer off this is null as well, so the rest is skipped.
  const HostTarget* const target = timer.on() ? MainTarget() : nullptr;
  if (!target) return;
  const bool is_rectangle = renderer_.registers.Get<DrawInitiator>().primitive_type() == kRectangleList;
  const bool is_full_screen =
      is_rectangle && renderer_.startup.profile->HasOutputSize(target->guest_width, target->guest_height);
  // Full-screen rectangles get a pass for each pixel shader; with 0, other draws are told apart by
  // target size, flags and format alone.
  const uint64_t shader = is_full_screen && command.pixel_program ? command.pixel_program->hash : 0;
  timer.SwitchTo(timer.NamePass(PassKind::kDraws, target->guest_width, target->guest_height,
                                PassFlags(*target, is_rectangle, renderer_.view), shader, target->host_format),
                 *renderer_.device.record_queue);
  timer.CountDraw();
}

// With all that it calls in one piece: many short steps, of which each would save and fetch what the next one needs.
// What is seldom done stays out of it, where it is declared as not inlined.
[[gnu::flatten]] void DrawExecution::Execute(const Command& command) {
  SetUp();
  if (!path_) return;
  // Comes before the targets are compared, since it can open a view, and the same surfaces then
  // need other targets.
  LookForView(renderer_, *path_, command);
  const bool has_other_targets = !HasTargetsOf(command);
  if (has_other_targets) {
    FindTargets(command);
    NoteTargets();
  }
  TimePass(command);
  FollowView(renderer_, command, draw_);

  draw_.vertex_program = command.vertex_program;
  draw_.pixel_program = command.pixel_program;
  draw_.full_window = renderer_.tiled_pass.open;
  // An end of zero means that there is no batch; otherwise the executed count is the current
  // command's place in the ring.
  draw_.ranges_are_uploaded = batch_.end != 0 && batch_.Covers(renderer_.ring.executed());
  draw_.output_width = renderer_.startup.profile->output_width;
  draw_.output_height = renderer_.startup.profile->output_height;
  copies_.clear();
  for (uint32_t i = 0; i < command.data_copy_count; ++i) {
    const Command::DataCopy& copy = command.data_copies[i];
    // Points into the command's own data, so the command has to stay alive until Draw is done with
    // it.
    copies_.push_back({PhysicalOfGpu(copy.address), copy.size, command.data.data() + copy.offset});
  }
  // Assigned after the loop, since adding entries can move the vector's storage.
  draw_.copies = copies_;
  path_->Draw(draw_);

  const uint32_t read = std::exchange(read_resolve_, path_->TakePackedResolveRead());
  // The previous draw's read matters too: if it read a resolve and this one does not, the mark on
  // the targets has to be removed.
  if (has_other_targets || read != 0 || read_resolve_ != 0) NoteReadResolve();
}

// Depth that the draw reads as colours stays depth: see CarryColorIntoDepth.
void DrawExecution::NoteReadResolve() {
  const ResolvedTexture* resolved =
      read_resolve_ != 0 ? renderer_.resolved_textures.FindNewest(read_resolve_) : nullptr;
  // Stops before the depth slot, so that colour targets alone are marked. If no resolve is found
  // at the address, both fields go back to 0.
  for (HostTarget* target : std::span(draw_.targets).first(GuestDraw::kDepth)) {
    if (!target) continue;
    target->read_resolve_address = resolved ? read_resolve_ : 0;
    target->read_resolve_sequence = resolved ? resolved->resolve_sequence : 0;
  }
}

void DrawExecution::BeforeCommand() {
  // The end is exclusive: a batch that ends at 16 stays open while command 15 is carried out and
  // is closed before command 16.
  if (batch_.end == 0 || renderer_.ring.executed() < batch_.end) return;
  // path_ exists here, because batches are opened through the path's own callback and Stop drops
  // both together.
  path_->EndUploadAhead();
  batch_.begin = batch_.end = 0;
}

void DrawExecution::EndFrame() {
  // The limit is taken from the flag once a frame, so a change of the flag takes effect with the
  // next frame.
  upload_ahead_limit_ = flags::upload_ahead;
  if (path_) path_->EndFrame(renderer_.view.paused_pair || renderer_.view.was_left_out);
}

// The batch goes with the path, or BeforeCommand would call into a null one. Marking failure keeps
// SetUp from building a new path.
void DrawExecution::Stop() {
  path_.reset();
  batch_ = {};
  has_failed_ = true;
}

void DrawExecution::UploadAhead() {
  const uint64_t current = renderer_.ring.executed();
  // Returns while the batch still covers the command after this one. With an end of 14, commands
  // up to 12 return here, and command 13 prepares the batch that begins at 14.
  if (upload_ahead_limit_ <= 0 || !renderer_.ring.HasThread() || current + 1 < batch_.end) return;
  if (!renderer_.ring.Queued(1)) return;
  const PassTimer::Scope pass(renderer_.pass_timer, PassKind::kUploads, *renderer_.device.record_queue);
  if (!ahead_registers_) ahead_registers_ = std::make_unique<GuestRegisters>();
  GuestRegisters& registers = *ahead_registers_;
  constexpr uint32_t kFetchRegisters = 192;
  // The scratch registers take over just the fetch constants and the two below. The others hold
  // what earlier batches left, so CollectGuestRanges must not depend on them.
  std::copy_n(&renderer_.registers[SHADER_CONSTANT_FETCH_00_0], kFetchRegisters,
              &registers[SHADER_CONSTANT_FETCH_00_0]);
  for (const Register number : {VGT_DMA_BASE, VGT_DRAW_INITIATOR}) registers[number] = renderer_.registers[number];

  ranges_.clear();
  batch_.is_covered.clear();
  batch_.begin = current + 1;
  uint32_t draws = 0;
  // Starts with the command behind the current one. The limit counts draws, so other commands are
  // walked through without using it up.
  for (uint32_t n = 1; draws < static_cast<uint32_t>(upload_ahead_limit_); ++n) {
    const Command* command = renderer_.ring.Queued(n);
    if (!command || command->kind == CommandKind::kPresent || command->kind == CommandKind::kFrameEnd) break;
    // Applied for commands that are not draws too, since later draws build on their writes. They
    // go into the scratch copy; the renderer's registers change when the command is executed.
    command->writes.Apply(registers);
    const bool is_draw = command->kind == CommandKind::kDraw && command->vertex_program;
    const bool is_covered = is_draw && path_->CollectGuestRanges(command->vertex_program, registers, ranges_);
    // Every command walked gets an entry, draw or not, so that entry i belongs to command begin +
    // i.
    batch_.is_covered.push_back(is_covered);
    draws += is_draw;
  }
  // A begin of 11 with 5 entries gives an end of 16, one past the last command looked at.
  batch_.end = batch_.begin + batch_.is_covered.size();
  path_->PrepareGuestRanges(ranges_, draws);
}

}  // namespace velt_renderer::renderer
