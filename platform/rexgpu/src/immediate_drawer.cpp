/*
 * Turns the elements of an overlay batch into triangle lists for the shared painter. An element
 * has its indices resolved, its vertices moved from overlay units to clip space and its scissor
 * scaled to pixels, and is then blended over what the current target holds. Textures made here
 * carry their sampling choices with them, and the draw reads them back.
 */
#include "immediate_drawer.h"

#include <algorithm>

#include "presenter.h"

using namespace Diligent;

namespace rexgpu {
namespace {

struct Texture final : rex::ui::ImmediateTexture {
  Texture(uint32_t width, uint32_t height, RefPtr<ITexture> texture, bool linear, bool repeats)
      : ImmediateTexture(width, height), texture(std::move(texture)), linear(linear), repeats(repeats) {}
  RefPtr<ITexture> texture;
  bool linear, repeats;
};

}  // namespace

std::unique_ptr<rex::ui::ImmediateTexture> ImmediateDrawer::MakeTexture(uint32_t width, uint32_t height,
                                                                        rex::ui::ImmediateTextureFilter filter,
                                                                        bool repeat, const uint8_t* rgba) {
  RefPtr<ITexture> texture = painter_.MakeTexture("Overlay", width, height, rgba);
  if (!texture) return nullptr;
  const bool linear = filter == rex::ui::ImmediateTextureFilter::kLinear;
  return std::make_unique<Texture>(width, height, std::move(texture), linear, repeat);
}

void ImmediateDrawer::DrawElement(const rex::ui::ImmediateDraw& draw) {
  const auto* const presenter = dynamic_cast<Presenter*>(context_ ? context_->presenter() : nullptr);
  const auto* const texture = dynamic_cast<const Texture*>(draw.texture);
  // A texture of another type fails the cast above, and its element is left out instead of being
  // drawn white.
  if (!presenter || !batch_.vertices || width_ <= 0 || height_ <= 0 || (draw.texture && !texture)) return;
  vertices_.clear();
  for (int32_t i = 0; i < draw.index_count; ++i) {
    const int32_t place = draw.index_offset + i;
    // With base_vertex 100, an index of 2 gives vertex 102. One vertex outside the batch drops the
    // whole element, as nothing is drawn before the loop ends.
    const int32_t vertex =
        draw.base_vertex + (batch_.indices && place < batch_.index_count ? batch_.indices[place] : place);
    if (vertex < 0 || vertex >= batch_.vertex_count) return;
    const rex::ui::ImmediateVertex& source = batch_.vertices[vertex];
    // Overlay y grows downwards and clip y upwards: in a 1280 by 720 overlay, (640, 180) becomes
    // (0, 0.5).
    PaintVertex& target = vertices_.emplace_back(
        PaintVertex{2 * source.x / width_ - 1, 1 - 2 * source.y / height_, 0, 1, source.u, source.v, {}});
    std::ranges::transform(source.colour, target.colour.begin(), [](uint8_t part) { return part / 255.0f; });
  }
  const auto across = static_cast<float>(context_->width()) / width_,
             down = static_cast<float>(context_->height()) / height_;
  // The painter's pipelines keep the scissor test on, so an element without a scissor needs the
  // full target; otherwise the previous element's rectangle would still apply.
  Rect scissor{0, 0, static_cast<int32_t>(context_->width()), static_cast<int32_t>(context_->height())};
  if (draw.scissor) {
    // For a target 1920 pixels wide and an overlay of 1280 units, across is 1.5 and a left edge of
    // 100 becomes pixel 150.
    scissor = {std::max(scissor.left, static_cast<int32_t>(draw.scissor_left * across)),
               std::max(scissor.top, static_cast<int32_t>(draw.scissor_top * down)),
               std::min(scissor.right, static_cast<int32_t>(draw.scissor_right * across)),
               std::min(scissor.bottom, static_cast<int32_t>(draw.scissor_bottom * down))};
    if (scissor.left >= scissor.right || scissor.top >= scissor.bottom) return;
  }
  painter_.context()->SetScissorRects(1, &scissor);
  ITextureView* const view =
      texture ? texture->texture->GetDefaultView(TEXTURE_VIEW_SHADER_RESOURCE) : painter_.white();
  painter_.Draw({presenter->window_format(), TEX_FORMAT_UNKNOWN, {.blend = kBlendColours}}, vertices_,
                {view, !texture || texture->linear, texture && texture->repeats});
}

}  // namespace rexgpu
