// The renderer's one Vulkan device, opened through the graphics kit, and the end of each of its frames.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

#include "graphics_kit/vulkan.h"
#include "velt_renderer/device/adapter_probe.h"
#include "velt_renderer/device/record_queue.h"

namespace velt_renderer {

// What the renderer has handed to the GPU, and how far the GPU has come.
struct FenceStatus {
  uint64_t frames_submitted = 0;
  uint64_t frames_completed = 0;
  uint64_t next_queue_value = 0;
  uint64_t completed_queue_value = 0;
};

// All operations but Create and the queries are the renderer thread's. What was recorded (RecordQueue) runs before
// anything that they ask of the context.
class Device {
 public:
  // False when there is no device, or no swap chain on a window that was given: the log says why. Without threads asked
  // for, four compile shaders.
  bool Create(void* window_handle, bool float16_for_fsr, uint32_t compile_threads);

  // These give the milliseconds that they waited for the GPU, so that it is at most two frames behind.
  double EndFrame(bool wait, bool present);
  double EndFrameWithoutPresent();
  double WaitForFramesInFlight();
  double WaitForRecordedFrames();

  void ApplyPresentMode();  // as the flags ask now
  bool WindowCoversMonitor() const;
  bool WindowHasSize() const;  // not while it is minimised; the swap chain then is one pixel large
  bool WindowMatchesSwapChain() const;
  bool ResizeSwapChainToWindow();  // false: the window has no size

  FenceStatus GetFenceStatus();
  FenceStatus ReadFences() const;      // at once: the record thread may have more to hand over
  void ReportDeviceFault();            // into the log, what the driver says of a lost device
  std::string DescribeDriver() const;  // tells one graphics card and driver from another; empty: not known
  Diligent::PipelineLibraryStatistics GetPipelineLibraryStatistics();
  static bool SampleRateShadingSupported(Diligent::IRenderDevice* device);

  // Fixed once the device is made.
  void* window = nullptr;
  bool dynamic_rendering = false;
  bool pipeline_libraries = false;  // pipelines are linked from parts
  bool device_fault_reports = false;
  uint32_t max_viewport_width = 16384;  // host pixels
  uint32_t max_viewport_height = 16384;
  Diligent::RefPtr<Diligent::IRenderDevice> render_device;
  Diligent::RefPtr<Diligent::IDeviceContext> context;
  std::unique_ptr<RecordQueue> record_queue;
  Diligent::RefPtr<Diligent::ISwapChain> swap_chain;
  Diligent::RefPtr<Diligent::IFence> frame_fence;  // signalled with each frame's number

  std::atomic<uint64_t> frames_submitted{0};
  std::atomic<uint64_t> frames_recorded{0};
  std::atomic<bool> is_stopping{false};  // whoever waits gives up

  // Of ApplyPresentMode, on the renderer thread.
  int32_t cover_check_countdown = 0;
  bool covers_monitor = true;
  std::string applied_present_mode;
  bool present_mode_applied = false;
  bool force_vsync = false;  // frame generation needs it, whatever the flags say

 private:
  Diligent::EngineVkCreateInfo DescribeEngine(bool float16_for_fsr, uint32_t compile_threads) const;
  AdapterIds ChooseAdapter(Diligent::IEngineFactoryVk& factory, Diligent::EngineVkCreateInfo& info) const;
  void ReadViewportLimits();
  void LogChoices(const LinkingProbe& linking) const;
  void LogMachineAndGpu() const;
  bool CreateSwapChain(Diligent::IEngineFactoryVk& factory);
  VkPhysicalDevice PhysicalDevice() const;  // null: not known
  double WaitUntilTwoBehind(uint64_t frame);
};

}  // namespace velt_renderer
