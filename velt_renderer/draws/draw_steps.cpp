// A draw's way from the registers to the device context.
#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>
#include <utility>

#include "graphics/registers/primitive_registers.h"
#include "graphics/registers/rasterizer_registers.h"
#include "graphics/registers/scissor_registers.h"
#include "graphics/registers/shader_registers.h"
#include "graphics/spirv/modification.h"
#include "rex/logging.h"
#include "velt_renderer/device/elapsed_time.h"
#include "velt_renderer/device/words.h"
#include "velt_renderer/draws/draw_path.h"
#include "velt_renderer/draws/vertex_buffers.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {

using namespace Diligent;
using namespace rex::graphics;

namespace {

// Stands for no generated input in a pixel shader. Slot 0 is a real slot, so zero can't say that.
constexpr uint32_t kNoSlot = 0xFFFFFFFF;

// The caller owns the flag, a static beside the call, so one kind of failure doesn't silence
// another. It is set before the text is written, and later calls cost no more than the exchange.
template <typename... Arguments>
void WarnOnce(bool& warned, fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  if (!std::exchange(warned, true)) rex::log::Warn(text, std::forward<Arguments>(arguments)...);
}

// The draw's data came over with an earlier draw. Data of its own may have been replaced by that of another draw since.
bool HasCurrentRanges(const GuestDraw& draw) { return draw.ranges_are_uploaded && draw.copies.empty(); }

// The draw's indices among the data that came with it; null: guest memory has them.
[[gnu::noinline]] const uint8_t* FindOwnIndices(const GuestDraw& draw, const GuestRegisters& registers) {
  const auto initiator = registers.Get<DrawInitiator>();
  // Rounded down to a whole index, which takes a size that is a power of two: base 0x1006 becomes
  // 0x1004 with indices of 4 bytes and stays as it is with 2.
  const uint32_t start = registers[VGT_DMA_BASE] & ~(initiator.index_size() - 1);
  const uint32_t size = initiator.count() * initiator.index_size();
  // A copy counts if it begins exactly at the first index and reaches the last. One that begins
  // earlier isn't taken, even if it holds the indices; they are then read from guest memory.
  const auto copy = std::ranges::find_if(
      draw.copies, [&](const GuestDraw::Copy& data) { return data.address == start && data.size >= size; });
  return copy != draw.copies.end() ? copy->data : nullptr;
}

// Patches count as polygons only while tessellation is on, since the tessellator makes triangles
// of them.
bool IsPolygonal(PrimitiveType type, bool tessellated) {
  constexpr PrimitiveTypes kPolygons = {kTriangleList, kTriangleFan, kTriangleStrip, kTriangleType7,
                                        kQuadList,     kQuadStrip,   kPolygon};
  constexpr PrimitiveTypes kPatches = {kTrianglePatch, kQuadPatch};
  return kPolygons.contains(type) || (tessellated && kPatches.contains(type));
}

PRIMITIVE_TOPOLOGY TopologyOf(uint32_t host_type) {
  switch (host_type) {
    case kPointList:
      return PRIMITIVE_TOPOLOGY_POINT_LIST;
    case kLineList:
      return PRIMITIVE_TOPOLOGY_LINE_LIST;
    case kLineStrip:
      return PRIMITIVE_TOPOLOGY_LINE_STRIP;
    case kTriangleList:
      return PRIMITIVE_TOPOLOGY_TRIANGLE_LIST;
    case kTriangleStrip:
      return PRIMITIVE_TOPOLOGY_TRIANGLE_STRIP;
    // Fans, quads and the rest have no topology here; ChooseTopology turns this value into a
    // refusal, so primitive processing must have converted them before.
    default:
      return PRIMITIVE_TOPOLOGY_UNDEFINED;
  }
}

// With registers that a changing index addresses, the shader needs all that the draw gives it.
uint32_t DynamicRegisters(const Shader& shader, uint32_t given) {
  // `given` is the number of the last register, hence the + 1: with 5 given and a count of 4 in
  // the shader, the result is 6. Zero stands for a shader without such addressing.
  return shader.uses_dynamic_registers ? std::max(given + 1, shader.register_count) : 0;
}

DepthStencilMode DepthStencilModeOf(const Shader& shader, AlphaControl alpha) {
  // Early tests would settle depth before the shader runs. That is wrong if the shader sets the
  // depth itself or drops the pixel afterwards, and a pixel that fails the test would lose its
  // memory export.
  if (shader.writes_depth || shader.kills_pixels || shader.memexport_written_mask != 0) return DepthStencilMode::kPlain;
  // The alpha test and alpha to coverage go by the alpha of color target 0. A shader that doesn't
  // write that target can't lose a pixel to them, whatever the register says.
  const bool may_test_early = !(shader.color_targets_written & 1) || (!alpha.chooses_samples() && !alpha.tests());
  return may_test_early ? DepthStencilMode::kEarlyTests : DepthStencilMode::kPlain;
}

// The host's scale for a draw's positions: a widened camera's picture keeps its aspect, in the middle of the target.
struct Placement {
  Scale scale;
  float x = 0, y = 0;  // host pixels
};
// Takes the smaller scale for both axes and halves what is left over. With scales 3 and 2 on a
// guest target of 1280x720 the scale is 2 and x is (3 - 2) * 1280 * 0.5 = 640 host pixels, while y
// stays 0.
Placement PlacementOf(const HostTarget& target, bool keeps_aspect) {
  Placement placement{target.scale};
  if (!keeps_aspect || target.scale.x == target.scale.y) return placement;
  const float scale = std::min(target.scale.x, target.scale.y);
  placement.scale = {scale, scale};
  placement.x = (target.scale.x - scale) * static_cast<float>(target.guest_width) * 0.5f;
  placement.y = (target.scale.y - scale) * static_cast<float>(target.guest_height) * 0.5f;
  return placement;
}

}  // namespace

