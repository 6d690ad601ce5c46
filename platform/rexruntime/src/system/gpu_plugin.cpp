/*
 * Loads a graphics plugin from the program's own folder and has its exported function create the
 * graphics system. An unknown name, a library that can't be loaded or a missing export is logged
 * and gives null.
 */
#include <windows.h>

#include <algorithm>

#include "rex/filesystem.h"
#include "rex/logging.h"
#include "rex/system/graphics_system.h"

namespace rex::system {

std::unique_ptr<IGraphicsSystem> LoadGpuPlugin(std::string_view name, std::string_view backend) {
  // The name becomes part of a file name, so only these are accepted; "xenos" leads to
  // rexgpu-xenos.dll.
  constexpr std::string_view kNames[] = {"xenos", "xenosrd", "xenosd"};
  if (std::ranges::find(kNames, name) == std::end(kNames)) {
    log::Error("there is no GPU plugin called \"{}\"", name);
    return nullptr;
  }
  const std::string file = "rexgpu-" + std::string(name) + ".dll";
  // Never freed: its threads and static objects live as long as the process.
  const HMODULE plugin = LoadLibraryW((filesystem::GetExecutableFolder() / to_path(file)).c_str());
  if (!plugin) {
    log::Error("{} can't be loaded: error {}", file, GetLastError());
    return nullptr;
  }
  using Create = IGraphicsSystem*(const char* backend);
  const auto create =
      reinterpret_cast<Create*>(reinterpret_cast<void*>(GetProcAddress(plugin, "CreateGraphicsSystem")));
  if (!create) {
    log::Error("{} is no GPU plugin", file);
    return nullptr;
  }
  // A string_view need not end in a zero, so a string is made for the call. It is gone after this
  // statement, and the plugin must copy what it wants to keep.
  return std::unique_ptr<IGraphicsSystem>(create(std::string(backend).c_str()));
}

}  // namespace rex::system
