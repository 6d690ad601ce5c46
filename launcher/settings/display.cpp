// Settings: Display. Where the game opens, how its image fills the screen and how smoothly it runs.
#include <algorithm>

#include "launcher/settings/categories.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

// Offered whatever the renderer, beside the screen's own format.
constexpr double kSixteenByNine = 16.0 / 9.0;
constexpr SwitchSetting kVSync = {"vsync", &Options::vsync, text::kVSync, text::kVSyncDescription, text::kVSyncHelp};

void AddMonitor(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  // options.monitor counts from 1 and the row's index from 0, so monitor 2 is index 1. Both
  // conversions, here and in apply, must change together.
  SettingRow row = {.key = "monitor",
                    .label = strings[text::kMonitor],
                    .description = strings[text::kMonitorHelp],
                    .index = options.monitor - 1,
                    .apply = [&options](int32_t index) {
                      options.monitor = index + 1;
                      // Must follow the assignment, so that it sees the newly chosen monitor.
                      options.OnMonitorChanged();
                    }};
  for (const MonitorEntry& monitor : options.monitors) {
    const std::string name = monitor.name.empty() ? strings[text::kMonitor] : monitor.name;
    // Taken before the entry is added, so the number shown equals the value that options.monitor
    // gets for it. A monitor without a name shows the general label after its number.
    const std::string number = std::to_string(row.choices.size() + 1);
    row.choices.push_back({.text = number + ": " + name + " — " + SizeText(monitor.size)});
  }
  AppendRow(context.list, std::move(row));
}

void AddDisplayMode(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  // The choices stand in the order of DisplayMode's values, as the index is cast to and from it
  // directly.
  AppendRow(context.list,
            {.key = "display",
             .label = strings[text::kDisplayMode],
             .description = strings[text::kDisplayModeHelp],
             .choices = {{strings[text::kFullscreen]}, {strings[text::kBorderless]}, {strings[text::kWindow]}},
             .index = static_cast<int32_t>(options.display_mode),
             .apply = [&options](int32_t index) { options.display_mode = static_cast<DisplayMode>(index); }});
}

void AddResolution(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  // A copy, which apply keeps too: an index then refers to the sizes that this row was built with,
  // even if options.display_modes has changed since.
  const std::vector<Size> modes = options.display_modes;
  const auto current = std::ranges::find(modes, Size{options.window_width, options.window_height});
  // A window size that is not among the modes shows the first one, but the options keep the old
  // size until the player picks another.
  SettingRow row = {.key = "resolution",
                    .label = strings[text::kResolution],
                    .description = strings[text::kResolutionOfWindow],
                    .index = current == modes.end() ? 0 : static_cast<int32_t>(current - modes.begin()),
                    .indented = true,
                    .apply = [&options, modes](int32_t index) {
                      options.window_width = modes[index].width;
                      options.window_height = modes[index].height;
                    }};
  for (const Size& mode : modes) row.choices.push_back({.text = SizeText(mode)});
  // Outside window mode the row is locked and shows the chosen monitor's size instead. The stored
  // window size is left alone and is shown again once the mode is back to window.
  if (options.display_mode != DisplayMode::kWindow) {
    row.disabled = true;
    row.fixed_value = Fill(strings[text::kValueOfMonitor], SizeText(options.ChosenMonitor().size).c_str());
    row.description = strings[text::kMonitorsInFullscreen];
    row.help = strings[text::kResolutionOfMonitor];
  }
  AppendRow(context.list, std::move(row));
}

// The formats that the game can be shown in, the narrowest first.
std::vector<double> ImageFormats(const Options& options, double screen) {
  // The screen's format comes first because the first of several equal ratios is the one kept.
  // With velt_renderer, the stored aspect is added as well, so that a value outside the fixed ones
  // can still be chosen.
  std::vector<double> candidates = {screen, kSixteenByNine};
  if (options.velt_renderer) candidates.insert(candidates.end(), {2.3889, 3.5556, options.aspect});
  std::vector<double> formats;
  for (const double candidate : candidates) {
    const auto is_same = [&](double format) { return RatiosEqual(format, candidate); };
    // Drops zero, which options.aspect holds while the format follows the screen, and near
    // duplicates. On a 16:9 screen without velt_renderer a single format remains; on a 16:10
    // screen there are two, 1.6 and 1.7778.
    if (candidate > 0 && std::ranges::none_of(formats, is_same)) formats.push_back(candidate);
  }
  std::ranges::sort(formats);
  return formats;
}

