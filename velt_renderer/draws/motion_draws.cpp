/*
 * Finds the draws of a view whose vertex constants differ from those noted before, and draws them
 * again into a motion target. Note compares and votes on the camera's motion, and Keep copies all
 * constants of a chosen draw into data_, since the registers change before the replay.
 * TakeCameraVote must come before Replay, which tests the kept draws against the vote's result.
 * EndFrame drops whatever has not been replayed.
 */
#include "velt_renderer/draws/motion_draws.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "rex/logging.h"
#include "velt_renderer/device/glsl.h"

namespace velt_renderer {

using namespace Diligent;
using namespace rex::graphics;

namespace {

constexpr double kStill = 0.1;  // pixels of the game's picture
constexpr uint32_t kConstantSize = sizeof(VertexConstants::Constant);
constexpr uint32_t kBoolLoopSize = 160, kFetchSize = 768;

// From where a point is to where it was, in pixels.
constexpr std::string_view kPixelShader = R"(#version 450
layout(set = 0, binding = 0, std140) uniform XeMotionConstants { vec4 ndc_to_pixels; };
layout(location = 30) in vec4 previous_position;
layout(location = 31) in vec4 current_position;
layout(location = 0) out vec2 out_motion;
void main() {
  vec2 previous = previous_position.xy / previous_position.w, current = current_position.xy / current_position.w;
  out_motion = (previous - current) * ndc_to_pixels.xy;
}
)";

}  // namespace

// Sums the counts, but most_replayed is a maximum: views with 5 and 3 replayed draws give 8
// replayed and 5 at most.
void MotionDraws::Counts::Add(const Counts& later) {
  objects.matched += later.objects.matched;
  objects.found += later.objects.found;
  replayed += later.replayed;
  most_replayed = std::max(most_replayed, later.most_replayed);
  left_to_camera += later.left_to_camera;
}

void MotionDraws::Initialize(IRenderDevice* device, const Constants& constants) {
  device_ = device;
  constants_ = constants;
}

void MotionDraws::Note(const Draw& draw, const VertexConstants& constants) {
  if (constants.values.empty()) return;
  const VertexConstants::Constant* const now = constants.values.data();
  const VertexConstants::Constant* before = nullptr;
  // Recorded before any test of the view's wishes, so that a draw that isn't kept can still be
  // compared later.
  const bool has_changed =
      objects_.Record(draw.object, now, constants.registers.data(), constants.count(), &before) != nullptr;
  // Without earlier constants there is nothing to measure a motion against.
  if (!before) return;

  std::optional<Matrix4> camera;
  const std::optional<ProjectionPlace> place = draw.view.wants_vote ? constants.FindProjection() : std::nullopt;
  if (place) {
    const Matrix4* const voted =
        vote_.Vote(VertexConstants::ReadMatrix(now, *place), VertexConstants::ReadMatrix(before, *place));
    if (voted) camera = *voted;
  }
  // What has kept its matrix while the camera moved has moved with the camera.
  if (!draw.view.wants_motion || !(has_changed || camera) || !draw.vertex_shader.texture_binding_words.empty()) return;
  // A figure whose bones move is no part of the scenery, though its place is.
  if (camera && !objects_.SameConstants(now, before, place->position, place->position + 4)) camera.reset();
  // The vote is still running here, so its winner counts only when it is clear already. What slips
  // through is tested again in Replay, against the final result.
  const CameraVote::Result winner = camera ? vote_.Winner() : CameraVote::Result();
  if (winner.IsClear() && MotionWithin(*camera, winner.matrix, draw.output_width, draw.output_height, kStill)) {
    ++counts_.left_to_camera;
    return;
  }
  Keep(draw, constants, before, camera);
}

void MotionDraws::Keep(const Draw& draw, const VertexConstants& constants, const VertexConstants::Constant* before,
                       const std::optional<Matrix4>& camera) {
  // Without a pipeline the draw is left out of this replay, and its pixels keep the motion that
  // the target already holds.
  PipelineCache::Entry* const entry = FindPipeline(draw);
  if (!entry) return;
  // The offset is taken before the constants are added. It is an offset and no pointer, because
  // data_ may move as it grows.
  kept_.push_back({entry, data_.size(), constants.count(), draw.viewport, draw.scissor, draw.primitives, camera,
                   draw.output_width, draw.output_height});
  const auto add = [this](const void* data, size_t size) {
    const auto* const bytes = static_cast<const uint8_t*>(data);
    data_.insert(data_.end(), bytes, bytes + size);
  };
  // RecordKept reads these five blocks back without any marks between them, so order and sizes
  // must be the same there. With n constants, the previous ones begin at n * kConstantSize and the
  // system constants at twice that.
  add(constants.values.data(), constants.count() * kConstantSize);
  add(before, constants.count() * kConstantSize);
  add(&draw.system_constants, sizeof draw.system_constants);
  add(&draw.registers[SHADER_CONSTANT_BOOL_000_031], kBoolLoopSize);
  add(&draw.registers[SHADER_CONSTANT_FETCH_00_0], kFetchSize);
}

// Made at the first need. A failure is remembered, so it is logged once, and from then on
// FindPipeline gives null and no draw is kept.
IShader* MotionDraws::PixelShader() {
  if (pixel_shader_ || has_failed_) return pixel_shader_;
  pixel_shader_ = MakeShader(device_, SHADER_TYPE_PIXEL, kPixelShader, "VeltRenderer motion PS");
  if (!pixel_shader_) {
    has_failed_ = true;
    rex::log::Error("[velt_renderer] object motion: the motion pixel shader could not be created");
  }
  return pixel_shader_;
}

