// Tells the player what textures the game has: a line in the log for each, with the hash that names a replacement
// image, and a picture file of the plainer ones. Both only when the player asks.
#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include "graphics/textures/texture_key.h"

namespace velt_renderer {

// Once for each content of a base level; `memory` is that level's.
void NoteTextureContent(uint64_t hash, const rex::graphics::TextureKey& key,
                        const rex::graphics::texture_layout::GuestLayout& layout, const uint8_t* memory,
                        bool is_blue_first);

// A DDS file of the base level. None for textures that are no plain pictures.
std::vector<uint8_t> DescribeAsDds(const rex::graphics::TextureKey& key,
                                   const rex::graphics::texture_layout::GuestLayout& layout, const uint8_t* memory,
                                   bool is_blue_first);

}  // namespace velt_renderer
