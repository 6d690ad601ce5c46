/*
 * Tests how a draw described by guest registers becomes a host draw, or is refused. The fixture
 * fills the registers, Process runs the processor on them, and the tests look at the host type,
 * the source of the indices and their count. Mirror and Processor stand in for the graphics
 * backend: the one counts uploads, the other keeps built-in and converted indices in ordinary
 * vectors where they can be read. Registers keep their values between draws of one test, so the
 * order of the calls matters.
 */
#include "graphics/primitives/primitive_processor.h"

#include <gtest/gtest.h>

#include <cstring>

#include "rex/ppc_context.h"
#include "tests/support/log_lines.h"

using namespace rex::graphics;

namespace {

using enum HostVertexShaderKind;
using enum IndexSource;
using Output = PrimitiveProcessor::ProcessOutput;

class Mirror : public SharedMemory {
 public:
  using SharedMemory::SharedMemory;
  uint32_t uploads = 0;

 private:
  bool UploadRanges(const std::vector<PageRun>&) override {
    ++uploads;
    return true;
  }
};

class Processor : public PrimitiveProcessor {
 public:
  Processor(const GuestRegisters& registers, rex::memory::Memory& memory, SharedMemory& shared_memory,
            bool full_32bit_indices = true)
      : PrimitiveProcessor(registers, memory, shared_memory) {
    // Called here and not by the base constructor, because it needs the overrides below, which
    // aren't in effect until the base is complete.
    EXPECT_TRUE(InitializeCommon({.full_32bit_indices = full_32bit_indices}));
  }
  std::vector<uint8_t> builtin;
  std::vector<std::vector<uint32_t>> converted;  // by handle
  // A test sets this to false to make the request for converted indices fail.
  bool has_room = true;

 private:
  bool InitializeBuiltinIndexBuffer(uint64_t size, const Fill& fill) override {
    builtin.resize(size);
    fill(builtin.data());
    return true;
  }
  IndexArea RequestHostConvertedIndexBufferForCurrentFrame(bool, uint32_t count, std::optional<uint32_t>) override {
    if (!has_room) return {};
    // Braces evaluate from left to right, so the new buffer is already counted when its handle is
    // made. Growing the outer vector moves the inner ones without moving their contents, so
    // earlier pointers stay good. The room is in 32-bit words, which is enough for short indices
    // too.
    return {converted.emplace_back(count + 1).data(), converted.size() - 1};
  }
};

struct PrimitiveProcessorTest : testing::Test {
  // A list of 30 indices of 32 bits gives 0x1E0804. Source 0 reads indices from memory and 2 does
  // without. The base and size are set again by each call, so a test that wants others changes
  // them afterwards.
  void Draw(uint32_t type, uint32_t index_source, uint32_t count, bool is_32bit = false) {
    registers[VGT_DRAW_INITIATOR] = type | index_source << 6 | uint32_t{is_32bit} << 11 | count << 16;
    registers[VGT_DMA_BASE] = 0x10000;
    registers[VGT_DMA_SIZE] = 0xFFFF;
  }
  void SetReset(uint32_t index) {
    // Later draws keep this, as Draw doesn't clear it.
    registers[PA_SU_SC_MODE_CNTL] = 1 << 21;
    registers[VGT_MULTI_PRIM_IB_RESET_INDX] = index;
  }
  Output Process() {
    Output output;
    EXPECT_TRUE(processor.Process(output));
    return output;
  }
  bool IsRefused() {
    // The odd type shows whether a refused draw left the output alone.
    Output output{.guest_type = 99};
    const bool is_refused = !processor.Process(output);
    EXPECT_TRUE(!is_refused || output.guest_type == 99);
    return is_refused;
  }

  std::unique_ptr<rex::memory::Memory> memory = rex::memory::Memory::Create();
  GuestRegisters registers;
  Mirror mirror{*memory};
  Processor processor{registers, *memory, mirror};
};

}  // namespace

