// Turns the game's draws into draws on the host.
//
//   DrawPath draws(device, registers, memory, resolved_textures, render_scale);
//   if (!draws.Initialize(storage_base)) ...  // nothing can be drawn
//   draws.Draw(draw);                         // for each, with the registers as the draw found them
//   draws.EndFrame();
//
// The renderer's thread. What a draw needs of the device context is recorded: nothing here waits for the GPU.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "graphics/rasterizer/draw_util.h"
#include "velt_renderer/device/device.h"
#include "velt_renderer/draws/context_state.h"
#include "velt_renderer/draws/draw_state.h"
#include "velt_renderer/draws/draw_statistics.h"
#include "velt_renderer/draws/draw_textures.h"
#include "velt_renderer/draws/fixed_state.h"
#include "velt_renderer/draws/float_constants.h"
#include "velt_renderer/draws/guest_draw.h"
#include "velt_renderer/draws/motion_draws.h"
#include "velt_renderer/draws/system_constants.h"
#include "velt_renderer/memory/primitives.h"
#include "velt_renderer/motion/view_placement.h"
#include "velt_renderer/pipelines/shader_lookup.h"
#include "velt_renderer/pipelines/specialized_pipelines.h"
#include "velt_renderer/pipelines/stored_pipelines.h"

namespace velt_renderer {

class DrawPath {
 public:
  DrawPath(Device& device, const rex::graphics::GuestRegisters& registers, rex::memory::Memory& memory,
           ResolvedTextures& resolved_textures, Scale render_scale);
  ~DrawPath();
  DrawPath(const DrawPath&) = delete;

  // Earlier runs' pipelines are read from files named after the base; an empty one: from none. False: the log says why.
  bool Initialize(const std::filesystem::path& storage_base);
  void SetProfile(const Profile& profile);

  bool Draw(const GuestDraw& draw);               // true when something was drawn
  void PrepareWhileIdle();                        // before the game's first command
  void EndFrame(bool view_goes_on);               // the main 3D view, into the next frame
  void ForgetBoundState() { context_.Forget(); }  // others have used the device context
  void ForgetTargets() { states_.Forget(); }      // some are gone

  // The main 3D view: with the registers of a draw that may be its first, before the draw's targets are chosen.
  ViewSign LookForView(const ShaderProgram* vertex_program);
  void BeginView();  // with the draw that was looked at last
  const ViewPlacement& view() const { return view_; }
  CameraVote::Result TakeCameraVote() { return motion_draws_.TakeCameraVote(); }
  void ReplayMotionDraws(Diligent::ITextureView* motion, Diligent::ITextureView* depth);

  // Called within a draw that had to bring guest memory over: the draws behind it may bring theirs as well.
  std::function<void()> upload_ahead;
  // Adds the guest memory that the draw will read. False: not known.
  using Ranges = std::vector<rex::graphics::SharedMemory::ByteRange>;
  bool CollectGuestRanges(const ShaderProgram* vertex_program, const rex::graphics::GuestRegisters& registers,
                          Ranges& ranges);
  void PrepareGuestRanges(const Ranges& ranges, uint32_t draw_count);
  void EndUploadAhead() { batch_.reset(); }

  DrawStatistics TakeFrameStatistics();
  GuestMemory::MirrorStatistics TakeMirrorStatistics() { return memory_.TakeMirrorStatistics(); }
  uint32_t TakePackedResolveRead() { return texture_bindings_.TakePackedRead(); }
  const ShaderCache& shaders() const { return shaders_; }
  const PipelineCache& pipelines() const { return pipelines_; }
  const GuestTextures& textures() const { return textures_; }

 private:
  // A draw on its way through the steps.
  struct Work {
    Work(const GuestDraw& guest_draw, DrawState& draw_state) : draw(guest_draw), state(draw_state) {}

    const GuestDraw& draw;
    DrawState& state;
    rex::graphics::PrimitiveProcessor::ProcessOutput primitives;
    Diligent::Viewport viewport;  // where the view has moved it
    DrawTextures::Choice* textures = nullptr;
    ContextState::Primitives host_primitives;

    // While the state is made.
    uint32_t interpolators = 0;
    uint32_t generated_slot = 0xFFFFFFFF;  // of the pixel shader
    bool pending = false;                  // a translation is
    bool has_depth = false;
  };
  // What a step says of the draw: on with it, or why it ends here.
  enum class Step : uint8_t { kGoOn, kSkip, kRefuse };

  Step DrawInternal(const GuestDraw& draw);
  [[gnu::noinline]] Step MakeState(Work& work);
  Step FillState(Work& work);
  Step FindShaders(Work& work);
  Step FindPixelShader(Work& work);
  Step ProcessPrimitives(Work& work);
  Step ChooseTopology(Work& work);
  [[gnu::noinline]] void LogDraw(const Work& work);
  Step FindHostShaders(Work& work);
  Step ChooseTargets(Work& work);
  Step FindPipeline(Work& work);
  Step WaitForPipeline(Work& work);
  Step PlaceViewport(Work& work);
  bool IsInView(const Work& work) const;
  void PlaceInView(Work& work);
  Step PlaceScissor(Work& work);
  float LodBiasOf(const Work& work) const;
  bool ChooseTextures(Work& work);
  void BringMemoryOver(const Work& work);
  void WriteConstants(const Work& work);
  Diligent::IPipelineState* PipelineOf(const Work& work);
  void Record(Work& work);
  void FindIndices(Work& work) const;
  void NoteMotion(const Work& work);
  void ReleaseIdleBindings();

  Device& device_;
  RecordQueue& queue_;
  const rex::graphics::GuestRegisters& registers_;
  ResolvedTextures& resolved_textures_;
  const Scale render_scale_;

  GuestMemory memory_;
  Primitives primitives_;
  GuestTextures textures_;
  TextureBindings texture_bindings_;
  ShaderCache shaders_;
  PipelineCache pipelines_;
  std::optional<StoredPipelines> stored_pipelines_;  // absent without a folder for them
  ShaderLookup shader_lookup_;
  SpecializedPipelines specialized_pipelines_;
  DrawTextures draw_textures_;
  FloatConstants float_constants_;
  ContextState context_;
  MotionDraws motion_draws_;
  ViewPlacement view_;
  VertexConstants vertex_constants_;  // of the draw, when the view wants them
  std::optional<Matrix4> looked_at_;  // the projection of the draw that was looked at last
  std::optional<GuestMemory::Batch> batch_;

  FixedStateSupport support_;
  rex::graphics::SurfaceInfo game_surface_info_;  // as the draw found it
  enum class CoverageChoice : uint8_t { kAuto, kBlend, kDither } coverage_ = CoverageChoice::kAuto;

  Diligent::RefPtr<Diligent::IBuffer> system_constants_;
  Diligent::RefPtr<Diligent::IBuffer> bool_loop_constants_;
  Diligent::RefPtr<Diligent::IBuffer> fetch_constants_;
  Diligent::RefPtr<Diligent::IBuffer> motion_constants_;
  std::array<uint32_t, 40> last_bool_loop_{};
  uint64_t bool_loop_frame_ = ~uint64_t{0};

  DrawStates states_;
  const std::unique_ptr<rex::graphics::GuestRegisters> state_registers_;  // that the steps of a state read
  DrawStatistics statistics_;
  int32_t logged_draws_ = 0;
  bool has_told_dropped_bindings_ = false;
  uint64_t released_at_ = 0;          // the frame in which idle bindings last let go of their textures
  PipelineCache::Released released_;  // not told yet
  std::array<bool, 64> logged_late_primitives_{};
};

}  // namespace velt_renderer
