/*
 * Computes the window sizes, frame rates, internal resolutions and upscaling steps that can be
 * offered, and turns a choice among them into numbers. Most of the resolution functions build a
 * Shape from the output and the aspect, which holds the limits in scales and lines, and then pick
 * or filter values within it. The quality functions build on each other: EffectiveUpscalingQuality
 * asks QualityChoices, which asks LinesForQuality. Nothing is kept between calls; the tables are
 * constant, and several rely on their order.
 */
#include "launcher/options/displays.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>

namespace launcher {
namespace {

constexpr double kSixteenByNine = 16.0 / 9.0;
constexpr int32_t kGameWidth = 1280;
constexpr int32_t kGameHeight = 720;

struct NamedRatio {
  const char* name;
  double ratio;
};
constexpr NamedRatio kNamedRatios[] = {
    {"4:3", 4.0 / 3.0},       {"5:4", 1.25},    {"3:2", 1.5},   {"16:10", 1.6},
    {"16:9", kSixteenByNine}, {"21:9", 2.3889}, {"32:10", 3.2}, {"32:9", 32.0 / 9.0}};
// Has to stay ascending for the binary search in NearestFrameRate.
constexpr int32_t kFrameRates[] = {60, 120, 144, 160, 165, 240};
// Indexed by the value of UpscalingQuality, so the order must match the enum. It also has to rise,
// because QualityChoices stops at the first step that no longer helps.
constexpr double kQualityDivisors[] = {1.0, 1.3, 1.5, 1.7, 2.0, 3.0};
constexpr int32_t kInternalLines[] = {2160, 1800, 1440, 1080, 900, 720, 540, 480, 360};

constexpr std::array<double, 4> kFsrSharpness{0, 0.5, 0.9, 1.0};
constexpr std::array<double, 4> kNisSharpness{0, 0.25, 0.5, 0.8};
constexpr std::array<double, 4> kOtherSharpness{0, 0.3, 0.6, 1.0};

const std::array<double, 4>& SharpnessTable(Scaling scaling) {
  return scaling == Scaling::kFsr1 ? kFsrSharpness : scaling == Scaling::kNis ? kNisSharpness : kOtherSharpness;
}

double QualityDivisor(UpscalingQuality quality) {
  return kQualityDivisors[std::clamp(static_cast<int32_t>(quality), 0, 5)];
}

bool EnlargesTheFinishedImage(Scaling scaling) { return scaling == Scaling::kFsr1 || scaling == Scaling::kNis; }
bool IsTemporal(Scaling scaling) { return scaling == Scaling::kTemporal || scaling == Scaling::kTemporalOfTheCard; }

int32_t Round(double value) { return static_cast<int32_t>(std::floor(value + 0.5)); }

// How the game's 16:9 frame of 720 lines becomes an image of another shape on a given output.
struct Shape {
  // An output of 1600x1200 with aspect 0 has a stretch of 0.75. It fits at scale 1.667, but 1280
  // columns need 1.333, so `least_lines` is 960 and `full_lines` 1200. For 3440x1440 the stretch
  // is 1.344, the fit 2, and the lines go from 720 to 1440.
  Shape(Size output, double aspect) {
    stretch = AspectOf(output, aspect) / kSixteenByNine;
    // Near misses count as 16:9: 1366x768 gives 1.0005 and becomes exactly 1.
    if (std::abs(stretch - 1) <= 0.01) stretch = 1;
    fit = std::min(output.width / (kGameWidth * stretch), double(output.height) / kGameHeight);
    narrow = 1 / std::min(1.0, stretch);
    least_lines = std::max(Round(narrow * kGameHeight), kGameHeight);
    full_lines = Round(std::max(narrow, fit) * kGameHeight);
  }
  Size At(double scale) const { return {Round(kGameWidth * stretch * scale), Round(kGameHeight * scale)}; }

