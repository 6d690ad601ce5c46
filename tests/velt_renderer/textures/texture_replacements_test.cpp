/*
 * Follows the player's own images from a folder to the screen: they are found by the hash in their
 * names, decoded with their smaller levels and drawn in place of the game's textures. The first
 * tests check finding, hashing and decoding one at a time. The last goes the whole way: it samples
 * a texture, takes the hash from the log, turns the dump into an image file, points the flag at
 * its folder and samples again. Flags and the dump folder are shared with the whole process, and
 * the replacement flag must be set before the textures are initialized again.
 */
#include "velt_renderer/textures/texture_replacements.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <fstream>

#include "rex/filesystem.h"
#include "tests/support/eventually.h"
#include "tests/support/linked_folder.h"
#include "tests/support/log_lines.h"
#include "tests/support/temporary_folder.h"
#include "textures_test.h"
#include "velt_renderer/device/memory_hash.h"
#include "velt_renderer/flags.h"
#include "velt_renderer/textures/texture_dump.h"

namespace velt_renderer {
namespace {

// The plainest image file: TGA, 32 bits, from the top.
std::string Tga(uint32_t width, uint32_t height, const std::vector<Pixel>& pixels) {
  // The third byte, 2, means uncompressed colour. These 12 bytes and the 6 below make the header
  // of 18, sizes with the low byte first: 16385 becomes 1, 64. In the last byte, 0x28, the 8 is
  // the number of alpha bits and 0x20 puts the first row at the top.
  std::string file("\0\0\2\0\0\0\0\0\0\0\0\0", 12);
  for (const uint32_t value : {width, width >> 8, height, height >> 8, 32u, 0x28u}) file += static_cast<char>(value);
  for (const Pixel& pixel : pixels) file += {char(pixel.b), char(pixel.g), char(pixel.r), char(pixel.a)};
  return file;
}

TEST(ReplacementImages, AreNamedByTheTexturesHash) {
  const TemporaryFolder folder;
  // A name needs exactly 16 hex digits in either case, after which other text may follow. Names
  // with 17 or 15 digits or a leading 0x are passed over, and so are .gif and .dds files.
  for (const char* name :
       {"b/0123456789abcdef.png", "a/0123456789ABCDEF_boss.JPEG", "FEDCBA9876543210.alt.tga", "0123456789abcdef0.png",
        "0123456789abcde.png", "0x0123456789abcdef.png", "0123456789abcdef.gif", "0123456789abcdee 64x64.dds"}) {
    WriteBytes(folder / name, "x");
  }
  const LogLines log;
  std::vector<std::pair<uint64_t, std::string>> found;
  for (const auto& file : TextureReplacements::FindImages(folder.path())) {
    found.emplace_back(file.hash, rex::path_to_utf8(file.path.filename()));
  }
  // Two files have the hash 0123456789ABCDEF. The one in folder a is used, and the one in b causes
  // the single line in the log.
  EXPECT_EQ(found, (std::vector<std::pair<uint64_t, std::string>>{
                       {0xFEDCBA9876543210, "FEDCBA9876543210.alt.tga"},
                       {0x0123456789ABCDEF, "0123456789ABCDEF_boss.JPEG"},
                   }));
  EXPECT_EQ(log.Matching("name the same texture; the first is used").size(), 1u);
}

#ifdef _WIN32
// Whoever follows one around goes on until the path is too long, and then misses what would have come behind it.
TEST(ReplacementImages, AreFoundBesideLinksToTheirOwnFolder) {
  const LinkedFolder folder;
  for (const char* name : {"images/a/1111111111111111.png", "images/m/2222222222222222.png",
                           "images/3333333333333333.png", "images/z/4444444444444444.png"}) {
    WriteBytes(folder / name, "x");
  }
  // Puts the folder inside itself. A search that went through the link would meet the same four
  // files again and report their names as doubled. The folder z is there because it sorts behind
  // the link.
  ASSERT_TRUE(folder.Link(folder / "images/m/link", folder / "images"));
  const LogLines log;
  EXPECT_EQ(TextureReplacements::FindImages(folder / "images").size(), 4u);
  EXPECT_TRUE(log.Matching("name the same texture").empty());
}
#endif

// An image is found by its hash, so HashBytes must agree with the reference whatever instructions
// it uses. XXH3 works differently up to 16 bytes, up to 240 and above; the other sizes are one
// full block of 1024 and several with a rest.
TEST(ReplacementImages, HaveTheSameNamesOnEveryProcessor) {
  std::vector<uint8_t> bytes(5000);
  for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<uint8_t>(i * i >> 3);
  for (const size_t size : {0u, 16u, 240u, 241u, 1024u, 5000u}) {
    EXPECT_EQ(HashBytes(bytes.data(), size), XXH3_64bits(bytes.data(), size)) << size;
  }
}

TEST(ReplacementImages, AreDecodedWithAllTheirLevels) {
  const TemporaryFolder folder;
  // Tells three results apart: decoded, refused with an empty reason, and refused with a text. The
  // reason is new for each call, so none is left over from the call before.
  const auto decode = [&](const std::string& content, DecodedImage& image) {
    WriteBytes(folder / "image", content);
    std::string reason;
    const bool is_decoded = DecodeImage(folder / "image", image, reason);
    return is_decoded ? "decoded" : reason.empty() ? "no reason" : "reason";
  };
  DecodedImage image;
  EXPECT_STREQ(decode(Tga(2, 2, {{0}, {1}, {1}, {1}}), image), "decoded");
  EXPECT_EQ(image.levels.size(), 2u);
  // The red values 0, 1, 1, 1 average 0.75, which is rounded to 1 and not cut to 0.
  EXPECT_EQ(image.levels[1], (std::vector<uint8_t>{1, 0, 0, 0}));
  image = {};
  EXPECT_STREQ(decode(Tga(5, 3, std::vector<Pixel>(15, {255, 0, 0, 255})), image), "decoded");
  // Odd sizes are halved and rounded down: 5 x 3, 2 x 1, 1 x 1. The middle level has 2 texels of 4
  // bytes.
  ASSERT_EQ(image.levels.size(), 3u);
  EXPECT_EQ(image.levels[1].size(), 8u);
  EXPECT_EQ(image.levels[2], (std::vector<uint8_t>{255, 0, 0, 255}));
  EXPECT_STREQ(decode("", image), "no reason");
  EXPECT_STREQ(decode(Tga(16385, 1, {}), image), "no reason");
  EXPECT_STREQ(decode("no image", image), "reason");
}

// The whole way: a texture of the game's is dumped, and the dump's picture shown in its place, in the same colours.
TEST_F(TexturesTest, AreReplacedByThePlayersImages) {
  // Four fields of three bits, lowest first, name the source of red, green, blue and alpha. 0x688
  // is 0, 1, 2, 3 and leaves the order alone; 0x60A is 2, 1, 0, 3 and swaps red and blue.
  constexpr uint32_t kRedFirst = 0x688, kBlueFirst = 0x60A;
  const struct {
    uint32_t swizzle;
    const char* image;
    // The file name tells the two kinds apart: old dumps have the format before the size. Their
    // pixels are in the order of memory, so the swizzle still has to be applied to them.
    bool is_old_dump = false;  // in the texture's order
  } kRows[] = {{kRedFirst, " 8x8 k_8_8_8_8.tga"},
               {kBlueFirst, " 8x8 k_8_8_8_8.tga"},
               {kRedFirst, " k_8_8_8_8 8x8.tga", true},
               {kBlueFirst, " k_8_8_8_8 8x8.tga", true}};
  const TemporaryFolder folder;
  const std::filesystem::path dumps = rex::filesystem::GetExecutableFolder() / "texture_dump";
  flags::texture_log = flags::texture_dump = true;
  TextureWriter writer(physical(), {.width = 8, .height = 8, .endianness = 2});
  const auto sample = [&] {
    Request(writer);
    return Sample(textures.TextureViewFor(0, writer.key.dimension(), false).view, 8, 8);
  };
  for (const auto& row : kRows) {
    SCOPED_TRACE(testing::Message() << std::hex << row.swizzle << row.image);
    const LogLines log;
    // The swizzle starts at bit 1 of this word.
    writer.fetch.words[3] = row.swizzle << 1;
    const TextureWriter::Bytes content = writer.WriteRandom(0, 0);
    guest.InvalidateRange(0, rex::memory::kPhysicalSize, true);
    const std::vector<Color> colors = sample();
    const std::vector<std::string> lines = log.Matching("k_8_8_8_8 8x8, 1 levels");
    ASSERT_EQ(lines.size(), 1u);
    // The 16 digits behind "texture ", which is 8 characters long. They name both the dump and the
    // replacement.
    const std::string hash = lines[0].substr(lines[0].find("texture ") + 8, 16);
    const std::string dump = ::ReadBytes(dumps / (hash + " 8x8 k_8_8_8_8.dds"));
    // A DDS file starts with 128 bytes of header; the 8 x 8 texels add 256.
    ASSERT_EQ(dump.size(), 128u + content.size());

    std::vector<Pixel> pixels;
    for (size_t i = 0; i < content.size(); i += 4) {
      const auto* texel = reinterpret_cast<const uint8_t*>(&dump[128 + i]);  // blue first
      pixels.push_back({texel[2], texel[1], texel[0], texel[3]});
      // The dump already has the colours as shown, with the swizzle applied. The tolerance is well
      // under one step of 8 bits, about 0.0039.
      EXPECT_NEAR(pixels.back().r / 255.0f, colors[i / 4][0], 0.001f);
      if (row.is_old_dump) pixels.back() = {content[i], content[i + 1], content[i + 2], content[i + 3]};
    }
    WriteBytes(folder / (hash + row.image), Tga(8, 8, pixels));
    flags::texture_replacements.set(rex::path_to_utf8(folder.path()));
    textures.Initialize();
    // The image gets ready some time later, so frames go on until the log says so.
    EXPECT_TRUE(Eventually([&] { return NextFrame(), !log.Matching(hash + row.image + " ready (8x8").empty(); }));
    // Compared exactly: the replacement has to give the very colours that the game's texture gave.
    EXPECT_EQ(sample(), colors);
    EXPECT_EQ(log.Matching("drawn with " + hash + row.image).size(), 1u);
    // The flag outlives this test but the temporary folder does not, so it must not go on naming
    // it.
    flags::texture_replacements.set("");
  }
  std::filesystem::remove_all(dumps);
}

}  // namespace
}  // namespace velt_renderer
