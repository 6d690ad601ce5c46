/*
 * Feeds hand-made command packets, shaders and display timings to the code that plays the
 * console's graphics chip. The fixture writes words into a small memory, lets the executor run
 * them, and gathers the callbacks as text, so one comparison covers both what was reported and in
 * which order. Other tests read the register file afterwards, or hand it to the recorder and look
 * at the vertices that come out.
 */
#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <cstring>
#include <string>

#include "constant_usage.h"
#include "packet_executor.h"
#include "picture_recorder.h"
#include "tools/microcode/assembler.h"
#include "vertex_program.h"
#include "vertical_blank.h"

using namespace rexgpu;

namespace {

class GpuCommands : public testing::Test, private CommandListener {
 protected:
  void Put(uint32_t address, std::initializer_list<uint32_t> words) {
    for (const uint32_t word : words) {
      // The chip's memory is big-endian, so words are swapped on their way in.
      const uint32_t swapped = __builtin_bswap32(word);
      std::memcpy(&memory_[address], &swapped, 4);
      address += 4;
    }
  }
  bool Run(std::initializer_list<uint32_t> words) {
    Put(0x1000, words);
    return executor_.Execute({0x1000, 0, static_cast<uint32_t>(words.size()), 0});
  }
  // The top bits mark the packet type, and the header holds one less than the number of words that
  // follow, so payload has to be at least 1. Packet(0x2D, 3) gives 0xC0022D00.
  static uint32_t Packet(uint32_t opcode, uint32_t payload) { return 3u << 30 | (payload - 1) << 16 | opcode << 8; }

  // The executor keeps a bare pointer into this memory, so it has to be declared first and must
  // not be resized.
  std::vector<uint8_t> memory_ = std::vector<uint8_t>(0x20000);
  PacketExecutor executor_{memory_.data(), this};
  std::string events_;

 private:
  void OnDraw(uint32_t address) override {
    events_ += "draw@" + std::to_string(address) + ":" + std::to_string(executor_.registers()[kDrawInitiator]) + " ";
  }
  void OnShader(ShaderStage stage, std::vector<uint32_t> microcode) override {
    events_ += (stage == ShaderStage::kPixel ? "pixel" : "vertex") + std::to_string(microcode.size()) + " ";
  }
  void OnFence(uint32_t address, uint32_t value) override {
    events_ += "fence" + std::to_string(address) + "=" + std::to_string(value) + " ";
  }
  void OnInterrupt() override { events_ += "interrupt "; }
  void OnSampleCount(uint32_t address) override { events_ += "samples" + std::to_string(address) + " "; }
  void OnPicture(std::span<const uint32_t, 6> fetch) override { events_ += "picture" + std::to_string(fetch[1]) + " "; }
  void OnRegister(uint32_t number, uint32_t value) override {
    events_ += "register" + std::to_string(number) + "=" + std::to_string(value) + " ";
  }
};

}  // namespace

TEST_F(GpuCommands, WritesRegistersInEveryWay) {
  Put(0x2000, {11, 12});
  // The upper half of a plain header is the number of values less one: 0x0001'2100 writes two
  // registers from 0x2100 on. Bit 15 sends all values to the same register, so 0x2105 ends with 4
  // and 0x2106 is untouched. A header beginning with 0x4 packs two register numbers of 11 bits
  // each.
  EXPECT_TRUE(Run({0x0001'2100,
                   1,
                   2,  // two registers
                   0x0001'8000 | 0x2105,
                   3,
                   4,  // twice the same one
                   0,
                   0x8000'0000,  // fillers
                   0x4000'0000 | 0x2110 % 0x800 | (0x2111 % 0x800) << 11,
                   5,
                   6,
                   Packet(0x2D, 3),
                   1u << 16 | 190,
                   7,
                   8,  // fetch constants
                   Packet(0x2F, 3),
                   0xA0002000,
                   0x400,
                   2,  // float constants from memory
                   Packet(0x55, 2),
                   0x2208,
                   9}));
  const RegisterFile& registers = executor_.registers();
  EXPECT_EQ(registers[0x2100], 1u);
  EXPECT_EQ(registers[0x2101], 2u);
  EXPECT_EQ(registers[0x2105], 4u);
  EXPECT_EQ(registers[0x2106], 0u);
  // Only 11 bits fit into that packet, so 0x2110 arrives as 0x110.
  EXPECT_EQ(registers[0x110], 5u);
  EXPECT_EQ(registers[0x111], 6u);
  EXPECT_EQ(registers[kFetchConstants + 191], 8u);
  EXPECT_EQ(registers[kPixelConstants + 1], 12u);
  EXPECT_EQ(registers[kModeControl], 9u);
}

