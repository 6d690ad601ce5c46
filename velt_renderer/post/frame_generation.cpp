/*
 * Makes an extra picture between two of the game's frames in two dispatches that share a frame
 * number. Prepare hands over depth and motion and makes a new context when the sizes change;
 * Generate then configures the context and has the picture drawn into an image owned here. Flags
 * carry the state between them: prepared_ ties Generate to a Prepare of the same frame, and
 * last_succeeded_ tells whether the runtime has a frame to start from. Advance ends the frame and
 * moves the number on.
 */
#include "velt_renderer/post/frame_generation.h"

#include "rex/logging.h"

namespace velt_renderer {
namespace {

using namespace Diligent;

FidelityFxFeature generation_feature{.name = "frame generation", .configures = true};

// Each caller has a static flag of its own, so a failure that comes back in every frame is logged
// once for each kind of pass.
void LogOnce(bool& logged, const char* what, uint32_t error) {
  if (std::exchange(logged, true)) return;
  rex::log::Error("[velt_renderer] frame generation: the {} failed (FidelityFX error {})", what, error);
}

}  // namespace

FrameGeneration::FrameGeneration() : runtime_(generation_feature) {}

bool FrameGeneration::Load(IRenderDevice* device) {
  device_ = device;
  return runtime_.Load(device);
}

bool FrameGeneration::CreateContext(IDeviceContext* context, FfxApiDimensions2D display, FfxApiDimensions2D render) {
  ffxCreateContextDescFrameGeneration desc;
  desc.displaySize = display;
  desc.maxRenderSize = render;
  desc.backBufferFormat = FFX_API_SURFACE_FORMAT_R8G8B8A8_UNORM;
  // Stored before the attempt, not after it. When the runtime refuses these sizes, Prepare finds
  // them here and doesn't try again until the window or the view changes size.
  display_size_ = display;
  render_size_ = render;
  if (!runtime_.CreateContext(context, desc.header)) return false;
  ffxConfigureDescGlobalDebug1 debug;
  debug.fpMessage = OnFidelityFxMessage<generation_feature>;
  debug.debugLevel = FFX_API_CONFIGURE_GLOBALDEBUG_LEVEL_WARNINGS;
  // The message callback goes to the context just made, so this is repeated for each new one.
  runtime_.Configure(debug.header);
  if (const auto version = runtime_.TakeVersion()) {
    rex::log::Info(
        "[velt_renderer] frame generation: AMD's {} frame interpolation, the view {}x{}, the picture {}x{} (D123)",
        *version, render.width, render.height, display.width, display.height);
  }
  return true;
}

void FrameGeneration::Prepare(IDeviceContext* context, const TemporalView& view, uint32_t display_width,
                              uint32_t display_height) {
  // Cleared first, so that each early return below leaves Generate with nothing to do.
  prepared_ = false;
  if (!runtime_.loaded() || !view) return;
  const FfxApiDimensions2D display{display_width, display_height}, render = FfxSize(view.depth);
  // A window going from 1920x1080 to 2560x1440 makes this false, and a new context is made. Sizes
  // that match without a context mean that the last attempt failed.
  const bool has_sizes = display_size_ == display && render_size_ == render;
  const bool fits = runtime_.has_context() && has_sizes;
  if (!fits) {
    last_succeeded_ = false;
    // What the runtime has refused once it isn't asked for in every frame.
    if (has_sizes || !CreateContext(context, display, render)) return;
  }
  ffxDispatchDescFrameGenerationPrepare desc;
  desc.frameID = frame_id_;
  desc.renderSize = render;
  desc.jitterOffset = {view.jitter_x, view.jitter_y};
  desc.motionVectorScale = {1, 1};
  desc.frameTimeDelta = interval_.Next();
  desc.cameraNear = view.camera.near_plane;
  desc.cameraFar = view.camera.far_plane;
  desc.cameraFovAngleVertical = view.camera.vertical_fov;
  desc.viewSpaceToMetersFactor = 1;
  desc.depth = FfxInput(context, view.depth);
  desc.motionVectors = FfxInput(context, view.motion);
  if (const uint32_t error = runtime_.Dispatch(context, desc)) {
    static bool logged = false;
    LogOnce(logged, "prepare pass", error);
    return;
  }
  prepared_ = true;
  // A new context has no earlier frames, whatever the view says, so it starts with a reset just as
  // a cut in the view does.
  prepare_reset_ = view.reset || !fits;
}

bool FrameGeneration::DispatchGeneration(IDeviceContext* context, ITexture* present_color, ITexture* color_without_2d,
                                         const BlitRect& picture, bool reset) {
  const TextureDesc& size = present_color->GetDesc();
  ITexture* generated = generated_.Get(device_, "VeltRenderer generated frame", size.Width, size.Height,
                                       TEX_FORMAT_RGBA8_UNORM, BIND_SHADER_RESOURCE | BIND_UNORDERED_ACCESS);
  // Without an image there is nothing to write to. Generate takes this as a failed generation, and
  // the next one starts with a reset.
  if (!generated) return false;
  const FfxApiRect2D rect{picture.x, picture.y, int32_t(picture.width), int32_t(picture.height)};
  ffxConfigureDescFrameGeneration configuration;
  configuration.frameGenerationEnabled = true;
  configuration.HUDLessColor = FfxInput(context, color_without_2d);
  configuration.flags = FFX_FRAMEGENERATION_FLAG_NO_SWAPCHAIN_CONTEXT_NOTIFY;
  configuration.generationRect = rect;
  // The same number as in Prepare and in the dispatch below; it is how the runtime matches the
  // three. It therefore may change only in Advance, after Generate.
  configuration.frameID = frame_id_;
  runtime_.Configure(configuration.header);

  ffxDispatchDescFrameGeneration desc;
  desc.presentColor = FfxInput(context, present_color);
  desc.outputs[0] = FfxOutput(context, generated);
  desc.numGeneratedFrames = 1;
  desc.reset = reset;
  desc.minMaxLuminance[1] = 1;
  desc.generationRect = rect;
  desc.frameID = frame_id_;
  if (const uint32_t error = runtime_.Dispatch(context, desc)) {
    static bool logged = false;
    LogOnce(logged, "dispatch", error);
    return false;
  }
  return true;
}

bool FrameGeneration::Generate(IDeviceContext* context, ITexture* present_color, ITexture* color_without_2d,
                               const BlitRect& picture) {
  // The exchange uses up the preparation, so a second call in the same frame generates nothing.
  // The size check keeps out a picture that doesn't match the context, for example when the window
  // was resized after Prepare.
  const bool can_generate = std::exchange(prepared_, false) && present_color && FfxSize(present_color) == display_size_;
  // After a gap the runtime has no last frame. What it makes then is this frame again, which isn't worth showing.
  const bool reset = prepare_reset_ || !last_succeeded_;
  // The dispatch runs even on a reset, as it gives the runtime the frame that the next one needs.
  // Three good frames after a new context: the first has reset true and counts as skipped, the
  // second and third are shown. If the third can't be generated, last_succeeded_ turns false and
  // the fourth is a reset again.
  last_succeeded_ = can_generate && DispatchGeneration(context, present_color, color_without_2d, picture, reset);
  const bool shows = last_succeeded_ && !reset;
  ++(shows ? counts_.generated : counts_.skipped);
  return shows;
}

// Null until the first image is made. The image outlives its frame, so its content belongs to this
// frame only when Generate has just returned true.
ITextureView* FrameGeneration::frame() const {
  return generated_.texture() ? generated_.texture()->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE) : nullptr;
}

// Also drops a preparation that Generate didn't use, so it can't be paired with the next frame's
// picture.
void FrameGeneration::Advance() {
  ++frame_id_;
  prepared_ = false;
}

}  // namespace velt_renderer