TEST_F(PrimitiveProcessorTest, DrawsWithoutIndices) {
  // Places in bytes within the built-in buffer. The strips for 65535 points have 4 corners each
  // and a reset index between them, 327674 indices of 4 bytes. The fan behind them has 65533
  // triangles, or 196599 indices of 2 bytes.
  constexpr uint64_t kFan = 1310696, kQuads = kFan + 393198;
  const struct {
    uint32_t type, count, host_type;
    HostVertexShaderKind kind;
    IndexSource source;
    uint32_t host_count;
    uint64_t handle;
    uint32_t closing = 0;
  } cases[] = {
      {4, 30, 4, kPlainVertex, kNoIndices, 30, kNoIndexHandle},
      {6, 5, 6, kPlainVertex, kNoIndices, 5, kNoIndexHandle},
      {5, 6, 4, kPlainVertex, kHostBuiltinAuto, 12, kFan},
      {5, 2, 4, kPlainVertex, kHostBuiltinAuto, 0, kFan},
      {13, 7, 4, kPlainVertex, kHostBuiltinAuto, 6, kQuads},
      {12, 5, 3, kPlainVertex, kNoIndices, 6, kNoIndexHandle, 5},
      {12, 1, 3, kPlainVertex, kNoIndices, 0, kNoIndexHandle, 0},
      {1, 65535, 6, kPointExpansion, kHostBuiltinAuto, 327674, 0},
      {8, 7, 6, kRectangleExpansion, kHostBuiltinAuto, 9, 0},
  };
  for (const auto& expected : cases) {
    Draw(expected.type, 2, expected.count);
    const Output output = Process();
    EXPECT_EQ(output.host_type, expected.host_type) << expected.type;
    EXPECT_EQ(output.vertex_shader_kind, expected.kind);
    EXPECT_EQ(output.index_source, expected.source);
    EXPECT_EQ(output.host_count, expected.host_count) << expected.type;
    EXPECT_EQ(output.index_handle, expected.handle);
    EXPECT_EQ(output.loop_closing_index, expected.closing);
    EXPECT_EQ(output.restart, expected.kind != kPlainVertex);
  }
  // The 16383 quads at the end add 196596 bytes to the strips and the fan.
  EXPECT_EQ(processor.builtin.size(), 1900490u);
  const auto* strips = reinterpret_cast<const uint32_t*>(processor.builtin.data());
  EXPECT_EQ(std::vector(strips, strips + 7), (std::vector<uint32_t>{0, 1, 2, 3, ~0u, 4, 5}));
  const auto* last_quad = reinterpret_cast<const uint16_t*>(processor.builtin.data() + processor.builtin.size()) - 6;
  EXPECT_EQ(std::vector(last_quad, last_quad + 6), (std::vector<uint16_t>{65528, 65529, 65530, 65528, 65530, 65531}));
}

TEST_F(PrimitiveProcessorTest, ReadsTheGamesIndicesInPlaceWhereItCan) {
  Draw(4, 0, 30);
  // The odd address is rounded down to a whole 16-bit index.
  registers[VGT_DMA_BASE] = 0x10003;
  registers[VGT_DMA_SIZE] = 20 | 1u << 30;
  SetReset(0x1234);  // which lists ignore
  Output output = Process();
  EXPECT_EQ(output.index_source, kGuestDma);
  EXPECT_EQ(output.guest_index_base, 0x10002u);
  EXPECT_EQ(output.host_count, 20u);  // the buffer holds no more
  EXPECT_EQ(output.index_endian, 1u);
  EXPECT_FALSE(output.restart);
  EXPECT_EQ(mirror.uploads, 1u);

  // Skips one upload and is then used up, as the second Process shows.
  processor.index_range_prepared = true;
  Process();
  EXPECT_EQ(mirror.uploads, 1u);
  Process();
  EXPECT_EQ(mirror.uploads, 2u);

  // Byte orders of 32 bits mean those of 16 for short indices.
  Draw(1, 0, 3);
  // The upper two bits of the size register hold the byte order, here 2.
  registers[VGT_DMA_SIZE] = 3 | 2u << 30;
  output = Process();
  EXPECT_EQ(output.index_source, kHostBuiltinForDma);
  EXPECT_EQ(output.index_endian, 1u);
  EXPECT_TRUE(output.index_32bit);
}

TEST_F(PrimitiveProcessorTest, ReplacesResetIndicesThatTheHostDoesNotKnow) {
  uint16_t* indices = reinterpret_cast<uint16_t*>(memory->physical_membase() + 0x10000);
  // The guest stores its indices with the high byte first, which matches byte order 1 set below.
  for (int k = 0; k < 8; ++k) indices[k] = __builtin_bswap16(static_cast<uint16_t>(k));
  const auto process = [&](uint32_t reset_index) {
    Draw(6, 0, 8);
    registers[VGT_DMA_SIZE] = 8 | 1u << 30;
    SetReset(reset_index);
    return Process();
  };
  EXPECT_EQ(process(0xFFFF).index_source, kGuestDma);
  EXPECT_TRUE(process(0xFFFF).restart);
  EXPECT_FALSE(process(0x12345).restart);  // no 16-bit index
  // Index 1 reads as 0x0100 before its bytes are swapped, so a search that forgot the swap would
  // find a reset index here and convert for nothing.
  EXPECT_TRUE(process(0x100).restart);
  EXPECT_EQ(processor.converted.size(), 0u);
  Output output = process(5);
  EXPECT_EQ(output.index_source, kHostConverted);
  // The converted indices stay in the guest's byte order. The new reset index is the same in
  // either order.
  EXPECT_EQ(output.index_endian, 1u);
  EXPECT_EQ(reinterpret_cast<uint16_t*>(processor.converted[0].data())[5], 0xFFFF);

  indices[2] = 0xFFFF;  // a vertex, which must not cut the strip
  // No index equals 0x200 now. The conversion is needed because the host would take the vertex
  // 0xFFFF for its own reset index.
  output = process(0x200);
  EXPECT_TRUE(output.index_32bit);
  EXPECT_EQ(processor.converted[1][2], 0xFFFFu);
}