TEST_F(GpuCommands, RunsPredicatedPacketsForTheirTilesOnly) {
  // The lowest bit of a header makes the packet depend on the bins: it runs only if mask and
  // select share a bit. 6 & 1 is 0, so the first write is skipped; 6 & 2 is 2, so the second is
  // done.
  const uint32_t predicated = Packet(0x55, 2) | 1, bins = 0x4000'0000 | kBinMask | kBinSelect << 11;
  EXPECT_TRUE(Run({bins, 6, 1, predicated, 0x2200, 11, bins, 6, 2, predicated, 0x2201, 12}));
  EXPECT_EQ(executor_.registers()[0x2200], 0u);
  EXPECT_EQ(executor_.registers()[0x2201], 12u);
}

TEST_F(GpuCommands, RunsTheRingAndTellsOfWhatConcernsOthers) {
  // The first buffer has 9 words, the second 14, as the ring announces them. The fence address
  // loses its top and lowest bits: 0xA0004002 is reported as 16384, which is 0x4000.
  Put(0x3000, {Packet(0x22, 4), 0, 4 | 3u << 16, 0x5000, 3, Packet(0x58, 3), 0x14, 0xA0004002, 77});
  Put(0x3100, {Packet(0x2B, 4), 1, 9, 0xAA, 0xBB, Packet(0x64, 6), 0, 0x6000, 0, 0, 0, 0, Packet(0x54, 1), 1});
  // The second buffer's packet begins at the ring's last word and goes on at its first.
  Put(0x8000, {0x3100, 14, 0, 0, Packet(0x3F, 2), 0x3000, 9, Packet(0x3F, 2)});
  // Begins at word 4 of a ring of 8 and takes 6 words: 4, 5, 6, 7, then 0 and 1. Run passes 0 as
  // the ring's size, for a stretch that does not wrap.
  const CommandStretch ring{0x8000, 4, 6, 8};
  EXPECT_EQ(CountPictures(memory_.data(), ring), 1u);
  EXPECT_TRUE(executor_.Execute(ring));
  EXPECT_EQ(events_, "draw@12288:196612 fence16384=77 pixel2 picture24576 interrupt ");
  EXPECT_EQ(executor_.registers()[kIndexBase], 0x5000u);
}

TEST_F(GpuCommands, EndsAtDamagedPackets) {
  // The first packet is whole and takes effect; the second lacks nine of its values, so the run
  // ends there with false.
  EXPECT_FALSE(Run({0x0000'2100, 5, 0x0009'2100, 1}));  // ten values announced
  EXPECT_EQ(executor_.registers()[0x2100], 5u);
  // Without a limit on nesting this would never return.
  Put(0x3000, {Packet(0x3F, 2), 0x3000, 3});  // a buffer that runs itself
  EXPECT_FALSE(Run({Packet(0x3F, 2), 0x3000, 3}));
}

// The assembler and the program that runs its microcode were written apart from each other.
TEST_F(GpuCommands, DrawsTheTrianglesOfAVertexShader) {
  // The position becomes c1 minus c0.x times the input, and the colour is the fetched bytes times
  // c0.y. Instructions with a plus run together with the one above them.
  const microcode::Program program = microcode::Assemble(microcode::ShaderType::kVertex, R"(
    exec
      vfetch_full r1.xy01, r0.x, vf0, DataFormat=FMT_32_32_FLOAT, Stride=3
      vfetch_mini r2.zyxw, Offset=2, DataFormat=FMT_8_8_8_8
      mul r3, -r1, c0.x
      + rcp r1.z, r1.w
      add r3, r3, c1
    alloc position
    exece
      max oPos.xy01, r3, r3
      mul_sat o0, r2, c0.yyyy
      + muls o0._, r1.xy
  )");
  ASSERT_EQ(program.error, "");
  PictureRecorder recorder(memory_.data());
  recorder.SetShader(ShaderStage::kVertex, program.words);

  const auto bits = [](float value) { return std::bit_cast<uint32_t>(value); };
  // Four vertices of three words each: x, y and a packed colour. The second fetch word below
  // therefore carries 48, their size in bytes.
  Put(0x4000,
      {bits(1), bits(2), 0x80FF4020, bits(3), bits(4), 0xFF000000, bits(5), bits(6), 0xFFFFFFFF, bits(7), bits(8), 0});
  executor_.Write(kFetchConstants + 190, 0x4000 | 3);
  executor_.Write(kFetchConstants + 191, 48 | 2);
  executor_.Write(kVertexConstants, bits(2));
  executor_.Write(kVertexConstants + 1, bits(1));
  // Each constant has four floats, so this is c1.x. Its y stays 0.
  executor_.Write(kVertexConstants + 4, bits(10));
  executor_.Write(kModeControl, 4);
  executor_.Write(kSurfaceInfo, 80);
  executor_.Write(kWindowScissorBottomRight, 80 | 16 << 16);
  executor_.Write(kDrawInitiator, 13 | 2 << 6 | 4u << 16);  // a quad
  recorder.Draw(executor_.registers());

  const Picture picture = recorder.Finish(std::array<uint32_t, 6>{});
  EXPECT_TRUE(picture.missing.empty());
  ASSERT_EQ(picture.operations.size(), 1u);
  const std::vector<PaintVertex>& vertices = picture.operations[0].vertices;
  // The quad comes out as two triangles: the second starts again at the first corner and ends with
  // the fourth, whose x is 10 - 2 * 7.
  ASSERT_EQ(vertices.size(), 6u);
  EXPECT_EQ(vertices[0].x, 8);   // 10 - 2 * 1
  EXPECT_EQ(vertices[0].y, -4);  // 0 - 2 * 2
  EXPECT_EQ(vertices[0].z, 0);
  EXPECT_EQ(vertices[0].w, 1);
  EXPECT_EQ(vertices[0].colour, (std::array<float, 4>{1, 0x40 / 255.0f, 0x20 / 255.0f, 0x80 / 255.0f}));
  EXPECT_EQ(vertices[5].x, -4);  // the quad's fourth corner
  EXPECT_EQ(vertices[3].x, vertices[0].x);
}

