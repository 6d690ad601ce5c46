/*
 * Puts the draw path together from its caches and does the work around the draws: setup, the end
 * of a frame, statistics, the search for the main 3D view and bringing guest memory over for
 * several draws at once. Initialize has to succeed before anything else is used. The end of a
 * frame first notes new pipelines for storage, then moves memory and textures on to the next
 * frame, and last drops bindings that have lain idle. A search for the view leaves its matrix
 * behind for BeginView to take.
 */
#include "velt_renderer/draws/draw_path.h"

#include <utility>

#include "rex/logging.h"
#include "velt_renderer/device/constant_buffer.h"
#include "velt_renderer/draws/vertex_buffers.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {

using namespace Diligent;
using namespace rex::graphics;

namespace {

constexpr uint32_t kBoolLoopSize = 160, kFetchSize = 768, kMotionSize = 16;

}  // namespace

// Members are initialized in the order of their declaration, not of this list. Many take
// references to earlier ones, such as `queue_`, `memory_` and `shaders_`, so moving a declaration
// in the class can break this.
DrawPath::DrawPath(Device& device, const GuestRegisters& registers, rex::memory::Memory& memory,
                   ResolvedTextures& resolved_textures, Scale render_scale)
    : device_(device),
      queue_(*device.record_queue),
      registers_(registers),
      resolved_textures_(resolved_textures),
      render_scale_(render_scale),
      memory_(memory, device.render_device, queue_),
      primitives_(registers, memory, memory_, device.render_device, queue_),
      textures_(registers, memory_, &resolved_textures, device.render_device, queue_),
      shader_lookup_(shaders_),
      specialized_pipelines_(shaders_, pipelines_),
      draw_textures_(texture_bindings_, pipelines_),
      context_(queue_),
      motion_draws_(shaders_, pipelines_, memory_, context_),
      state_registers_(DrawStates::MakeRegisters()) {}

DrawPath::~DrawPath() {
  queue_.Flush();  // what is recorded points into this
  // The functions handed over in Initialize hold `this`, and the resolved textures are not owned
  // here, so they must be taken back before the members go.
  resolved_textures_.SetGuestMemory({});
}

bool DrawPath::Initialize(const std::filesystem::path& storage_base) {
  queue_.Flush();
  IRenderDevice* device = device_.render_device;
  if (!memory_.Initialize()) return false;
  resolved_textures_.SetGuestMemory(
      {&memory_.memory(), [this](uint32_t address, uint32_t size) { memory_.MarkResolved(address, size); },
       [this](uint32_t address, uint32_t size) { memory_.UnmarkResolved(address, size); }});
  if (!primitives_.Initialize()) {
    rex::log::Error("[velt_renderer] could not initialize primitive processing");
    return false;
  }
  if (!shaders_.Initialize(device, render_scale_.x, render_scale_.y, flags::scale_in_constants, 0)) return false;
  textures_.Initialize();
  textures_.BeginFrame(device_.frames_recorded + 1, device_.frame_fence->GetCompletedValue());
  if (!texture_bindings_.Initialize(device, &resolved_textures_, &textures_)) return false;

  // The pipelines and the motion draws are given these buffers below, so all four must exist by
  // then.
  system_constants_ = MakeConstantBuffer(device, "VeltRenderer system constants", sizeof(SystemConstantBlock));
  bool_loop_constants_ = MakeConstantBuffer(device, "VeltRenderer bool/loop constants", kBoolLoopSize);
  fetch_constants_ = MakeConstantBuffer(device, "VeltRenderer fetch constants", kFetchSize);
  motion_constants_ = MakeConstantBuffer(device, "VeltRenderer motion constants", kMotionSize);
  if (!system_constants_ || !bool_loop_constants_ || !fetch_constants_ || !motion_constants_) return false;
  pipelines_.Initialize(
      device, queue_,
      {memory_.buffer().shader_view(), system_constants_, bool_loop_constants_, fetch_constants_, motion_constants_},
      device_.pipeline_libraries);
  motion_draws_.Initialize(device, {system_constants_, bool_loop_constants_, fetch_constants_, motion_constants_});
  // With an empty base the optional stays empty, and the other methods test it before each use.
  if (!storage_base.empty()) {
    stored_pipelines_.emplace(device, shaders_, pipelines_);
    stored_pipelines_->Open(storage_base);
  }
  const DeviceFeatures& features = device->GetDeviceInfo().Features;
  support_ = {features.WireframeFill == DEVICE_FEATURE_STATE_ENABLED,
              features.DepthClamp == DEVICE_FEATURE_STATE_ENABLED};

  // Text other than "dither" and "blend" means the automatic choice, a misspelt word included.
  const std::string coverage = flags::alpha_to_coverage.value();
  coverage_ = coverage == "dither"  ? CoverageChoice::kDither
              : coverage == "blend" ? CoverageChoice::kBlend
                                    : CoverageChoice::kAuto;
  // In the order of CoverageChoice, whose value is the index.
  static constexpr const char* kCoverageTexts[] = {
      "blended by alpha on surfaces with MSAA in the game (D69), the shader's 2x2 dither at 1x as on the console "
      "(D114)",
      "blended by alpha, depth where alpha >= 0.5 (D69)",
      "the shader's 2x2 dither, as at 1x on the console",
  };
  rex::log::Info("[velt_renderer] alpha to coverage: {}", kCoverageTexts[static_cast<size_t>(coverage_)]);
  return true;
}

