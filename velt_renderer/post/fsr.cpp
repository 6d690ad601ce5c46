/*
 * Upscales a view with FSR through the shared FidelityFX wrapper. Dispatch works out from the
 * colour and output textures which context it needs, replaces the present one when sizes or flags
 * differ, and then records the upscale with the view's depth, motion, jitter and camera. The two
 * static functions are plain arithmetic that needs no context: the size to render at, and the
 * length of the jitter sequence.
 */
#include "velt_renderer/post/fsr.h"

#include <algorithm>

#include "rex/logging.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

FidelityFxFeature fsr_feature{"FSR 3.1"};

// Float formats are taken to hold linear light and others a nonlinear encoding. The answer chooses
// the context's flags and the dispatch's, which have to agree.
bool IsLinear(TEXTURE_FORMAT format) {
  return format == TEX_FORMAT_RGBA32_FLOAT || format == TEX_FORMAT_RGBA16_FLOAT || format == TEX_FORMAT_R11G11B10_FLOAT;
}

}  // namespace

Fsr::Fsr() : runtime_(fsr_feature) {}

bool Fsr::Load(IRenderDevice* device) { return runtime_.Load(device); }

std::pair<uint32_t, uint32_t> Fsr::RenderSize(uint32_t output_width, uint32_t output_height, int32_t quality) {
  constexpr float kRatios[] = {1.0f, 1.5f, 1.7f, 2.0f, 3.0f};
  // A quality outside 0 to 4 takes the nearest end. Sizes are cut down to whole pixels and never
  // reach 0: 1920x1080 at quality 3 gives 960x540, at quality 2 it gives 1129x635.
  const float ratio = kRatios[std::clamp(quality, 0, 4)];
  const auto reduce = [ratio](uint32_t size) { return std::max(uint32_t(float(size) / ratio), 1u); };
  return {reduce(output_width), reduce(output_height)};
}

uint32_t Fsr::JitterPhaseCount(uint32_t render_width, uint32_t output_width) {
  const float ratio = float(output_width) / float(std::max(render_width, 1u));
  // Eight places for each output pixel's worth of area: from 1280 to 1920 wide the ratio is 1.5,
  // and 8 * 1.5 * 1.5 gives 18. A width of 0 counts as 1, and the result is at least 1.
  return std::max(uint32_t(8 * ratio * ratio), 1u);
}

bool Fsr::CreateContext(IDeviceContext* context, const ffxCreateContextDescUpscale& wanted) {
  // Forgotten first, since the old context is gone even if the new one fails. They are set again
  // only on success, so they describe a context that exists.
  render_size_ = output_size_ = {};
  ffxCreateContextDescUpscale desc = wanted;
  desc.fpMessage = OnFidelityFxMessage<fsr_feature>;
  if (!runtime_.CreateContext(context, desc.header)) return false;
  render_size_ = desc.maxRenderSize;
  output_size_ = desc.maxUpscaleSize;
  flags_ = desc.flags;
  // The time since the old context's last frame means nothing to the new one; its first frame gets
  // the default interval.
  interval_.Restart();
  if (const auto version = runtime_.TakeVersion()) {
    rex::log::Info("[velt_renderer] FSR 3.1: AMD's {} upscaler, {}x{} to {}x{}{}", *version, render_size_.width,
                   render_size_.height, output_size_.width, output_size_.height,
                   flags_ & FFX_UPSCALE_ENABLE_HIGH_DYNAMIC_RANGE ? ", HDR" : ", LDR");
  }
  return true;
}

bool Fsr::Dispatch(IDeviceContext* context, ITexture* color, const TemporalView& view, ITexture* output) {
  if (!runtime_.loaded() || !color || !view || !output) return false;
  const TEXTURE_FORMAT color_format = color->GetDesc().Format, output_format = output->GetDesc().Format;
  // An unknown format maps to 0. Checked before the context is touched, so a texture that can't be
  // used doesn't cost a working context.
  if (!FfxSurfaceFormat(color_format) || !FfxSurfaceFormat(output_format)) {
    rex::log::Error("[velt_renderer] FSR 3.1: a format it does not take (color {}, output {})", int(color_format),
                    int(output_format));
    return false;
  }
  const bool linear = IsLinear(color_format);
  ffxCreateContextDescUpscale wanted;
  wanted.flags = linear ? FFX_UPSCALE_ENABLE_HIGH_DYNAMIC_RANGE | FFX_UPSCALE_ENABLE_AUTO_EXPOSURE
                        : FFX_UPSCALE_ENABLE_NON_LINEAR_COLORSPACE;
  wanted.maxRenderSize = FfxSize(color);
  wanted.maxUpscaleSize = FfxSize(output);
  // The flags count too: a change from RGBA16_FLOAT to RGBA8_UNORM colour at the same size needs
  // another context.
  const bool fits = runtime_.has_context() && render_size_ == wanted.maxRenderSize &&
                    output_size_ == wanted.maxUpscaleSize && flags_ == wanted.flags;
  if (!fits && !CreateContext(context, wanted)) return false;

  ffxDispatchDescUpscale desc;
  desc.color = FfxInput(context, color);
  desc.depth = FfxInput(context, view.depth);
  desc.motionVectors = FfxInput(context, view.motion);
  desc.output = FfxOutput(context, output);
  desc.jitterOffset = {view.jitter_x, view.jitter_y};
  desc.motionVectorScale = {1, 1};
  desc.renderSize = render_size_;
  desc.upscaleSize = output_size_;
  desc.frameTimeDelta = interval_.Next();
  desc.preExposure = 1;
  // A new context has no history to blend with, so its first frame is a reset even in a steady
  // view.
  desc.reset = view.reset || !fits;
  desc.cameraNear = view.camera.near_plane;
  desc.cameraFar = view.camera.far_plane;
  desc.cameraFovAngleVertical = view.camera.vertical_fov;
  desc.viewSpaceToMetersFactor = 1;
  if (!linear) desc.flags = FFX_UPSCALE_FLAG_NON_LINEAR_COLOR_SRGB;
  const uint32_t error = runtime_.Dispatch(context, desc);
  if (error == 0) return true;
  rex::log::Error("[velt_renderer] FSR 3.1: the upscale failed (FidelityFX error {})", error);
  return false;
}

}  // namespace velt_renderer