TEST(ShaderUsage, NamesWhatAShaderReads) {
  const microcode::Program program = microcode::Assemble(microcode::ShaderType::kVertex, R"(
    loop i7, end
    cexec !b33
      vfetch_full r1, r0.x, vf1
      vfetch_mini r2, Offset=1
      mad r1, r1, c3, c200
      max r2, r1, r1
      + mulsc r3.x, c64.y, r1.x
      frc r3, c5
    label end
    exece
      max o0, r1, r1
      + rcp o0._, c130.w
  )");
  ASSERT_EQ(program.error, "");
  const auto& [constants, exports_memory] = UsageOf(program.words);
  // Constants are kept as bits in words of 64: c3 and c5 are in word 0, c64 is bit 0 of word 1,
  // c130 is bit 2 of word 2 and c200 is bit 8 of word 3.
  EXPECT_EQ(constants.float_constants[0], 1ull << 3 | 1ull << 5);
  EXPECT_EQ(constants.float_constants[1], 1ull);
  EXPECT_EQ(constants.float_constants[2], 1ull << 2);
  EXPECT_EQ(constants.float_constants[3], 1ull << 8);
  EXPECT_EQ(constants.loop_constants, 1u << 7);
  // b33 is bit 1 of the second word of 32.
  EXPECT_EQ(constants.bool_constants[1], 2u);
  // Vertex fetches count down from slot 95, so vf1 is slot 94, which is 2 * 32 + 30.
  EXPECT_EQ(constants.vertex_fetches[2], 1u << 30);
  EXPECT_FALSE(constants.dynamic_float_addressing || exports_memory);

  const microcode::Program exporting =
      microcode::Assemble(microcode::ShaderType::kPixel, "exece\n mad eA, r0, c[1+aL], c2\n max eM0, r0, r0");
  EXPECT_TRUE(UsageOf(exporting.words).exports_memory);
  // An index with aL is known only while the shader runs, so no single bit could stand for it.
  EXPECT_TRUE(UsageOf(exporting.words).constants.dynamic_float_addressing);
}

TEST(VerticalBlank, FallsOnTheDisplaysWhereThoseComeAsOften) {
  using namespace std::chrono_literals;
  const BlankClock::time_point start{5s};
  // Steps through count blanks and returns the milliseconds from start to the last. The measured
  // time swings between 0 and 400 microseconds early and does not drift.
  const auto last_of = [&](int count, double rate, DisplayBlanks display) {
    auto blank = start;
    for (int i = 0; i < count; ++i) {
      display.any += i % 2 ? 400us : -400us;  // as inexact as a measurement
      blank = NextBlank(blank, rate, display);
    }
    return std::chrono::duration<double, std::milli>(blank - start).count();
  };
  const DisplayBlanks display{start - 1s + 2ms, 6'951'396ns};  // 143.856 Hz
  // The display blanked 1000 - 2 ms before start, so the sum is a multiple of its period if the
  // blank falls together with one. The rest may lie just above 0 or just below a period, hence the
  // smaller of both distances.
  const double of_display = std::fmod(last_of(1440, 144, display) + 1000 - 2, 6.951396);
  EXPECT_LT(std::min(of_display, 6.951396 - of_display), 0.5);
  // 1440 periods of the display take about 10010 ms, while a clock of exactly 144 Hz would need
  // 10000, which is outside the tolerance.
  EXPECT_NEAR(last_of(1440, 144, display), 1440 * 6.951396, 6.951396);  // none left out, none twice
  EXPECT_NEAR(last_of(600, 60, display), 10'000, 0.01);                 // a rate of its own
  EXPECT_NEAR(last_of(600, 60, {}), 10'000, 0.01);
}
