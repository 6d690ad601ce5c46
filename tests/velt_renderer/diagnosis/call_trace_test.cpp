/*
 * Plays calls of the guest to the trace and compares what it writes to the log. A test wraps each
 * call in Begin and End, and EndFrame moves the frame number on, starting at 1, and returns the
 * lines logged since the last look. The log and the flags are shared by the whole process, so the
 * fixture empties the one and restores the others.
 */
#include "velt_renderer/diagnosis/call_trace.h"

#include <gtest/gtest.h>

#include "tests/velt_renderer/capture/guest_device.h"
#include "tests/velt_renderer/diagnosis/log_lines.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {
namespace {

class CallTraceTest : public testing::Test {
 protected:
  CallTraceTest() {
    LogLines::Take();
    context.r3.u64 = GuestDevice::kDevice;
  }
  ~CallTraceTest() override {
    flags::trace_interval = 300;
    flags::trace_dump_frames = 1;
    flags::trace_dump_at = 0;
  }
  void Begin(uint8_t id, bool nested = false, bool other_thread = false) {
    trace.BeforeCall(id, context, guest.base(), nested, other_thread);
  }
  void End(uint8_t id) { trace.AfterCall(id, context, guest.base()); }
  std::string EndFrame() {
    trace.OnFrameEnd(++frame);
    return LogLines::Take();
  }

  GuestDevice guest;
  CallTrace trace{guest.profile};
  PPCContext context{};
  uint32_t frame = 0;
};

TEST_F(CallTraceTest, CountsCallsByWhoMakesThem) {
  flags::trace_interval = 2;
  EXPECT_EQ(EndFrame(), "");
  // One call from the engine and two nested ones, which the report gives as 1+2i.
  for (const bool nested : {false, true, true}) Begin(call::kSetTexture, nested), End(call::kSetTexture);
  Begin(call::kVertexBufferLock, false, true), End(call::kVertexBufferLock);
  EXPECT_EQ(
      EndFrame(),
      "[velt_renderer] trace frame 2 (engine+internal(i)+other threads(t)): SetTexture=1+2i VertexBufferLock=0+1t\n");
  // The device is taken from r3. The change is told at the end of frame 3, though the interval of
  // 2 makes only even frames report counts.
  context.r3.u64 += 0x1000;
  Begin(call::kSetTexture), End(call::kSetTexture);
  EXPECT_EQ(EndFrame(), "[velt_renderer] trace: the device pointer changed, now 0x11000\n");
  // The call made in frame 3 is missing here: the counts cover one frame, not the whole interval.
  EXPECT_EQ(EndFrame(), "[velt_renderer] trace frame 4 (engine+internal(i)+other threads(t)):\n");
}

TEST_F(CallTraceTest, DumpsTheNextFrameCallByCall) {
  constexpr uint32_t kColor = 0x80000;
  for (uint32_t i = 0; i < 4; ++i) guest::Store<float>(guest.base(), kColor + 4 * i, 0.25f * i);
  trace.RequestDump();
  EXPECT_NE(EndFrame().find("trace: dumping frames 2..2 "), std::string::npos);
  trace.RequestDump();  // while one runs: for the frame after it

  context.r4.u64 = 0x2F, context.r6.u64 = kColor, context.r8.u64 = 7, context.f[1] = 0.5;
  context.lr = 0x82001234;
  Begin(8);
  // The inner call ends first and so becomes #0, indented, with the outer Clear behind it as #1.
  Begin(call::kClearF, true);
  // Two words, the eight bytes between 0xffffc and 0x100004 in the line.
  guest.Write({1, 2});
  End(call::kClearF);
  End(8);
  const std::string text = EndFrame();
  EXPECT_NE(text.find("[velt_renderer] #0   ClearF flags=0x2f rect=0x0 color=0x80000 z=0.5 stencil=0x7 "
                      "[color 0 0.25 0.5 0.75] -> 0x10000 from 0x82001234 < 0x0 cb 0xffffc..0x100004\n"
                      "[velt_renderer] #1 Clear "),
            std::string::npos)
      << text;
  EXPECT_NE(text.find("trace: end of dumped frame 2 (2 calls)"), std::string::npos);
  EXPECT_NE(text.find("trace: dumping frames 3..3 "), std::string::npos);
}

TEST_F(CallTraceTest, DropsARequestInTheMiddleOfADump) {
  flags::trace_dump_frames = 3;
  flags::trace_dump_at = 2;
  const auto starts = [&] { return EndFrame().find("dumping frames") != std::string::npos; };
  EXPECT_TRUE(starts());
  // Comes in the first of the frames 2..4. The five frame ends that follow go beyond the dump, so
  // a request merely put off would show.
  trace.RequestDump();
  for (int i = 0; i < 5; ++i) EXPECT_FALSE(starts());
}

}  // namespace
}  // namespace velt_renderer
