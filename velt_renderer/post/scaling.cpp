/*
 * Scales and sharpens a picture into a rectangle of a target, with FSR 1, NVIDIA Image Scaling or
 * CAS. Initialize comes first: it turns the sharpness into each filter's own units and creates the
 * passes that the filter needs. Apply then picks the filter's method, which returns a text that
 * names the passes it ran, or an empty one before anything is drawn into the target, so that the
 * caller can still fill it another way. Larger enlargements go through intermediate images. The
 * pixel passes share one constant buffer and the NIS passes another, each written just before a
 * pass runs.
 */
#include "velt_renderer/post/scaling.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "rex/logging.h"
#include "velt_renderer/device/glsl.h"
#include "velt_renderer/post/nis_coefficients.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

constexpr TEXTURE_FORMAT kIntermediateFormat = TEX_FORMAT_RGBA16_FLOAT;

// Must match the shaders' ScalingConstants block; members of 16 bytes each leave no gaps between
// them. DrawPass puts the source's width and height into size, then the rectangle's, and uses two
// values of origin and one of param.
struct ScalingConstants {
  int32_t origin[4];
  float size[4];
  float param[4];
};

struct NisConstants {  // as the shaders' const_buffer
  float detect_ratio = 2 * 1127.0f / 1024, detect_threshold = 64 / 1024.0f, min_contrast_ratio = 2,
        ratio_norm = 1 / 8.0f;
  float contrast_boost = 1, epsilon = 1 / 255.0f, sharp_start_y = 0.45f, sharp_scale_y = 1 / 0.45f;
  float strength_min, strength_scale, limit_min, limit_scale;
  float scale_x, scale_y, output_norm_x, output_norm_y, source_norm_x, source_norm_y;
  uint32_t input_x = 0, input_y = 0, input_width, input_height;
  uint32_t output_x = 0, output_y = 0, output_width, output_height;
  uint32_t reserved[38] = {};
};
// 26 values and 38 reserved ones of 4 bytes make 64 * 4 = 256, so a new field has to take its
// place from reserved.
static_assert(sizeof(NisConstants) == 256);

// Packs four taps into each RGBA32 texel and gives each phase a row: with 8 taps a row would be 2
// texels of 16 bytes, the 32 bytes of taps[0]. The tap count must be a multiple of 4.
RefPtr<ITexture> CreateTaps(IRenderDevice* device, const char* name, const float (&taps)[kNisPhases][kNisTaps]) {
  TextureDesc desc;
  desc.Name = name;
  desc.Width = kNisTaps / 4;
  desc.Height = kNisPhases;
  desc.Format = TEX_FORMAT_RGBA32_FLOAT;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  desc.Usage = USAGE_IMMUTABLE;
  TextureSubResData level;
  level.pData = taps;
  level.Stride = sizeof taps[0];
  const TextureData all{&level, 1};
  return device->CreateTexture(desc, &all);
}

std::string CountPasses(size_t count, const char* name) {
  return fmt::format("{} {} pass{}", count, name, count == 1 ? "" : "es");
}

}  // namespace

// Splits an enlargement into steps of equal ratio, each about twofold at most. From 1280x720 to
// 3840x2160 the ratio is 3, and log2(3) = 1.58 is rounded up to 2 steps: 2217x1247, then
// 3840x2160. The list is empty when the size stays the same or shrinks in either direction. Width
// and height must not be 0, which Apply sees to.
std::vector<std::pair<uint32_t, uint32_t>> UpscaleSteps(uint32_t width, uint32_t height, uint32_t to_width,
                                                        uint32_t to_height) {
  if (to_width < width || to_height < height || (to_width == width && to_height == height)) return {};
  const double across = double(to_width) / width, down = double(to_height) / height;
  // The small deduction keeps a ratio of 4 at 2 steps even if log2 comes out a hair above 2.
  const int count = std::max(1, int(std::ceil(std::log2(std::max(across, down)) - 1e-9)));
  std::vector<std::pair<uint32_t, uint32_t>> steps;
  for (int i = 1; i < count; ++i) {
    const double part = double(i) / count;
    steps.emplace_back(std::lround(width * std::pow(across, part)), std::lround(height * std::pow(down, part)));
  }
  steps.emplace_back(to_width, to_height);
  return steps;
}

