// Draws the in-game overlays.
#pragma once

#include "painter.h"
#include "rex/ui/presenter.h"

namespace rexgpu {

// Borrows the painter, which must outlive this object. A batch is uploaded first, its elements are
// drawn one by one, and then it is finished.
class ImmediateDrawer final : public rex::ui::ImmediateDrawer {
 public:
  explicit ImmediateDrawer(Painter& painter) : painter_(painter) {}

  std::unique_ptr<rex::ui::ImmediateTexture> MakeTexture(uint32_t width, uint32_t height,
                                                         rex::ui::ImmediateTextureFilter filter, bool repeat,
                                                         const uint8_t* rgba) override;
  // DrawElement reads vertices and indices through this member, so they must stay valid until
  // FinishBatch.
  void UploadBatch(const rex::ui::ImmediateBatch& batch) override { batch_ = batch; }
  void DrawElement(const rex::ui::ImmediateDraw& draw) override;
  void FinishBatch() override { batch_ = {}; }

 private:
  Painter& painter_;
  rex::ui::ImmediateBatch batch_;
  std::vector<PaintVertex> vertices_;  // of one element
};

}  // namespace rexgpu
