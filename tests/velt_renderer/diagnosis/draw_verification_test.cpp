/*
 * Plays both sides of the check: Draw makes a call that the tracker records, and Execute reports
 * the same packet as the GPU would, with registers that a test may falsify first. The verification
 * matches the two by the address of the packet and logs its report some frames after the last
 * captured one. A test therefore has to end enough frames before it reads the log.
 */
#include "velt_renderer/diagnosis/draw_verification.h"

#include <gtest/gtest.h>

#include "tests/velt_renderer/capture/guest_device.h"
#include "tests/velt_renderer/diagnosis/log_lines.h"
#include "velt_renderer/call_table.h"
#include "velt_renderer/flags.h"

namespace velt_renderer {
namespace {

class Graphics final : public rex::system::IGraphicsSystem {
 public:
  // Keeps the observer even when it answers no, so the refusal shows in the result alone.
  bool SetDrawObserver(DrawObserver new_observer, void* new_context) override {
    observer = new_observer;
    context = new_context;
    return can_observe;
  }
  // The usage and the event live on the stack, so the observer may use them during the call only.
  // Once the observer is taken away this does nothing.
  void Execute(uint32_t address, const rex::graphics::GuestRegisters& registers) {
    rex::system::ConstantUsage usage{};
    // With dynamic addressing any constant may be read, so all 256 of a stage are compared for
    // each execution.
    usage.dynamic_float_addressing = 1;
    rex::system::DrawEvent event{};
    event.packet_address = address;
    event.registers = &registers[0];
    event.vertex_constants = event.pixel_constants = &usage;
    if (observer) observer(context, &event);
  }

  bool can_observe = true;
  DrawObserver observer = nullptr;
  void* context = nullptr;

 private:
  uint32_t Setup(rex::ui::WindowedAppContext*) override { return 0; }
  rex::ui::Presenter* GetPresenter() override { return nullptr; }
  rex::system::GraphicsProvider* GetProvider() override { return nullptr; }
  void InitializeShaderStorage(const std::filesystem::path&, uint32_t, bool) override {}
  bool SetHostRendering(bool) override { return false; }
  bool SetOcclusionQueryCallback(OcclusionQueryCallback, void*) override { return false; }
  bool SetSignalGate(SignalGate, void*) override { return false; }
  bool SetPreciseSignalGate(SignalCount, PreciseSignalGate, void*) override { return false; }
  bool EnableSwapCounting(uint64_t*, uint64_t*) override { return false; }
  void SetSwapCallback(SwapCallback, void*) override {}
  bool GetDisplayGammaRamp(rex::system::DisplayGammaRamp*) override { return false; }
};

class DrawVerificationTest : public testing::Test {
 protected:
  DrawVerificationTest() { LogLines::Take(); }
  ~DrawVerificationTest() override {
    flags::verify_frames = 1;
    flags::verify_at = 0;
  }

  // Gives the address of the draw's packet.
  uint32_t Draw(uint32_t state) {
    tracker.OnCall(call::kDrawVertices, GuestDevice::kDevice, guest.base(), false);
    // Written between OnCall and EndCall, as the state must be in the device before the snapshot
    // is taken.
    guest.Store(GuestDevice::kDevice + 0x2700, state);  // register 0x2200
    guest.Write({Type3(0x36, 1), 4 | 2 << 6});
    verification.OnDrawSnapshot(*tracker.EndCall(call::kDrawVertices, guest.base(), false), tracker);
    // The packet has two words and the write pointer stands on the last, so the first lies four
    // bytes before it.
    return guest.write_pointer() - 4;
  }
  // Ends the frames up to and including this one and gives what was logged meanwhile. What a test
  // draws next belongs to the frame after it.
  std::string EndFrames(uint32_t until) {
    while (frame < until) verification.OnFrameEnd(++frame);
    return LogLines::Take();
  }

  GuestDevice guest;
  StateTracker tracker{guest.profile, {.keeps_registers = true}};
  Graphics graphics;
  DrawVerification verification{guest.profile, graphics};
  uint32_t frame = 0;
};

TEST_F(DrawVerificationTest, VerifiesTheFramesThatAreAskedForAndReportsLater) {
  flags::verify_frames = 3;
  EndFrames(9);
  // Drawn in frame 10, before the capture begins, so the report must not count it.
  Draw(1);
  verification.Request();
  EXPECT_EQ(EndFrames(10), "[velt_renderer] verify: capturing frames 11..13\n");
  EndFrames(12);
  // Falls into frame 13, the last one captured, and is the single draw call of the report.
  graphics.Execute(Draw(2), tracker.registers());
  EndFrames(13);
  Draw(3);  // behind the last frame
  EXPECT_EQ(EndFrames(20), "");
  // The report comes eight frames after the last captured one: 13 + 8.
  const std::string report = EndFrames(21);
  EXPECT_NE(report.find("frames 11..13: CPU draw calls 1: DrawVertices=1; executions per call: 1x:1\n"),
            std::string::npos)
      << report;
  EXPECT_NE(report.find("1 matched to a D3D draw call; 1 of 1 draw calls fully match the rebuilt state (100.0 %)"),
            std::string::npos)
      << report;
  // The observer is taken away after the report, so that later draws cost nothing.
  EXPECT_EQ(graphics.observer, nullptr);
}

TEST_F(DrawVerificationTest, NamesWhatDiffers) {
  flags::verify_at = 2;
  EndFrames(1);
  graphics.Execute(Draw(0x70), tracker.registers());
  const uint32_t second = Draw(0x76);
  rex::graphics::GuestRegisters wrong = tracker.registers();
  // Turns the 0x76 of the draw into the 0x66 that the report gives for the GPU.
  wrong[0x2200] ^= 0x10;
  // The float constants begin at 0x4000 with four registers each, so register 5 among them belongs
  // to c1.
  wrong[0x4005] = 3;
  graphics.Execute(second, wrong);
  // Differs in the second execution alone, hence x1, and is listed with the tiles, while the two
  // registers above are wrong in both and give x2.
  wrong[0x2080] = 5;
  graphics.Execute(second, wrong);  // for another tile
  // No draw wrote a packet at this address, so it matches none. The other three executions make up
  // the 768 constants compared, 3 times 256.
  graphics.Execute(GuestDevice::kCommands + 0x8000, wrong);
  const std::string report = EndFrames(10);
  for (const char* line :
       {"the GPU finished them", "1 of 2 draw calls fully match",
        "render state mismatches:\n    RB_DEPTHCONTROL(2200) x2 (e.g. #1 "
        "cpu=0x76 gpu=0x66)\n",
        "VS float constant mismatches (768 compared):\n    c1 x2 (e.g. #1 cpu=0x0 gpu=0x3)\n",
        "(tiles):\n    PA_SC_WINDOW_OFFSET(2080) x1 (e.g. #1 cpu=0x0 gpu=0x5)\n",
        "first mismatch of #1 DrawVertices (frame 2) vs=0000000000000000 ps=0000000000000000: RB_DEPTHCONTROL(2200) "
        "cpu=0x76 gpu=0x66\n"}) {
    EXPECT_NE(report.find(line), std::string::npos) << line << "\n" << report;
  }
}

TEST_F(DrawVerificationTest, StaysIdleWithoutAnObserver) {
  graphics.can_observe = false;
  verification.Request();
  // The refusal is logged once and ends the request; the frames after it stay silent.
  EXPECT_NE(EndFrames(1).find("no draw observer"), std::string::npos);
  EXPECT_EQ(EndFrames(20), "");
}

}  // namespace
}  // namespace velt_renderer
