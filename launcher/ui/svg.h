// SVG drawings made into pixels; large ones by several threads.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct NSVGimage;

namespace launcher::ui {

class SvgDrawing {
 public:
  explicit SvgDrawing(std::string text);  // the parser writes into it

  bool IsValid() const { return image_ != nullptr; }
  float Width() const;
  float Height() const;
  // RGBA, width * height pixels, transparent where nothing is drawn.
  std::vector<std::byte> Rasterize(int32_t width, int32_t height, float scale, float x_offset, float y_offset) const;

 private:
  struct Deleter {
    void operator()(NSVGimage* image) const;
  };
  std::unique_ptr<NSVGimage, Deleter> image_;
};

}  // namespace launcher::ui