// A skipped draw adds to neither drawn nor refused, so draws can exceed their sum. The caller gets
// true only for a draw that was recorded.
bool DrawPath::Draw(const GuestDraw& draw) {
  ++statistics_.draws;
  const Step step = DrawInternal(draw);
  statistics_.drawn += step == Step::kGoOn;
  statistics_.refused += step == Step::kRefuse;
  return step == Step::kGoOn;
}

DrawPath::Step DrawPath::DrawInternal(const GuestDraw& draw) {
  // The state lies in the map of states_ and is used until the end of Record. Neither Find nor
  // Forget may run before then, as either can destroy it.
  Work work(draw, states_.Find({draw, registers_}));
  const uint64_t uploads = memory_.upload_count();
  // With a complete state only the primitives are processed again: the index count and addresses
  // aren't part of the key, so they may differ from draw to draw.
  const Step step = work.state.is_complete ? ProcessPrimitives(work) : MakeState(work);
  if (step != Step::kGoOn) return step;
  // A copy, because PlaceInView may move it for this draw; the state's own viewport has to stay as
  // it was for the next one.
  work.viewport = work.state.viewport;
  // Well before the constants are copied: until they have left the processor's store buffer, that copy would wait.
  WriteVertexConstants(work.state.constants, registers_, work.primitives);
  PlaceInView(work);
  if (!ChooseTextures(work)) return Step::kRefuse;
  BringMemoryOver(work);
  // The count was noted before any step ran, so an upload made on the way by any of them counts
  // too. Draws that bring nothing over don't trigger the callback.
  if (upload_ahead && memory_.upload_count() != uploads) upload_ahead();
  // Last: what came over for the draws behind it may hold their data in the place of this one's.
  for (const GuestDraw::Copy& copy : draw.copies) {
    statistics_.inline_writes += memory_.WriteBack(copy.address, copy.data, copy.size);
  }
  // After the last write to guest memory's buffer, and before Record, which may draw with indices
  // from that same buffer.
  memory_.TransitionForDraws();
  WriteConstants(work);
  Record(work);
  return Step::kGoOn;
}

DrawPath::Step DrawPath::MakeState(Work& work) {
  GuestRegisters& registers = *state_registers_;
  // Fills the separate registers from the same inputs as the key, so that the steps see what the
  // state may depend on. What differs between draws with an equal key has to be read from
  // registers_ instead.
  DrawStates::Source(work.draw, registers_).CopyTo(registers);
  // Taken before the next line hides the game's sample count; ChooseTargets still needs it to
  // choose between the kinds of alpha to coverage.
  game_surface_info_ = registers.Get<SurfaceInfo>();
  registers.Set(game_surface_info_.WithOneSample());  // as the host's targets have
  if (work.draw.full_window) {
    constexpr uint32_t kEverything = 8192;
    // Neither the game's window offset nor its window scissor may cut such a draw. PlaceScissor
    // later brings the height back to that of the target.
    registers.Set(WindowOffset());
    registers.Set(registers.Get<WindowScissorStart>().AtOrigin());
    registers.Set(WindowScissorEnd::At(kEverything, kEverything));
  }
  return FillState(work);
}

// Up to the first step that ends the draw: its state is made anew the next time.
DrawPath::Step DrawPath::FillState(Work& work) {
  // An earlier attempt may have ended halfway. ChooseTargets takes a reference only where there is
  // none, and WaitForPipeline looks for an entry only where there is none, so remains of that
  // attempt would be kept by mistake.
  work.state = {};
  // The order matters: the shaders and the processed primitives decide the modifications, these
  // and the targets make up the pipeline's key, and the viewport and scissor need the reference
  // target. A step that skips or refuses leaves is_complete false, so the next equal draw starts
  // again from the first.
  for (const auto step :
       {&DrawPath::FindShaders, &DrawPath::ProcessPrimitives, &DrawPath::ChooseTopology, &DrawPath::FindHostShaders,
        &DrawPath::ChooseTargets, &DrawPath::WaitForPipeline, &DrawPath::PlaceViewport, &DrawPath::PlaceScissor}) {
    if (const Step result = (this->*step)(work); result != Step::kGoOn) return result;
  }
  const DrawState& state = work.state;
  WriteStateConstants(work.state.constants, {*state_registers_, work.primitives.guest_type, state.guest_viewport,
                                             state.polygonal, state.tessellated, state.depth_control,
                                             state.alpha_to_coverage, render_scale_, state.reference->scale});
  // The union over the stages: if one samples slots 0 and 2 (0b101) and the other slot 1 (0b010),
  // ChooseTextures asks for 0b111.
  for (const PipelineCache::StageBindings& stage : state.entry->stages) work.state.slots |= stage.texture_slots;
  work.state.is_complete = true;
  return Step::kGoOn;
}

