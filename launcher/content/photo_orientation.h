// Cameras and phones keep a photo as it comes and note how they were held, as one of eight numbers.
#pragma once

#include <cstdint>
#include <string>

#include "launcher/content/pictures.h"

namespace launcher {

// 1, upright, when the file doesn't say.
int32_t PhotoOrientation(const std::wstring& file);
Image TurnedUpright(const Image& square, int32_t orientation);

}  // namespace launcher
