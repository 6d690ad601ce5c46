/*
 * Takes the guest's display gamma ramp to the screen: it polls the graphics system for the ramp,
 * keeps a copy in a small integer texture, and draws the front buffer through it with the
 * blitter's kGamma. Apply draws into a texture of its own for later passes, ApplyToWindow straight
 * into the given target. Both first check that the pass can be had, then update the ramp, then
 * draw. A null or false result tells the caller that nothing was drawn.
 */
#include "velt_renderer/post/display_gamma.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstring>

#include "rex/logging.h"

namespace velt_renderer {
namespace {

using namespace Diligent;
using rex::system::DisplayGammaRamp;

// Row 0 holds the 256-entry table, rows 1 to 3 the segments of red, green and blue, where the
// kGamma shader looks for them.
constexpr uint32_t kRampWidth = 256, kRampRows = 4;
constexpr uint32_t k2_10_10_10 = 7, k2_10_10_10_As16 = 54;  // guest formats that go through the segments
constexpr TEXTURE_FORMAT kOutputFormat = TEX_FORMAT_RGBA16_FLOAT;

// The red that the segments give, out of 1023.
uint32_t PiecewiseRed(const DisplayGammaRamp& ramp, uint32_t input_of_255) {
  // The shader's steps in integers, to the nearest of 1023: 128 gives 131071 / 255 = 514, thus
  // segment 64 and two eighths of its slope.
  const uint32_t v = (input_of_255 * 1023 + 127) / 255;
  const uint32_t segment = ramp.pwl[v >> 3][0];
  // Base in the low half, rise over the segment in the high half. Full level is 65472 = 1023 * 64,
  // whose reciprocal is the shader's factor.
  const float level = (float(segment & 0xFFFF) + float(v & 7) * float(segment >> 16) * 0.125f) / 65472.0f;
  return uint32_t(std::min(1.0f, level) * 1023.0f + 0.5f);
}

}  // namespace

bool DisplayGamma::Initialize(IRenderDevice* device, rex::system::IGraphicsSystem* graphics_system) {
  device_ = device;
  if (!graphics_system || !graphics_system->GetDisplayGammaRamp(&ramp_)) {
    rex::log::Warn(
        "[velt_renderer] the graphics system does not report the display gamma ramp (SDK patch 0004 "
        "missing): presenting without it");
    return false;
  }
  TextureDesc desc;
  desc.Name = "VeltRenderer display gamma ramp";
  desc.Width = kRampWidth;
  desc.Height = kRampRows;
  desc.Format = TEX_FORMAT_R32_UINT;
  desc.BindFlags = BIND_SHADER_RESOURCE;
  ramp_texture_ = device->CreateTexture(desc);
  if (!ramp_texture_) return false;
  // Set last, as the sign that the ramp and its texture are there: Update and CanDraw do nothing
  // without it. has_ramp_ is left to Update, which sets it along with the upload.
  graphics_system_ = graphics_system;
  return true;
}

void DisplayGamma::Update(IDeviceContext* context) {
  DisplayGammaRamp now;
  if (!graphics_system_ || !graphics_system_->GetDisplayGammaRamp(&now)) return;
  if (has_ramp_ && now.version == ramp_.version) return;
  // A new version can bring the same contents. The version is then taken over, so that the next
  // call returns early, but nothing is uploaded.
  const bool changed = !has_ramp_ || std::memcmp(now.table, ramp_.table, sizeof now.table) != 0 ||
                       std::memcmp(now.pwl, ramp_.pwl, sizeof now.pwl) != 0;
  ramp_ = now;
  has_ramp_ = true;
  if (changed) Upload(context);
}

void DisplayGamma::Upload(IDeviceContext* context) {
  // Zeroed, since the segments fill only the start of their rows.
  std::array<std::array<uint32_t, kRampWidth>, kRampRows> texels{};
  std::copy(std::begin(ramp_.table), std::end(ramp_.table), texels[0].begin());
  for (size_t segment = 0; segment < std::size(ramp_.pwl); ++segment) {
    // The texture has one row per channel where the ramp has one entry per segment, so the two
    // indices change places.
    for (size_t channel = 0; channel < 3; ++channel) texels[1 + channel][segment] = ramp_.pwl[segment][channel];
  }
  TextureSubResData data;
  data.pData = texels.data();
  data.Stride = sizeof texels[0];
  context->UpdateTexture(ramp_texture_, 0, 0, {.MaxX = kRampWidth, .MaxY = kRampRows}, data,
                         RESOURCE_STATE_TRANSITION_MODE_TRANSITION, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
  LogRamp();
}

void DisplayGamma::LogRamp() const {
  std::string table, segments;
  for (const uint32_t input : {0, 32, 64, 128, 192, 255}) {
    // Red is in bits 20 to 29 of a table entry, as in the shader.
    table += fmt::format(" {}", ramp_.table[input] >> 20 & 0x3FF);
    segments += fmt::format(" {}", PiecewiseRed(ramp_, input));
  }
  rex::log::Info(
      "[velt_renderer] display gamma ramp {} (version {}); red at 0, 32, 64, 128, 192, 255 of 255, out of "
      "1023: table{}, piecewise linear{}",
      ramp_.version != 0 ? "written by the guest" : "at its default", ramp_.version, table, segments);
}

BlitOptions DisplayGamma::RampOptions(const FrontBuffer& picture) {
  const bool piecewise = picture.format == k2_10_10_10 || picture.format == k2_10_10_10_As16;
  // Logged when the format changes, not with each picture.
  if (!has_logged_format_ || picture.format != logged_format_) {
    has_logged_format_ = true;
    logged_format_ = picture.format;
    rex::log::Info("[velt_renderer] front buffer format {} ({}x{}): presented through the {}", picture.format,
                   picture.width, picture.height, piecewise ? "piecewise linear gamma ramp" : "256-entry gamma table");
  }
  BlitOptions options;
  options.swizzle = picture.swizzle;
  // True becomes 1, the piecewise linear kind; other formats use the table.
  options.ramp_kind = piecewise;
  // One pass then shows the same as two, whichever way the device rounds into the half-precision texture between them.
  options.round_to_half = true;
  options.ramp = ramp_texture_->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
  return options;
}

// Where the pass can't be had, the caller must know: the picture is then shown without the ramp.
bool DisplayGamma::CanDraw(Blitter& blitter, const FrontBuffer& picture, TEXTURE_FORMAT target_format) const {
  // Asking for the pipeline makes it if need be. Blit alone would skip the draw without a word if
  // it could not be made.
  return graphics_system_ && picture && blitter.GetPipeline(BlitKind::kGamma, target_format, 0);
}

bool DisplayGamma::PrepareOutput(uint32_t width, uint32_t height) {
  // Kept while the size stays the same. A new size replaces the texture, and a view that Apply
  // returned before belongs to the old one. After a failure output_ is null, so the next call
  // tries again.
  if (output_ && output_->GetDesc().Width == width && output_->GetDesc().Height == height) return true;
  TextureDesc desc;
  desc.Name = "VeltRenderer front buffer after the gamma ramp";
  desc.Width = width;
  desc.Height = height;
  desc.Format = kOutputFormat;
  desc.BindFlags = BIND_SHADER_RESOURCE | BIND_RENDER_TARGET;
  output_ = device_->CreateTexture(desc);
  return output_ != nullptr;
}

ITextureView* DisplayGamma::Apply(IDeviceContext* context, Blitter& blitter, const FrontBuffer& picture) {
  if (!CanDraw(blitter, picture, kOutputFormat)) return nullptr;
  // Before the draw, so that this picture already goes through the newest ramp.
  Update(context);
  if (!PrepareOutput(picture.width, picture.height)) return nullptr;
  const BlitRect whole{0, 0, picture.width, picture.height};
  blitter.Blit(context, picture.view, BlitKind::kGamma, whole, output_->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET),
               whole, RampOptions(picture));
  return output_->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
}

bool DisplayGamma::ApplyToWindow(IDeviceContext* context, Blitter& blitter, const FrontBuffer& picture,
                                 ITextureView* target) {
  // The pipeline depends on the format of the target, so the check is made with that of the window
  // and not with kOutputFormat.
  if (!target || !CanDraw(blitter, picture, target->GetDesc().Format)) return false;
  Update(context);
  const BlitRect whole{0, 0, picture.width, picture.height};
  // kGamma copies 1:1, so the picture keeps its size and starts at the target's top left corner.
  blitter.Blit(context, picture.view, BlitKind::kGamma, whole, target, whole, RampOptions(picture));
  return true;
}

}  // namespace velt_renderer
