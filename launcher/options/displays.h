// Monitors, graphics adapters, and the rules that turn the player's choices of monitor, window, image format,
// resolution and upscaling into the sizes that the game reads.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "launcher/options/choices.h"

namespace launcher {

struct Size {
  int32_t width = 0;
  int32_t height = 0;
  auto operator<=>(const Size&) const = default;
};

struct WorkArea {
  int32_t left = 0, top = 0, right = 0, bottom = 0;
};

struct MonitorEntry {
  std::string name;  // empty when Windows gives none
  bool primary = false;
  Size size;
  WorkArea work_area;  // without the task bar, in desktop pixels
  int32_t dpi = 96;
  std::vector<Size> modes;  // distinct, ascending by width, then height
  int32_t refresh = 60;
};

struct AdapterEntry {
  std::string name;
  std::string identifier;  // PCI vendor and device as "10DE:2684"
};

// Primary first, never empty.
std::vector<MonitorEntry> ListMonitors();
std::vector<AdapterEntry> ListAdapters();

// The window sizes offered on a monitor; {0, 0} for no current size.
std::vector<Size> DisplayModesFor(const MonitorEntry& monitor, Size current);
// The same for a known frame width and height, which `DisplayModesFor` asks Windows for.
std::vector<Size> DisplayModesWithin(const MonitorEntry& monitor, Size frame, Size current);

std::vector<int32_t> FrameRates();
int32_t NearestFrameRate(int32_t rate);  // a rate that is offered, at or below the given one

double AspectOf(Size size, double aspect);  // `aspect` when above 0, else the size's
bool RatiosEqual(double a, double b);       // within 2 %
bool IsSixteenByNine(Size size);            // within 1 %
std::string AspectName(double ratio);       // "16:9", or "2.00:1"

// The emulated GPU's automatic draw scale, each side 1 to 3.
std::pair<int32_t, int32_t> AutoXenosScale(Size output);

// Below, `aspect` is 0 for the output's own, and `lines` is the height of the internal image (0 = what fits the
// output).
Size InternalSize(Size output, double aspect, int32_t lines);
std::vector<int32_t> OfferedInternalLines(Size output, double aspect, int32_t current_lines);
int32_t LinesForQuality(Size output, double aspect, UpscalingQuality quality);
Size UpscaledRenderSize(Scaling scaling, Size output, double aspect, UpscalingQuality quality);
std::vector<UpscalingQuality> QualityChoices(Scaling scaling, Size output, double aspect);
UpscalingQuality EffectiveUpscalingQuality(Scaling scaling, UpscalingQuality quality, Size output, double aspect);

double SharpnessValue(Scaling scaling, int32_t index);
int32_t NearestSharpnessIndex(Scaling scaling, double value);

}  // namespace launcher
