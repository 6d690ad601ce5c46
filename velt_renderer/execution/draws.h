// Executes the game's draws through the draw path, which the first of them sets up.
#pragma once

#include <memory>
#include <vector>

#include "velt_renderer/capture/command.h"
#include "velt_renderer/draws/draw_path.h"

namespace velt_renderer::renderer {

struct RendererObjects;

class DrawExecution {
 public:
  explicit DrawExecution(RendererObjects& renderer) : renderer_(renderer) {}

  // Before the first draw, which else does it and takes the time of several pictures.
  [[gnu::noinline]] void SetUp();
  void Execute(const Command& command);
  void BeforeCommand();  // any kind of them
  void EndFrame();
  void Stop();  // before guest memory goes: nothing is drawn afterwards

  DrawPath* path() const { return path_.get(); }  // null before the first draw, and when nothing can be drawn
  // Something else than a draw was recorded, or says what surfaces mean.
  void ForgetBoundState() {
    has_targets_ = false;
    if (path_) path_->ForgetBoundState();
  }
  // Some are gone, and others may come to lie in their place.
  void ForgetTargets() {
    has_targets_ = false;
    if (path_) path_->ForgetTargets();
  }

 private:
  // The draws whose guest memory came over with that of a draw before them.
  struct Batch {
    uint64_t begin = 0;
    uint64_t end = 0;              // both by the ring's count
    std::vector<bool> is_covered;  // by command
    bool Covers(uint64_t command) const {
      return command >= begin && command < end && is_covered[static_cast<size_t>(command - begin)];
    }
  };

  std::filesystem::path StorageBase() const;
  bool HasTargetsOf(const Command& command) const;
  [[gnu::noinline]] void FindTargets(const Command& command);
  [[gnu::noinline]] void NoteTargets();
  const HostTarget* MainTarget() const;
  void TimePass(const Command& command);
  [[gnu::noinline]] void NoteReadResolve();
  void UploadAhead();

  RendererObjects& renderer_;
  std::unique_ptr<DrawPath> path_;
  bool has_failed_ = false;
  GuestDraw draw_;  // the last one
  std::vector<GuestDraw::Copy> copies_;
  bool has_targets_ = false;  // those of the last draw still stand for these surfaces:
  std::array<GuestSurface, 5> surfaces_;
  bool targets_are_in_view_ = false;
  uint32_t read_resolve_ = 0;  // address of the depth that it read as colours; 0: none

  int32_t upload_ahead_limit_ = 0;  // draws; follows the flag from frame to frame
  Batch batch_;
  DrawPath::Ranges ranges_;                                         // of the batch that is being made
  std::unique_ptr<rex::graphics::GuestRegisters> ahead_registers_;  // as a draw ahead will find them
};

}  // namespace velt_renderer::renderer