TEST_F(PrimitiveProcessorTest, ConvertsWhatTheHostCannotDraw) {
  Draw(5, 0, 4, true);
  Output output = Process();
  EXPECT_EQ(output.index_source, kHostConverted);
  EXPECT_EQ(output.host_count, 6u);
  EXPECT_EQ(output.host_type, 4u);
  processor.has_room = false;
  // A new address makes this a buffer that has not been converted yet.
  registers[VGT_DMA_BASE] = 0x20000;
  EXPECT_TRUE(IsRefused());
  processor.has_room = true;
  // The refusal for lack of room must not be remembered.
  EXPECT_FALSE(IsRefused());

  // What a draw brings along counts, whatever is known of the memory that it came from.
  constexpr uint32_t kWorthKeeping = 5000;
  Draw(5, 0, kWorthKeeping, true);
  // Both draws have the same registers and differ in the indices passed along, so a result kept
  // for the address would give 100 twice.
  for (const uint32_t index : {100u, 200u}) {
    const std::vector<uint32_t> own_indices(kWorthKeeping, index);
    ASSERT_TRUE(processor.Process(output, own_indices.data()));
    EXPECT_EQ(processor.converted.at(output.index_handle)[0], index);
  }
}

TEST_F(PrimitiveProcessorTest, MasksIndicesForHostsThatReadAll32Bits) {
  Processor limited(registers, *memory, mirror, false);
  const uint32_t index = 0x12345678;
  std::memcpy(memory->physical_membase() + 0x10000, &index, 4);
  Draw(17, 0, 3, true);
  registers[VGT_OUTPUT_PATH_CNTL] = 1;
  registers[VGT_DMA_SIZE] = 3 | 2u << 30;
  Output output;
  ASSERT_TRUE(limited.Process(output));
  EXPECT_EQ(output.vertex_shader_kind, kTriangleDomainFromType17);
  EXPECT_EQ(output.index_source, kHostConverted);
  // Swapping is part of the conversion here: 0x12345678 becomes 0x78563412 and is cut to 0x563412,
  // so the host must not swap again.
  EXPECT_EQ(output.index_endian, 0u);
  EXPECT_EQ(limited.converted[0][0], 0x563412u);
}

TEST_F(PrimitiveProcessorTest, RefusesWhatTheConsoleWouldNotDrawEither) {
  for (const uint32_t type : {0, 7, 14, 17}) {
    Draw(type, 2, 3);
    EXPECT_TRUE(IsRefused()) << type;
  }
  Draw(4, 1, 3);
  EXPECT_TRUE(IsRefused());
  Draw(4, 0, 3);
  // Three short indices take 6 bytes and would end at 0x20000002, past the 512 MiB of memory.
  registers[VGT_DMA_BASE] = 0x1FFFFFFC;
  EXPECT_TRUE(IsRefused());
  // Edge factors come in a buffer of 32-bit numbers, for patches only.
  registers[VGT_OUTPUT_PATH_CNTL] = 1;
  registers[VGT_HOS_CNTL] = 2;
  // The next draws each miss one condition: indices at all, a width of 32 bits, and the patch
  // type. The last one meets all three.
  Draw(17, 2, 3);
  EXPECT_TRUE(IsRefused());
  Draw(17, 0, 3);
  EXPECT_TRUE(IsRefused());
  Draw(4 | 0x100, 0, 3, true);
  EXPECT_TRUE(IsRefused());
  Draw(17, 0, 3, true);
  EXPECT_FALSE(IsRefused());
}

TEST_F(PrimitiveProcessorTest, DoesNotFillTheLogWithADrawOfEveryFrame) {
  // Has to exist before the draws to catch their lines.
  const LogLines log;
  Draw(7, 2, 3);
  for (int frame = 0; frame < 100; ++frame) EXPECT_TRUE(IsRefused());
  const std::vector<std::string> lines = log.Matching("The primitive type 7 is not supported");
  ASSERT_FALSE(lines.empty());
  // A hundred refusals may leave at most 32 lines, and the last one must say that it is the last.
  EXPECT_LE(lines.size(), 32u);
  EXPECT_TRUE(lines.back().ends_with("(not logged again)")) << lines.back();
}