Scaling::Filter Scaling::ParseFilter(std::string_view text) {
  if (text == "fsr") return Filter::kFsr1;
  if (text == "nis") return Filter::kNis;
  if (text != "bilinear") rex::log::Warn("[velt_renderer] scaling \"{}\" unknown: bilinear", text);
  return Filter::kBilinear;
}

// Indexed by the enum's value, so the names must stand in the order of Filter.
const char* Scaling::FilterName(Filter filter) {
  static constexpr const char* kNames[] = {"bilinear", "AMD FSR 1", "NVIDIA Image Scaling"};
  return kNames[size_t(filter)];
}

// A negative value asks for each filter's default: RCAS at 0.2 stops, NIS at 0.5, no CAS. 0 turns
// RCAS and CAS off, which -1 stands for in their fields. RCAS counts in stops, where 0 is the
// sharpest, so 0.75 becomes (1 - 0.75) * 2 = 0.5 stops and 1 becomes 0.
void Scaling::SetSharpness(double sharpness) {
  const float value = std::min(float(sharpness), 1.0f);
  rcas_stops_ = value < 0 ? 0.2f : value == 0 ? -1 : (1 - value) * 2;
  nis_sharpness_ = value < 0 ? 0.5f : value;
  cas_sharpness_ = value > 0 ? value : -1;
}

bool Scaling::Initialize(IRenderDevice* device, Filter filter, double sharpness, std::string label) {
  device_ = device;
  filter_ = filter;
  label_ = std::move(label);
  SetSharpness(sharpness);
  if (filter == Filter::kBilinear && cas_sharpness_ < 0) {
    rex::log::Info("[velt_renderer] scaling {}: bilinear, not sharpened", label_);
    return true;
  }
  active_ = constants_.Create(device, "VeltRenderer scaling constants", sizeof(ScalingConstants)) && CreateFilter();
  if (active_) {
    rex::log::Info("[velt_renderer] scaling {}: {}, {}", label_, FilterName(filter), DescribeFilter());
  } else {
    rex::log::Error("[velt_renderer] scaling {} ({}) could not be set up: bilinear instead", label_,
                    FilterName(filter));
  }
  return active_;
}

std::string Scaling::DescribeFilter() const {
  switch (filter_) {
    case Filter::kNis:
      return fmt::format("sharpness {:.2f}", nis_sharpness_);
    case Filter::kFsr1:
      return rcas_stops_ >= 0 ? fmt::format("RCAS at {:.2f} stops", rcas_stops_) : "without RCAS";
    case Filter::kBilinear:
      break;
  }
  return fmt::format("AMD CAS at {:.2f}", cas_sharpness_);
}

// Every pass is tried in the format between passes, so that a driver that refuses one is known from the start.
bool Scaling::CreateFilter() {
  if (filter_ == Filter::kNis) return CreateNis();
  if (filter_ == Filter::kBilinear) return GetPass(ScalingPass::kCas, kIntermediateFormat);
  // Kept in a variable so that RCAS is tried, and its errors logged, even when EASU was refused.
  const bool scales = GetPass(ScalingPass::kEasu, kIntermediateFormat);
  return GetPass(ScalingPass::kRcas, kIntermediateFormat) && scales;
}

