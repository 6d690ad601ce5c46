/*
 * Builds texture fetch constants word by word and checks the key that TextureKeyOf reads from
 * them: its fields, what makes it invalid, and what is logged then. It also covers the key that
 * begins one level further down, and the joining of a guest's swizzle with that of the host
 * format. Log lines are counted through one sink that the calls of LinesFor share.
 */
#include "graphics/textures/texture_key.h"

#include <gtest/gtest.h>
#include <spdlog/sinks/ringbuffer_sink.h>

#include "rex/logging.h"

using namespace rex::graphics;

namespace {

// A 2D texture of 64 x 32 texels at 0x10000.
TextureFetchConstant Fetch() { return {{2 | 2 << 22 | 1u << 31, 6 | 2 << 6 | 0x10000, 63 | 31 << 13, 0, 0, 1 << 9}}; }

// What is logged while the key is made.
size_t LinesFor(const TextureFetchConstant& fetch) {
  // Added once and kept for the whole run, since another sink for each call would pile up in the
  // logger. It holds 16 lines: once it is full its size no longer grows, and the difference below
  // would be 0 whatever is logged.
  static const auto lines = [] {
    auto sink = std::make_shared<spdlog::sinks::ringbuffer_sink_mt>(16);
    rex::AddSink(sink);
    // The level is lowered so that debug messages get as far as the sink.
    rex::GetLoggerRaw(rex::RegisterLogCategory("gpu"))->set_level(spdlog::level::debug);
    return sink;
  }();
  const size_t before = lines->last_raw().size();
  EXPECT_FALSE(TextureKeyOf(fetch, false).is_valid);
  return lines->last_raw().size() - before;
}

}  // namespace

TEST(TextureKey, IsReadFromTheFetchConstant) {
  const TextureKey key = TextureKeyOf(Fetch(), false);
  EXPECT_TRUE(key.is_valid);
  EXPECT_EQ(key.base_address(), 0x10000u);
  // Sizes are stored less one: 63 and 31 in the third word are 64 x 32.
  EXPECT_EQ(key.width(), 64u);
  EXPECT_EQ(key.height(), 32u);
  EXPECT_EQ(key.pitch, 2u);
  EXPECT_EQ(key.endianness, 2u);
  EXPECT_TRUE(key.tiled);

  // Some formats are read as another one, as 62 is read as 6; 58 stays what it is.
  for (const auto& [format, read_as] : {std::pair(62, 6), {27, 30}, {51, 18}, {58, 58}}) {
    TextureFetchConstant fetch = Fetch();
    fetch.words[1] = (fetch.words[1] & ~0x3Fu) | format;
    EXPECT_EQ(TextureKeyOf(fetch, false).format, static_cast<uint32_t>(read_as));
  }
}

TEST(TextureKey, IsInvalidForWhatIsNoTexture) {
  TextureFetchConstant fetch = Fetch();
  // Keeps format and endianness in the low twelve bits and clears the address above them.
  fetch.words[1] &= 0xFFF;
  EXPECT_EQ(LinesFor(fetch), 0u);  // no memory: an empty slot
  for (const uint32_t type : {0, 1, 3}) {
    fetch = Fetch();
    fetch.words[0] = (fetch.words[0] & ~3u) | type;
    EXPECT_EQ(LinesFor(fetch), 1u) << type;
    // The second argument lets type 0 through as well, but neither 1 nor 3.
    EXPECT_EQ(TextureKeyOf(fetch, true).is_valid, type == 0);
  }
  fetch = {{2, 6 | 0x10000, 8192, 0, 0, 0}};  // a row of 8,193 texels
  EXPECT_EQ(LinesFor(fetch), 1u);
  // 8191 stands for 8,192 texels, the longest row that is still valid.
  fetch.words[2] = 8191;
  EXPECT_TRUE(TextureKeyOf(fetch, false).is_valid);
  // The dimension in bits 9 and 10 stays 0, so bit 11 alone makes the difference to the valid key
  // above.
  fetch.words[5] = 1 << 11;
  EXPECT_EQ(LinesFor(fetch), 1u);
}

TEST(TextureKey, GivesTheNextSmallerTexture) {
  TextureFetchConstant fetch = Fetch();
  // The last level is 6, and the mips get an address of their own, 0x20000, which becomes the base
  // address of the smaller texture.
  fetch.words[4] = 6 << 6;
  fetch.words[5] |= 0x20000;
  const TextureKey key = TextureKeyOf(fetch, false);
  EXPECT_EQ(key.last_level, 6u);
  const std::optional<TextureKey> smaller = WithoutBaseLevel(key);
  ASSERT_TRUE(smaller);
  EXPECT_EQ(smaller->width(), 32u);
  EXPECT_EQ(smaller->height(), 16u);
  EXPECT_EQ(smaller->pitch, 1u);
  EXPECT_EQ(smaller->base_address(), 0x20000u);
  // The step can't be repeated on its own result.
  EXPECT_FALSE(WithoutBaseLevel(*smaller));
}

TEST(TextureSwizzle, IsToldInTheHostsComponents) {
  // Three bits for each component: 0 to 3 choose a source component, 4 and 5 are constants.
  constexpr uint32_t kBGR1 = 2 | 1 << 3 | 0 << 6 | 5 << 9;
  EXPECT_EQ(ComposeFetchSwizzle(kBGR1, kSwizzleRGBA), kBGR1);
  // Each choice is looked up in the host's swizzle: 2 becomes 1, 1 and 0 stay, and the constant 5
  // passes unchanged.
  EXPECT_EQ(ComposeFetchSwizzle(kBGR1, kSwizzleRGGG), 1u | 1 << 3 | 0 << 6 | 5 << 9);
  // 6 and 7 come out as the constants 4 and 5.
  EXPECT_EQ(ComposeFetchSwizzle(6 | 7 << 3, kSwizzleRGBA), 4u | 5 << 3);
}
