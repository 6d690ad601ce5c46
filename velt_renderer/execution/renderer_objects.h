// All that the renderer holds. Made when it starts, and there until the process ends: other threads may still call it.
#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <set>
#include <vector>

#include "graphics/registers/guest_registers.h"
#include "velt_renderer/capture/command_ring.h"
#include "velt_renderer/device/device.h"
#include "velt_renderer/device/gpu_timers.h"
#include "velt_renderer/device/occlusion_queries.h"
#include "velt_renderer/device/queue_watch.h"
#include "velt_renderer/device/render_targets.h"
#include "velt_renderer/device/resolved_textures.h"
#include "velt_renderer/execution/draws.h"
#include "velt_renderer/execution/frame_report.h"
#include "velt_renderer/execution/frame_statistics.h"
#include "velt_renderer/execution/presenter.h"
#include "velt_renderer/execution/startup_state.h"
#include "velt_renderer/execution/view_state.h"
#include "velt_renderer/post/ambient_occlusion.h"
#include "velt_renderer/post/antialiasing.h"
#include "velt_renderer/post/blitter.h"
#include "velt_renderer/post/display_gamma.h"
#include "velt_renderer/post/frame_generation.h"
#include "velt_renderer/post/overlay.h"
#include "velt_renderer/post/scaling.h"
#include "velt_renderer/post/upscaler.h"

namespace velt_renderer::renderer {

// A pass that the game draws in tiles, since it is too large for EDRAM: drawn once here, into targets of the whole
// size.
struct TiledPass {
  bool open = false;
  uint32_t tile_width = 0, tile_height = 0;
  uint32_t width = 0, height = 0;
};

struct ViewTarget {
  GuestSurface surface;
  HostTarget* target;
};

struct FrameEndState {
  uint32_t frames_executed = 0;
  uint32_t record_delay = 0;        // as the log knows it
  bool has_told_measuring = false;  // that the record thread stays off meanwhile
  QueueWatch queue_watch;
  FrameReport report;
};

// The game's thread makes commands of its calls, and the GPU plugin's waits for them; the renderer's thread executes
// them, and the record thread hands their work to the GPU. Where one of the last two is off, the one before it does
// both.
struct RendererObjects {
  // Decided at the start and only read from then on: any thread.
  StartupState startup;

  // Threads meet here: each of these says who may call what.
  Device device;
  OcclusionQueries queries;
  FrameStatistics statistics;

  // Of the thread that device.record_queue gives the graphics kit's context: the record thread, or the renderer's.
  FrameTimer frame_timer;
  Blitter blitter;
  DisplayGamma display_gamma;
  Overlay overlay;
  Antialiasing antialiasing;  // of the finished scene
  Scaling window_scaling;     // of the frame into the window
  Upscaler upscaler;          // of the main 3D view, or these two:
  Antialiasing view_antialiasing;
  Scaling view_scaling;
  AmbientOcclusion ambient_occlusion;
  FrameGeneration frame_generation;

  // Of the renderer's thread.
  RenderTargets targets;
  ResolvedTextures resolved_textures;
  PassTimer pass_timer;
  rex::graphics::GuestRegisters registers;  // as the commands so far left them
  ViewState view;
  TiledPass tiled_pass;
  std::vector<ViewTarget> view_targets;  // of the view's own scale, handed out while it is open
  std::set<TargetKey> shadow_maps;
  uint64_t write_sequence = 0;  // of all writes into host targets
  DrawExecution draws{*this};
  FrameEndState frame_end;

  // Threads meet here too, and the renderer's thread ends before anything else goes.
  Presenter presenter{*this};
  CommandRing ring;

  uint64_t NoteWrite(HostTarget& target) { return target.last_write = ++write_sequence; }
};

// Null while the renderer is off.
extern RendererObjects* objects;

}  // namespace velt_renderer::renderer
