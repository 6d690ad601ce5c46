/*
 * Parses SVG text with NanoSVG and rasterizes it into RGBA bytes. Large pictures are cut into
 * horizontal bands, one for the calling thread and one for each extra thread; all of them read the
 * same parsed image and write to separate rows of one buffer.
 */
#include "launcher/ui/svg.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <span>
#include <thread>

#define NANOSVG_IMPLEMENTATION
#define NANOSVGRAST_IMPLEMENTATION
#include <nanosvg/nanosvg.h>
#include <nanosvg/nanosvgrast.h>

namespace launcher::ui {
namespace {

struct RasterizerDeleter {
  void operator()(NSVGrasterizer* rasterizer) const { nsvgDeleteRasterizer(rasterizer); }
};

constexpr int32_t kPixelsPerThread = 256 * 1024;  // fewer aren't worth a thread

// The rows from first_row on.
void RasterizeRows(NSVGimage* image, std::span<std::byte> pixels, int32_t width, int32_t first_row, float scale,
                   float x_offset, float y_offset) {
  // A rasterizer holds working memory that changes as it runs, so each band needs its own.
  const std::unique_ptr<NSVGrasterizer, RasterizerDeleter> rasterizer(nsvgCreateRasterizer());
  if (!rasterizer) return;
  const int32_t stride = width * 4;
  // Moving the drawing up by first_row makes the band's first row show what belongs there in the
  // whole picture.
  nsvgRasterize(rasterizer.get(), image, x_offset, y_offset - static_cast<float>(first_row), scale,
                reinterpret_cast<unsigned char*>(pixels.data()), width, static_cast<int>(pixels.size()) / stride,
                stride);
}

}  // namespace

SvgDrawing::SvgDrawing(std::string text) : image_(nsvgParse(text.data(), "px", 96.0f)) {}

float SvgDrawing::Width() const { return image_ ? image_->width : 0.0f; }

float SvgDrawing::Height() const { return image_ ? image_->height : 0.0f; }

std::vector<std::byte> SvgDrawing::Rasterize(int32_t width, int32_t height, float scale, float x_offset,
                                             float y_offset) const {
  // The bytes start at zero, which is transparent. Width and height must be at least 1, or the
  // clamp's bounds below would cross.
  std::vector<std::byte> pixels(size_t{4} * width * height);
  if (!image_) return pixels;

  const auto cores = static_cast<int32_t>(std::max(std::thread::hardware_concurrency(), 1u));
  // 1920 x 1080 pixels allow 7 bands, which 4 cores cut to 4.
  const int32_t bands = std::clamp(width * height / kPixelsPerThread, 1, std::min(cores, height));
  const auto rasterize_band = [&](int32_t band) {
    // Multiplying before dividing leaves no row out: 10 rows in 3 bands split at 3 and 6.
    const int32_t first = height * band / bands, last = height * (band + 1) / bands;
    const std::span<std::byte> rows(&pixels[size_t{4} * width * first], size_t{4} * width * (last - first));
    RasterizeRows(image_.get(), rows, width, first, scale, x_offset, y_offset);
  };
  std::vector<std::jthread> threads;
  for (int32_t band = 1; band < bands; ++band) threads.emplace_back(rasterize_band, band);
  rasterize_band(0);
  // Clearing joins the threads, which must be done writing before the buffer is returned.
  threads.clear();
  return pixels;
}

void SvgDrawing::Deleter::operator()(NSVGimage* image) const { nsvgDelete(image); }

}  // namespace launcher::ui
