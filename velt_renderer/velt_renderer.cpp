/*
 * Starts the renderer and its diagnostic tools, and passes the game's word on its views to the
 * capture of calls. Initialize collects what was started in one HookedParts, adds a state tracker
 * if something needs it, and hooks the game's calls last, when the set is complete. Shutdown goes
 * the other way: hooks first, then diagnostics, then the renderer. The view functions add events
 * to one shared queue, which the capture was given by pointer, and do nothing while
 * renderer::objects is null.
 */
#include "velt_renderer/velt_renderer.h"

#include "rex/logging.h"
#include "rex/system/kernel_state.h"
#include "velt_renderer/call_hooks.h"
#include "velt_renderer/diagnosis/start.h"
#include "velt_renderer/execution/command_processor.h"
#include "velt_renderer/execution/startup.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {
namespace {

// As the GPU sees it. Null: packets' data is read through the game's own mapping.
const uint8_t* PhysicalMemory() {
  rex::system::KernelState* const kernel = rex::system::kernel_state();
  // The flag and the kernel must both be there; without either, memory is null and so is the
  // result.
  rex::memory::Memory* const memory = kernel && flags::packet_data_physical ? kernel->memory() : nullptr;
  return memory ? memory->physical_membase() : nullptr;
}

ViewEvents view_events;

// Its objects live until the process ends, as those of the renderer do.
void StartCapture(const Profile& profile, HookedParts& parts) {
  // Dereferenced without a check, so this may only run after renderer::Start has returned true.
  renderer::RendererObjects& renderer = *renderer::objects;
  const renderer::StartupState& state = renderer.startup;
  // Must come before the capture, whose options take this pointer; it stays null unless queries
  // are answered per use.
  if (state.queries_per_use) parts.query_answers = new QueryAnswers(renderer::MakeQueryCounts(renderer));
  parts.capture = new CallCapture(profile, renderer.ring,
                                  {.measures_queries = state.queries_measured,
                                   .query_answers = parts.query_answers,
                                   .issued_swaps = state.present_with_swaps ? renderer::IssuedSwaps : nullptr,
                                   .view_events = &view_events});
}

}  // namespace

void Initialize(const Profile& profile, rex::system::IGraphicsSystem* graphics_system, rex::ui::Window* window,
                const std::filesystem::path& cache) {
  rex::log::Info("[velt_renderer] profile: {} (XDK {})", profile.name, profile.xdk_version);
  HookedParts parts;
  parts.trace = StartCallTrace(profile);
  parts.verification = StartDrawVerification(profile, graphics_system);
  if (renderer::Start(profile, graphics_system, window, cache)) StartCapture(profile, parts);
  // A call trace alone gets no tracker. With verification on, registers are kept and unchanged
  // calls are not skipped, even if a capture shares the tracker.
  if (parts.verification || parts.capture) {
    parts.tracker = new StateTracker(profile, {.keeps_registers = parts.verification != nullptr,
                                               .keeps_writes = parts.capture != nullptr,
                                               .skips_unchanged_calls = parts.verification == nullptr,
                                               .physical_memory = PhysicalMemory()});
  }
  HookCalls(parts);
}

bool Shutdown() {
  UnhookCalls();
  StopDiagnostics();
  return renderer::Stop();
}

const char* Version() {
  return "VeltRenderer 0.10 (--velt_renderer draws with VeltRenderer, the Xenos path otherwise; trace and observer)";
}

bool IsRendererOn() { return renderer::objects != nullptr; }

void BeginView(int32_t camera_is_widened) {
  // Only the low byte counts: 0x100 gives false, 0x101 true.
  const bool is_widened = camera_is_widened & 0xFF;
  if (IsRendererOn()) view_events.Add({.kind = CommandKind::kBeginView, .camera_is_widened = is_widened});
}

void ViewMatrix(const float* matrix) {
  if (!IsRendererOn()) return;
  ViewEvents::Event event{.kind = CommandKind::kViewMatrix};
  // With a null matrix the event is still added, its matrix left empty.
  if (matrix) std::copy_n(matrix, 16, event.matrix.emplace().begin());
  view_events.Add(event);
}

void EndViewGeometry() {
  if (IsRendererOn()) view_events.Add({.kind = CommandKind::kEndViewGeometry});
}

void RestartUpscalerHistory() {
  if (IsRendererOn() && renderer::objects->startup.upscaler_on) view_events.RestartUpscaler();
}

void SetMainActivity(int32_t on) {
  if (IsRendererOn()) renderer::objects->statistics.is_main_activity = on & 0xFF;
}

double CameraWidening() { return IsRendererOn() ? renderer::objects->startup.camera_widening : 1.0; }

}  // namespace velt_renderer
