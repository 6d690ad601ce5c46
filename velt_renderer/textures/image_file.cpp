/*
 * Turns an image file into RGBA8 texels with all their smaller levels. DecodeImage reads the file
 * whole and catches a lack of memory from any later step; Decode has stb_image unpack it, and
 * HalfSize makes each level from the one before. Levels are appended, so the image must come in
 * without any, and after a failure it may be partly filled.
 */
#include "velt_renderer/textures/image_file.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_BMP
#define STBI_ONLY_JPEG
#define STBI_ONLY_PNG
#define STBI_ONLY_TGA
#define STBI_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#pragma GCC diagnostic pop

#include <algorithm>
#include <memory>
#include <new>
#include <optional>

#include "rex/filesystem.h"

namespace velt_renderer {
namespace {

// Each texel is the average of four. Where a side is a single texel, that stands for both.
std::vector<uint8_t> HalfSize(const std::vector<uint8_t>& level, uint32_t width, uint32_t height) {
  // Odd sides round down: 5 x 1 becomes 2 x 1, and the fifth column is left out.
  const uint32_t half_width = std::max(width / 2, 1u), half_height = std::max(height / 2, 1u);
  std::vector<uint8_t> half(size_t{half_width} * half_height * 4);
  uint8_t* out = half.data();
  for (uint32_t y = 0; y < half_height; ++y) {
    // The limit matters only for a height of 1, where both pointers name the same row.
    const uint8_t* rows[] = {&level[size_t{std::min(2 * y, height - 1)} * width * 4],
                             &level[size_t{std::min(2 * y + 1, height - 1)} * width * 4]};
    for (uint32_t x = 0; x < half_width; ++x) {
      const uint32_t left = std::min(2 * x, width - 1) * 4, right = std::min(2 * x + 1, width - 1) * 4;
      // Adding 2 before the shift rounds to the nearest: 1, 2, 2, 2 gives 9 >> 2 = 2, not 1.
      for (uint32_t channel = 0; channel < 4; ++channel) {
        *out++ = static_cast<uint8_t>((rows[0][left + channel] + rows[0][right + channel] + rows[1][left + channel] +
                                       rows[1][right + channel] + 2) >>
                                      2);
      }
    }
  }
  return half;
}

bool HasRightSize(int width, int height) {
  return width >= 1 && height >= 1 && width <= int{kLargestImage} && height <= int{kLargestImage};
}

bool Decode(const std::string& file, DecodedImage& image, std::string& reason) {
  const auto* bytes = reinterpret_cast<const stbi_uc*>(file.data());
  const int size = static_cast<int>(std::min<size_t>(file.size(), INT32_MAX));
  int width = 0, height = 0, channels = 0;
  // Looks at the header first, so that an image too large is turned away before its texels take
  // memory. An unreadable header goes on to the load, which supplies the reason.
  if (stbi_info_from_memory(bytes, size, &width, &height, &channels) && !HasRightSize(width, height)) return false;
  // The 4 asks for four channels whatever the file has, as HalfSize and the copy below count on.
  const std::unique_ptr<stbi_uc, void (*)(void*)> pixels(
      stbi_load_from_memory(bytes, size, &width, &height, &channels, 4), stbi_image_free);
  if (!pixels) {
    reason = stbi_failure_reason();
    return false;
  }
  if (!HasRightSize(width, height)) return false;
  image.width = static_cast<uint32_t>(width);
  image.height = static_cast<uint32_t>(height);
  image.levels.emplace_back(pixels.get(), pixels.get() + size_t{image.width} * image.height * 4);
  // w and h are the size of the level being halved, not of the new one: 8 x 2 is followed by 4 x
  // 1, 2 x 1 and 1 x 1.
  for (uint32_t w = image.width, h = image.height; w > 1 || h > 1; w = std::max(w / 2, 1u), h = std::max(h / 2, 1u)) {
    image.levels.push_back(HalfSize(image.levels.back(), w, h));
  }
  return true;
}

}  // namespace

bool DecodeImage(const std::filesystem::path& file, DecodedImage& image, std::string& reason) {
  try {
    const std::optional<std::string> content = rex::ReadWholeFile(file);
    // A file that can't be read or is empty fails without touching the reason.
    return content && !content->empty() && Decode(*content, image, reason);
  } catch (const std::bad_alloc&) {
    reason = "not enough memory";
    return false;
  }
}

}  // namespace velt_renderer