void DrawPath::SetProfile(const Profile& profile) {
  float_constants_.texture_sizes = {profile.texture_size_constants, profile.texture_size_constant_count};
  float_constants_.sample_offsets = {profile.sample_offset_constants, profile.sample_offset_constant_count};
}

void DrawPath::PrepareWhileIdle() {
  if (stored_pipelines_) stored_pipelines_->GoOn(RecordQueue::Direct(queue_).context());
}

void DrawPath::EndFrame(bool view_goes_on) {
  if (stored_pipelines_) {
    // Taking a count also resets it, so a new pipeline is noted in one frame only.
    stored_pipelines_->NoteNewPipelines(motion_draws_.TakeNewPipelines(), true);
    stored_pipelines_->NoteNewPipelines(std::exchange(specialized_pipelines_.counts.new_pipelines, 0), false);
    stored_pipelines_->EndFrame();
  }
  specialized_pipelines_.EndFrame();
  primitives_.EndFrame();
  memory_.BeginFrame();
  // As in Initialize: the coming frame is numbered one past those recorded, and the fence tells
  // how far the GPU has got.
  textures_.BeginFrame(device_.frames_recorded + 1, device_.frame_fence->GetCompletedValue());
  texture_bindings_.DropAnswers();
  motion_draws_.EndFrame(view_goes_on);
  ReleaseIdleBindings();
}

// Works at two paces. Above 16384 binding sets, those unused for 8 frames go in any frame; apart
// from that, a round with an age of 600 frames runs each time the frame number enters another
// block of 600.
void DrawPath::ReleaseIdleBindings() {
  constexpr uint32_t kMostBindingSets = 16384, kShortAge = 8, kLongAge = 600;  // frames
  const uint64_t frame = device_.frames_recorded;
  if (pipelines_.binding_set_count() > kMostBindingSets) {
    const uint32_t dropped = pipelines_.DropIdleBindings(frame, kShortAge);
    // The context remembers the last set by its address alone. If a new set came to lie where a
    // dropped one was, it would pass for the same and might not be committed.
    if (dropped != 0) context_.ForgetBindings();
    if (dropped != 0 && !std::exchange(has_told_dropped_bindings_, true)) {
      rex::log::Warn(
          "[velt_renderer] frame {}: over 16384 binding sets kept; {} not used in 8 frames dropped (D111, logged once)",
          frame, dropped);
    }
  }
  // One of the game's frames may count as two, and pass over a multiple.
  if (frame / kLongAge != released_at_ / kLongAge) {
    // Frame 599 is in block 0 and 601 in block 1, so the round runs even if 600 is never seen.
    released_at_ = frame;
    states_.Forget();
    released_ = pipelines_.ReleaseTextures(frame, kLongAge);
    if (released_.binding_sets != 0 || released_.pipelines != 0) context_.ForgetBindings();
  }
  // What became free is counted 8 frames after the round: for one in frame 1200, from 1208 on.
  // Clearing `released_` below makes it told once, and a round that released nothing is not told.
  if (frame < released_at_ + kShortAge || (released_.binding_sets == 0 && released_.pipelines == 0)) return;
  const PipelineCache::FreedTextures freed = pipelines_.CountFreedTextures();
  rex::log::Info(
      "[velt_renderer] frame {}: {} pipelines not drawn in 600 frames let go of their textures, {} binding sets not "
      "used in 600 frames dropped (D111); {} textures only they held freed ({} MB)",
      released_at_, released_.pipelines, released_.binding_sets, freed.count, freed.bytes / (1024 * 1024));
  released_ = {};
}

