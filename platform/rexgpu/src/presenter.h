// Shows the game's pictures and the in-game overlays in the window.
#pragma once

#include <deque>
#include <mutex>

#include "picture_painter.h"
#include "rex/ui/presenter.h"

namespace rexgpu {

class Presenter final : public rex::ui::Presenter {
 public:
  explicit Presenter(Painter& painter) : painter_(painter), pictures_(painter) {}

  void AttachWindow(rex::ui::Window* window) override;
  void PaintFromUIThread() override;
  void AddUIDrawer(rex::ui::UIDrawer* drawer, int order) override;
  void RemoveUIDrawer(rex::ui::UIDrawer* drawer) override;

  void Show(Picture picture);  // any thread

  // For the immediate drawer, while an overlay is drawn.
  Diligent::TEXTURE_FORMAT window_format() const { return swap_chain_->GetDesc().ColorBufferFormat; }

 private:
  void PaintGame(uint32_t width, uint32_t height);
  void PaintNotice(uint32_t width, uint32_t height);
  bool FitToWindow();

  Painter& painter_;
  PicturePainter pictures_;
  Diligent::RefPtr<Diligent::ISwapChain> swap_chain_;
  struct Drawer {
    rex::ui::UIDrawer* drawer;
    int order;
  };
  std::vector<Drawer> drawers_;
  uint32_t front_buffer_ = 0;
  bool incomplete_ = false;

  std::mutex mutex_;  // guards window_ and waiting_
  rex::ui::Window* window_ = nullptr;
  std::deque<Picture> waiting_;
};

}  // namespace rexgpu