// A draw that has nothing to show is skipped, while a program that can't be looked up is a
// refusal. The cheap register checks come before the pixel shader is looked up, so a draw that
// can't write anything ends without that work.
DrawPath::Step DrawPath::FindShaders(Work& work) {
  DrawState& state = work.state;
  const auto mode = state_registers_->Get<ModeControl>();
  const ShaderProgram* program = work.draw.vertex_program;
  if (!mode.draws()) return Step::kSkip;
  if (!program || program->microcode.empty()) return Step::kSkip;
  state.vertex_shader = shader_lookup_.Get(ShaderType::kVertex, *program);
  if (!state.vertex_shader) return Step::kRefuse;
  if (state.vertex_shader->memexport_written_mask != 0) {
    static bool warned = false;
    WarnOnce(warned, "[velt_renderer] a vertex shader uses memory export: not supported yet");
    return Step::kSkip;
  }
  state.tessellated = state_registers_->Get<OutputPathControl>().tessellates();
  state.polygonal = IsPolygonal(state_registers_->Get<DrawInitiator>().primitive_type(), state.tessellated);
  if (!draw_util::RasterizationMayWrite(*state_registers_, state.polygonal)) return Step::kSkip;
  state.depth_control = draw_util::NormalizedDepthControl(*state_registers_);
  // In the other modes pixel_shader stays null. ChooseTargets then starts from an empty color
  // mask, which leaves at most the depth target.
  return mode.mode() == kColorAndDepth ? FindPixelShader(work) : Step::kGoOn;
}

DrawPath::Step DrawPath::FindPixelShader(Work& work) {
  const ShaderProgram* program = work.draw.pixel_program;
  // No pixel program isn't an error: the draw goes on with a null pixel shader and can still write
  // depth. The same goes for a shader that turns out not to be needed below.
  if (!program || program->microcode.empty()) return Step::kGoOn;
  PipelineCache::Shader* shader = shader_lookup_.Get(ShaderType::kPixel, *program);
  if (!shader) return Step::kRefuse;
  if (shader->memexport_written_mask != 0) {
    static bool warned = false;
    WarnOnce(warned, "[velt_renderer] a pixel shader uses memory export: not supported yet");
    return Step::kSkip;
  }
  if (!draw_util::PixelShaderNeeded(*shader, *state_registers_, true)) return Step::kGoOn;
  work.state.pixel_shader = shader;
  // Just the interpolators that one shader reads and the other writes: 0b0111 read and 0b0011
  // written leave 0b0011. FindHostShaders gives this one mask to both modifications, so that the
  // outputs of the one stage match the inputs of the other.
  work.interpolators = shader->PixelInputMask(state_registers_->Get<ProgramControl>(),
                                              state_registers_->Get<ContextMisc>(), work.generated_slot) &
                       work.state.vertex_shader->interpolators_written;
  return Step::kGoOn;
}

// Runs for new and for known states alike, so it works with the game's registers and not with
// state_registers_, which may still hold those of another draw.
DrawPath::Step DrawPath::ProcessPrimitives(Work& work) {
  primitives_.index_range_prepared = HasCurrentRanges(work.draw);
  // Indices that came with the draw go before those in guest memory, which may have been
  // overwritten since; null makes the processor read guest memory.
  const uint8_t* const own_indices = work.draw.copies.empty() ? nullptr : FindOwnIndices(work.draw, registers_);
  if (!primitives_.Process(work.primitives, own_indices)) {
    static bool warned = false;
    WarnOnce(warned, "[velt_renderer] primitive processing failed (primitive type {})",
             uint32_t{registers_.Get<DrawInitiator>().primitive_type()});
    return Step::kRefuse;
  }
  if (logged_draws_ < flags::draw_log) LogDraw(work);
  // Processing can succeed and leave nothing to draw, which is a skip and not a failure.
  return work.primitives.host_count == 0 ? Step::kSkip : Step::kGoOn;
}

DrawPath::Step DrawPath::ChooseTopology(Work& work) {
  work.state.key.topology = TopologyOf(work.primitives.host_type);
  if (work.state.key.topology != PRIMITIVE_TOPOLOGY_UNDEFINED) return Step::kGoOn;
  static bool warned = false;
  WarnOnce(warned, "[velt_renderer] host primitive type {} not supported", work.primitives.host_type);
  return Step::kRefuse;
}

