// Watches the game's Direct3D calls: counts them by frame, and on request writes whole frames into the log, a line for
// each call with its arguments and what they point at. It never changes what it looks at.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include "velt_renderer/call_table.h"
#include "velt_renderer/velt_renderer.h"

namespace velt_renderer {

class CallTrace {
 public:
  explicit CallTrace(const Profile& profile) : profile_(profile) {}  // which outlives the trace

  void RequestDump() { dump_requested_ = true; }  // of the next frame; any thread

  // Around every call, on the thread that makes it. `other_thread`: not the one that presents.
  void BeforeCall(uint8_t id, const PPCContext& context, uint8_t* base, bool nested, bool other_thread);
  void AfterCall(uint8_t id, const PPCContext& context, uint8_t* base);
  void OnFrameEnd(uint32_t frame);

 private:
  struct Call {  // as it began
    std::array<uint32_t, 8> arguments;
    double z;
    uint32_t write_pointer;  // of the command buffer; 0: not looked at
    uint32_t return_address, outer_return_address;
    bool other_thread;
    std::string state;  // of the device, for draws
  };
  enum Origin { kEngine, kInternal, kOtherThreads, kOrigins };

  static std::vector<Call>& OpenCalls();  // of this thread
  std::string DescribeState(uint32_t device, uint8_t* base) const;
  std::string DescribeArguments(uint8_t id, const Call& call) const;
  std::string DescribeTargets(uint8_t id, const Call& call, uint8_t* base) const;
  std::string DescribeSurface(uint32_t surface, uint8_t* base) const;
  std::string DescribeTexture(uint32_t texture, uint8_t* base) const;
  std::string DescribeBuffer(uint32_t buffer, uint8_t* base) const;
  void LogCounts(uint32_t frame);
  void LogDumpedFrame(uint32_t frame);
  void StartDump(uint32_t frame);

  const Profile& profile_;
  std::atomic<uint32_t> counts_[kOrigins][kCallTable.size()] = {};
  std::atomic<uint32_t> device_{0};  // of the last call that named one
  std::atomic<bool> device_changed_{false};
  std::atomic<bool> dump_requested_{false};
  std::atomic<int32_t> frames_to_dump_{0};

  std::mutex mutex_;  // guards the two below
  std::vector<std::string> lines_;
  uint32_t next_line_ = 0;  // within the dump
};

}  // namespace velt_renderer
