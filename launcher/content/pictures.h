// Picture files and pixels. Any thread; a failure gives nothing, without a message.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace launcher {

struct Image {
  std::vector<uint8_t> pixels;  // RGBA, rows from top to bottom
  int32_t width = 0;
  int32_t height = 0;
};

// At their own size, at most 1024 pixels a side.
std::optional<Image> DecodeImage(std::span<const uint8_t> encoded);
std::optional<Image> DecodeImageFile(const std::wstring& file);
// The largest square in the middle of a picture of any size, scaled to `size` x `size`; a photo as it was taken.
std::optional<Image> LoadImageScaled(const std::wstring& file, int32_t size);
// Replaces the file whole, or leaves it as it was.
bool WritePng(const std::wstring& file, const Image& image);

}  // namespace launcher