bool Scaling::CreateNis() {
  const ADAPTER_VENDOR vendor = device_->GetAdapterInfo().Vendor;
  nis_threads_ = vendor == ADAPTER_VENDOR_AMD || vendor == ADAPTER_VENDOR_INTEL ? 256 : 128;
  nis_taps_ = {CreateTaps(device_, "VeltRenderer NIS scaler coefficients", kNisScalerTaps),
               CreateTaps(device_, "VeltRenderer NIS sharpening coefficients", kNisSharpenTaps)};
  if (!nis_constants_.Create(device_, "VeltRenderer NIS constants", sizeof(NisConstants)) || !nis_taps_[0] ||
      !nis_taps_[1]) {
    return false;
  }
  constexpr PassTexture kTextures[] = {{"in_texture"}, {"coef_scaler"}, {"coef_usm"}};
  constexpr const char* kImages[] = {"out_texture"};
  // Index 0 is the scaler and 1 the sharpener. The sharpener takes only the first of kTextures, so
  // in_texture has to stay in front.
  for (const ScalingPass pass : {ScalingPass::kNisScaler, ScalingPass::kNisSharpen}) {
    const bool scales = pass == ScalingPass::kNisScaler;
    const std::string source = ScalingPassSource(pass, nis_threads_);
    if (!nis_passes_[!scales].Create(
            device_, {ScalingPassName(pass), source, std::span(kTextures).first(scales ? 3 : 1), kImages,
                      "const_buffer", nis_constants_.buffer()})) {
      return false;
    }
  }
  nis_passes_[0].Set("coef_scaler", nis_taps_[0]->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  nis_passes_[0].Set("coef_usm", nis_taps_[1]->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE));
  return true;
}

// Makes a pass at its first use for a target format, as a pipeline is tied to one. A failed pass
// stays in the map too, so it gives null from then on and isn't compiled again for each picture.
FullScreenPass* Scaling::GetPass(ScalingPass pass, TEXTURE_FORMAT format) {
  const auto [entry, is_new] = passes_.try_emplace({format, pass});
  if (is_new) {
    constexpr PassTexture kSource[] = {{"source"}};
    entry->second.Create(device_, {ScalingPassName(pass), kFullScreenVertexShader, ScalingPassSource(pass, 0), kSource,
                                   format, "ScalingConstants", constants_.buffer()});
  }
  return entry->second ? &entry->second : nullptr;
}

// Step i reads what step i - 1 wrote, so neighbouring slots must be different textures. The bind
// flags cover being drawn into, written by the compute passes and sampled afterwards.
ITexture* Scaling::Intermediate(size_t slot, uint32_t width, uint32_t height) {
  return intermediates_[slot % intermediates_.size()].Get(
      device_, "VeltRenderer scaling intermediate", width, height, kIntermediateFormat,
      BIND_SHADER_RESOURCE | BIND_RENDER_TARGET | BIND_UNORDERED_ACCESS);
}

bool Scaling::DrawPass(IDeviceContext* context, ScalingPass which, const Image& source, ITextureView* target,
                       const BlitRect& rect, float sharpness) {
  FullScreenPass* pass = GetPass(which, target->GetDesc().Format);
  const ScalingConstants constants{{rect.x, rect.y, 0, 0},
                                   {float(source.width), float(source.height), float(rect.width), float(rect.height)},
                                   {sharpness, 0, 0, 0}};
  if (!pass || !constants_.Write(context, &constants, sizeof constants)) return false;
  pass->SetTexture("source", source.view);
  pass->Draw(context, target, rect);
  return true;
}

