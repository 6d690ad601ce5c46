// The device with a window of its own: how frames end, and how they reach the screen.
#include "velt_renderer/device/device.h"

#include <gtest/gtest.h>
#include <windows.h>

#include "rex/cvar.h"
#include "tests/support/log_lines.h"

namespace velt_renderer {
namespace {

// Gives a test a visible popup window of 320 by 240 and a device that is not yet created, so that
// flags can be set before Create reads them.
class DeviceTest : public testing::Test {
 protected:
  DeviceTest() {
    window = CreateWindowExW(0, L"STATIC", L"device test", WS_POPUP | WS_VISIBLE, 40, 40, 320, 240, nullptr, nullptr,
                             nullptr, nullptr);
  }
  // The device goes first because its swap chain presents to the window. Left to the member's own
  // destructor, it would go after DestroyWindow. The flags belong to the whole process and would
  // otherwise carry over into later tests.
  ~DeviceTest() override {
    device.reset();
    DestroyWindow(window);
    for (const char* flag : {"velt_renderer_present_mode", "velt_renderer_pipeline_library", "gpu_adapter"}) {
      rex::cvar::SetFlagByName(flag, std::string(flag).ends_with("library") ? "auto" : "");
    }
    rex::cvar::SetFlagByName("velt_renderer_window_present_mode", "vsync");
  }
  // Handles the waiting messages before it returns, so that the window has dealt with its new size
  // when the test looks at it. SWP_NOZORDER makes SetWindowPos ignore the first nullptr.
  void MoveWindow(int x, int y, int width, int height) {
    SetWindowPos(window, nullptr, x, y, width, height, SWP_NOZORDER);
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
  }

