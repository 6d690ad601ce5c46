// Clears, resolves and locks, carried out as the game's commands ask: what lies in the textures and in its memory then.
#include "kit_test.h"
#include "tests/velt_renderer/textures/texture_writer.h"
#include "velt_renderer/execution/command_execution.h"
#include "velt_renderer/execution/renderer_objects.h"

namespace velt_renderer::renderer {
namespace {

// Runs single commands through ExecuteCommand against real textures and compares the pixels with a
// picture that can be computed for each place. A test calls Start for a scale, paints cells with
// clears, resolves the surface into a texture that has guest memory of its own, and reads back the
// host's texture or, after a lock, that memory. The host's picture has the guest's size times the
// scale, so expectations are worked out in guest pixels and compared in host pixels.
constexpr uint32_t kWidth = 96, kHeight = 64, kCell = 16;  // guest pixels

// The picture of these tests is made of cells, each in a colour of its own.
Pixel CellAt(uint32_t x, uint32_t y) {
  // Red tells the column and green the row, so a misplaced cell shows. Pixel (20, 40) is in column
  // 1, row 2 and gets 43, 125, 248, 103. With at most 6 columns and 4 rows no channel overflows; a
  // larger picture would have to be checked for that.
  const uint32_t column = x / kCell, row = y / kCell;
  return {uint8_t(40 * column + 3), uint8_t(60 * row + 5), uint8_t(255 - 7 * column), uint8_t(90 + row + 11 * column)};
}

// The pitch is rounded up to a multiple of 80, so 96 becomes 160, and the logarithm of the sample
// count goes in from bit 16. All these surfaces share one base, so they overlay each other.
GuestSurface Surface(uint32_t width, uint32_t height, uint32_t samples_log2 = 0) {
  return {0x1000, (width + 79) / 80 * 80 | samples_log2 << 16, 10, width, height, false};
}
const GuestSurface kSurface = Surface(kWidth, kHeight);

// Holds the game's memory and profile for the whole test, while Start may put a new renderer on
// top of them several times.
class CommandsTest : public KitTest {
 protected:
  CommandsTest() {
    profile.output_width = kWidth;
    profile.output_height = kHeight;
  }

  // Has to run before any other helper, as there is no renderer until then. Textures of an earlier
  // renderer go with it, but the memory stays.
  void Start(float scale) {
    renderer = std::make_unique<RendererObjects>();
    renderer->startup.profile = &profile;
    renderer->startup.render_scale = {scale, scale};
    renderer->startup.render_scale_below_1 = scale < 1;
    renderer->device.render_device = device;
    renderer->device.context = context;
    // Work goes through this queue to the same context that the test reads with, so a reader has
    // to flush it first.
    renderer->device.record_queue = std::make_unique<RecordQueue>(context);
    ASSERT_TRUE(renderer->blitter.Initialize(device));
    renderer->targets.Initialize(device, {scale, scale});
    renderer->resolved_textures.Initialize(device);
    renderer->resolved_textures.SetGuestMemory({memory.get(),
                                                [this](uint32_t start, uint32_t size) {
                                                  memory->EnablePhysicalMemoryAccessCallbacks(start, size, true, false);
                                                },
                                                [](uint32_t, uint32_t) {}});
  }

