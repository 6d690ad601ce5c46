/*
 * Asks Windows for the monitors and DXGI for the graphics adapters. ListMonitors joins several
 * sources, with the GDI device name as the key to ReadModes and FriendlyNames; where one of those
 * tells nothing, the entry keeps what it had. Its list is never empty and has the primary monitor
 * in front, so callers can take the first entry unchecked. DisplayModesFor measures the window
 * frame at the monitor's DPI and leaves the choice of sizes to DisplayModesWithin.
 */
#include "launcher/options/displays.h"

#include <windows.h>

#include <dxgi.h>
#include <shellscalingapi.h>
#include <wrl/client.h>

#include <algorithm>
#include <cstdio>
#include <map>

#include "launcher/shell/log.h"

namespace launcher {
namespace {

using Microsoft::WRL::ComPtr;

// The monitors' own names by GDI device name; empty when Windows tells none.
std::map<std::wstring, std::wstring> FriendlyNames() {
  std::map<std::wstring, std::wstring> names;
  UINT32 path_count = 0, mode_count = 0;
  if (GetDisplayConfigBufferSizes(QDC_ONLY_ACTIVE_PATHS, &path_count, &mode_count) != ERROR_SUCCESS) return names;
  std::vector<DISPLAYCONFIG_PATH_INFO> paths(path_count);
  std::vector<DISPLAYCONFIG_MODE_INFO> modes(mode_count);
  if (QueryDisplayConfig(QDC_ONLY_ACTIVE_PATHS, &path_count, paths.data(), &mode_count, modes.data(), nullptr) !=
      ERROR_SUCCESS) {
    return names;
  }
  // The query writes back how many paths it filled, which can be fewer than the buffer holds.
  paths.resize(path_count);
  for (const DISPLAYCONFIG_PATH_INFO& path : paths) {
    DISPLAYCONFIG_SOURCE_DEVICE_NAME source{};
    source.header = {DISPLAYCONFIG_DEVICE_INFO_GET_SOURCE_NAME, sizeof source, path.sourceInfo.adapterId,
                     path.sourceInfo.id};
    DISPLAYCONFIG_TARGET_DEVICE_NAME target{};
    target.header = {DISPLAYCONFIG_DEVICE_INFO_GET_TARGET_NAME, sizeof target, path.targetInfo.adapterId,
                     path.targetInfo.id};
    if (DisplayConfigGetDeviceInfo(&source.header) != ERROR_SUCCESS) continue;
    if (DisplayConfigGetDeviceInfo(&target.header) != ERROR_SUCCESS || !target.monitorFriendlyDeviceName[0]) continue;
    // Mirrored monitors share one source; emplace keeps the first name found for it.
    names.emplace(source.viewGdiDeviceName, target.monitorFriendlyDeviceName);
  }
  return names;
}

void ReadModes(const wchar_t* device, MonitorEntry& entry) {
  DEVMODEW mode{};
  mode.dmSize = sizeof mode;
  if (EnumDisplaySettingsW(device, ENUM_CURRENT_SETTINGS, &mode)) {
    // Replaces the size from GetMonitorInfoW, which depends on the process's DPI awareness, with
    // the mode's real pixels.
    entry.size = {static_cast<int32_t>(mode.dmPelsWidth), static_cast<int32_t>(mode.dmPelsHeight)};
    // 0 and 1 stand for the hardware's default rate, not a frequency, so entry.refresh is left
    // alone.
    if (mode.dmDisplayFrequency > 1) entry.refresh = mode.dmDisplayFrequency;
  }
  for (DWORD index = 0; EnumDisplaySettingsW(device, index, &mode); ++index) {
    const Size size{static_cast<int32_t>(mode.dmPelsWidth), static_cast<int32_t>(mode.dmPelsHeight)};
    if (mode.dmBitsPerPel == 32) entry.modes.push_back(size);
  }
  // A size can come once for each refresh rate; unique drops only neighbours, so the sort must
  // come first.
  std::ranges::sort(entry.modes);
  entry.modes.erase(std::ranges::unique(entry.modes).begin(), entry.modes.end());
}

BOOL CALLBACK OnEnumMonitor(HMONITOR monitor, HDC, LPRECT, LPARAM monitors) {
  reinterpret_cast<std::vector<HMONITOR>*>(monitors)->push_back(monitor);
  return TRUE;
}

}  // namespace

std::vector<MonitorEntry> ListMonitors() {
  std::vector<HMONITOR> handles;
  EnumDisplayMonitors(nullptr, nullptr, OnEnumMonitor, reinterpret_cast<LPARAM>(&handles));
  const auto names = FriendlyNames();
  std::vector<MonitorEntry> monitors;
  for (const HMONITOR handle : handles) {
    MONITORINFOEXW info{};
    // This size tells Windows that the structure has room for szDevice, which the lookups below
    // need.
    info.cbSize = sizeof info;
    if (!GetMonitorInfoW(handle, &info)) continue;
    MonitorEntry entry;
    entry.primary = info.dwFlags & MONITORINFOF_PRIMARY;
    entry.work_area = {info.rcWork.left, info.rcWork.top, info.rcWork.right, info.rcWork.bottom};
    entry.size = {info.rcMonitor.right - info.rcMonitor.left, info.rcMonitor.bottom - info.rcMonitor.top};
    ReadModes(info.szDevice, entry);
    UINT dpi_x = 0, dpi_y = 0;
    if (SUCCEEDED(GetDpiForMonitor(handle, MDT_EFFECTIVE_DPI, &dpi_x, &dpi_y))) entry.dpi = dpi_x;
    if (const auto name = names.find(info.szDevice); name != names.end()) entry.name = ToUtf8(name->second);
    monitors.push_back(std::move(entry));
  }
  // Keeps the others in their order behind the primary one, which fits "1 = primary" in the
  // options file.
  std::ranges::stable_partition(monitors, &MonitorEntry::primary);
  if (monitors.empty()) {
    MonitorEntry& entry = monitors.emplace_back();
    entry.primary = true;
    entry.size = {GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
    entry.work_area = {0, 0, entry.size.width, entry.size.height};
  }
  return monitors;
}

std::vector<AdapterEntry> ListAdapters() {
  std::vector<AdapterEntry> adapters;
  ComPtr<IDXGIFactory1> factory;
  if (FAILED(CreateDXGIFactory1(IID_PPV_ARGS(&factory)))) return adapters;
  ComPtr<IDXGIAdapter1> adapter;
  // Releases the previous adapter before taking the next; the loop ends when the index passes the
  // last one.
  for (UINT index = 0; SUCCEEDED(factory->EnumAdapters1(index, adapter.ReleaseAndGetAddressOf())); ++index) {
    DXGI_ADAPTER_DESC1 description;
    if (FAILED(adapter->GetDesc1(&description)) || description.Flags & DXGI_ADAPTER_FLAG_SOFTWARE) continue;
    char identifier[16];
    snprintf(identifier, sizeof identifier, "%04X:%04X", description.VendorId, description.DeviceId);
    // Two identical cards share an identifier such as 1A2B:003C, so only the first is listed.
    if (std::ranges::find(adapters, identifier, &AdapterEntry::identifier) != adapters.end()) continue;
    constexpr size_t kMostBytes = 255;
    adapters.push_back({std::string(files::Utf8Within(ToUtf8(description.Description), kMostBytes)), identifier});
  }
  return adapters;
}

std::vector<Size> DisplayModesFor(const MonitorEntry& monitor, Size current) {
  // The call grows the empty rectangle outwards, so left and top can turn negative: a left of -8
  // and a right of 8 make a frame 16 wide.
  RECT frame{};
  AdjustWindowRectExForDpi(&frame, WS_OVERLAPPEDWINDOW, FALSE, 0, monitor.dpi);
  return DisplayModesWithin(monitor, {frame.right - frame.left, frame.bottom - frame.top}, current);
}

}  // namespace launcher
