// The checksum of zip archives, also taken of the game's executable.
#pragma once

#include <cstddef>
#include <cstdint>

namespace files {

// Continues from `running`, 0 at the start.
uint32_t Crc32(const uint8_t* bytes, size_t length, uint32_t running);

}  // namespace files
