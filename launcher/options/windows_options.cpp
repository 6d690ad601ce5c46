/*
 * Builds the options at startup and refits them when the monitor changes. Load needs its order:
 * the monitors give the DPI for parsing, the parsed monitor and window size give the display
 * modes, and last come the corrections to what this machine can do.
 */
#include <windows.h>

#include <algorithm>
#include <filesystem>

#include "files/files.h"
#include "launcher/options/options.h"
#include "launcher/options/options_file.h"
#include "launcher/shell/log.h"

namespace launcher {
namespace {

bool VulkanIsPresent() {
  const HMODULE library = LoadLibraryW(L"vulkan-1.dll");
  if (library) FreeLibrary(library);
  return library;
}

}  // namespace

Options Options::Load(const std::wstring& exe_folder) {
  const std::filesystem::path folder = exe_folder;
  Options options;
  options.path = folder / kOptionsFileName;

  KeyValueMap values;
  std::string bytes;
  if (files::ReadWhole(folder / L"quor.toml", bytes) == files::ReadResult::kRead) ReadKeyValues(bytes, values);
  const files::ReadResult read = files::ReadWhole(options.path, bytes);
  ReadKeyValues(bytes, values);
  // Only the options file's bytes are judged, so unknown keys in quor.toml don't count.
  options.file_unread = read == files::ReadResult::kUnreadable || LosesSettings(bytes);
  if (options.file_unread) Log("the options file holds what this launcher can't read: a copy of it is kept");

  options.monitors = ListMonitors();
  options.adapters = ListAdapters();
  options.dpi = options.monitors.front().dpi;
  // Assigns the StoredOptions base alone, so members that Options itself adds stay as set above.
  static_cast<StoredOptions&>(options) = ParseOptions(values, options.dpi);
  options.display_modes = DisplayModesFor(options.ChosenMonitor(), {options.window_width, options.window_height});
  options.vulkan_present = VulkanIsPresent();
  // Can only switch Vulkan off: without the library both choices become false, and a false choice
  // stays false.
  options.use_vulkan &= options.vulkan_present;
  options.velt_renderer &= options.vulkan_present;
  options.upscaling_quality =
      EffectiveUpscalingQuality(options.scaling, options.upscaling_quality, options.OutputSize(), options.aspect);
  return options;
}

void Options::OnMonitorChanged() {
  display_modes = DisplayModesFor(ChosenMonitor(), {});
  frame_rate = NearestFrameRate(frame_rate);
  // A window size missing from the new monitor's list falls back to 1280x720.
  if (std::ranges::find(display_modes, Size{window_width, window_height}) == display_modes.end()) {
    window_width = 1280;
    window_height = 720;
  }
}

}  // namespace launcher
