// The renderer's textures over guest memory, for tests that write textures and look at what the host has of them.
#pragma once

#include "tests/velt_renderer/memory/draws_test.h"
#include "texture_writer.h"
#include "velt_renderer/textures/guest_textures.h"

namespace velt_renderer {

class TexturesTest : public DrawsTest {
 protected:
  explicit TexturesTest(bool has_bc = true) : DrawsTest(has_bc) {
    resolved.Initialize(device);
    resolved.SetGuestMemory({memory.get(),
                             [this](uint32_t address, uint32_t size) { guest.MarkResolved(address, size); },
                             [this](uint32_t address, uint32_t size) { guest.UnmarkResolved(address, size); }});
    textures.Initialize();
    NextFrame();
  }

  void NextFrame() {
    guest.BeginFrame();
    textures.BeginFrame(frame + 1, frame);
    ++frame;
  }
  void SetFetch(uint32_t slot, const rex::graphics::TextureFetchConstant& fetch) {
    std::ranges::copy(fetch.words, &registers[rex::graphics::SHADER_CONSTANT_FETCH_00_0 + slot * 6]);
  }
  // The host's texture of slot 0; null when there is none.
  ITexture* Request(const TextureWriter& texture) {
    SetFetch(0, texture.fetch);
    textures.RequestTextures(1);
    ITextureView* view = textures.TextureViewFor(0, texture.key.dimension(), false).view;
    queue.Flush();
    return view ? view->GetTexture() : nullptr;
  }

  rex::graphics::GuestRegisters registers;
  ResolvedTextures resolved;
  GuestTextures textures{registers, guest, &resolved, device, queue};
  uint64_t frame = 1;
};

}  // namespace velt_renderer
