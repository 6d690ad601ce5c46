// Follows what the game's Direct3D library does to the console GPU, without running the GPU: after each call it reads
// the command packets that the call wrote and the device behind them, and gives what the call did.
//
// One call at a time, on the thread that makes it: TakeCommittedInlineDraw, OnCall, the game's function, EndCall. Calls
// made inside another one get OnCall and EndCall as nested ones.
#pragma once

#include <vector>

#include "velt_renderer/capture/program_cache.h"
#include "velt_renderer/capture/register_recorder.h"

namespace velt_renderer {

class StateTracker {
 public:
  struct Options {
    bool keeps_registers = false;  // registers() is current after every call
    bool keeps_writes = false;     // somebody takes them: see TakeWrites
    bool skips_unchanged_calls = false;
    const uint8_t* physical_memory = nullptr;  // see PacketMemory
  };

  // What a call did. Valid until the next tracked call begins.
  struct Snapshot {
    uint8_t call_id;
    bool draws;
    uint32_t device;
    uint32_t start, end;  // of the call's packets, physical addresses
    const rex::graphics::CallPackets* packets;
  };

  // The profile outlives the tracker.
  StateTracker(const Profile& profile, const Options& options);

  void OnCall(uint8_t id, uint32_t device, uint8_t* base, bool nested);
  const Snapshot* EndCall(uint8_t id, uint8_t* base, bool nested);  // null: nothing to tell

  // A draw whose vertices the game has written behind its begin call. They are complete when the game has moved on.
  const Snapshot* TakeCommittedInlineDraw(uint8_t* base);

  // Setters mostly write no packets. Instead of OnCall and EndCall: the device's write position before the call, then
  // the end, which reads nothing when it hasn't moved. ReadLeanSetterSoFar, when another call is made inside, turns the
  // setter into an ordinary call, to be ended by EndCall.
  uint32_t BeginLeanSetter(uint32_t device, uint8_t* base);
  void ReadLeanSetterSoFar(uint32_t device, uint32_t position);
  const Snapshot* EndLeanSetter(uint8_t id, uint32_t device, uint32_t position, uint8_t* base);

  // What the registers became since the last time.
  void TakeWrites(WriteList& into) {
    into.TakeFrom(recorder_.writes);
    applied_ = 0;
  }
  const rex::graphics::GuestRegisters& registers() const { return registers_; }
  const rex::graphics::PacketMemory& memory() const { return memory_; }
  const ShaderProgram* vertex_program() const { return programs_[0]; }  // null: none loaded yet
  const ShaderProgram* pixel_program() const { return programs_[1]; }

 private:
  struct Call {
    bool is_tracked = false;
    bool switched_segment = false;  // a nested call that moves the device on to other memory
    bool draws = false;
    uint32_t device = 0;
    uint32_t start = 0;
    uint32_t parsed = 0;  // packets up to here have been read
    DirtyConstants dirty;
  };
  struct InlineDraw {
    bool pending = false;
    uint32_t device = 0;
    uint32_t end = 0;  // the write pointer when the draw is complete; 0: not known
    DirtyConstants dirty;
  };

  uint32_t WritePosition(uint32_t device) const;
  DirtyConstants ReadDirtyConstants(uint32_t device) const;
  void ReadBeforeSegmentSwitch();
  const Snapshot* ReadCall(Call& call, uint8_t id);
  void ReadPackets(Call& call, uint32_t end, bool copy_microcode);
  bool FindInlineDrawEnd(const Call& call, uint32_t& position);
  void Capture(const Call& call, uint8_t id, bool draws);
  void LoadPrograms(uint8_t id);

  const Profile::DeviceLayout& layout_;
  const Options options_;
  rex::graphics::PacketMemory memory_;
  RegisterRecorder recorder_;
  ProgramCache program_cache_;
  const ShaderProgram* programs_[2] = {};  // vertex, pixel
  rex::graphics::GuestRegisters registers_;
  size_t applied_ = 0;  // how much of the write list is in the registers

  std::vector<Call> calls_;  // under way, the outermost first
  uint32_t last_device_ = 0;
  InlineDraw inline_draw_;
  rex::graphics::CallPackets packets_;
  Snapshot snapshot_{};
};

}  // namespace velt_renderer