double CurrentFormat(const Options& options, double screen) {
  const bool is_offered = options.velt_renderer || RatiosEqual(options.aspect, kSixteenByNine);
  return options.aspect > 0 && is_offered ? options.aspect : screen;
}

void AddImageFormat(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  const double screen = AspectOf(context.output, 0);
  std::vector<double> formats = ImageFormats(options, screen);
  SettingRow row = {.key = "format", .label = strings[text::kImageFormat], .help = strings[text::kImageFormatHelp]};
  // With nothing to choose between, the row is locked and returned without choices or an apply
  // function.
  if (formats.size() == 1) {
    row.disabled = true;
    row.fixed_value = AspectName(kSixteenByNine);
    row.description = strings[text::kScreenIsWideAlready];
    return AppendRow(context.list, std::move(row));
  }

  // Iterates by reference because the screen's entry is changed to 0 below. The comparisons for an
  // entry must therefore come before that change.
  for (double& format : formats) {
    // The number of choices so far is the index that this format is about to get.
    if (RatiosEqual(format, CurrentFormat(options, screen))) row.index = static_cast<int32_t>(row.choices.size());
    RowChoice choice = {.text = AspectName(format)};
    if (RatiosEqual(format, screen)) {
      choice.description = strings[text::kFormatFillsScreen];
      choice.badge = strings[text::kYourScreen];
      format = 0;  // it follows the screen when the monitor changes
    } else {
      // An image wider than the screen, such as 2.3889 on 1.7778, is limited by the width and
      // leaves bars above and below. A narrower one leaves them at the sides.
      choice.description = strings[format > screen ? text::kFormatBarsAboveBelow : text::kFormatBarsAtSides];
    }
    row.choices.push_back(std::move(choice));
  }
  // Copies the formats after the loop, so that picking the screen's entry stores 0 and not its
  // present ratio. Captured earlier, it would fix the format to this screen.
  row.apply = [&options, formats](int32_t index) { options.aspect = formats[index]; };
  AppendRow(context.list, std::move(row));
}

void AddFrameRate(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  const int32_t refresh = options.ChosenMonitor().refresh;
  SettingRow row = {.key = "fps",
                    .label = strings[text::kFrameRate],
                    .description = strings[text::kFrameRateHelp],
                    .apply = [&options](int32_t index) { options.frame_rate = FrameRates()[index]; }};
  // The margin of one lets a rate pass that is just above the refresh rate: 60 FPS at 59 Hz keeps
  // the usual text, while 120 FPS at 60 Hz gets the one about VSync.
  if (options.vsync && options.frame_rate > refresh + 1)
    row.description = Fill(strings[text::kFrameRateByVSync], refresh);
  for (const int32_t rate : FrameRates()) {
    if (rate == options.frame_rate) row.index = static_cast<int32_t>(row.choices.size());
    row.choices.push_back({.text = std::to_string(rate) + " FPS"});
    // 60 FPS and less are done here; the faster rates also get the highlighted badge.
    if (rate <= 60) continue;
    row.choices.back().badge = strings[text::kExperimentalBadge];
    row.choices.back().badge_highlighted = true;
  }
  AppendRow(context.list, std::move(row));
}

}  // namespace

// The second heading is set only after the four screen rows are in, since both use the same field.
// The game's own display settings come last, under the second heading.
void AddDisplayRows(const RowContext& context) {
  context.list.pending_heading = context.app.strings[text::kSectionScreen];
  AddMonitor(context);
  AddDisplayMode(context);
  AddResolution(context);
  AddImageFormat(context);
  context.list.pending_heading = context.app.strings[text::kSectionSmoothness];
  AddFrameRate(context);
  AppendRow(context.list, SwitchRow(context.app, kVSync));
  game::AddGroupRows(context, game::ToggleGroup::kDisplay, false);
}

}  // namespace launcher
