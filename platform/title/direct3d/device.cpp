// The device's command buffer: segments of packets, which the ring hands to the GPU, and the GPU's answers.
#include "platform/title/counters.h"
#include "platform/title/direct3d/commands.h"
#include "platform/title/guest/kernel.h"
#include "rex/runtime.h"

using namespace title;
using namespace title::d3d;

namespace {

constexpr uint32_t kRingWriteRegister = 0x7FC80714;

uint32_t Allocate(Frame& frame, uint32_t size) {
  return frame.Call(kernel::MmAllocatePhysicalMemoryEx, 0, size, 0x404, 0, 0xFFFFFFFF, 0x1000);
}

void EnterSegment(Device& device, uint32_t number) {
  const uint32_t start = device.segments[number];
  device.segment = number;
  // `write` names the last word written and Word() advances before it stores, so the first word
  // lands on `start`.
  device.write = start - 4;
  device.kicked = start;
  device.segment_end = start + kSegmentSize - 0x100;  // room for the fence at its end
}

}  // namespace

DIRECT3D_FUNCTION(CreateDevice) {
  const uint32_t address = context.r3.u32;
  Device& device = At<Device>(base, address);
  Frame frame(context, base);
  for (uint32_t i = 0; i < kSegments; ++i) device.segments[i] = Allocate(frame, kSegmentSize);
  device.user_data = Allocate(frame, kUserDataSize);
  device.ring = Allocate(frame, 4 * kRingDwords);
  device.fence_memory = Allocate(frame, 0x1000);
  device.next_fence = 1;
  EnterSegment(device, 0);
  U32& event = frame.LocalAs<U32>();
  frame.Call(kernel::NtCreateEvent, frame.Local(), 0, 1, 0);
  device.blank_event = event;
  // This has to agree with kRingDwords, where KickSegment wraps: 8192 * 2 = 0x4000 words.
  frame.Call(kernel::VdInitializeRingBuffer, Physical(device.ring), 13);  // 2^13 units of two words
  frame.Call(kernel::VdEnableRingBufferRPtrWriteBack, Physical(device.fence_memory) + 4, 6);
  frame.Call(kernel::VdSetGraphicsInterruptCallback, GraphicsInterruptAddress, address);
}

DIRECT3D_FUNCTION(GraphicsInterrupt) {
  const uint32_t source = context.r3.u32;
  Device& device = At<Device>(base, context.r4.u32);
  // Source 0 is the vertical blank, which also sets the event below. Others are just counted.
  if (source != 0) {
    device.command_interrupts += 1;
    return;
  }
  device.blanks += 1;
  Frame frame(context, base);
  frame.Call(kernel::NtSetEvent, device.blank_event, 0);
}

DIRECT3D_FUNCTION(PollGpu) {
  GpuWaitHook();
  const Device& device = At<Device>(base, context.r3.u32);
  CountersOf(base).gpu_polls += 1;
  // The GPU writes this word while the game looks at it.
  const auto* fence = reinterpret_cast<const volatile uint32_t*>(guest::At(base, device.fence_memory));
  context.r3.u64 = guest::SwapBytes<uint32_t>(*fence);
}

// The GPU gets the packets written so far.
DIRECT3D_FUNCTION(KickSegment) {
  Device& device = At<Device>(base, context.r3.u32);
  const uint32_t end = device.write + 4;
  // Without new words there is nothing to hand over, and the ring stays as it is.
  if (end == device.kicked) return;
  Frame frame(context, base);
  uint32_t index = device.ring_write;
  // With `kicked` at 0x1000 and the last word at 0x100C, `end` is 0x1010 and the length 4 words.
  // The index wraps after each word, so a packet may run over the ring's end.
  for (const uint32_t word : {PacketHeader(kRunBuffer, 2), Physical(device.kicked), (end - device.kicked) / 4}) {
    At<U32>(base, device.ring + 4 * index) = word;
    index = (index + 1) % kRingDwords;
  }
  device.ring_write = index;
  device.kicked = end;
  // The new index is announced last, when the ring already holds the packet.
  rex::runtime::MMIOHandler::global_handler()->CheckStore(kRingWriteRegister, index);
}

// Goes on in the next segment, once the GPU has left it.
DIRECT3D_FUNCTION(NewSegment) {
  const uint32_t address = context.r3.u32;
  Device& device = At<Device>(base, address);
  Frame frame(context, base);
  // Opens the reserved bytes for the fence's four words. Otherwise the constructor of Commands
  // could find no room and call NewSegment again.
  device.segment_end += 0x100;
  device.segment_fences[device.segment] = Commands(frame, address, 4).Fence();
  // The fence has to be written before this, to go out with its segment, and EnterSegment has to
  // come after, as it resets `kicked` and would lose words not yet handed over.
  frame.Call(KickSegment, address);
  const uint32_t next = (device.segment + 1) % kSegments;
  // The wait is for the segment about to be overwritten, not for the one just handed over.
  WaitForFence(frame, address, device.segment_fences[next]);
  EnterSegment(device, next);
}
