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
  };
  struct Decoded {
    std::weak_ptr<const TexturePixels> pixels;
    Diligent::RefPtr<Diligent::ITexture> texture;
  };
  Diligent::ITexture* TargetFor(std::map<uint32_t, Target>& targets, uint32_t place, const PaintOperation& operation,
                                bool depth);
  void SetTargets(const PaintOperation& operation);
  void Draw(const PaintOperation& operation);
  void Resolve(const PaintOperation& operation);
  Diligent::ITextureView* TextureOf(const PaintOperation& operation);

  Painter& painter_;
  std::map<uint32_t, Target> colour_targets_, depth_targets_, resolved_;
  std::map<const TexturePixels*, Decoded> decoded_;
};

}  // namespace rexgpu