DrawStatistics DrawPath::TakeFrameStatistics() {
  // The exchange starts the next frame at zero, as do the ones below for the specialized
  // pipelines. The number of binding sets, the unwatched pages and the size of the memory copy are
  // current levels instead and are not reset here.
  DrawStatistics taken = std::exchange(statistics_, {});
  taken.texture_kinds = texture_bindings_.TakeTotals();
  taken.memory = memory_.TakeDrawStatistics();
  taken.variable_writes = pipelines_.TakeVariableWrites();
  taken.new_binding_sets = pipelines_.TakeNewBindingSets();
  taken.binding_sets = pipelines_.binding_set_count();
  taken.unwatched_pages = memory_.unwatched_pages();
  taken.memory_copy_bytes = memory_.copy_committed_bytes();
  taken.specialization_requests = std::exchange(specialized_pipelines_.counts.requests, 0);
  taken.specialized_draws = std::exchange(specialized_pipelines_.counts.draws, 0);
  taken.shaders = shaders_.TakeStats();
  taken.pipelines = pipelines_.TakeCreationTime();
  taken.motion = motion_draws_.TakeCounts();
  return taken;
}

ViewSign DrawPath::LookForView(const ShaderProgram* vertex_program) {
  // Cleared first, so that a draw without a usable shader or projection leaves no matrix of an
  // earlier draw to BeginView.
  looked_at_.reset();
  if (!vertex_program || vertex_program->microcode.empty()) return ViewSign::kNone;
  const PipelineCache::Shader* shader = shader_lookup_.Get(ShaderType::kVertex, *vertex_program);
  if (!shader) return ViewSign::kNone;
  vertex_constants_.Read(*shader, registers_);
  const std::optional<ProjectionPlace> place = vertex_constants_.FindProjection();
  if (!place) return ViewSign::kNone;
  looked_at_ = VertexConstants::ReadMatrix(vertex_constants_.values.data(), *place);
  // Writing depth outranks testing it: a draw that does both is reported as writing. One that does
  // neither still counts as a projection.
  if (WritesDepth(registers_)) return ViewSign::kWritesDepth;
  return draw_util::NormalizedDepthControl(registers_).tests_depth() ? ViewSign::kTestsDepth : ViewSign::kProjection;
}

// Takes the matrix away. Without a new look in between, a second call begins with a default
// `Matrix4`.
void DrawPath::BeginView() { view_.Begin(std::exchange(looked_at_, std::nullopt).value_or(Matrix4{})); }

void DrawPath::ReplayMotionDraws(ITextureView* motion, ITextureView* depth) {
  motion_draws_.Replay(motion, depth, device_.frames_recorded);
  // The same value as at the start, which no frame number reaches.
  bool_loop_frame_ = ~uint64_t{0};  // it has written other constants
}

bool DrawPath::CollectGuestRanges(const ShaderProgram* vertex_program, const GuestRegisters& registers,
                                  Ranges& ranges) {
  if (!vertex_program || vertex_program->microcode.empty()) return false;
  // Works from the registers passed in, not from `registers_`, since the draw asked about may be a
  // later one. Each false return comes before a range is added.
  const PipelineCache::Shader* shader = shader_lookup_.Find(ShaderType::kVertex, *vertex_program);
  if (!shader) return false;
  const auto add = [&](uint32_t start, uint32_t length) {
    // Compares with the room left instead of adding, as `start + length` could wrap in 32 bits. At
    // 16 bytes before the end, a length of 16 is kept and one of 32 is left out as a whole, not
    // shortened.
    if (start >= rex::memory::kPhysicalSize || length == 0 || length > rex::memory::kPhysicalSize - start) return;
    ranges.push_back({start, length});
  };
  ForEachVertexBuffer(*shader, registers, add);

  const auto initiator = registers.Get<DrawInitiator>();
  const uint32_t index_size = initiator.index_size();
  // Clears the address bits below the index size, which must be a power of two: with 2 bytes,
  // 0x1003 becomes 0x1002. 300 such indices make a range of 600 bytes.
  if (initiator.has_indices()) add(registers[VGT_DMA_BASE] & ~(index_size - 1), initiator.count() * index_size);
  return true;
}

void DrawPath::PrepareGuestRanges(const Ranges& ranges, uint32_t draw_count) {
  // An earlier batch ends before the new one begins. The new one stays open after the return, even
  // without ranges, until EndUploadAhead or the next call here.
  batch_.reset();
  batch_.emplace(memory_);
  if (ranges.empty()) return;
  memory_.PrepareRanges(ranges);
  ++statistics_.upload_ahead_batches;
  statistics_.upload_ahead_draws += draw_count;
}

}  // namespace velt_renderer