// Needs the vertex shader in the state, so it can't be called before FindShaders. The count goes
// up as it is printed, and ProcessPrimitives stops calling once it reaches the limit of the flag.
void DrawPath::LogDraw(const Work& work) {
  const DrawState& state = work.state;
  const PrimitiveProcessor::ProcessOutput& primitives = work.primitives;
  rex::log::Info(
      "[velt_renderer] draw {}: VGT_DRAW_INITIATOR {:08X} DMA base {:08X} size {:08X}; guest {} x{} -> host {} x{}, "
      "index buffer type {}, VS type {}, VS {:016X} PS {:016X}",
      logged_draws_++, registers_[VGT_DRAW_INITIATOR], registers_[VGT_DMA_BASE], registers_[VGT_DMA_SIZE],
      primitives.guest_type, primitives.guest_count, primitives.host_type, primitives.host_count,
      static_cast<uint32_t>(primitives.index_source), static_cast<uint32_t>(primitives.vertex_shader_kind),
      state.vertex_shader->ucode_hash, state.pixel_shader ? state.pixel_shader->ucode_hash : 0);
}

// Asks for the translations, and tells in `pending` whether one isn't there yet.
DrawPath::Step DrawPath::FindHostShaders(Work& work) {
  // Called once as a step and then again by WaitForPipeline until nothing is pending. Its inputs
  // don't change in between, so it arrives at the same modifications and merely asks again for the
  // shaders.
  DrawState& state = work.state;
  SpirvShaderTranslator& translator = shaders_.translator();
  const HostVertexShaderKind kind = work.primitives.vertex_shader_kind;
  const auto program_control = state_registers_->Get<ProgramControl>();
  const bool generates = work.generated_slot != kNoSlot;
  const bool draws_points = work.primitives.guest_type == kPointList;

  VertexModification vertex = VertexModification::From(translator.DefaultVertexModification(
      DynamicRegisters(*state.vertex_shader, program_control.last_vertex_register()), static_cast<uint32_t>(kind)));
  vertex.interpolator_mask = work.interpolators;
  // For expanded points the bit follows whether the pixel shader takes generated inputs. Otherwise
  // it is set for point lists whose vertex shader writes a size, and for nothing else.
  vertex.output_point_size = kind == HostVertexShaderKind::kPointExpansion
                                 ? generates
                                 : draws_points && state.vertex_shader->point_size_components_written != 0;
  vertex.user_clip_plane_count = 0;
  vertex.user_clip_plane_cull = 0;
  vertex.vertex_kill_cull = 0;
  vertex.point_clip_mode = state_registers_->Get<ClipControl>().point_clip_mode();
  vertex.tessellation_spacing = 0;
  state.vertex_modification = vertex.Word();
  bool vertex_pending, pixel_pending = false;
  state.key.vertex_shader = shader_lookup_.HostShader(*state.vertex_shader, state.vertex_modification, vertex_pending);
  if (state.pixel_shader) {
    PixelModification pixel = PixelModification::From(translator.DefaultPixelModification(
        DynamicRegisters(*state.pixel_shader, program_control.last_pixel_register())));
    pixel.interpolator_mask = work.interpolators;
    pixel.centroid_mask = 0;
    if (generates) {
      pixel.param_gen_enable = true;
      pixel.param_gen_register = work.generated_slot;
      pixel.param_gen_point = draws_points;
    }
    pixel.depth_stencil_mode = DepthStencilModeOf(*state.pixel_shader, state_registers_->Get<AlphaControl>());
    state.pixel_modification = pixel.Word();
    state.key.pixel_shader = shader_lookup_.HostShader(*state.pixel_shader, state.pixel_modification, pixel_pending);
    // A null shader means two things: with pending set it is still being translated and the draw
    // goes on to WaitForPipeline; without it there won't be one. The return below makes the same
    // distinction for the vertex shader.
    if (!state.key.pixel_shader && !pixel_pending) return Step::kRefuse;
  }
  work.pending = vertex_pending || pixel_pending;
  return state.key.vertex_shader || vertex_pending ? Step::kGoOn : Step::kRefuse;
}

