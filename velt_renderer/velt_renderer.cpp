#include "velt_renderer/velt_renderer.h"

#include "rex/flag.h"
#include "rex/logging.h"
#include "velt_renderer/call_table.h"

namespace velt_renderer {
namespace {

using rex::cvar::Describe;
using rex::cvar::FlagRegistrar;
using rex::cvar::TextFlag;

constexpr const char* kCategory = "VeltRenderer";
constexpr const char* kNotBuilt = "the renderer is not part of this build";

std::atomic<bool> wanted{false};
std::atomic<bool> ao_noise_moves{false};
std::atomic<int32_t> ao_denoise{0};
std::atomic<double> ao_denoise_blur{1.2};
std::atomic<double> ao_strength{1.0};
TextFlag ao_resolution("full");
TextFlag prepare_pipelines;
TextFlag make_pipeline_list;

const FlagRegistrar flags[] = {
    FlagRegistrar(Describe("velt_renderer", kCategory,
                           "Draw the game with this renderer instead of the emulation of the console's GPU", wanted)),
    FlagRegistrar(Describe("velt_renderer_ao_resolution", kCategory,
                           "Resolution of the ambient occlusion: \"full\" (the 3D view's) or \"half\"", ao_resolution)),
    FlagRegistrar(Describe("velt_renderer_ao_denoise", kCategory,
                           "Denoise passes of the ambient occlusion, 1 to 4; 0: as many as the upscaler needs",
                           ao_denoise)),
    FlagRegistrar(Describe("velt_renderer_ao_denoise_blur", kCategory,
                           "A pixel's own weight in the ambient occlusion's denoise: lower blurs more",
                           ao_denoise_blur)),
    FlagRegistrar(Describe("velt_renderer_ao_strength", kCategory,
                           "Strength of the ambient occlusion: 1 as computed, 0.5 half, 2 doubled", ao_strength)),
    FlagRegistrar(Describe("velt_renderer_ao_noise_moves", kCategory,
                           "The ambient occlusion's noise changes every frame", ao_noise_moves)),
    FlagRegistrar(Describe("velt_renderer_prepare_pipelines", kCategory,
                           "Compile the stored pipelines and quit; the value is the progress file", prepare_pipelines))
        .lifecycle(rex::cvar::Lifecycle::kStartOnly),
    FlagRegistrar(Describe("velt_renderer_make_pipeline_list", kCategory,
                           "Write a list of the stored pipelines to this file and quit", make_pipeline_list))
        .lifecycle(rex::cvar::Lifecycle::kStartOnly),
};

}  // namespace

bool hooks_active = false;

void Initialize(const Profile& profile, rex::system::IGraphicsSystem*, rex::ui::Window*, const std::filesystem::path&) {
  rex::log::Info("[velt_renderer] profile: {} (XDK {})", profile.name, profile.xdk_version);
  if (wanted) rex::log::Warn("[velt_renderer] off: {}; the GPU plugin draws", kNotBuilt);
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
