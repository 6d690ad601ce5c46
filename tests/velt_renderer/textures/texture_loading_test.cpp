// Textures come from guest memory to the host bit by bit, in every layout, and again when the game rewrites them.
#include <atomic>
#include <thread>

#include "graphics/registers/cached_flag.h"
#include "rex/flag.h"
#include "textures_test.h"

namespace velt_renderer {
namespace {

using enum rex::graphics::TextureDimension;
using TextureLoadingTest = TexturesTest;

constexpr uint32_t k8 = 2, k8888 = 6, k88 = 10, kDxt1 = 18, kDxt5 = 20, k32323232Float = 38;

TEST_F(TextureLoadingTest, ReadsEveryLayout) {
  // Widths such as 100 and 33 are no multiples of a tile's 32 blocks, so rows end in padding that
  // must not reach the host. Fields that are not named keep the defaults of TextureSpec.
  const TextureSpec specs[] = {
      {.width = 100, .height = 60, .tiled = false},
      {.width = 100, .height = 60, .last_level = 6},
      {.format = k88, .width = 100, .height = 60, .tiled = false, .last_level = 6, .endianness = 1},
      {.format = k8, .width = 40, .height = 40, .last_level = 2, .pitch = 5},
      {.format = k8, .width = 100, .height = 40, .endianness = 1},
      {.format = k8, .width = 100, .height = 40, .tiled = false, .endianness = 2},
      {.format = k88, .width = 100, .height = 40, .endianness = 3},
      {.format = k32323232Float, .width = 33, .height = 7, .endianness = 2},
      {.width = 64, .height = 64, .endianness = 3},
      {.format = kDxt1, .width = 128, .height = 64, .last_level = 5, .endianness = 1},
      {.format = kDxt5, .width = 64, .height = 64, .depth = 3, .tiled = false, .last_level = 2},
      {.dimension = kCube, .width = 32, .height = 32, .last_level = 3},
      {.dimension = k1D, .width = 300, .height = 1, .tiled = false},
      {.dimension = k3D, .width = 40, .height = 20, .depth = 9},
      {.dimension = k3D, .format = k8, .width = 64, .height = 64, .depth = 6, .tiled = false},
      // Small levels packed into one tile; in a texture that is small itself, with the base.
      {.width = 16, .height = 16, .packed_mips = true, .last_level = 4},
      {.width = 256, .height = 64, .packed_mips = true, .last_level = 8},
      {.format = kDxt1, .width = 64, .height = 256, .packed_mips = true, .last_level = 6},
      {.dimension = kCube, .width = 16, .height = 16, .packed_mips = true, .last_level = 2},
  };
  for (const TextureSpec& spec : specs) {
    SCOPED_TRACE(testing::Message() << "format " << spec.format << ", " << spec.width << " x " << spec.height << " x "
                                    << spec.depth << (spec.tiled ? ", tiled" : "") << ", level " << spec.last_level
                                    << ", byte order " << spec.endianness);
    TextureWriter writer(physical(), spec);
    // A spec that does not make a valid key would have nothing loaded, so it is caught here,
    // before memory is written.
    ASSERT_TRUE(writer.key.is_valid);
    std::vector<TextureWriter::Bytes> expected;
    // The last level is included: last_level 6 means seven levels.
    for (uint32_t level = 0; level <= spec.last_level; ++level) {
      for (uint32_t layer = 0; layer < writer.key.layers(); ++layer)
        expected.push_back(writer.WriteRandom(level, layer));
    }
    guest.InvalidateRange(0, rex::memory::kPhysicalSize, true);  // written behind its back
    ITexture* texture = Request(writer);
    ASSERT_NE(texture, nullptr);
    auto next = expected.begin();
    // Goes through levels and layers in the order in which they were written, as next simply steps
    // through expected.
    for (uint32_t level = 0; level <= spec.last_level; ++level) {
      for (uint32_t layer = 0; layer < writer.key.layers(); ++layer) {
        // Compared inside EXPECT_TRUE so that a mismatch names the level and layer and does not
        // print thousands of bytes.
        EXPECT_TRUE(ReadBytes(texture, level, layer) == *next++) << "level " << level << ", layer " << layer;
      }
    }
    // Lets the next layout start without the textures of this one.
    textures.ClearCache();
  }
}

TEST_F(TextureLoadingTest, LoadsOnlyWhatChanged) {
  TextureWriter writer(physical(), {.last_level = 6});
  for (uint32_t level = 0; level <= 6; ++level) writer.WriteRandom(level, 0);
  Request(writer);
  // Requests the texture and returns what that added to the statistics: loads, loads skipped and
  // bytes loaded. The last state is static and starts at zero, so the first call also counts what
  // came before it, and its result is thrown away.
  const auto loads = [&] {
    Request(writer);
    static GuestTextures::Statistics last;
    const GuestTextures::Statistics now = textures.statistics();
    const std::array<uint64_t, 3> changes = {now.loads - last.loads, now.loads_skipped - last.loads_skipped,
                                             now.loaded_bytes - last.loaded_bytes};
    last = now;
    return changes;
  };
  loads();
  EXPECT_EQ(loads(), (std::array<uint64_t, 3>{0, 0, 0}));

  // Each is 0x100 bytes into its part: the base level starts at 0x400000 and the smaller levels at
  // 0x800000.
  const uint32_t in_base = 0x400100, in_mips = 0x800100;
  // Writes the value that is there already. The memory counts as touched, but its contents are
  // found to be the same, so the load is skipped and no bytes are moved.
  WriteByte(in_base, physical()[in_base]);
  EXPECT_EQ(loads(), (std::array<uint64_t, 3>{0, 1, 0}));
  WriteByte(in_mips, physical()[in_mips] + 1);
  const auto mips = loads();
  EXPECT_EQ(mips[0], 1u);
  // The base level alone is 16384 bytes, so a smaller sum shows that just the smaller levels were
  // loaded again.
  EXPECT_LT(mips[2], 64u * 64 * 4);  // without the base
  EXPECT_EQ(loads(), (std::array<uint64_t, 3>{0, 0, 0}));
}

// The game writes while textures load, and a small limit drops them all the time: in the end every one is current.
TEST_F(TextureLoadingTest, AgreesWithMemoryInTheEnd) {
  // Static like the registrar, which is given the variable itself and not a copy of its value.
  static std::atomic<int32_t> hard_limit{768};
  static const rex::cvar::FlagRegistrar registrar(
      rex::cvar::Describe("texture_cache_memory_limit_hard", "Tests", "", hard_limit));
  constexpr uint32_t kTextures = 8, kSize = 256 * 256 * 4;
  std::vector<TextureWriter> writers;
  for (uint32_t i = 0; i < kTextures; ++i) {
    // Tiled and linear textures alternate and lie back to back, 0x40000 bytes each, from 0x400000
    // up to 0x600000.
    writers.emplace_back(physical(),
                         TextureSpec{.width = 256, .height = 256, .tiled = i % 2 == 0, .base = 0x400000 + i * kSize});
  }
  const auto show_all = [&] {
    for (uint32_t i = 0; i < kTextures; ++i) SetFetch(i, writers[i].fetch);
    // One bit for each texture: (1 << 8) - 1 is 255, for constants 0 to 7.
    textures.RequestTextures((1 << kTextures) - 1);
  };
  for (const char* limit : {"768", "1"}) {
    rex::cvar::SetFlagByName("texture_cache_memory_limit_hard", limit);
    // Flags are read through a cache, which has to be dropped for the new limit to be seen.
    rex::graphics::InvalidateCvarCache();
    std::atomic<bool> done = false;
    // Writes random bytes anywhere in the eight textures while the loop below requests them, so a
    // write can fall between any two steps of a load.
    std::jthread game([&] {
      std::minstd_rand random;
      while (!done) *Place(0x400000 + random() % (kTextures * kSize)) = static_cast<uint8_t>(random());
    });
    for (int i = 0; i < 60; ++i) {
      show_all();
      NextFrame();
    }
    done = true;
    // After the join nothing writes any more, so memory can be compared. Without it the expected
    // bytes could still change while they are collected.
    game.join();
    // A texture may still show bytes from before the last writes. Two more frames with requests
    // must be enough to bring each one up to date, also when the limit has dropped it.
    for (int i = 0; i < 2; ++i) {
      NextFrame();
      show_all();
    }
    for (uint32_t i = 0; i < kTextures; ++i) {
      ITextureView* view = textures.TextureViewFor(i, k2D, false).view;
      ASSERT_NE(view, nullptr);
      const std::vector<uint8_t> shown = ReadBytes(view->GetTexture());
      TextureWriter::Bytes expected(kSize);
      // What the thread wrote is not recorded, so the expected texels are gathered from guest
      // memory. Block finds each by column and row, tiled or not: number 257 is column 1 of row 1.
      for (uint32_t block = 0; block < kSize / 4; ++block) {
        std::memcpy(&expected[block * 4], writers[i].Block(0, 0, block % 256, block / 256, 0), 4);
      }
      EXPECT_TRUE(shown == expected) << "texture " << i << ", limit " << limit;
    }
  }
}

}  // namespace
}  // namespace velt_renderer
