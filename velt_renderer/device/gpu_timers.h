// GPU time, measured without waiting for the GPU: of whole frames, and of each kind of pass in them. Both are read when
// their queries' turn comes again. The frames' timer belongs to the thread that presents, that of the passes to the one
// that executes commands.
#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "graphics_kit/render_device.h"
#include "velt_renderer/device/record_queue.h"

namespace velt_renderer {

// From one present to the next.
class FrameTimer {
 public:
  struct Report {
    double sum_ms = 0;
    double longest_ms = 0;
    uint64_t frames = 0;
    uint64_t late = 0;  // the GPU was not done with them when their turn came
  };

  void Initialize(Diligent::IRenderDevice* device);  // off when the device has no such queries
  void BeforePresent(Diligent::IDeviceContext* context);
  void AfterPresent(Diligent::IDeviceContext* context);
  Report TakeReport();  // any thread
  double smoothed_ms() const;

 private:
  static constexpr size_t kQueries = 32;
  struct Slot {
    Diligent::RefPtr<Diligent::IQuery> query;
    bool ended = false;
  };
  void Read(Slot& slot);

  std::vector<Slot> slots_;  // empty: off
  size_t current_ = 0;
  bool open_ = false;

  mutable std::mutex mutex_;  // guards what follows
  Report report_;
  double smoothed_ms_ = 0;
};

enum class PassKind : uint32_t {
  kFrameStart = 0,
  kDraws = 1,
  kClears = 2,
  kResolve = 3,
  kAntialiasing = 4,
  kUpscaler = 5,
  kUploads = 6,
  kPresent = 7,
  kMotionDraws = 8,
  kAmbientOcclusion = 9,
};

enum PassFlags : uint32_t {
  kPassDepth = 1,
  kPassReduced = 2,
  kPassShadow = 4,
  kPassNative = 8,
  kPassRects = 16,
  kPassInView = 32,
  kPassAfterView = 64,
};

// By kind of pass, between timestamps at each change of the kind.
class PassTimer {
 public:
  struct Pass {
    std::string name;
    double ms = 0;
    uint64_t count = 0;
    uint64_t draws = 0;
  };
  struct FrameKind {
    uint64_t frames = 0;
    double gpu_ms = 0;
    double longest_gpu_ms = 0;
    double cpu_ms = 0;
    uint64_t spacings = 0;
    double spacing_ms = 0;  // from one present command to the next
    uint64_t intervals = 0;
    double interval_ms = 0;  // on the GPU, from the frame's end to the next one's
    double interval_ms_squared = 0;
  };
  struct Report {
    std::vector<Pass> passes;
    std::array<FrameKind, 2> frame_kinds;  // without the upscaler, and with it
    uint64_t frames = 0;
    uint64_t late = 0;
    uint64_t overflowed = 0;
  };

  // Does nothing, and stays off, unless the flag asks for it.
  void Initialize(Diligent::IRenderDevice* device);
  bool on() const { return !slots_.empty(); }

  uint32_t NamePass(PassKind kind, uint32_t width = 0, uint32_t height = 0, uint32_t flags = 0,
                    uint64_t pixel_shader_hash = 0, Diligent::TEXTURE_FORMAT format = Diligent::TEX_FORMAT_UNKNOWN);
  // What is recorded from now on belongs to this pass.
  void SwitchTo(uint32_t pass, RecordQueue& queue);
  void CountDraw();  // in the current pass

  void MarkUpscaled();  // the upscaler ran in this frame
  // Before and after the present. The renderer's processor time for the frame, and the time since the last present
  // command, 0 when not known.
  void CloseFrame(Diligent::IDeviceContext* context, double cpu_ms, double spacing_ms);
  void StartFrame(Diligent::IDeviceContext* context);
  Report TakeReport();

  // While it lives, work counts as this kind of pass.
  class Scope {
   public:
    Scope(PassTimer& timer, PassKind kind, RecordQueue& queue);
    ~Scope();
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

   private:
    PassTimer& timer_;
    RecordQueue& queue_;
    const uint32_t before_;
  };

 private:
  static constexpr uint32_t kTimestamps = 384;
  struct Key {
    uint64_t form;
    uint64_t shader;
    auto operator<=>(const Key&) const = default;
  };
  struct Slot {
    std::vector<Diligent::RefPtr<Diligent::IQuery>> timestamps;
    std::vector<uint32_t> passes;  // the pass that ended at each
    uint32_t count = 0;
    bool overflowed = false;
    bool upscaled = false;
    double cpu_ms = 0;
    double spacing_ms = 0;
  };
  void Write(Diligent::IDeviceContext* context, uint32_t most);
  void Read(Slot& slot);

  std::vector<Slot> slots_;  // empty: off
  size_t slot_ = 0;
  uint32_t pass_ = 0;
  std::map<Key, uint32_t> ids_;
  Report report_;              // the passes by their ids
  uint64_t last_counter_ = 0;  // the last timestamp of the frame read last; 0: not known
  size_t last_kind_ = 0;
};

}  // namespace velt_renderer
