// The end of a frame.
#include <algorithm>
#include <cmath>

#include "platform/title/direct3d/commands.h"
#include "platform/title/guest/kernel.h"
#include "rex/runtime.h"

using namespace title;
using namespace title::d3d;

// The picture is shown when the GPU gets here.
DIRECT3D_FUNCTION(Swap) {
  const uint32_t device = context.r3.u32, front_buffer = context.r4.u32;
  Frame frame(context, base);
  const FetchConstant& fetch = At<Texture>(base, front_buffer).fetch;
  Commands commands(frame, device, 8);
  commands.Word(PacketHeader(kShowPicture, 6));
  commands.Copy(fetch.words, 6);
}

// At most two frames are on their way, and one is started for every vertical blank.
DIRECT3D_FUNCTION(Present) {
  const uint32_t address = context.r3.u32, front_buffer = context.r4.u32;
  Device& device = At<Device>(base, address);
  Frame frame(context, base);
  frame.Call(Swap, address, front_buffer, 0);
  Commands commands(frame, address, 8);
  const uint32_t fence = commands.Fence();
  commands.Packet(kInterrupt, 1);
  frame.Call(KickSegment, address);
  U32& earlier = device.frame_fences[device.frames & 1];
  WaitForFence(frame, address, earlier);
  earlier = fence;
  device.frames += 1;
  frame.Call(kernel::NtWaitForSingleObjectEx, device.blank_event, 1, 0, 0);
}

// The display has a table for pictures of 8 bits a channel, and segments of a curve for finer ones.
DIRECT3D_FUNCTION(SetGamma) {
  constexpr uint32_t kIndex = 0x7FC80000 + 4 * 0x1922, kSegment = 0x7FC80000 + 4 * 0x1924,
                     kColour = 0x7FC80000 + 4 * 0x1925;
  const double exponent = 1 / context.f[1];
  const auto curve = [&](double input, double scale) {
    return static_cast<uint32_t>(std::pow(input, exponent) * scale + 0.5);
  };
  rex::runtime::MMIOHandler& registers = *rex::runtime::MMIOHandler::global_handler();
  registers.CheckStore(kIndex, 0);
  for (uint32_t i = 0; i < 256; ++i) {
    const uint32_t level = curve(i / 255.0, 1023);
    registers.CheckStore(kColour, level << 20 | level << 10 | level);
  }
  registers.CheckStore(kIndex, 0);
  for (uint32_t i = 0; i < 128; ++i) {
    const uint32_t start = curve(8 * i / 1023.0, 65472), end = curve(std::min(8 * (i + 1), 1023u) / 1023.0, 65472);
    for (int channel = 0; channel < 3; ++channel) registers.CheckStore(kSegment, start | (end - start) << 16);
  }
}