// Settles which targets are bound and which one is the reference, then fills the parts of the
// pipeline's key that depend on them. The key has to be finished here, since FindPipeline looks it
// up as it is.
DrawPath::Step DrawPath::ChooseTargets(Work& work) {
  DrawState& state = work.state;
  const auto& hosts = work.draw.targets;
  uint32_t color_mask =
      state.pixel_shader ? draw_util::NormalizedColorMask(*state_registers_, state.pixel_shader->color_targets_written)
                         : 0;
  for (uint32_t i = 0; i < GuestDraw::kDepth; ++i) {
    // Four mask bits for each target, so target 2 has 0xF00. Where the host has no target the bits
    // are cleared, and the blend state, made last, doesn't write there.
    const uint32_t mask = 0xFu << 4 * i;
    if (!(color_mask & mask)) continue;
    HostTarget* target = hosts[i];
    if (!target || !target->target_view) {
      color_mask &= ~mask;
      continue;
    }
    // The first color target that is written gives the scale and sample count for the whole draw;
    // the depth target does so only when there is no such color target.
    if (!state.reference) state.reference = target;
    state.targets.colors[i] = target->target_view;
    // One past the highest target in use and not the number of them: targets 0 and 2 give 3, with
    // an empty place at 1, so that the shader's outputs keep their numbers.
    state.targets.color_count = i + 1;
    state.key.rtv_formats[i] = static_cast<uint16_t>(target->host_format);
  }
  HostTarget* depth = hosts[GuestDraw::kDepth];
  work.has_depth =
      (state.depth_control.tests_depth() || state.depth_control.tests_stencil()) && depth && depth->target_view;
  if (work.has_depth) {
    // One draw can't mix sample counts, and the key has room for a single one. Once this check has
    // passed, the reference's count holds for the depth target too.
    if (state.reference && state.reference->samples != depth->samples) {
      static bool warned = false;
      WarnOnce(warned, "[velt_renderer] color and depth targets with different sample counts");
      return Step::kRefuse;
    }
    if (state.reference && state.reference->kind != depth->kind) {
      static bool warned = false;
      WarnOnce(warned,
               "[velt_renderer] color and depth targets at different scales (one reduced, D49, a shadow map, D92, or a "
               "native reduced copy of the screen, D127)");
      return Step::kRefuse;
    }
    if (!state.reference) state.reference = depth;
    state.targets.depth = depth->target_view;
    state.key.dsv_format = static_cast<uint16_t>(depth->host_format);
  }
  // Neither a color nor a depth target is left. The steps that follow read through the reference
  // without a check, so the draw has to end here.
  if (!state.reference) {
    ++statistics_.without_targets;
    return Step::kSkip;
  }
  state.key.render_target_count = static_cast<uint8_t>(state.targets.color_count);
  state.key.sample_count = static_cast<uint8_t>(state.reference->samples);

  if (state.pixel_shader && state_registers_->Get<AlphaControl>().chooses_samples()) {
    // The game's own count, since the registers now say one sample. With kAuto, a game that drew
    // with 4 samples gets kBlend and one that drew with 1 gets kDither.
    const bool game_multisamples = game_surface_info_.log2_samples() != 0;
    const bool blends =
        coverage_ == CoverageChoice::kBlend || (coverage_ == CoverageChoice::kAuto && game_multisamples);
    state.alpha_to_coverage = blends ? AlphaToCoverage::kBlend : AlphaToCoverage::kDither;
  }
  SetRasterizerState(state.key, *state_registers_, state.polygonal, support_);
  if (work.has_depth) {
    SetDepthStencilState(state.key, *state_registers_, state.polygonal, state.depth_control, state.reference->scale);
  }
  SetBlendState(state.key, *state_registers_, color_mask, state.alpha_to_coverage == AlphaToCoverage::kBlend);
  return Step::kGoOn;
}

// With both translations there.
DrawPath::Step DrawPath::FindPipeline(Work& work) {
  DrawState& state = work.state;
  bool created;
  // The entry may come back before its pipeline is ready; WaitForPipeline polls for that. Null
  // means that there will be none.
  state.entry = pipelines_.Get(state.key, state.vertex_shader, state.pixel_shader, &created);
  if (created && stored_pipelines_) {
    StoredPipeline record = {state.vertex_shader->ucode_hash, state.vertex_modification,
                             state.pixel_shader ? state.pixel_shader->ucode_hash : 0, state.pixel_modification,
                             state.key};
    // Shader pointers mean nothing outside this run. The record names the shaders by their hashes
    // and modifications instead, with 0 for a missing pixel shader.
    record.key.vertex_shader = record.key.pixel_shader = nullptr;
    stored_pipelines_->NotePipeline(record);
  }
  if (state.entry) return Step::kGoOn;
  static bool warned = false;
  WarnOnce(warned, "[velt_renderer] pipeline creation failed (more failures are not logged)");
  return Step::kRefuse;
}

