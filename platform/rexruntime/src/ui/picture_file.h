// Reads the pixels of a PNG or JPEG file.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

namespace rex::ui {

struct PictureFile {
  int width = 0;
  int height = 0;
  std::vector<uint8_t> rgba;
};

std::optional<PictureFile> ReadPictureFile(const std::filesystem::path& file);  // at most 1024 x 1024

}  // namespace rex::ui
