// Image files of the player's, decoded for drawing: PNG, JPEG, BMP and TGA.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace velt_renderer {

struct DecodedImage {
  uint32_t width = 0;
  uint32_t height = 0;
  std::vector<std::vector<uint8_t>> levels;  // RGBA8, without gaps between rows; each half as large, down to 1 x 1
};

constexpr uint32_t kLargestImage = 16384;  // texels, each way

// False when the file holds no such image. The reason stays empty when it is empty or too large.
bool DecodeImage(const std::filesystem::path& file, DecodedImage& image, std::string& reason);

}  // namespace velt_renderer
