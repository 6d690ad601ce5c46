/*
 * Shows finished pictures in the window. Show queues them under a mutex, and the UI thread takes
 * the whole queue, executes it and paints the last front buffer, a notice if something was
 * missing, and then the UI drawers. The front buffer and the notice's flag outlast a paint, so a
 * paint without new pictures repeats the last one. The swap chain belongs to the attached window
 * and is made anew with it.
 */
#include "presenter.h"

#include <stb/stb_easy_font.h>

#include <algorithm>
#include <utility>

#include "rex/cvar.h"
#include "rex/logging.h"
#include "rex/ui/window.h"

using namespace Diligent;

namespace rexgpu {
namespace {

constexpr size_t kMostWaiting = 4;
constexpr uint32_t kIdlePaint = 33;  // milliseconds: overlays move on while the game shows nothing new
constexpr char kNotice[] = "A simple picture: its effects need the renderer (velt_renderer = true).";

// Turns pixels of the window into clip space, where y points up: x = 640 of 1280 becomes 0.
PaintVertex At(float x, float y, uint32_t width, uint32_t height, float u, float v, float grey, float alpha = 1) {
  return {2 * x / static_cast<float>(width) - 1,
          1 - 2 * y / static_cast<float>(height),
          0,
          1,
          u,
          v,
          {grey, grey, grey, alpha}};
}

// Told ahead of the first frame, so that the swap chain is made once.
void ChoosePresentMode(ISwapChain* swap_chain) {
  constexpr VkPresentModeKHR waiting[] = {VK_PRESENT_MODE_FIFO_RELAXED_KHR, VK_PRESENT_MODE_FIFO_KHR};
  constexpr VkPresentModeKHR at_once[] = {VK_PRESENT_MODE_MAILBOX_KHR, VK_PRESENT_MODE_IMMEDIATE_KHR};
  // The FIFO modes wait for the display, the others don't. Each list is in order of preference,
  // and allowing immediate presentation overrules vsync.
  const bool waits = rex::cvar::Query<bool>("vsync") && !rex::cvar::Query<bool>("vulkan_allow_present_mode_immediate");
  QueryInterface<ISwapChainVk>(swap_chain)->SetPresentModePreference(waits ? waiting : at_once, 2);
}

// Two triangles.
std::array<PaintVertex, 6> Quad(const PaintVertex& a, const PaintVertex& b, const PaintVertex& c,
                                const PaintVertex& d) {
  return {a, b, c, a, c, d};
}

}  // namespace

void Presenter::AttachWindow(rex::ui::Window* window) {
  {
    std::lock_guard lock(mutex_);
    window_ = window;
    // Cleared under the same lock that changes the window, so that no picture queued for the old
    // window reaches the new one.
    waiting_.clear();
  }
  // The GPU may still use the old swap chain's images. Once it is idle, the forced release really
  // frees them, which has to happen before another swap chain is made, as a Vulkan surface takes
  // one at a time.
  painter_.context()->WaitForIdle();
  swap_chain_ = nullptr;
  painter_.device()->ReleaseStaleResources(true);
  if (!window) return;
  swap_chain_ =
      GetEngineFactoryVk()->CreateSwapChainVk(painter_.device(), painter_.context(), {}, window->native_handle());
  if (!swap_chain_) rex::log::Error("[gpu] no pictures can be shown in the window");
}

void Presenter::Show(Picture picture) {
  std::lock_guard lock(mutex_);
  if (!window_) return;
  // The oldest picture makes room, so the queue can't grow while the window isn't painting.
  if (waiting_.size() == kMostWaiting) waiting_.pop_front();
  waiting_.push_back(std::move(picture));
  // Still under the lock, so that AttachWindow can't exchange the window meanwhile.
  window_->RequestPaint();
}

void Presenter::AddUIDrawer(rex::ui::UIDrawer* drawer, int order) {
  drawers_.push_back({drawer, order});
  // Higher orders are drawn later and lie on top; equal ones keep the order in which they were
  // added.
  std::ranges::stable_sort(drawers_, {}, &Drawer::order);
}

void Presenter::RemoveUIDrawer(rex::ui::UIDrawer* drawer) {
  std::erase_if(drawers_, [&](const Drawer& entry) { return entry.drawer == drawer; });
}

// False means that nothing can be painted now. A minimised window, for example, may have a size of
// zero, which no swap chain can take.
bool Presenter::FitToWindow() {
  const uint32_t width = window_->client_width(), height = window_->client_height();
  if (!swap_chain_ || width == 0 || height == 0) return false;
  const SwapChainDesc& desc = swap_chain_->GetDesc();
  ChoosePresentMode(swap_chain_);
  if (desc.Width != width || desc.Height != height) swap_chain_->Resize(width, height);
  return swap_chain_->GetCurrentBackBufferRTV() != nullptr;
}

void Presenter::PaintFromUIThread() {
  std::deque<Picture> pictures;
  {
    std::lock_guard lock(mutex_);
    if (!window_) return;
    // Takes the queue in one step, so that Show doesn't have to wait while the pictures are
    // executed.
    pictures.swap(waiting_);
  }
  for (const Picture& picture : pictures) {
    // Every picture is executed although only the last is shown, because later ones may build on
    // targets and textures that earlier ones left. This happens even if the window can't be
    // painted.
    pictures_.Execute(picture);
    front_buffer_ = picture.front_buffer;
    incomplete_ = !picture.missing.empty();
  }
  if (FitToWindow()) {
    const uint32_t width = swap_chain_->GetDesc().Width, height = swap_chain_->GetDesc().Height;
    ITextureView* back_buffer = swap_chain_->GetCurrentBackBufferRTV();
    constexpr float kBlack[] = {0, 0, 0, 1};
    painter_.context()->SetRenderTargets(1, &back_buffer, nullptr, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    painter_.context()->ClearRenderTarget(back_buffer, kBlack, RESOURCE_STATE_TRANSITION_MODE_TRANSITION);
    PaintGame(width, height);
    if (incomplete_) PaintNotice(width, height);
    rex::ui::UIDrawContext context(this, width, height);
    // Goes through a copy, since a drawer may add or remove drawers while it draws.
    for (const Drawer& entry : std::vector(drawers_)) entry.drawer->Draw(context);
    swap_chain_->Present(0);
  }
  window_->RequestPaint(kIdlePaint);
}

void Presenter::PaintGame(uint32_t width, uint32_t height) {
  ITextureView* const picture = front_buffer_ ? pictures_.ResolvedTexture(front_buffer_) : nullptr;
  if (!picture) return;
  float picture_width = static_cast<float>(width), picture_height = static_cast<float>(height);
  if (rex::cvar::Query<bool>("present_letterbox")) {
    // The second line needs the first one's result. A window of 2560 by 1080 gives 1920 by 1080
    // with x = 320; one of 1920 by 1200 keeps its width and gets a height of 1080 with y = 60.
    picture_width = std::min(picture_width, picture_height * 16 / 9);
    picture_height = std::min(picture_height, picture_width * 9 / 16);
  }
  const float x = (static_cast<float>(width) - picture_width) / 2,
              y = (static_cast<float>(height) - picture_height) / 2;
  const Rect all{0, 0, static_cast<int32_t>(width), static_cast<int32_t>(height)};
  painter_.context()->SetViewports(0, nullptr);
  painter_.context()->SetScissorRects(1, &all);
  const auto corner = [&](float u, float v) {
    return At(x + u * picture_width, y + v * picture_height, width, height, u, v, 1);
  };
  painter_.Draw({window_format()}, Quad(corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)), {picture});
}

void Presenter::PaintNotice(uint32_t width, uint32_t height) {
  // The layout that stb_easy_font writes: 16 bytes a vertex, four vertices a quad.
  struct FontVertex {
    float x, y, z;
    uint8_t colour[4];
  };
  static std::array<FontVertex, 4000> letters;
  // The text never changes, so its quads are made once, in pixels, and placed anew for the
  // window's size at each paint.
  static const int quads =
      stb_easy_font_print(0, 0, const_cast<char*>(kNotice), nullptr, letters.data(), sizeof letters);
  std::vector<PaintVertex> vertices;
  constexpr float left = 12, top = 8;
  // The shadow comes first, one pixel to the right and down, so that the letters cover it.
  for (const int shadow : {1, 0}) {
    const auto place = [&](const FontVertex& vertex) {
      const float offset = static_cast<float>(shadow);
      return At(left + vertex.x + offset, top + vertex.y + offset, width, height, 0, 0, shadow ? 0 : 0.9f,
                shadow ? 0.63f : 0.9f);
    };
    for (int i = 0; i < quads; ++i) {
      const FontVertex* corners = &letters[static_cast<size_t>(4 * i)];
      const auto quad = Quad(place(corners[0]), place(corners[1]), place(corners[2]), place(corners[3]));
      vertices.insert(vertices.end(), quad.begin(), quad.end());
    }
  }
  // Blending is needed for the alpha of shadow and letters.
  painter_.Draw({window_format(), TEX_FORMAT_UNKNOWN, {.blend = kBlendColours}}, vertices, {painter_.white()});
}

}  // namespace rexgpu
