#include "velt_renderer/velt_renderer.h"

#include "rex/logging.h"
#include "velt_renderer/call_table.h"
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

}  // namespace

bool hooks_active = false;

void Initialize(const Profile& profile, rex::system::IGraphicsSystem*, rex::ui::Window*, const std::filesystem::path&) {
  rex::log::Info("[velt_renderer] profile: {} (XDK {})", profile.name, profile.xdk_version);
  if (flags::enabled) rex::log::Warn("[velt_renderer] off: {}; the GPU plugin draws", kNotBuilt);
}

void OnCallBegin(uint8_t, PPCContext&, uint8_t*) {}
void OnCallEnd(uint8_t, PPCContext&, uint8_t*) {}

const char* Version() {
  return "VeltRenderer 0.10 (--velt_renderer draws with VeltRenderer, the Xenos path otherwise; trace and observer)";
}

const char* CallName(uint32_t id) { return id < kCallTable.size() ? kCallTable[id].name : "?"; }

bool IsRendererOn() { return false; }
double CameraWidening() { return 1.0; }

bool ToolModeRequested() { return !prepare_pipelines.value().empty() || !make_pipeline_list.value().empty(); }

bool RunTool(const Profile&, const std::filesystem::path&, const std::filesystem::path&) {
  rex::log::Error("[velt_renderer] no pipelines prepared: {}", kNotBuilt);
  return true;
}

}  // namespace velt_renderer
