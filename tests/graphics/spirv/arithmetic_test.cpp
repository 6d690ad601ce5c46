// Single instructions where the console's arithmetic differs from the host's, or where a half sees the other.
#include <cfloat>
#include <cmath>

#include "guest_draw.h"

namespace {

constexpr float kInfinity = INFINITY;

class ArithmeticTest : public GuestDrawTest {};

// One instruction, or a few, with the exact result expected in r2. An empty b leaves r1 at zero.
struct Case {
  const char* code;  // r0 and r1 are the operands, r2 the result
  Float4 a, b;
  Float4 result;
};

// Any NaN matches any other, but 0 and -0 differ, which a plain comparison would miss.
bool IsSame(float a, float b) { return std::isnan(a) ? std::isnan(b) : a == b && std::signbit(a) == std::signbit(b); }

// For the reciprocals and their kin, the plain form keeps infinity, the one with c holds it at
// FLT_MAX and the one with f gives zero. The dp4 row depends on the order of the sum: 1e8 + 1 is
// 1e8 again as a float, -1e8 makes it 0, and the last 1 remains.
TEST_F(ArithmeticTest, FollowsTheConsole) {
  // In cube the third result is twice the largest axis with its sign, and the fourth is the face.
  // The address rows read the constants set below, where c[i] holds i + 1: maxa rounds 1.5 to 2
  // and gets c[4] = 5, while maxasf rounds down and gets c[3] = 4. An address of 300 is held at
  // 255, a constant that the loop below doesn't fill. The scalar memory holds 1 + 2 = 3, so
  // muls_prev gives 3 * 3 = 9.
  const Case cases[] = {
      // 0 times anything is 0, but a number times itself needs no such care.
      {"mul r2, r0, r1", {0, -0.0f, 2, kInfinity}, {kInfinity, NAN, 3, 0}, {0, 0, 6, 0}},
      {"mul r2, r0, r0", {kInfinity, 3, -2, 0}, {}, {kInfinity, 9, 4, 0}},
      {"mul r2, r0.xyzw, r0.xzzx", {0, kInfinity, 0, 5}, {}, {0, 0, 0, 0}},
      {"mad r2, r0, r1, r1", {0, 1, 2, 0}, {5, 5, 5, kInfinity}, {5, 10, 15, kInfinity}},
      {"dp3 r2, r0, r1", {0, 1, 1, 9}, {kInfinity, 2, 3, 9}, {5, 5, 5, 5}},
      {"dp4 r2, r0, r1", {1e8f, 1, -1e8f, 1}, {1, 1, 1, 1}, {1, 1, 1, 1}},  // summed from x to w
      {"dp2add r2, r0, r1, r1.zzzz", {2, 3, 0, 0}, {4, 5, 6, 0}, {29, 29, 29, 29}},
      // The second operand wins where one is NaN.
      {"max r2, r0, r1", {NAN, 1, -1, 2}, {1, NAN, -2, 3}, {1, NAN, -1, 3}},
      {"min r2, r0, r1", {NAN, 1, -1, 2}, {1, NAN, -2, 3}, {1, NAN, -2, 2}},
      {"sne r2, r0, r1", {NAN, 1, 1, 2}, {1, 1, NAN, 3}, {1, 0, 1, 1}},
      {"seq r2, r0, r1", {NAN, 1, 1, -0.0f}, {1, 1, NAN, 0}, {0, 1, 0, 1}},
      {"cndge r2, r0, r1, -r1", {0, -1, NAN, 1}, {1, 2, 3, 4}, {1, -2, -3, 4}},
      {"max4 r2, r0.xyzz", {NAN, 2, 1, 9}, {}, {2, 2, 2, 2}},
      {"dst r2, r0, r1", {5, 0, 7, 8}, {6, kInfinity, 9, 4}, {1, 0, 7, 4}},
      {"frc r2, r0", {1.25f, -1.25f, 0, 3}, {}, {0.25f, 0.75f, 0, 0}},
      // The axes come in x, z and w.
      {"cube r2, r0, r1", {0, 9, 1, 0}, {}, {-0.0f, -0.0f, 2, 0}},
      {"cube r2, r0, r1", {-1, 9, 0.5f, 0.25f}, {}, {-0.25f, -0.5f, -2, 5}},
      {"cube r2, r0, r1", {0.5f, 9, 0.25f, -1}, {}, {-0.5f, 0.25f, -2, 3}},
      {"setp_eq_push r2, r0, r1", {0, 0, 0, 0}, {0, 0, 0, 0}, {0, 0, 0, 0}},
      {"setp_eq_push r2, r0, r1", {3, 0, 0, 0}, {0, 0, 0, 0}, {4, 4, 4, 4}},
      {"rcpc r2, r0.x", {-0.0f}, {}, {-FLT_MAX, -FLT_MAX, -FLT_MAX, -FLT_MAX}},
      {"rcpf r2, r0.x", {-0.0f}, {}, {-0.0f, -0.0f, -0.0f, -0.0f}},
      {"rcp r2, r0.x", {0}, {}, {kInfinity, kInfinity, kInfinity, kInfinity}},
      {"logc r2, r0.x", {0}, {}, {-FLT_MAX, -FLT_MAX, -FLT_MAX, -FLT_MAX}},
      {"rsqf r2, r0.x", {0}, {}, {0, 0, 0, 0}},
      {"muls r2, r0.xy", {0, kInfinity}, {}, {0, 0, 0, 0}},
      {"muls r2, r0.xx", {kInfinity}, {}, {kInfinity, kInfinity, kInfinity, kInfinity}},
      {"setp_pop r2, r0.x", {3}, {}, {2, 2, 2, 2}},
      {"setp_inv r2, r0.x", {0}, {}, {1, 1, 1, 1}},
      // Address registers: rounded, and held between -256 and 255.
      {"maxa r3, r0.w, r0\n max r2, c[2+a0], c[2+a0]", {0, 0, 0, 1.5f}, {}, {5, 5, 5, 5}},
      {"maxasf r3, r0.xx\n max r2, c[2+a0], c[2+a0]", {1.5f}, {}, {4, 4, 4, 4}},
      {"maxa r3, r0, r0\n max r2, c[0+a0], c[0+a0]", {0, 0, 0, 300}, {}, {1, 64, 0, 0}},
      // Both halves read the registers as they were, and the scalar one has a memory.
      {"max r2, r0, r0\n + adds r0.x, r0.yz\n max r2.y, r0.x, r0.x", {1, 2, 3, 4}, {}, {1, 5, 3, 4}},
      {"adds r3.x, r0.xy\n muls_prev r2, r0.z", {1, 2, 3, 4}, {}, {9, 9, 9, 9}},
      {"adds r3.x, r0.xy\n muls_prev2 r2, r0.zw", {1, 2, 3, -4}, {}, {-FLT_MAX, -FLT_MAX, -FLT_MAX, -FLT_MAX}},
      {"add_sat r2, r0, r1", {NAN, 0.5f, 2, -1}, {1, 0.25f, 1, 0}, {0, 0.75f, 1, 0}},
      // A later instruction of the exec sees the new predicate.
      {"setp_gt r3, r0.x\n (p0) max r2, r0, r0\n setp_clr r3.x\n (p0) max r2, r1, r1", {1, 2, 3, 4}, {}, {1, 2, 3, 4}},
  };
  // A program and a draw of its own for each row, so that no predicate, address or scalar memory
  // is left over from the row before.
  for (const Case& row : cases) {
    GuestDraw draw;
    for (float i = 0; i < 8; ++i) draw.pixel_constants[static_cast<size_t>(i)] = {i + 1, i + 1, i + 1, i + 1};
    const ProgramInput input[] = {{row.a, row.b}};
    // The row's code runs in a first exec, and a second one exports r2, which is then read as the
    // first colour of the single input.
    const std::string body = std::string("exec\n ") + row.code + "\nalloc colors\nexece\n max oC0, r2, r2\n";
    const Float4 result = RunPixelProgram(body, input, draw)[0][0];
    for (size_t i = 0; i < 4; ++i) {
      EXPECT_TRUE(IsSame(result[i], row.result[i])) << row.code << ": component " << i << " is " << result[i];
    }
  }
}

TEST_F(ArithmeticTest, ComesNearToTheFunctions) {
  using Function = double (*)(double);
  const Function inverse = [](double x) { return 1 / x; }, inverse_root = [](double x) { return 1 / std::sqrt(x); };
  const std::pair<const char*, Function> functions[] = {
      {"exp", std::exp2},  {"log", std::log2},    {"sin", std::sin},      {"cos", std::cos},
      {"sqrt", std::sqrt}, {"logc", std::log2},   {"rcp", inverse},       {"rcpc", inverse},
      {"rcpf", inverse},   {"rsq", inverse_root}, {"rsqc", inverse_root}, {"rsqf", inverse_root},
  };
  std::string body = "exec\n ";
  for (size_t i = 0; i < std::size(functions); ++i) {
    // Packs the results four to a register from r2 on: function 5 goes to r3.y. The twelve
    // functions fill r2 to r4, which leaves r0.x intact as the operand of them all.
    body += functions[i].first + (" r" + std::to_string(2 + i / 4)) + "." + "xyzw"[i % 4] + ", r0.x\n ";
  }
  std::vector<ProgramInput> inputs(64);
  // From 0.05 to about 6.98: above zero, so the roots and logarithms are defined and the special
  // cases of the table above stay out.
  for (size_t i = 0; i < inputs.size(); ++i) inputs[i][0][0] = 0.05f + 0.11f * static_cast<float>(i);
  const auto outputs = RunPixelProgram(
      body + "\nalloc colors\nexece\n max oC0, r2, r2\n max oC1, r3, r3\n max oC2, r4, r4\n", inputs, {});
  for (size_t k = 0; k < inputs.size(); ++k) {
    const float x = inputs[k][0][0];
    for (size_t i = 0; i < std::size(functions); ++i) {
      const double expected = functions[i].second(x);
      // The tolerance is absolute up to a result of 1 and relative beyond, since 1 / 0.05 = 20
      // can't be held to the same absolute error.
      EXPECT_NEAR(outputs[k][i / 4][i % 4], expected, 1e-5 * std::max(1.0, std::abs(expected)))
          << functions[i].first << " of " << x;
    }
  }
}

}  // namespace