  // The rectangle is left, top, right and bottom in guest pixels, with the last two exclusive. The
  // colour travels as the bits of four floats.
  void Clear(const GuestSurface& surface, const Pixel& color, std::array<uint32_t, 4> rect) {
    Command command;
    command.kind = CommandKind::kClear;
    command.arguments = {0, 1};
    command.surfaces = {surface};
    command.has_color = command.has_rect = true;
    command.color = Bits(color);
    command.rect = rect;
    ExecuteCommand(*renderer, command);
  }
  // Paints 24 cells, each with a clear of its own. A size of 2 doubles places and extents but
  // keeps the colours, so the cell at (16, 0) covers 32 to 64 across.
  void DrawCells(const GuestSurface& surface, uint32_t size = 1) {
    for (uint32_t y = 0; y < kHeight; y += kCell) {
      for (uint32_t x = 0; x < kWidth; x += kCell) {
        Clear(surface, CellAt(x, y), {size * x, size * y, size * (x + kCell), size * (y + kCell)});
      }
    }
  }
  // Only builds the command, so that a test can still add a rectangle, flags or a return address.
  // As it stands, it copies the whole surface into level 0.
  Command Resolve(const GuestSurface& surface, const TextureWriter& texture) {
    Command command;
    command.kind = CommandKind::kResolve;
    command.arguments = {};
    command.surfaces = {surface};
    command.has_texture = true;
    command.texture = texture.fetch.words;
    command.copy_destination_info = 0;
    return command;
  }
  // The texture as the host has it; none where the game's memory holds something else by now.
  std::vector<Pixel> Resolved(const TextureWriter& texture) {
    const ResolvedTexture* found = renderer->resolved_textures.FindNewest(texture.key.base_address());
    if (!found) return {};
    // Without this, copies that still wait in the queue would be missing from the pixels.
    renderer->device.record_queue->Flush();
    const std::vector<uint8_t> bytes = ReadBytes(found->texture);
    std::vector<Pixel> pixels(bytes.size() / sizeof(Pixel));
    std::memcpy(pixels.data(), bytes.data(), bytes.size());
    return pixels;
  }
  static std::array<uint32_t, 4> Bits(const Pixel& color) {
    std::array<uint32_t, 4> bits;
    const uint8_t parts[] = {color.r, color.g, color.b, color.a};
    // 255 becomes 1.0, whose bits are 0x3F800000.
    for (size_t i = 0; i < 4; ++i) bits[i] = std::bit_cast<uint32_t>(float(parts[i]) / 255);
    return bits;
  }
  TextureWriter Texture(bool tiled = true, uint32_t endianness = 2, uint32_t format = 6) {
    // Each call takes a fresh block, so two textures of a test don't overlap. The picture needs 96
    // * 64 * 4 = 24576 bytes of the 65536.
    const uint32_t base = memory->GetPhysicalAddress(memory->AllocatePhysical(0x10000));
    return TextureWriter(
        memory->physical_membase(),
        {.format = format, .width = kWidth, .height = kHeight, .tiled = tiled, .endianness = endianness, .base = base});
  }
  void Lock(const TextureWriter& texture) {
    Command command;
    command.kind = CommandKind::kReadBack;
    command.texture = texture.fetch.words;
    command.texture_page = texture.key.base_address();
    ExecuteCommand(*renderer, command);
  }