// Null while there is none yet.
PipelineCache::Entry* MotionDraws::FindPipeline(const Draw& draw) {
  IShader* const pixel_shader = PixelShader();
  bool pending;
  IShader* const vertex_shader =
      pixel_shader ? shaders_.RequestMotionShader(draw.vertex_shader, draw.vertex_modification, pending) : nullptr;
  if (!vertex_shader) return nullptr;
  // Starts from the draw's own key, so that whatever isn't replaced below stays as the game had
  // it.
  PipelineKey key = draw.key;
  key.vertex_shader = vertex_shader;
  key.pixel_shader = pixel_shader;
  // The game's colour formats and blending go, so that draws that differ in nothing else share one
  // motion pipeline.
  std::ranges::fill(key.rtv_formats, uint16_t{0});
  key.rtv_formats[0] = TEX_FORMAT_RG16_FLOAT;
  key.render_target_count = 1;
  // Only where the object can be seen.
  key.depth_write = false;
  // The replay gets the same vertex constants and viewport as the draw, so its depth meets the
  // value that the draw left. Pixels that something nearer has covered fail the test.
  key.depth_func = COMPARISON_FUNC_EQUAL;
  key.stencil_enable = key.stencil_read_mask = key.stencil_write_mask = 0;
  key.stencil_front = key.stencil_back = {};
  std::ranges::fill(key.blend, PipelineKey::Blend{});
  key.blend[0].write_mask = COLOR_MASK_RED | COLOR_MASK_GREEN;
  bool created;
  PipelineCache::Entry* const entry =
      pipelines_.Get(key, &draw.vertex_shader, nullptr, &created, PipelineCache::Kind::kMotion);
  new_pipelines_ += created;
  return entry && pipelines_.Ready(*entry) ? entry : nullptr;
}

CameraVote::Result MotionDraws::TakeCameraVote() {
  // Kept for Replay, as the vote is cleared for the next view.
  camera_ = vote_.Winner();
  vote_.Clear();
  return camera_;
}

uint32_t MotionDraws::Replay(ITextureView* motion, ITextureView* depth, uint64_t frame) {
  // With a target missing, the kept draws stay until EndFrame drops them.
  if (!motion || !depth || kept_.empty()) return 0;
  context_.Forget();
  // The replayed vertex shaders read guest memory again.
  memory_.TransitionForDraws();
  context_.SetTargets({{motion}, 1, depth});
  uint32_t replayed = 0;
  for (const Kept& kept : kept_) {
    // Now all draws of the view have voted. An object that the camera's matrix would move to
    // within kStill of the same place already has its motion from the camera. With no votes there
    // is no matrix to trust, and the object is drawn.
    if (kept.camera && camera_.votes != 0 &&
        MotionWithin(*kept.camera, camera_.matrix, kept.output_width, kept.output_height, kStill)) {
      ++counts_.left_to_camera;
      continue;
    }
    RecordKept(kept, frame);
    ++replayed;
  }
  context_.Forget();
  kept_.clear();
  data_.clear();
  counts_.replayed += replayed;
  counts_.most_replayed = std::max(counts_.most_replayed, replayed);
  return replayed;
}

void MotionDraws::RecordKept(const Kept& kept, uint64_t frame) {
  PipelineCache::Entry& entry = *kept.entry;
  const uint8_t* data = &data_[kept.data];
  const auto write = [&](IBuffer* buffer, uint32_t size) {
    // Hands over the current block and steps to the next one, so the order of the writes below is
    // the order in Keep.
    context_.WriteBuffer(buffer, std::exchange(data, data + size), size);
  };
  write(entry.stages[PipelineCache::kVertex].float_constants, kept.constant_count * kConstantSize);
  write(entry.float_constants_previous, kept.constant_count * kConstantSize);
  write(constants_.system, sizeof(SystemConstantBlock));
  write(constants_.bool_loop, kBoolLoopSize);
  write(constants_.fetch, kFetchSize);
  // NDC run from -1 to 1, two units over the whole viewport, hence the halves. At 1280 by 720 this
  // is (640, -360): a point that went from x 0.1 to 0.2 gets -64 pixels, the way back to where it
  // was. The minus turns y over.
  const float ndc_to_pixels[4] = {kept.viewport.Width / 2, -kept.viewport.Height / 2};
  context_.WriteBuffer(constants_.motion, ndc_to_pixels, sizeof ndc_to_pixels);

  context_.SetPipeline(entry.pipeline);
  bool rewritten;
  PipelineCache::BindingSet* const binding = pipelines_.GetBinding(entry, {}, frame, rewritten);
  context_.CommitBindings(*binding, rewritten);
  context_.SetViewport(kept.viewport);
  context_.SetScissor(kept.scissor);
  context_.Draw(kept.primitives);
}

void MotionDraws::EndFrame(bool view_goes_on) {
  // While the view goes on into the next frame, its objects are not closed off, but draws kept so
  // far are dropped either way.
  if (!view_goes_on) objects_.EndFrame();
  kept_.clear();
  data_.clear();
}

MotionDraws::Counts MotionDraws::TakeCounts() {
  // The object counts gather in objects_ and join the others just before all are handed out and
  // reset.
  counts_.objects = objects_.TakeCounts();
  return std::exchange(counts_, {});
}

}  // namespace velt_renderer