bool Scaling::DispatchNis(IDeviceContext* context, const Image& source, ITexture* target, float sharpness) {
  // The scale comes from the part of the source in use, the norms from the whole texture: 1280
  // pixels used of 1920 give scale_x 1280 / to.Width but source_norm_x 1 / 1920.
  const TextureDesc &from = source.view->GetTexture()->GetDesc(), &to = target->GetDesc();
  const bool scales = source.width != to.Width || source.height != to.Height;
  // Centres the sharpness on 0. Each strength or limit scale is the distance from its minimum to
  // its maximum, so the minimum is worked out first. At 0.5, h is 0 and the strength runs from 0.4
  // to 1.6, a scale of 1.2; at 1 it runs from 1.15 to 2.725.
  const float h = std::clamp(sharpness, 0.0f, 1.0f) - 0.5f;
  const float m = h >= 0 ? 1.25f : 1.0f, larger_m = h >= 0 ? 1.25f : 1.75f;
  NisConstants constants{};
  constants.strength_min = std::max(0.0f, 0.4f + 1.2f * h * m);
  constants.strength_scale = 1.6f + 1.8f * h * larger_m - constants.strength_min;
  constants.limit_min = std::max(0.1f, 0.14f + 0.32f * h * m);
  constants.limit_scale = 0.5f + 0.6f * h * m - constants.limit_min;
  constants.scale_x = float(source.width) / float(to.Width);
  constants.scale_y = float(source.height) / float(to.Height);
  constants.output_norm_x = 1 / float(to.Width);
  constants.output_norm_y = 1 / float(to.Height);
  constants.source_norm_x = 1 / float(from.Width);
  constants.source_norm_y = 1 / float(from.Height);
  constants.input_width = source.width;
  constants.input_height = source.height;
  constants.output_width = to.Width;
  constants.output_height = to.Height;
  if (!nis_constants_.Write(context, &constants, sizeof constants)) return false;

  ComputePass& pass = nis_passes_[!scales];
  pass.Set("in_texture", source.view);
  pass.Set("out_texture", target->GetDefaultView(TEXTURE_VIEW_UNORDERED_ACCESS));
  const uint32_t block_height = NisBlockHeight(scales ? ScalingPass::kNisScaler : ScalingPass::kNisSharpen);
  // Rounds up so that the edges are covered: with blocks 32 wide, 1000 pixels would take (1000 +
  // 31) / 32 = 32 blocks.
  pass.Dispatch(context, (to.Width + kNisBlockWidth - 1) / kNisBlockWidth,
                (to.Height + block_height - 1) / block_height);
  return true;
}

std::string Scaling::ApplyNis(IDeviceContext* context, Blitter& blitter, Image source, ITextureView* target,
                              const BlitRect& rect) {
  auto steps = UpscaleSteps(source.width, source.height, rect.width, rect.height);
  const bool sharpens_only = source.width == rect.width && source.height == rect.height;
  // UpscaleSteps gives nothing for equal sizes, so sharpening alone is put in as one step of the
  // same size.
  if (sharpens_only && nis_sharpness_ > 0) steps = {{source.width, source.height}};
  if (steps.empty()) return "";
  for (size_t i = 0; i < steps.size(); ++i) {
    ITexture* to = Intermediate(i, steps[i].first, steps[i].second);
    const bool is_last = i + 1 == steps.size();
    // Only the last step gets the sharpness; otherwise each one would sharpen the result of the
    // one before again.
    if (!to || !DispatchNis(context, source, to, is_last ? nis_sharpness_ : 0)) return "";
    source = {to->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), steps[i].first, steps[i].second};
  }
  // The compute passes write whole images, so the result is copied into the rectangle here. The
  // pipeline is checked first, while giving up still leaves the target untouched.
  if (!blitter.GetPipeline(BlitKind::kColor, target->GetDesc().Format, 0)) return "";
  blitter.Blit(context, source.view, BlitKind::kColor, {0, 0, source.width, source.height}, target, rect);
  return sharpens_only ? "NVSharpen" : CountPasses(steps.size(), "NVScaler");
}

