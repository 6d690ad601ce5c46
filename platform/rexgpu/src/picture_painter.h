// Executes pictures: keeps the targets and resolved textures that they draw into from frame to frame. UI thread only.
#pragma once

#include "painter.h"

namespace rexgpu {

class PicturePainter {
 public:
  explicit PicturePainter(Painter& painter) : painter_(painter) {}

  void Execute(const Picture& picture);
  Diligent::ITextureView* ResolvedTexture(uint32_t address);  // null: nothing was resolved there

 private:
  struct Target {
    Diligent::RefPtr<Diligent::ITexture> texture;
    uint64_t last_write = 0;  // larger is newer
  };
  struct Decoded {
    std::weak_ptr<const TexturePixels> pixels;
    Diligent::RefPtr<Diligent::ITexture> texture;
  };
  Target* TargetFor(const PaintSurface& surface, bool depth);
  Painter::State SetTargets(const PaintOperation& operation);
  void Draw(const PaintOperation& operation);
  void Clear(const PaintOperation& operation);
  void Resolve(const PaintOperation& operation);
  Diligent::ITexture* Destination(const PaintOperation& operation);
  Diligent::ITextureView* TextureOf(const PaintOperation& operation);

  Painter& painter_;
  std::map<PaintSurface, Target> colour_targets_, depth_targets_;
  std::map<uint32_t, Diligent::RefPtr<Diligent::ITexture>> resolved_;
  std::map<const TexturePixels*, Decoded> decoded_;
  uint64_t writes_ = 0;
};

}  // namespace rexgpu
