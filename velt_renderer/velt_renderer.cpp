#include "velt_renderer/velt_renderer.h"

#include "rex/logging.h"
#include "rex/system/kernel_state.h"
#include "velt_renderer/capture/call_hooks.h"
#include "velt_renderer/diagnosis/start.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {
namespace {

using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;
using rex::cvar::TextFlag;

constexpr const char* kNotBuilt = "the renderer is not part of this build";

TextFlag prepare_pipelines;
TextFlag make_pipeline_list;

const FlagRegistrar tool_flags[] = {
    FlagRegistrar(Describe("velt_renderer_prepare_pipelines", flags::kCategory,
                           "Compile the stored pipelines and quit; the value is the progress file", prepare_pipelines))
        .lifecycle(rex::cvar::Lifecycle::kStartOnly),
    FlagRegistrar(Describe("velt_renderer_make_pipeline_list", flags::kCategory,
                           "Write a list of the stored pipelines to this file and quit", make_pipeline_list))
        .lifecycle(rex::cvar::Lifecycle::kStartOnly),
};

// As the GPU sees it. Null: packets' data is read through the game's own mapping.
const uint8_t* PhysicalMemory() {
  rex::system::KernelState* const kernel = rex::system::kernel_state();
  rex::memory::Memory* const memory = kernel && flags::packet_data_physical ? kernel->memory() : nullptr;
  return memory ? memory->physical_membase() : nullptr;
}

}  // namespace

void Initialize(const Profile& profile, rex::system::IGraphicsSystem* graphics_system, rex::ui::Window*,
                const std::filesystem::path&) {
  rex::log::Info("[velt_renderer] profile: {} (XDK {})", profile.name, profile.xdk_version);
  HookedParts parts;
  parts.trace = StartCallTrace(profile);
  parts.verification = StartDrawVerification(profile, graphics_system);
  if (flags::enabled) rex::log::Warn("[velt_renderer] off: {}; the GPU plugin draws", kNotBuilt);
  if (parts.verification || parts.capture) {
    parts.tracker = new StateTracker(profile, {.keeps_registers = parts.verification != nullptr,
                                               .keeps_writes = parts.capture != nullptr,
                                               .skips_unchanged_calls = parts.verification == nullptr,
                                               .physical_memory = PhysicalMemory()});
  }
  HookCalls(parts);
}

void Shutdown() {
  UnhookCalls();
  StopDiagnostics();
}

const char* Version() {
  return "VeltRenderer 0.10 (--velt_renderer draws with VeltRenderer, the Xenos path otherwise; trace and observer)";
}

bool IsRendererOn() { return false; }
double CameraWidening() { return 1.0; }

bool ToolModeRequested() { return !prepare_pipelines.value().empty() || !make_pipeline_list.value().empty(); }

bool RunTool(const Profile&, const std::filesystem::path&, const std::filesystem::path&) {
  rex::log::Error("[velt_renderer] no pipelines prepared: {}", kNotBuilt);
  return true;
}

}  // namespace velt_renderer
