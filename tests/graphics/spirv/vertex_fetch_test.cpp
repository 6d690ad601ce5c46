// Vertex fetches in every format, against the interpreter of their microcode.
#include "guest_draw.h"
#include "tests/graphics/microcode/random_programs.h"
#include "tests/graphics/microcode/shaders.h"

using namespace rex::graphics;

namespace {

class VertexFetchTest : public GuestDrawTest {};

// Each format is read four ways by one program, a reading for each color output. The interpreter
// then runs the same program on the same memory, constants and r0, and has to agree on each
// component.
TEST_F(VertexFetchTest, DecodesEveryFormat) {
  const char* const formats[] = {"8_8_8_8",
                                 "2_10_10_10",
                                 "10_11_11",
                                 "11_11_10",
                                 "16_16",
                                 "16_16_16_16",
                                 "16_16_FLOAT",
                                 "32",
                                 "32_32",
                                 "32_32_32_32",
                                 "32_FLOAT",
                                 "32_32_FLOAT",
                                 "16_16_16_16_FLOAT",
                                 "32_32_32_FLOAT",
                                 "32_32_32_32_FLOAT"};
  const char* const readings[] = {"ExpAdjust=3", "NumFormat=integer, ExpAdjust=-2", "Signed=true",
                                  "Signed=true, SignedFraction=true"};
  std::mt19937 random(1);
  uint32_t endian = 0;
  for (const std::string format : formats) {
    GuestDraw draw;
    std::vector<float> numbers(256);  // as integers and halves, they are as good as any
    for (float& number : numbers) number = RandomValue(random);
    draw.AddVertices(0, numbers);
    uint32_t& second_word = draw.fetch_constants[191];
    // Replaces the low two bits, the byte order, and keeps the rest of the word. Formats without a
    // 32 in their name take turns through the four orders, starting with 1; the others stay at 2.
    second_word = (second_word & ~3u) | (format.find("32") == format.npos ? ++endian % 4 : 2);

    std::string body = "exec\n";
    for (size_t i = 0; i < 4; ++i) {
      // The index of the reading picks its register, r4 to r7, and thereby its output, oC0 to oC3.
      body += " vfetch_full r" + std::to_string(i + 4) + ", r0.x, vf0, Stride=4, DataFormat=FMT_" + format + ", " +
              readings[i] + "\n";
    }
    body += "alloc colors\nexece\n max oC0, r4, r4\n max oC1, r5, r5\n max oC2, r6, r6\n max oC3, r7, r7\n";
    // A stride of four words divides the 256 numbers into 64 elements, and each gets a pixel of
    // its own with the index in r0.x.
    std::vector<ProgramInput> inputs(numbers.size() / 4);
    for (size_t i = 0; i < inputs.size(); ++i) inputs[i][0][0] = static_cast<float>(i);
    const std::vector<ProgramOutput> outputs = RunPixelProgram(body, inputs, draw);
    const auto shader = AnalyzedShader(ShaderType::kPixel, body);
    for (size_t i = 0; i < inputs.size(); ++i) {
      ShaderInputs same;
      // Copied after the byte order was changed, so both sides decode under the same fetch
      // constant.
      same.registers[0] = inputs[i][0];
      same.memory = draw.memory;
      same.fetch_constants = draw.fetch_constants;
      const ShaderOutputs expected = Interpret(*shader, same);
      for (size_t reading = 0; reading < 4; ++reading) {
        EXPECT_TRUE(IsSameValue(outputs[i][reading], expected.colors[reading]))
            << format << ", " << readings[reading] << ", element " << i << ": "
            << testing::PrintToString(outputs[i][reading]) << " instead of "
            << testing::PrintToString(expected.colors[reading]);
      }
    }
  }
}

TEST_F(VertexFetchTest, FindsTheElement) {
  GuestDraw draw;
  std::vector<float> numbers(16);
  // Each word holds its own index, so the expected values below can be read as word addresses.
  for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = static_cast<float>(i);
  draw.AddVertices(0, numbers);
  const ProgramInput inputs[] = {{Float4{1.5f}}};
  const ProgramOutput result = RunPixelProgram(R"(
exec
 vfetch_full r4.xy__, r0.x, vf0, Stride=4, DataFormat=FMT_32_32_FLOAT
 vfetch_mini r4.__x1, Offset=-2, DataFormat=FMT_32_FLOAT
 vfetch_full r5, r0.x, vf0, Stride=4, RoundIndex=true, DataFormat=FMT_32_32_FLOAT
 vfetch_full r6, r0.x, vf0, Stride=0, Offset=1, DataFormat=FMT_32_32_32_32_FLOAT
 vfetch_mini r7.wx_z, Offset=5, DataFormat=FMT_32_32_32_32_FLOAT
alloc colors
exece
 max oC0, r4, r4
 max oC1, r5, r5
 max oC2, r6, r6
 max oC3, r7, r7
)",
                                               inputs, draw)[0];
  // The index 1.5 is rounded down to 1, so the full fetch starts at word 4. The mini fetch counts
  // its offset of -2 from the same element and reads word 2; the constant 1 fills w.
  EXPECT_EQ(result[0], (Float4{4, 5, 2, 1}));
  // With RoundIndex 1.5 becomes 2, and the element starts at word 8.
  EXPECT_EQ(result[1], (Float4{8, 9, 0, 0}));
  // A stride of zero makes the index irrelevant, so only the offset of 1 counts.
  EXPECT_EQ(result[2], (Float4{1, 2, 3, 4}));
  // The mini fetch follows the full fetch with stride zero, so it reads words 5 to 8. The swizzle
  // wx_z puts the last into x, the first into y and the third into w, and leaves z unwritten.
  EXPECT_EQ(result[3], (Float4{8, 5, 0, 7}));
}

}  // namespace
