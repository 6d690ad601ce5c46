// Settings: Graphics. What draws the game, how large and how finely. VeltRenderer upscales and smooths the image, the
// emulated GPU (Xenos) doesn't, so the rows follow the renderer.
#include <algorithm>

#include "launcher/settings/categories.h"
#include "launcher/settings/device_choice.h"
#include "launcher/texts/fill.h"

namespace launcher {
namespace {

// One constant for the row's second choice and for its fixed value, so that the two texts stay the
// same.
constexpr const char* kXenos = "Xenos";

// Without Vulkan the row is disabled with Xenos as its value, and the help opens with the
// kVulkanNotFound text instead of the one about VeltRenderer. The help about Xenos follows in
// either case.
void AddRenderer(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  const std::string help = strings[options.vulkan_present ? text::kVeltRendererHelp : text::kVulkanNotFound];
  // `apply` runs after this function has returned, so it captures the options, which belong to the
  // App, and nothing local. Index 0 stands for VeltRenderer both here and in `apply`; swapping the
  // choices means changing both.
  AppendRow(context.list,
            {.key = "renderer",
             .label = strings[text::kRenderer],
             .help = help + " " + strings[text::kXenosHelp],
             .choices = {{"VeltRenderer", strings[text::kVeltRendererChoice], strings[text::kRecommendedBadge]},
                         {kXenos, strings[text::kXenosChoice]}},
             .index = options.velt_renderer ? 0 : 1,
             .disabled = !options.vulkan_present,
             .fixed_value = kXenos,
             .apply = [&options](int32_t index) { options.velt_renderer = index == 0; }});
}

// Offers Vulkan beside DirectX 12 only where it is present.
void AddApi(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  // use_vulkan can be set while Vulkan isn't present. The index is then 1 with a single choice,
  // and AppendRow lowers it to 0, so the row shows DirectX 12. The option itself keeps its value
  // until the player chooses.
  SettingRow row = {.key = "api",
                    .label = strings[text::kGraphicsApi],
                    .description = strings[text::kGraphicsApiHelp],
                    .choices = {{"DirectX 12"}},
                    .index = options.use_vulkan ? 1 : 0,
                    .indented = true,
                    .apply = [&options](int32_t index) { options.use_vulkan = index == 1; }};
  // Has to come second, since `apply` takes index 1 for Vulkan.
  if (options.vulkan_present) row.choices.push_back({"Vulkan"});
  AppendRow(context.list, std::move(row));
}

// Both renderers get this row; under Xenos it also carries a note about antialiasing, because
// AddXenosRows adds no such row.
void AddCard(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  SettingRow row = {.key = "gpu",
                    .label = strings[text::kGraphicsCard],
                    .description = strings[text::kGraphicsCardDescription],
                    .help = strings[text::kGraphicsCardHelp]};
  if (!options.velt_renderer) row.note = strings[text::kXenosLacksAntialiasing];
  // The automatic choice goes first, then the adapters in the order of the options. OfferDevices
  // turns the list and the stored adapter into the row's choices.
  std::vector<DeviceChoice> cards = {{strings[text::kGraphicsCardAutomatic], ""}};
  for (const AdapterEntry& adapter : options.adapters) cards.push_back({adapter.name, adapter.identifier});
  OfferDevices(row, context.app, std::move(cards), options.gpu_adapter);
  AppendRow(context.list, std::move(row));
}

// The upscalers are meant to be used with medium sharpness: it comes and goes with them, another one stays.
void ChooseScaling(Options& options, Scaling scaling, Size output, double aspect) {
  // Positions in the choices of AddSharpness: 0 is off, 2 is medium. Reordering those choices
  // means changing these.
  constexpr int32_t kOff = 0, kMedium = 2;
  // Has to be read before options.scaling is overwritten below, or the old and new state would
  // look alike.
  const bool was_upscaled = options.scaling != Scaling::kBilinear, is_upscaled = scaling != Scaling::kBilinear;
  // With sharpness at 0, going from off to FSR 1 sets 2, and going back to off sets 0 again. A
  // sharpness of 3 passes both tests untouched, and a change from FSR 1 to NIS leaves any value
  // alone. A 2 that the player picked while upscaling is cleared too.
  if (is_upscaled && !was_upscaled && options.sharpness_index == kOff) options.sharpness_index = kMedium;
  if (!is_upscaled && was_upscaled && options.sharpness_index == kMedium) options.sharpness_index = kOff;
  options.scaling = scaling;
  // The old quality may not suit the new scaling, so it is fitted right away instead of waiting
  // for KeepToOffered in the next frame.
  options.upscaling_quality = EffectiveUpscalingQuality(scaling, options.upscaling_quality, output, aspect);
}

// The choices stand in the order of the Scaling values, because the index is a plain cast in both
// directions. KeepToOffered has already replaced values beyond kNis, the last one listed.
void AddUpscaling(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  AppendRow(context.list, {.key = "scaling",
                           .label = strings[text::kUpscaling],
                           .description = strings[text::kUpscalingDescription],
                           .help = strings[text::kUpscalingHelpNativeOnly],
                           .choices = {{strings[text::kUpscalingOff], strings[text::kUpscalingOffChoice]},
                                       {"AMD FSR 1", strings[text::kFsr1Choice]},
                                       {"NVIDIA NIS", strings[text::kNisChoice]}},
                           .index = static_cast<int32_t>(options.scaling),
                           .apply = [&options, output = context.output, aspect = context.aspect](int32_t index) {
                             // The output and aspect are copies because the RowContext is a
                             // temporary of App::SettingsPage and is gone when DrawRowList calls
                             // this.
                             ChooseScaling(options, Scaling{index}, output, aspect);
                           }});
}

// The choices stand for these values of the option. One that isn't offered now, as by a smaller monitor, waits.
template <typename Value>
void ChooseAmong(SettingRow& row, const std::vector<Value>& values, Value& option) {
  // A value that isn't among the choices shows the first one, but the option isn't written. It
  // shows again once its value is back on offer, unless the player has chosen something else
  // meanwhile.
  const auto chosen = std::ranges::find(values, option);
  row.index = chosen == values.end() ? 0 : static_cast<int32_t>(chosen - values.begin());
  // The values are copied since the callers pass local or temporary vectors. The option is held by
  // reference and must outlive the row, as the App's options do.
  row.apply = [values, &option](int32_t index) { option = values[index]; };
}

// Goes from quality to lines to size, so the quality row and the locked resolution row name the
// same size for a quality.
std::string SizeOfQuality(const RowContext& context, UpscalingQuality quality) {
  const int32_t lines = LinesForQuality(context.output, context.aspect, quality);
  return SizeText(InternalSize(context.output, context.aspect, lines));
}

// The list of qualities changes with the scaling, the output and the aspect, so a choice's
// position doesn't identify a quality. ChooseAmong therefore maps by value.
void AddQuality(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  SettingRow row = {.key = "quality",
                    .label = strings[text::kUpscalingQuality],
                    .help = strings[text::kUpscalingQualityHelpLimited],
                    .indented = true};
  const std::vector<UpscalingQuality> qualities = QualityChoices(options.scaling, context.output, context.aspect);
  for (const UpscalingQuality quality : qualities) {
    const std::string size = SizeOfQuality(context, quality);
    // The name is found by offset: the text ids from kUpscaleNative on must follow one another in
    // the order of UpscalingQuality.
    row.choices.push_back({strings[text::kUpscaleNative + static_cast<int32_t>(quality)],
                           Fill(strings[text::kUpscaleDrawnAt], size.c_str())});
  }
  ChooseAmong(row, qualities, options.upscaling_quality);
  AppendRow(context.list, std::move(row));
}

// Zero lines means automatic, and the size in brackets tells what that comes to on this output.
// Only a fixed choice that gives exactly 1280 × 720 is marked as the original resolution.
std::string ResolutionText(const RowContext& context, int32_t lines) {
  const Strings& strings = context.app.strings;
  const Size size = InternalSize(context.output, context.aspect, lines);
  if (lines == 0) return std::string(strings[text::kAutomatic]) + " (" + SizeText(size) + ")";
  return size == Size{1280, 720} ? SizeText(size) + " " + strings[text::kOriginalResolution] : SizeText(size);
}

// While an upscaler is on, the quality decides the size: the row is locked and shows the result.
// resolution_lines isn't touched, so the player's own choice is back when upscaling is switched
// off.
void AddInternalResolution(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  SettingRow row = {.key = "internal",
                    .label = strings[text::kInternalResolution],
                    .description = strings[text::kInternalResolutionHelp],
                    .help = strings[text::kInternalResolutionHelp],
                    .indented = true};
  if (options.scaling != Scaling::kBilinear) {
    row.description = strings[text::kResolutionSetByQuality];
    row.disabled = true;
    row.fixed_value = SizeOfQuality(context, options.upscaling_quality);
  } else {
    // The same vector feeds the labels and ChooseAmong, which keeps label and value at the same
    // index.
    const std::vector<int32_t> offered = OfferedInternalLines(context.output, context.aspect, options.resolution_lines);
    for (const int32_t lines : offered) row.choices.push_back({ResolutionText(context, lines)});
    ChooseAmong(row, offered, options.resolution_lines);
  }
  AppendRow(context.list, std::move(row));
}

// Shares its key with the VeltRenderer's resolution row. The two don't meet in one list, because
// AddGraphicsRows adds the rows of one renderer or the other.
void AddXenosResolution(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  // A scale of {2, 2} gives "2560 × 1440 (2×)", which then stands in brackets after the word for
  // automatic.
  const std::string automatic = ScaleText(context.app, AutoXenosScale(context.output));
  SettingRow row = {.key = "internal",
                    .label = strings[text::kInternalResolution],
                    .description = Fill(strings[text::kResolutionTimesWhole], 1280, 720),
                    .choices = {{std::string(strings[text::kAutomatic]) + " (" + automatic + ")"}},
                    .index = options.render_scale,
                    .apply = [&options](int32_t index) { options.render_scale = index; }};
  // Starts at 1 because automatic already holds index 0. So the index is the stored render_scale
  // itself: 3 means 3840 × 2160.
  for (int32_t scale = 1; scale <= 3; ++scale) row.choices.push_back({ScaleText(context.app, {scale, scale})});
  AppendRow(context.list, std::move(row));
}

// The choices must keep the order of the Antialiasing values, as the index is cast to and from
// them.
void AddAntialiasing(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  AppendRow(context.list, {.key = "aa",
                           .label = strings[text::kAntialiasing],
                           .description = strings[text::kAntialiasingHelp],
                           .choices = {{"SMAA"}, {"FXAA"}, {strings[text::kAntialiasingNone]}},
                           .index = static_cast<int32_t>(options.antialiasing),
                           .apply = [&options](int32_t index) { options.antialiasing = Antialiasing{index}; }});
}

// The index is stored as it is. ChooseScaling counts on off being 0 and medium being 2.
void AddSharpness(const RowContext& context) {
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  AppendRow(context.list, {.key = "sharpness",
                           .label = strings[text::kSharpness],
                           .description = strings[text::kSharpnessDescription],
                           .help = strings[text::kSharpnessHelp],
                           .choices = {{strings[text::kSharpnessOff]},
                                       {strings[text::kLevelLow]},
                                       {strings[text::kLevelMedium]},
                                       {strings[text::kLevelHigh]}},
                           .index = options.sharpness_index,
                           .apply = [&options](int32_t index) { options.sharpness_index = index; }});
}

void AddAnisotropicFiltering(const RowContext& context) {
  const Strings& strings = context.app.strings;
  SettingRow row = {.key = "anisotropic",
                    .label = strings[text::kAnisotropicFiltering],
                    .description = strings[text::kAnisotropicFilteringHelp],
                    .choices = {{strings[text::kOff]}, {"2×"}, {"4×"}, {"8×"}, {"16×"}}};
  // Index and stored value differ here: a stored 3 is at position 2 and shows "4×", and choosing
  // "16×" at position 4 stores 5. A value outside the list, such as 1, shows as off.
  ChooseAmong<int32_t>(row, {0, 2, 3, 4, 5}, context.app.options.anisotropic_override);
  AppendRow(context.list, std::move(row));
}

// The choices follow the order of the AmbientOcclusion values, with kOriginal first.
void AddAmbientOcclusion(const RowContext& context) {
  constexpr const char* kOriginal = "Original";
  const Strings& strings = context.app.strings;
  Options& options = context.app.options;
  SettingRow row = {.key = "ambient_occlusion",
                    .label = strings[text::kAmbientOcclusion],
                    .description = strings[text::kAmbientOcclusionDescription],
                    .help = strings[text::kAmbientOcclusionHelp],
                    .choices = {{kOriginal},
                                {strings[text::kLevelLow]},
                                {strings[text::kLevelMedium]},
                                {strings[text::kLevelHigh]},
                                {"Ultra"}},
                    .index = static_cast<int32_t>(options.ambient_occlusion),
                    .apply = [&options](int32_t index) { options.ambient_occlusion = AmbientOcclusion{index}; }};
  // Under Xenos the row stays in view but is locked to the original look, and both texts say why.
  // The stored level is kept for a return to VeltRenderer.
  if (!options.velt_renderer) {
    row.description = row.help = strings[text::kOnlyWithVeltRenderer];
    row.disabled = true;
    row.fixed_value = kOriginal;
  }
  AppendRow(context.list, std::move(row));
}

// What the screen no longer allows makes way for what it does.
void KeepToOffered(const RowContext& context) {
  Options& options = context.app.options;
  // Comes first because the quality below is fitted to the scaling that remains. Changing the
  // options here doesn't count as a change in App::SettingsPage, so by itself it doesn't save
  // them.
  if (options.scaling > Scaling::kNis) options.scaling = Scaling::kBilinear;
  options.upscaling_quality =
      EffectiveUpscalingQuality(options.scaling, options.upscaling_quality, context.output, context.aspect);
}

// The order matters twice. KeepToOffered runs before the rows read the options, and each heading
// is set just before the row that should carry it, since the next appended row takes it.
void AddVeltRendererRows(const RowContext& context) {
  const Strings& strings = context.app.strings;
  KeepToOffered(context);
  AddCard(context);
  context.list.pending_heading = strings[text::kUpscaling];
  AddUpscaling(context);
  // Without upscaling there is no quality to choose, and the internal resolution below can be set
  // directly.
  if (context.app.options.scaling != Scaling::kBilinear) AddQuality(context);
  AddInternalResolution(context);
  game::AddGroupRows(context, game::ToggleGroup::kGraphics, true);
  context.list.pending_heading = strings[text::kSectionImage];
  AddAntialiasing(context);
  AddSharpness(context);
}

// Has no upscaling, quality, antialiasing or sharpness rows. The image heading lands on the
// resolution row.
void AddXenosRows(const RowContext& context) {
  AddApi(context);
  AddCard(context);
  context.list.pending_heading = context.app.strings[text::kSectionImage];
  AddXenosResolution(context);
}

}  // namespace

// The rows are made from the options as they are before this frame's input, so a switch of
// renderer changes the list in the next frame.
void AddGraphicsRows(const RowContext& context) {
  context.list.pending_heading = context.app.strings[text::kRenderer];
  AddRenderer(context);
  if (context.app.options.velt_renderer)
    AddVeltRendererRows(context);
  else
    AddXenosRows(context);
  // These two rows set no heading of their own: they continue the image section that either branch
  // has opened.
  AddAnisotropicFiltering(context);
  AddAmbientOcclusion(context);
}

}  // namespace launcher
