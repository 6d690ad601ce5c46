// What the host makes of a draw's state: of the registers, the shaders and the targets, up to the pipeline.
//
// A game's draws come with the same few hundred states again and again: each is worked out once.
//
//   DrawState& state = states.Find(source);
//   if (!state.is_complete) ...  // fill it; it counts once it is complete
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <unordered_map>

#include "graphics/rasterizer/draw_util.h"
#include "graphics/registers/guest_registers.h"
#include "graphics/spirv/system_constants.h"
#include "velt_renderer/draws/context_state.h"
#include "velt_renderer/draws/draw_textures.h"
#include "velt_renderer/draws/guest_draw.h"
#include "velt_renderer/draws/system_constants.h"
#include "velt_renderer/pipelines/pipeline_cache.h"

namespace velt_renderer {

struct DrawState {
  bool is_complete = false;

  PipelineCache::Shader* vertex_shader = nullptr;
  PipelineCache::Shader* pixel_shader = nullptr;  // null: none
  bool tessellated = false;
  bool polygonal = false;
  rex::graphics::DepthControl depth_control;
  uint64_t vertex_modification = 0;
  uint64_t pixel_modification = 0;

  ContextState::Targets targets;
  HostTarget* reference = nullptr;  // its scale and size are the draw's
  AlphaToCoverage alpha_to_coverage = AlphaToCoverage::kNone;
  PipelineKey key{};
  PipelineCache::Entry* entry = nullptr;
  uint32_t slots = 0;  // the fetch constants that the shaders sample

  rex::graphics::draw_util::HostViewport guest_viewport{};  // in guest pixels
  Diligent::Viewport viewport;
  Diligent::Rect scissor;

  rex::graphics::SystemConstantBlock constants{};  // as the last draw with this state left them
  DrawTextures::Choices textures;
};

class DrawStates {
 public:
  // All that a state is made of. What is read beside it never changes.
  struct Source {
    Source(const GuestDraw& draw, const rex::graphics::GuestRegisters& registers);
    bool operator==(const Source& other) const;
    void CopyTo(rex::graphics::GuestRegisters& target) const;  // without touching others

    alignas(16) std::array<uint32_t, 64> registers;  // as they lie, four by four; zero where one isn't read
    std::array<const void*, 7> objects;
    uint32_t primitive;
    uint32_t generation;  // of the flags
    uint32_t is_full_window : 1;
    uint32_t camera_is_widened : 1;
    uint32_t unused : 30;
    uint32_t unused_end[3];
  };

  // For whoever fills states: to be read in place of the game's, after Source::CopyTo. The others hold nonsense, so
  // that a step which needs more than the source has goes wrong at once, and not only where an earlier draw's state
  // returns.
  static std::unique_ptr<rex::graphics::GuestRegisters> MakeRegisters();

  DrawState& Find(const Source& source);
  // When a target is gone, so that no state points to it; and now and then, since most states don't come again.
  void Forget();

 private:
  struct Hash {
    size_t operator()(const Source& source) const;
  };
  struct Known {
    DrawState state;
    std::pair<const Source, Known>* next = nullptr;  // the state that followed the last time
  };
  using States = std::unordered_map<Source, Known, Hash>;

  States states_;
  States::value_type* last_ = nullptr;
};

}  // namespace velt_renderer
