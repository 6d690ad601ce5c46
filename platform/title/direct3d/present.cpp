// The end of a frame.
#include "platform/title/direct3d/commands.h"
#include "platform/title/guest/kernel.h"

using namespace title;
using namespace title::d3d;

// Swap: the picture is shown when the GPU gets here.
GUEST_FUNCTION(82677058) {
  const uint32_t device = context.r3.u32, front_buffer = context.r4.u32;
  Frame frame(context, base);
  const FetchConstant& fetch = At<Texture>(base, front_buffer).fetch;
  Commands commands(frame, device, 8);
  commands.Word(PacketHeader(kShowPicture, 6));
  commands.Copy(fetch.words, 6);
}

// Present: at most two frames are on their way, and one is started for every vertical blank.
GUEST_FUNCTION(82677488) {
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
