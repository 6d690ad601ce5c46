/*
 * Does a single job with a loaded title and no game running: writing its achievements or
 * installing a content package. Both jobs first build a reduced runtime, which loads the
 * executable without starting it, and then work through its kernel state. Failures go to the log
 * only and are not returned, so the caller can't tell them from success. The runtime belongs to
 * the job and is released when the job returns.
 */
#include "app/special_runs.h"

#include "app/rex_app.h"
#include "rex/filesystem.h"

namespace rex {
namespace {

// Null when it can't be done; the log says why, under the run's name.
std::unique_ptr<Runtime> LoadTitle(std::string_view run, const PathConfig& paths) {
  if (paths.game_data_root.empty() || paths.user_data_root.empty()) {
    log::Error("{}: the game data or user data folder is not set", run);
    return nullptr;
  }
  auto runtime = std::make_unique<Runtime>(paths.game_data_root, paths.user_data_root, paths.update_data_root,
                                           paths.cache_root, paths.metadata_root);
  // No graphics, audio or input is configured, since neither job shows or plays anything. The
  // kernel is needed for its achievement and content managers.
  RuntimeConfig config;
  config.kernel_initializer = kernel::InitializeKernel;
  config.one_shot = true;
  if (const Status status = runtime->Setup(std::move(config)); Failed(status)) {
    log::Error("{}: runtime setup failed: {:08X}", run, status);
    return nullptr;
  }
  if (const Status status = runtime->LoadXexImage("game:\\default.xex"); Failed(status)) {
    log::Error("{}: failed to load the executable: {:08X}", run, status);
    return nullptr;
  }
  return runtime;
}

}  // namespace

void WriteAchievementCacheOnly(const PathConfig& paths) {
  const auto runtime = LoadTitle("achievements_cache_only", paths);
  if (!runtime) return;
  // The runtime has written the files while it loaded the title.
  log::Info("achievements_cache_only: {} achievements written to {}",
            runtime->kernel_state()->achievement_manager()->GetTitleAchievements().size(),
            path_to_utf8(paths.user_data_root / "achievements"));
}

void InstallContentOnly(const PathConfig& paths, const std::filesystem::path& package) {
  const auto runtime = LoadTitle("install_content", paths);
  if (!runtime) return;
  system::KernelState& kernel_state = *runtime->kernel_state();
  // Zero means installed, so a status that counts as true here is a failure and is logged as its
  // code.
  if (const uint32_t status = kernel_state.content_manager()->InstallContent(package)) {
    log::Error("install_content: {} not installed: {:08X}", path_to_utf8(package), status);
    return;
  }
  log::Info("install_content: {} installed for title {:08X} in {}", path_to_utf8(package), kernel_state.title_id(),
            path_to_utf8(paths.user_data_root));
}

}  // namespace rex