// Goes through the loop at least once, and just once for a draw that doesn't wait. A round first
// asks for missing translations, then for the pipeline as soon as both are there, and then looks
// whether it is ready.
DrawPath::Step DrawPath::WaitForPipeline(Work& work) {
  DrawState& state = work.state;
  using Clock = std::chrono::steady_clock;
  constexpr std::chrono::seconds kLongest(3);
  constexpr double kWorthTelling = 50;  // ms
  const Clock::time_point start = Clock::now();
  Step step = Step::kGoOn;
  bool is_ready = false, has_waited = false;
  while (true) {
    if (work.pending) step = FindHostShaders(work);
    if (step == Step::kGoOn && !work.pending && !state.entry) step = FindPipeline(work);
    if (step != Step::kGoOn) break;
    is_ready = !work.pending && pipelines_.Ready(*state.entry);
    // The entry can be read here: with nothing pending, FindPipeline has either found one or
    // refused, and a refusal has left the loop already.
    const bool failed = !work.pending && state.entry->failed;
    if (is_ready || failed || !work.draw.waits_for_pipeline || device_.is_stopping) break;
    // Bounds the time that a stuck translation or pipeline can hold up the calling thread; the
    // draw is then left out like one that doesn't wait.
    if (Clock::now() - start >= kLongest) break;
    std::this_thread::sleep_for(std::chrono::microseconds(200));
    has_waited = true;
  }
  if (has_waited) {
    const double ms = MillisecondsSince(start);
    ++statistics_.waits;
    statistics_.wait_ms += ms;
    statistics_.longest_wait_ms = std::max(statistics_.longest_wait_ms, ms);
    if (ms >= kWorthTelling) {
      const HostTarget& target = *state.reference;
      rex::log::Info(
          "[velt_renderer] a draw waited {:.0f} ms for its pipeline (D101): target {}x{}{}, drawn on {} frames", ms,
          target.guest_width, target.guest_height, target.depth ? " depth" : "", target.run_count);
    }
  }
  if (is_ready || step != Step::kGoOn) return step;
  if (!work.pending && state.entry->failed) return Step::kRefuse;
  // The parentheses choose which counter goes up: the translations come first, so a draw that
  // lacks both a shader and its pipeline counts as not translated.
  ++(work.pending ? statistics_.not_translated : statistics_.not_compiled);
  statistics_.skipped_in_steady_passes += work.draw.is_in_steady_pass;
  // The state stays incomplete, so a later draw like this one asks again and is drawn once the
  // work in the background is done.
  return Step::kSkip;
}

DrawPath::Step DrawPath::PlaceViewport(Work& work) {
  DrawState& state = work.state;
  static constexpr float kLargest = 16384;
  const HostTarget& target = *state.reference;
  // The guest's limit times the scale must still fit the host's: a host limit of 32768 gives 16384
  // at scale 2 and 8192 at scale 4. Scales below 1 count as 1, as they need no tighter limit, and
  // the result stays between 1 and 16384.
  const auto largest = [](uint32_t limit, float scale) {
    return static_cast<uint32_t>(std::clamp(static_cast<float>(limit) / std::max(scale, 1.0f), 1.0f, kLargest));
  };
  draw_util::ViewportOptions options;
  options.origin_bottom_left = true;
  options.x_max = largest(device_.max_viewport_width, target.scale.x);
  options.y_max = largest(device_.max_viewport_height, target.scale.y);
  options.allow_reverse_depth = true;
  options.depth_control = state.depth_control;
  options.shader_writes_depth = state.pixel_shader && state.pixel_shader->writes_depth;
  const draw_util::HostViewport guest = state.guest_viewport = draw_util::HostViewportFor(*state_registers_, options);
  if (guest.width == 0 || guest.height == 0) return Step::kSkip;
  const Placement placement = PlacementOf(target, work.draw.camera_is_widened);
  // The offset moves the corner but not the size. With scale 2 and an offset of 640, a guest
  // viewport at x 10 with width 100 lands at 660 with width 200. This may be kept in the state
  // because the widened camera and the target are both part of its key.
  state.viewport = {static_cast<float>(guest.x) * placement.scale.x + placement.x,
                    static_cast<float>(guest.y) * placement.scale.y + placement.y,
                    static_cast<float>(guest.width) * placement.scale.x,
                    static_cast<float>(guest.height) * placement.scale.y,
                    guest.z_min,
                    guest.z_max};
  return Step::kGoOn;
}

bool DrawPath::IsInView(const Work& work) const {
  return work.draw.view.phase != ViewDraw::Phase::kNone && work.draw.HasOutputSize(*work.state.reference);
}

// Moves the draw with the main 3D view.
void DrawPath::PlaceInView(Work& work) {
  DrawState& state = work.state;
  const ViewDraw& view = work.draw.view;
  if (!IsInView(work)) return;
  const bool is_over = view.phase == ViewDraw::Phase::kOver;
  // Reading the constants takes time, so it is left out for draws of which the view wants nothing.
  // NoteMotion relies on this read later, under conditions that are no wider than these.
  if (is_over || view.wants_camera || view.wants_motion || view.wants_vote) {
    vertex_constants_.Read(*state.vertex_shader, registers_);
  }
  const bool is_jittered =
      view_.Place(view, state.key.depth_enable, state.reference->scale, vertex_constants_, work.viewport);
  // From here on just the draws that got the jitter although the view was already over. They are
  // all counted, but logged once for each primitive type.
  if (!is_over || !is_jittered) return;
  ++statistics_.jittered_after_view;
  const auto initiator = registers_.Get<DrawInitiator>();
  if (std::exchange(logged_late_primitives_[initiator.primitive_type()], true)) return;
  rex::log::Info(
      "[velt_renderer] the first draw of primitive {:#x} given the view's jitter after the upscale point (D161): {} "
      "vertices, depth write {}",
      uint32_t{initiator.primitive_type()}, initiator.count(), bool(state.key.depth_write));
}

