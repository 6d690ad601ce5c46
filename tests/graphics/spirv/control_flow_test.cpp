// Loops, jumps and conditions, counted out by what a shader adds up.
#include "guest_draw.h"

namespace {

class ControlFlowTest : public GuestDrawTest {
 protected:
  // r1 is the result, r0 the input; c0 to c3 are 1, 10, 100 and 1000.
  Float4 Run(const std::string& body, GuestDraw draw, Float4 input = {}) {
    for (size_t i = 0; i < 4; ++i) draw.pixel_constants[i].fill(std::array{1.f, 10.f, 100.f, 1000.f}[i]);
    const ProgramInput inputs[] = {{input}};
    return RunPixelProgram(body + "alloc colors\nexece\n max oC0, r1, r1\n", inputs, draw)[0][0];
  }
};

TEST_F(ControlFlowTest, LoopsNestFourDeep) {
  GuestDraw draw;
  draw.loop_constants = {Loop(2), Loop(3), Loop(2, 1, 1), Loop(3, 2, -1)};
  const std::string body = R"(
loop i0, end0
label body0
exec
 add r1.x, r1, c0
loop i1, end1
label body1
exec
 add r1.y, r1, c0
loop i2, end2
label body2
exec
 add r1.z, r1, c[0+aL]
loop i3, end3
label body3
exec
 add r1.w, r1, c[0+aL]
endloop i3, body3
label end3
endloop i2, body2
label end2
endloop i1, body1
label end1
endloop i0, body0
label end0
)";
  // The third loop adds 10 and 100, the innermost one 100, 10 and 1.
  EXPECT_EQ(Run(body, draw), (Float4{2, 6, 6 * 110, 12 * 111}));

  draw.loop_constants[1] = Loop(0);  // its loop is skipped, and the one around it still ends
  EXPECT_EQ(Run(body, draw), (Float4{2, 0, 0, 0}));
}

TEST_F(ControlFlowTest, APredicateBreaksALoop) {
  GuestDraw draw;
  draw.loop_constants = {Loop(9)};
  const std::string start = "loop i0, end\nlabel body\nexec\n add r1, r1, c0\n ";
  EXPECT_EQ(Run(start + "setp_ge r2, -r1.x\n(!p0) endloop i0, body\nlabel end\n", draw)[0], 1);
  EXPECT_EQ(Run(start + "add r2, r1, -r0\n setp_ge r2, r2.x\n(p0) endloop i0, body\nlabel end\n", draw, {4})[0], 4);
}

TEST_F(ControlFlowTest, ConditionsAndJumps) {
  const std::string body = R"(
cexec b33
 add r1.x, r1, c0
cexec !b33
 add r1.y, r1, c0
exec
 setp_gt r2, r0.x
(p0) exec
 add r1.z, r1, c0
 (!p0) add r1.z, r1, c3
 setp_clr r2.x
 (!p0) add r1.z, r1, c1
(p0) exec
 add r1.z, r1, c3
cjmp !b33, over
exec
 add r1.w, r1, c0
jmp out
exec
 add r1, r1, c3
label over
exec
 add r1.w, r1, c1
label out
)";
  GuestDraw draw;
  EXPECT_EQ(Run(body, draw, {1}), (Float4{0, 1, 11, 10}));
  draw.bool_constants[1] = 0b10;
  EXPECT_EQ(Run(body, draw, {1}), (Float4{1, 0, 11, 1}));
  EXPECT_EQ(Run(body, draw, {0}), (Float4{1, 0, 0, 1}));
}

}  // namespace
