#include "texture_file.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STBI_MAX_DIMENSIONS 1024
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#pragma GCC diagnostic pop

#include "files.h"

namespace rex::ui {

std::unique_ptr<ImmediateTexture> LoadTexture(ImmediateDrawer* drawer, const std::filesystem::path& file) {
  if (!drawer || file.empty()) return nullptr;
  const std::optional<std::string> bytes = ReadWholeFile(file);
  if (!bytes) return nullptr;
  int width = 0, height = 0, channels = 0;
  stbi_uc* pixels = stbi_load_from_memory(reinterpret_cast<const stbi_uc*>(bytes->data()), static_cast<int>(bytes->size()), &width,
                                          &height, &channels, 4);
  if (!pixels) return nullptr;
  std::unique_ptr<ImmediateTexture> texture = drawer->MakeTexture(width, height, ImmediateTextureFilter::kLinear, false, pixels);
  stbi_image_free(pixels);
  return texture;
}

}  // namespace rex::ui
