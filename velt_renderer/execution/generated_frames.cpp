// The presenter's share of frame generation: two pictures for each of the game's frames, the generated one first.
#include "velt_renderer/execution/host_targets.h"
#include "velt_renderer/execution/presenter.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {

using namespace Diligent;

// Records a copy of the scene for the next PresentWithGenerated, which uses it once. Without frame
// generation, or with a profile that has interface_motion, nothing is kept and has_scene_ stays as
// it was.
void Presenter::KeepScene(const ResolvedTexture& scene) {
  if (!renderer_.startup.frame_generation_on || renderer_.startup.profile->interface_motion) return;
  const TextureDesc& desc = scene.texture->GetDesc();
  ITexture* kept = scene_.Get(renderer_.device.render_device, "VeltRenderer HUD-less scene", desc.Width, desc.Height,
                              desc.Format, BIND_RENDER_TARGET | BIND_SHADER_RESOURCE);
  if (!kept) return;
  const BlitRect whole{0, 0, desc.Width, desc.Height};
  RecordBlit(renderer_, scene.view_2d, BlitKind::kColor, whole, kept->GetDefaultView(TEXTURE_VIEW_RENDER_TARGET),
             whole);
  has_scene_ = true;
}

void Presenter::PresentWithGenerated(const FrontBuffer& picture) {
  IDeviceContext* context = renderer_.device.context;
  FrameGeneration& generation = renderer_.frame_generation;
  const SwapChainDesc window = renderer_.device.swap_chain->GetDesc();
  // Taken and emptied in one step, so that a view is prepared for one present and not again for a
  // frame that brought none.
  if (const TemporalView view = std::exchange(temporal_view_, {})) {
    generation.Prepare(context, view, window.Width, window.Height);
  }
  const BlitRect place = DrawToTarget(picture, frame_.target_view);
  ITexture* without_2d = nullptr;
  if (std::exchange(has_scene_, false) && picture && EnsureFrameImage(frame_without_2d_)) {
    // A copy of the picture with the scene's view and size: format and swizzle stay, so the scene
    // goes through the same gamma and letterbox steps as the full picture.
    FrontBuffer scene = picture;
    scene.view = scene_.texture()->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE);
    scene.width = scene_.texture()->GetDesc().Width;
    scene.height = scene_.texture()->GetDesc().Height;
    DrawToTarget(scene, frame_without_2d_.target_view);
    without_2d = frame_without_2d_.texture;
  }
  // Each ShowImage is a present of its own, so a frame of the game gives two when Generate
  // succeeds and one when it doesn't. Advance comes after both.
  if (generation.Generate(context, frame_.texture, without_2d, place)) ShowImage(generation.frame());
  ShowImage(frame_.shader_view);
  generation.Advance();
}

// The next frame that is shown has none before it that it could be blended with.
void Presenter::SkipGenerated() {
  // What was kept for the unseen frame must not reach a later one.
  temporal_view_ = {};
  has_scene_ = false;
  renderer_.frame_generation.Generate(renderer_.device.context, nullptr, nullptr, {});
  renderer_.frame_generation.Advance();
}

// An image of the window's size.
void Presenter::ShowImage(ITextureView* image) {
  const SwapChainDesc& window = renderer_.device.swap_chain->GetDesc();
  const BlitRect whole{0, 0, window.Width, window.Height};
  ITextureView* target = renderer_.device.swap_chain->GetCurrentBackBufferRTV();
  // A plain copy is enough, as the image already has the window's size and its black bars.
  renderer_.blitter.Blit(renderer_.device.context, image, BlitKind::kColor, whole, target, whole);
  renderer_.overlay.Present(renderer_.device.context, target, window.Width, window.Height, renderer_.startup.window);
  PresentFrame(false, true);
}

}  // namespace velt_renderer::renderer