  double stretch;       // the image's width in widths of the game's frame
  double fit;           // the scale at which it fits the output
  double narrow;        // the least scale that keeps the frame's 1280 columns
  int32_t least_lines;  // at `narrow`
  int32_t full_lines;   // at the output's own size
};

}  // namespace

// The frame is taken off the work area first, because the modes are sizes of the window's inside.
std::vector<Size> DisplayModesWithin(const MonitorEntry& monitor, Size frame, Size current) {
  const int32_t usable_width = monitor.work_area.right - monitor.work_area.left - frame.width;
  const int32_t usable_height = monitor.work_area.bottom - monitor.work_area.top - frame.height;
  std::vector<Size> sizes;
  for (const Size mode : monitor.modes) {
    if (mode.width >= kGameWidth && mode.height >= kGameHeight && mode.width <= usable_width &&
        mode.height <= usable_height) {
      sizes.push_back(mode);
    }
  }
  // The game's own size and the current one are added even if they don't fit, but not twice. A
  // current size of {0, 0} fails the test for above 0.
  for (const Size size : {Size{kGameWidth, kGameHeight}, current}) {
    if (size.width > 0 && size.height > 0 && std::ranges::find(sizes, size) == sizes.end()) sizes.push_back(size);
  }
  std::ranges::sort(sizes);
  return sizes;
}

std::vector<int32_t> FrameRates() { return {std::begin(kFrameRates), std::end(kFrameRates)}; }

int32_t NearestFrameRate(int32_t rate) {
  // Finds the first rate above the given one; the rate before it is the answer, so 150 gives 144.
  // Below 60 there is none before it, and the lowest rate is returned although it is higher.
  const auto above = std::ranges::upper_bound(kFrameRates, rate);
  return above == std::begin(kFrameRates) ? kFrameRates[0] : *(above - 1);
}

double AspectOf(Size size, double aspect) {
  if (aspect > 0) return aspect;
  // A size without height counts as 16:9 instead of dividing by zero.
  return size.height == 0 ? kSixteenByNine : double(size.width) / size.height;
}

bool RatiosEqual(double a, double b) { return a > 0 && b > 0 && std::abs(a / b - 1) <= 0.02; }

// Whole numbers avoid the division, and 64 bits keep the products from overflowing. For 1366x768
// the sides are 12288 and 12294: 600 is at most 12288, so it passes. {0, 0} passes too.
bool IsSixteenByNine(Size size) {
  return 100 * std::abs(int64_t{16} * size.height - int64_t{9} * size.width) <= int64_t{16} * size.height;
}

std::string AspectName(double ratio) {
  const auto distance = [&](const NamedRatio& named) { return std::abs(named.ratio / ratio - 1); };
  const NamedRatio& nearest = *std::ranges::min_element(kNamedRatios, {}, distance);
  // Within 4 % the nearest name is used. 2.0 is 11 % away from 16:9, its nearest, and becomes
  // "2.00:1".
  if (distance(nearest) <= 0.04) return nearest.name;
  char text[32];
  std::snprintf(text, sizeof text, "%.2f:1", ratio);
  return text;
}

std::pair<int32_t, int32_t> AutoXenosScale(Size output) {
  double width = output.width, height = output.height;
  // Cuts the output down to the largest 16:9 area in it, so that a wide monitor doesn't raise the
  // scale: 3440x1440 counts as 2560x1440 and gives 2 by 2.
  if (9 * width > 16 * height) {
    width = height * 16 / 9;
  } else {
    height = width * 9 / 16;
  }
  // A little above a whole multiple is not worth the next one.
  const auto scale = [](double size, int32_t original) {
    return std::clamp(static_cast<int32_t>(std::ceil(size / original - 0.1)), 1, 3);
  };
  return {scale(width, kGameWidth), scale(height, kGameHeight)};
}

Size InternalSize(Size output, double aspect, int32_t lines) {
  const Shape shape(output, aspect);
  // The scale doesn't go below `narrow`: on 1600x1200 a request for 720 lines is raised to
  // 1280x960.
  return shape.At(std::max(shape.narrow, lines > 0 ? double(lines) / kGameHeight : shape.fit));
}

std::vector<int32_t> OfferedInternalLines(Size output, double aspect, int32_t current_lines) {
  const Shape shape(output, aspect);
  std::vector<int32_t> candidates(std::begin(kInternalLines), std::end(kInternalLines));
  candidates.insert(candidates.end(), {shape.least_lines, current_lines});
  // Drops what is too low, and also the output's full size and above, which the 0 added later
  // stands for. For 1920x1080 with no current lines the result is 0, 900, 720.
  std::erase_if(candidates, [&](int32_t lines) { return lines < shape.least_lines || lines >= shape.full_lines; });
  std::ranges::sort(candidates, std::greater());
  // `unique` finds only neighbours that are equal, so the sort has to come first.
  candidates.erase(std::ranges::unique(candidates).begin(), candidates.end());
  candidates.insert(candidates.begin(), 0);
  return candidates;
}

int32_t LinesForQuality(Size output, double aspect, UpscalingQuality quality) {
  const Shape shape(output, aspect);
  return std::max(shape.least_lines, static_cast<int32_t>(std::lround(shape.full_lines / QualityDivisor(quality))));
}

Size UpscaledRenderSize(Scaling scaling, Size output, double aspect, UpscalingQuality quality) {
  const Shape shape(output, aspect);
  const bool is_odd_one = scaling == Scaling::kTemporalOfTheCard && quality == UpscalingQuality::kBalanced;
  // Balanced on this one scaling takes 0.58 instead of 1 / 1.7: 2560x1440 becomes 1485x835, not
  // 1506x847. Unlike LinesForQuality, no least number of lines is applied here.
  const double share = is_odd_one ? 0.58 : 1 / QualityDivisor(quality);
  const Size full = shape.At(std::max(shape.narrow, shape.fit));
  return {static_cast<int32_t>(std::lround(full.width * share)),
          static_cast<int32_t>(std::lround(full.height * share))};
}

std::vector<UpscalingQuality> QualityChoices(Scaling scaling, Size output, double aspect) {
  using enum UpscalingQuality;
  if (IsTemporal(scaling)) return {kNative, kQuality, kBalanced, kPerformance, kUltraPerformance};
  if (!EnlargesTheFinishedImage(scaling)) return {};
  // Those that still lower the resolution, and always the first.
  std::vector<UpscalingQuality> choices;
  int32_t lowest = Shape(output, aspect).full_lines;
  for (const UpscalingQuality quality : {kUltraQuality, kQuality, kBalanced, kPerformance, kUltraPerformance}) {
    const int32_t lines = LinesForQuality(output, aspect, quality);
    // On 1920x1080 the lines are 831, 720, and again 720 for balanced, so two choices remain. On
    // 1280x720 even the first stays at 720, but it is kept so that the list is not empty.
    if (lines >= lowest && !choices.empty()) break;
    choices.push_back(quality);
    lowest = lines;
  }
  return choices;
}

// Maps a quality that is not offered to one that is. Where nothing is offered, as with bilinear,
// it passes unchanged. FSR on 1920x1080 turns performance into quality, the last choice there,
// which gives the same 720 lines.
UpscalingQuality EffectiveUpscalingQuality(Scaling scaling, UpscalingQuality quality, Size output, double aspect) {
  using enum UpscalingQuality;
  const std::vector<UpscalingQuality> choices = QualityChoices(scaling, output, aspect);
  if (choices.empty() || std::ranges::find(choices, quality) != choices.end()) return quality;
  if (quality == kNative && EnlargesTheFinishedImage(scaling)) return kUltraQuality;
  if (quality == kUltraQuality && IsTemporal(scaling)) return kNative;
  return choices.back();
}

double SharpnessValue(Scaling scaling, int32_t index) { return SharpnessTable(scaling)[std::clamp(index, 0, 3)]; }

int32_t NearestSharpnessIndex(Scaling scaling, double value) {
  if (value < 0) return EnlargesTheFinishedImage(scaling) ? 2 : 0;  // the filter's own default
  const auto& table = SharpnessTable(scaling);
  const auto distance = [&](double entry) { return std::abs(entry - value); };
  // The position in the table is the index, and of two equally near entries the lower one wins.
  // With FSR, 0.8 lies nearest to 0.9 and gives 2.
  return static_cast<int32_t>(std::ranges::min_element(table, {}, distance) - table.begin());
}

}  // namespace launcher
