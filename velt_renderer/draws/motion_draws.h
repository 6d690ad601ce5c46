// Draws what moves by itself in the main 3D view a second time, to tell a temporal upscaler by how much each of its
// pixels has moved.
//
//   motion.Note(draw, constants);               // for each of the view's draws, once it is recorded
//   const auto camera = motion.TakeCameraVote();  // at the view's end
//   motion.Replay(motion_vectors, depth);       // over the camera's motion
//   motion.EndFrame(...);
//
// The renderer's thread.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "graphics/spirv/system_constants.h"
#include "velt_renderer/draws/context_state.h"
#include "velt_renderer/memory/guest_memory.h"
#include "velt_renderer/motion/camera_vote.h"
#include "velt_renderer/motion/object_motion.h"
#include "velt_renderer/motion/vertex_constants.h"
#include "velt_renderer/motion/view_draw.h"
#include "velt_renderer/pipelines/pipeline_cache.h"
#include "velt_renderer/pipelines/shader_cache.h"

namespace velt_renderer {

class MotionDraws {
 public:
  struct Constants {  // that all pipelines of the game share
    Diligent::IBuffer *system, *bool_loop, *fetch, *motion;
  };
  // As the draw path has recorded it.
  struct Draw {
    const ViewDraw& view;
    uint64_t object;  // the same in each frame
    PipelineCache::Shader& vertex_shader;
    uint64_t vertex_modification;
    const PipelineKey& key;
    const rex::graphics::GuestRegisters& registers;
    const rex::graphics::SystemConstantBlock& system_constants;
    Diligent::Viewport viewport;
    Diligent::Rect scissor;
    ContextState::Primitives primitives;
    uint32_t output_width, output_height;  // the game's
  };
  struct Counts {
    ObjectMotion::Counts objects;
    uint32_t replayed = 0;
    uint32_t most_replayed = 0;  // in a view
    uint32_t left_to_camera = 0;
    void Add(const Counts& later);
  };

  MotionDraws(ShaderCache& shaders, PipelineCache& pipelines, GuestMemory& memory, ContextState& context)
      : shaders_(shaders), pipelines_(pipelines), memory_(memory), context_(context) {}
  void Initialize(Diligent::IRenderDevice* device, const Constants& constants);

  void Note(const Draw& draw, const VertexConstants& constants);
  // How the camera moved, as the draws since the last time tell it.
  CameraVote::Result TakeCameraVote();
  uint32_t Replay(Diligent::ITextureView* motion, Diligent::ITextureView* depth, uint64_t frame);
  void EndFrame(bool view_goes_on);  // into the next frame
  Counts TakeCounts();
  uint32_t TakeNewPipelines() { return std::exchange(new_pipelines_, 0); }

 private:
  struct Kept {
    PipelineCache::Entry* entry;
    size_t data;  // where its constants begin
    uint32_t constant_count;
    Diligent::Viewport viewport;
    Diligent::Rect scissor;
    ContextState::Primitives primitives;
    std::optional<Matrix4> camera;  // that would move it so; none: it moves in itself as well
    uint32_t output_width, output_height;
  };
  void Keep(const Draw& draw, const VertexConstants& constants, const VertexConstants::Constant* before,
            const std::optional<Matrix4>& camera);
  PipelineCache::Entry* FindPipeline(const Draw& draw);
  Diligent::IShader* PixelShader();
  void RecordKept(const Kept& kept, uint64_t frame);

  ShaderCache& shaders_;
  PipelineCache& pipelines_;
  GuestMemory& memory_;
  ContextState& context_;
  Diligent::RefPtr<Diligent::IRenderDevice> device_;
  Constants constants_{};
  Diligent::RefPtr<Diligent::IShader> pixel_shader_;
  bool has_failed_ = false;
  uint32_t new_pipelines_ = 0;

  ObjectMotion objects_;
  CameraVote vote_;
  CameraVote::Result camera_;  // of the view that ended last
  std::vector<Kept> kept_;
  std::vector<uint8_t> data_;  // of the kept draws
  Counts counts_;
};

}  // namespace velt_renderer
