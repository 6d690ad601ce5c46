/*
 * Turns the setting for shader dumps into a usable folder and remembers the outcome until the
 * setting changes.
 */
#include "graphics/microcode/shader_dumps.h"

#include <mutex>
#include <string>
#include <system_error>

#include "graphics/registers/cached_flag.h"
#include "graphics/registers/gpu_log.h"
#include "rex/filesystem.h"

namespace rex::graphics {
namespace {

std::filesystem::path MakeFolder(const std::string& setting) {
  if (setting.empty()) return {};
  std::error_code error;
  std::filesystem::path folder = std::filesystem::absolute(to_path(setting), error);
  if (!error) std::filesystem::create_directories(folder, error);
  if (!error) return folder;
  gpu_log::Warn("shaders are not written to {}: {}", setting, error.message());
  return {};
}

}  // namespace

std::filesystem::path ShaderDumpFolder() {
  static std::mutex mutex;  // guards the two below
  static std::string known_setting;
  static std::filesystem::path folder;
  const std::string setting = DumpShadersFolder();
  std::lock_guard lock(mutex);
  if (setting != known_setting) {
    folder = MakeFolder(setting);
    // Remembered even when MakeFolder has failed, so that the same bad setting isn't tried and
    // logged again on the next call.
    known_setting = setting;
  }
  // The copy is made while the lock is still held.
  return folder;
}

}  // namespace rex::graphics