// The view's solid objects may move by themselves.
void DrawPath::NoteMotion(const Work& work) {
  const DrawState& state = work.state;
  const ViewDraw& view = work.draw.view;
  if (view.phase != ViewDraw::Phase::kOpen || !(view.wants_motion || view.wants_vote) || !state.key.depth_write ||
      !IsInView(work)) {
    return;
  }
  uint32_t vertices = 0;
  ForEachVertexBuffer(*state.vertex_shader, registers_, [&](uint32_t address, uint32_t) {
    // Keeps the first address that isn't zero and passes over the buffers after it.
    if (vertices == 0) vertices = address;
  });
  // Tells one object from another by shader, data and count, but not by its constants, so that an
  // object that moves keeps its identity. The bytes are hashed as they lie: 8 and four times 4
  // make 24, with no padding whose content could change the hash.
  const struct {
    uint64_t shader;
    uint32_t vertices, indices, count, source;
  } identity = {state.vertex_shader->ucode_hash, vertices, registers_[VGT_DMA_BASE], work.primitives.guest_count,
                static_cast<uint32_t>(work.primitives.index_source)};
  motion_draws_.Note({view, XXH3_64bits(&identity, sizeof identity), *state.vertex_shader, state.vertex_modification,
                      state.key, registers_, state.constants, work.viewport, state.scissor, work.host_primitives,
                      work.draw.output_width, work.draw.output_height},
                     vertex_constants_);
}

DrawPath::Step DrawPath::PlaceScissor(Work& work) {
  const HostTarget& target = *work.state.reference;
  draw_util::Scissor scissor = draw_util::ScissorFor(*state_registers_, !work.draw.full_window);
  if (work.draw.full_window) {
    // The top is limited first, so that the subtraction can't wrap around. Top 0 and height 8192
    // on a target 720 high give 720; a top of 900 becomes 720 with height 0, and the draw is
    // skipped below.
    const uint32_t top = std::min(scissor.top, target.guest_height);
    scissor.height = std::min(scissor.top + scissor.height, target.guest_height) - top;
    scissor.top = top;
  }
  if (scissor.width == 0 || scissor.height == 0) return Step::kSkip;
  const Placement placement = PlacementOf(target, work.draw.camera_is_widened);
  // Scales edges and not sizes, so that neighbors still meet after rounding. At scale 1.5 a
  // scissor from 1 to 2 becomes 2 to 3, and the one that starts at 2 starts at 3 as well.
  const auto edge = [](uint32_t guest, float scale, float offset) {
    return static_cast<int32_t>(std::floor(static_cast<float>(guest) * scale + offset + 0.5f));
  };
  work.state.scissor = {edge(scissor.left, placement.scale.x, placement.x),
                        edge(scissor.top, placement.scale.y, placement.y),
                        edge(scissor.left + scissor.width, placement.scale.x, placement.x),
                        edge(scissor.top + scissor.height, placement.scale.y, placement.y)};
  return Step::kGoOn;
}

float DrawPath::LodBiasOf(const Work& work) const {
  const HostTarget& target = *work.state.reference;
  // A target at scale 1 with a render scale of 2 gives log2(1 / 2) = -1, so textures are sampled
  // one level sharper than its own size would ask for. The draw's mip bias is added for targets of
  // the output's size.
  float bias = target.kind == TargetKind::kReduced ? std::log2(target.scale.x / render_scale_.x) : 0;
  if (work.draw.HasOutputSize(target)) bias += work.draw.mip_bias;
  return bias;
}

// False: no binding can be made for them now.
bool DrawPath::ChooseTextures(Work& work) {
  DrawState& state = work.state;
  const DrawTextures::Draw draw = {
      *state.entry, registers_, state.slots, LodBiasOf(work), render_scale_ != Scale{}, device_.frames_recorded};
  // The generation alone tells whether an earlier choice still counts. So it must know of what the game has written by
  // now.
  textures_.ApplyInvalidations();
  texture_bindings_.SyncGeneration();
  work.textures = draw_textures_.Repeat(state.textures, draw);
  if (!work.textures) {
    // To make and load them may begin a new generation. A choice made before that would be outdated at once.
    textures_.RequestTextures(state.slots);
    texture_bindings_.SyncGeneration();
    work.textures = &draw_textures_.Choose(state.textures, draw);
  }
  // Copied even for a repeated choice, because the constants in the state are shared by draws with
  // different textures. WriteConstants uploads them, so this has to come first.
  CopyWords(TextureConstantsIn(state.constants), work.textures->constants.data(), kTextureConstantWords);
  return work.textures->set != nullptr;
}