// With RCAS, every EASU step goes to an intermediate image and RCAS alone writes to the target;
// without it, the last EASU step does. 1280x720 to 3840x2160 thus gives "2 EASU passes, RCAS", and
// equal sizes run RCAS alone.
std::string Scaling::ApplyFsr1(IDeviceContext* context, Image source, ITextureView* target, const BlitRect& rect) {
  const auto steps = UpscaleSteps(source.width, source.height, rect.width, rect.height);
  const bool same_size = source.width == rect.width && source.height == rect.height;
  const bool sharpens = rcas_stops_ >= 0;
  if (steps.empty() && !(same_size && sharpens)) return "";
  for (size_t i = 0; i < steps.size(); ++i) {
    if (i + 1 == steps.size() && !sharpens) {
      return DrawPass(context, ScalingPass::kEasu, source, target, rect, 0) ? CountPasses(steps.size(), "EASU") : "";
    }
    const BlitRect whole{0, 0, steps[i].first, steps[i].second};
    ITexture* to = Intermediate(i, whole.width, whole.height);
    if (!to ||
        !DrawPass(context, ScalingPass::kEasu, source, to->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), whole, 0)) {
      return "";
    }
    source = {to->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), whole.width, whole.height};
  }
  if (!DrawPass(context, ScalingPass::kRcas, source, target, rect, rcas_stops_)) return "";
  return CountPasses(steps.size(), "EASU") + ", RCAS";
}

std::string Scaling::ApplyCas(IDeviceContext* context, Blitter& blitter, Image source, ITextureView* target,
                              const BlitRect& rect) {
  constexpr double kLargestArea = 4;  // by which one pass may enlarge
  const bool same_size = source.width == rect.width && source.height == rect.height;
  // 1280x720 to 2560x1440 is exactly 4 times the area and takes one pass; 3840x2160 is 9 times and
  // goes through the bilinear blit first. The products are doubles so that they can't overflow 32
  // bits.
  if (double(source.width) * kLargestArea * source.height >= double(rect.width) * rect.height) {
    if (!DrawPass(context, ScalingPass::kCas, source, target, rect, cas_sharpness_)) return "";
    return same_size ? "CAS" : "CAS, scaling";
  }
  ITexture* scaled = Intermediate(0, rect.width, rect.height);
  if (!scaled || !blitter.GetPipeline(BlitKind::kScaled, kIntermediateFormat, 0)) return "";
  const BlitRect whole{0, 0, rect.width, rect.height};
  blitter.Blit(context, source.view, BlitKind::kScaled, {0, 0, source.width, source.height},
               scaled->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET), whole);
  const Image larger{scaled->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE), rect.width, rect.height};
  return DrawPass(context, ScalingPass::kCas, larger, target, rect, cas_sharpness_) ? "bilinear, then CAS" : "";
}

bool Scaling::Apply(IDeviceContext* context, Blitter& blitter, ITextureView* source, uint32_t width, uint32_t height,
                    ITextureView* target, const BlitRect& rect) {
  if (!active_ || !source || !target || width == 0 || height == 0 || rect.width == 0 || rect.height == 0) return false;
  const Image image{source, width, height};
  std::string description;
  switch (filter_) {
    case Filter::kNis:
      description = ApplyNis(context, blitter, image, target, rect);
      break;
    case Filter::kFsr1:
      description = ApplyFsr1(context, image, target, rect);
      break;
    case Filter::kBilinear:
      description = ApplyCas(context, blitter, image, target, rect);
      break;
  }
  if (description.empty()) return false;
  LogSizes(image, rect, description);
  ++applications_;
  return true;
}

void Scaling::LogSizes(const Image& source, const BlitRect& rect, const std::string& description) {
  const std::array<uint32_t, 4> sizes{source.width, source.height, rect.width, rect.height};
  // Stores the new sizes and compares the old ones, so a line is logged when they change and not
  // for each picture.
  if (std::exchange(logged_sizes_, sizes) == sizes) return;
  rex::log::Info("[velt_renderer] scaling {}: {}x{} into {}x{} with {}: {}", label_, source.width, source.height,
                 rect.width, rect.height, FilterName(filter_), description);
}

}  // namespace velt_renderer
