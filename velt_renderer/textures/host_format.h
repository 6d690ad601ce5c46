// Which of the host's formats shows each of the guest's texture formats, and which program turns the one into the
// other.
#pragma once

#include "graphics/textures/load_programs.h"
#include "graphics/textures/texture_key.h"
#include "graphics_kit/texture_format.h"

namespace velt_renderer {

struct HostFormat {
  Diligent::TEXTURE_FORMAT format = Diligent::TEX_FORMAT_UNKNOWN;  // unknown: the host can't show it
  rex::graphics::LoadProgram program = rex::graphics::LoadProgram::kNone;
  uint32_t swizzle = rex::graphics::kSwizzleRGBA;
  Diligent::TEXTURE_FORMAT signed_format = Diligent::TEX_FORMAT_UNKNOWN;  // of a second view, for signed components

  bool is_compressed() const {
    return Diligent::GetTextureFormatAttribs(format).ComponentType == Diligent::COMPONENT_TYPE_COMPRESSED;
  }
};

// A compressed texture is decompressed where the device doesn't know its format, or where it isn't made of whole
// blocks.
HostFormat HostFormatFor(const rex::graphics::TextureKey& key, bool device_has_bc);

// What a texture is made as, so that it can have views of both formats.
Diligent::TEXTURE_FORMAT TypelessFormat(Diligent::TEXTURE_FORMAT format);

// Whether the game can resolve to textures of that format: only such are looked for among the resolved ones.
bool IsResolvableFormat(uint32_t guest_format);

}  // namespace velt_renderer