void DrawPath::BringMemoryOver(const Work& work) {
  // Vertex data that came over with an earlier draw isn't prepared again. Converted indices are a
  // separate matter and are uploaded in either case.
  if (!HasCurrentRanges(work.draw)) {
    ForEachVertexBuffer(*work.state.vertex_shader, registers_,
                        [this](uint32_t address, uint32_t size) { memory_.PrepareRange(address, size); });
  }
  statistics_.index_uploads += primitives_.UploadConverted();
}

void DrawPath::WriteConstants(const Work& work) {
  const DrawState& state = work.state;
  context_.WriteBuffer(system_constants_, &state.constants, sizeof state.constants);
  for (const PipelineCache::StageBindings& stage : state.entry->stages) {
    if (!stage.shader) continue;
    constexpr uint32_t kConstantSize = 16;
    // Sixteen bytes for each constant that the shader uses: ten of them take 160 bytes. With none
    // there is nothing to write, and the buffer is left alone.
    const uint32_t size = stage.shader->float_constant_count * kConstantSize;
    if (size == 0) continue;
    context_.WriteBuffer(stage.float_constants, size, [&](void* values) {
      float_constants_.Write(static_cast<float*>(values), *stage.shader, registers_, texture_bindings_);
    });
  }
  const uint32_t* bool_loop = &registers_[SHADER_CONSTANT_BOOL_000_031];
  const uint64_t frame = device_.frames_recorded;
  // Written when they differ from the last ones and at the first draw of a frame, even if they are
  // the same then. The copy is renewed together with the frame number, so that the comparison is
  // with what was really written.
  if (bool_loop_frame_ != frame || !EqualWords(last_bool_loop_.data(), bool_loop, last_bool_loop_.size())) {
    bool_loop_frame_ = frame;
    std::copy_n(bool_loop, last_bool_loop_.size(), last_bool_loop_.begin());
    context_.WriteBuffer(bool_loop_constants_, bool_loop, sizeof last_bool_loop_);
  }
  constexpr uint32_t kFetchSize = 768;
  context_.WriteBuffer(fetch_constants_, &registers_[SHADER_CONSTANT_FETCH_00_0], kFetchSize);
}

// With the draw's constants.
IPipelineState* DrawPath::PipelineOf(const Work& work) {
  const DrawState& state = work.state;
  DrawTextures::Choice& textures = *work.textures;
  // The variant was made for certain flags, so it counts only while the flags are the same. A
  // search that found none leaves null here, and the next draw searches again.
  if (textures.variant && textures.variant_flags == state.constants.flags) {
    specialized_pipelines_.counts.requests += 1;  // answered before
  } else {
    // Specialization concerns the pixel shader; without one the general pipeline is the answer. It
    // also stands in below, as long as there is no variant.
    if (!state.pixel_shader) return state.entry->pipeline;
    const uint32_t pixel_slots = state.entry->stages[PipelineCache::kPixel].texture_slots;
    textures.variant =
        specialized_pipelines_.Find({*state.entry, state.key, state.pixel_modification, pixel_slots, state.constants});
    textures.variant_flags = state.constants.flags;
    if (!textures.variant) return state.entry->pipeline;
  }
  specialized_pipelines_.counts.draws += 1;
  return textures.variant->pipeline;
}

void DrawPath::Record(Work& work) {
  const DrawState& state = work.state;
  context_.SetTargets(state.targets);
  context_.SetPipeline(PipelineOf(work));
  statistics_.commits += context_.CommitBindings(*work.textures->set, work.textures->is_rewritten);
  context_.SetViewport(work.viewport);
  context_.SetScissor(state.scissor);
  // The reference value and the blend factors are set on the context and aren't part of the
  // pipeline, so they come from the game's registers at each draw.
  if (state.key.stencil_enable) {
    context_.SetStencilReference(StencilValuesFor(registers_, state.polygonal, state.depth_control).reference());
  }
  context_.SetBlendFactors({registers_.Float(RB_BLEND_RED), registers_.Float(RB_BLEND_GREEN),
                            registers_.Float(RB_BLEND_BLUE), registers_.Float(RB_BLEND_ALPHA)});
  FindIndices(work);
  context_.Draw(work.host_primitives);
  // Last, as it hands on the primitives that FindIndices has just filled in.
  NoteMotion(work);
}

void DrawPath::FindIndices(Work& work) const {
  const PrimitiveProcessor::ProcessOutput& primitives = work.primitives;
  ContextState::Primitives& host = work.host_primitives;
  host.index_type = primitives.index_32bit ? VT_UINT32 : VT_UINT16;
  host.count = primitives.host_count;
  // Indices that need no conversion are read from the buffer that mirrors guest memory, where the
  // guest's address serves as the offset. The others come from the buffer that the processor names
  // for them.
  if (primitives.index_source == IndexSource::kGuestDma) {
    host.indices = memory_.buffer().buffer();
    host.offset = primitives.guest_index_base;
  } else {
    const Primitives::IndexBuffer indices = primitives_.BufferOf(primitives);
    host.indices = indices.buffer;
    host.offset = indices.offset;
  }
}

}  // namespace velt_renderer
