/*
 * Checks what a draw gets to see for a fetch constant: the game's own texture, something the game
 * has drawn to that memory, or a placeholder, and with which sampler. The fixture sets constant 0,
 * requests that texture and only then asks the bindings, telling the results apart by the names of
 * the host textures. Drawn textures come from a cache shared with the bindings, so noting a
 * resolve there or writing a byte to guest memory changes the next answer. The last test asks a
 * sampler cache of its own, without the bindings.
 */
#include "velt_renderer/textures/texture_bindings.h"

#include "textures_test.h"

namespace velt_renderer {
namespace {

using enum rex::graphics::TextureDimension;
using rex::graphics::TextureFetchConstant;

// Three fields of two bits and one of three, each with all its bits set: bits 5 to 13, or 0x3FE0.
constexpr uint32_t kFromFetch = 3 << 5 | 3 << 7 | 3 << 9 | 7 << 11;  // a sampler that leaves all to the constant

class TextureBindingsTest : public TexturesTest {
 protected:
  // The base class's members are made before bindings and destroyed after it, so the addresses
  // given here outlast it.
  TextureBindingsTest() { EXPECT_TRUE(bindings.Initialize(device, &resolved, &textures)); }

  // RequestTextures takes a mask, so 1 stands for constant 0. The request has to follow SetFetch
  // and come before TextureFor, as it is what brings the texture in.
  std::string NameFor(const TextureFetchConstant& fetch, rex::graphics::TextureDimension dimension = k2D) {
    SetFetch(0, fetch);
    textures.RequestTextures(1);
    return bindings.TextureFor(0, fetch, dimension, false)->GetTexture()->GetDesc().Name;
  }
  TextureBindings::KindCounts Kinds() { return bindings.TakeTotals(); }

