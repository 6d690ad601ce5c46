/*
 * Brings the player's choices into the flag registry and adjusts the flags that depend on them.
 * The registry is the shared state: the steps read flags by name and write their results back the
 * same way. The options file must be loaded before anything is derived, or the derivation would
 * work from older values and the file could overwrite its results. The vertical blank is derived
 * for both ways of drawing; after that, velt_renderer decides which one of two further steps runs.
 * The summary comes last and so shows the values in effect.
 */
#include "src/options.h"

#include <windows.h>

#include <cmath>

#include "rex/filesystem.h"
#include "rex/flag.h"
#include "rex/logging.h"

namespace quor {
namespace {

using rex::cvar::Query;
using rex::cvar::SetFlagByName;
using rex::log::Info;

// DeriveForPlugin reads this variable directly instead of asking for the flag by name.
std::atomic<bool> xenos_render_scale{false};
const rex::cvar::FlagRegistrar xenos_render_scale_flag(
    rex::cvar::Describe("quor_xenos_render_scale", "QUOR",
                        "Let the Xenos path draw at the launcher's render scale (draw_resolution_scale_x/y above 1). "
                        "Off: 1x, as Corvenna 2 (the same engine) presents from a copy that is not scaled (no sharper "
                        "image) and its characters' faces, composed at run time, came out broken when scaled "
                        "(docs/xenos-render-scale.md)",
                        xenos_render_scale));

// In Hz. A chosen rate up to and including this one leaves the emulated vertical blank as it was
// configured.
constexpr double kConsoleRate = 60;

// With the error code, a path that cannot be examined counts as absent instead of throwing.
bool FileExists(const std::filesystem::path& file) {
  std::error_code error;
  return std::filesystem::exists(file, error);
}

// The handle is dropped on purpose of never unloading the library. A failure is only logged, and
// the start goes on.
void LoadPluginLibrary(const std::filesystem::path& plugin) {
  if (LoadLibraryW(plugin.c_str())) return;
  // Read at once, as later calls, logging included, may replace the thread's last error.
  const DWORD error = GetLastError();
  rex::log::Warn("[options] Could not load {} ({})", rex::path_to_utf8(plugin), error);
}

void LoadOptionsFile(const std::filesystem::path& file) {
  if (FileExists(file)) {
    rex::cvar::LoadConfig(file);
  } else {
    Info("[options] {} does not exist: using quor.toml (Velloran Corvenna Launcher creates it)",
         rex::path_to_utf8(file));
  }
}

// Above the console's rate the game presents on every emulated vertical blank. Without V-Sync it is kept just under the
// display's own rate, where a display with a variable rate can follow.
void DeriveVerticalBlank(const std::function<double(int32_t)>& display_refresh_rate) {
  const int32_t frame_rate = Query<int32_t>("quor_frame_rate");
  if (frame_rate <= kConsoleRate) return;
  double rate = frame_rate;
  if (!Query<bool>("vblank_follows_display")) {
    const double display = display_refresh_rate(Query<int32_t>("monitor"));
    // Only a display within 2% of the chosen rate is followed. With 144 chosen and a display of
    // 143.856 Hz the difference of 0.144 is below 2.88, so the rate becomes 0.9975 * 143.856,
    // about 143.50. On a 120 Hz display the difference is 24, and 144 stays. An unknown rate, 0,
    // changes nothing either.
    if (display > 0 && std::abs(display - frame_rate) <= 0.02 * frame_rate) {
      rate = 0.9975 * display;
      Info("[options] V-Sync off: the game at {:.2f} Hz, just under the display's {} ({} chosen)", rate,
           FormatRefreshRate(display), frame_rate);
    }
  }
  SetFlagByName("video_mode_refresh_rate", rex::cvar::FormatDouble(rate));
  Info("[options] quor_frame_rate {}: the emulated vertical blank at {:.2f} Hz", frame_rate, rate);
  // Reached only above 60, so at lower rates this flag keeps its configured value.
  SetFlagByName("velt_renderer_ao_noise_moves", "true");
}

void DeriveForRenderer() {
  if (Query<std::string>("gpu_backend") == "vulkan") return;
  SetFlagByName("gpu_backend", "vulkan");
  Info("[options] gpu_backend set to vulkan: VeltRenderer draws");
}

void DeriveForPlugin() {
  const int32_t scale_x = Query<int32_t>("draw_resolution_scale_x");
  const int32_t scale_y = Query<int32_t>("draw_resolution_scale_y");
  // One scaled axis is enough to reset both: 2x1 becomes 1x1.
  if (!xenos_render_scale && (scale_x > 1 || scale_y > 1)) {
    Info("[options] draw resolution scale {}x{} set to 1x1 on the Xenos path (quor_xenos_render_scale = true keeps it)",
         scale_x, scale_y);
    SetFlagByName("draw_resolution_scale_x", "1");
    SetFlagByName("draw_resolution_scale_y", "1");
  }
  // Done on this path only; when velt_renderer is on, present_letterbox keeps its value.
  if (Query<bool>("quor_ultrawide") && Query<bool>("present_letterbox")) {
    SetFlagByName("present_letterbox", "false");
    Info("[options] present_letterbox set to false: quor_ultrawide stretches the image");
  }
}

const char* DisplayMode() {
  // Exclusive mode counts only together with fullscreen; on its own it still gives a window.
  if (!Query<bool>("fullscreen")) return "window";
  return Query<bool>("fullscreen_exclusive") ? "fullscreen" : "borderless";
}

void LogSummary() {
  Info(
      "[options] monitor={} scale={}x{} display={} window={}x{} video_mode={}x{} letterbox={} gpu_backend={} "
      "anisotropic={} velt_renderer={} language={} quor_frame_rate={} quor_ultrawide={}",
      Query<int32_t>("monitor"), Query<int32_t>("draw_resolution_scale_x"), Query<int32_t>("draw_resolution_scale_y"),
      DisplayMode(), Query<int32_t>("window_width"), Query<int32_t>("window_height"),
      Query<int32_t>("video_mode_width"), Query<int32_t>("video_mode_height"), Query<bool>("present_letterbox"),
      Query<std::string>("gpu_backend"), Query<int32_t>("anisotropic_override"), Query<bool>("velt_renderer"),
      Query<uint32_t>("user_language"), Query<int32_t>("quor_frame_rate"), Query<bool>("quor_ultrawide"));
}

}  // namespace

std::filesystem::path FindGpuPlugin() {
  const std::filesystem::path folder = rex::filesystem::GetExecutableFolder();
  // The first name that exists wins, so the order is the preference. If none does, the first name
  // is returned all the same, and the warning about the failed load then shows a full path.
  for (const char* name : {"rexgpu-xenos.dll", "rexgpu-xenosrd.dll", "rexgpu-xenosd.dll"}) {
    if (FileExists(folder / name)) return folder / name;
  }
  return folder / "rexgpu-xenos.dll";
}

void LoadLauncherOptions(const std::filesystem::path& options_file, const std::filesystem::path& gpu_plugin,
                         const std::function<double(int32_t)>& display_refresh_rate) {
  LoadPluginLibrary(gpu_plugin);
  LoadOptionsFile(options_file);
  DeriveVerticalBlank(display_refresh_rate);
  if (Query<bool>("velt_renderer")) {
    DeriveForRenderer();
  } else {
    DeriveForPlugin();
  }
  LogSummary();
}

// Only an exactly whole rate loses its decimals: 60 gives "60", 59.94 gives "59.940".
std::string FormatRefreshRate(double hertz) {
  return hertz == std::floor(hertz) ? fmt::format("{:.0f}", hertz) : fmt::format("{:.3f}", hertz);
}

}  // namespace quor
