#include "launcher/ui/svg.h"

#include <cstdio>
#include <cstring>

#define NANOSVG_IMPLEMENTATION
#define NANOSVGRAST_IMPLEMENTATION
#include <nanosvg/nanosvg.h>
#include <nanosvg/nanosvgrast.h>

namespace launcher::ui {
namespace {

NSVGrasterizer* Rasterizer() {
  static const std::unique_ptr<NSVGrasterizer, decltype(&nsvgDeleteRasterizer)> rasterizer(nsvgCreateRasterizer(),
                                                                                           &nsvgDeleteRasterizer);
  return rasterizer.get();
}

}  // namespace

SvgDrawing::SvgDrawing(std::string text) : image_(nsvgParse(text.data(), "px", 96.0f)) {}

float SvgDrawing::Width() const { return image_ ? image_->width : 0.0f; }

float SvgDrawing::Height() const { return image_ ? image_->height : 0.0f; }

std::vector<std::byte> SvgDrawing::Rasterize(int32_t width, int32_t height, float scale, float x_offset,
                                             float y_offset) const {
  std::vector<std::byte> pixels(size_t{4} * width * height);
  auto* const bytes = reinterpret_cast<unsigned char*>(pixels.data());
  if (image_ && Rasterizer())
    nsvgRasterize(Rasterizer(), image_.get(), x_offset, y_offset, scale, bytes, width, height, width * 4);
  return pixels;
}

void SvgDrawing::Deleter::operator()(NSVGimage* image) const { nsvgDelete(image); }

}  // namespace launcher::ui
