/*
 * Fits the game's image, its folders, the renderer and the patches into the framework's
 * application by overriding the steps of ReXApp. ConfigurePaths settles the folders and keeps the
 * player's description, which SetupEnvironment logs once the base class has done its part.
 * OnRuntimeConstructed starts the renderer and gives the widescreen patch its first output size;
 * later sizes come through OnOutputSizeChanged. OnDestroy shuts the renderer down before the base
 * class takes the rest apart.
 */
#include "src/quor_app.h"

#include "rex/cvar.h"
#include "rex/filesystem.h"
#include "src/config_file.h"
#include "src/game_file_check.h"
#include "src/guest_functions.h"
#include "src/options.h"
#include "src/patches/controller_layout.h"
#include "src/patches/quit_prompt.h"
#include "src/patches/widescreen.h"
#include "src/renderer_profile.h"
#include "src/startup_folders.h"

namespace quor {
namespace {

// The code ends at 0x821D0000 + 0x816778 = 0x829E6778, inside the image, which ends at 0x82B90000.
const rex::PPCImageInfo kImage{
    .code_base = 0x821D0000,
    .code_size = 0x816778,
    .image_base = 0x82000000,
    .image_size = 0xB90000,
    .functions = kGuestFunctionTable,
    .initialize_crt_heap = 0,
    .after_setup = nullptr,
    .reserved = 0,
    .version = 1,
};

}  // namespace

QuorApp::QuorApp(rex::ui::WindowedAppContext& context) : ReXApp(context, "quor", kImage, "") {}

void QuorApp::OnDestroy() {
  // Before the window and the game's memory are gone.
  if (!velt_renderer::Shutdown()) EndProcess();
  ReXApp::OnDestroy();
}

bool QuorApp::SetupEnvironment() {
  const std::filesystem::path program_folder = rex::filesystem::GetExecutableFolder();
  // Comes before the base class's setup, so that the file has been seen to by then.
  EnsureRuntimeConfig(program_folder / "quor.toml");
  if (!ReXApp::SetupEnvironment()) return false;
  rex::log::Info("[startup] User data: {}", rex::path_to_utf8(paths().user_data_root));
  rex::log::Info("[startup] Player: {}", player_);
  rex::log::Info("[startup] {}", velt_renderer::Version());

  // Filling the achievements cache and the renderer's tool mode both go on without the check of
  // the game's files.
  const bool needs_game = !rex::cvar::Query<bool>("achievements_cache_only") && !velt_renderer::ToolModeRequested();
  if (needs_game && !CheckGameFiles(paths().game_data_root)) return false;
  LoadLauncherOptions(program_folder / "quor_options.toml", FindGpuPlugin());
  return true;
}

void QuorApp::ConfigurePaths(rex::PathConfig& paths) {
  if (paths.game_data_root.empty()) paths.game_data_root = DefaultGameDataRoot();
  ApplyPortableUserData(paths.user_data_root, paths.cache_root);
  // Must follow ApplyPortableUserData, which may replace user_data_root: the profile is looked for
  // in the folder that is finally used.
  player_ = ApplyProfileRoot(paths.user_data_root);
}

bool QuorApp::RunToolMode() {
  if (!velt_renderer::ToolModeRequested()) return false;
  velt_renderer::RunTool(GetRendererProfile(), paths().game_data_root, paths().cache_root);
  return true;
}

void QuorApp::ConfigureRuntime(rex::RuntimeConfig& config) {
  // Only a default: a plugin that was already named stays.
  if (config.gpu_plugin_name.empty()) config.gpu_plugin_name = "xenos";
}

void QuorApp::CreateDialogs(rex::ui::ImGuiDrawer* drawer) { menu_bars_ = CreateMenuBarsDialog(drawer); }
void QuorApp::DestroyDialogs() { menu_bars_.reset(); }

void QuorApp::OnRuntimeConstructed() {
  if (window()) window()->SetTitle("Velloran: Corvenna");
  velt_renderer::Initialize(GetRendererProfile(), runtime()->graphics_system(), window(), runtime()->cache_root());
  RegisterQuitPrompt();
  InstallTapGate();
  if (!window()) return;
  const bool shown = window()->HasPhysicalSize();
  // Comes after the renderer's Initialize, because the aspect factor depends on whether the
  // renderer is on. A window without a physical size is reported as 0 by 0.
  SetOutputSize(shown ? window()->client_width() : 0, shown ? window()->client_height() : 0);
}

void QuorApp::OnOutputSizeChanged(uint32_t width, uint32_t height) { SetOutputSize(width, height); }

void QuorApp::OnGuestThreadExit(rex::system::XThread*) {
  // The runtime or its kernel state may be absent when the thread ends; then there is nothing to
  // log.
  if (!runtime() || !runtime()->kernel_state()) return;
  const auto module = runtime()->kernel_state()->GetKernelModule("xam.xex");
  if (!module) return;
  rex::log::Info("[quor] Title exited. launch_path='{}' flags=0x{:X} launch_data={} bytes", module->launch_path,
                 module->launch_flags, module->launch_data.size());
}

}  // namespace quor

rex::ui::AppCreator rex::ui::GetAppCreator() {
  return [](WindowedAppContext& context) -> std::unique_ptr<WindowedApp> {
    return std::make_unique<quor::QuorApp>(context);
  };
}
