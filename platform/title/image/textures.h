#pragma once

#include "platform/title/image/picture.h"

namespace title::image {

// TextureRecords and their data, as they stand in guest memory.
std::vector<uint8_t> TextureSection();

}  // namespace title::image
