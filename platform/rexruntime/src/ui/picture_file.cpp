/*
 * Reads a PNG or JPEG file into memory and decodes it to four bytes a pixel, giving nothing if a
 * step fails.
 */
#include "picture_file.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
// The decoder refuses pictures wider or higher than this.
#define STBI_MAX_DIMENSIONS 1024
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>

#include "rex/filesystem.h"
#pragma GCC diagnostic pop

namespace rex::ui {

std::optional<PictureFile> ReadPictureFile(const std::filesystem::path& file) {
  if (file.empty()) return std::nullopt;
  const std::optional<std::string> bytes = ReadWholeFile(file);
  // The decoder takes the length as an int.
  if (!bytes || bytes->size() > INT32_MAX) return std::nullopt;
  PictureFile picture;
  int channels = 0;
  stbi_uc* pixels =
      stbi_load_from_memory(reinterpret_cast<const stbi_uc*>(bytes->data()), static_cast<int>(bytes->size()),
                            &picture.width, &picture.height, &channels, 4);
  if (!pixels) return std::nullopt;
  // Starting with size_t does the whole product in that type. A picture of 100 by 50 gives 20000
  // bytes, whatever channels the file had.
  picture.rgba.assign(pixels, pixels + size_t{4} * picture.width * picture.height);
  stbi_image_free(pixels);
  return picture;
}

}  // namespace rex::ui