  Profile profile{};
  std::unique_ptr<rex::memory::Memory> memory = rex::memory::Memory::Create();
  // Declared last and so destroyed first, while the profile and the memory that it points to are
  // still there.
  std::unique_ptr<RendererObjects> renderer;
};

TEST_F(CommandsTest, ResolvesAreExactAtEachScaleHoweverTheyAreRecorded) {
  // The scales change the size of the copies; the delay and the thread change only when they are
  // recorded, and the picture has to be the same.
  const struct {
    float scale;
    uint32_t record_delay;
    bool has_record_thread;
  } cases[] = {{1.0f, 0, false}, {1.5f, 0, false}, {0.5f, 0, false}, {1.5f, 3, false}, {1.5f, 0, true}};
  for (const auto& [scale, record_delay, has_record_thread] : cases) {
    Start(scale);
    renderer->device.record_queue->SetDelay(record_delay);
    renderer->device.record_queue->SetThread(has_record_thread);
    const TextureWriter texture = Texture();
    DrawCells(kSurface);
    Command resolve = Resolve(kSurface, texture);
    ExecuteCommand(*renderer, resolve);
    // A part of it once more, in another place.
    resolve.has_rect = resolve.has_destination_point = true;
    // Two cells, columns 1 and 2 of row 1, go to columns 3 and 4 of row 2.
    resolve.rect = {kCell, kCell, 3 * kCell, 2 * kCell};
    resolve.destination_point = {3 * kCell, 2 * kCell};
    ExecuteCommand(*renderer, resolve);

    std::vector<Pixel> expected;
    // Goes over the centres of the host's pixels. At 1.5 the centre 24.5 belongs to guest pixel
    // 16. A cell is then 24 host pixels wide, and 8 at 0.5, so no host pixel lies across two cells
    // and the comparison can be exact.
    for (float y = 0.5f; y < kHeight * scale; ++y) {
      for (float x = 0.5f; x < kWidth * scale; ++x) {
        const uint32_t guest_x = uint32_t(x / scale), guest_y = uint32_t(y / scale);
        // Guest pixel (50, 35) is in the moved part and shows what was at (18, 19).
        const bool is_moved = guest_x / kCell >= 3 && guest_x / kCell < 5 && guest_y / kCell == 2;
        expected.push_back(is_moved ? CellAt(guest_x - 2 * kCell, guest_y - kCell) : CellAt(guest_x, guest_y));
      }
    }
    EXPECT_EQ(Resolved(texture), expected) << scale << ' ' << record_delay << ' ' << has_record_thread;
  }
}

TEST_F(CommandsTest, AResolveReadsWhatWasDrawnLastAtItsPlace) {
  Start(1);
  // Four samples a pixel make 80 by 64 pixels as many samples as 160 by 128 single ones, so both
  // surfaces describe the same place.
  const GuestSurface four_samples = Surface(80, kHeight, 2), fine = Surface(160, 2 * kHeight);
  const TextureWriter texture = Texture();
  const auto resolved = [&] {
    Command resolve = Resolve(four_samples, texture);
    ExecuteCommand(*renderer, resolve);
    return Resolved(texture);
  };
  const Pixel red{255, 0, 0, 255};
  Clear(four_samples, red, {0, 0, 80, kHeight});
  // Cells of double size on the fine surface come out at their usual size once each two by two
  // pixels are seen as one pixel of four samples.
  DrawCells(fine, 2);
  const std::vector<Pixel> pixels = resolved();
  ASSERT_EQ(pixels.size(), size_t{kWidth * kHeight});
  for (uint32_t i = 0; i < pixels.size(); ++i) {
    const uint32_t x = i % kWidth, y = i / kWidth;
    // The surface is only 80 pixels wide, so the last 16 columns of the texture aren't its to
    // fill.
    if (x >= 80) continue;
    ASSERT_EQ(pixels[i], CellAt(x, y)) << x << ' ' << y;
  }
  // Now the surface with four samples is the newest again, and the cells must not come back.
  Clear(four_samples, red, {0, 0, 80, kHeight});
  EXPECT_EQ(resolved()[0], red);
}

TEST_F(CommandsTest, ATiledPassGivesThePictureThatIsDrawnWhole) {
  Start(1.5f);
  const TextureWriter whole = Texture(), tiled = Texture();
  DrawCells(kSurface);
  Command resolve = Resolve(kSurface, whole);
  ExecuteCommand(*renderer, resolve);

  // Half as high as the picture, so two of them make up the 64 rows.
  const GuestSurface tile = Surface(kWidth, kHeight / 2);
  Command command;
  command.kind = CommandKind::kBeginTiling;
  command.arguments = {kWidth, kHeight / 2};
  command.tile_count = 2;
  command.tile_extent = {kWidth, kHeight};
  ExecuteCommand(*renderer, command);
  // The cells reach down to row 64, past the tile's own 32 rows. Between begin and end of the
  // tiling they must all be kept.
  DrawCells(tile);
  command = Resolve(tile, tiled);
  // The end of the tiling carries the same texture and surface as a resolve and does the copy
  // itself.
  command.kind = CommandKind::kEndTiling;
  ExecuteCommand(*renderer, command);
  EXPECT_EQ(Resolved(tiled), Resolved(whole));
  // Two empty results would be equal as well, so the size is checked too: 96 and 64 times 1.5.
  EXPECT_EQ(Resolved(whole).size(), size_t{144 * 96});
}

TEST_F(CommandsTest, AResolveIntoALowerLevelOnlyClears) {
  Start(1);
  const TextureWriter texture = Texture();
  DrawCells(kSurface);
  Command resolve = Resolve(kSurface, texture);
  // The copy is left out for level 1, but the clear that comes with it still has to happen.
  resolve.arguments[arguments::kResolveFlags] = kResolveClearsColor;
  resolve.arguments[arguments::kResolveLevel] = 1;
  resolve.has_color = true;
  const Pixel green{0, 255, 0, 255};
  resolve.color = Bits(green);
  ExecuteCommand(*renderer, resolve);
  EXPECT_TRUE(Resolved(texture).empty());
  // Built anew, which drops the level and the flags. This copy shows that the surface turned
  // green.
  resolve = Resolve(kSurface, texture);
  ExecuteCommand(*renderer, resolve);
  EXPECT_EQ(Resolved(texture), std::vector<Pixel>(kWidth * kHeight, green));
}

// The game must find what it would have written itself, in its order of bytes and its layout.
TEST_F(CommandsTest, ALockedTextureHoldsItsPixelsAndStays) {
  for (const float scale : {1.0f, 1.5f, 0.5f}) {
    Start(scale);
    DrawCells(kSurface);
    for (const bool tiled : {false, true}) {
      for (uint32_t endianness = 0; endianness < 4; ++endianness) {
        SCOPED_TRACE(testing::Message() << scale << (tiled ? " tiled " : " linear ") << endianness);
        const TextureWriter texture = Texture(tiled, endianness);
        // A second texture of the same layout, filled by the test, tells what the first one's
        // memory should hold after the lock.
        TextureWriter written = Texture(tiled, endianness);
        // Counts on Write to visit the texels row by row: number 96 is the first of the second
        // row.
        uint32_t texel = 0;
        written.Write(0, 0, [&](uint8_t* block) {
          const Pixel pixel = CellAt(texel % kWidth, texel / kWidth);
          std::memcpy(block, &pixel, sizeof pixel);
          ++texel;
        });

        Command command = Resolve(kSurface, texture);
        ExecuteCommand(*renderer, command);
        const std::vector<Pixel> before = Resolved(texture);
        Lock(texture);
        const uint8_t* const physical = memory->physical_membase();
        EXPECT_EQ(std::memcmp(physical + texture.key.base_address(), physical + written.key.base_address(),
                              texture.layout.base.size),
                  0);

        // The memory manager may speak of that memory, but it holds what the texture does.
        EXPECT_EQ(Resolved(texture), before);
        memory->NotifyHostWrite(0xA0000000 + texture.key.base_address(), texture.layout.base.size);
        EXPECT_EQ(Resolved(texture), before);
        *(memory->virtual_membase() + 0xA0000000 + texture.key.base_address()) ^= 1;
        // The bit was flipped through the game's own view of the memory. Now the content differs,
        // and the texture may no longer stand for it.
        EXPECT_TRUE(Resolved(texture).empty());
      }
    }
  }
}

TEST_F(CommandsTest, ALockOfSmallerTexelsLeavesTheMemoryAlone) {
  constexpr uint32_t k565 = 4;
  Start(1);
  DrawCells(kSurface);
  const TextureWriter texture = Texture(true, 1, k565);
  Command resolve = Resolve(kSurface, texture);
  ExecuteCommand(*renderer, resolve);
  EXPECT_FALSE(Resolved(texture).empty());
  Lock(texture);
  const uint8_t* const start = memory->physical_membase() + texture.key.base_address();
  // The memory starts out as zeros, so a single byte written by the lock would lower the count.
  EXPECT_EQ(std::count(start, start + texture.layout.base.size, 0), texture.layout.base.size);
}

TEST_F(CommandsTest, SmoothsTheFinishedSceneOnceAFrame) {
  constexpr uint32_t kMiddle = 0x82001000;
  profile.middle_resolve_callers[0] = kMiddle;
  profile.antialias_once_a_frame = true;
  Start(1);
  // Has to be ready before the resolves below, whose only visible difference is the smoothing at
  // the edges of the cells.
  ASSERT_TRUE(renderer->antialiasing.Initialize(device, Antialiasing::Mode::kFxaa));
  const TextureWriter texture = Texture();
  DrawCells(kSurface);
  Command resolve = Resolve(kSurface, texture);
  resolve.is_scene_resolve = true;
  resolve.outer_return_address = kMiddle;
  ExecuteCommand(*renderer, resolve);
  EXPECT_EQ(renderer->statistics.copies_in_mid_scene, 1u);
  const std::vector<Pixel> plain = Resolved(texture);
  // With the middle caller's address gone, the same resolve counts as the finished scene. The
  // first one differs from the plain copy, and the second is plain again, because the frame has
  // had its smoothing.
  for (resolve.outer_return_address = 0; const bool is_smooth : {true, false}) {
    ExecuteCommand(*renderer, resolve);
    EXPECT_EQ(Resolved(texture) != plain, is_smooth);
  }
  EXPECT_EQ(renderer->statistics.copies_after_the_first, 1u);
}

}  // namespace
}  // namespace velt_renderer::renderer