  HWND window;
  LogLines log;
  // Declared after the log, which therefore already listens while the device is constructed.
  std::unique_ptr<Device> device = std::make_unique<Device>();
};

TEST_F(DeviceTest, KeepsTwoFramesInFlight) {
  ASSERT_TRUE(device->Create(window, false, 0));
  EXPECT_EQ(device->EndFrame(true, true), 0);
  EXPECT_EQ(device->EndFrame(true, false), 0);
  // Once frame 3 has ended, the fence must have reached 1, and after frame 7 it must have reached
  // 5. The second argument alternates, so the limit has to hold for both kinds of frame.
  for (uint64_t frame = 3; frame < 8; ++frame) {
    device->EndFrame(true, frame % 2 == 0);
    EXPECT_GE(device->frame_fence->GetCompletedValue(), frame - 2);
  }
  // Two frames before the loop and five in it.
  EXPECT_EQ(device->GetFenceStatus().frames_submitted, 7u);
}

TEST_F(DeviceTest, FollowsTheWindow) {
  ASSERT_TRUE(device->Create(window, false, 0));
  EXPECT_TRUE(device->WindowMatchesSwapChain());
  // A popup window has no border, so the 400 by 300 given here is also the size of the client area
  // that the swap chain follows.
  MoveWindow(40, 40, 400, 300);
  EXPECT_FALSE(device->WindowMatchesSwapChain());
  EXPECT_TRUE(device->ResizeSwapChainToWindow());
  EXPECT_EQ(device->swap_chain->GetDesc().Width, 400u);
  // As when a window is minimized: there is no area to make a swap chain for. The resize reports
  // failure and the old chain keeps its width of 400.
  MoveWindow(40, 40, 0, 0);
  EXPECT_FALSE(device->ResizeSwapChainToWindow());
  EXPECT_EQ(device->swap_chain->GetDesc().Width, 400u);
}

TEST_F(DeviceTest, ChangesThePresentModeWithTheWindow) {
  rex::cvar::SetFlagByName("velt_renderer_present_mode", "vsync");
  rex::cvar::SetFlagByName("velt_renderer_window_present_mode", "mailbox");
  ASSERT_TRUE(device->Create(window, false, 0));
  const auto show_frames = [&](int count) {
    // Clearing first and comparing the whole list proves that a mode is logged when it changes and
    // not with every frame: forty frames give one line.
    log.Clear();
    for (int i = 0; i < count; ++i) device->EndFrame(false, true);
    return log.Matching("present mode: ");
  };
  EXPECT_EQ(show_frames(40), std::vector<std::string>{"[velt_renderer] present mode: mailbox (MAILBOX, else FIFO)"});
  // Covering the whole screen makes velt_renderer_present_mode count instead of
  // velt_renderer_window_present_mode.
  MoveWindow(0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
  EXPECT_EQ(show_frames(30), std::vector<std::string>{"[velt_renderer] present mode: vsync (FIFO)"});
  rex::cvar::SetFlagByName("velt_renderer_present_mode", "Immediate");
  EXPECT_EQ(show_frames(2),
            std::vector<std::string>{"[velt_renderer] present mode: default (MAILBOX, else IMMEDIATE)"});
}

TEST(DeviceWithoutWindow, SaysWhyItLinksPipelinesOrNot) {
  LogLines log;
  // The line expected for "auto" holds on a machine without an NVIDIA GPU.
  for (const auto& [wanted, text] : {std::pair("on", "D132): on"),
                                     {"auto", "D132): off: no NVIDIA GPU"},
                                     {"off", "D132): off: velt_renderer_pipeline_library off"}}) {
    log.Clear();
    rex::cvar::SetFlagByName("velt_renderer_pipeline_library", wanted);
    Device device;
    ASSERT_TRUE(device.Create(nullptr, false, 0));
    EXPECT_EQ(log.Matching(text).size(), 1u) << wanted;
    // The conversion to std::string compares the text; two char pointers would be compared by
    // address.
    EXPECT_EQ(device.pipeline_libraries, std::string(wanted) == "on");
    EXPECT_GE(device.DescribeDriver().size(), 51u);
  }
  rex::cvar::SetFlagByName("velt_renderer_pipeline_library", "auto");
}

// Some are tried again for every picture.
TEST(DeviceWithoutWindow, DoesNotFillTheLogWithATextureThatCannotBeMade) {
  const LogLines log;
  Device device;
  ASSERT_TRUE(device.Create(nullptr, false, 0));
  // Without a type or a size, creating the texture has to fail.
  Diligent::TextureDesc desc;
  desc.Name = "impossible texture";
  for (int picture = 0; picture < 100; ++picture) EXPECT_FALSE(device.render_device->CreateTexture(desc));
  const std::vector<std::string> lines = log.Matching("impossible texture");
  // Of a hundred failures 32 are logged, and the last of these lines says that no more will
  // follow.
  ASSERT_EQ(lines.size(), 32u);
  EXPECT_TRUE(lines.back().ends_with("(not logged again)")) << lines.back();
}

TEST(DeviceWithoutWindow, IsThePlayersCardOrElseTheDefaultOne) {
  LogLines log;
  for (const auto& [card, text] : {std::pair("10005:0000", "gpu_adapter 10005:0000: llvmpipe"),
                                   {"10DE:2684", "gpu_adapter 10DE:2684 not found among the Vulkan devices"}}) {
    rex::cvar::SetFlagByName("gpu_adapter", card);
    Device device;
    // A card that is not found is no failure: the log tells of it and the device is created all
    // the same. The first case needs llvmpipe among the Vulkan devices.
    EXPECT_TRUE(device.Create(nullptr, false, 0)) << card;
    EXPECT_EQ(log.Matching(text).size(), 1u) << card;
  }
  rex::cvar::SetFlagByName("gpu_adapter", "");
}

TEST(DeviceWithoutWindow, SaysThatTheDriverTellsNothingOfALoss) {
  LogLines log;
  Device device;
  ASSERT_TRUE(device.Create(nullptr, false, 0));
  // Drops what Create logged, so that the counts below are of the report alone.
  log.Clear();
  device.ReportDeviceFault();
  EXPECT_EQ(log.Matching("created without VK_EXT_device_fault").size(), 1u);
  EXPECT_EQ(log.Matching("").size(), 1u);
}

TEST(AdapterChoice, TakesTwoHexadecimalNumbersAlone) {
  EXPECT_EQ(ParseAdapter("10DE:2684").device, 0x2684u);
  // A vendor of 0 means that the text names no card. Even one space behind two good numbers is
  // enough for that.
  for (const char* text : {"", "10DE", "10DE:2684 ", "0:2684", "card"})
    EXPECT_EQ(ParseAdapter(text).vendor, 0u) << text;
}

}  // namespace
}  // namespace velt_renderer