  TextureBindings bindings;
};

TEST_F(TextureBindingsTest, ShowTheGamesTextureOrAPlaceholder) {
  const TextureWriter writer(physical(), {.last_level = 3});
  // The name holds the address in decimal: 4194304 is 0x400000, the writer's default base.
  EXPECT_EQ(NameFor(writer.fetch), "VeltRenderer texture 4194304 format 6");
  EXPECT_EQ(NameFor(writer.fetch, k3D), "VeltRenderer placeholder 3D");
  // Only 4096 bytes lie between this base and the end of the 512 MB of guest memory, too few for
  // 64 x 64 texels of 4 bytes.
  EXPECT_EQ(NameFor(TextureWriter(physical(), {.base = 0x1FFFF000}).fetch), "VeltRenderer placeholder 2D");
  EXPECT_EQ(NameFor({}, kCube), "VeltRenderer placeholder cube");
  // The four lookups above are each counted once: 0 + 1 + 2 + 1.
  EXPECT_EQ(Kinds(), (TextureBindings::KindCounts{0, 1, 2, 1}));
  EXPECT_EQ(bindings.SwizzleFor(0, {}).components, rex::graphics::kSwizzleZero);
}

TEST_F(TextureBindingsTest, ShowWhatTheGameHasDrawnUntilItWritesThere) {
  TextureWriter writer(physical(), {});
  // The drawn texture is registered under 0x400000 without these upper bits, and must be found all
  // the same.
  writer.fetch.words[1] |= 0xA0000000;  // where the game itself sees the memory
  ResolvedTexture* drawn = resolved.GetOrCreate({.address = 0x400000, .format = 6, .width = 64, .height = 64});
  ASSERT_TRUE(drawn);
  resolved.NoteResolve(*drawn, 64 * 64 * 4);
  EXPECT_TRUE(NameFor(writer.fetch).starts_with("VeltRenderer resolve "));
  EXPECT_EQ(bindings.ResolvedTextureFor(writer.fetch), drawn);
  EXPECT_TRUE(bindings.ResolvedKeyFlag(0, writer.fetch));
  EXPECT_EQ(textures.statistics().loads, 0u);
  // Neither a cube nor a volume was drawn there.
  NameFor(TextureWriter(physical(), {.dimension = kCube, .width = 8, .height = 8}).fetch, kCube);
  NameFor(TextureWriter(physical(), {.dimension = k3D, .width = 8, .height = 8}).fetch, k3D);
  // The cube and the volume have the drawn texture's address but not its shape, so both are loaded
  // from memory.
  EXPECT_EQ(textures.statistics().loads, 2u);

  // One byte written to the drawn area makes memory the newer of the two, so the next request
  // loads it: the third load after the two above.
  WriteByte(0x400000, 1);
  EXPECT_EQ(NameFor(writer.fetch), "VeltRenderer texture 4194304 format 6");
  EXPECT_EQ(textures.statistics().loads, 3u);
  EXPECT_FALSE(bindings.ResolvedKeyFlag(0, writer.fetch));
}

TEST_F(TextureBindingsTest, ShowDepthAsTheBytesThatItIsInMemory) {
  TextureWriter writer(physical(), {});
  writer.fetch.words[3] |= 1 << 19 | 1 << 21 | 1 << 23;  // smooth
  const auto filter = [&] { return bindings.SamplerFor(writer.fetch, {kFromFetch}, 0)->GetDesc().MagFilter; };
  EXPECT_NE(filter(), FILTER_TYPE_POINT);
  // The memory was drawn as format 22, depth, but the constant reads it as format 6, four bytes
  // for each texel.
  ResolvedTexture* depth = resolved.GetOrCreate({.address = 0x400000, .format = 22, .width = 64, .height = 64});
  ASSERT_TRUE(depth);
  resolved.NoteResolve(*depth, 64 * 64 * 4);
  EXPECT_EQ(NameFor(writer.fetch), "VeltRenderer placeholder packed");
  EXPECT_TRUE(depth->packed_wanted);
  // Each byte is a piece of a depth value, so mixing neighbouring texels would give depths that
  // neither of them has. The constant's smooth filter is therefore overruled.
  EXPECT_EQ(filter(), FILTER_TYPE_POINT);

  ASSERT_TRUE(depth->PackedTexture(device, 0));
  // Set by hand, as no packing runs in this test. Until then the lookup gives a placeholder and
  // leaves packed_wanted set.
  depth->packed_ready = true;
  resolved.NoteResolve(*depth, 64 * 64 * 4);
  EXPECT_TRUE(NameFor(writer.fetch).starts_with("VeltRenderer resolve packed "));
  EXPECT_EQ(bindings.TakePackedRead(), 0x400000u);
}

TEST_F(TextureBindingsTest, HaveOneSamplerForEachState) {
  Samplers samplers;
  samplers.Initialize(device, 8);
  const auto describe = [&](const TextureFetchConstant& fetch, int32_t anisotropy, float bias = 0) {
    return samplers.Find(fetch, {kFromFetch}, bias, anisotropy, false)->GetDesc();
  };
  TextureFetchConstant fetch = TextureWriter(physical(), {.last_level = 6}).fetch;
  fetch.words[3] |= 1 << 19 | 1 << 21 | 1 << 23 | 2 << 25;
  // Initialize was given 8 as the most the device can do, which caps the forced 5. With -1 the
  // constant decides, and its 2 at bit 25 gives 2.
  EXPECT_EQ(describe(fetch, 5).MaxAnisotropy, 8u);   // as the device can
  EXPECT_EQ(describe(fetch, -1).MaxAnisotropy, 2u);  // as the game wants
  EXPECT_EQ(describe(fetch, 0).MagFilter, FILTER_TYPE_LINEAR);
  // Clears the magnification filter at bits 19 and 20. The forced 5 then no longer applies, and
  // the constant's own 2 does.
  fetch.words[3] &= ~(3u << 19);
  EXPECT_EQ(describe(fetch, 5).MaxAnisotropy, 2u);  // the game wants hard edges

  fetch.words[3] = 2 << 23;
  fetch.words[4] |= 2 << 2;
  fetch.words[5] |= 1;
  const SamplerDesc base_only = describe(fetch, -1, -0.5f);
  // The 2 at bit 2 of word 4 is the lowest level. The range ends a quarter above it, so rounding
  // to the nearest level always gives level 2.
  EXPECT_EQ(base_only.MinLOD, 2.0f);
  EXPECT_EQ(base_only.MaxLOD, 2.25f);
  EXPECT_EQ(base_only.MipLODBias, -0.5f);
  EXPECT_EQ(base_only.BorderColor[0], 1.0f);

  ISampler* const sampler = samplers.Find(fetch, {kFromFetch}, 0, -1, false);
  fetch.words[1] ^= 0x1000;  // another address
  // The address is no part of a sampler's state, so the very same object comes back. The
  // addressing mode set next is, and needs another one.
  EXPECT_EQ(samplers.Find(fetch, {kFromFetch}, 0, -1, false), sampler);
  fetch.words[0] |= 6 << 10;
  EXPECT_EQ(samplers.Find(fetch, {kFromFetch}, 0, -1, false)->GetDesc().AddressU, TEXTURE_ADDRESS_BORDER);
}

}  // namespace
}  // namespace velt_renderer
