/*
 * Turns a monitor number into a refresh rate in two steps. The number picks a handle from a list
 * that starts with the primary monitor, and that monitor's GDI device name then picks the active
 * display path whose target carries the rate. The name is the link between the two Windows
 * interfaces, as display paths know nothing of monitor handles. Nothing is cached, so each call
 * sees the displays as they are then.
 */
#include "src/display_refresh_rate.h"

#include <windows.h>

#include <algorithm>
#include <cwchar>
#include <vector>

namespace quor {
namespace {

std::vector<HMONITOR> MonitorsPrimaryFirst() {
  std::vector<HMONITOR> monitors;
  EnumDisplayMonitors(
      nullptr, nullptr,
      [](HMONITOR monitor, HDC, RECT*, LPARAM list) -> BOOL {
        reinterpret_cast<std::vector<HMONITOR>*>(list)->push_back(monitor);
        return TRUE;
      },
      reinterpret_cast<LPARAM>(&monitors));
  // The partition is stable, so the others keep the order Windows gave them: A, B (primary), C
  // becomes B, A, C, and number 2 means A.
  std::stable_partition(monitors.begin(), monitors.end(), [](HMONITOR monitor) {
    MONITORINFO info{};
    info.cbSize = sizeof info;
    return GetMonitorInfoW(monitor, &info) && info.dwFlags & MONITORINFOF_PRIMARY;
  });
  return monitors;
}

std::vector<DISPLAYCONFIG_PATH_INFO> ActivePaths() {
  UINT32 path_count = 0;
  UINT32 mode_count = 0;
  if (GetDisplayConfigBufferSizes(QDC_ONLY_ACTIVE_PATHS, &path_count, &mode_count) != ERROR_SUCCESS) return {};
  std::vector<DISPLAYCONFIG_PATH_INFO> paths(path_count);
  std::vector<DISPLAYCONFIG_MODE_INFO> modes(mode_count);
  // The displays can change after the sizes were asked for. If the buffers are then too small the
  // query fails, and the list is empty.
  if (QueryDisplayConfig(QDC_ONLY_ACTIVE_PATHS, &path_count, paths.data(), &mode_count, modes.data(), nullptr) !=
      ERROR_SUCCESS) {
    return {};
  }
  // The query writes back how many paths it filled in, which can be fewer than the buffer holds;
  // the rest are only zeroes.
  paths.resize(path_count);
  return paths;
}

bool ShowsOn(const DISPLAYCONFIG_PATH_INFO& path, const wchar_t* device) {
  DISPLAYCONFIG_SOURCE_DEVICE_NAME source{};
  source.header.type = DISPLAYCONFIG_DEVICE_INFO_GET_SOURCE_NAME;
  source.header.size = sizeof source;
  // A source id is unique only within its adapter, so both are needed.
  source.header.adapterId = path.sourceInfo.adapterId;
  source.header.id = path.sourceInfo.id;
  return DisplayConfigGetDeviceInfo(&source.header) == ERROR_SUCCESS &&
         std::wcscmp(source.viewGdiDeviceName, device) == 0;
}

}  // namespace

double DisplayRefreshRate(int32_t monitor) {
  const std::vector<HMONITOR> monitors = MonitorsPrimaryFirst();
  if (monitors.empty()) return 0;
  const bool exists = monitor >= 1 && static_cast<size_t>(monitor) <= monitors.size();
  MONITORINFOEXW info{};
  info.cbSize = sizeof info;
  if (!GetMonitorInfoW(monitors[exists ? monitor - 1 : 0], &info)) return 0;

  for (const DISPLAYCONFIG_PATH_INFO& path : ActivePaths()) {
    if (!ShowsOn(path, info.szDevice)) continue;
    const DISPLAYCONFIG_RATIONAL& rate = path.targetInfo.refreshRate;
    // The rate is a fraction: 60000/1001 gives about 59.94. A zero denominator counts as unknown.
    return rate.Denominator ? static_cast<double>(rate.Numerator) / rate.Denominator : 0;
  }
  return 0;
}

}  // namespace quor
