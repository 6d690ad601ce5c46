/*
 * Boils a finished ImGui frame down to one 64-bit hash and compares it with that of the frame
 * before.
 */
#include "launcher/shell/last_picture.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <utility>

#include "imgui.h"
#include "launcher/shell/device.h"

namespace launcher {
namespace {

template <typename Element>
uint64_t Hash(const ImVector<Element>& elements, uint64_t seed) {
  return XXH3_64bits_withSeed(elements.Data, elements.size_in_bytes(), seed);
}

// Everything that the frame is drawn from, but for the textures' pixels.
uint64_t Hash(const ImDrawData& frame) {
  // Each hash seeds the next, so the order of the lists counts too. The drawing generation is the
  // first seed, so a new one changes the result even for equal geometry.
  uint64_t hash = XXH3_64bits_withSeed(&frame.DisplaySize, sizeof frame.DisplaySize, ui::DrawingGeneration());
  for (const ImDrawList* list : frame.CmdLists) {
    hash = Hash(list->CmdBuffer, Hash(list->IdxBuffer, Hash(list->VtxBuffer, hash)));
  }
  return hash;
}

// Such textures still wait for the renderer to create, update or destroy them, even if the
// geometry is unchanged.
bool HasNewGlyphs(const ImDrawData& frame) {
  return frame.Textures &&
         std::any_of(frame.Textures->begin(), frame.Textures->end(),
                     [](const ImTextureData* texture) { return texture->Status != ImTextureStatus_OK; });
}

}  // namespace

bool LastPicture::Takes(const ImDrawData& frame) {
  const uint64_t hash = Hash(frame);
  // The exchange stands first so that the hash is stored in either case.
  return std::exchange(seen_, hash) != hash || HasNewGlyphs(frame);
}

}  // namespace launcher
